// Runs the graphics toolkit from a script: toolkit_host [--record] [SCRIPT]. Commands stand one a line; "help" lists
// them. A script takes the place of standard input, because without a screen menus and questions read their answers
// there, too.
#include "base/base.h"
#include "entity_display/entity_display.h"
#include "files/messages/message_paths.h"
#include "files/search/installation.h"
#include "geometry/geometry.h"
#include "graphics/back_end.h"
#include "graphics/colours.h"
#include "graphics/display_lists.h"
#include "graphics/feedback.h"
#include "graphics/host/commands.h"
#include "graphics/host/recorder.h"
#include "graphics/menus.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/busy_clock.h"
#include "graphics/window_calls.h"

#include "graphics/backends/x_device.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <thread>

#include <poll.h>
#include <unistd.h>

namespace {

int same_height(double height, double *out, int) {
    *out = height;
    return 0;
}

void start_system() {
    setenv("LUMIDEX_DIRECTORY", SOURCE_DIRECTORY "/share", 0);
    Initialize_Core_system();
    Initialize_Toolkit_File_Man("lumidex", nullptr);
    Initialize_Utility_Msg_sys();
}

void bind_functions() {
    bind_draft_convert_functions();
    init_entity_display();
    bound::eval_spline.bind(eval_spline);
    bound::scale_text_hgt.bind(same_height);
}

// The place of a window's frame among all windows on the screen, the lowest first.
int height_of(const window_info &info) {
    Window frame = info.window, root = 0, parent = 0, *children = nullptr;
    unsigned count = 0;
    while (XQueryTree(info.display, frame, &root, &parent, &children, &count) && parent != root) {
        XFree(children);
        frame = parent;
    }
    XFree(children);
    XQueryTree(info.display, root, &root, &parent, &children, &count);
    const int height = static_cast<int>(std::find(children, children + count, frame) - children);
    XFree(children);
    return height;
}

// The newest messages show below it, the older ones when the user asks. What this uncovers is cleared, which mustn't
// happen later, when something was drawn there.
void raise_base_window() {
    pop_window(get_base_window_ptr(), 0);
    const window_info *const base = drawing_window(get_base_window_ptr())->device,
                             *const messages = drawing_window(get_message_window_ptr())->device;
    if (!base || !messages) return;
    for (int tries = 0; tries < 100 && height_of(*base) < height_of(*messages); tries++)
        std::this_thread::sleep_for(std::chrono::milliseconds(10)); // the window manager does it
    XSync(base->display, False);
    kov_refresh_kovr();
}

bool start_toolkit(bool record) {
    bind_functions();
    if (!kov_tool_initialize(std::getenv("DISPLAY") != nullptr)) return false;
    if (get_graphics_type() == 0) set_input_mode(input_modes::standard_input);
    if (record) record_device_calls();
    // The first window ever sized also places the menus, so the base window comes before the message window.
    if (!create_window("MAIN", 0, nullptr) || kov_create_window("MESSAGES", 2, nullptr) < 0) return false;
    enter_base_window();
    raise_base_window();
    initialize_kov_colors();
    kov_dl_initialize();
    spawn_clock_process();
    return true;
}

// While nobody types, windows may be uncovered.
void wait_for_input() {
    constexpr int patience = 100; // in ms
    for (pollfd input = {STDIN_FILENO, POLLIN, 0}; get_graphics_type() && poll(&input, 1, patience) == 0;)
        kov_refresh_kovr();
}

void run_script() {
    char *line = nullptr;
    std::size_t room = 0;
    if (get_graphics_type()) std::setvbuf(stdin, nullptr, _IONBF, 0); // lines that C has read ahead can't be waited for
    while (wait_for_input(), getline(&line, &room, stdin) >= 0) {
        run_host_line(line);
        std::fflush(stdout);
    }
    std::free(line);
}

} // namespace

int main(int argc, char **argv) {
    bool record = false;
    for (int i = 1; i < argc; i++) {
        if (std::strcmp(argv[i], "--record") == 0) {
            record = true;
        } else if (!std::freopen(argv[i], "r", stdin)) {
            std::perror(argv[i]);
            return 2;
        }
    }
    start_system();
    if (!start_toolkit(record)) {
        std::fprintf(stderr, "The toolkit does not start.\n");
        return 1;
    }
    run_script();
    kov_tool_terminate();
}
