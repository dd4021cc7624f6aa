/*
 * Gives the same file names to four calls that split off a version and compares what each makes of
 * them. Three yield a number and the remaining name, the fourth only the name. Each row holds all
 * the answers for one name, so a change to one call's rule shows up beside the others.
 */
#include "files/os/versioned_names.h"

#include "base/text_codec.h"

#include <gmock/gmock.h>

#include <string>

// What each call takes for a version, side by side. They differ on purpose.
TEST(VersionedNames, EachCallHasItsOwnRuleForVersions) {
    struct answer {
        int version;
        std::string rest;
        bool operator==(const answer &) const = default;
    };
    // For example, only get_version_num takes ;3, and only it leaves .0 in the name. The ASCII
    // call refuses -2 and 2d, and drops a slash at the end. strip_version_from_fname cuts even
    // .old, but only behind another dot in the last part: a.7 stays whole.
    const struct {
        const char *name;
        answer number, asked, ascii;
        const char *stripped;
    } cases[] = {
        // name, get_version_num, get_asked_version, get_version_from_ascii_fname, strip_version_from_fname
        {"d.1/a.txt.3", {3, "d.1/a.txt"}, {3, "d.1/a.txt"}, {3, "d.1/a.txt"}, "d.1/a.txt"},
        {"a.txt;3", {3, "a.txt"}, {0, "a.txt;3"}, {0, "a.txt;3"}, "a.txt;3"},
        {"a.txt.-2", {-2, "a.txt"}, {-2, "a.txt"}, {0, "a.txt.-2"}, "a.txt"},
        {"a.txt.0", {0, "a.txt.0"}, {0, "a.txt"}, {0, "a.txt"}, "a.txt"},
        {"a.txt.old", {0, "a.txt.old"}, {0, "a.txt.old"}, {0, "a.txt.old"}, "a.txt"},
        {"a.2d", {2, "a"}, {2, "a"}, {0, "a.2d"}, "a.2d"},
        {"a.7", {7, "a"}, {7, "a"}, {7, "a"}, "a.7"},
        {".7", {0, ".7"}, {0, ".7"}, {0, ".7"}, ".7"},
        {"d.7/a", {0, "d.7/a"}, {0, "d.7/a"}, {0, "d.7/a"}, "d.7/a"},
        {"a.7/", {0, "a.7/"}, {0, "a.7/"}, {0, "a.7"}, "a.7/"},
    };
    for (const auto &row : cases) {
        // Names the row in every failure message below.
        SCOPED_TRACE(row.name);
        const wchar_t *const name = wstr_ret(row.name);
        wchar_t rest[20];
        char narrow_rest[20];
        int version;
        get_version_num(name, &version, rest);
        EXPECT_EQ((answer{version, str_ret(rest)}), row.number);
        version = get_asked_version(name, rest);
        EXPECT_EQ((answer{version, str_ret(rest)}), row.asked);
        version = get_version_from_ascii_fname(row.name, narrow_rest);
        EXPECT_EQ((answer{version, narrow_rest}), row.ascii);
        strip_version_from_fname(name, rest);
        EXPECT_STREQ(str_ret(rest), row.stripped);
    }
}
