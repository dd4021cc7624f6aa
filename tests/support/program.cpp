#include "support/program.h"

#include "base/language.h"
#include "files/system/spawn.h"
#include "support/environment_setting.h"

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <stdexcept>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

static void set_environment(const environment &variables) {
    set_lang("C");
    for (const auto &[variable, value] : variables)
        setenv(variable.c_str(), value.c_str(), 1);
    std::setlocale(LC_ALL, "C"); // the tests before may have decided on another language
    set_local(0);
}

static void set_standard_streams(int output) {
    const int nothing = open("/dev/null", O_RDONLY | O_CLOEXEC);
    dup2(nothing, STDIN_FILENO);
    dup2(output, STDOUT_FILENO);
    dup2(output, STDERR_FILENO);
}

bool becomes_true(const std::function<bool()> &question, std::chrono::milliseconds limit) {
    const auto end = std::chrono::steady_clock::now() + limit;
    while (!question()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return true;
}

program::program(std::string name, const std::function<int()> &work, const program_options &options)
    : name(std::move(name)), output_file(memfd_create("output", MFD_CLOEXEC)), end_signal(options.end_signal),
      id(spawn([&] {
          setpgid(0, options.process_group);
          set_standard_streams(output_file);
          set_environment(options.variables);
          return work();
      })) {
    if (id < 0) throw std::runtime_error("There can be no process for " + this->name);
}

program::~program() {
    if (!has_ended()) {
        kill(id, end_signal);
        waitpid(id, nullptr, 0);
    }
    close(output_file);
}

bool program::has_ended() {
    if (!is_over) is_over = waitpid(id, &status, WNOHANG) == id;
    return is_over;
}

int program::wait_for_end(std::chrono::milliseconds limit) {
    if (!becomes_true([&] { return has_ended(); }, limit))
        throw std::runtime_error(name + " still runs. It has printed: " + output());
    return WIFSIGNALED(status) ? 128 + WTERMSIG(status) : WEXITSTATUS(status);
}

std::string program::output() const {
    struct stat file = {};
    fstat(output_file, &file);
    std::string text(file.st_size, '\0');
    text.resize(std::max<ssize_t>(pread(output_file, text.data(), text.size(), 0), 0));
    return text;
}

int run_command(const std::vector<std::string> &command) {
    std::vector<const char *> arguments;
    for (const std::string &argument : command)
        arguments.push_back(argument.c_str());
    arguments.push_back(nullptr);
    const int error = exec_program({.path = arguments[0], .arguments = arguments.data(), .searches_path = true});
    dprintf(STDERR_FILENO, "%s: %s\n", arguments[0], std::strerror(error));
    return 127;
}
