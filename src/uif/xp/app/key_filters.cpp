#include "uif/xp/app/key_filters.h"

#include "uif/xp_drawing.h"

#include <X11/Intrinsic.h>
#include <X11/keysym.h>

#include <algorithm>
#include <span>

namespace {
constexpr KeySym SunXK_F36 = 0x1005FF10, SunXK_F37 = 0x1005FF11;

const KeySym keypad_keys[] = {XK_KP_0,        XK_KP_1,   XK_KP_2,        XK_KP_3,      XK_KP_4,       XK_KP_5,
                              XK_KP_6,        XK_KP_7,   XK_KP_8,        XK_KP_9,      XK_KP_Decimal, XK_KP_F1,
                              XK_KP_F2,       XK_KP_F3,  XK_KP_F4,       XK_KP_Equal,  XK_KP_Space,   XK_KP_Separator,
                              XK_KP_Subtract, XK_KP_Add, XK_KP_Multiply, XK_KP_Divide, XK_KP_Tab,     XK_KP_Enter};
const KeySym function_keys[] = {XK_F1, XK_F2, XK_F3,  XK_F4,  XK_F5,  XK_F6,     XK_F7,
                                XK_F8, XK_F9, XK_F10, XK_F11, XK_F12, XK_Delete, XK_Insert};
const KeySym navigation_keys[] = {XK_Up, XK_Down, XK_Left, XK_Right, XK_Tab, XK_Return, XK_BackSpace};

struct key_exchange {
    KeySym from, to;
    bool shift = false;
};
const key_exchange keypad_numbers[] = {
    {XK_KP_0, XK_0},
    {XK_KP_1, XK_1},
    {XK_KP_2, XK_2},
    {XK_KP_3, XK_3},
    {XK_KP_4, XK_4},
    {XK_KP_5, XK_5},
    {XK_KP_6, XK_6},
    {XK_KP_7, XK_7},
    {XK_KP_8, XK_8},
    {XK_KP_9, XK_9},
    {XK_KP_Subtract, XK_minus},
    {XK_KP_Decimal, XK_period},
    {XK_KP_Multiply, XK_asterisk, true},
    {XK_KP_Divide, XK_slash},
    {XK_KP_Enter, XK_Return},
};
const key_exchange sun_functions[] = {{SunXK_F36, XK_F11}, {SunXK_F37, XK_F12}, {XK_Help, XK_Help}};
} // namespace

static std::vector<KeyCode> all_codes_of(Display *display, KeySym key) {
    KeyCode *codes = nullptr;
    Cardinal count = 0;
    XtKeysymToKeycodeList(display, key, &codes, &count);
    std::vector<KeyCode> all(codes, codes + count);
    XtFree(reinterpret_cast<char *>(codes));
    return all;
}

static std::vector<KeyCode> codes_of(Display *display, std::span<const KeySym> keys) {
    std::vector<KeyCode> codes;
    for (const KeySym key : keys) {
        if (const KeyCode code = XKeysymToKeycode(display, key)) codes.push_back(code);
    }
    return codes;
}

static std::vector<xp_keyboard::exchange> codes_of(Display *display, std::span<const key_exchange> exchanges) {
    std::vector<xp_keyboard::exchange> codes;
    for (const key_exchange &exchange : exchanges) {
        const KeyCode from = XKeysymToKeycode(display, exchange.from), to = XKeysymToKeycode(display, exchange.to);
        if (from && to) codes.push_back({from, to, exchange.shift});
    }
    return codes;
}

// The first of the modifiers Mod1 to Mod5 that one of the codes belongs to.
static unsigned modifier_of(const XModifierKeymap &map, const std::vector<KeyCode> &codes) {
    const int keys = map.max_keypermod;
    for (int modifier = Mod1MapIndex; modifier <= Mod5MapIndex; modifier++) {
        const KeyCode *row = map.modifiermap + modifier * keys;
        if (std::find_first_of(row, row + keys, codes.begin(), codes.end()) != row + keys) return 1u << modifier;
    }
    return 0;
}

static bool types_something(Display *display, int code) {
    XKeyEvent event{};
    event.type = KeyPress;
    event.display = display;
    event.keycode = static_cast<unsigned>(code);
    char text[16];
    return XLookupString(&event, text, sizeof text, nullptr, nullptr) > 0 && text[0] >= ' ' && text[0] < 0x7f;
}

xp_keyboard xp_read_keyboard(Display *display) {
    xp_keyboard keyboard;
    keyboard.keypad = codes_of(display, keypad_keys);
    keyboard.functions = codes_of(display, function_keys);
    keyboard.navigation = codes_of(display, navigation_keys);
    keyboard.deletes = all_codes_of(display, XK_Delete);
    keyboard.keypad_numbers = codes_of(display, keypad_numbers);
    keyboard.sun_functions = codes_of(display, sun_functions);

    int first, last;
    XDisplayKeycodes(display, &first, &last);
    for (int code = first; code <= last; code++)
        keyboard.types[code] = types_something(display, code);

    if (XModifierKeymap *map = XGetModifierMapping(display)) {
        keyboard.num_lock = modifier_of(*map, all_codes_of(display, XK_Num_Lock));
        keyboard.alt = modifier_of(*map, all_codes_of(display, XK_Alt_L));
        keyboard.meta = modifier_of(*map, all_codes_of(display, XK_Meta_L));
        XFreeModifiermap(map);
    }
    return keyboard;
}

namespace {
bool contains(const std::vector<KeyCode> &codes, unsigned code) {
    return std::find(codes.begin(), codes.end(), code) != codes.end();
}

const xp_keyboard::exchange *find(const std::vector<xp_keyboard::exchange> &exchanges, unsigned code) {
    const auto found = std::ranges::find(exchanges, code, &xp_keyboard::exchange::from);
    return found != exchanges.end() ? &*found : nullptr;
}

struct key_filter {
    XKeyEvent &event;
    const xp_keyboard &keyboard;
    const xp_key_rules &rules;

    void send_to_main() {
        if (rules.main) event.window = rules.main;
    }
    void drop_locks() { event.state &= ~(keyboard.num_lock | LockMask); }

    bool is_short_cut() const {
        return contains(keyboard.functions, event.keycode) ||
               (keyboard.types[event.keycode & 0xff] && event.state & (ControlMask | keyboard.alt));
    }

    bool xp_map_meta_keys() {
        if (rules.japanese) return false;
        unsigned state = event.state & ~(keyboard.num_lock | LockMask);
        if (state & keyboard.alt) state = (state & ~keyboard.alt) | keyboard.meta;
        if (!(state & keyboard.meta)) return false;
        event.state = state;
        send_to_main();
        return true;
    }

    bool xp_map_delete_keys() {
        if (!contains(keyboard.deletes, event.keycode) || event.keycode == keyboard.deletes.front()) return false;
        replace_key(keyboard.deletes.front());
        return true;
    }

    bool xp_map_keypad_keys() {
        const auto *number = event.state & keyboard.num_lock ? find(keyboard.keypad_numbers, event.keycode) : nullptr;
        if (!number) return false;
        event.keycode = number->to;
        event.state = number->shift ? event.state | ShiftMask : event.state & ~ShiftMask;
        return true;
    }

    bool xp_map_sun_keys() {
        const auto *function = find(keyboard.sun_functions, event.keycode);
        if (function) replace_key(function->to);
        return function != nullptr;
    }

    void replace_key(KeyCode code) {
        drop_locks();
        event.keycode = code;
        send_to_main();
        xp_map_meta_keys();
    }

    bool xp_sun_key_filter() {
        return xp_map_delete_keys() || xp_map_keypad_keys() || xp_map_sun_keys() || xp_map_meta_keys();
    }

    void xp_strip_caps_lock() {
        if (!(event.state & LockMask) || !is_short_cut() || !rules.main) return;
        event.state &= ~LockMask;
        send_to_main();
    }

    void xp_strip_num_lock() {
        if (!(event.state & keyboard.num_lock) || contains(keyboard.keypad, event.keycode)) return;
        event.state &= ~keyboard.num_lock;
        if (is_short_cut()) send_to_main();
    }
};
} // namespace

void xp_filter_key(XKeyEvent &event, const xp_keyboard &keyboard, const xp_key_rules &rules) {
    key_filter filter{event, keyboard, rules};
    if (rules.server_type == server::sun && filter.xp_sun_key_filter()) return;
    filter.xp_strip_caps_lock();
    filter.xp_strip_num_lock();
}

bool xp_is_navigation_key(const XKeyEvent &event, const xp_keyboard &keyboard) {
    return contains(keyboard.navigation, event.keycode);
}

bool xp_alt_to_menu_key(int event_type, KeySym key, bool &armed) {
    const bool opens_menu = key == XK_Alt_L || key == XK_Alt_R || key == XK_Meta_L || key == XK_Meta_R;
    const bool released_alone = opens_menu && event_type == KeyRelease && armed;
    armed = opens_menu && event_type == KeyPress;
    return released_alone;
}
