/*
 * In verbose mode, notes codes and values of the running program in the trail, and compares them
 * with the notes in a trail that is replayed. Each check writes its new note before it takes the
 * old one from the same place. A trail that doesn't fit ends in trail_error, which stops the
 * replay and often the program.
 */
#include "graphics/trail/checks.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/scanner.h"
#include "base/slot_pools.h"
#include "graphics/input.h"
#include "graphics/trail/writing.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/trail.h"

#include <cstdlib>
#include <string>
#include <string_view>

namespace {

void note(const char *kind, int number, const char *format, format_args arguments) {
    if (!get_verbose_mode()) return;
    char text[200] = "";
    if (format) kov_vsprintf(text, format, arguments);
    trl_put((std::string(kind) + (format ? "  : " : "") + text + "\n").c_str());
    trl_put((" " + std::to_string(number) + " \n").c_str());
}

// Looks first, so that a line of another kind stays for its reader. A note is two lines, and the
// second read replaces the kind with the number.
bool take_noted(const char *kind, int *number) {
    narrow_trail_line line;
    if (!trl_look(line) || !std::string_view(line).starts_with(kind)) return false;
    return trl_get(line) && trl_get(line) && kov_sscanf(line, "%d ", number) == 1;
}

// For whoever goes on after a trail that didn't fit.
void go_on_live() {
    kov_printf("Continuing from a crash condition !\n");
    process_eof();
}

} // namespace

int check_trl_error_(int code, int expected, const char *format, format_args arguments) {
    constexpr char kind[] = "@ trail error";
    note(kind, code, format, arguments);
    int noted;
    // take_noted stands first so that the note is used up in run mode 0, too. With 0 expected, a
    // noted 0 and a code of -3 now crash; a noted -3 passes.
    if (take_noted(kind, &noted) && get_run_mode() != 0 && noted == expected && code != expected) {
        err_syserr("check_trl_error", "Errors inconsistent");
        crash();
    }
    return code;
}

int check_trl_value_(int value, const char *format, format_args arguments) {
    constexpr char kind[] = "@ trail value";
    note(kind, value, format, arguments);
    int noted;
    if (take_noted(kind, &noted) && get_run_mode() != 0 && noted != value)
        dbg_err_crash("check_trl_value", "Values differ: trail %d, now %d", noted, value);
    return value;
}

void trail_error(int run_mode) {
    msg_put("Error: trail file out of sequence at line %d", trl_input_line_number());
    kov_printf("Error: trail file out of sequence at line %d\n", trl_input_line_number());
    trl_close_input();
    if (executing_train_file()) return process_eof();
    if (get_graphics_type() != 0 && std::getenv("CONTINUE_FROM_OOS")) return go_on_live();
    trl_close_output();
    const int status = run_mode != 0 ? 4 : 1;
    // std::exit doesn't come back, but a bound kov_exit may, and then the program goes on without
    // the trail.
    if (!bound::kov_exit) std::exit(status);
    bound::kov_exit(status);
    go_on_live();
}
void cur_mode_trail_error() {
    trail_error(get_run_mode());
}
