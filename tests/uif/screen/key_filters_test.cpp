/*
 * Checks how key events are rewritten before widgets see them, with an invented keyboard instead
 * of a server's. Tables of cases hold a pressed key and what should arrive; filtered sends each
 * through xp_filter_key, and code, modifiers and window are compared together. The rules choose
 * the kind of server, whether Alt stays as it is, and the window that gets short-cuts. A last test
 * sends presses and releases to xp_alt_to_menu_key, which keeps its state in a flag of the caller.
 */
#include <gtest/gtest.h> // X's headers break it, so it goes first

#include "uif/xp/app/key_filters.h"
#include "uif/xp_drawing.h"

#include <X11/keysym.h>
#include <span>

namespace {
// The codes of an invented keyboard.
enum key : KeyCode { letter_s = 39, f6 = 72, keypad_7 = 79, seven = 16, keypad_star = 63, star = 17, left = 113 };
enum : KeyCode { delete_key = 119, other_delete = 91, sun_f36 = 95, f11 = 96, escape = 9 };
constexpr unsigned num_lock = Mod2Mask, alt = Mod1Mask, meta = Mod4Mask;
constexpr Window dialog = 5, main_window = 7;

xp_keyboard keyboard() {
    xp_keyboard keys;
    keys.keypad = {keypad_7, keypad_star};
    keys.functions = {f6, f11, delete_key};
    keys.navigation = {left};
    keys.deletes = {delete_key, other_delete};
    // Each entry has the keypad's key, the ordinary key for the same character and whether that
    // one needs Shift. The star does, so it arrives as star with ShiftMask added.
    keys.keypad_numbers = {{keypad_7, seven, false}, {keypad_star, star, true}};
    keys.sun_functions = {{sun_f36, f11, false}};
    // Marks the keys that type a character. Escape and the function keys stay out, which decides
    // whether the filter treats them as text.
    for (const KeyCode code : {letter_s, seven, star, keypad_7, keypad_star})
        keys.types[code] = true;
    keys.num_lock = num_lock;
    keys.alt = alt;
    keys.meta = meta;
    return keys;
}

struct key_event {
    unsigned code, state;
    Window window;
    bool operator==(const key_event &) const = default;
};

key_event filtered(key_event pressed, const xp_key_rules &rules) {
    XKeyEvent event{};
    event.type = KeyPress;
    event.keycode = pressed.code;
    event.state = pressed.state;
    event.window = pressed.window;
    // The event is changed in place, so the answer is read from it afterwards.
    xp_filter_key(event, keyboard(), rules);
    return {event.keycode, event.state, event.window};
}

struct filter_case {
    const char *what;
    key_event pressed, arrives;
};

void expect_all(std::span<const filter_case> cases, const xp_key_rules &rules) {
    for (const filter_case &tried : cases)
        EXPECT_EQ(filtered(tried.pressed, rules), tried.arrives) << tried.what;
}

// GoogleTest finds this by the type of its argument, so it must stay in the namespace of
// key_event. Without it a failure would show the bytes of the struct.
void PrintTo(const key_event &event, std::ostream *out) {
    *out << "key " << event.code << " with " << event.state << " in " << event.window;
}
} // namespace

TEST(KeyFilters, LocksDontKeepShortCutsFromTheMainWindow) {
    // A short-cut pressed with a lock on loses the lock's bit and goes to the main window; without
    // locks it stays where it is. Plain typing stays in the dialog: CapsLock is kept for capitals,
    // and NumLock is removed except for keypad keys, where it makes the number. Escape is in none
    // of the keyboard's tables and passes unchanged.
    const filter_case cases[] = {
        {"a short-cut without locks", {letter_s, ControlMask, dialog}, {letter_s, ControlMask, dialog}},
        {"CapsLock", {letter_s, ControlMask | LockMask, dialog}, {letter_s, ControlMask, main_window}},
        {"NumLock", {letter_s, ControlMask | num_lock, dialog}, {letter_s, ControlMask, main_window}},
        {"both", {letter_s, alt | LockMask | num_lock, dialog}, {letter_s, alt, main_window}},
        {"a function key", {f6, num_lock, dialog}, {f6, 0, main_window}},
        {"a capital letter", {letter_s, LockMask, dialog}, {letter_s, LockMask, dialog}},
        {"typing with NumLock", {letter_s, num_lock, dialog}, {letter_s, 0, dialog}},
        {"a number of the keypad", {keypad_7, num_lock, dialog}, {keypad_7, num_lock, dialog}},
        {"a key without a character",
         {escape, ControlMask | LockMask, dialog},
         {escape, ControlMask | LockMask, dialog}},
    };
    expect_all(cases, {server::generic, false, main_window});
}

TEST(KeyFilters, BlockingPopupsKeepTheirKeys) {
    const filter_case cases[] = {
        {"CapsLock", {letter_s, ControlMask | LockMask, dialog}, {letter_s, ControlMask | LockMask, dialog}},
        {"NumLock", {letter_s, ControlMask | num_lock, dialog}, {letter_s, ControlMask, dialog}},
    };
    // A zero window means that short-cuts may not leave the popup. NumLock is still removed then,
    // but CapsLock stays.
    expect_all(cases, {server::generic, false, 0});
}

TEST(KeyFilters, KeysOfSunsAreThoseOfOthers) {
    // Keys are translated first and then judged by their new code. The second Delete becomes
    // delete_key, which counts as a function key, so it loses both locks and goes to the main
    // window. F36 becomes F11 and goes there too, even with no lock on.
    const filter_case cases[] = {
        {"a number", {keypad_7, num_lock, dialog}, {seven, num_lock, dialog}},
        {"a character that takes Shift", {keypad_star, num_lock, dialog}, {star, num_lock | ShiftMask, dialog}},
        {"the keypad without NumLock", {keypad_7, 0, dialog}, {keypad_7, 0, dialog}},
        {"a second Delete", {other_delete, num_lock | LockMask, dialog}, {delete_key, 0, main_window}},
        {"a function key", {sun_f36, ShiftMask, dialog}, {f11, ShiftMask, main_window}},
        {"Alt is Meta", {letter_s, alt | LockMask, dialog}, {letter_s, meta, main_window}},
    };
    expect_all(cases, {server::sun, false, main_window});
    EXPECT_EQ(filtered({letter_s, alt, dialog}, {server::sun, true, main_window}), (key_event{letter_s, alt, dialog}))
        << "in Japanese Alt stays";
}

TEST(KeyFilters, OnlyALoneAltOpensTheMenuBar) {
    // Outlives each sequence, as it would between real events, so every sequence also checks that
    // the one before left nothing armed.
    bool armed = false;
    const auto opens = [&](std::initializer_list<std::pair<int, KeySym>> keys) {
        bool opened = false;
        for (const auto &[type, key] : keys)
            opened |= xp_alt_to_menu_key(type, key, armed);
        return opened;
    };
    EXPECT_TRUE(opens({{KeyPress, XK_Alt_L}, {KeyRelease, XK_Alt_L}}));
    EXPECT_TRUE(opens({{KeyPress, XK_Meta_R}, {KeyRelease, XK_Meta_R}}));
    // The x between press and release of Alt disarms it, so Alt used for a short-cut opens
    // nothing.
    EXPECT_FALSE(opens({{KeyPress, XK_Alt_L}, {KeyPress, XK_x}, {KeyRelease, XK_x}, {KeyRelease, XK_Alt_L}}));
    EXPECT_FALSE(opens({{KeyRelease, XK_Alt_L}}));
}
