/*
 * Makes names for temporary files and matches them against patterns, since their random part
 * differs from call to call.
 */
#include "files/system/temporary_names.h"

#include "base/text_codec.h"
#include "support/environment_setting.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

using testing::MatchesRegex;

TEST(TemporaryNames, AreNewShortAndInLowerCase) {
    temporary_directory here;
    const std::string first = temporary_name(".", "My.Prefix", ".x"), second = temporary_name("./", nullptr, ".x");
    // The prefix loses its dot and its capitals and is cut to five characters: "My.Prefix" gives
    // "mypre". Seven more make twelve, the length of a name without a prefix.
    EXPECT_THAT(first, MatchesRegex(R"(\./mypre[a-z0-9]{7}\.x)"));
    EXPECT_THAT(second, MatchesRegex(R"(\./[a-z0-9]{12}\.x)"));
    EXPECT_EQ(names_in().size(), 0) << "the name is made, not the file";
    EXPECT_EQ(temporary_name("missing"), "");
}

TEST(TemporaryNames, LieInTheDirectoryAskedForOrInTmpdir) {
    temporary_directory here;
    std::filesystem::create_directory("a");
    const environment_setting usual("TMPDIR", "a");
    wchar_t name[256], little[8];
    EXPECT_EQ(kov_temp_fname(nullptr, nullptr, nullptr, name), 1);
    EXPECT_THAT(str_ret(name), MatchesRegex(R"(a/[a-z0-9]+\.tmp)"));
    EXPECT_EQ(get_temp_fname(name, L"./", L".txt"), 1);
    EXPECT_THAT(str_ret(name), MatchesRegex(R"(\./[a-z0-9]+\.txt)"));
    // A directory that is asked for but missing is a failure; there is no fallback as there is for
    // TMPDIR below.
    EXPECT_EQ(kov_temp_fname(L"missing", nullptr, nullptr, name), 0);
    EXPECT_EQ(kov_temp_fname(nullptr, nullptr, nullptr, little), 0);
    const environment_setting missing("TMPDIR", "missing");
    // An empty suffix is kept as it is; only a null one becomes ".tmp".
    EXPECT_EQ(kov_temp_fname(nullptr, L"p", L"", name), 1);
    EXPECT_THAT(str_ret(name), MatchesRegex("/tmp/p[a-z0-9]+"));
}
