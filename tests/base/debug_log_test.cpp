/*
 * Tests a log whose lines are let through by module and level. kov_log_status_update sets up the
 * table of switches and changes it, and that table outlives the single test. The tests that switch
 * something therefore use a module each, 1 and 2, while the one that needs the table missing runs
 * its calls in a child process.
 */
#include "base/debug_log.h"

#include "base/host_services.h"
#include "support/captured_output.h"

#include <gmock/gmock.h>

using testing::ContainsRegex;
using testing::ExitedWithCode;

// The table lives as long as the process, so what comes before it is shown in a new one.
TEST(DebugLog, AsksForItsTable) {
    // The threadsafe style starts the test program anew for the child, so a table made by an
    // earlier test is not there, whatever the order of the tests.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    auto log_too_early = [] {
        const int result = kov_log_if_required(1, 0, "reader", "row %d", 7);
        kov_log(stderr, "reader", "row %d", 8);
        std::exit(result);
    };
    EXPECT_EXIT(log_too_early(), ExitedWithCode(1),
                "^DEBUG UTILITY NOT INITIALIZED: first call kov_log_status_update\\(\\)\n"
                "DEBUG UTILITY NOT INITIALIZED: first call kov_log_status_update\\(\\)\n"
                "DEBUG UTILITY NOT INITIALIZED:first call kov_log_status_update\\(\\)\n"
                ".* < reader: row 8\n$");
}

TEST(DebugLog, LinesGoWhereTheirLevelIsEnabled) {
    const std::string status = reported_by([] {
        EXPECT_EQ(printed_by([] { kov_log_status_update(log_enable_level, 1, 0, stderr, "test", "none"); }),
                  "LOGGING STAT\n");
    });
    EXPECT_EQ(status, "\nAction     : 2\nApp Module : 1\nDbg Level  : 0\nCaller     : test\nData       : none\n\n");

    // The pattern below is tied to both ends of the text and has room for one line, so output from
    // either of the last two calls would break the match.
    const std::string lines = reported_by([] {
        kov_log_if_required(1, 0, "reader", "row %d", 7);
        kov_log_if_required(1, 1, "reader", "a level that is off");
        kov_log_if_required(9, 9, "reader", "a level that does not exist");
    });
    char host[65];
    get_hostname(host, sizeof host);
    EXPECT_THAT(lines, ContainsRegex("^-?[0-9]+ +-?[0-9]+ > " + std::string(host) + " - " +
                                     std::to_string(kov_getpid()) + " < reader: row 7\n$"));
}

TEST(DebugLog, ModulesAreSwitchedAsAWhole) {
    // The steps build on each other: all three levels of module 2 go on, level 1 goes off and
    // leaves two, a status request changes nothing, and the last step clears the rest.
    const struct {
        int action, enabled_levels;
    } steps[] = {{log_enable_module, 3}, {log_disable_level, 2}, {log_status_only, 2}, {log_disable_module, 0}};
    for (auto [action, enabled_levels] : steps) {
        reported_by([&] { printed_by([&] { kov_log_status_update(action, 2, 1, stderr, "test", ""); }); });
        int enabled = 0;
        for (int level = 0; level < 3; level++)
            enabled += kov_should_log(2, level, nullptr);
        EXPECT_EQ(enabled, enabled_levels) << "after action " << action;
    }
}
