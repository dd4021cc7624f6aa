/*
 * Builds VOLUMES directories and checks the names and titles of products and the choice of the
 * current one. Each documentation object makes kov_v current, whether or not there is such a
 * product.
 */
#include "browser/documents/products.h"

#include "../documentation.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(Products, HaveANameInLowerCaseAndATitle) {
    const documentation docs{{"VOLUMES/KOV_V/PRODUCT.TXT", "# comment\nKovrian Modeller\nmore\n"},
                             {"VOLUMES/plain_v/a.vol", ""},
                             {"VOLUMES/read_v2.txt", "no product"}};
    std::vector<std::string> names;
    std::vector<std::wstring> titles;
    for (const product_entry &product : get_product_list()) {
        names.push_back(product.name);
        titles.push_back(product.title);
    }
    // The title is the first line that is no comment; without PRODUCT.TXT the name serves, and the
    // plain file read_v2.txt is left out.
    EXPECT_THAT(names, ElementsAre("kov_v", "plain_v"));
    EXPECT_THAT(titles, ElementsAre(L"Kovrian Modeller", L"plain_v"));
    EXPECT_EQ(lmx_find_product("KOV_v"), "kov_v");
    EXPECT_EQ(get_product_from_title(L"Kovrian Modeller"), "kov_v");
    EXPECT_EQ(get_product_from_title(L"kovrian modeller"), "");
    EXPECT_EQ(get_current_product_title(), L"Kovrian Modeller");
}

TEST(Products, TheDefaultIsTheFirstUnlessTheCurrentOneIsThere) {
    {
        const documentation docs{{"VOLUMES/abc_v/a.vol", ""}, {"VOLUMES/kov_v/a.vol", ""}};
        init_default_product();
        // abc_v comes first, but the current kov_v is in the list and stays.
        EXPECT_EQ(get_current_product(), "kov_v");
    }
    const documentation docs{{"VOLUMES/abc_v/a.vol", ""}, {"VOLUMES/def_v/a.vol", ""}};
    init_default_product();
    EXPECT_EQ(get_current_product(), "abc_v");
    // Without a documentation root no product is left, not even the current one.
    const environment_setting none("KOV_DOCS", nullptr);
    init_default_product();
    EXPECT_EQ(get_current_product(), "");
}
