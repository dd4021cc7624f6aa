/*
 * Tests the error and information messages and the ways a serious error ends the program. What is
 * printed and whether the program stops depends on process-wide settings: run mode, verbose mode,
 * the crash decision and the permissions for banners. Each test sets what it needs and the fixture
 * puts settings back afterwards. Cases that end the program run in a child process, whose exit
 * status or signal is checked together with its standard error.
 */
#include "base/diagnostics.h"

#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "base/slot_pools.h"
#include "support/captured_output.h"

#include <csignal>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <unistd.h>

using testing::ExitedWithCode;
using testing::KilledBySignal;

namespace {

class Diagnostics : public testing::Test {
protected:
    // Settings left behind would change the output of later tests. The value -1 makes the crash
    // decision open again, so the next serious error takes it from the run mode.
    void TearDown() override {
        kov_set_debug_env(0);
        set_verbose_mode(0);
        set_dbg_err_crash(-1);
        dbg_set_error_file_name("");
        dbg_set_crash_func(nullptr);
    }
};

std::string content_of(const std::filesystem::path &path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

} // namespace

TEST_F(Diagnostics, CrashEndsTheProgramWithStatusTwo) {
    auto end = [] {
        // Death tests compare standard error only, so what the child prints has to be sent there
        // first.
        print_on_standard_error();
        crash();
    };
    EXPECT_EXIT(end(), ExitedWithCode(2), "^Serious internal error; cannot continue\\.\n$");
}

TEST_F(Diagnostics, CrashGoesToTheDebuggerInDebugMode) {
    auto end = [] {
        std::signal(SIGSEGV, SIG_DFL); // a sanitizer has its own
        set_kov_debug_switch(1);
        crash();
    };
    EXPECT_EXIT(end(), KilledBySignal(SIGSEGV), "^RAISING SIGNAL : Signal number : 11\n$");
}

TEST_F(Diagnostics, SeriousErrorIsSilentWithoutVerboseMode) {
    // Run mode 5 would stop the program in verbose mode; without it the call prints nothing and
    // returns.
    set_run_mode(5);
    EXPECT_EQ(printed_by([] { dbg_err_crash("reader", "bad row %d", 7); }), "");
}

TEST_F(Diagnostics, SeriousErrorGoesOnInUserMode) {
    set_verbose_mode(1);
    const char *going_on = "reader:  bad row 7\n"
                           "dbg_err_crash() -- continuing from serious error (ORDER_DEBUG).\n";
    EXPECT_EQ(printed_by([] { dbg_err_crash("reader", "bad row %d", 7); }), going_on);
    // The first serious error settled on going on, and this is remembered, so the new run mode no
    // longer counts.
    set_run_mode(5); // the decision stays
    EXPECT_EQ(printed_by([] { dbg_err_crash("reader", "bad row %d", 7); }), going_on);
}

TEST_F(Diagnostics, SeriousErrorStopsInAnyOtherRunMode) {
    auto end = [] {
        print_on_standard_error();
        set_verbose_mode(1);
        set_run_mode(5);
        // The null format gives an empty text, which leaves just the name and its two blanks on
        // the first line. The crash decision taken here stays in the child.
        dbg_err_crash("reader", nullptr);
    };
    EXPECT_EXIT(end(), ExitedWithCode(2),
                "^reader:  \ndbg_err_crash\\(\\) -- crashing out in ORDER_DEBUG ONLY\\.\nSerious internal error");
}

TEST_F(Diagnostics, TaggedLinesFollowTheirModes) {
    // The four calls are repeated under growing settings: err_syserr prints regardless,
    // dbg_print_info needs a run mode and a name, and dbg_err_syserr needs verbose mode.
    auto speak = [] {
        dbg_err_syserr("reader", "row %d", 7);
        dbg_print_info("reader", "row %d", 8);
        dbg_print_info(nullptr, "nobody speaks");
        err_syserr("reader", "always");
    };
    EXPECT_EQ(printed_by(speak), "reader:  always\n");
    set_run_mode(1);
    EXPECT_EQ(printed_by(speak), "reader:  row 8 (INFO MESSAGE)\nreader:  always\n");
    set_verbose_mode(1);
    EXPECT_EQ(printed_by(speak), "reader:  row 7 (ORDER_DEBUG)\nreader:  row 8 (INFO MESSAGE)\nreader:  always\n");
}

TEST_F(Diagnostics, LongTextsAreCutAndUnprintableOnesShownAsWritten) {
    set_run_mode(1);
    const std::string long_text(2000, 'x');
    const std::string line = printed_by([&] { dbg_print_info("reader", "%s", long_text.c_str()); });
    // Of the 2000 characters 499 are kept, and the tag still follows the cut text.
    EXPECT_EQ(line, "reader:  " + std::string(499, 'x') + " (INFO MESSAGE)\n");
    // The %d has no argument, so the format cannot be carried out and is printed as it stands.
    EXPECT_EQ(printed_by([] { dbg_print_info("reader", "row %d"); }), "reader:  row %d (INFO MESSAGE)\n");
}

TEST_F(Diagnostics, BannersAreSilentUntilAllowed) {
    // The name is returned even though nothing is reported.
    EXPECT_EQ(reported_by([] { EXPECT_STREQ(dbg_crash_msg("reader", "row %d", 7), "reader"); }), "");
    dbg_set_allow_print(1);
    EXPECT_EQ(reported_by([] {
                  dbg_info_msg("reader", "row %d", 7);
                  dbg_error_msg("reader", 'A', "row %d", 8);
                  dbg_crash_msg("reader", "row %d", 9);
              }),
              "\n*** INFO MESSAGE from reader : ***\n\trow 7\n"
              "\n*** A-LEVEL ERROR in reader : ***\n\trow 8\n"
              "\n*** FATAL ERROR in reader : ***\n\trow 9\n");
}

TEST_F(Diagnostics, FatalBannerStopsTheProcessWhenTheCrashFunctionAgrees) {
    dbg_set_allow_crash(1);
    // The answer decides: "writer" gives 0 and the call returns here in the test itself, "reader"
    // gives 1 and raises the signal in the child.
    dbg_set_crash_func([](const char *name) { return int{name[0] == 'r'}; });
    dbg_crash_msg("writer", "goes on");
    EXPECT_EXIT(dbg_crash_msg("reader", "stops"), KilledBySignal(SIGUSR1), "");
}

TEST_F(Diagnostics, ErrorFileBeginsAnewWithEachRun) {
    // The process number keeps test runs that go on side by side from sharing a file.
    const auto path = std::filesystem::temp_directory_path() / ("errors." + std::to_string(getpid()));
    std::ofstream(path) << "of an earlier run\n";
    auto report = [&] {
        dbg_set_allow_print(1);
        dbg_set_error_file_name(path.c_str());
        // The first message replaces what an earlier run left, the second is added behind it. Both
        // go to the file instead of standard error, which stays empty.
        dbg_info_msg("reader", "one");
        dbg_info_msg("reader", "two");
        std::exit(0);
    };
    EXPECT_EXIT(report(), ExitedWithCode(0), "^$");
    EXPECT_EQ(content_of(path), "\n*** INFO MESSAGE from reader : ***\n\tone\n"
                                "\n*** INFO MESSAGE from reader : ***\n\ttwo\n");
    std::filesystem::remove(path);
}

TEST_F(Diagnostics, IdTablesAreWrittenAsLists) {
    const int ids[] = {4, 7};
    EXPECT_EQ(printed_by([&] { dbg_show_id_tab(stdout, "ids", ids, 2); }), "ids[4, 7]\n");
    EXPECT_EQ(printed_by([&] { dbg_show_id_tab(stdout, "ids", ids, 0); }), "ids[]\n");

    int *array = array_to_xarray(ids, 2, 5);
    // Elements of the size of a double cannot be IDs, so this array is shown as invalid instead of
    // being read as int.
    auto *wide = xar_alloc<double>(1, 5);
    EXPECT_EQ(printed_by([&] {
                  dbg_show_id_tab_xar(stdout, "ids ", array);
                  dbg_show_id_tab_xar(stdout, "ids ", nullptr);
                  dbg_show_id_tab_xar(stdout, "ids ", reinterpret_cast<int *>(wide));
              }),
              "ids [4, 7]\nids <NULL>\nids <INVALID>\n");
    xar_free(&array);
    xar_free(&wide);
}

TEST_F(Diagnostics, DebugEnvironmentSwitchesEverythingAtOnce) {
    EXPECT_EQ(kov_set_debug_env(1), -1);
    EXPECT_EQ(get_xar_force_ext_no(), 1);
    EXPECT_EQ(user_run_mode(), 0);
    EXPECT_EQ(kov_set_debug_env(0), 0);
    EXPECT_EQ(get_xar_force_ext_no(), 0);
    EXPECT_EQ(user_run_mode(), 1);
}
