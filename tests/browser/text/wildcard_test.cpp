#include "browser/text/wildcard.h"

#include <gtest/gtest.h>

TEST(Wildcard, MatchesNames) {
    const struct {
        const char *pattern, *name;
        bool fits;
    } cases[] = {
        {"", "anything", true},
        {"*", "", true},
        {"*.vol", "guide.vol", true},
        {"*.vol", "GUIDE.VOL", true},
        {"*.vol", "guide.volume", false},
        {"*.vol", "a.vo.vol", true},
        {"**.vol", "a.vol", true},
        {"aB", "ab", true},
        {"*B", "ab", false}, // behind a star, case counts
        {"*.{bmk,vol}", "guide.bmk", true},
        {"*.{bmk,vol}", "guide.vol", true},
        {"*.{bmk,vol}", "guide.ref", false},
        {"{a,b{c,d}}x", "bdx", true},
        {"{a", "{a", true}, // no group
        {"x[0-9]", "x7", true},
        {"x[0-9]", "xa", false},
        {"x[0-9]", "x77", false},
        {"*[0-9]", "x77", true},
        {"[a-c]", "B", false},
        {"[xyz]1", "y1", true},
        {"[]-a]", "_", true},
        {"x[", "X[", true}, // no class
        {"ab", "abc", false},
        {"abc", "ab", false},
    };
    for (const auto &test : cases)
        EXPECT_EQ(wildcard_match(test.name, test.pattern), test.fits) << test.pattern << " and " << test.name;
}
