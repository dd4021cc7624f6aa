// What happens to a key before a widget sees it. Short-cuts and the keys of menus have to reach the main window from
// wherever the focus is, and neither CapsLock nor NumLock may get in their way. Nothing here asks the display.
#pragma once
#include <X11/Xlib.h>

#include <vector>

// The keys of one keyboard.
struct xp_keyboard {
    struct exchange {
        KeyCode from, to;
        bool shift;
    };
    std::vector<KeyCode> keypad;
    std::vector<KeyCode> functions; // with Delete and Insert
    std::vector<KeyCode> navigation;
    std::vector<KeyCode> deletes;         // all keys with Delete; the first is the one that counts
    std::vector<exchange> keypad_numbers; // what the keypad types with NumLock
    std::vector<exchange> sun_functions;
    bool types[256]{};                        // does the key by itself type something that can be seen
    unsigned num_lock = 0, alt = 0, meta = 0; // modifier bits, 0 where the keyboard has no such key
};
xp_keyboard xp_read_keyboard(Display *display);

// Main is the window that takes short-cuts; 0 while a popup blocks it, and then keys stay where they are.
struct xp_key_rules {
    int server_type;
    bool japanese; // Alt and Meta belong to the input method
    Window main;
};
void xp_filter_key(XKeyEvent &event, const xp_keyboard &keyboard, const xp_key_rules &rules);

bool xp_is_navigation_key(const XKeyEvent &event, const xp_keyboard &keyboard);

// Alt or Meta pressed and released alone opens the menu bar. True at that release; armed is the caller's note of what
// came before.
bool xp_alt_to_menu_key(int event_type, KeySym key, bool &armed);
