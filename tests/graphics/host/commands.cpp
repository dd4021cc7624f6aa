#include "graphics/host/commands.h"

#include "base/formatter.h"
#include "base/text_conversions.h"

#include <algorithm>
#include <cstdlib>

namespace {

constexpr char blanks[] = " \t\r\n";

std::vector<host_command> &known_commands() {
    static std::vector<host_command> commands;
    return commands;
}

} // namespace

host_commands::host_commands(std::initializer_list<host_command> commands) {
    known_commands().insert(known_commands().end(), commands);
}

const std::vector<host_command> &all_host_commands() {
    return known_commands();
}

std::string host_line::word() {
    const std::size_t begin = rest_of_line.find_first_not_of(blanks);
    if (begin == std::string::npos) throw host_error("something is missing");
    const std::size_t end = std::min(rest_of_line.find_first_of(blanks, begin), rest_of_line.size());
    const std::string found = rest_of_line.substr(begin, end - begin);
    rest_of_line.erase(0, end);
    return found;
}

int host_line::integer() {
    return static_cast<int>(real());
}

double host_line::real() {
    const std::string text = word();
    char *end;
    const double value = std::strtod(text.c_str(), &end);
    if (*end) throw host_error("no number: " + text);
    return value;
}

std::array<double, 3> host_line::point() {
    const double x = real(), y = real();
    return {x, y, 0};
}

std::string host_line::rest() {
    const std::size_t begin = rest_of_line.find_first_not_of(blanks);
    if (begin == std::string::npos) return "";
    return rest_of_line.substr(begin, rest_of_line.find_last_not_of(blanks) + 1 - begin);
}

bool host_line::ended() const {
    return rest_of_line.find_first_not_of(blanks) == std::string::npos;
}

void run_host_line(const std::string &text) {
    host_line line(text);
    if (line.ended() || line.rest().starts_with("#")) return;
    try {
        const std::string name = line.word();
        const auto command = std::ranges::find(known_commands(), name, &host_command::name);
        if (command == known_commands().end()) throw host_error("unknown command: " + name);
        command->run(line);
    } catch (const host_error &error) {
        kov_printf("host: %s\n", error.what());
    }
}

static const host_commands general{
    {"help", "",
     [](host_line &) {
         for (const host_command &command : known_commands())
             kov_printf("%s %s\n", command.name, command.arguments);
     }},
    {"say", "TEXT", [](host_line &line) { kov_printf("%s\n", line.rest().c_str()); }},
};
