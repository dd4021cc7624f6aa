/*
 * Checks two steps of finding documents: splitting KOV_DOCS into root directories, and looking a
 * name up in the current directory and then in the product's tree. The variable and the files are
 * set by local objects, which have to stay alive until the last expectation of a test.
 */
#include "browser/documents/search_directories.h"

#include "../documentation.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

TEST(DocumentationRoots, AreSeparatedByBlanksAndPunctuation) {
    const environment_setting roots("KOV_DOCS", "/a;/b, /c:/d");
    EXPECT_THAT(get_documentation_roots(), ElementsAre("/a", "/b", "/c", "/d"));
}

TEST(DocumentationRoots, ADirectoryMayHaveBlanksInItsName) {
    const temporary_directory dir{"My Projects/docs/"};
    const std::string path = dir / "My Projects/docs";
    const environment_setting roots("KOV_DOCS", path.c_str());
    EXPECT_THAT(get_documentation_roots(), ElementsAre(path));
}

TEST(DocumentationRoots, MayBeOfAnyNumberAndLength) {
    std::string text;
    // Each entry ends in a colon, so the text does too; a size of 100 shows that the last
    // separator adds no empty root.
    for (int i = 0; i < 100; i++)
        text += "/documentation/of/department/" + std::to_string(i) + ":";
    const environment_setting roots("KOV_DOCS", text.c_str());
    EXPECT_EQ(get_documentation_roots().size(), 100u);
    EXPECT_EQ(get_documentation_roots().back(), "/documentation/of/department/99");
}

TEST(DocumentationRoots, NoneWithoutTheVariable) {
    const environment_setting roots("KOV_DOCS", nullptr);
    EXPECT_THAT(get_documentation_roots(), IsEmpty());
}

TEST(SearchDirectories, TheCurrentDirectoryComesBeforeTheProducts) {
    // b.txt is in both places and the current directory wins; A.TXT also shows that case is
    // ignored.
    const documentation docs{{"VOLUMES/kov_v/usascii/a.txt", ""}, {"VOLUMES/kov_v/usascii/b.txt", ""}, {"b.txt", ""}};
    EXPECT_THAT(doc_find_path("A.TXT"), testing::EndsWith("VOLUMES/kov_v/usascii/a.txt"));
    EXPECT_EQ(doc_find_path("b.txt"), "./b.txt");
    EXPECT_FALSE(doc_fexists("c.txt"));
}

TEST(SearchDirectories, AFullPathMayStandForOneWithAVersion) {
    const temporary_directory dir{"a.vol;1"};
    EXPECT_EQ(doc_find_path(dir / "a.vol.1"), dir / "a.vol;1");
    EXPECT_EQ(doc_find_path(dir / "a.vol.2"), "");
}
