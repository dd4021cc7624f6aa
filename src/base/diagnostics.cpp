/*
 * Reports trouble in two ways: as tagged lines, and as banners in an error file or on standard
 * error. The run mode, the verbose mode and the banner flags decide what is shown; the debug
 * switch decides whether crash exits or raises a signal. kov_set_debug_env sets all of these but
 * the verbose mode. Serious errors and fatal banners can end the process; where it goes on, they
 * return the name they were given.
 */
#include "base/diagnostics.h"

#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "base/narrow_strings.h"
#include "base/plain_output.h"
#include "base/signal_items.h"
#include "base/slot_pools.h"
#include "base/trap_stack.h"

#include <csignal>
#include <cstdlib>
#include <cstring>
#include <unistd.h>

namespace {

enum serious_error_decision { undecided = -1, go_on = 0, stop = 1 };

int run_mode;
int debug_switch;
// Once decided it is kept: a later change of the run mode has no effect until
// set_dbg_err_crash(-1).
int serious_error = undecided;

struct {
    banner_crash_function crash_function;
    int allow_print, allow_crash;
    char file_name[256];
    bool has_written_file;
} banners;

// What fmt says, cut to the buffer. A text that can't be formatted is reported as it stands; one without conversions
// needs no formatter, which may be the one that reports.
template <std::size_t N> const char *message_text(char (&buffer)[N], const char *fmt, format_args args) {
    if (!fmt) return "";
    // The result may be fmt itself, uncut, so callers must use it and not the buffer.
    if (!std::strchr(fmt, '%')) return fmt;
    return kov_vsprintf(buffer, fmt, args) ? buffer : fmt;
}

void print_tagged(const char *name, const char *fmt, format_args args, const char *tag) {
    char buffer[500];
    const char *text = message_text(buffer, fmt, args);
    plain_printf("%s:  ", name);
    plain_printf("%s%s\n", text, tag);
}

int decide_on_serious_error() {
    if (serious_error == undecided) serious_error = run_mode != 0 ? stop : go_on;
    return serious_error;
}

std::FILE *open_error_file() {
    if (!*banners.file_name) return nullptr;
    // The first banner replaces an old file, later ones are added. A failed open gives null, and
    // the banner goes to standard error.
    return std::fopen(banners.file_name, banners.has_written_file ? "a" : "w");
}

void print_banner_line(std::FILE *stream, banner_kind kind, const char *name, char letter) {
    if (kind == banner_info)
        std::fprintf(stream, "\n*** INFO MESSAGE from %s : ***\n\t", name);
    else if (kind == banner_error)
        std::fprintf(stream, "\n*** %c-LEVEL ERROR in %s : ***\n\t", letter, name);
    else
        std::fprintf(stream, "\n*** FATAL ERROR in %s : ***\n\t", name);
}

void print_banner(banner_kind kind, const char *name, char letter, const char *fmt, format_args args) {
    char buffer[1000];
    const char *text = message_text(buffer, fmt, args);
    std::FILE *file = open_error_file();
    std::FILE *stream = file ? file : stderr;
    print_banner_line(stream, kind, name, letter);
    std::fprintf(stream, "%s\n", text);
    if (!file) return;
    // Closing after each banner puts it in the file before dbg_banner_ may raise its signal.
    std::fclose(file);
    banners.has_written_file = true;
}

} // namespace

int crash() {
    if (debug_switch == 0) {
        plain_printf("Serious internal error; cannot continue.\n");
        std::exit(2);
    }
    ctsu_raise_signal(SIGSEGV);
    return 0;
}

int set_kov_debug_switch(int value) {
    return debug_switch = value;
}

int get_run_mode() {
    return run_mode;
}
int set_run_mode(int mode) {
    return run_mode = mode;
}
int user_run_mode() {
    return run_mode == 0;
}
bool is_unattended_run() {
    return run_mode == integration_run || run_mode == second_integration_run || run_mode == unattended_run;
}

int kov_set_debug_env(int on) {
    dbg_set_allow_print(on);
    set_kov_debug_switch(on);
    dbg_set_allow_crash(on);
    debug_xar_force_ext_no(on);
    // -1 is none of the values in run_mode_id, so it turns on what asks for a non-zero mode
    // without choosing a named one.
    return set_run_mode(on ? -1 : 0);
}

void error_break(const char *msg) {
    // The message goes first, since a trap that takes the error doesn't return here.
    mgr_msg_put(msg);
    trp_execute(trap_memory_error);
}

void err_syserr(const char *name, const char *msg) {
    plain_printf("%s:  %s\n", name, msg);
}

const char *dbg_err_crash_(const char *name, const char *fmt, format_args args) {
    // Comes before the decision, so a silent call doesn't settle it.
    if (get_verbose_mode() == 0) return name;
    const int decision = decide_on_serious_error();
    // A null name drops this line, but the program may still stop below.
    if (name) print_tagged(name, fmt, args, "");
    if (decision == go_on) {
        plain_printf("dbg_err_crash() -- continuing from serious error (%s).\n", "ORDER_DEBUG");
        mgr_msg_put("dummy message", "dbg_err_crash() - continuing from serious error (ORDER_DEBUG).");
        return name;
    }
    plain_printf("dbg_err_crash() -- crashing out in ORDER_DEBUG ONLY.\n");
    crash();
    return name;
}

const char *dbg_err_syserr_(const char *name, const char *fmt, format_args args) {
    if (name && run_mode != 0 && get_verbose_mode() != 0) print_tagged(name, fmt, args, " (ORDER_DEBUG)");
    return name;
}

const char *dbg_print_info_(const char *name, const char *fmt, format_args args) {
    if (name && run_mode != 0) print_tagged(name, fmt, args, " (INFO MESSAGE)");
    return name;
}

// Values other than 0 and -1 work as 1, because dbg_err_crash_ compares with go_on.
int set_dbg_err_crash(int value) {
    return serious_error = value;
}

const char *dbg_banner_(banner_kind kind, const char *name, char letter, const char *fmt, format_args args) {
    // Settled before printing, so the crash function is asked even when banners are not printed.
    // Without such a function, a fatal banner stops the process once crashing is allowed.
    const bool stops =
        kind == banner_fatal && banners.allow_crash && (!banners.crash_function || banners.crash_function(name) != 0);
    if (banners.allow_print) print_banner(kind, name, letter, fmt, args);
    // Ends the process by default; a handler for SIGUSR1 can let the call return.
    if (stops) kill(getpid(), SIGUSR1);
    return name;
}

// A name that is too long is no name: cut, it would be that of another file.
const char *dbg_set_error_file_name(const char *path) {
    // Null clears the name, which sends banners back to standard error.
    strcpy_limit(path ? path : "", sizeof banners.file_name, banners.file_name);
    return path;
}

banner_crash_function dbg_set_crash_func(banner_crash_function function) {
    return banners.crash_function = function;
}
int dbg_set_allow_print(int flag) {
    return banners.allow_print = flag;
}
int dbg_set_allow_crash(int flag) {
    return banners.allow_crash = flag;
}

std::FILE *dbg_fprintf_(std::FILE *stream, const char *fmt, format_args args) {
    char buffer[1000];
    if (!stream) stream = stderr;
    // The finished text may contain percent signs, which fputs doesn't read as conversions.
    std::fputs(message_text(buffer, fmt, args), stream);
    return stream;
}

void dbg_show_id_tab(std::FILE *stream, const char *title, const int *ids, int count) {
    dbg_fprintf(stream, "%s[", title);
    // One call for each id, so a long list isn't cut by the 1000-byte buffer. Ids 3 and 5 print as
    // [3, 5].
    for (int i = 0; i < count; i++)
        dbg_fprintf(stream, "%s%d", i == 0 ? "" : ", ", ids[i]);
    dbg_fprintf(stream, "]\n");
}

void dbg_show_id_tab_xar(std::FILE *stream, const char *title, int *array) {
    dbg_fprintf(stream, "%s", title);
    int size = 0, count = 0;
    // The tests build on one another: the parameters are asked for once the array has passed as
    // valid, and items of another size than int are not read as ids.
    if (!array)
        dbg_fprintf(stream, "<NULL>\n");
    else if (debug_xar_invalid(&array) || !xar_params(&array, &size, nullptr, &count, nullptr) || size != sizeof(int))
        dbg_fprintf(stream, "<INVALID>\n");
    else
        dbg_show_id_tab(stream, "", array, count);
}
