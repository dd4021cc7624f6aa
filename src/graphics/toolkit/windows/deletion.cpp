#include "graphics/toolkit/windows/deletion.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "graphics/back_end.h"
#include "graphics/colours.h"
#include "graphics/commands.h"
#include "graphics/display_lists.h"
#include "graphics/images.h"
#include "graphics/input.h"
#include "graphics/menus.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/stroke_text.h"
#include "graphics/text/answers/keys.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/windows/bundles.h"
#include "graphics/toolkit/windows/current.h"
#include "graphics/toolkit/windows/record_access.h"
#include "graphics/toolkit/windows/records.h"
#include "graphics/toolkit/windows/sizes.h"
#include "graphics/toolkit/windows/viewports.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "graphics/view_calls.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

namespace {

constexpr int class_bits = ~(window_class::base | window_class::shares_lists);
constexpr int object_not_found = 4;

void enter_if_valid(int id) {
    if (is_window_id_valid(id)) enter_window(get_window_address(id));
}

// Whether a window is the other one or has it above itself, and so goes with it.
bool depends_on(const graph_window *window, const graph_window *other) {
    while (window != other && window->parent_id != window->id && is_window_id_valid(window->parent_id))
        window = get_window_address(window->parent_id);
    return window == other;
}

// Hands the window's object back to whoever keeps it.
void return_object(graph_window *window) {
    const int own = window->id == window->parent_id;
    view *shown = nullptr, *stored = nullptr;
    int result = object_not_found;
    if (bound::kov_window_inq_object_data)
        result = bound::kov_window_inq_object_data(window->occupant_type, window->occupant_name, 0, &shown, &stored);
    if (result == 0 && shown && stored) {
        if (own) kov_dl_giveup_references(window, shown);
        kov_window_view_data(shown, stored, 1, own);
    } else if (result != 0 && result != object_not_found) {
        view *const current = window->current_viewport->shown;
        if (!current || !current->display.lists) return;
        if (!user_run_mode()) kov_printf("Object not found but display lists exist?\n");
        kov_dl_release_dls(current);
    }
}

void release_device(graph_window *window) {
    const busy_device busy(window);
    if (window->frame) bound::toolkit_delete_window_frame_func(window->frame);
    if (get_graphics_type()) window->functions.delete_window(window);
    window->device = nullptr;
    softshade_release_raster(window);
    xar_free(&window->lights);
    relmem(&window->display_data);
    if (is_graphics_window(window)) relmem(&window->device_block);
    relmem(&window->grid);
    if (window->picture) release_kovimage(window->picture);
    relmem(&window->picture);
    relmem(&window->scroll_bar);
    relmem(&window->horizontal_scroll_bar);
}

void lower_number_of_windows() {
    const int base = get_window_id(get_base_window_ptr());
    int highest = get_number_windows();
    while (highest >= 0 && highest != base && !is_window_id_valid(highest))
        highest--;
    set_number_windows(highest);
}

void destroy(graph_window *window) {
    release_device(window);
    xar_free(&window->palette);
    delete_window_from_kov_window(window);
    delete_window_from_list(window);
    lower_number_of_windows();
    graph_window *const current = get_current_window_address();
    if (!current || !get_graphics_type()) return;
    const busy_device busy(current);
    current->functions.check_queue(current);
}

// The base window begins anew, in a bundle of its own.
void reset_base_window(graph_window *window, bool was_current) {
    delete_window_from_kov_window(window);
    add_kov_window(window, 0);
    if (was_current) enter_window(window);
    set_default_text_params(window);
    if (get_number_windows() == 1) kovmenu_make_item_inaccessible("MAIN", "View");
    kov_put_title(window, to_wide(product_title()).c_str());
    if (was_current && get_message_window_ptr()) enter_window(get_message_window_ptr());
}

// Whether the user works in a window or in one that goes with it. With the base window goes any that shows the same.
bool is_worked_in(graph_window *window) {
    const graph_window *const current = get_current_window_address();
    if (!current) return false;
    return window == current || window->parent_id == current->parent_id ||
           (is_base_window_ptr(window) && kov_window_from_drawing_window(window) == get_current_window_ptr());
}

} // namespace

void release_class_data(graph_window *window) {
    // Whoever is told that a viewport goes may look for others: none of them stands in the window any more.
    viewport *const viewports = std::exchange(window->first_viewport, nullptr);
    window->current_viewport = nullptr;
    switch (window->class_flags & class_bits) {
    case window_class::plain:
        delete_viewport_list_(viewports);
        break;
    case window_class::related:
    case window_class::no_viewports:
        break;
    default:
        kov_printf("Unknown window class %d.\n", window->class_flags);
        crash();
    }
    release_text_ref_list(window->text_references);
    xar_free(&window->text_array);
    window->text_references = nullptr;
    if (window->edit_view) bound::delete_view(window->edit_view);
    window->edit_view = nullptr;
    bound::free_bitmap(window);
    window->state_words[1] = window->state_words[2] = 0;
}

void delete_related_windows(graph_window *window) {
    std::vector<int> related;
    for (const graph_window *other = get_first_window(); other; other = other->next)
        if (other != window && other->parent_id == window->id) related.push_back(other->id);
    for (const int id : related) {
        if (!is_window_id_valid(id)) continue;
        graph_window *const other = get_window_address(id);
        if (other == get_current_window_address()) update_window_matrix_stacks(window, other);
        if (!kov_rid_edit_window(other)) kov_exit_window(other); // the message window stays, with viewports of its own
    }
}

graph_window *set_window_class_attributes(window_ref *window, window_ref *parent, int flags, int with_parent) {
    graph_window *const drawing = drawing_window(window), *const source = drawing_window(parent);
    if (flags == window_class::plain || depends_on(source, drawing)) return drawing;
    flags |= drawing->class_flags & window_class::base;
    if (flags & window_class::related) {
        delete_related_windows(drawing); // they have the viewports that it gives up
        release_class_data(drawing);
        drawing->class_flags = flags;
        drawing->parent_id = owner_of_viewports(source)->id; // a sub-window has its own, though it has a parent
        drawing->first_viewport = source->first_viewport;
        update_window_matrix_stacks(drawing, source);
        drawing->position_display = source->position_display;
        drawing->is_main_window = source->is_main_window;
        drawing->current_viewport_id = source->current_viewport_id;
        drawing->current_viewport = source->current_viewport;
        drawing->flush_disabled = source->flush_disabled;
        drawing->crosshair = source->crosshair;
        drawing->drafting = source->drafting;
        drawing->drafting_on = source->drafting_on;
        drawing->free_drafting_on = source->free_drafting_on;
        drawing->text_parameters = source->text_parameters;
        update_window_zoom_params(drawing);
        drawing->fem_mesh_data = source->fem_mesh_data;
        std::ranges::copy(source->inherited_words, drawing->inherited_words);
        drawing->related_word = source->related_word;
        drawing->z_clipping = source->z_clipping;
        drawing->near_clip = source->near_clip;
        drawing->scroll_bar = nullptr;
    }
    if (flags & window_class::shares_lists) {
        drawing->class_flags = flags | window_class::plain;
        if (with_parent == 1) drawing->parent_id = source->parent_id;
    }
    return drawing;
}

int windows_related_by_class(window_ref *first, window_ref *second, int mask) {
    const graph_window *const a = drawing_window(first), *const b = drawing_window(second);
    if (!a || !b) return 0;
    if (mask & window_class::shares_lists) {
        if (a->update_word || b->update_word) {
            msg_put("These windows are out of sync.");
            return 0;
        }
        if (kov_window_from_drawing_window(first) == kov_window_from_drawing_window(second))
            return a == b || (get_group_window_select() && is_selection_open());
    }
    if (!(mask & window_class::related) || a->parent_id != b->parent_id) return 0;
    const bool a_fits = a->class_flags & mask, b_fits = b->class_flags & mask;
    return (a->parent_id == a->id && b_fits) || (b->parent_id == b->id && a_fits) || (a_fits && b_fits);
}

int cleanup_related_children(window_ref *window) {
    graph_window *const parent = get_window_address(drawing_window(window)->parent_id);
    const int grandparent = parent->parent_id;
    delete_related_windows(parent);
    return enter_window(get_window_address(grandparent));
}

window_ref *kov_exit_window(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    const int current = get_window_id(get_current_window_ptr());
    enter_window(drawing);
    if (!drawing->first_viewport) crash();
    bound::free_triangles_in_wind(drawing, 1);
    bound::rel_window_disp_txt(kov_window_from_drawing_window(drawing));
    return_object(drawing);

    delete_related_windows(drawing);
    release_class_data(drawing);
    const int kept = drawing->class_flags & (window_class::base | window_class::shares_lists);
    drawing->class_flags = window_class::plain | kept;
    if (!(kept & window_class::shares_lists)) drawing->parent_id = drawing->id;
    reset_window_stack_matrices(drawing);
    add_viewport(drawing);
    update_window_zoom_params(drawing);
    clear_window_(drawing);
    enter_if_valid(current);
    return drawing;
}

window_ref *exit_window(window_ref *window) {
    return kov_exit_window(window);
}

int kov_rid_edit_window(window_ref *window) {
    graph_window *const drawing = drawing_window(window), *const messages = drawing_window(get_message_window_ptr());
    const bool is_stop_sign = drawing && drawing == drawing_window(get_stop_win_ptr());
    const int goes = drawing && drawing != messages && !drawing->is_being_deleted;
    if (goes) {
        drawing->is_being_deleted = true;
        const bool was_current = drawing == get_current_window_address();
        const bool was_viewing = drawing == drawing_window(get_viewing_window());
        kov_exit_window(drawing);
        vacate_window(drawing);
        reset_window_matrix(drawing);
        reset_pz_previous_matrix(drawing);
        init_user_vis_kovwin_name(drawing);
        if (is_base_window_ptr(drawing)) {
            reset_base_window(drawing, was_current);
            drawing->is_being_deleted = false;
        } else {
            if (was_current && messages) enter_window(messages);
            if (was_viewing) set_viewing_window(messages);
            destroy(drawing);
        }
    }
    if (!is_stop_sign) erprompt();
    release_picture_colors();
    return goes;
}

int rid_edit_window() {
    return kov_rid_edit_window(get_current_window_ptr());
}
int delete_window_(window_ref *window) {
    return kov_rid_edit_window(window);
}

int kov_window_delete(window_ref *bundle) {
    if (!is_bundle(bundle)) return 52;
    std::vector<int> members;
    for (const graph_window *member : xar_elements(static_cast<kov_window *>(bundle)->members))
        members.push_back(member->id);
    for (const int id : members)
        if (is_window_id_valid(id)) kov_rid_edit_window(get_window_address(id));
    return 0;
}

int abort_edit_window(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    if (!is_worked_in(drawing)) {
        trl_comment(("!>close_window " + std::to_string(drawing->id)).c_str()); // an action, which comes here again
        kov_rid_edit_window(drawing);
        return 0;
    }
    set_current_cmd(input_command::typed);
    push_command_on_stack(is_base_window_ptr(drawing) ? "Exit" : "Quit Window", 1);
    return 1;
}

int delete_application_window(window_ref *window, wchar_t (&keys)[2]) {
    if (drawing_window(window)->kind != window_kind::text_tool) {
        // A question comes first: what it is about may stand in any window.
        if (!is_key_awaited())
            abort_edit_window(window);
        else if (bell_able())
            ring_terminal_bell(1);
        return 0;
    }
    if (!txttool_wm_close(kov_window_from_drawing_window(window))) return 0;
    keys[0] = -1;
    keys[1] = 0;
    return 1;
}
