// Which windows take input, and what happens to it on the way. graphics/input.h has the calls for everybody.
#pragma once
#include "base/text_destination.h"
#include "graphics/input.h"

struct graph_window;

int set_input_window(int id, int on); // takes picks although it has nothing to do with the current one
int input_window(int id);
unsigned set_input_window_set(unsigned ids); // a bit for each; answers the set before
int get_auto_window_pop();                   // see input.h

// Whether the user may go on in a window, from the current one. Texts and messages are read: no command works in them.
bool can_work_in(window_ref *window, window_ref *current);

// An application that wants to see what is typed into graphics windows, too.
using keyboard_hook = int (*)(const wchar_t *typed, const window_input &input);
void set_appl_kbd_process(keyboard_hook hook);
int allow_appl_kbd_process(int on);
int appl_kbd_process_allowed();

// Snaps a point in window coordinates. 1 with the text that tells where it is, when the window shows that.
int mousexy_adjust(graph_window *window, double *point, int snap, wide_destination text);

int clear_overlay_planes(int type, int a, int b, int c);
int clear_overlay_planes_(window_ref *window, int type, int a, int b, int c);

// What comes of a command that didn't come from a menu on the screen. An item that runs while a pick is awaited does so
// here, inside the wait, which goes on; so it does when no menu has such an item.
void take_replayed_command();

// Live input for a while, whatever is replayed.
int suspend_proc_input();
int resume_proc_input();
