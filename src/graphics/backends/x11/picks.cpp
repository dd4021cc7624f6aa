// The device functions that ask what the user does with mouse and keyboard.
#include "graphics/backends/x11/picks.h"
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/x11/events.h"
#include "graphics/backends/x11/menus.h"
#include "graphics/backends/x11/selection.h"
#include "graphics/backends/x11/server/keys.h"
#include "graphics/backends/x11/windows.h"
#include "graphics/commands.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <iterator>
#include <string_view>
#include <utility>

namespace {

// The last known place, in the units of the program: note_pointer divides by the factors, and
// x11_set_mouse multiplies by them again.
mouse_info pointer = {.id = -1, .menu_item = -1, .kind = mouse_info::nowhere, .x = 0, .y = 0};
int pressed_button; // until it is released

// Typed keys on their way to the menus, ended by 0.
constexpr int most_keys = 75;
// The codes stay in this one array, and picks only point to it. What a caller got as typed keys
// therefore changes with the next clear or add.
struct {
    wchar_t codes[most_keys + 1];
    int count;

    void clear() { codes[count = 0] = 0; }
    void add(int key) {
        // Further keys are dropped, which leaves room for the closing 0.
        if (count == most_keys) return;
        codes[count++] = key;
        codes[count] = 0;
    }
} keys;

// Finds out what lies under a position in an X window: a graphics window, a menu item, or neither.
// At most one of window and item.slot is set; both stay -1 for an X window that isn't known.
struct pointed_place {
    int window = -1;
    menu_row item = {-1, -1};

    pointed_place(Window x_window, int x, int y) {
        int index, kind;
        if (!x11_get_window_and_type(x_window, &index, &kind)) return;
        if (kind == window_owner) {
            window = index;
            return;
        }
        // Several menus may stand in one window.
        for (int slot = 0; slot <= number_active_menus(); ++slot) {
            if (xwn_get_menu_vd_id(slot)->window != x_window) continue;
            // The first menu of this window is remembered even if no row is hit. The place then
            // has a slot but no row, which is enough for note_pointer but not for is_item.
            if (item.slot < 0) item.slot = slot;
            if (const int row = row_at(slot, x, y); row >= 0) {
                item = {row, slot};
                return;
            }
        }
    }
    bool is_item() const { return item.row >= 0; }

private:
    static int row_at(int slot, int x, int y) {
        for (int row = 0; row < most_menu_rows; ++row) {
            const menu_item_outline place = x11_menu_item_outline({row, slot});
            // The rows of a menu have no gaps, so the first undefined one ends the search.
            if (!place.is_defined) break;
            // The right and lower edges belong to the neighbour: a row at y 20 with height 16
            // covers 20 to 35.
            if (x >= place.x && x < place.x + place.width && y >= place.y && y < place.y + place.height) return row;
        }
        return -1;
    }
};

// Where the position belongs to neither a window nor a menu, the former place stays.
void note_pointer(const pointed_place &place, const x_input &input) {
    double x_factor, y_factor, z_factor;
    x11_get_factors(&x_factor, &y_factor, &z_factor);
    if (place.window >= 0)
        pointer = {place.window, -1, mouse_info::in_window, input.x / x_factor, input.y / y_factor};
    else if (place.item.slot >= 0 && input.x >= 0 && input.y >= 0)
        pointer = {place.item.slot, place.item.row, mouse_info::in_menu, input.x / x_factor, input.y / y_factor};
}

void move_highlight(const menu_row &now) {
    const menu_row before = get_current_menu();
    if (before.row == now.row && before.slot == now.slot) return;
    // The menu of the old row may have been closed since, and then there is nothing left to leave.
    if (before.row >= 0 && before.slot <= number_active_menus()) exit_menu_item(before);
    if (now.row >= 0) enter_menu_item(now);
}

void set_point(x_pick *pick, const x_input &input, const pointed_place &place) {
    pick->window = place.window;
    pick->point[0] = input.x;
    pick->point[1] = input.y;
    pick->point[2] = 0;
    pick->button = input.button;
}
// A point of -1, -1 tells that the event has no position. Null for typed means that there are no
// keys, whereas an empty text still counts as keys for x11_get_buttons_pointers.
void set_keys(x_pick *pick, const wchar_t *typed) {
    pick->point[0] = pick->point[1] = -1;
    pick->point[2] = 0;
    pick->button = 0;
    pick->keys = typed;
}

// A press in a window is always taken. In a menu it counts only on an item, without the control
// flag, and if click_item accepts it.
int press(x_pick *pick, const x_input &input, const pointed_place &place) {
    if (place.window >= 0) {
        set_point(pick, input, place);
        pick->held = input.button;
        return 1;
    }
    if (input.button) set_key_buffer(input.button);
    if (!place.is_item() || input.button & pick_code::control) return 0;
    move_highlight(place.item);
    pick->item = place.item;
    if (!click_item(place.item, 0)) return 0;
    pick->button = 0;
    return 1;
}

void type(x_pick *pick, const x_input &input, const pointed_place &place) {
    constexpr int control_prefix = 512, shift_prefix = 513, third_prefix = 514;
    constexpr unsigned third_modifier = 0x40000;
    // Prefixes go before their key, so control and shift together give 512, 513 and then the key.
    // A key without a logical counterpart adds nothing, not even its prefixes.
    if (const int key = x11_key_to_log_key(input.key)) {
        if (input.modifiers & event_modifier::control) keys.add(control_prefix);
        if (input.modifiers & event_modifier::shift) keys.add(shift_prefix);
        if (input.modifiers & third_modifier) keys.add(third_prefix);
        keys.add(key);
    }
    pick->window = place.window;
    set_keys(pick, keys.codes);
}

void close_window(x_pick *pick, const pointed_place &place) {
    // Static, because the pick keeps a pointer to it after the return.
    static wchar_t closing_keys[2];
    if (place.window < 0 || !is_window_id_valid(place.window)) return;
    set_keys(pick, nullptr);
    if (delete_application_window(get_window_address(place.window), closing_keys)) pick->keys = closing_keys;
}

int change_motion(bool on) {
    const auto change = [on](window_info *info) {
        if (!info || !info->window) return;
        // X replaces the whole mask of a window, so event_mask has to mirror all that is selected.
        // Motion is taken out first and comes back only where full_event_mask has it.
        info->event_mask &= ~PointerMotionMask;
        if (on) info->event_mask |= info->full_event_mask & PointerMotionMask;
        XSetWindowAttributes attributes;
        attributes.event_mask = info->event_mask;
        XChangeWindowAttributes(info->display, info->window, CWEventMask, &attributes);
    };
    for (int id = 0; id < get_max_num_of_windows(); ++id)
        change(xwn_get_vd_id(id));
    // Goes over all menu windows, not just the active ones, so that a menu opened later has the
    // right mask as well.
    for (int slot = 0; slot < most_menu_windows; ++slot)
        change(xwn_get_menu_vd_id(slot));
    return 0;
}

int take_events(graph_window *window, int *key, int *button) {
    const window_info *const info = window->device;
    if (!info || !info->window) return 0;
    int seen = 0;
    XEvent event;
    // Doesn't wait, and leaves the events of other windows in the queue. Of several presses the
    // last one wins. With a null key no key events are asked for, so the address is never used.
    while (XCheckWindowEvent(info->display, info->window, (key ? KeyPressMask : 0) | ButtonPressMask, &event)) {
        KeySym keysym;
        if (event.type == KeyPress)
            *key = x_key_of(&event.xkey, &keysym);
        else if (const int pressed = x_button_of(event.xbutton))
            *button = pressed;
        else
            continue;
        seen = 1;
    }
    return seen;
}

} // namespace

int xwn_locate_and_pick(x_pick *pick) {
    x_input input;
    xwn_xin(&input);
    // The place is found before anything is handled, since a click or a closing window may change
    // which menus and windows there are.
    const pointed_place place(input.window, input.x, input.y);
    note_pointer(place, input);
    const bool is_in_window = place.window >= 0;
    *pick = {.held = pick->held, .event = input.event};
    pick->event.window = place.window;
    switch (input.result) {
    case x_input::pressed:
        return press(pick, input, place);
    case x_input::released:
        set_point(pick, input, place);
        pick->held = 0;
        return 0;
    case x_input::typed:
        type(pick, input, place);
        return 0;
    case x_input::asked_to_close:
        close_window(pick, place);
        return 0;
    case x_input::pasted:
        // Nothing is added here; the pick gets what keys holds by now, for example from
        // x_type_text.
        set_keys(pick, keys.codes);
        return 0;
    case x_input::dialog_told:
        set_keys(pick, nullptr);
        return bound::toolkit_dialog_event_func() != 0;
    case x_input::entered:
    case x_input::left:
    case x_input::moved:
        if (is_in_window) set_point(pick, input, place);
        // Inside a graphics window place.item is empty, so moving there puts out the highlight
        // just as leaving does.
        move_highlight(input.result == x_input::left ? menu_row{-1, -1} : place.item);
        return 0;
    default:
        if (!is_in_window) move_highlight(place.item);
        return 0;
    }
}

void x_type_text(std::wstring_view text) {
    // Replaces keys that still wait. Text beyond most_keys is cut off.
    keys.clear();
    for (const wchar_t letter : text)
        keys.add(key_of_letter(letter));
}

int x11_get_buttons_pointers(graph_window *, int *picked_window, double *point, int *picked, int *inside, int *code,
                             int *state, const wchar_t **typed, menu_row *item, resize_record **resize,
                             input_event *event) {
    // Before the event is taken, because handling it may fill keys anew. The text in typed is
    // valid until the next call.
    keys.clear();
    // The held button outlives the call in pressed_button: a press in a window sets it, other
    // events carry it along in held, and a release brings held back as 0.
    x_pick pick = {.held = pressed_button};
    const int was_picked = xwn_locate_and_pick(&pick);
    *resize = x_take_resize();
    *picked = was_picked;
    *picked_window = pick.window;
    *inside = pick.window >= 0;
    std::copy_n(pick.point, 3, point);
    *code = was_picked && (*inside || pick.button & pick_code::device_keys) ? pick.button : 0; // of no release
    *state = pick.held;
    *typed = pick.keys;
    *item = pick.item;
    *event = pick.event;
    if (was_picked && *inside) {
        pressed_button = pick.button;
        // A left press that xwn_cut takes is used up, so no button counts as held after it.
        if (pick.button == pick_code::left && xwn_cut(get_window_address(pick.window), point[0], point[1]))
            pressed_button = 0;
        if (pick.button == pick_code::middle) xwn_paste(get_window_address(pick.window));
    }
    // This is the release of a button that went down in a window. It is reported with 1 even if
    // the pointer has left the window by now.
    if (pressed_button && !pick.held && !was_picked) {
        pressed_button = 0;
        return 1;
    }
    // So 0 stands for keys, and for events outside the windows that picked nothing; the rest gives
    // 1.
    return !(pick.keys || (!was_picked && !*inside));
}

// Takes events until a key comes, and whatever else arrives meanwhile is dropped. Erase and enter
// are handed on as the control characters 8 and 13.
int xwn_get_char(unsigned *modifiers) {
    constexpr int erase = 149, enter = 150;
    x_input input;
    do
        xwn_xin(&input);
    while (input.result != x_input::typed || !input.key);
    if (modifiers) *modifiers = input.modifiers;
    return input.key == erase ? 8 : input.key == enter ? 13 : input.key;
}

int x11_get_one_graphic_char(graph_window *) {
    constexpr int first_cursor_key = 65361, last_cursor_key = 65366, first_function_key = 65470, fourth = 65473;
    const int key = xwn_get_char(nullptr);
    const bool is_command =
        (key >= first_cursor_key && key <= last_cursor_key) || (key >= first_function_key && key <= fourth);
    // Cursor keys and the first function keys are no characters, so they give 0: 65361 does, while
    // 97 stays 97.
    return is_command ? 0 : key;
}

// The pointer.

int x11_get_mouse_info(graph_window *, mouse_info *info) {
    *info = pointer;
    return 1;
}

int x11_set_mouse(graph_window *, const mouse_info *target) {
    const window_info *const info = target->kind == mouse_info::in_window ? xwn_get_vd_id(target->id)
                                    : target->kind == mouse_info::in_menu && target->id <= number_active_menus()
                                        ? xwn_get_menu_vd_id(target->id)
                                        : nullptr;
    // A place that is nowhere, in a closed menu or in a window that doesn't exist yet can't be
    // pointed to.
    if (!info || !info->window) return 0;
    double x_factor, y_factor, z_factor;
    x11_get_factors(&x_factor, &y_factor, &z_factor);
    // With no source window, the pointer moves wherever it is now. Positions are rounded: 10.4
    // with a factor of 2 is 20.8 and goes to 21.
    XWarpPointer(info->display, 0, info->window, 0, 0, 0, 0, static_cast<int>(target->x * x_factor + 0.5),
                 static_cast<int>(target->y * y_factor + 0.5));
    XFlush(info->display);
    return 1;
}

int x11_disable_motion_events(graph_window *) {
    return change_motion(false);
}
int x11_enable_motion_events(graph_window *) {
    return change_motion(true);
}

// Quick looks.

int x11_check_kbd_button_event(graph_window *window, int *key, int *button) {
    return take_events(window, key, button);
}
int x11_check_button_event(graph_window *window, int *button) {
    return take_events(window, nullptr, button);
}
int x11_reset_select_kbd_data(graph_window *) {
    keys.clear();
    return 0;
}

// The answer tells whether the click ends the choice for the caller: 1 for the left button and
// unknown ones, 0 for the right and middle ones. Only the left one may fill in answer.
int x11_process_click(graph_window *, int button, const menu_row *pick, int *answer) {
    switch (button) {
    case pick_code::left:
        click_left_button(*pick, answer);
        return 1;
    case pick_code::right:
        click_right_button(*pick);
        set_ignore_interrupts(0);
        return 0;
    case pick_code::middle:
        click_mid_button();
        return 0;
    default:
        return 1;
    }
}
int x11_process_async_command(graph_window *, int command) {
    return process_async_command(command);
}
