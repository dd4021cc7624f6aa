#include "support/screen.h"

#include <sstream>
#include <stdexcept>
#include <thread>
#include <utility>

using namespace std::chrono_literals;

screen::screen(screen_size size)
    : display(size), window_manager(
                         "mwm", [] { return run_command({"mwm"}); }, options({})) {
    std::string window;
    const auto is_ready = [&] { return run_xdotool({"getwindowfocus"}, window); }; // it takes the focus when it starts
    if (!becomes_true(is_ready)) throw std::runtime_error("No window manager: " + window_manager.output());
}

program_options screen::options(environment variables) const {
    variables.emplace_back("DISPLAY", display.name());
    return {.variables = std::move(variables), .process_group = display.process_group()};
}

program &screen::start(const std::function<int()> &work, const environment &variables) {
    return started.emplace_back("The program", work, options(variables));
}

program &screen::start(const std::vector<std::string> &command, const environment &variables) {
    return started.emplace_back(
        command.at(0), [&] { return run_command(command); }, options(variables));
}

bool screen::run_xdotool(std::vector<std::string> arguments, std::string &output) const {
    arguments.insert(arguments.begin(), "xdotool");
    program tool(
        "xdotool", [&] { return run_command(arguments); }, options({}));
    const int status = tool.wait_for_end();
    output = tool.output();
    return status == 0;
}

std::string screen::xdotool(const std::vector<std::string> &arguments) {
    std::string output;
    if (!run_xdotool(arguments, output)) throw std::runtime_error("xdotool " + arguments.at(0) + ": " + output);
    return output;
}

window_id screen::wait_for_window(const std::string &title, std::chrono::milliseconds limit) {
    std::string windows;
    const auto is_there = [&] { return run_xdotool({"search", "--onlyvisible", "--name", title}, windows); };
    if (!becomes_true(is_there, limit)) throw std::runtime_error("There is no window \"" + title + "\"");
    return std::stoul(windows);
}

// Lists give the second click on an item more time than others do.
void screen::move_pointer(window_id window, int x, int y) {
    const bool may_be_same_item = std::exchange(last_height, y) == y;
    std::this_thread::sleep_until(last_click + (may_be_same_item ? 450ms : 250ms));
    xdotool({"mousemove", "--window", std::to_string(window), std::to_string(x), std::to_string(y)});
}

void screen::click(window_id window, int x, int y, int button) {
    move_pointer(window, x, y);
    xdotool({"click", std::to_string(button)});
    last_click = std::chrono::steady_clock::now();
}

// Lists miss a second click that comes much quicker than a hand could make it.
void screen::double_click(window_id window, int x, int y) {
    move_pointer(window, x, y);
    xdotool({"click", "--repeat", "2", "--delay", "50", "1"});
    last_click = std::chrono::steady_clock::now();
}

// Menus take no notice of the command "key", which presses and releases all keys at once.
void screen::press(const std::string &keys) {
    std::vector<std::string> downs, ups;
    std::istringstream names(keys);
    for (std::string key; std::getline(names, key, '+');) {
        downs.insert(downs.end(), {"keydown", key});
        ups.insert(ups.begin(), {"keyup", key});
    }
    downs.insert(downs.end(), ups.begin(), ups.end());
    xdotool(downs);
}

void screen::type(const std::string &text) {
    xdotool({"type", "--", text});
}
