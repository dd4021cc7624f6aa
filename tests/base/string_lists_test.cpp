#include "base/string_lists.h"

#include "base/pointer_lists.h"
#include "support/captured_output.h"

#include <gmock/gmock.h>

#include <vector>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::vector<std::string> strings_of(char **list) {
    return {xar_elements(list).begin(), xar_elements(list).end()};
}
std::vector<std::wstring> strings_of(wchar_t **list) {
    return {xar_elements(list).begin(), xar_elements(list).end()};
}

} // namespace

TEST(StringLists, InsertsCopiesAnywhere) {
    char **list = nullptr;
    char word[] = "b";
    xtext_insert(&list, -1, word);
    word[0] = 'a';
    xtext_insert(&list, 0, word);
    xtext_insert(&list, -1, list[0]);
    EXPECT_THAT(strings_of(list), ElementsAre("a", "b", "a"));
    EXPECT_EQ(xtext_lin_search(list, "b"), 1);
    EXPECT_EQ(xtext_lin_search(list, "c"), -1);

    char **copy = xtext_copy(list);
    xtext_sort(list);
    EXPECT_THAT(strings_of(list), ElementsAre("a", "a", "b"));
    EXPECT_THAT(strings_of(copy), ElementsAre("a", "b", "a"));
    xar_pblock_free(&list);
    xar_pblock_free(&copy);
}

TEST(StringLists, SortedListsHoldEachStringOnce) {
    wchar_t **list = nullptr;
    const std::vector<const wchar_t *> words = {L"m", L"z", L"a", L"m", L"b"};
    const std::vector<int> inserted = {1, 1, 1, 0, 1};
    for (std::size_t k = 0; k < words.size(); k++)
        EXPECT_EQ(xwtext_sorted_insert(&list, words[k]), inserted[k]);
    EXPECT_THAT(strings_of(list), ElementsAre(L"a", L"b", L"m", L"z"));

    int index = -1;
    EXPECT_EQ(xwtext_bin_search(list, L"m", &index), 1);
    EXPECT_EQ(index, 2);
    EXPECT_EQ(xwtext_bin_search(list, L"c", &index), 0);
    EXPECT_EQ(index, 2);
    xar_pblock_free(&list);
}

TEST(StringLists, SplitsWordsAndJoinsThemAgain) {
    char **words = xtext_from_string("  run\t-x  file \n"), **none = xtext_from_string(" ");
    EXPECT_THAT(strings_of(words), ElementsAre("run", "-x", "file"));
    EXPECT_THAT(strings_of(none), IsEmpty());
    EXPECT_NE(none, nullptr);

    const struct {
        int from, size;
        const char *joined;
        int last, complete;
    } cases[] = {
        {0, 40, "run, -x, file", 2, 1}, {0, 10, "run, -x", 1, 0}, {0, 9, "run", 0, 0},
        {2, 7, "file", 2, 1},           {2, 6, "", 1, 0},         {3, 9, "", 2, 1},
    };
    for (const auto &[from, size, joined, last, complete] : cases) {
        char text[40] = "old";
        int last_joined = -1;
        EXPECT_EQ(xtext_to_string(words, from, ", ", size, text, &last_joined), complete);
        EXPECT_STREQ(text, joined);
        EXPECT_EQ(last_joined, last);
    }
    xar_pblock_free(&words);
    xar_pblock_free(&none);
}

TEST(StringLists, WidensAndPrints) {
    char **words = xtext_from_string("one 100%");
    wchar_t **wide = xwtext_from_string(L"old list");
    xtext_to_xwtext(words, &wide);
    EXPECT_THAT(strings_of(wide), ElementsAre(L"one", L"100%"));
    EXPECT_EQ(printed_by([&] { xtext_print(words); }), "0::one\n1::100%\n");
    EXPECT_EQ(printed_by([&] { xwtext_print(wide); }), "0::one\n1::100%\n");
    EXPECT_EQ(printed_by([] { xtext_print(nullptr); }), "Bad xarray.\n\n");
    xar_pblock_free(&words);
    xar_pblock_free(&wide);
}
