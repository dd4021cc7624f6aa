// The application as a whole: its start, its main loop, the shell around its windows, and how it is run just now.
#pragma once
#include "uif/types.h"

// --- start; application/startup.cpp ---

// Takes the framework's own options out of the arguments, opens the display and makes the main window from the entity
// that has the application's name. The number goes into trails. Attributes: startup_function, no_trail,
// log_scroll_drags, start_mapped. 0, or 4 when there is no main window.
//
// Of these options, "-uiftrail FILE" lets uif_main_loop replay a trail, such as the demo_trl.txt that "demo" writes,
// and "-uifnolog" writes none. "-uifdirname DIRECTORY" is another place of resource files.
int uif_initialize(int *argc, char **argv, const char *application_name, const char *class_name, int trail_number,
                   const uif_attr *attributes = nullptr, int n = 0);
Widget is_uif_application(); // the main window's widget; null until the start has succeeded

// --- main loop and replays; application/main_loop.cpp ---

// Runs until a callback ends the program. When the user closes the main window, only its own callback is called.
[[noreturn]] void uif_main_loop();

int uif_trail_version(); // of the files: 4, unless the environment's UIF_TRAIL_VERSION asks for 2 or 3
int uif_play_trail_file(const wchar_t *name); // 0, 4 while one is replayed, or 1 when the file is refused

// Whether a trail is being replayed, and event by event. Setting answers the mode before.
int uif_trail_mode();
inline int trail_mode() {
    return uif_trail_mode();
}
int uif_set_trail_mode(int mode);
int uif_set_step_mode(int mode);

// --- main window and shell; application/shell.cpp ---

const char *uif_application_name(); // null before the start, as is the main window
void uif_set_application_name(const char *name);
uif_component *uif_get_main_window_id();
void uif_set_main_window_id(uif_component *main_window);

// Whether the application's shell shows. Its popups go and come back with it; of those that are opened meanwhile, only
// the blocking ones show. Setting answers the state before.
int uif_map_application(int mapped);
void uif_raise_application();    // above the other windows, with the keyboard focus
int _uif_set_mapped(int mapped); // only says how it will start
int _uif_is_mapped();
void _uif_handle_shell_mapped(int mapped); // the desktop's window manager has done it
void _uif_set_iconic(int iconic);          // does it start as an icon
int _uif_get_iconic();

// --- messages of other programs; application/notify_messages.cpp ---

// A message of another program, which names a Notify component of the main window. During a replay it waits until the
// trail asks for it. The second answers 0 when it doesn't arrive in time.
void _uif_main_notify_CB(const char *name);
int _uif_play_notify_event(const char *name);
