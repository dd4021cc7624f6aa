/*
 * Checks how file path records are built from a base directory, a relative directory and a name,
 * and how they are turned back into text. Two helpers carry much of the work: file_path fills a
 * record through kov_make_default_filepath and generate_file_path, and spec_of writes it out with
 * generate_file_spec. Cases that look at versions or directories depend on the files that
 * temporary_directory lays out first.
 */
#include "files/search/file_paths.h"

#include "base/pointer_lists.h"
#include "support/temporary_directory.h"

namespace {

kov_file_path file_path(const wchar_t *base, const wchar_t *relative, const wchar_t *name, int version = -1) {
    kov_file_path path;
    kov_make_default_filepath(&path, name);
    generate_file_path(base, relative, &path);
    // Stored last, so that neither call above can replace the version a case asks for.
    path.version = version;
    return path;
}

// A status of 0 becomes (none). A directory given here takes the place of the base alone: /other
// with the relative part sub gives /other/sub/a.txt.
std::wstring spec_of(const kov_file_path &path, int versioned = 0, const wchar_t *directory = nullptr) {
    wchar_t result[256] = L"";
    return generate_file_spec(&path, directory, versioned, result) ? result : L"(none)";
}

} // namespace

TEST(FilePaths, AreWrittenAsFullNames) {
    const temporary_directory here{"sub/a.txt.2", "sub/a.txt.5"};
    const std::wstring top = here.path.wstring();
    const kov_file_path file = file_path((top + L"/").c_str(), L"sub/", L"A.TXT");
    EXPECT_EQ(spec_of(file), top + L"/sub/a.txt");
    EXPECT_EQ(spec_of(file, 1), top + L"/sub/a.txt.5");
    EXPECT_EQ(spec_of(file_path(top.c_str(), L"sub", L"a.txt", 2), 1), top + L"/sub/a.txt.2");
    EXPECT_EQ(spec_of(file_path(top.c_str(), L"", L"sub"), 1), top + L"/sub"); // directories have no versions
    EXPECT_EQ(spec_of(file, 0, L"/other"), L"/other/sub/a.txt");
    EXPECT_EQ(spec_of(file_path(L"host:/u/", L"x", L"b.c")), L"host:/u/x/b.c");
    EXPECT_EQ(spec_of(file_path(L"", L"", L"b.c")), L"b.c");
    EXPECT_EQ(spec_of(file_path(L"", L"", L"")), L"(none)");
}

TEST(FilePaths, TellWhetherTheyAreADirectory) {
    const temporary_directory here{"sub/x/"};
    const std::wstring top = here.path.wstring();
    // Both ./sub and .. exist under top and still give 0, so existence alone is not enough for a
    // 1.
    const struct {
        std::wstring base, relative;
        int result;
    } cases[] = {
        {top, L"sub", 1},
        {top + L"/", L"/sub/x/", 1},
        {top, L"", 1},
        {L"", L"", 0},
        {top, L"y", 0},
        {top, L"../x", 0},
        {top, L"./sub", 0},
        {top, L"..", 0},
        {L"..", L"x", 0},
        {top, L"..y", 0},
        {top + L"/" + std::wstring(250, L'd'), L"", 0},
    };
    for (const auto &[base, relative, result] : cases) {
        kov_file_path path;
        kov_make_default_filepath(&path, L"");
        EXPECT_EQ(generate_file_path(base.c_str(), relative.c_str(), &path), result) << base << relative;
    }
}

TEST(FilePaths, GiveTheirParts) {
    const kov_file_path path = file_path(L"/u/", L"x/y", L"Part1.prt");
    wchar_t result[256];
    EXPECT_STREQ(kov_get_filepath_name(&path), L"part1");
    EXPECT_EQ(kov_get_filepath_version(&path), -1);
    EXPECT_EQ(kov_get_filepath_directory(&path, result, true), 1);
    EXPECT_STREQ(result, L"/u/x/y/");
    EXPECT_EQ(kov_get_filepath_directory(&path, result, false), 1);
    EXPECT_STREQ(result, L"/u/");
    EXPECT_EQ(kov_make_filepath_identifier(&path, result), 1);
    EXPECT_STREQ(result, L"/x/y/part1");
    // Without a record the version is -2, which stays apart from the -1 of a record that names no
    // version.
    EXPECT_EQ(kov_get_filepath_version(nullptr), -2);
    EXPECT_STREQ(kov_get_filepath_name(nullptr), L"");
}

TEST(FilePaths, ComponentsAndBack) {
    kov_file_path path;
    kov_make_default_filepath(&path, L"");
    const wchar_t *const given[] = {L"my docs", L"b", L"a.txt"};
    EXPECT_EQ(components_to_kov_file_path(&path, given, 3), 1);
    EXPECT_STREQ(path.relative_directory, L"/my docs/b");
    wchar_t **components = nullptr;
    // The second round passes in the block that the first one left, so the call must cope with
    // components that are already filled. The block is freed once, after the loop.
    for (int times = 0; times < 2; times++) {
        ASSERT_EQ(kov_file_path_to_components(&components, &path), 3);
        for (int k = 0; k < 3; k++)
            EXPECT_STREQ(components[k], given[k]);
    }
    xar_pblock_free(&components);
    const std::wstring long_name(130, L'n');
    const wchar_t *const too_long[] = {long_name.c_str()};
    // A name of 130 characters is refused as a whole: the record keeps a.txt from the call before.
    EXPECT_EQ(components_to_kov_file_path(&path, too_long, 1), 0);
    EXPECT_STREQ(path.name, L"a.txt");
}
