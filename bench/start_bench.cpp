// The start of the graphics toolkit, until its two windows stand under a window manager.
#include "compare.h"
#include "support/screen.h"

#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

namespace {

namespace fs = std::filesystem;

// The programs run in a directory of their own, where the toolkit finds its configuration and leaves its trail.
class screen_for_programs {
public:
    screen_for_programs() {
        fs::create_directory(directory);
        std::ofstream(directory / "config.kov") << "graphics X_WINDOWS\n";
        std::ofstream(directory / "script");
        program &told = shown.start({"printenv", "DISPLAY"});
        told.wait_for_end();
        setenv("DISPLAY", told.output().substr(0, told.output().find('\n')).c_str(), 1);
    }
    ~screen_for_programs() { fs::remove_all(directory); }

    bool run(const std::string &command) const {
        return std::system(("cd " + directory.string() + " && exec " + command).c_str()) == 0;
    }

private:
    const fs::path directory = fs::temp_directory_path() / ("start_bench." + std::to_string(getpid()));
    screen shown;
};

void time_runs(benchmark::State &state, const std::string &command) {
    static const screen_for_programs screen;
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        if (!screen.run(command)) return state.SkipWithError("the program fails");
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}

void toolkit(benchmark::State &state) {
    time_runs(state, TOOLKIT_HOST " script");
}
void bare_windows(benchmark::State &state) {
    time_runs(state, TWO_WINDOWS);
}
const int comparison = compare_processes("start the graphics toolkit", toolkit, "bare Xlib", bare_windows, 1.5);

} // namespace
