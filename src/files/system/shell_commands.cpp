// A command runs much as system() runs one, with two differences: no other shell looks at the text before the one that
// it is meant for, and a shell that can't be started is told apart from a command that ends with status 127.
#include "files/system/shell_commands.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/host_services.h"
#include "files/system/io.h"
#include "files/system/spawn.h"

#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <optional>
#include <string_view>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr std::size_t longest_command = 511, longest_system_call = 2046;

int dummy_action(int value) {
    return value;
}
shell_hook start_hook = dummy_action, end_hook = dummy_action;

// Where csh is on the PATH; empty on machines without it. What lies in the current directory may be anybody's.
std::string path_of_csh() {
    const char *variable = std::getenv("PATH");
    std::string_view rest = variable ? variable : "/bin:/usr/bin";
    while (true) {
        const std::size_t length = rest.find(':');
        const std::string program = std::string(rest.substr(0, length)) + "/csh";
        if (program.starts_with('/') && access(program.c_str(), X_OK) == 0) return program;
        if (length == rest.npos) return "";
        rest.remove_prefix(length + 1);
    }
}

// While a command runs, the keys that interrupt are meant for it alone, and nobody else may collect its status.
class signals_during_command {
public:
    signals_during_command() {
        for (changed_signal &signal : changed) {
            struct sigaction action = {};
            action.sa_handler = signal.handler;
            sigaction(signal.number, &action, &signal.usual);
        }
        sigset_t child_ended;
        sigemptyset(&child_ended);
        sigaddset(&child_ended, SIGCHLD);
        sigprocmask(SIG_BLOCK, &child_ended, &usual_mask);
    }
    ~signals_during_command() { restore(); }
    signals_during_command(const signals_during_command &) = delete;
    signals_during_command &operator=(const signals_during_command &) = delete;

    void restore() const {
        for (const changed_signal &signal : changed)
            sigaction(signal.number, &signal.usual, nullptr);
        sigprocmask(SIG_SETMASK, &usual_mask, nullptr);
    }

private:
    struct changed_signal {
        int number;
        void (*handler)(int);
        struct sigaction usual;
    };
    // A process that ignores SIGCHLD would never learn how the command ended.
    changed_signal changed[3] = {{SIGINT, SIG_IGN, {}}, {SIGQUIT, SIG_IGN, {}}, {SIGCHLD, SIG_DFL, {}}};
    sigset_t usual_mask;
};

// Returns only when there is no shell.
void become_shell(const std::string &csh, const char *text, int input) {
    const char *const csh_arguments[] = {"csh", "-fc", text, nullptr};
    const char *const sh_arguments[] = {"sh", "-c", "--", text, nullptr};
    if (csh.empty())
        exec_program({.path = "/bin/sh", .arguments = sh_arguments, .input = input});
    else
        exec_program({.path = csh.c_str(), .arguments = csh_arguments, .input = input});
}

// As commands behind "&" run: without the keyboard.
void become_background_shell(const std::string &csh, const char *text) {
    signal(SIGINT, SIG_IGN);
    signal(SIGQUIT, SIG_IGN);
    become_shell(csh, text, open("/dev/null", O_RDONLY | O_CLOEXEC));
}

// Returns the status as waitpid gives it, -1 when the shell could not be started.
int run_shell(const char *text, bool in_background) {
    const std::string csh = path_of_csh();
    int failures[2];
    if (!open_pipe(failures)) return -1;
    const auto report_failure = [&] { return write_all(failures[1], "", 1) ? 127 : 126; };

    const signals_during_command signals;
    const pid_t child = spawn([&] {
        signals.restore();
        if (!in_background) {
            become_shell(csh, text, -1);
            return report_failure();
        }
        // A process without a parent is one that nobody has to wait for.
        const pid_t job = spawn([&] {
            become_background_shell(csh, text);
            return report_failure();
        });
        return job < 0 ? report_failure() : 0;
    });
    close(failures[1]);
    char failure;
    const bool has_started = child > 0 && read_all(failures[0], &failure, 1) == 0; // a shell closes the pipe unused
    close(failures[0]);

    int status = -1;
    if (child > 0) TEMP_FAILURE_RETRY(waitpid(child, &status, 0));
    return has_started ? status : -1;
}

// The command; nothing, and a report, when there is none.
std::optional<std::string> format_command(const char *caller, std::size_t longest, const char *format,
                                          format_args args) {
    const char *text = format ? kov_vsprintf(nullptr, format, args) : nullptr;
    if (!text) {
        dbg_crash_msg(caller, "bad format %s", format);
        return std::nullopt;
    }
    if (std::strlen(text) > longest) {
        dbg_crash_msg(caller, "resulting command string too long");
        return std::nullopt;
    }
    return text;
}

int run_command(int mode, const std::string &text) {
    static char shell_variable[] = "SHELL=/bin/sh";
    kov_putenv(shell_variable);
    dcl_com_start_func(0);
    const int status = run_shell(text.c_str(), mode == run_in_background);
    dcl_com_end_func(status);
    return status;
}

} // namespace

int kov_exec_command_(int mode, const char *format, format_args args) {
    const auto command = format_command("kov_exec_command", longest_command, format, args);
    return command ? run_command(mode, *command) : -1;
}

int kov_system_call_(int *exit_code, int mode, const char *format, format_args args) {
    const auto command = format_command("kov_system_call", longest_system_call, format, args);
    if (exit_code) *exit_code = command ? 0 : -1;
    if (!command) return 100;
    const int status = run_command(mode, *command);
    if (status < 0) return 100;
    if (exit_code && WIFEXITED(status)) *exit_code = WEXITSTATUS(status);
    return 0;
}

int dcl_com_(const char *format, format_args args) {
    if (get_run_mode() == trace_shell_commands) kov_printf("Dcl_com:  %s\n", format);
    if (args.size() > 0) return kov_exec_command_(run_and_wait, format, args);
    return kov_exec_command(run_and_wait, "%s", format);
}

std::string shell_quote(const char *text) {
    const bool is_for_csh = !path_of_csh().empty();
    std::string quoted = "'";
    for (; *text; text++) {
        if (*text == '\'' || *text == '!') // csh looks for its history in quotes, too
            quoted += {'\'', '\\', *text, '\''};
        else if (*text == '\n' && is_for_csh) // else the quote would end here, and the rest be a command
            quoted += "\\\n";
        else
            quoted += *text;
    }
    return quoted + "'";
}

shell_hook set_dcl_com_start_func(shell_hook function) {
    start_hook = function ? function : dummy_action;
    return function;
}

shell_hook set_dcl_com_end_func(shell_hook function) {
    end_hook = function ? function : dummy_action;
    return function;
}

int dcl_com_start_func(int value) {
    return start_hook(value);
}

int dcl_com_end_func(int status) {
    return end_hook(status);
}

int split_command_words(const char *text, char *buffer, int size, char **words, int most_words) {
    const char *const buffer_end = buffer + size;
    int count = 0;
    while (true) {
        text += std::strspn(text, " ");
        if (count < most_words) words[count] = nullptr;
        if (!*text) return count < most_words ? 0 : -1;
        const std::size_t length = std::strcspn(text, " ");
        if (count >= most_words - 1 || buffer_end - buffer <= static_cast<std::ptrdiff_t>(length)) return -1;
        words[count++] = buffer;
        buffer = static_cast<char *>(std::memcpy(buffer, text, length)) + length;
        *buffer++ = '\0';
        text += length;
    }
}
