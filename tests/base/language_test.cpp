#include "base/language.h"

#include "base/diagnostics.h"
#include "base/japanese_codes.h"
#include "base/text_conversions.h"
#include "support/captured_output.h"
#include "support/environment_setting.h"
#include "support/language_setting.h"

#include <clocale>

TEST(Language, IsDecidedFromLang) {
    const struct {
        const char *lang;
        int id;
    } cases[] = {
        {nullptr, language_usascii}, {"C", language_usascii},       {"usascii", language_usascii},
        {"JA", language_japanese},   {"Russian", language_russian}, {"fr", language_french},
        {"de_DE", language_other},   {"", language_other},
    };
    for (const auto &[lang, id] : cases) {
        const language_setting setting(lang);
        EXPECT_EQ(get_language(), id) << (lang ? lang : "no LANG");
        EXPECT_EQ(get_japanese_for_wchar_conv(), id == language_japanese);
    }
}

TEST(Language, UnknownLocaleIsUsedWithPlainNumbers) {
    const language_setting setting("C.UTF-8");
    EXPECT_STREQ(std::setlocale(LC_CTYPE, nullptr), "C.UTF-8");
    EXPECT_STREQ(std::setlocale(LC_NUMERIC, nullptr), "C");
}

// Whoever starts a program may have any of these. The text has one letter in UTF-8, and two where a byte is one.
TEST(Language, LocaleIsTheUsersOrHasUtf8) {
    const struct {
        const char *all, *type, *lang;
        std::size_t letters;
    } cases[] = {
        {nullptr, nullptr, "german", 1},  {nullptr, nullptr, "de_DE.ISO-8859-1", 1},
        {nullptr, nullptr, "C", 2},       {nullptr, nullptr, nullptr, 2},
        {"C.UTF-8", nullptr, nullptr, 1}, {"C.UTF-8", nullptr, "C", 1},
        {"C", nullptr, "C.UTF-8", 2},     {nullptr, "C", "german", 2},
    };
    const environment_setting no_locales("LOCPATH", "/nowhere"); // besides those of the C library
    for (const auto &[all, type, lang, letters] : cases) {
        const environment_setting lc_all("LC_ALL", all), lc_ctype("LC_CTYPE", type);
        const language_setting setting(lang);
        take_locale_of_user();
        EXPECT_EQ(to_wide("\xC3\xA9").size(), letters) << (all ? all : "-") << ' ' << (lang ? lang : "-");
        EXPECT_STREQ(std::setlocale(LC_NUMERIC, nullptr), "C");
    }
}

TEST(Language, LocaleThatTheProgramHasChosenStays) {
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // a process that has converted no text yet
    const environment_setting no_all("LC_ALL", nullptr), no_type("LC_CTYPE", nullptr), lang("LANG", "C");
    const auto count_letters = [] {
        std::setlocale(LC_CTYPE, "C.UTF-8");
        std::exit(static_cast<int>(to_wide("\xC3\xA9").size()));
    };
    EXPECT_EXIT(count_letters(), testing::ExitedWithCode(1), "");
}

TEST(Language, WarnsOfMissingLangOnlyInRunModes) {
    EXPECT_EQ(printed_by([] { language_setting setting(nullptr); }), "");
    set_run_mode(1);
    EXPECT_EQ(printed_by([] { language_setting setting(nullptr); }),
              "\nWARNING:  LANG environment is not set.  Using default (USASCII).\n\n");
    set_run_mode(0);
}

TEST(Language, NamesAndIds) {
    EXPECT_EQ(lang_id_by_name("usascii"), 0);
    EXPECT_EQ(lang_id_by_name("Italian"), 5);
    EXPECT_EQ(lang_id_by_name("klingon"), -1);
    EXPECT_EQ(lang_id_by_name(nullptr), -1);
    EXPECT_STREQ(lang_name_by_id(language_other), "usascii");
    EXPECT_STREQ(lang_name_by_id(language_japanese), "japanese");
    EXPECT_STREQ(lang_name_by_id(7), "");
    EXPECT_EQ(is_valid_language(6), 1);
    EXPECT_EQ(is_valid_language(-1), 0);
}

TEST(Language, ResetGoesBackToAscii) {
    const language_setting setting("ja");
    EXPECT_EQ(reset_language(3), 3);
    EXPECT_EQ(get_language(), language_usascii);
    EXPECT_STREQ(std::getenv("LANG"), "usascii");
}
