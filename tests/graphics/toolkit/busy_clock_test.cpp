/*
 * Runs shell scripts in place of the clock program and checks which orders reach them, how a dead
 * clock is noticed and where the program is looked for. The last test covers the alarm that ends a
 * run whose trail has stopped. Modes, directories and alarms belong to the process, so the work is
 * done in child processes.
 */
#include "graphics/toolkit/busy_clock.h"

#include "base/diagnostics.h"
#include "base/system_info.h"
#include "files/search/installation.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/back_end_binding.h"
#include "support/captured_output.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <csignal>
#include <filesystem>
#include <unistd.h>

namespace {

constexpr char program[] = "sun4_solaris/obj/kovclock";

void install_clock(const char *path, const char *script) {
    write_file(path, script);
    std::filesystem::permissions(path, std::filesystem::perms::owner_all);
}

// In an installation that has no clock yet, with graphics.
template <class Work> void in_installation(Work work) {
    expect_in_child([&] {
        const temporary_directory directory{"sun4_solaris/obj/"};
        set_system_dir(directory.path.c_str());
        set_graphics_type(graphics_types::x_windows);
        end_alarm(); // another test may have left it on
        work();
    });
}

TEST(BusyClock, GetsAnOrderForEachChange) {
    in_installation([] {
        // Keeps some of its arguments and then exactly five bytes of its input, one for each order
        // expected.
        install_clock(program, "#!/bin/sh\necho \"$1 $4 $5 $#\" > arguments\nexec head -c 5 > orders\n");
        ASSERT_EQ(spawn_clock_process(), 1);
        EXPECT_EQ(end_alarm(), 0);
        start_alarm();
        EXPECT_EQ(end_alarm(), 1);
        EXPECT_EQ(end_alarm(), 0);
        // With the display off, the next start sends nothing. The orders are b and e for the first
        // pair, b and e for the second, and x for the end.
        set_display_clock(0);
        start_alarm();
        set_display_clock(1);
        start_alarm();
        end_alarm();
        term_kovclock();
        // The files are complete only when the script has ended.
        wait_for_children();
        EXPECT_EQ(read_file("orders"), "bebex");
        EXPECT_THAT(read_file("arguments"), testing::MatchesRegex("=.*x.*\\+.*\\+.* -delay 5 13\n"));
    });
}

TEST(BusyClock, IsForgottenWhenItHasDied) {
    in_installation([] {
        install_clock(program, "#!/bin/sh\nexit 3\n");
        ASSERT_EQ(spawn_clock_process(), 1);
        wait_for_children();
        EXPECT_EQ(start_kovclock(), 0);
        EXPECT_EQ(term_kovclock(), 0);
    });
}

TEST(BusyClock, IsNotTakenFromTheCurrentDirectoryOfUsers) {
    in_installation([] {
        install_clock("kovclock", "#!/bin/sh\n");
        EXPECT_EQ(reported_by([] { EXPECT_EQ(spawn_clock_process(), 0); }), "Can't find Kovclock executable to run\n");
        // This mode accepts a clock in the current directory, but the installed one still goes
        // first once it exists.
        set_run_mode(5591);
        EXPECT_EQ(get_kovclock_exec_name(), L"./kovclock");
        install_clock(program, "#!/bin/sh\n");
        EXPECT_THAT(get_kovclock_exec_name(), testing::EndsWith(L"/sun4_solaris/obj/kovclock"));
    });
}

TEST(TrailWatch, EndsARunWhoseTrailHasStopped) {
    const auto watch = [](int run_mode) {
        set_run_mode(run_mode);
        set_input_mode(input_modes::trail);
        start_alarm();
        // Returns the seconds that were left and turns the alarm off, so the limit is known
        // without waiting for it.
        return alarm(0);
    };
    expect_in_child([&] { EXPECT_EQ(watch(unattended_run), 1800u); });
    expect_in_child([&] { EXPECT_EQ(watch(-151), 5400u); });
    const auto stop = [&] {
        print_on_standard_error();
        watch(unattended_run);
        // Raised by hand, as the alarm is already off. Two signals must still give one message,
        // which the anchors in the pattern check.
        std::raise(SIGALRM);
        std::raise(SIGALRM);
    };
    EXPECT_EXIT(stop(), testing::ExitedWithCode(2), "^Trail input timed out !\n$");
}

} // namespace
