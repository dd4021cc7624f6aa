// The items of lists and option buttons: their texts, and which of them are selected.
#include "uif/classes/item_texts.h"

#include "uif/class_operations.h"
#include "uif/classes/simple/list_selections.h"
#include "uif/classes/simple/option_selection.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::Optional;

// The cast only suits interfaces that take wchar_t *. A literal must not be written to, so what is
// made here may only go to code that reads it.
static wchar_t *text(const wchar_t *literal) {
    return const_cast<wchar_t *>(literal);
}

static OptionButtonData options_of(std::vector<wchar_t *> names) {
    uif_component component{};
    OptionButtonData options;
    set_options(&component, &options, names, nullptr);
    return options;
}

TEST(Options, AreOneLineEachAndFoundByTheirFirstLetter) {
    uif_component component{};
    OptionButtonData options;
    // A name is cut at its line break and a null one becomes empty. The key comes from the first
    // letter of the label, not of the name: blanks are skipped and the letter is made small, so "
    // Blue" gives b, while an empty label gives L'\0'.
    wchar_t *names[] = {text(L"one\ntwo"), nullptr, text(L"3")}, *labels[] = {text(L"  Blue"), text(L""), text(L"red")};
    set_options(&component, &options, names, labels);
    EXPECT_THAT(options.names, ElementsAre(L"one", L"", L"3"));
    EXPECT_THAT(options.labels, ElementsAre(L"  Blue", L"", L"red"));
    EXPECT_THAT(options.keys, ElementsAre(L'b', L'\0', L'r'));
    EXPECT_EQ(options.selection, 0);
}

TEST(Options, TypedLettersGoRound) {
    OptionButtonData options = options_of({text(L"Apple"), text(L"Banana"), text(L"Avocado")});
    // The search starts step places after the highlighted option and wraps round. From 2 with step
    // 1 it begins at 0 and finds Apple; from 0 it passes Banana and finds Avocado at 2. With step
    // 0 the highlighted option itself may be the answer.
    const struct {
        int highlighted, step;
        wchar_t typed;
        int found;
    } cases[] = {{2, 1, L'a', 0}, {0, 1, L'A', 2},  {0, 0, L'a', 0},
                 {0, 1, L'b', 1}, {0, 1, L'c', -1}, {0, 1, L'\t', -1}};
    for (const auto &each : cases) {
        options.highlighted = each.highlighted;
        EXPECT_EQ(_uifOptionButtonKeyToIndex(each.typed, &options, each.step), each.found) << each.highlighted;
    }
    EXPECT_EQ(_uifOptionButtonKeyToIndex(L'a', nullptr, 0), -1);
}

TEST(Options, WhatNamesNoOptionChangesNothing) {
    OptionButtonData options = options_of({text(L"a"), text(L"b"), text(L"c")});
    EXPECT_TRUE(select_option(&options, {.name = L"b"}));
    EXPECT_EQ(options.selection, 1);
    // A choice carries a position in and the name out: after success right.name points to the text
    // of option 2.
    option_choice wrong{7, nullptr}, right{2, nullptr};
    EXPECT_FALSE(select_option(&options, {.name = L"d"}));
    EXPECT_FALSE(select_option(&options, {.index = 5}));
    EXPECT_FALSE(select_option(&options, {.choice = &wrong}));
    EXPECT_EQ(options.selection, 1);
    EXPECT_TRUE(select_option(&options, {.choice = &right}));
    EXPECT_STREQ(right.name, L"c");
}

static ListData list_of(std::vector<std::wstring> items) {
    ListData list{};
    list.items = list.labels = std::move(items);
    return list;
}

TEST(ListSelections, NamesBecomePositionsOnce) {
    ListData list = list_of({L"a", L"b", L"c"});
    wchar_t *names[] = {text(L"c"), text(L"x"), text(L"a"), nullptr, text(L"c")};
    int positions[5] = {};
    // The answer keeps the order of the names: c gives 2, x is unknown, a gives 0, the null is
    // passed over and the second c is dropped as a duplicate.
    EXPECT_THAT(items_to_select(list, {5, names, positions}, false), Optional(ElementsAre(2, 0)));
    // This array has one entry for each name, duplicates included. Those of x and of the null hold
    // 0 just like that of a, so it can't tell an unknown name from the first item.
    EXPECT_THAT(positions, ElementsAre(2, 0, 0, 0, 2));
    // A count of one with neither names nor positions is an error, whereas a count of zero is a
    // valid wish to select nothing.
    EXPECT_FALSE(items_to_select(list, {1, nullptr, nullptr}, false));
    EXPECT_THAT(items_to_select(list, {0, nullptr, nullptr}, false), Optional(ElementsAre()));
}

TEST(ListSelections, ListsOfOneSelectionTakeTheLast) {
    ListData list = list_of({L"a", L"b", L"c"});
    list.selection_policy = selection_policy::single;
    int positions[] = {0, 2};
    EXPECT_THAT(items_to_select(list, {2, nullptr, positions}, false), Optional(ElementsAre(2)));
}

TEST(ListSelections, TypedLettersGoRound) {
    const ListData list = list_of({L"apple", L"banana", L"avocado"});
    EXPECT_EQ(_uifListKeyToIndex(&list, 0, L'A'), 2);
    EXPECT_EQ(_uifListKeyToIndex(&list, 2, L'a'), 0);
    // The search begins after the given position and comes back to it last, so the only item with
    // b is found again from its own place.
    EXPECT_EQ(_uifListKeyToIndex(&list, 1, L'b'), 1);
    EXPECT_EQ(_uifListKeyToIndex(&list, -1, L'x'), -1);
}
