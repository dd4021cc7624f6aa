/*
 * Checks the searches that walk a comma-separated list of directory components and give back the
 * path, or the opened file, of the first match. The tests lay out a small tree with
 * temporary_directory and then bind the components, which has to happen before a search can use
 * them. The helper found turns the answer of a path search into a string, and opened reads a line
 * from the file that a search opens, so both kinds are compared as text.
 */
#include "files/search/file_search.h"

#include "base/diagnostics.h"
#include "base/text_conversions.h"
#include "files/search/search_components.h"
#include "files/vzo/file_io.h"
#include "support/captured_output.h"
#include "support/file_records.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

namespace {

using search_function = int (*)(const wchar_t *, const wchar_t *, const char *, wide_destination);

// Two directories to search, one after the other.
constexpr const char *both = "FIRST_DIR,NO_SUCH_DIR,,SECOND_DIR";

void set_directories() {
    // One value ends without a delimiter and the other with one; found paths such as one/a.txt.2
    // and two/b.txt have exactly one in both cases.
    kov_search_component_set(L"FIRST_DIR", L"one");
    kov_search_component_set(L"SECOND_DIR", L"two/");
}

std::wstring found(search_function search, const wchar_t *name, const wchar_t *extension, const char *list = both) {
    wide_path path = L"";
    return search(name, extension, list, path) ? path : L"(none)";
}

// What the file says that a search opens; empty without one.
std::string opened(const char *name, int version, const wchar_t *list = L"FIRST_DIR,SECOND_DIR",
                   decltype(vzo_search_fopen) *search = vzo_search_fopen) {
    KovFile file = file_record(name);
    char line[80] = "";
    // Here 0 means success, unlike the path searches, where 0 means that nothing was found.
    if (search(&file, list, "r", version) != 0) return line;
    vzo_fgets(&file, sizeof line, nullptr, line);
    vzo_close(&file);
    return line;
}

// Holds a run mode for one scope. The initializer of usual runs before the body of the
// constructor, so it saves the mode in force before set_run_mode changes it. The destructor puts
// that mode back, also when the test returns early.
class run_mode {
public:
    explicit run_mode(int mode) { set_run_mode(mode); }
    ~run_mode() { set_run_mode(usual); }

private:
    const int usual = get_run_mode();
};

} // namespace

TEST(FileSearch, TheFirstDirectoryWinsWithItsHighestVersion) {
    const temporary_directory here{"one/a.txt.1", "one/a.txt.2", "two/a.txt.5", "two/b.txt", "two/c.txt.1", "d.txt"};
    set_directories();
    // The directory comes before the version: a.txt gives one/a.txt.2 although two holds version
    // 5, while a.txt.5 moves on to two because one has no such version. The number -1 picks the
    // lowest version, and b.txt.1 finds the unnumbered b.txt. A name with its own directory does
    // not need the list; with a version as well it comes back even without a file, as two/x.txt.9
    // does. An extension needs its dot, so a with txt finds nothing.
    const struct {
        const wchar_t *name, *extension, *path;
    } cases[] = {
        {L"a.txt", nullptr, L"one/a.txt.2"},
        {L"a", L".txt", L"one/a.txt.2"},
        {L"a.txt.5", L"", L"two/a.txt.5"},
        {L"a.txt.-1", L".txt", L"one/a.txt.1"},
        {L"b.txt", L".TXT", L"two/b.txt"},
        {L"b.txt.1", nullptr, L"two/b.txt"},
        {L"c.txt", nullptr, L"two/c.txt.1"},
        {L"a.txt", L".log", L"one/a.txt.2"},
        {L"a", nullptr, L"(none)"},
        {L"d.txt", nullptr, L"(none)"},
        {L"two/a", L".txt", L"two/a.txt.5"},
        {L"two/b.txt", nullptr, L"two/b.txt"},
        {L"two/x.txt.9", nullptr, L"two/x.txt.9"},
        {L"two/x.txt", nullptr, L"(none)"},
        {L"a", L"txt", L"(none)"},
        {L"", L".txt", L"(none)"},
    };
    for (const auto &[name, extension, path] : cases)
        EXPECT_EQ(found(kov_perform_search, name, extension), path) << to_narrow(name);
    EXPECT_EQ(found(kov_perform_search, L"a.txt", nullptr, "NO_SUCH_DIR"), L"(none)");
    EXPECT_EQ(found(kov_perform_search, L"a.txt", nullptr, ""), L"(none)");
}

// Others may have left them under a usual name.
TEST(FileSearch, WhatIsNoFileIsPassedOver) {
    const temporary_directory here{"one/", "two/pipe.txt", "two/endless.txt", "two/directory.txt"};
    set_directories();
    // An ordinary open of a pipe for reading waits for a writer, and none comes here, so a search
    // that did this would hang the test.
    ASSERT_EQ(mkfifo("one/pipe.txt", 0600), 0);
    // The name looks like that of a text file, but reading /dev/zero never reaches an end.
    std::filesystem::create_symlink("/dev/zero", "one/endless.txt");
    std::filesystem::create_directory("one/directory.txt");
    for (const std::string name : {"pipe.txt", "endless.txt", "directory.txt"}) {
        const std::wstring wide_name = to_wide(name.c_str()), path = L"two/" + wide_name;
        EXPECT_EQ(found(kov_perform_search, wide_name.c_str(), nullptr), path);
        EXPECT_EQ(found(kov_perform_search_no_ver, wide_name.c_str(), nullptr), path);
        EXPECT_EQ(opened(name.c_str(), -1), "two/" + name);
    }
}

TEST(FileSearch, OnlySettingsAndMessagesAreNeverLarge) {
    const temporary_directory here{"one/", "two/large.txt"};
    set_directories();
    write_file("one/large.txt", "a model\n");
    // 17 << 20 is 17 * 1,048,576 = 17,825,792 bytes. The file grows by zero bytes behind its first
    // line, so vzo_search_fopen still reads that line, while search_fopen_own_text passes the file
    // over and opens the one in two.
    std::filesystem::resize_file("one/large.txt", 17 << 20);
    const wchar_t *both_directories = L"FIRST_DIR,SECOND_DIR";
    EXPECT_EQ(opened("large.txt", -1, both_directories), "a model\n");
    EXPECT_EQ(opened("large.txt", -1, both_directories, search_fopen_own_text), "two/large.txt");
}

TEST(FileSearch, TheFirstFileOfUseEndsTheSearch) {
    const temporary_directory here{"one/a.txt", "two/a.txt", "three/a.txt"};
    set_directories();
    kov_search_component_set(L"THIRD_DIR", L"three");
    for (const auto search : {search_usable_file, search_usable_file_no_ver}) {
        // Made anew for each search function, because the predicate counts by the size of this
        // list. It refuses the first path and takes the second, so three/a.txt must not be asked
        // about. The last search adds a third entry; the size is then 3, and its one candidate is
        // refused.
        std::vector<std::wstring> tried;
        const auto is_usable = [&](const wchar_t *path) {
            tried.push_back(path);
            return tried.size() == 2;
        };
        wide_path path = L"";
        EXPECT_EQ(search(L"a", L".txt", "FIRST_DIR,SECOND_DIR,THIRD_DIR", path, is_usable), 1);
        EXPECT_STREQ(path, L"two/a.txt");
        EXPECT_THAT(tried, testing::ElementsAre(L"one/a.txt", L"two/a.txt"));
        EXPECT_EQ(search(L"a", L".txt", "FIRST_DIR", path, is_usable), 0);
    }
}

// A version is a number that runs to the end of the name, and an extension may stand behind several dots.
TEST(FileSearch, NamesWithNumbersAndDotsAreFound) {
    const temporary_directory here{"one/x.3dm",        "one/sess.1a",  "one/run.2024-05-01", "one/notes.2024",
                                   "one/my.trail.txt", "one/my.log.2", "one/log.2023.1",     "one/log.2023.2"};
    set_directories();
    // In x.3dm, sess.1a and run.2024-05-01 the digits do not fill the last part, so nothing may be
    // cut off as a version. log.2023 could be read as version 2023 of log, but there is no such
    // file, and the highest version of the whole name is found: log.2023.2.
    const struct {
        const wchar_t *name, *extension, *path;
    } cases[] = {
        {L"x.3dm", nullptr, L"one/x.3dm"},
        {L"sess.1a", nullptr, L"one/sess.1a"},
        {L"run.2024-05-01", nullptr, L"one/run.2024-05-01"},
        {L"notes.2024", nullptr, L"one/notes.2024"},
        {L"log.2023", nullptr, L"one/log.2023.2"},
        {L"my.trail.txt", L".txt", L"one/my.trail.txt"},
        {L"my.trail.txt.1", L".txt", L"one/my.trail.txt"},
        {L"one/my.trail.txt", L".txt", L"one/my.trail.txt"},
        {L"my.log", L".log", L"one/my.log.2"},
    };
    for (const auto &[name, extension, path] : cases)
        EXPECT_EQ(found(kov_perform_search, name, extension), path) << to_narrow(name);
}

TEST(FileSearch, WithoutVersionsTheNameCountsAsItStands) {
    const temporary_directory here{"one/a.txt.1", "two/a.txt", "b.txt"};
    set_directories();
    // The numbered file in one does not count for a.txt, so the search goes on to two.
    EXPECT_EQ(found(kov_perform_search_no_ver, L"a", L".txt"), L"two/a.txt");
    EXPECT_EQ(found(kov_perform_search_no_ver, L"a.txt.1", nullptr), L"one/a.txt.1");
    // A name with a directory is returned with its extension even though nowhere does not exist.
    EXPECT_EQ(found(kov_perform_search_no_ver, L"nowhere/a", L".txt"), L"nowhere/a.txt");
    EXPECT_EQ(found(kov_perform_search_no_ver, L"b.txt", nullptr), L"b.txt"); // an unknown component is no directory
    EXPECT_EQ(found(kov_perform_search_no_ver, L"c.txt", nullptr), L"(none)");
}

TEST(FileSearch, OutsideNormalUseWrongRequestsAreReported) {
    const temporary_directory here{"one/a.prt"};
    set_directories();
    // In the tests above a.txt with .log is still found; with mode 1 a request of that kind gives
    // a message and no path. The object must live until the end of the test, as its destructor
    // ends the mode.
    const run_mode debugging(1);
    EXPECT_EQ(printed_by([] { EXPECT_EQ(found(kov_perform_search, L"a.prt", L".asm"), L"(none)"); }),
              "KOV_PERFORM_SEARCH: extension mismatch.\n");
    EXPECT_EQ(printed_by([] { found(kov_perform_search, L"", nullptr); }),
              "KOV_PERFORM_SEARCH: invalid input arguments\n");
    EXPECT_THAT(printed_by([] { EXPECT_EQ(found(kov_perform_search_no_ver, L"a.prt", L".asm"), L"(none)"); }),
                testing::StartsWith("KOV_PERFORM_SEARCH_NO_VER:  extension mismatch.\n"));
}

TEST(FileSearch, OpensTheFirstFileOfAList) {
    const temporary_directory here{"one/a.txt.1", "one/a.txt.2", "two/a.txt.5", "two/b.txt", "c.txt"};
    set_directories();
    // Version 0 takes the highest version in the first directory that has the name, 5 goes on to
    // the directory that holds it, and -1 leaves the number in the name to decide.
    EXPECT_EQ(opened("a.txt", 0), "one/a.txt.2");
    EXPECT_EQ(opened("a.txt", 5), "two/a.txt.5");
    EXPECT_EQ(opened("a.txt.1", -1), "one/a.txt.1");
    EXPECT_EQ(opened("b.txt", -1), "two/b.txt");
    EXPECT_EQ(opened("c.txt", 0), "");
    EXPECT_EQ(opened("two/a.txt", 0, L""), "two/a.txt.5");
    EXPECT_EQ(opened("a.txt", 0, L"NO_SUCH_DIR"), "");
}

TEST(FileSearch, WritesOnlyToFilesThatExist) {
    const temporary_directory here{"one/", "two/a.txt.1", "two/a.txt.4"};
    set_directories();
    KovFile file = file_record("a.txt"), missing = file_record("b.txt");
    // Mode w opens the highest existing version instead of making a.txt.5, and the record then
    // holds the full name found.
    ASSERT_EQ(vzo_search_fopen(&file, L"FIRST_DIR,SECOND_DIR", "w", 0), 0);
    vzo_fputs(&file, "new");
    vzo_close(&file);
    EXPECT_EQ(full_name_of(file), "two/a.txt.4");
    EXPECT_EQ(read_file("two/a.txt.4"), "new");
    EXPECT_EQ(vzo_search_fopen(&missing, L"FIRST_DIR,SECOND_DIR", "w", 0), 1);
    EXPECT_EQ(full_name_of(missing), "b.txt");
}

TEST(FileSearch, ListsTheDirectoriesOfComponents) {
    const temporary_directory here{"one/", "two/"};
    const std::wstring top = to_wide(here.path.c_str()) + L"/";
    // The empty string ends the list.
    const narrow_path given[] = {"one", "two", ""};
    kov_search_init_srch_array(L"BOTH_DIRS", given);
    kov_search_component_set(L"FIRST_DIR", L"one");
    kov_search_cmplx_component_set(L"HERE_DIR", L"", search_current_directory, nullptr);
    const wchar_t *const *directories;
    // The count is 1 + 2 + 0 + 1 = 4, as the unknown component adds nothing. A plain component
    // keeps its text as set, while the directories from the array and from the function are full
    // names with a delimiter at the end. A null pointer closes the list; with no directories the
    // list itself is null, so look at the count before indexing.
    ASSERT_EQ(kov_search_list_dirs("FIRST_DIR,BOTH_DIRS,NO_SUCH_DIR,HERE_DIR", &directories), 4);
    EXPECT_STREQ(directories[0], L"one");
    EXPECT_EQ(directories[1], top + L"one/");
    EXPECT_EQ(directories[3], top);
    EXPECT_EQ(directories[4], nullptr);
    EXPECT_EQ(kov_search_list_dirs("NO_SUCH_DIR", &directories), 0);
    EXPECT_EQ(directories, nullptr);
}
