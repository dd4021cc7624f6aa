// The commands of the host program. Each room brings its own in a file beside this one:
//
//     static const host_commands windows{
//         {"create", "KIND TITLE", [](host_line &line) { ... line.integer() ... }},
//     };
#pragma once
#include "math/math_types.h"

#include <array>
#include <initializer_list>
#include <stdexcept>
#include <string>
#include <vector>

// What is wrong with a line: it is reported, and the script goes on.
struct host_error : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// The words behind a command, taken from left to right. One that is missing or no number is a host_error.
class host_line {
public:
    explicit host_line(std::string text) : rest_of_line(std::move(text)) {}

    std::string word();
    int integer();
    double real();
    std::array<double, 3> point(); // x and y
    std::string rest();            // all that is left, without blanks around it

    bool ended() const;

private:
    std::string rest_of_line;
};

struct host_command {
    const char *name, *arguments;
    void (*run)(host_line &line);
};

class host_commands {
public:
    host_commands(std::initializer_list<host_command> commands);
};
const std::vector<host_command> &all_host_commands();

void run_host_line(const std::string &line);
