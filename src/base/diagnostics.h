// How the program reports trouble, and the one switch that turns on its diagnostics.
#pragma once
#include "base/format_args.h"

#include <cstdio>

// The exit for serious internal errors: prints its line and ends with status 2. Returns 0 only in debug mode, where it
// raises SIGSEGV, and only when a handler lets the program go on.
int crash();
int set_kov_debug_switch(int value);

// The run mode is 0 in normal use. With any other value the system reports more and trusts less; those that have a name
// here do something besides.
enum run_mode_id {
    plain_data_files = -5264,   // neither compact nor with exact floating numbers
    decimal_data_files = -4847, // without exact floating numbers
    trace_window_places = -245,
    trace_open_files = -201, // of the documentation
    check_images = -99,      // whether those of a volume are there
    keys_in_menu_help = -34, // the help of menu items begins with their keys
    altered_messages = 1,    // their words end in capitals
    trace_depth_range = 349,
    trace_hard_shades = 408,
    plain_exposures = 410, // what is uncovered is redrawn by its first rectangle
    traced_plain_exposures = 411,
    trace_exposures = 412,
    pig_latin_messages = 744,
    full_software_shading = 777, // with transparency, a section plane and specular light
    trace_xgl = 888,
    more_pig_latin_messages = 44729,
    trace_searches = 1958,
    trace_documentation = 1999,
    without_window_manager = 3131,
    trace_unbound_names = 4321,
    trace_start_up = 6969,
    integration_run = 9029, // these three are unattended: they never wait, and end at trouble that others only report
    second_integration_run = 9229,
    unattended_run = 9129,
    trace_vzo = 9998,
    black_on_white = 12345, // all basic colours on the screen, for pictures of tests
    trace_menu_help = 90158,
    trace_shell_commands = 98765,
    trace_cables = 225324,
    hexadecimal_addresses = 439787,
    list_records_being_read = 636679, // for the memory debugger
    trace_hosts = 3985241,
    trace_ribbon_cables = 7225324,
    trace_paths = 7284324,
    trace_sketches = 7548324,
    trace_comparisons = 8423433,
    trace_unicode_tables = 8642633,
};
int get_run_mode();
int set_run_mode(int mode);
int user_run_mode(); // 1 when the run mode is 0
bool is_unattended_run();
int kov_set_debug_env(int on);

// Passes msg to the message hook and raises the memory error (trap code 2). Returns when no trap takes it: the caller
// then stops through crash.
void error_break(const char *msg);

// Tagged lines on standard output: "name:  text".
void err_syserr(const char *name, const char *msg);
const char *dbg_err_crash_(const char *name, const char *fmt, format_args args);
const char *dbg_err_syserr_(const char *name, const char *fmt, format_args args);
const char *dbg_print_info_(const char *name, const char *fmt, format_args args);

// A serious error. It is silent unless the verbose mode is on, and then may stop the program: whoever calls it must be
// sound when it returns.
template <class... Arguments> const char *dbg_err_crash(const char *name, const char *fmt, const Arguments &...args) {
    return dbg_err_crash_(name, fmt, {format_arg(args)...});
}
template <class... Arguments> const char *dbg_err_syserr(const char *name, const char *fmt, const Arguments &...args) {
    return dbg_err_syserr_(name, fmt, {format_arg(args)...});
}
template <class... Arguments> const char *dbg_print_info(const char *name, const char *fmt, const Arguments &...args) {
    return dbg_print_info_(name, fmt, {format_arg(args)...});
}
int set_dbg_err_crash(int value); // 0 continue, 1 crash, -1 decide at the next serious error

// Framed messages in the error file or on standard error. All are silent until dbg_set_allow_print; a fatal one can
// also stop the process, once dbg_set_allow_crash allows it.
enum banner_kind { banner_info, banner_error, banner_fatal };
const char *dbg_banner_(banner_kind kind, const char *name, char letter, const char *fmt, format_args args);

template <class... Arguments> const char *dbg_info_msg(const char *name, const char *fmt, const Arguments &...args) {
    return dbg_banner_(banner_info, name, 0, fmt, {format_arg(args)...});
}
template <class... Arguments>
const char *dbg_error_msg(const char *name, char letter, const char *fmt, const Arguments &...args) {
    return dbg_banner_(banner_error, name, letter, fmt, {format_arg(args)...});
}
template <class... Arguments> const char *dbg_crash_msg(const char *name, const char *fmt, const Arguments &...args) {
    return dbg_banner_(banner_fatal, name, 0, fmt, {format_arg(args)...});
}

using banner_crash_function = int (*)(const char *name); // not 0 when the process shall stop
const char *dbg_set_error_file_name(const char *path);
banner_crash_function dbg_set_crash_func(banner_crash_function function);
int dbg_set_allow_print(int flag);
int dbg_set_allow_crash(int flag);

// To a stream, standard error when it is null.
std::FILE *dbg_fprintf_(std::FILE *stream, const char *fmt, format_args args);
template <class... Arguments> std::FILE *dbg_fprintf(std::FILE *stream, const char *fmt, const Arguments &...args) {
    return dbg_fprintf_(stream, fmt, {format_arg(args)...});
}
void dbg_show_id_tab(std::FILE *stream, const char *title, const int *ids, int count);
void dbg_show_id_tab_xar(std::FILE *stream, const char *title, int *array);
