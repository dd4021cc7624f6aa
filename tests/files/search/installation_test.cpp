/*
 * Checks how the installation directory, the home directory and programs are found from
 * environment variables, explicit calls and links on disk. Settings such as the application name
 * and the system directory outlast the call that makes them, so tests that change them do it
 * within expect_in_child. The environment is prepared before the calls that depend on it. Programs
 * and link targets go through result_of, which puts names and failure codes into one string.
 */
#include "files/search/installation.h"

#include "base/text_codec.h"
#include "support/environment_setting.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

namespace {

using finder = int (*)(const char *, narrow_destination);

// The name found, or the status.
std::string result_of(finder find, const char *name) {
    char result[300] = "";
    // Status 0 means that a name was written; other codes come back as digits, so 100 in a table
    // is a failure and not a file.
    const int status = find(name, result);
    return status == 0 ? result : std::to_string(status);
}

} // namespace

TEST(Installation, IsNamedByAVariableOfTheProgram) {
    const environment_setting own("LUMIDEX_DIRECTORY", "/opt/kovr"), usual("KOV_DIRECTORY", "/opt/kov");
    expect_in_child([] {
        // The order matters: before Initialize_Toolkit_File_Man the name is KOV and KOV_DIRECTORY
        // counts. Afterwards the variable is the new name in capitals with _DIRECTORY behind it,
        // and a directory passed to the call beats the variable.
        EXPECT_STREQ(get_application_name(), "KOV");
        EXPECT_STREQ(system_dir(), L"/opt/kov");
        Initialize_Toolkit_File_Man("lumidex", nullptr);
        EXPECT_STREQ(get_application_name_ws(), L"lumidex");
        EXPECT_STREQ(get_system_variable_name(), "LUMIDEX_DIRECTORY");
        EXPECT_STREQ(system_dir(), L"/opt/kovr");
        Initialize_Toolkit_File_Man("lumidex", "/u/test");
        EXPECT_STREQ(system_dir(), L"/u/test");
    });
}

TEST(InstallationDeathTest, WithoutOneTheProgramEnds) {
    const environment_setting own("LUMIDEX_DIRECTORY", nullptr), usual("KOV_DIRECTORY", nullptr);
    const auto ended = testing::ExitedWithCode(4);
    // EXPECT_EXIT runs its statement in a process of its own, so the system_dir check below starts
    // without the name lumidex and has to end the program by itself.
    EXPECT_EXIT(Initialize_Toolkit_File_Man("lumidex", nullptr), ended,
                "^system directory not found, \\(check configuration\\)\n$");
    EXPECT_EXIT(system_dir(), ended, "^system directory not found");
}

TEST(Installation, OnlyItsFilesAndThoseOfTheUserNamePrograms) {
    const temporary_directory here{"mine", "theirs", "kov/text/theirs"};
    constexpr uid_t somebody = 12345;
    // A group of -1 keeps the group as it is; the owner is what this test changes.
    if (chown("theirs", somebody, -1) != 0 || chown("kov/text/theirs", somebody, -1) != 0)
        GTEST_SKIP() << "only the superuser can give files away";
    expect_in_child([] {
        set_system_dir("kov");
        // A file passes when the user owns it or when it lies in the system directory.
        // kov/../theirs begins with kov/ but leads out again, so comparing the beginning of the
        // name would give the wrong answer.
        for (const auto &[name, is_good] :
             {std::pair{"mine", true}, {"theirs", false}, {"kov/text/theirs", true}, {"kov/../theirs", false}}) {
            std::FILE *file = std::fopen(name, "r");
            EXPECT_EQ(may_start_programs(file), is_good) << name;
            std::fclose(file);
        }
    });
}

TEST(Installation, TheHomeDirectoryHasNoDelimiterAtItsEnd) {
    // The root keeps its delimiter, since cutting it would leave the empty text that stands for a
    // missing HOME.
    const struct {
        const char *value;
        const wchar_t *directory;
    } cases[] = {{"/home/u/", L"/home/u"}, {"/home/u", L"/home/u"}, {"/", L"/"}, {nullptr, L""}};
    for (const auto &[value, directory] : cases) {
        const environment_setting home("HOME", value);
        expect_in_child([&] { EXPECT_STREQ(home_dir(), directory); });
    }
}

TEST(Installation, ProgramsAreFoundAlongThePath) {
    const temporary_directory here{"bin/tool", "bin/tool3.11", "late/tool", "late/other", "here", "tool/"};
    const std::string top = here.path.string();
    // The entries are tried in order: none does not exist, bin has a full name, late is relative,
    // and the empty entry behind the last colon stands for the current directory, where here is
    // found. Status 4 means not found, while an empty name or a missing PATH gives 100.
    const environment_setting path("PATH", (top + "/none:" + top + "/bin:late:").c_str());
    EXPECT_EQ(result_of(kov_which, "tool"), top + "/bin/tool");
    EXPECT_EQ(result_of(kov_which, "tool3.11"), top + "/bin/tool3.11");
    EXPECT_EQ(result_of(kov_which, "other"), "late/other");
    EXPECT_EQ(result_of(kov_which, "late/tool"), "late/tool");
    EXPECT_EQ(result_of(kov_which, "here"), "here");
    EXPECT_EQ(result_of(kov_which, "nobody"), "4");
    EXPECT_EQ(result_of(kov_which, ""), "100");
    const environment_setting no_path("PATH", nullptr);
    EXPECT_EQ(result_of(kov_which, "tool"), "100");
}

TEST(Installation, LinksAreFollowedToTheirEnd) {
    const temporary_directory here{"lib/x", "bin/", "plain"};
    // The temporary directory may itself lie behind a link, so the expected names start from its
    // resolved name.
    const std::string top = std::filesystem::canonical(here.path).string();
    std::filesystem::create_symlink("../lib/x", "bin/relative");
    std::filesystem::create_symlink("relative", "bin/chain");
    std::filesystem::create_symlink(here / "plain", "absolute");
    std::filesystem::create_symlink("missing", "dangling");
    // a and b point at each other, so following them has no end and must stop with 100.
    std::filesystem::create_symlink("b", "a");
    std::filesystem::create_symlink("a", "b");
    // A link gives a full name even when its target is missing, while a name that is no link comes
    // back unchanged, present or not. The target ../lib/x counts from bin, where the link lies.
    const struct {
        const char *link;
        std::string target;
    } cases[] = {
        {"bin/relative", top + "/lib/x"},
        {"bin/chain", top + "/lib/x"},
        {"absolute", top + "/plain"},
        {"dangling", top + "/missing"},
        {"plain", "plain"},
        {"nothing", "nothing"},
        {"a", "100"},
        {nullptr, "100"},
    };
    for (const auto &[link, target] : cases)
        EXPECT_EQ(result_of(kov_resolve_symbolic_links, link), target);
    EXPECT_EQ(std::filesystem::current_path(), top);
}

TEST(Installation, AProgramLiesInABelowDirectoryOfItsInstallation) {
    const temporary_directory here{"kovr/bin/lumidex", "links/"};
    const std::string top = std::filesystem::canonical(here.path).string();
    std::filesystem::create_symlink("../kovr/bin/lumidex", "links/docs");
    const environment_setting path("PATH", (top + "/links").c_str());
    // The link is found along PATH and followed first; then bin/lumidex is taken off the target,
    // which leaves kovr/ with its delimiter. Starting from the place of the link would lead to the
    // wrong directory.
    EXPECT_EQ(result_of(find_kov_directory_from_command, "docs"), top + "/kovr/");
    EXPECT_EQ(result_of(find_kov_directory_from_command, "kovr/bin/lumidex"), top + "/kovr/");
    EXPECT_EQ(result_of(find_kov_directory_from_command, "lumidex"), "100");
}
