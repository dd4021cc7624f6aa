#include "uif/warning.h"

#include "support/captured_output.h"
#include "support/environment_setting.h"

#include <gmock/gmock.h>

// The level is read once, so each one is tested in a program of its own.
class Warnings : public testing::Test {
protected:
    Warnings() { testing::FLAGS_gtest_death_test_style = "threadsafe"; }
};

TEST_F(Warnings, TheLevelDecidesWhatIsShownAndWhatStops) {
    const struct {
        const char *level;
        int type;
        const char *shown;
        int status;
    } cases[] = {
        {nullptr, warning_type::error, "^end$", 0},
        {"5", warning_type::error, "^end$", 0},
        {"1", warning_type::message, "^end$", 0},
        {"1", warning_type::error, "^UIF \\*ERROR\\*: text\nend$", 0},
        {"2abc", warning_type::trace, "^text\nend$", 0},
        {"2", 7, "^UIF: text\nend$", 0},
        {"3", warning_type::warning, "^UIF WARNING: text\nend$", 0},
        {"3", warning_type::error, "^UIF \\*ERROR\\*: text\n", 2},
        {"4", warning_type::warning, "^UIF WARNING: text\n", 2},
        {"4", warning_type::trail_error, "^UIF TRAIL_ERROR: text\nend$", 0},
    };
    for (const auto &expected : cases) {
        const environment_setting level("UIF_DEBUG_LEVEL", expected.level ? expected.level : "0");
        EXPECT_EXIT(
            {
                uif_warning(expected.type, "%ws", L"text");
                std::fputs("end", stderr);
                std::_Exit(0);
            },
            testing::ExitedWithCode(expected.status), expected.shown)
            << expected.level << " " << expected.type;
    }
}

TEST(WarningTexts, EndWithOneNewline) {
    EXPECT_EQ(reported_by([] { uif_output("a: ", "%s\n", {"b"}); }), "a: b\n");
    EXPECT_EQ(reported_by([] { uif_output(nullptr, "%s", {"b"}); }), "b\n");
    EXPECT_EQ(reported_by([] { uif_output("a: ", "%q", {"b"}); }), ""); // no format
}
