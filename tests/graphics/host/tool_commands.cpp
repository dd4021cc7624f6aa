// The tools in graphics windows. What they ask is answered like any other question; a gauge is dragged by a line of the
// script such as "*WIDTH 0.25", and the tool ends with a command or with "*THERMO_EXIT 1".
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "graphics/host/commands.h"
#include "graphics/text/tools/buttons.h"
#include "graphics/text/tools/confirm_menu.h"
#include "graphics/text/tools/confirm_tool.h"
#include "graphics/text/tools/stop_sign.h"
#include "graphics/two_gauges.h"
#include "graphics/window_calls.h"

namespace {

button_strip strip;

int tell_button(std::intptr_t name, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    kov_printf("button %s\n", reinterpret_cast<const char *>(name));
    return 0;
}

void show_buttons(host_line &) {
    static constexpr const char *names[] = {"Add Values", "Delete Values", "Done", "Quit"};
    std::vector<button_description> descriptions;
    for (const char *const name : names)
        descriptions.push_back({name, {tell_button, reinterpret_cast<std::intptr_t>(name), 0}});
    vector lower, upper;
    get_window_outline(get_current_window_ptr(), lower, upper);
    init_buttons(0, &strip, get_current_window_ptr(), upper[1], upper[0], 10, descriptions);
    display_buttons(&strip);
}

void pick_button(host_line &line) {
    kov_printf("picked %d\n", pick_in_button(&strip, line.point().data()));
}

void confirm(host_line &line) {
    static constexpr const char *choices[] = {"Yes", "No", "Cancel"};
    const int by_default = line.integer();
    kov_printf("answer %d\n", confirm_tool(line.rest().c_str(), choices, by_default));
}

void tell_gauges(const thermo_event &event) {
    kov_printf("gauges, reason %d:", event.reason);
    for (const double value : event.values)
        kov_printf(" %g", value);
    kov_printf("\n");
}

void show_gauges(host_line &) {
    set_using_new_device_code(1);
    const std::array<int, 2> groups = make_two_gauges();
    const thermometer_set set = {
        .title = "Sizes", .exit_kind = 0, .data = 0, .groups = groups, .callback = tell_gauges};
    if (const double *const values = thermo_tool(set))
        kov_printf("width %g, turn %g\n", values[0], values[1]);
    else
        kov_printf("cancelled\n");
}

const host_commands tools{
    {"buttons", "", show_buttons},
    {"pick_button", "X Y", pick_button},
    {"stop_sign", "", [](host_line &) { kov_printf("stop sign %d\n", create_stop_sign() != nullptr); }},
    {"stop_poll", "CALLER", [](host_line &line) { kov_printf("stop %d\n", check_stop_event_low(line.integer())); }},
    {"confirm", "DEFAULT QUESTION", confirm},
    {"confirm_menu", "", [](host_line &) { kov_printf("confirmed %d\n", kovmenu_confirm()); }},
    {"confirm_exclusive", "MESSAGE",
     [](host_line &line) { kov_printf("confirmed %d\n", kovmenu_confirm_exclusive(line.rest().c_str())); }},
    {"palette", "SYMBOLS", [](host_line &line) { create_palette_window(to_wide(line.rest().c_str()).c_str()); }},
    {"gauges", "", show_gauges},
};

} // namespace
