/*
 * Replays a trail of menu commands through the toolkit without a screen, and against it a bare
 * loop that reads the same file, looks each name up in a map and writes the line out again. Both
 * sides first enter a quiet_directory and write the commands there. Ours then starts the toolkit
 * once, opens the menu for each run and lets the trail drive it until DONE leaves the menu; ran
 * tells whether every other command arrived.
 */
#include "base/base.h"
#include "compare.h"
#include "files/messages/message_paths.h"
#include "files/search/installation.h"
#include "graphics/commands.h"
#include "graphics/menu_binding.h"
#include "graphics/menu_creation.h"
#include "graphics/menus/making.h"
#include "graphics/menus/records.h"
#include "graphics/toolkit.h"
#include "graphics/trail.h"
#include "graphics/window_calls.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <unordered_map>
#include <vector>

namespace replay {

constexpr int count = 200'000;
constexpr char file[] = "commands.txt";

// A directory for the trails, and nothing on standard output, where a replay without a screen shows its lines.
class quiet_directory {
public:
    // By now the member initialisers have kept the old directory in home and the old output in a
    // duplicate, which the destructor needs to restore both. The name is a writable array because
    // mkdtemp fills in its last six letters.
    quiet_directory() : output(dup(STDOUT_FILENO)) {
        char name[] = "/tmp/menus_bench_XXXXXX";
        if (!mkdtemp(name)) std::abort();
        std::filesystem::current_path(path = name);
        // Sends out what was buffered before the switch, which would otherwise vanish in
        // /dev/null. The destructor flushes for the opposite reason.
        std::fflush(stdout);
        dup2(open("/dev/null", O_WRONLY), STDOUT_FILENO);
    }
    ~quiet_directory() {
        std::fflush(stdout);
        dup2(output, STDOUT_FILENO);
        std::filesystem::current_path(home);
        std::filesystem::remove_all(path);
    }

private:
    std::filesystem::path path, home = std::filesystem::current_path();
    int output;
};

int ran;
int run_item(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    return ++ran, 0;
}

// As many as a menu has rows.
std::vector<std::wstring> item_names() {
    return {L"VIEW",   L"FILE",       L"CREATE",     L"MODIFY", L"DELETE",    L"SUPPRESS",
            L"RESUME", L"RELATIONS",  L"FAMILY TAB", L"INFO",   L"LAYERS",    L"INTERFACE",
            L"SET UP", L"REGENERATE", L"PROGRAM",    L"DATUM",  L"INTEGRATE", L"DONE"};
}

void write_commands() {
    const std::vector<std::wstring> names = item_names();
    std::ofstream out(file);
    out << "!trail file version No. 873\n";
    // Picks among the first 17 names only, since the 18th, DONE, would leave the menu early.
    // Starting at 1, the loop writes 199,999 commands, and DONE makes it 200,000.
    for (int i = 1; i < count; i++)
        out << '#' << to_narrow(names[i % 17].c_str()) << '\n';
    out << "#DONE\n";
}

void open_main_menu() {
    std::vector<const wchar_t *> keys;
    const std::vector<std::wstring> names = item_names();
    // The keys point into names, which therefore has to outlive the creation of the menu; a null
    // pointer ends the list.
    for (const std::wstring &name : names)
        keys.push_back(name.c_str());
    keys.push_back(nullptr);
    kovmenu_create_from_strings("MAIN", keys.data(), nullptr, nullptr, nullptr);
    for (const std::wstring &name : names)
        kovmenu_on_button_ws(L"MAIN", name.c_str(), run_item, 0, 0);
    // Has to follow the loop, which has bound DONE to run_item like the rest.
    kovmenu_on_button("MAIN", "DONE", leave_menu, 0, 0);
    kovmenu_make(0, "MAIN");
}

// Works once in a process, however often the benchmark function is called. The configuration must
// be written before the first Initialize call, and into the current directory, so a
// quiet_directory has to exist already. A LUMIDEX_DIRECTORY that is set beforehand is kept.
void start_without_screen() {
    static bool started = false;
    if (std::exchange(started, true)) return;
    setenv("LUMIDEX_DIRECTORY", SOURCE_DIRECTORY "/share", 0);
    std::ofstream("config.kov") << "graphics NO_GRAPHICS\n";
    Initialize_Core_system();
    Initialize_Toolkit_File_Man("lumidex", nullptr);
    Initialize_Utility_Msg_sys();
    kov_tool_initialize(0);
    create_window("MAIN", 0, nullptr);
    enter_base_window();
}

void ours(benchmark::State &state) {
    const quiet_directory here;
    start_without_screen();
    write_commands();
    for (auto _ : state) {
        ran = 0;
        open_main_menu();
        execute_trail_low(1, to_wide(file).c_str());
        kovmenu_action("MAIN");
        trl_close_input();
        // DONE runs leave_menu and isn't counted, hence one less than count.
        if (ran != count - 1) state.SkipWithError("not all commands ran");
    }
}

void lines_and_map(benchmark::State &state) {
    const quiet_directory here;
    write_commands();
    std::unordered_map<std::wstring, menu_action> actions;
    for (const std::wstring &name : item_names())
        actions[name] = run_item;
    const int trail = open("trail", O_WRONLY | O_CREAT, 0600);
    for (auto _ : state) {
        std::FILE *const stream = std::fopen(file, "r");
        wchar_t line[256];
        while (codec_fgetws(stream, line, 256)) {
            const std::string narrow = to_narrow(line);
            if (write(trail, narrow.data(), narrow.size()) < 0) state.SkipWithError("the trail can't be written");
            // Cuts off the sign in front and the line end behind: "#VIEW\n" has 6 characters, and
            // 4 from the second on are VIEW. The heading of the file yields a name that the map
            // doesn't hold, and is passed over.
            const auto found = actions.find(std::wstring(line + 1, std::wcslen(line) - 2));
            if (found != actions.end()) found->second(0, 0, 0, 0, 0, 0);
        }
        std::fclose(stream);
    }
    close(trail);
}

const int comparison = compare("replay 200,000 menu commands", ours, "lines, a map and write", lines_and_map, 2);

} // namespace replay
