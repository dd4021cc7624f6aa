// An application of the framework on a display of its own, for what is measured until it shows.
#pragma once
#include "compare.h"
#include "files/search/installation.h"
#include "support/virtual_display.h"
#include "uif/component_life.h"
#include "uif/components/postponed_work.h"
#include "uif/uif.h"
#include "uif/xp.h"
#include "uif/xp/app/motif.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <map>
#include <string>
#include <unistd.h>

// Finds the resource files that it is told to write.
class running_application {
public:
    // The files and the variables have to be in place before uif_initialize. The display already
    // runs at this point, as a member is constructed before the body, so its name can be given to
    // DISPLAY.
    explicit running_application(const std::map<std::string, std::string> &resource_files) {
        std::filesystem::create_directory(directory);
        std::ofstream(directory / "bench.res") << "Main\n";
        for (const auto &[name, text] : resource_files)
            std::ofstream(directory / (name + ".res")) << text;

        setenv("DISPLAY", display.name().c_str(), 1);
        setenv("BENCH_RES_DIRECTORY", directory.c_str(), 1);
        Initialize_Toolkit_File_Man("bench", "/");
        int count = 1;
        char name[] = "bench", *arguments[] = {name, nullptr};
        uif_initialize(&count, arguments, "bench", "Bench", 1);
    }
    ~running_application() { std::filesystem::remove_all(directory); }

private:
    const std::filesystem::path directory =
        std::filesystem::temp_directory_path() / ("screen_bench." + std::to_string(getpid()));
    virtual_display display;
};

// XSync waits until the server has handled all requests, so that the events they cause have
// arrived before the loop looks. The mask leaves timers and other input out, which could keep the
// loop going.
inline void work_off_events() {
    do_postponed_work();
    XSync(XpGetDisplay(), False);
    while (XtAppPending(XpgetAppContext()) & XtIMXEvent)
        XpProcessUserEvent();
}

// Takes the time that passes rather than the processor time of this process, since the X server
// does part of the work in its own.
template <class Work> void timed_by_the_clock(benchmark::State &state, Work work) {
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        work();
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}
