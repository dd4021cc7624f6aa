/*
 * Runs tables of texts through two functions that return allocated strings, and compares each copy
 * and each report with the expected ones. One function cuts a text at a newline or a maximum
 * length, the other picks the side behind the bar. Results pass through released, which frees
 * them.
 */
#include "uif/texts.h"

#include "base/memory_blocks.h"
#include "support/language_setting.h"
#include "uif/core/framework_files.h"

using testing::HasSubstr;

namespace {

struct released {
    // copy is filled before the body runs, so the characters are kept when text is freed.
    explicit released(wchar_t *text) : copy(text) { rlsmem(text); }
    std::wstring copy;
};

} // namespace

TEST(Texts, AreCutWithAWarning) {
    const struct {
        const wchar_t *text;
        // maximum counts the terminating null: 4 leaves three characters of "abcd", while 0 sets
        // no limit.
        int maximum, newline_allowed;
        const wchar_t *copy;
        const char *message;
    } cases[] = {
        {L"abc\ndef", 0, 0, L"abc", "<CR> found in string"},
        {L"abc\ndef", 0, 1, L"abc\ndef", ""},
        {L"abcd", 4, 0, L"abc", "too long"},
        {L"abc", 4, 0, L"abc", ""},
        {L"abc\nd", 4, 0, L"abc", "<CR> found in string"},
        {L"abcd\n", 4, 0, L"abc", "too long"},
        {nullptr, 4, 0, L"", "NULL string found"},
    };
    for (const auto &expected : cases) {
        std::wstring copy;
        const std::string reported = reported_by([&] {
            copy = released(_uif_alloc_check_wstr(expected.text, expected.maximum, expected.newline_allowed)).copy;
        });
        EXPECT_EQ(copy, expected.copy);
        EXPECT_THAT(reported, HasSubstr(expected.message));
        // HasSubstr accepts any report for an empty message, so this line is what demands silence
        // in those cases.
        EXPECT_EQ(reported.empty(), !*expected.message);
    }
}

TEST(Texts, ShowTheSideOfTheUsersLanguage) {
    const struct {
        const char *language;
        const wchar_t *text, *shown;
        bool is_reported;
    } cases[] = {
        {"C", L"Open|Oeffnen", L"Oeffnen", false},
        {"C", L"Open", L"Open", false},
        {"en_US.UTF-8", L"Open", L"Open", false},
        {"de", L"Open|Oeffnen", L"Oeffnen", false},
        {"de", L"Open", L"Open", true},
        {"de", L"", L"", false},
    };
    for (const auto &expected : cases) {
        const language_setting language(expected.language);
        std::wstring shown;
        const std::string reported = reported_by([&] { shown = released(kovuif_get_after_bar(expected.text)).copy; });
        EXPECT_EQ(shown, expected.shown) << expected.language;
        EXPECT_EQ(!reported.empty(), expected.is_reported) << reported;
    }
}
