/*
 * Runs a clock program as a child process and sends it orders through a pipe, one byte each; it
 * can also arm an alarm that ends a run whose trail input stands still. spawn_clock_process comes
 * first: it starts the program and stores the pipe's write end in the shared state. Until then,
 * and again once a write has failed, orders are dropped and answered with 0. start_alarm chooses
 * between the watch and the clock, while end_alarm just stops the clock.
 */
#include "graphics/toolkit/busy_clock.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/narrow_strings.h"
#include "base/signal_items.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "files/by_name/full_names.h"
#include "files/by_name/versioned_files.h"
#include "files/search/installation.h"
#include "files/search/search_components.h"
#include "files/system/io.h"
#include "files/system/spawn.h"
#include "graphics/back_end.h"
#include "graphics/colours.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"
#include "graphics/trail.h"

#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <string_view>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

namespace {

constexpr int slow_regression_run = -151; // run modes
constexpr int clock_test = 5591;

enum busy_clock_command : char { clock_starts = 'b', clock_stops = 'e', clock_ends = 'x' };

struct {
    int is_wanted = 1;
    int is_running;
    pid_t process = -1;
    int orders = -1; // the pipe to the program, while it lives
} busy_clock;

struct {
    int seconds = -1;
    int last_line;
} trail_watch;

// The descriptor is forgotten as it is closed, so that a later order can't reach another file that
// got the same number. WNOHANG keeps the caller from waiting for a program that is still running.
void forget_clock() {
    close(std::exchange(busy_clock.orders, -1));
    waitpid(busy_clock.process, nullptr, WNOHANG);
}

// The pipe never blocks: an order that has no room in it counts as a clock that has died.
int send_to_clock_proc(busy_clock_command command) {
    if (busy_clock.orders < 0) return 0;
    if (write_to_partner(busy_clock.orders, &command, 1)) return 1;
    forget_clock();
    return 0;
}

int use_kovclock() {
    return kovr_under_x() && (user_run_mode() || get_run_mode() == clock_test);
}

// Runs as a signal handler, maybe in the middle of getmem: nothing that allocates or locks may be called.
void trail_alarm(int) {
    const int line = trl_input_line_number();
    // The line is compared with that of the alarm before, so input has to stand still for one to
    // two periods. If it is at 120 at one alarm and at 125 at the next, 125 is stored and the run
    // goes on; still at 125 at the third, the run ends with status 2.
    if (line == trail_watch.last_line) {
        constexpr std::string_view message = "Trail input timed out !\n";
        [[maybe_unused]] const ssize_t written = write(STDOUT_FILENO, message.data(), message.size());
        // _exit runs no exit handlers and flushes no stdio buffers, either of which could wait for
        // a lock that the interrupted code holds.
        _exit(2);
    }
    trail_watch.last_line = line;
    kov_alarm(trail_watch.seconds);
}

// What the program is told of the display.
struct clock_texts {
    char geometry[60];
    char colormap[50] = "0", background[50] = "0", foreground[50] = "0";
    std::string visual;

    clock_texts() {
        int x, y, width, height, needed;
        get_kovclock_geometry(&x, &y, &width, &height);
        // A clock of 60 by 40 at x 10 and y 5 gives "=60x40+10+5".
        kov_sprintf(geometry, "=%1dx%1d+%1d+%1d", width, height, x, y);
        visual = x_get_visual_id_str(bound::dep_get_colormap_info(colormap, sizeof colormap, &needed));
        bound::dep_get_color_info(color_background, background, sizeof background, &needed);
        bound::dep_get_color_info(color_geometry, foreground, sizeof foreground, &needed);
    }
};

int run_clock(const char *program, const clock_texts &texts, int orders) {
    const char *const arguments[] = {
        program,     texts.geometry,       "-display",  x_get_display_name(), "-delay", "5",
        "-visualid", texts.visual.c_str(), "-colormap", texts.colormap,       "-bg",    texts.background,
        "-fg",       texts.foreground,     nullptr,
    };
    exec_program({.path = program, .arguments = arguments, .input = orders});
    kov_fprintf(stderr, "W:failure to start KovClock\n");
    return 1;
}

bool is_program(const wchar_t *path) {
    return qel_access(path, X_OK) == 0;
}

} // namespace

int set_display_clock(int on) {
    return busy_clock.is_wanted = on;
}
int get_display_clock() {
    return busy_clock.is_wanted;
}

unsigned kov_alarm(unsigned seconds) {
    return alarm(seconds);
}

int start_alarm() {
    const bool is_watched = is_unattended_run() || get_run_mode() == slow_regression_run;
    if (is_watched && get_input_mode() == input_modes::trail) {
        tlm_set_signal_handler(SIGALRM, trail_alarm);
        if (trail_watch.seconds < 0) trail_watch.seconds = get_run_mode() == slow_regression_run ? 5400 : 1800;
        // A new alarm replaces the pending one, so calling start_alarm again starts the period
        // afresh: 90 minutes in the slow regression run, otherwise 30.
        kov_alarm(trail_watch.seconds);
        return 0;
    }
    return busy_clock.is_wanted && use_kovclock() ? start_kovclock() : 0;
}
int end_alarm() {
    return stop_kovclock();
}

int start_kovclock() {
    // Set whether or not the order gets through, since stop_kovclock answers from this flag and
    // not from the pipe.
    busy_clock.is_running = 1;
    return send_to_clock_proc(clock_starts);
}
int stop_kovclock() {
    if (!std::exchange(busy_clock.is_running, 0)) return 0;
    send_to_clock_proc(clock_stops);
    return 1;
}
int term_kovclock() {
    return send_to_clock_proc(clock_ends);
}

std::wstring get_kovclock_exec_name() {
    char platform[40];
    convert_to_lower(platform_name_by_id(get_platform()), platform);
    wide_path directory, path;
    kov_wsprintf(directory, "%ws%c%s%c%s", system_dir(), '/', platform, '/', "obj");
    make_filepath(L"kovclock", directory, nullptr, path);
    if (is_program(path)) return path;
    // A program that somebody has left in the current directory is none to run for users.
    if (!user_run_mode() && is_program(L"kovclock")) return L"./kovclock";
    return {};
}

int spawn_clock_process() {
    if (!busy_clock.is_wanted || !use_kovclock()) return 0;
    const std::string program = to_narrow(get_kovclock_exec_name().c_str());
    if (program.empty()) {
        kov_fprintf(stderr, "Can't find Kovclock executable to run\n");
        return 0;
    }
    // Gathered before the process splits: parent and child would share one connection to the
    // display, and requests from both would get mixed up.
    const clock_texts texts;
    int ends[2];
    if (!open_pipe(ends)) return 0;
    const descriptor orders(ends[0]);
    busy_clock.process = spawn([&] { return run_clock(program.c_str(), texts, orders); });
    if (busy_clock.process < 0) {
        kov_fprintf(stderr, "Can't fork to spawn Kovclock\n");
        close(ends[1]);
        return 0;
    }
    // Just the write end changes; the program's reads from its own end still block. When the pipe
    // is full, a write fails at once and send_to_clock_proc gives the clock up.
    const int flags = fcntl(ends[1], F_GETFL);
    if (flags < 0 || fcntl(ends[1], F_SETFL, flags | O_NONBLOCK) < 0) {
        std::perror("launch_clock_process() fcntl");
        close(ends[1]);
        return 0;
    }
    busy_clock.orders = ends[1];
    return 1;
}
