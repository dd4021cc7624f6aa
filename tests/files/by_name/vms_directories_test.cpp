/*
 * Runs conversions between directory notations and compares each outcome as one string, made of
 * the returned number and the text left in the result array. The table mixes plain, bracketed and
 * Unix directories.
 */
#include "files/by_name/vms_directories.h"

#include <gmock/gmock.h>

#include <string>

TEST(VmsDirectories, AreSplitAndJoinedInBrackets) {
    const auto text = [](auto convert, auto... directories) {
        // The initial text shows whether a call wrote anything: some failures leave it alone,
        // others empty the array.
        char result[40] = "left as it was";
        return std::to_string(convert(directories..., result)) + " " + result;
    };
    // These two take the result first, so they are wrapped to fit the argument order that the
    // helper uses.
    const auto normalised = [](const char *directory, char(&result)[40]) { return normalise_dir(result, directory); };
    const auto converted = [](const char *directory, char(&result)[40]) {
        return convert_unix_dir_to_vms(result, directory);
    };
    // For normalise_dir the number is the length of the result, as in 5 for a.b.c, or -1 for null.
    // In the relative paths, [a.bc] isn't below [a.b] although the text begins alike.
    const struct {
        std::string is, wanted;
    } cases[] = {
        {text(normalised, "dk:[A.b]"), "3 a.b"},
        {text(normalised, "[a.b]c.dir"), "5 a.b.c"},
        {text(normalised, "[.a]x.txt"), "1 a"},
        {text(normalised, " a.b.DIR"), "3 a.b"},
        {text(normalised, nullptr), "-1 left as it was"},
        {text(vax_head_from_dir, "[a.b.c]"), "1 [a]b.DIR"},
        {text(vax_head_from_dir, "dk:[.a.b.c.d]"), "1 dk:[.a.b]c.DIR"},
        {text(vax_head_from_dir, "[a.b]"), "1 "},
        {text(vax_head_from_dir, "a.b.c"), "0 "},
        {text(vax_join_dirs, "dk:[a]", "[.b.c]"), "1 dk:[a.b.c]"},
        {text(vax_join_dirs, "[.a]", ""), "1 [.a]"},
        {text(vax_give_relative_path, "[a.b]", "[a.b.c.d]"), "1 [.c.d]"},
        {text(vax_give_relative_path, "[a.b]", "[a.b]"), "1 "},
        {text(vax_give_relative_path, "[a.b]", "[a.bc]"), "0 left as it was"},
        {text(vax_cat_path, "dk:[.a]", "x.txt"), "1 dk:[.a]x.txt"},
        {text(vax_cat_path, "dk:", "x.txt"), "1 dk:x.txt"},
        {text(converted, "/usr/users/x"), "1 [usr.users.x]"},
        {text(converted, "a/b/"), "1 [.a.b]"},
        {text(converted, ""), "1 "},
        {text(converted, "/a/much/longer/path/than/the/array/holds"), "0 "},
    };
    for (const auto &row : cases)
        EXPECT_EQ(row.is, row.wanted);
}
