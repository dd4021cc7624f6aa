// Messages and questions. What is asked is answered by the next lines of the script.
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "graphics/host/commands.h"
#include "graphics/messages.h"

namespace {

void ask_integer(host_line &line) {
    const int range[] = {line.integer(), line.integer()};
    int value = 0;
    const int answer = msg_get(msg_integer, &value, range, line.rest().c_str());
    kov_printf("answer %d, value %d\n", answer, value);
}

void ask_real(host_line &line) {
    const double range[] = {line.real(), line.real()};
    double value = 0;
    const int answer = msg_get(msg_real, &value, range, line.rest().c_str());
    kov_printf("answer %d, value %g\n", answer, value);
}

void ask_line(host_line &line) {
    wchar_t text[81] = L"";
    const int answer = msg_get(msg_line, text, 81, line.rest().c_str());
    kov_printf("answer %d, text \"%ws\"\n", answer, text);
}

void ask_yes_no(host_line &line) {
    const std::string by_default = line.word();
    kov_printf("answer %d\n", get_yes_no(by_default == "none" ? 0 : by_default[0], line.rest().c_str()));
}

void show_messages(host_line &) {
    const wchar_t *text;
    for (int row = 0; (text = get_visible_msg_hist_line(row, nullptr)) && *text; row++)
        kov_printf("before: %ws\n", text);
    kov_printf("now: %ws\n", get_cur_msg_line(nullptr));
}

const host_commands answers{
    {"message", "KEY", [](host_line &line) { msg_put(line.rest().c_str()); }},
    {"messages", "", show_messages},
    {"ask_integer", "LEAST MOST KEY", ask_integer},
    {"ask_real", "LEAST MOST KEY", ask_real},
    {"ask_line", "KEY", ask_line},
    {"ask_yes_no", "y|n|none KEY", ask_yes_no},
};

} // namespace
