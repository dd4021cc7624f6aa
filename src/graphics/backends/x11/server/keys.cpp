/*
 * Turns the keysym of an event into a key code, and that into a logical key. x11_set_keysym_table
 * comes first: until then x_rebind_keysym answers with the typed character alone. The same call
 * finds out from the vendor whether the keypad needs help, and which modifier is Num Lock. Callers
 * compare x_keypad_mask with the state of an event before they ask x_rebind_keysym_numlock for the
 * character.
 */
#include "graphics/backends/x11/server/keys.h"

#include "base/language.h"
#include "graphics/backends/x11/server/server.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include <X11/XKBlib.h>
#include <X11/keysym.h>

namespace {

struct rebound_key {
    KeySym keysym;
    int code;
};

// Keys that are themselves need no row, as long as they belong to one of the ranges below.
constexpr rebound_key rebound_keys[] = {
    {XK_R8, XK_Up},       {XK_R10, XK_Left},    {XK_R12, XK_Right}, {XK_R14, XK_Down},
    {0x1005FF10, XK_F11}, {0x1005FF11, XK_F12}, {0xFF21, 14},       {XK_Execute, 11},
};
// These are searched before the general rows: F11 is 15 in Japanese, and its own keysym in other
// languages.
constexpr rebound_key japanese_keys[] = {
    {XK_F6, 17}, {XK_F7, 18}, {XK_F8, 26}, {XK_F9, 20}, {XK_F10, 25}, {XK_F11, 15},
};
constexpr KeySym last_function_key = 0xFFD1;

// The keysyms from XK_Left to XK_Next follow each other: the four arrows, then the two page keys.
bool is_its_own_code(KeySym keysym) {
    return (keysym >= XK_Left && keysym <= XK_Next) || (keysym >= XK_F1 && keysym <= last_function_key);
}

// The rows go by keycode, the number of the physical key, because the keysym doesn't tell the
// digit here.
constexpr struct {
    int keycode;
    char character;
} keypad[] = {
    {101, '0'}, {119, '1'}, {120, '2'}, {121, '3'}, {98, '4'}, {99, '5'}, {100, '6'}, {75, '7'},
    {76, '8'},  {77, '9'},  {52, '='},  {53, '/'},  {54, '*'}, {57, '.'}, {78, '-'},
};

struct {
    bool are_installed;
    int num_lock_mask;
    bool keypad_needs_help;
} keys;

template <std::size_t count> const rebound_key *find_key(const rebound_key (&table)[count], KeySym keysym) {
    const auto found =
        std::find_if(std::begin(table), std::end(table), [&](const rebound_key &key) { return key.keysym == keysym; });
    return found == std::end(table) ? nullptr : found;
}

void find_num_lock(Display *display) {
    XModifierKeymap *const modifiers = XGetModifierMapping(display);
    // The map has eight rows, one for each modifier bit, with max_keypermod keys in each. With 4
    // keys in a row, entry 17 belongs to modifier 17 / 4 = 4, whose mask is 16.
    for (int i = 0; i < 8 * modifiers->max_keypermod; ++i) {
        const KeyCode key = modifiers->modifiermap[i];
        // Unused places in a row hold keycode 0.
        if (key && XkbKeycodeToKeysym(display, key, 0, 0) == XK_Num_Lock)
            set_num_lock_modifier(i / modifiers->max_keypermod);
    }
    XFreeModifiermap(modifiers);
}

} // namespace

int x11_set_keysym_table() {
    keys.are_installed = true;
    // This clears the old mask and also sets keypad_needs_help, which the next line reads, so the
    // order matters.
    set_num_lock_modifier(-1);
    if (keys.keypad_needs_help) find_num_lock(x_get_curr_display());
    return 0;
}

int x_rebind_keysym(KeySym keysym, char character, int count) {
    if (keys.are_installed) {
        const rebound_key *key = get_language() == language_japanese ? find_key(japanese_keys, keysym) : nullptr;
        if (!key) key = find_key(rebound_keys, keysym);
        if (key) return key->code;
        if (is_its_own_code(keysym)) return static_cast<int>(keysym);
    }
    // The character keeps its sign: 0xE9 becomes -23. Without a typed character the buffer isn't
    // looked at.
    return count >= 1 ? static_cast<signed char>(character) : 0;
}

int set_num_lock_modifier(int index) {
    const std::string_view vendor = XServerVendor(x_get_curr_display());
    keys.num_lock_mask = index < 0 ? 0 : 1 << index;
    keys.keypad_needs_help = vendor == "X11/NeWS - Sun Microsystems Inc." || vendor == "Sun Microsystems, Inc.";
    return index;
}

int x_keypad_mask() {
    return keys.keypad_needs_help ? keys.num_lock_mask : 0;
}

int x_rebind_keysym_numlock(int key, int keycode) {
    for (const auto &[code, character] : keypad)
        if (code == keycode) return character;
    return key;
}

int x11_key_to_log_key(int key) {
    static constexpr struct {
        int first, last, logical; // of a range of keys, and the logical key of the first one
    } ranges[] = {
        {-1, -1, 280},
        {27, 27, 296},
        {XK_Left, XK_Left, 276},
        {XK_Up, XK_Up, 274},
        {XK_Right, XK_Right, 277},
        {XK_Down, XK_Down, 275},
        {XK_Prior, XK_Next, 315},
        {XK_F1, XK_F14, 281},
        {XK_F16, XK_F16, 296},
        {XK_F17, XK_F20, 297},
    };
    // A key keeps its distance from the start of its range: XK_F3 gives 281 + 2 = 283. Keys
    // outside the ranges, such as letters and XK_F15, come back unchanged.
    for (const auto &[first, last, logical] : ranges)
        if (key >= first && key <= last) return logical + key - first;
    return key;
}

const char *x11_log_key_name(int logical_key) {
    static constexpr const char *names[] = {"F1", "F2", "F3", "F4"}, *dec_names[] = {"F1(F17)", "F18", "F19", "F20"};
    // 281 is the logical key of F1 in the ranges above.
    const int i = logical_key - 281;
    if (i < 0 || i > 3) return nullptr;
    const int server = x_server_type();
    if (server == server::dec) return dec_names[i];
    return i == 0 && server == server::sun ? "F1(F9)" : names[i];
}
