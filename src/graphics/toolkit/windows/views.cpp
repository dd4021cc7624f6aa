/*
 * Makes and frees views, fits boxes into viewports, and moves view data between a shown view and a
 * stored one. Questions about the current view go through the current viewport of the current
 * window, which may be missing. Edit views are made on demand and hang on the window that owns the
 * viewports. In kov_window_view_data, display lists change hands by pointer instead of being
 * copied.
 */
#include "graphics/toolkit/windows/views.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "base/wide_strings.h"
#include "graphics/display_lists.h"
#include "graphics/named_functions.h"
#include "graphics/stroke_text.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/windows/viewports.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"
#include "math/outlines.h"

#include <algorithm>
#include <cmath>
#include <cwchar>
#include <utility>

namespace {

constexpr wchar_t edit_view_prefix[] = L"WIN$TEMPVIEW";
constexpr int most_applications = 5;
constexpr int trace_view_data = 222; // a run mode
constexpr int view_info_mask = 0x3000;

view_box default_boxes[2]; // what is fitted into viewports, and what new views keep
vector screen_middle;
int sketching_word;
int views_without_name, next_edit_view = 1;

bool keeps_display_lists() {
    return get_retain_display_memory() || get_retrieve_display_flag();
}

// The null left in from keeps a later release of it away from the moved lists. The pointer in to
// is overwritten without being freed, so to must have no lists: write_view_data releases those of
// stored beforehand, and read_view_data comes here only when shown has none.
void move_display_lists(view *from, view *to) {
    to->display.lists = std::exchange(from->display.lists, nullptr);
    xar_free(&from->display.owners);
    init_shared_dl_info(to);
}

// Without own, stored gets the view information alone and shown keeps its lists. With own, shown
// gives them up, either to stored or, when display lists aren't kept, altogether.
void write_view_data(view *shown, view *stored, int own) {
    kov_dl_release_dls(stored);
    kov_window_swap_view_data(shown, stored);
    if (get_run_mode() == trace_view_data) kov_printf("WRITE>>>>\n");
    if (!own) return;
    delete_shared_dl_info(shown);
    if (keeps_display_lists())
        move_display_lists(shown, stored);
    else
        kov_dl_release_dls(shown);
    xar_free(&stored->display_list_word);
    stored->display_list_word = std::exchange(shown->display_list_word, nullptr);
}

// The display list word of shown is put back after the copy, so it survives a read. When both
// views have lists, each keeps its own.
void read_view_data(view *shown, view *stored) {
    int *const kept = shown->display_list_word;
    kov_window_swap_view_data(stored, shown);
    shown->display_list_word = kept;
    if (get_run_mode() == trace_view_data) kov_printf("READ<<<<\n");
    if (!keeps_display_lists()) {
        kov_dl_release_dls(stored);
    } else if (!shown->display.lists) {
        if (get_run_mode() == trace_view_data) check_shared_dl_info(stored);
        move_display_lists(stored, shown);
    }
}

} // namespace

// Null gives view0, view1 and so on. The matrices start as the identity, which copy_matrix4 takes
// null for.
view *make_view(const wchar_t *name) {
    view *const made = getmem_records<view>();
    wchar_t own_name[33];
    if (!name) {
        kov_wsprintf(own_name, "view%d", views_without_name++);
        name = own_name;
    }
    save_db_string(&made->name, name);
    made->default_box = default_boxes[1];
    copy_matrix4(nullptr, made->viewport_matrix);
    copy_matrix4(nullptr, made->view_matrix);
    copy_matrix4(nullptr, made->extra);
    return made;
}

// What hangs on the view goes before the view itself. Pointers to it elsewhere, such as edit_view
// of a window, aren't cleared here; the caller must see to them.
void free_view(view *which) {
    kov_dl_release_dls(which);
    xar_free(&which->display.lists);
    xar_free(&which->display.owners);
    xar_free(&which->display_list_word);
    relmem(&which->display.applications);
    relmem(&which->name);
    relmem(&which);
}

void set_default_view_params(const view_box *first, const view_box *second) {
    if (first) default_boxes[0] = *first;
    if (second) default_boxes[1] = *second;
}
void get_default_view_params(view_box *first, view_box *second) {
    if (first) *first = default_boxes[0];
    if (second) *second = default_boxes[1];
}

void initialize_scr_midpnt(const vector lower, const vector upper) {
    for (int i = 0; i < 3; i++)
        screen_middle[i] = (lower[i] + upper[i]) / 2;
}
const double *get_scr_midpnt() {
    return screen_middle;
}

// The smaller of the two ratios is the scale, so that the whole box fits. A box of 2 by 1 in an
// area of 100 by 100 has the ratios 50 and 100; with 50 it fills the width, and 25 units stay free
// below and above it.
void calc_view_transform(const view_box &box, const outline area, matrix4 out) {
    const double width = area[3] - area[0], height = area[4] - area[1];
    double box_width = box.upper[0] - box.lower[0], box_height = box.upper[1] - box.lower[1];
    const bool is_narrow = std::abs(box_width) < 1e-9, is_flat = std::abs(box_height) < 1e-9;
    // A box without size gives no scale. The matrix of the current view is used then, or the
    // identity, with its origin moved to the middle of the area.
    if (is_narrow && is_flat) {
        const viewport *const current = get_window_current_viewport(get_current_window_ptr());
        copy_matrix4(current ? current->shown->view_matrix : nullptr, out);
        out[12] = area[0] + width / 2;
        out[13] = area[1] + height / 2;
        out[14] = area[2];
        return;
    }
    // A box that is a line gets a thousandth of its length as its other size. This avoids a
    // division by zero and leaves the scale to the length, unless the area is extremely narrow.
    if (is_narrow) box_width = box_height / 1000;
    if (is_flat) box_height = box_width / 1000;
    const double scale = std::min(width / box_width, height / box_height);
    scale_orient_matrix4(nullptr, scale, out);
    for (int i = 0; i < 3; i++)
        out[12 + i] = area[i] - box.lower[i] * scale;
    out[12] += (width - box_width * scale) / 2;
    out[13] += (height - box_height * scale) / 2;
}

// Without a current viewport the answer is -1 and shown becomes null, but object stays as it was,
// so whoever asks for it must test the answer.
int get_current_view_and_object(view **shown, std::intptr_t *object) {
    const viewport *const current = get_window_current_viewport(get_current_window_ptr());
    if (shown) *shown = current ? current->shown : nullptr;
    if (object && current) *object = current->value;
    return current ? 0 : -1;
}

void get_current_view(matrix4 out) {
    view *shown;
    get_current_view_and_object(&shown, nullptr);
    copy_matrix4(shown ? shown->viewport_matrix : nullptr, out);
}

void set_sketcher_view(const matrix4 matrix) {
    view *shown;
    get_current_view_and_object(&shown, nullptr);
    if (shown) copy_matrix4(matrix, shown->view_matrix);
}

int sketching() {
    return sketching_word;
}
int set_sketching(int value) {
    return std::exchange(sketching_word, value);
}

// While sketching, the matrix from get_view_matrix4 takes the place of the one in the current
// view. The identity stands in for a missing matrix, so out is set even without a view.
void get_overall_view_matrix(matrix4 out) {
    view *shown;
    get_current_view_and_object(&shown, nullptr);
    const double *const model = sketching() ? get_view_matrix4() : shown ? shown->view_matrix : nullptr;
    matrix4 viewport_matrix, identity;
    get_current_view(viewport_matrix);
    copy_matrix4(nullptr, identity);
    matrix4_x_matrix4(viewport_matrix, model ? model : identity, out);
}

void get_window_view_matrix(window_ref *window, matrix4 out) {
    const viewport *const current = get_window_current_viewport(window);
    copy_matrix4(current && current->shown ? current->shown->view_matrix : nullptr, out);
}

void get_kov_window_view_name(const graph_window *window, wchar_t *out) {
    kov_wsprintf(wide_destination(out, 33), "%ws%d", edit_view_prefix, window->id);
}

int is_kovwindow_view(const view *which) {
    return which && which->name && kov_index(which->name, edit_view_prefix) == 0;
}

// Answers 1 only in the call that makes the view. Later calls, also through other windows with the
// same owner, get that view and 0.
int kovwindow_editview(window_ref *window, view **out) {
    graph_window *const drawing = owner_of_viewports(drawing_window(window));
    const bool is_new = !drawing->edit_view;
    if (is_new) {
        wchar_t name[33];
        get_kov_window_view_name(drawing, name);
        drawing->edit_view = make_view(name);
        drawing->edit_view->number = next_edit_view++;
    }
    *out = drawing->edit_view;
    return is_new;
}

view *kovwindow_get_view(window_ref *window) {
    return window ? owner_of_viewports(drawing_window(window))->edit_view : nullptr;
}

int set_view_application(view *which, int application) {
    view_display_data &data = which->display;
    // Read before the array is made, since from then on get_view_application answers its first
    // entry and no longer -1.
    const int previous = get_view_application(which);
    if (!data.applications) data.applications = getmem_records<int>(most_applications);
    data.applications[0] = application;
    data.application_count = 1;
    return previous;
}

int add_view_application(view *which, int application) {
    view_display_data &data = which->display;
    if (data.application_count == most_applications) return -1;
    if (!data.applications) data.applications = getmem_records<int>(most_applications);
    data.applications[data.application_count++] = application;
    return 0;
}

// Takes out the first match only and closes the gap in order: 4, 7, 9 without 7 becomes 4, 9. A
// view without an array has an empty range, so nothing is found.
view *remove_view_application(view *which, int application) {
    view_display_data &data = which->display;
    int *const end = data.applications + data.application_count;
    int *const found = std::find(data.applications, end, application);
    if (found == end) return which;
    std::copy(found + 1, end, found);
    data.application_count--;
    return which;
}

int get_view_application(const view *which) {
    return which->display.applications ? which->display.applications[0] : -1;
}

view *invalidate_view_applications(view *which) {
    if (!which) return which;
    for (int i = 0; i < which->display.application_count; i++)
        kov_dl_appl_invalidate(which->display.applications[i], which);
    return which;
}

int kov_window_swap_view_data(view *from, view *to) {
    bound::copy_view_info(from, to, view_info_mask);
    return 0;
}

// Direction 1 writes shown into stored; any other value reads stored into shown, where own has no
// effect.
int kov_window_view_data(view *shown, view *stored, int direction, int own) {
    if (direction == 0 && own && !user_run_mode()) {
        kov_printf("kov_window_view_data: Impossible argument combination!\n");
        crash();
    }
    if (get_run_mode() == trace_view_data && !own && direction == 1) {
        if (stored->display.lists) kov_printf("Downloading info and kov_dls exist in db view??\n");
        if (delete_shared_dl_info(stored)) crash();
    }
    if (direction == 1)
        write_view_data(shown, stored, own);
    else
        read_view_data(shown, stored);
    return 0;
}

// A perspective view counts as within without a test, as does a window that has no outline.
// Otherwise the comparison is in two dimensions.
int outline_within_window(const outline box) {
    view *shown;
    get_current_view_and_object(&shown, nullptr);
    if (shown && is_matrix_perspective(shown->view_matrix)) return 1;
    const double *const seen = get_zoomed_window_outline(get_current_window_ptr());
    return !seen || outline_x_outline_2d(box, seen);
}
