/*
 * Lays out a column of buttons, draws them and runs the action of the one picked. init_buttons
 * measures and places the strip and fills it through add_button; pick_in_button finds a button by
 * point or from the trail, records it and hands it to set_button, which moves the selection and
 * runs the action. A strip flagged as a relation menu draws no boxes: its buttons are bound to the
 * items of a screen menu.
 */
#include "graphics/text/tools/buttons.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "files/messages/keyed_catalogue.h"
#include "graphics/commands.h"
#include "graphics/draw_primitives.h"
#include "graphics/text/messages/text_writing.h"
#include "graphics/text/tools/button_box.h"
#include "graphics/trail.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <iterator>
#include <string_view>

namespace {

// Without the end mark, for which add_button adds one.
constexpr int longest_name = 31;
// The name of the button stands between the two. put_trl_button writes this form and
// find_button_in_trail takes it apart, so they must change together.
constexpr wchar_t trail_start[] = L"@@Button (", trail_end[] = L")\n";

bool is_relation_menu(const button_strip &strip) {
    return strip.flags & button_strip_flag::is_relation_menu;
}

struct button_measures {
    double width, height;
};
// A button is fifteen letters Z wide. A Z of height 1.0 gives a height of 1.3, the largest of
// 1.15, 1.3 and 0.6; one of 0.4 gives 0.55 and 0.52, so 0.6 is taken.
button_measures measure_buttons(window_ref *window) {
    double width, height;
    get_text_outline_(window ? window : get_message_window_ptr(), L"Z", &width, &height);
    // 0.15 is a margin where the units are those of characters; in other windows they are smaller.
    return {15 * width, std::max({height + 0.15, 1.3 * height, 0.6})};
}

int run(const button_action &action) {
    return action.function ? action.function(action.data, action.word, 0, 0, 0, 0) : 0;
}

void draw_button(const button_strip &strip, const button &shown, int text_color) {
    if (is_relation_menu(strip)) return;
    const tool_drawing drawing(strip.window);
    draw_button_box(strip.window, shown.lower_left, shown.upper_right,
                    {.face = strip.face_color, .shadow = strip.shadow_color});
    set_text_color_(strip.window, text_color);
    // Centred by the width that add_button measured: a label of 5 on a button of 15 starts 5 from
    // its left edge. A label wider than the button sticks out on both sides.
    const vector start = {shown.lower_left[0] + (strip.button_width - shown.label_width) / 2,
                          shown.lower_left[1] + strip.label_offset, 0};
    horwchar_(strip.window, start, shown.label, strip.button_height);
}

// The old button is painted before the new one, so that picking the selected button again leaves
// it in the selected colour. The index must be that of a button; -1 is allowed only as the old
// selection.
void select(button_strip *strip, int index) {
    const std::span<button> buttons = xar_elements(strip->buttons);
    if (strip->selected >= 0) draw_button(*strip, buttons[strip->selected], strip->normal_color);
    draw_button(*strip, buttons[index], strip->selected_color);
    strip->selected = index;
}

// The menu that stands for a strip.

constexpr char relation_menu[] = "COLOR RELATE";

// Stands behind the items for which the strip has no button; its first argument is the item's
// name. In user mode it does nothing, otherwise it reports the name and crashes.
int buttons_noop(std::intptr_t item, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    if (user_run_mode()) return 0;
    kov_printf("buttons_noop: No button action associated with %s\n", reinterpret_cast<const char *>(item));
    return crash();
}

// Takes the strip and the name of the button, which it need not have.
int leave_and_run(std::intptr_t strip, std::intptr_t name, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    const button *const chosen =
        find_button(reinterpret_cast<button_strip *>(strip), to_wide(reinterpret_cast<const char *>(name)).c_str());
    // Copied out before the menu is left, so that running it needs neither the button nor the
    // strip. An unknown name gives an empty action: the menu is still left, and the result is 0.
    const button_action action = chosen ? chosen->action : button_action{};
    kovmenu_exit_up();
    return run(action);
}

// The button's action is handed over as it is now, so a later change to the button doesn't reach
// the menu. The name may go along as a bare pointer and must then outlive the menu, as the
// literals of make_relation_menu do.
void bind_value_item(button_strip *strip, const char *name) {
    if (const button *const bound = find_button(strip, to_wide(name).c_str())) {
        kovmenu_on_button(relation_menu, name, bound->action.function, bound->action.data, bound->action.word);
        kovmenu_set_item_visible(relation_menu, name, 1);
    } else {
        kovmenu_on_button(relation_menu, name, buttons_noop, reinterpret_cast<std::intptr_t>(name), 0);
        kovmenu_set_item_visible(relation_menu, name, 0);
    }
}

// The menu keeps the address of the strip, which therefore has to stay in place as long as the
// menu can be used.
void bind_leaving_item(button_strip *strip, const char *item, const char *name) {
    kovmenu_on_button(relation_menu, item, leave_and_run, reinterpret_cast<std::intptr_t>(strip),
                      reinterpret_cast<std::intptr_t>(name));
}

int make_relation_menu(button_strip *strip) {
    kovmenu_create(relation_menu, "color_rel.mnu");
    for (const char *const name : {"Add Values", "Delete Values", "Change Values"})
        bind_value_item(strip, name);
    bind_leaving_item(strip, "Done", "Done");
    bind_leaving_item(strip, "Quit", "Quit");
    // The item with the menu's own name is its title, which thus acts as Quit.
    bind_leaving_item(strip, relation_menu, "Quit");
    return kovmenu_make(0, relation_menu);
}

// Only looks at the line: one that names no button of this strip stays in the trail for other
// readers. From "@@Button (Quit)" and its line end, ten characters go in front and two behind,
// which leaves "Quit".
button *find_button_in_trail(button_strip *strip) {
    trail_line line;
    if (!trl_look_ws(line)) return nullptr;
    std::wstring_view name = line;
    if (!name.starts_with(trail_start) || !name.ends_with(trail_end)) return nullptr;
    name.remove_prefix(std::size(trail_start) - 1);
    name.remove_suffix(std::size(trail_end) - 1);
    return find_button(strip, std::wstring(name).c_str());
}

button *find_button_at(button_strip *strip, const vector point) {
    for (button &each : xar_elements(strip->buttons))
        if (is_inside_box(each.lower_left, each.upper_right, point)) return &each;
    return nullptr;
}

} // namespace

// Overwrites the strip whole, so buttons that it still holds must first go through remove_buttons.
// The result is the flags, or for a relation menu what kovmenu_make returns.
int init_buttons(int flags, button_strip *strip, window_ref *window, double window_height, double window_width,
                 double spacing, std::span<const button_description> descriptions) {
    const auto [width, height] = measure_buttons(window);
    *strip = {.flags = flags,
              .window = window,
              .origin = {spacing, spacing, 0},
              .spacing = spacing,
              .button_width = width,
              .button_height = height,
              .label_offset = height / 4,
              .normal_color = 2,
              .selected_color = 1,
              .shadow_color = 4,
              .face_color = 6,
              .selected = -1,
              .buttons = nullptr};
    // Without the upward flag the first button sits in the upper right corner and the others go
    // down from it. In a window 100 wide, a button of 15 with a spacing of 1 starts at 84.
    if (!(flags & button_strip_flag::upward)) {
        strip->origin[0] = window_width - width - spacing;
        strip->origin[1] = window_height - height - spacing;
    }
    for (const button_description &description : descriptions)
        add_button(strip, description);
    return is_relation_menu(*strip) ? make_relation_menu(strip) : flags;
}

button *add_button(button_strip *strip, const button_description &description) {
    const double step = strip->button_height + strip->spacing;
    const auto place = static_cast<double>(xar_elements(strip->buttons).size());
    button added = {};
    added.lower_left[0] = strip->origin[0];
    // With a height of 1.3 and a spacing of 0.2 a step is 1.5, so the third button, at place 2,
    // lies 3.0 above or below the origin.
    added.lower_left[1] = strip->origin[1] + (strip->flags & button_strip_flag::upward ? place : -place) * step;
    added.upper_right[0] = added.lower_left[0] + strip->button_width;
    added.upper_right[1] = added.lower_left[1] + strip->button_height;
    cut_text<wchar_t>({added.name, longest_name + 1}, to_wide(description.name));
    // Only the label is translated. The name stays as given, so look-ups and trails don't depend
    // on the language; an empty translation counts as none.
    const wchar_t *const translated = msg_find_ws(added.name, 0);
    cut_text<wchar_t>({added.label, std::size(added.label)}, translated && *translated ? translated : added.name);
    double height;
    get_text_outline_(strip->window ? strip->window : get_message_window_ptr(), added.label, &added.label_width,
                      &height);
    added.action = description.action;
    return xar_alloc_or_append(&strip->buttons, 1, 10, &added);
}

// Names must match in full, as add_button has cut them; of several equal ones the first is found.
button *find_button(button_strip *strip, const wchar_t *name) {
    const std::span<button> buttons = xar_elements(strip->buttons);
    const auto found =
        std::ranges::find_if(buttons, [name](const button &each) { return std::wcscmp(each.name, name) == 0; });
    return found == buttons.end() ? nullptr : &*found;
}

// Refuses null and pointers from outside the strip's array with 0. A relation menu gets the name
// as a command instead of a direct call. Otherwise the action comes last, after everything that
// needs the strip.
int set_button(button_strip *strip, button *chosen) {
    const std::span<button> buttons = xar_elements(strip->buttons);
    if (!chosen || buttons.empty() || chosen < buttons.data() || chosen > &buttons.back()) return 0;
    if (is_relation_menu(*strip)) return push_command_on_stack_ws(chosen->name, 0);
    select(strip, static_cast<int>(chosen - buttons.data()));
    run(button_action(chosen->action)); // which may take the strip away
    return 1;
}

void display_buttons(button_strip *strip) {
    const std::span<button> buttons = xar_elements(strip->buttons);
    for (const button &each : buttons)
        draw_button(*strip, each, strip->normal_color);
    if (strip->selected >= 0) draw_button(*strip, buttons[strip->selected], strip->selected_color);
}

int pick_in_button(button_strip *strip, const vector point) {
    const bool replays = get_input_mode() == input_modes::trail;
    button *const chosen = replays ? find_button_in_trail(strip) : find_button_at(strip, point);
    if (!chosen) return 0;
    // Takes the line that was only looked at, so that the action finds what follows it in the
    // trail.
    if (trail_line used; replays) trl_getw(used);
    // Recorded before the action runs, so that whatever the action records comes behind its
    // button.
    put_trl_button(chosen);
    set_button(strip, chosen);
    return 1;
}

void put_trl_button(const button *chosen) {
    trl_putw((std::wstring(trail_start) + chosen->name + trail_end).c_str());
}

// The window must still exist, as the places of the buttons are cleared in it; a relation menu has
// drawn none.
void remove_buttons(button_strip *strip) {
    if (!is_relation_menu(*strip))
        for (const button &each : xar_elements(strip->buttons))
            clear_block(strip->window, each.lower_left, each.upper_right);
    xar_free(&strip->buttons);
    strip->selected = -1;
}

// Measures as init_buttons does, with a spacing on both outer sides: two columns of 15 with a
// spacing of 1 need 33.
buttons_size get_buttons_outline(window_ref *window, double spacing, int rows, int columns) {
    const auto [width, height] = measure_buttons(window);
    return {columns * (width + spacing) + spacing, rows * (height + spacing) + spacing};
}
