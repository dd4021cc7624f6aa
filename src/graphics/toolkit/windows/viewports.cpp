#include "graphics/toolkit/windows/viewports.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "graphics/colours.h"
#include "graphics/display_lists.h"
#include "graphics/draw_primitives.h"
#include "graphics/named_functions.h"
#include "graphics/stroke_text.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/windows/views.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"
#include "math/outlines.h"

#include <algorithm>
#include <utility>

namespace {

int retains_display_memory = 1;

bool owns_view(int kind) {
    return kind == viewport_kind::own_view || kind == viewport_kind::own_view_16 || kind == viewport_kind::own_view_65;
}

template <class F> viewport *find_viewport(viewport *first, F fits) {
    while (first && !fits(first))
        first = first->next;
    return first;
}
viewport *find_viewport_of(window_ref *window, const view *shown) {
    return find_viewport(get_first_viewport(window), [=](const viewport *v) { return v->shown == shown; });
}

// All windows with the viewports of this one follow a change of their list. Those whose current viewport has gone get
// that of this window.
void update_related_windows(graph_window *changed, const viewport *gone) {
    const graph_window *const owner = owner_of_viewports(changed);
    for (graph_window *window = get_first_window(); window; window = window->next) {
        if (window == changed || owner_of_viewports(window) != owner) continue;
        window->first_viewport = changed->first_viewport;
        if (gone && window->current_viewport != gone) continue;
        window->current_viewport = changed->current_viewport;
        window->current_viewport_id = changed->current_viewport_id;
    }
}

void make_current(graph_window *window, viewport *which) {
    window->current_viewport = which;
    window->current_viewport_id = which ? which->id : 0;
}

void set_viewport_id(graph_window *window, int id) {
    viewport *const found = find_viewport(window->first_viewport, [=](const viewport *v) { return v->id == id; });
    if (!found) {
        kov_printf("set_viewport_id: No viewport with id %d\n", id);
        crash();
    }
    make_current(window, found);
}

void show_current_view(window_ref *window) {
    replace_view_matrix4_(window, drawing_window(window)->current_viewport->shown->view_matrix);
}

void release_view(viewport *which) {
    if (which->shown) bound::delete_view(which->shown);
    which->shown = nullptr;
}

// What is kept of the display lists of a view that a window has just been given.
void share_display_lists(graph_window *window, viewport *added) {
    if (!get_retain_display_memory() && !get_retrieve_display_flag()) {
        kov_dl_release_dls(added->shown);
        return;
    }
    if (!(window->class_flags & window_class::shares_lists) || window->id == window->parent_id) return;
    if (!is_kovwindow_view(added->shown)) return;
    new_window_share_dls(get_window_address(window->parent_id), added);
    window->parent_id = window->id;
}

void fill(viewport *which, const viewport_contents &contents) {
    which->value = contents.value;
    which->kind = contents.kind;
    if (contents.name)
        save_db_string(&which->name, contents.name);
    else
        relmem(&which->name);
    which->shown = owns_view(contents.kind) ? make_view(nullptr) : contents.shown;
    which->is_loaded = 1;
    which->pan_zoom = nullptr;
    which->caller_word = contents.caller_word == -1 ? 0 : contents.caller_word;
}

viewport *make_viewport(graph_window *window, const viewport_contents &contents) {
    viewport *const made = getmem_records<viewport>();
    viewport *last = nullptr;
    for (viewport *v = window->first_viewport; v; v = v->next) {
        made->id = std::max(made->id, v->id + 1);
        last = v;
    }
    if (last)
        last->next = last->next_at_level = made;
    else
        window->first_viewport = made;
    fill(made, contents);
    compute_vprt_outline(made, contents.area);
    share_display_lists(window, made);
    return made;
}

// Its sub-viewports stay, as viewports of the window.
void remove_from_family(viewport *which) {
    for (viewport *child = which->first_sub_viewport; child; child = child->next_at_level)
        child->parent = nullptr;
    if (!which->parent) return;
    viewport **link = &which->parent->first_sub_viewport;
    while (*link && *link != which)
        link = &(*link)->next_at_level;
    if (*link) *link = which->next_at_level;
}

void free_viewport(viewport *which) {
    if (which->pan_zoom) {
        relmem(&which->pan_zoom);
        if (!user_run_mode()) {
            kov_printf("Viewport with pan zoom allocated?\n");
            crash();
        }
    }
    relmem(&which->name);
    if (owns_view(which->kind)) release_view(which); // an edit view stays with its window
    bound::remove_hilited_items(which);
    xar_free(&which->display_array);
    release_viewport_colors_(which);
    relmem(&which);
}

// Takes a viewport out of a list; false when it isn't in it. Nobody points to it then.
bool unlink(viewport **first, viewport *which) {
    viewport **link = first;
    while (*link && *link != which)
        link = &(*link)->next;
    if (!*link) return false;
    *link = which->next;
    for (viewport *v = *first; v; v = v->next)
        if (v->next_at_level == which) v->next_at_level = which->next_at_level;
    which->next = nullptr;
    return true;
}

graph_window *current_window() {
    graph_window *const window = get_current_window_address();
    if (!window) crash();
    return window;
}

bool contains(const outline area, const double *point) {
    return point[0] > area[0] && point[0] < area[3] && point[1] > area[1] && point[1] < area[4];
}
viewport *find_viewport_at(window_ref *window, const double *point) {
    return find_viewport(get_first_viewport(window), [=](const viewport *v) { return contains(v->area, point); });
}

} // namespace

graph_window *owner_of_viewports(graph_window *window) {
    return window->class_flags & window_class::related ? get_window_address(window->parent_id) : window;
}

bool has_viewport(const graph_window *window, const viewport *which) {
    return find_viewport(window->first_viewport, [=](const viewport *v) { return v == which; });
}

void set_default_outline(outline out) {
    std::fill(out, out + 6, 0.0);
    getxyres(&out[3], &out[4]);
}

void compute_vprt_outline(viewport *which, const double *area) {
    if (!area) {
        set_default_outline(which->area);
        copy_matrix4(nullptr, which->shown->viewport_matrix);
        return;
    }
    copy_outline(area, which->area);
    view_box box;
    get_default_view_params(&box, nullptr);
    calc_view_transform(box, area, which->shown->viewport_matrix);
}

int add_viewport(window_ref *window, const viewport_contents &contents) {
    graph_window *const drawing = drawing_window(window);
    const viewport *const made = make_viewport(drawing, contents);
    set_viewport_id(drawing, made->id);
    show_current_view(window);
    return made->id;
}

int add_sub_viewport(window_ref *window, viewport *parent, const viewport_contents &contents) {
    graph_window *const drawing = drawing_window(window);
    parent = get_viewport_address(drawing->id, parent->id);
    viewport *const made = make_viewport(drawing, contents);
    for (viewport *v = drawing->first_viewport; v; v = v->next)
        if (v->next_at_level == made) v->next_at_level = nullptr;
    made->parent = parent;
    viewport **link = &parent->first_sub_viewport;
    while (*link)
        link = &(*link)->next_at_level;
    *link = made;
    set_viewport_id(drawing, made->id);
    show_current_view(window);
    return 0;
}

int load_viewport(const viewport_contents &contents) {
    graph_window *const window = current_window();
    viewport *const first = window->first_viewport;
    if (!user_run_mode() && first->value) kov_printf("**** load_viewport:  re-loading a busy viewport. ****\n");
    if (owns_view(first->kind)) release_view(first);
    fill(first, contents);
    compute_vprt_outline(first, nullptr);
    bound::remove_hilited_items(first);
    share_display_lists(window, first);
    if (!is_complex_window(window)) clear_block(window, first->area, first->area + 3);
    replace_view_matrix4_(window, first->shown->view_matrix);
    return 0;
}

int delete_viewport(window_ref *window, viewport *which) {
    graph_window *const drawing = drawing_window(window);
    if (!unlink(&drawing->first_viewport, which)) return 4;
    if (!drawing->first_viewport)
        add_viewport(drawing);
    else if (drawing->current_viewport == which)
        make_current(drawing, drawing->first_viewport);
    update_related_windows(drawing, which);
    remove_from_family(which);
    free_viewport(which);
    return 0;
}

int delete_viewport_of_view(view *which) {
    kov_window *const bundle = get_current_window_ptr();
    if (!which || !bundle) return 4;
    int result = 4;
    for (graph_window *const member : xar_elements(bundle->members))
        if (viewport *const found = find_viewport_of(member, which))
            if (delete_viewport(member, found) == 0) result = 0;
    return result;
}

void delete_viewport_list_(viewport *first) {
    while (first) {
        viewport *const next = first->next;
        free_viewport(first);
        first = next;
    }
}

window_ref *restart_window_viewports(window_ref *window) {
    swap_viewport_list(window, nullptr, nullptr);
    return window;
}

graph_window *swap_viewport_list(window_ref *window, viewport *first, viewport **old) {
    graph_window *const parent = owner_of_viewports(drawing_window(window));
    viewport *const replaced = std::exchange(parent->first_viewport, first);
    parent->current_viewport = nullptr;
    if (!first) add_viewport(parent);
    make_current(parent, parent->first_viewport);
    update_related_windows(parent, nullptr);
    if (old)
        *old = replaced;
    else
        delete_viewport_list_(replaced);
    return parent;
}

int resume_viewport_list(int value) {
    graph_window *const window = current_window();
    if (window->first_viewport->shown->resume_word == value) return 102;
    restart_window_viewports(window);
    return 0;
}

viewport *unlink_viewport(viewport *which) {
    graph_window *const window = current_window();
    if (!unlink(&window->first_viewport, which)) dbg_err_syserr("unlink_viewport", "W - couldn't find viewport");
    if (!window->first_viewport) dbg_err_syserr("unlink_viewport", "W - unlinked the window's only viewport");
    return which;
}

viewport *append_viewport(viewport *which) {
    viewport **link = &current_window()->first_viewport;
    while (*link && *link != which)
        link = &(*link)->next;
    if (!*link) {
        *link = which;
        which->next = nullptr;
    }
    return which;
}

viewport *get_first_viewport(window_ref *window) {
    return drawing_window(window)->first_viewport;
}
viewport **get_first_viewport_ptr(window_ref *window) {
    return &drawing_window(window)->first_viewport;
}
void set_first_viewport(window_ref *window, viewport *first) {
    drawing_window(window)->first_viewport = first;
}

viewport *get_window_current_viewport(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing ? drawing->current_viewport : nullptr;
}
viewport **get_current_viewport(viewport **out) {
    *out = get_window_current_viewport(get_current_window_ptr());
    return out;
}
int get_current_viewport_id() {
    return current_window()->current_viewport_id;
}
int set_current_viewport_id(int id) {
    set_viewport_id(current_window(), id);
    return id;
}

view *set_current_viewport_low(view *shown, int with_stack) {
    graph_window *const window = current_window();
    const bool is_drawing = bound::in_drawing_mode();
    const viewport *const found = find_viewport_of(window, shown);
    if (!found) crash();
    set_viewport_id(window, found->id);
    if (!with_stack) return shown;
    if (is_drawing) {
        replace_view_matrix4(nullptr);
    } else if (found->pan_zoom) {
        matrix4 zoomed;
        matrix4_x_matrix4(shown->view_matrix, found->pan_zoom, zoomed);
        replace_view_matrix4(zoomed);
    } else {
        replace_view_matrix4(shown->view_matrix);
    }
    return shown;
}
view *set_current_viewport(view *shown) {
    return set_current_viewport_low(shown, 1);
}
view *set_current_viewport_only(view *shown) {
    return set_current_viewport_low(shown, 0);
}
void check_set_current_viewport(view *shown, int) {
    if (get_viewport_from_view(shown)) set_current_viewport(shown);
}
void check_set_current_viewport_only(view *shown, int) {
    if (get_viewport_from_view(shown)) set_current_viewport_only(shown);
}

int set_window_and_viewport(view *shown, int with_stack) {
    kov_window *const bundle = get_current_window_ptr();
    if (!bundle) return 4;
    graph_window *found = find_viewport_of(bundle, shown) ? bundle->drawing : nullptr;
    for (graph_window *const member : xar_elements(bundle->members))
        if (!found && find_viewport_of(member, shown)) found = member;
    if (!found) return 4;
    enter_window(found);
    set_current_viewport_low(shown, with_stack);
    return 0;
}

int is_viewport_valid(view *shown) {
    if (shown && get_viewport_from_view(shown)) return 1;
    if (!user_run_mode())
        kov_printf(shown ? "is_viewport_valid() : viewport is not in list .\n"
                         : "is_viewport_valid() : viewport is NULL. \n");
    return 0;
}

int get_viewport_id(const double *point) {
    const viewport *const found = find_viewport_at(current_window(), point);
    return found ? found->id : -1;
}

viewport *get_viewport_address(int window_id, int viewport_id) {
    viewport *const found = find_viewport(get_window_address(window_id)->first_viewport,
                                          [=](const viewport *v) { return v->id == viewport_id; });
    if (!found) crash();
    return found;
}

viewport *get_viewport_from_view(const view *shown) {
    return find_viewport_of(current_window(), shown);
}

static double *convert_to_view(const viewport &shown_in, double *point) {
    matrix4 matrix, inverse;
    copy_matrix4(shown_in.shown->viewport_matrix, matrix);
    if (shown_in.pan_zoom) matrix4_x_matrix4(matrix, shown_in.pan_zoom, matrix);
    inv_matrix4(matrix, inverse);
    vector converted = {point[0], point[1], 0};
    point_x_matrix4(inverse, converted, converted);
    std::copy(converted, converted + 2, point);
    return point;
}
double *convert_to_vprt(double *point) {
    return convert_to_view(*current_window()->current_viewport, point);
}
void move_into_viewport(window_ref *window, double *point) {
    if (const viewport *const found = find_viewport_at(window, point)) convert_to_view(*found, point);
}

const double *convert_to_database(const vector point, vector out) {
    const viewport *const current = current_window()->current_viewport;
    matrix4 inverse;
    inv_matrix4(current->shown->view_matrix, inverse);
    if (current->pan_zoom) {
        matrix4 unzoomed;
        inv_matrix4(current->pan_zoom, unzoomed);
        matrix4_x_matrix4(unzoomed, inverse, inverse);
    }
    point_x_matrix4(inverse, point, out);
    return point;
}

int window_is_reset_(window_ref *window) {
    return get_first_viewport(window)->value == 0;
}
int window_is_reset() {
    return window_is_reset_(get_current_window_ptr());
}

int no_non_format_viewports() {
    return !find_viewport(current_window()->first_viewport, [](const viewport *v) {
        return v->kind != viewport_kind::own_view && v->kind != viewport_kind::format;
    });
}

int set_retain_display_memory(int value) {
    return std::exchange(retains_display_memory, value);
}
int get_retain_display_memory() {
    return retains_display_memory || get_allow_picture_flag();
}
