#include "graphics/toolkit/windows/current.h"

#include "base/diagnostics.h"
#include "graphics/draw_context.h"
#include "graphics/input.h"
#include "graphics/named_functions.h"
#include "graphics/stroke_text.h"
#include "graphics/toolkit/windows/titles.h"
#include "graphics/view_calls.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int most_selections = 10;

kov_window *current;

// Windows with a task of their own.
kov_window *message, *conversion, *thermo_tool, *text_tool, *stop_sign, *color_display, *color_tool;
kov_window **const special_windows[] = {&message,   &conversion,    &thermo_tool, &text_tool,
                                        &stop_sign, &color_display, &color_tool};

graph_window *base; // the record itself: it gets a new bundle whenever it is emptied

int selections[most_selections], selection_depth;
int group_select = 1;

window_ref *set_special(kov_window *&special, window_ref *window) {
    special = kov_window_from_drawing_window(window);
    return window;
}

int id_of(kov_window *bundle) {
    return get_window_id(bundle);
}

// Whether a window shows a model, and needs its matrices and texts to be up to date.
bool shows_model(const kov_window *bundle) {
    return std::ranges::none_of(
        std::initializer_list{message, conversion, thermo_tool, text_tool, color_display, stop_sign},
        [=](const kov_window *special) { return special == bundle; });
}

} // namespace

int enter_window_low(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    kov_window *const bundle = kov_window_from_drawing_window(window);
    if (!bundle || (bundle == current && current->drawing == drawing)) return 0;
    if (is_graphics_window(current)) bound::kov_window_object_data(-1, 0, 0, 1);
    graph_window *const previous = get_current_window_address();
    bundle->drawing = drawing;
    current = bundle;
    if (shows_model(bundle)) {
        update_stroke_text_tables(drawing);
        set_current_viewport_id(drawing->current_viewport_id);
        if (windows_related_by_class(drawing, previous, window_class::related))
            update_window_matrix_stacks(drawing, previous);
        bound::kov_window_enter_object(bundle);
    }
    invalidate_gc_attributes();
    return 1;
}

int enter_window(window_ref *window) {
    kov_window *const bundle = current;
    graph_window *const drawing = get_current_window_address();
    const int result = enter_window_low(window);
    kov_mark_current_window(bundle, drawing, window);
    return result;
}

void forget_current_window() {
    current = nullptr;
}

kov_window *get_current_window_ptr() {
    return current;
}
graph_window *get_current_window_address() {
    return current ? current->drawing : nullptr;
}
int kov_get_current_window() {
    return current == message ? -1 : id_of(current);
}
int get_cur_window_type() {
    const graph_window *const drawing = get_current_window_address();
    return drawing ? drawing->occupant_type : -1;
}

window_ref *set_base_window_ptr(window_ref *window) {
    base = drawing_window(window);
    return window;
}
kov_window *get_base_window_ptr() {
    return kov_window_from_drawing_window(base);
}
graph_window *get_base_window_address() {
    return base;
}
int base_window_exists() {
    return base != nullptr;
}
int is_base_window_ptr(window_ref *window) {
    const graph_window *const drawing = drawing_window(window);
    return drawing && drawing->class_flags & window_class::base;
}
int enter_base_window() {
    return base ? enter_window(base) : 0;
}

window_ref *set_message_window_ptr(window_ref *window) {
    return set_special(message, window);
}
kov_window *get_message_window_ptr() {
    return message;
}
kov_window *get_help_window_ptr() {
    return message;
}
int get_message_window() {
    return id_of(message);
}
int get_help_window() {
    return id_of(message);
}
window_ref *set_conversion_window_ptr(window_ref *window) {
    return set_special(conversion, window);
}
kov_window *get_conversion_window_ptr() {
    return conversion;
}
int get_conversion_window() {
    return id_of(conversion);
}
window_ref *set_thermo_tool_window(window_ref *window) {
    return set_special(thermo_tool, window);
}
kov_window *get_thermo_tool_window() {
    return thermo_tool;
}
window_ref *set_txt_tool_window(window_ref *window) {
    return set_special(text_tool, window);
}
kov_window *get_txt_tool_window() {
    return text_tool;
}
window_ref *set_stop_sign_window(window_ref *window) {
    return set_special(stop_sign, window);
}
kov_window *get_stop_win_ptr() {
    return stop_sign;
}
window_ref *set_color_display_window(window_ref *window) {
    return set_special(color_display, window);
}
kov_window *get_color_display_window() {
    return color_display;
}
window_ref *set_color_tool_window(window_ref *window) {
    return set_special(color_tool, window);
}
kov_window *get_color_tool_window() {
    return color_tool;
}

bool is_special_window(const kov_window *bundle) {
    return std::ranges::any_of(special_windows, [=](kov_window **special) { return *special == bundle; });
}

void forget_special_window(const kov_window *bundle) {
    for (kov_window **const special : special_windows)
        if (*special == bundle) *special = nullptr;
    if (current == bundle) current = nullptr;
}

void store_window_select(graph_window **window) {
    *window = get_current_window_address();
    selections[selection_depth++] = id_of(current);
    if (selection_depth == most_selections) crash();
}

void restore_window_select(graph_window **window) {
    restore_window_select_low(window, 0);
}

void restore_window_select_low(graph_window **window, int always) {
    if (selection_depth == 0) crash();
    const int id = selections[selection_depth - 1];
    if (is_window_id_valid(id) && get_window_address(id) != *window) crash();
    selections[--selection_depth] = -1;
    if (!always && get_multiple_windows()) return;
    if (is_window_id_valid(id) && id != id_of(current)) enter_window(get_window_address(id));
}

void forget_selected(const graph_window *window) {
    std::replace(selections, selections + selection_depth, window->id, -1);
}

int is_selection_open() {
    return selection_depth > 0;
}

int set_group_window_select(int value) {
    return std::exchange(group_select, value);
}
int get_group_window_select() {
    return group_select;
}

selection_record *parse_window_select(selection_record *selection, window_ref *window) {
    selection->window_id = get_window_id(window);
    return selection;
}
int parse_get_window_select(window_ref *window) {
    return get_window_id(window);
}
int is_select_window_valid(const selection_record *selection) {
    return is_window_id_valid(selection->window_id);
}
kov_window *selection_window(const selection_record *selection) {
    return selection ? get_window_ptr(selection->window_id) : nullptr;
}
int enter_select_window(const selection_record *selection) {
    return enter_window(get_window_address(selection->window_id));
}
