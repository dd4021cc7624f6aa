#include "graphics/backends/x11/events.h"

#include "base/language.h"
#include "files/rpc/rpc_reversal.h"
#include "graphics/back_end.h"
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/x11/devices.h"
#include "graphics/backends/x11/display.h"
#include "graphics/backends/x11/menus.h"
#include "graphics/backends/x11/notifications.h"
#include "graphics/backends/x11/selection.h"
#include "graphics/backends/x11/server/keys.h"
#include "graphics/backends/x11/server/letters.h"
#include "graphics/backends/x11/server/server.h"
#include "graphics/backends/x11/windows.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/window_calls.h"

#include <optional>
#include <utility>

#include <poll.h>

#include <X11/keysym.h>

namespace {

struct {
    bool interrupts = true;
    bool looks_for_notifications = false;
    resize_record waiting, delivered;

    Window header = 0;       // has no frame yet
    Window header_frame = 0; // is watched
} state;

struct owner {
    int index = -1, kind = no_owner;

    explicit owner(Window window) { x11_get_window_and_type(window, &index, &kind); }
    bool is_known() const { return kind != no_owner; }
    window_info *record() const {
        if (kind == no_owner) return nullptr;
        return kind == menu_owner ? xwn_get_menu_vd_id(index) : xwn_get_vd_id(index);
    }
};

// On a connection that the framework has lent, there are also events for its widgets.
bool is_for_widget(const XEvent &event) {
    return !owner(event.xany.window).is_known();
}
Bool is_alike(Display *, XEvent *event, XPointer type) {
    return event->type == *reinterpret_cast<const int *>(type) && !is_for_widget(*event);
}

// Only the last one of a row of events counts.
void take_last(XEvent *event) {
    int type = event->type;
    while (XCheckIfEvent(event->xany.display, event, is_alike, reinterpret_cast<XPointer>(&type))) {
    }
}

// --- the focus, where no window manager gives it ---

bool focus_is_ours(Display *display) {
    Window focus;
    int revert;
    XGetInputFocus(display, &focus, &revert);
    return owner(focus).is_known();
}

void take_focus(const window_info &entered) {
    XWindowAttributes attributes;
    if (!entered.override_redirect || focus_is_ours(entered.display)) return;
    if (!XGetWindowAttributes(entered.display, entered.window, &attributes) || attributes.map_state != IsViewable)
        return;
    XSetInputFocus(entered.display, entered.window, RevertToPointerRoot, CurrentTime);
    XFlush(entered.display);
}

// --- kinds of events: each says whether it means something ---

bool read_key(XKeyEvent &event, x_input *input) {
    if (event.type == KeyPress && x_composes_letter(&event)) return false;
    KeySym keysym;
    const int key = x_key_of(&event, &keysym);
    const bool is_press = event.type == KeyPress;
    unsigned modifiers = 0;
    if (event.state & ShiftMask) modifiers |= event_modifier::shift;
    if (event.state & ControlMask) modifiers |= event_modifier::control;
    if (!is_press && (keysym == XK_Control_L || keysym == XK_Control_R)) modifiers &= ~event_modifier::control;
    input->event.kind = event_key;
    input->event.modifiers = modifiers;
    input->event.key = {key, is_press ? 1 : -1};
    input->modifiers = is_press ? modifiers : 0;
    input->key = is_press ? key : 0;
    input->result = x_input::typed;
    return true;
}

void set_pointer(x_input *input, int x, int y, int button, unsigned keys) {
    input->x = x;
    input->y = y;
    input->button = button;
    input->event.kind = event_mouse;
    input->event.modifiers = keys & ControlMask ? event_modifier::control : 0;
    input->event.mouse = {double(x), double(y), button};
}

bool read_button(const XButtonEvent &event, x_input *input) {
    int button = x_button_of(event);
    if (!button) return false; // the wheel
    if (event.state & ControlMask) button |= pick_code::control;
    set_pointer(input, event.x, event.y, button, event.state);
    const bool is_press = event.type == ButtonPress;
    const owner picked(event.window);
    const double point[] = {double(event.x), double(event.y), 0};
    if (picked.kind == window_owner && pick_immediate_proc(get_window_address(picked.index), point, button, is_press))
        return false;
    input->result = is_press ? x_input::pressed : x_input::released;
    return true;
}

bool read_motion(XEvent *event, x_input *input) {
    take_last(event);
    const XMotionEvent &motion = event->xmotion;
    if (motion.x <= 0 && motion.y <= 0) return false;
    input->window = motion.window;
    set_pointer(input, motion.x, motion.y, 0, motion.state);
    input->result = x_input::moved;
    return true;
}

bool read_crossing(XEvent *event, x_input *input) {
    take_last(event);
    const XCrossingEvent &crossing = event->xcrossing;
    if (x_server_type() == server::sun && crossing.state) return false;
    input->window = crossing.window;
    input->x = crossing.x;
    input->y = crossing.y;
    const window_info *const info = owner(crossing.window).record();
    if (event->type == LeaveNotify) {
        if (info) x_release_own_focus(info->display);
        input->result = x_input::left;
        return true;
    }
    if (info) {
        take_focus(*info);
        x_dials_focus(info->display, crossing.root);
    }
    input->result = x_input::entered;
    return true;
}

bool was_resized(const window_info &info, XWindowAttributes *attributes) {
    return XGetWindowAttributes(info.display, info.window, attributes) &&
           (attributes->width != info.width || attributes->height != info.height);
}

void note_resize(const window_info &info, int id, const XWindowAttributes &now) {
    Window child;
    int x = 0, y = 0;
    const Window frame = x11_get_outer_window(info.display, info.window);
    XTranslateCoordinates(info.display, frame, now.root, 0, 0, &x, &y, &child);
    state.waiting = {.id = id,
                     .kind = window_owner,
                     .width = double(now.width),
                     .height = double(now.height),
                     .x = double(x - x_work_area().x),
                     .y = double(y - x_work_area().y),
                     .redraw = 1};
}

bool deliver_resize() {
    if (state.waiting.id < 0) return false;
    if (!state.interrupts && is_graphics_window(get_window_address(state.waiting.id))) return false;
    state.delivered = std::exchange(state.waiting, {});
    return true;
}

bool tell_resize(const window_info &info, int id, const XWindowAttributes &now, x_input *input) {
    note_resize(info, id, now);
    input->x = now.width;
    input->y = now.height;
    input->result = x_input::entered;
    return deliver_resize();
}

bool read_exposure(XEvent *event, x_input *input) {
    const owner exposed(event->xexpose.window);
    const window_info *const info = exposed.record();
    if (!info) return false;
    XWindowAttributes attributes;
    if (exposed.kind == window_owner && event->xexpose.window == info->window && was_resized(*info, &attributes))
        return tell_resize(*info, exposed.index, attributes, input);
    XPutBackEvent(info->display, event);
    x_exposure_handler(event->xexpose.window);
    return false;
}

bool is_icon(Display *display, Window window) {
    const Atom property = XInternAtom(display, "WM_STATE", False);
    Atom type;
    int format;
    unsigned long count, left;
    unsigned char *data = nullptr;
    XGetWindowProperty(display, window, property, 0, 1, False, property, &type, &format, &count, &left, &data);
    const bool is_iconic = data && count == 1 && format == 32 && *reinterpret_cast<const long *>(data) == IconicState;
    if (data) XFree(data);
    return is_iconic;
}

// A window manager that starts or ends takes windows away for a moment, too, to change their frames. Those come back.
bool has_gone(Display *display, Window window, bool may_come_back) {
    constexpr int longest = 1000, pause = 10; // ms
    XWindowAttributes now;
    for (int waited = 0; XGetWindowAttributes(display, window, &now) && now.map_state == IsUnmapped; waited += pause) {
        if (!may_come_back || waited >= longest || is_icon(display, window)) return true;
        poll(nullptr, 0, pause);
    }
    return false;
}

void follow_icon(XEvent *event) {
    const owner changed(event->xany.window);
    if (changed.kind != window_owner || !get_global_iconify_kov()) return;
    graph_window *const window = get_window_address(changed.index);
    const bool takes_others = is_base_window_ptr(window);
    const bool goes = event->type == UnmapNotify;
    const bool may_come_back = goes && takes_others && !window->frame_window;
    if (goes != has_gone(event->xany.display, event->xany.window, may_come_back)) return;
    if (goes)
        iconify_kov(window);
    else
        uniconify_kov(changed.index);
    if (!takes_others) return;
    XSync(event->xany.display, False);
    take_last(event); // of the windows that went along
}

// The framework's frame has another size: its canvas still has the old one.
bool follow_framework(const XConfigureEvent &event, x_input *input) {
    const owner framed(event.window);
    const window_info *const info = framed.record();
    if (!info || event.window != info->ext_window || event.window == info->window) return false;
    XWindowAttributes attributes;
    XResizeWindow(info->display, info->window, event.width, event.height);
    return was_resized(*info, &attributes) && tell_resize(*info, framed.index, attributes, input);
}

void follow_frame(const XConfigureEvent &event) {
    if (event.window == state.header_frame && event.above) {
        for (int slot = 0; slot <= number_active_menus(); ++slot)
            if (!is_header_menu_type(get_qel_menu_type(slot))) x11_pop_menu(nullptr, slot);
        return;
    }
    const owner moved(event.window);
    window_info *const info = moved.record();
    if (moved.kind != window_owner || !info) return;
    Window child;
    int x, y;
    const Window frame = x11_get_outer_window(info->display, info->window);
    if (!XTranslateCoordinates(info->display, frame, RootWindowOfScreen(x_get_current_screen()), 0, 0, &x, &y, &child))
        return;
    double above, beside;
    x11_get_win_cons(nullptr, &above, &beside);
    info->x = static_cast<int>(x - x_work_area().x + beside);
    info->y = static_cast<int>(y - x_work_area().y + above);
}

Atom dialog_atom(Display *display) {
    static const Atom atom = XInternAtom(display, "UI_DIALOG_ATOM", False);
    return atom;
}

bool asks_to_close(const XClientMessageEvent &event) {
    const owner asked(event.window);
    if (asked.kind != window_owner) return false;
    const int resource_class = asked.record()->resource_class;
    const Atom close = XInternAtom(event.display, "WM_DELETE_WINDOW", True);
    return close && static_cast<Atom>(event.data.l[0]) == close &&
           (resource_class == graphics_class || resource_class == text_tool_class);
}

bool read_message(XEvent *event, x_input *input) {
    const XClientMessageEvent &message = event->xclient;
    if (x_deliver_notification(message))
        input->result = x_input::notified;
    else if (message.message_type == dialog_atom(message.display))
        input->result = x_input::dialog_told;
    else if (x_read_device(event, &input->event))
        input->result = x_input::device_moved;
    else if (asks_to_close(message))
        input->result = x_input::asked_to_close;
    else
        return false;
    return true;
}

bool read_selection(XEvent *event, x_input *input) {
    if (event->type == SelectionClear) xwn_clear_hilited_text();
    if (event->type == SelectionRequest) x_answer_selection_request(event->xselectionrequest);
    if (event->type != SelectionNotify || !x_read_pasted_text(event->xselection)) return false;
    input->result = x_input::pasted;
    return true;
}

bool read_event(XEvent *event, x_input *input) {
    const bool is_of_user = event->type >= KeyPress && event->type <= LeaveNotify;
    if (is_of_user && is_for_widget(*event)) return false;
    input->window = event->xany.window;
    switch (event->type) {
    case KeyPress:
    case KeyRelease:
        return read_key(event->xkey, input);
    case ButtonPress:
    case ButtonRelease:
        return read_button(event->xbutton, input);
    case MotionNotify:
        return read_motion(event, input);
    case EnterNotify:
    case LeaveNotify:
        return read_crossing(event, input);
    case Expose:
        return read_exposure(event, input);
    case UnmapNotify:
    case MapNotify:
        follow_icon(event);
        return false;
    case MappingNotify:
        XRefreshKeyboardMapping(&event->xmapping);
        return false;
    case ConfigureNotify:
        follow_frame(event->xconfigure);
        return follow_framework(event->xconfigure, input);
    case ReparentNotify:
        if (state.header && event->xreparent.window == state.header) x11_enable_header_border_events(state.header);
        return false;
    case SelectionClear:
    case SelectionRequest:
    case SelectionNotify:
        return read_selection(event, input);
    case ClientMessage:
        return read_message(event, input);
    default:
        input->result = x_input::device_moved;
        return x_read_device(event, &input->event);
    }
}

int look_for_notifications(int) {
    return x_send_waiting_notifications();
}

int next_event_itself(XEvent *event, int (*idle)(int), int milliseconds, void *) {
    Display *const display = x_get_curr_display();
    while (idle && !XPending(display)) {
        idle(0);
        pollfd connection = {ConnectionNumber(display), POLLIN, 0};
        poll(&connection, 1, milliseconds);
    }
    return XNextEvent(display, event), 1;
}

} // namespace

int x_next_event(XEvent *event) {
    constexpr int pause = 10; // ms
    const bool looks = state.looks_for_notifications || are_we_reversed(0);
    const auto idle = looks ? look_for_notifications : nullptr;
    if (bound::toolkit_get_event_func) return bound::toolkit_get_event_func(event, idle, pause, nullptr);
    return next_event_itself(event, idle, pause, nullptr);
}

void xwn_xin(x_input *input) {
    for (;;) {
        *input = {};
        if (state.interrupts && deliver_resize()) {
            input->result = x_input::entered;
            return;
        }
        XEvent event;
        x_next_event(&event);
        if (read_event(&event, input)) return;
    }
}

void x_look_for_resize(int id) {
    const window_info *const info = xwn_get_vd_id(id);
    XWindowAttributes attributes;
    if (info && was_resized(*info, &attributes)) note_resize(*info, id, attributes);
}

resize_record *x_take_resize() {
    static resize_record taken;
    if (state.delivered.id < 0) return nullptr;
    taken = std::exchange(state.delivered, {});
    return &taken;
}

int set_graphics_interrupts(int on) {
    return std::exchange(state.interrupts, on != 0);
}
int xwn_load_pre_event_func(int on) {
    state.looks_for_notifications = on;
    return 1;
}

int x_key_of(XKeyEvent *event, KeySym *keysym) {
    constexpr KeySym first_kana = 0x0400, last_kana = 0x04FF;
    char character = 0;
    const int count = XLookupString(event, &character, 1, keysym, nullptr);
    int key;
    const bool is_composed = !event->keycode; // of several keys: only the input method knows it, ASCII or not
    if (const wchar_t letter = x_typed_letter(*event); letter >= 0x80 || (is_composed && letter)) {
        key = key_of_letter(letter);
    } else if ((*keysym >= first_kana && *keysym <= last_kana) || (*keysym >= 0x80 && *keysym <= 0xFF)) {
        const bool is_russian = get_language() == language_russian && *keysym & 0x80;
        key = static_cast<int>(is_russian ? (*keysym & 0x7F) | 0x30000000 : *keysym & 0xFF);
    } else {
        key = x_rebind_keysym(*keysym, character, count);
    }
    return event->state & x_keypad_mask() ? x_rebind_keysym_numlock(key, event->keycode) : key;
}

int x_button_of(const XButtonEvent &event) {
    constexpr int presses[] = {0, pick_code::left, pick_code::middle, pick_code::right};
    constexpr int releases[] = {0, pick_code::released_left, pick_code::released_middle, pick_code::released_right};
    if (event.button > Button3) return 0;
    return (event.type == ButtonPress ? presses : releases)[event.button];
}

bool XPendingWithDelay(Display *display) {
    constexpr int longest = 20; // ms
    if (XPending(display)) return true;
    pollfd connection = {ConnectionNumber(display), POLLIN, 0};
    poll(&connection, 1, longest);
    return XPending(display);
}

// The header menu.

Window x11_get_outer_window(Display *display, Window window) {
    for (;;) {
        Window root, parent, *children = nullptr;
        unsigned count;
        if (!XQueryTree(display, window, &root, &parent, &children, &count)) return window;
        if (children) XFree(children);
        if (!parent || parent == root) return window;
        window = parent;
    }
}

void x11_enable_header_border_events(Window header) {
    Display *const display = x_get_curr_display();
    const Window frame = x11_get_outer_window(display, header);
    if (frame == header) { // the window manager hasn't come to it yet
        state.header = header;
        return;
    }
    state.header = 0;
    state.header_frame = frame;
    XSelectInput(display, frame, StructureNotifyMask);
    XFlush(display);
}
