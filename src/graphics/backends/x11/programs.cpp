// Editors and terminals that the user opens from the toolkit.
#include "base/text_conversions.h"
#include "files/search/path_forms.h"
#include "files/system/shell_commands.h"
#include "graphics/back_end.h"
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/x11/windows.h"
#include "graphics/messages.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"

#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

bool exists(const std::string &path) {
    std::error_code error;
    return std::filesystem::exists(path, error);
}

std::string configured_terminal() {
    wchar_t command[512] = L"";
    return get_config_term_cmd(command) ? to_narrow(command) : "";
}

// The command of the first terminal program that is there; empty without one.
std::string terminal_command() {
    constexpr char options[] = " -fn 9x15 -geometry =+100+300";
    const std::string configured = configured_terminal();
    if (!configured.empty() && exists(configured.substr(0, configured.find(' ')))) return configured + options;
    std::string candidates[5];
    if (const char *const folder = std::getenv("OPENWINHOME")) {
        candidates[0] = std::string(folder) + "/bin/xterm";
        candidates[1] = std::string(folder) + "/demo/xterm";
        const std::string display = x_get_display_name();
        if (display.starts_with(":") || display.starts_with("unix:"))
            candidates[2] = std::string(folder) + "/bin/xview/shelltool";
    }
    candidates[3] = "/usr/bin/xterm";
    candidates[4] = "/usr/bin/X11/xterm";
    for (const std::string &candidate : candidates)
        if (!candidate.empty() && exists(candidate)) return shell_quote(candidate.c_str()) + options;
    return "";
}

// The system's path of a file; its exact name counts when that file is there. Editors would take some names for options
// or commands, such as "+!id".
std::string path_of(const wchar_t *file) {
    std::string path = to_narrow(file);
    if (!exists(path)) {
        wchar_t lower[512];
        lower_filespec(file, lower);
        path = to_narrow(lower);
    }
    return path.starts_with('+') || path.starts_with('-') ? "./" + path : path;
}

// The program's window must not be hidden by those of the toolkit.
int run_in_front(const std::string &command) {
    graph_window *const current = get_current_window_address();
    graph_window *const messages = drawing_window(get_message_window_ptr());
    for (graph_window *const window : {current, messages})
        if (window) x11_push_window(window);
    const int status = dcl_com(command.c_str());
    for (graph_window *const window : {messages, current})
        if (window) x11_pop_window(window);
    return status;
}

void complain_about_terminal() {
    msg_put("terminal command not found, put path in config.kov");
}

} // namespace

int x11_edit(graph_window *, const wchar_t *file, const char *editor) {
    x_release_own_focus(x_get_curr_display());
    const std::string path = shell_quote(path_of(file).c_str());
    if (editor && *editor) {
        if (run_in_front(std::string(editor) + " " + path) == 0) return 0;
        msg_put("User defined editor command not found");
    }
    const std::string terminal = terminal_command();
    if (terminal.empty())
        complain_about_terminal();
    else
        dcl_com((terminal + " -e vi " + path).c_str());
    return 0;
}

int x11_system_call(graph_window *) {
    x_release_own_focus(x_get_curr_display());
    const std::string terminal = terminal_command();
    if (terminal.empty()) {
        complain_about_terminal();
        return 0;
    }
    msg_put("Logout of process to leave Operating System");
    dcl_com((terminal + " -e /bin/csh").c_str());
    erprompt();
    return 0;
}
