/*
 * Converts, splits, joins and compares paths as plain text, where "/", "\\" and "|" can all
 * separate names and "|" is the neutral form. Some functions change the path in place, so a helper
 * gives them a copy and returns result and path together. Only the parent of a bare name needs the
 * working directory.
 */
#include "files/vzu/vzu_paths.h"

#include "base/diagnostics.h"
#include "files/vzu/vzu_status.h"
#include "support/captured_output.h"
#include "support/temporary_directory.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// Takes the path by value, because the function under test writes into it.
template <class Change> std::string changed(std::string path, Change change) {
    const int result = change(path.data());
    return std::to_string(result) + ":" + path.c_str();
}

} // namespace

TEST(VzuPaths, AllSeparatorsBecomeNeutral) {
    // A space or tab gives 0 and stops the conversion there: in "/a/b c/d" the last slash stays as
    // it is. Separators at the end are dropped, except for the one that makes a root, as in "d:|".
    const std::pair<const char *, const char *> cases[] = {
        {"/usr/tmp/", "1:|usr|tmp"}, {"d:\\a\\b", "1:d:|a|b"},   {"a|b//", "1:a|b"},   {"/", "1:|"},
        {"d:\\", "1:d:|"},           {"/a/b c/d", "0:|a|b c/d"}, {"/a\t/", "0:|a\t/"}, {"", "1:"},
    };
    for (const auto &[path, neutral] : cases)
        EXPECT_EQ(changed(path, vzu_path_to_neut), neutral);
    // Only the neutral separator is translated, so the slash in "|a/b|c" survives. The comma
    // supplies the result that the helper expects.
    const auto to_dos = [](char *path) { return vzu_neut_path_to_os(path, dos_paths), 1; };
    EXPECT_EQ(changed("|a/b|c", to_dos), "1:\\a/b\\c");
}

TEST(VzuPaths, APathIsSplitAtItsLastSeparator) {
    // A root has no last name: it is returned as its own parent with an empty tail and status 29.
    // The parent keeps the separators it had, as "a\\b" shows.
    const struct {
        const char *path, *parent, *tail;
        int status;
    } cases[] = {
        {"|usr", "|", "usr", 1}, {"|a|b", "|a", "b", 1}, {"a\\b/c", "a\\b", "c", 1}, {"d:|x", "d:|", "x", 1},
        {"name", "", "name", 1}, {"|", "|", "", 29},     {"d:|", "d:|", "", 29},
    };
    for (const auto &wanted : cases) {
        char parent[vzu_path_room], tail[vzu_path_room];
        EXPECT_EQ(vzu_split_path(wanted.path, parent, tail), wanted.status) << wanted.path;
        EXPECT_STREQ(parent, wanted.parent);
        EXPECT_STREQ(tail, wanted.tail);
    }
    EXPECT_STREQ(vzu_path_tail("a|b/c"), "c");
    EXPECT_EQ(vzu_path_tail(""), nullptr);

    const temporary_directory directory;
    char parent[vzu_path_room], here[vzu_path_room];
    // Splitting gives an empty parent for a bare name, but this call fills in the working
    // directory. It also accepts null for its last argument.
    EXPECT_EQ(vzu_get_parent_path("name", parent, nullptr), vzu_success);
    vzu_getwd(here);
    EXPECT_STREQ(parent, here);
}

TEST(VzuPaths, PathsAreJoinedUpToTheirLongestLength) {
    char path[vzu_path_room];
    EXPECT_EQ(vzu_cat_path("|a", "b", path), 1);
    EXPECT_STREQ(path, "|a|b");
    EXPECT_EQ(vzu_cat_path("", "b", path), 1);
    EXPECT_STREQ(path, "b");
    EXPECT_EQ(vzu_cat_path("|", "b", path), 1);
    EXPECT_STREQ(path, "|b");
    // 200 + 1 + 54 makes 255 characters, the longest path that fits. One more fails and leaves an
    // empty string, not a shortened path.
    EXPECT_EQ(vzu_cat_path(std::string(200, 'a').c_str(), std::string(54, 'b').c_str(), path), 1);
    EXPECT_EQ(vzu_cat_path(std::string(200, 'a').c_str(), std::string(55, 'b').c_str(), path), 0);
    EXPECT_STREQ(path, "");
}

TEST(VzuPaths, AbsolutePathsBeginAtARoot) {
    EXPECT_EQ(changed("/a/b", vzu_is_abs_path), "1:|a|b");
    EXPECT_EQ(changed("d:\\a", vzu_is_abs_path), "1:d:|a");
    EXPECT_EQ(changed("a/b", vzu_is_abs_path), "0:a|b");
    dbg_set_allow_print(1);
    // A drive without a separator counts as absolute, but is also reported. The message can be
    // caught only while printing is allowed.
    EXPECT_NE(reported_by([] { EXPECT_EQ(changed("d:a", vzu_is_abs_path), "1:d:a"); }).find("not recognized."),
              std::string::npos);
    dbg_set_allow_print(0);
}

TEST(VzuPaths, AParentIsFoundByWholeNames) {
    // "|a|bc" is not below "|a|b", since whole names are compared. A path is below itself with an
    // empty rest, and the rest is empty after a failure too, so only the return value tells these
    // apart. An empty parent holds any non-empty relative path shown here.
    const struct {
        const char *child, *parent;
        int is_below;
        const char *rest;
    } cases[] = {
        {"|a|b|c", "|a|b", 1, "c"}, {"|a|b|c", "|a|bc", 0, ""}, {"|a|bc", "|a|b", 0, ""},   {"/a/b", "|", 1, "a|b"},
        {"a|b", "", 1, "a|b"},      {"|a", "/a/", 1, ""},       {"/a b/c", "/a b", 1, "c"}, {"", "", 0, ""},
    };
    for (const auto &wanted : cases) {
        char rest[vzu_path_room];
        EXPECT_EQ(vzu_is_parent_path(wanted.child, wanted.parent, rest), wanted.is_below) << wanted.child;
        EXPECT_STREQ(rest, wanted.rest);
    }
}
