// From the keys of X to those of the toolkit. An event's keysym is first rebound to a key code; this becomes a logical
// key, which editors and menus understand.
#pragma once
#include "graphics/backends/x_device.h"

// The keysym's code in the key table, else the character that the key types, 0 without one.
int x_rebind_keysym(KeySym keysym, char character, int count);

// Some servers type nothing on the keypad while Num Lock is on. The mask is that of an event's state; 0 where the
// keypad needs no help.
int x_keypad_mask();
int x_rebind_keysym_numlock(int key, int keycode);
int set_num_lock_modifier(int index); // -1 for none

int x11_key_to_log_key(int key);
const char *x11_log_key_name(int logical_key); // null unless it is one of the first four function keys
