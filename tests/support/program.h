// A program that runs beside a test, in LANG=C. It is killed with this object, if it hasn't ended before.
#pragma once
#include <chrono>
#include <csignal>
#include <functional>
#include <string>
#include <sys/types.h>
#include <utility>
#include <vector>

// Long enough for a busy machine and a program full of checks.
constexpr std::chrono::seconds patience{30};

// Looks again and again, until the answer is yes or the time is over.
bool becomes_true(const std::function<bool()> &question, std::chrono::milliseconds limit = patience);

using environment = std::vector<std::pair<std::string, std::string>>;

struct program_options {
    environment variables = {};
    pid_t process_group = 0; // 0: one of its own
    int end_signal = SIGKILL;
};

class program {
public:
    // The work is done in a process of its own, whose exit status it returns.
    program(std::string name, const std::function<int()> &work, const program_options &options = {});
    program(const program &) = delete;
    program &operator=(const program &) = delete;
    ~program();

    bool has_ended();

    // Waits for the program's end. Returns its exit status, or 128 and the number of the signal that ended it. Throws
    // std::runtime_error when it still runs after that time.
    int wait_for_end(std::chrono::milliseconds limit = patience);

    // What it has printed on both standard streams so far.
    std::string output() const;

    const std::string name;

private:
    const int output_file, end_signal;

public:
    const pid_t id;

private:
    bool is_over = false;
    int status = 0;
};

// Turns this process into the command, which is looked up in PATH. Returns an exit status when that fails.
int run_command(const std::vector<std::string> &command);
