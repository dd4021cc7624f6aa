/*
 * Configuration lines are written to files, read by the toolkit, and checked through the getters
 * of the settings and the printed messages. The later tests cover neighbours of the options: the
 * stack of interface modes, runs that can be left early, and callbacks by name. Tests that change
 * settings of the process do so in a child process, so their order does not matter.
 */
#include "base/diagnostics.h"
#include "files/search/installation.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/back_end_binding.h"
#include "graphics/toolkit/config_files.h"
#include "graphics/toolkit/option_tables.h"
#include "graphics/toolkit/settings.h"
#include "support/captured_output.h"
#include "support/environment_setting.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

namespace {

// The options work on settings of the process, some of which are set once: so each test has a process of its own.
template <class Work> void with_options(Work work) {
    // The directories have to be set and both option tables registered before work() runs, because
    // the files are searched in the former and keywords are looked up in the latter.
    expect_in_child([&] {
        const temporary_directory directory{"text/"};
        set_system_dir(directory.path.c_str());
        setenv("HOME", directory.path.c_str(), 1);
        set_config_table_array(0, toolkit_options);
        set_config_table_array(0, further_toolkit_options);
        work();
    });
}

// Replaces config.kov as a whole, so a later call does not repeat the lines of an earlier one;
// settings made before stay in force.
std::string configure(const std::string &lines) {
    write_file("config.kov", lines);
    return printed_by([] { exe_configfile(0, L"config.kov", 1); });
}

TEST(ToolkitOptions, OfTheSystemFileAreFinal) {
    with_options([] {
        // Values in config.sup are final: flyout_time stays 300 against the later 1. Those in
        // text/config.kov are defaults, so 20 gives way to 30. A keyword in config.sup is locked
        // even when its value is invalid, as bell shows.
        write_file("text/config.sup", "flyout_time 300\nbell perhaps\n");
        write_file("text/config.kov", "flyout_reset_time 20\n");
        write_file("config.kov", "flyout_time 1\nflyout_reset_time 30\nbell no\n");
        set_run_mode(-1);
        const std::string messages = printed_by([] { configuration_file(1); });
        EXPECT_THAT(messages, testing::HasSubstr("WARNING - config.kov, linenum 1 : Configuration file parameter "
                                                 "'FLYOUT_TIME' can not be reset.\n"));
        EXPECT_THAT(messages, testing::EndsWith("Error(s) in configuration file\n"));
        EXPECT_EQ(get_flyout_time(), 300);
        EXPECT_EQ(get_flyout_reset_time(), 30);
        EXPECT_THAT(messages, testing::HasSubstr("'BELL' can not be reset.\n")) << "its value made no sense";
        EXPECT_EQ(get_init_config(), 0);
    });
}

TEST(ToolkitOptions, ChooseTheGraphicsUntilTheConfigurationIsRead) {
    with_options([] {
        configure("graphics x_windows");
        EXPECT_EQ(get_graphics_type(), graphics_types::x_windows);
        // Keywords and values are accepted in either case and with extra blanks. An unsupported
        // type replaces the x_windows chosen before by the default instead of leaving it.
        EXPECT_EQ(configure("GRAPHICS   OPENGL  "),
                  "Graphics type 'OPENGL' is not supported on this platform; using default.\n");
        EXPECT_EQ(get_graphics_type(), graphics_types::xgl);
        write_file("config.kov", "graphics no_graphics\n");
        configuration_file(1);
        EXPECT_EQ(get_graphics_type(), graphics_types::none);
        // After configuration_file has run, the graphics type is fixed, and this line has no
        // effect.
        configure("graphics x_windows");
        EXPECT_EQ(get_graphics_type(), graphics_types::none);
    });
}

TEST(ToolkitOptions, RefuseNumbersThatMakeNoSense) {
    with_options([] {
        // A refused value leaves the setting as it was: 56, 1 and -1 are the values from before.
        // The lower bound of windows_scale depends on the run mode, since 0.3 is refused here and
        // accepted after set_run_mode(-1).
        configure("text_height_factor 0\nwindows_scale 1.5\nwindows_scale 0.3\nflyout_time soon\n");
        EXPECT_EQ(get_text_hgt_factor(), 56);
        EXPECT_EQ(kov_windows_factor(), 1);
        EXPECT_EQ(get_flyout_time(), -1);
        configure("text_height_factor 60.5\nwindows_scale 0.75\n");
        EXPECT_EQ(get_text_hgt_factor(), 60.5);
        EXPECT_EQ(kov_windows_factor(), 0.75);
        set_run_mode(-1);
        configure("windows_scale 0.3\n");
        EXPECT_EQ(kov_windows_factor(), 0.3);
    });
}

TEST(ToolkitOptions, ThatAreDecidedOnceStayAsTheyAre) {
    with_options([] {
        set_run_mode(-1);
        // The first line decides and the second only causes the message, so the value is no.
        EXPECT_EQ(configure("quorsel_in_background no\nquorsel_in_background yes\n"),
                  "quorsel_daemon change ignored after initialization\n");
        EXPECT_EQ(get_quorsel_daemon(), 0);
        EXPECT_EQ(can_use_dialogs(), 1);
        configure("dialogs_enabled no\nuse_file_open_utility yes\n");
        EXPECT_EQ(can_use_open_file_dialog(), 1);
    });
}

TEST(InterfaceModes, AreRestoredInTurn) {
    expect_in_child([] {
        const std::string messages = printed_by([] {
            for (int mode = 1; mode <= 11; mode++) {
                // Ten modes fit on the stack. The eleventh save prints the overflow and stores
                // nothing, so the first restore brings back 10; after ten restores the next one
                // prints the underflow.
                put_interface_mode(mode);
                save_interface_mode();
            }
            EXPECT_EQ(get_orig_intf_mode(), 1);
            for (int mode = 10; mode >= 1; mode--) {
                restore_interface_mode();
                EXPECT_EQ(get_interface_mode(), mode);
            }
            restore_interface_mode();
        });
        EXPECT_EQ(messages, "save_intf_mode : stack overflowrestore_intf_mode : stack under flow");
    });
}

TEST(GuardedRuns, EndWithTheirDestructors) {
    bool released = false;
    const auto work = [](void *released) {
        // A shared_ptr calls its deleter even for a null pointer, so the guard reports whether the
        // stack was unwound. Leaving the run by a plain jump would skip it.
        const std::shared_ptr<void> guard(nullptr, [=](void *) { *static_cast<bool *>(released) = true; });
        exit_kov_exec_kov();
        ADD_FAILURE();
    };
    EXPECT_EQ(kov_run(work, &released), 1);
    EXPECT_TRUE(released);
    EXPECT_EQ(kov_run([](void *) {}, nullptr), 0);
    // Outside of kov_run there is nothing to leave, and the call returns with 0.
    EXPECT_EQ(exit_kov_exec_kov(), 0);
}

TEST(Notifications, CallAllFunctionsOfTheirName) {
    static std::vector<std::intptr_t> calls;
    const auto note = [](std::intptr_t a, std::intptr_t b, std::intptr_t c) {
        calls.push_back(a * 100 + b * 10 + c);
        return 0;
    };
    const std::intptr_t first[] = {1, 2, 3}, second[] = {4, 5, 6};
    rev_set_callback("released", note, first);
    // The same function with the same words adds no second call: 1, 2, 3 is noted once as 123, and
    // the different words give 456.
    rev_set_callback("Released", note, first);
    rev_set_callback("released", note, second);
    handle_notify_CB("released");
    EXPECT_THAT(calls, testing::ElementsAre(123, 456));
}

} // namespace
