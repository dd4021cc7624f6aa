// The graphics toolkit as a whole: its start, settings that hold for the process, and the device.
// The sources stand in toolkit/.
#pragma once
#include "base/function_registry.h"
#include "graphics/windows.h"

// --- start and end; start.cpp, settings.cpp, config_files.cpp ---
// An application begins with these, in this order:
//
//     Initialize_Toolkit_File_Man("drafter", nullptr); // the installation is what DRAFTER_DIRECTORY says
//     Initialize_Utility_Msg_sys();                    // without it: "Error loading my font file"
//     if (!kov_tool_initialize(1)) return 2;
//     kov_dl_initialize();                             // for display lists
//     create_window("DRAFTER", 0, nullptr);            // the base window, before all others
//     initialize_kov_colors();

int kov_tool_initialize(int load_default_graphics); // 0 without fonts; a display that can't be used ends the program
int toolkit_load_env(int load_default_graphics);
int kov_tool_terminate();
int set_init_by_kov(int value); // 1 before the start: the application has loaded the configuration itself
int get_kov_init_status();
int set_kov_init_status(int value);
int get_init_config();   // 1 while the configuration files are read
int exit_kov_exec_kov(); // leaves the run that kov_run guards

// Calls work, and answers 0, or 1 when exit_kov_exec_kov was called in it.
int kov_run(void (*work)(void *), void *data);

// --- the device; back_end_binding.cpp, windows/records.cpp, no_graphics.cpp ---

int graph_init(int graphics_type);
int get_graphics_type(); // 0 no graphics, 3 XGL, 8 X11
int set_graphics_type(int type);
const char *get_any_graphics_string_from_id(int type);
void getxyres(double *x, double *y); // of the screen, in world units
void set_wc_xyres(double x, double y);
void get_wc_xyres(double *x, double *y); // of the menu area, in pixels
int set_hardware_shading(int value);
int get_software_shading();
int get_depthcue_status();
int set_depthcue_status(int value);
int set_hardware_wireframe_status(int value);
int *get_hardware_status_ptr(); // every window points to it
int hardware_viewing_transf();
int set_hardware_spin_status(int value);
int get_hardware_spin_status();
double set_msg_height(double lines);
double get_msg_height();

// --- single device functions; windows/device_calls.cpp ---
// Without graphics they do nothing.
int restore_window_2d(window_ref *window);
int restore_window_3d(window_ref *window);
int reset_window(window_ref *window);
int update_window(window_ref *window);
int can_use_trans_override();

// --- settings; settings.cpp ---

int get_interface_mode();
int put_interface_mode(int mode); // 0: drawing goes to windows, else to an export
void save_interface_mode();
void restore_interface_mode();
int get_orig_intf_mode();
void put_char_params(double height, double gap, double pitch);
double get_char_height();
double get_char_pitch();
double get_char_pitch_(window_ref *window);
double get_string_pitch(const wchar_t *text);
double kov_windows_factor();
double set_kov_windows_factor(double factor);
double get_text_hgt_factor();
int get_shade_flag();
int set_shade_flag(int value);
int get_hlr_display();
int set_hlr_display(int value);
int turn_hilite_on(int value);
int turn_hilite_off(int value);
int get_hilite_mode();
int get_retrieve_display_flag();
int set_retrieve_display_flag(int value);
int get_allow_picture_flag();
int get_kovr_machine_type();
int get_config_term_cmd(wchar_t *command); // 1 when one is set
int get_default_dec_places();
int get_meas_sig_figures();
int can_use_dialogs();
int can_use_open_file_dialog();
int odui_uses_dialogs();
int get_num(const wchar_t *text, double *out); // 1 when the text begins with a number

// --- notifications; revision_callbacks.cpp ---

void handle_notify_CB(const char *name); // a notification has come: calls the functions registered under its name
void rev_set_callback(const char *name, int (*function)(std::intptr_t, std::intptr_t, std::intptr_t),
                      const std::intptr_t words[3]);

// --- hooks of applications; notification_hooks.cpp ---
// Functions that are called when something is drawn or stored. The slot is "end", or else begin.

using hook_function = bound_function;
template <class F> F *hook_as(hook_function function) { // as what the hook is called
    return reinterpret_cast<F *>(reinterpret_cast<any_function>(function));
}
int kovdev_notify(const char *hook, const char *slot, hook_function function);
int kovdev_bind(const char *hook, hook_function function);
hook_function *kovdev_notify_func_ptr(const char *hook, const char *slot); // null for an unknown hook
hook_function kovdev_notify_func(const char *hook, const char *slot);      // null when nobody has registered one
const char *get_kovdev_func_name(int type); // the hook for entities of this type, or null
int kov_on_entity_display(int type, hook_function function);
int kov_on_entity_display_end(int type, hook_function function);
int get_user_display_func(int type, int begin, hook_function **out);
int get_user_drawing_mode(int flags);
void save_user_set_param(int colors[2]);
void restore_user_set_param(const int colors[2]);

// --- the busy clock; busy_clock.cpp ---
// Shown while the toolkit computes.
int start_alarm();
int end_alarm(); // 1 when it ran
int stop_kovclock();

// A device call under way: what interrupts the program leaves the device alone meanwhile.
class busy_device {
public:
    explicit busy_device(graph_window *window) : busy(window->busy), previous(*busy) { *busy = 1; }
    ~busy_device() { *busy = previous; }
    busy_device(const busy_device &) = delete;

private:
    int *busy, previous;
};
