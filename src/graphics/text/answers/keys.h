// The keys that end, edit or interrupt what a user types. messages.h has get_one_graphic_char, which waits for them.
#pragma once

namespace key_code {
constexpr int control_a = 1, control_b = 2; // begin and end symbols, so texts can hold them
constexpr int backspace = 8, enter = 13, del = 127;
constexpr int palette = 16;                                  // behind a prefix
constexpr int up = 274, down = 275, left = 276, right = 277; // the arrows
constexpr int page_up = 315, page_down = 316;
constexpr int f1 = 281, f2 = 282, f5 = 285, f6 = 286, f7 = 287, f8 = 288, f9 = 289;
constexpr int escape = 296;
constexpr int control_prefix = 512, shift_prefix = 513, third_prefix = 514; // before a key
constexpr int window_closed = -1;
} // namespace key_code

bool is_key_awaited(); // get_one_graphic_char is at it: the user answers a question, or turns pages

int is_arrow_key(int key);
int is_text_key(int key); // one of a character, with which a line goes on

// Whether the right button of the mouse counts as the escape key, as set_escape_mode_enabled says whether that key
// ends a question. Setters answer the setting before; the last one has both, the key in bit 0 and the mouse in bit 1.
int get_escape_mode_enabled();
int get_mouse_escape_enabled();
int set_mouse_escape_enabled(int on);
int set_escape_modes(int bits);

// The palette of symbols that can be picked in place of keys. The first answers 1 when it has opened or closed it, -1
// for a value that isn't 0; the second whether palettes were allowed before.
int set_input_palette(int value, int on);
int config_set_default_palette(int on);
