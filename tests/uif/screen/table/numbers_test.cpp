/*
 * Checks the arithmetic of tables without opening a window: where items lie along an axis, which
 * part of a long table a window covers, and which cells are selected. The axis tests measure a
 * table_axis from plain sizes through axis_of and ask it for positions. The selection tests fill a
 * table_selection cell by cell and compare it as text, so the order of its cells counts as much as
 * their presence. A range_selection works on such a selection from outside, which is why each
 * extend gets a pointer to it.
 */
#include "uif/xp/table/axis.h"
#include "uif/xp/table/selection.h"

#include <gmock/gmock.h>

#include <algorithm>

namespace {

constexpr int line = 20;

// A border stands before each item and one more after the last. Sizes 10, 20 and 30 with a border
// of 1 thus begin at 0, 11, 32 and end at 63, and the total is 64.
table_axis axis_of(std::vector<int> sizes, int border = 0) {
    table_axis axis;
    axis.measure(0, static_cast<int>(sizes.size()), border, [&](int item) { return sizes[item]; });
    return axis;
}

} // namespace

TEST(TableAxis, FindsTheItemAtAPosition) {
    const table_axis axis = axis_of({10, 20, 30}, 1); // edges 0, 11, 32, 63
    // Positions outside the axis give the nearest item: -5 the first, 1000 the last. A border
    // belongs to the item that follows it, as 11 already gives item 1. Without items the answer is
    // -1.
    const struct {
        int position, item;
    } cases[] = {{-5, 0}, {0, 0}, {10, 0}, {11, 1}, {31, 1}, {32, 2}, {63, 2}, {1000, 2}};
    for (const auto &[position, item] : cases)
        EXPECT_EQ(axis.at(position), item) << position;
    EXPECT_EQ(axis.total(), 64); // with the last border
    EXPECT_EQ(axis_of({}).at(0), -1);
}

TEST(TableAxis, MeasuresOnlyWhatHasChanged) {
    table_axis axis = axis_of({10, 10, 10});
    int measured = 0;
    // The axis grows from three items to four, and measuring starts at item 2. Items 0 and 1 keep
    // their 10 each, so the total is 10 + 10 + 15 + 15 = 50 after two calls.
    axis.measure(2, 4, 0, [&](int) {
        measured++;
        return 15;
    });
    EXPECT_EQ(measured, 2);
    EXPECT_EQ(axis.total(), 50);
}

TEST(TableAxis, StepsOverItsItems) {
    const table_axis rows = axis_of({20, 60, 20, 20}); // the second one has three lines
    // The items begin at 0, 20, 80 and 100 and end at 120. With a line of 20 the high item is
    // crossed in three steps; with 0 a step goes to the next edge, from 20 to 80 or from 30 back
    // to 20.
    const struct {
        const char *step;
        int from, line, to;
    } cases[] = {
        {"forward", 0, line, 20}, {"forward", 20, line, 40}, {"forward", 40, line, 60}, {"forward", 60, line, 80},
        {"forward", 20, 0, 80},   {"forward", 110, 0, 120},  {"back", 80, line, 60},    {"back", 60, line, 40},
        {"back", 20, line, 0},    {"back", 80, 0, 20},       {"back", 30, 0, 20},       {"back", 0, line, 0},
    };
    for (const auto &[step, from, line, to] : cases)
        EXPECT_EQ(*step == 'f' ? rows.step_forward(from, line) : rows.step_back(from, line), to)
            << step << " from " << from << " by " << line;
}

TEST(TableAxis, TurnsPagesThatOverlap) {
    const table_axis rows = axis_of(std::vector<int>(50, 20));
    // A view of 100 shows five rows of 20, and a page moves it by 60, so two rows stay in sight.
    EXPECT_EQ(rows.page_forward(0, 100), 60);
    EXPECT_EQ(rows.page_forward(60, 100), 120);
    EXPECT_EQ(rows.page_back(120, 100), 60);
    EXPECT_EQ(rows.page_back(60, 100), 0);
    EXPECT_EQ(rows.page_back(0, 100), 0);

    const table_axis high = axis_of({300, 300, 300}); // higher than the view
    // No overlap is possible here, so a page moves by one whole item; otherwise the view would
    // never get past it.
    EXPECT_EQ(high.page_forward(0, 100), 300);
    EXPECT_EQ(high.page_back(600, 100), 300);
    EXPECT_EQ(axis_of({}).page_forward(0, 100), 0);
}

TEST(TableAxis, MovesTheViewAsLittleAsItTakesToShowAnItem) {
    const table_axis rows = axis_of(std::vector<int>(50, 20));
    // Item 5 covers 100 to 120, so a view of 100 at 0 moves just to 20. An item above the view
    // becomes its first: item 3 from 100 gives 60.
    const struct {
        int item, position, to;
    } cases[] = {{3, 0, 0}, {4, 0, 0}, {5, 0, 20}, {49, 0, 900}, {3, 100, 60}, {0, 100, 0}, {5, 100, 100}};
    for (const auto &[item, position, to] : cases)
        EXPECT_EQ(rows.position_to_show(item, position, 100), to) << item << " from " << position;
}

TEST(AxisWindow, CoversWhatXCanShow) {
    constexpr int most = axis_window::largest;
    // An axis_window is an origin and a size. X allows no window of size 0, hence {0, 1} for the
    // empty table. In the middle the window is centred on the view: (50'000 + 50'600) / 2 - most /
    // 2.
    const struct {
        const char *what;
        axis_window before;
        int high, view_low, view_high;
        axis_window after;
    } cases[] = {
        {"a small table", {0, 1}, 5000, 100, 600, {0, 5000}},
        {"an empty one", {0, 800}, 0, 0, 0, {0, 1}},
        {"the begin of a large one", {0, 1}, 100'000, 0, 600, {0, most}},
        {"its middle", {0, most}, 100'000, 50'000, 50'600, {(100'600 - most) / 2, most}},
        {"the same as long as the view is in it", {40'000, most}, 100'000, 40'000, 40'600, {40'000, most}},
        {"its end", {0, most}, 100'000, 99'400, 100'000, {100'000 - most, most}},
        {"a view that is larger", {0, most}, 100'000, 500, 20'500, {500, 20'000}},
    };
    for (const auto &[what, before, high, view_low, view_high, after] : cases) {
        axis_window window = before;
        const bool changed = window.cover(0, high, view_low, view_high);
        EXPECT_EQ(std::pair(window.origin, window.size), std::pair(after.origin, after.size)) << what;
        // The result must be true just when the origin or the size differs from before.
        EXPECT_EQ(changed, before.origin != after.origin || before.size != after.size) << what;
    }
}

namespace {

// Writes row before column, counted from 0, unlike the table window, which prints the column first
// and counts from 1.
std::string text_of(table_selection selection) {
    std::string text;
    for (const auto &[row, column] : selection.cells())
        text += (text.empty() ? "" : " ") + std::to_string(row) + "," + std::to_string(column);
    return text;
}

table_selection selection_of(const table_cells &cells) {
    table_selection selection;
    for (const cell_place &cell : cells)
        selection.add(cell);
    return selection;
}

} // namespace

TEST(TableSelection, KeepsTheOrderInWhichItWasMade) {
    // The second {1, 0} adds nothing, and removing the absent {6, 6} has no effect. A cell that is
    // removed and added again goes to the end.
    table_selection selection = selection_of({{0, 2}, {1, 0}, {8, 8}, {1, 0}, {4, 1}});
    selection.remove({1, 0});
    selection.remove({6, 6});
    EXPECT_EQ(text_of(selection), "0,2 8,8 4,1");
    selection.add({1, 0});
    EXPECT_EQ(text_of(selection), "0,2 8,8 4,1 1,0");
    selection.clear();
    EXPECT_EQ(text_of(selection), "");
    EXPECT_FALSE(selection.has({0, 2}));
}

TEST(TableSelection, CoversTheCellsOfWholeRowsAndColumns) {
    // A -1 stands for all: {1, -1} is the whole of row 1 and {-1, 3} the whole of column 3.
    const table_selection selection = selection_of({{1, -1}, {-1, 3}, {0, 0}});
    for (const cell_place cell : {cell_place{1, 6}, {8, 3}, {0, 0}})
        EXPECT_TRUE(selection.covers(cell)) << cell.row << "," << cell.column;
    EXPECT_FALSE(selection.covers({2, 0}));
}

TEST(TableSelection, MovesWithItsRowsAndColumns) {
    table_selection selection = selection_of({{0, 0}, {3, 1}, {5, -1}, {-1, 2}});
    // Two rows come in at row 3, so 3 becomes 5 and 5 becomes 7. Then row 0 goes, and its cell
    // with it. The -1 of a whole row or column must not be shifted.
    selection.rows_changed(3, 2);
    EXPECT_EQ(text_of(selection), "0,0 5,1 7,-1 -1,2");
    selection.rows_changed(0, -1);
    EXPECT_EQ(text_of(selection), "4,1 6,-1 -1,2");
    selection.columns_changed(1, -1);
    EXPECT_EQ(text_of(selection), "6,-1 -1,1");
}

TEST(RangeSelection, GivesBackWhatItLeaves) {
    table_selection selection = selection_of({{2, 2}, {8, 8}});
    range_selection range;
    // With true the range selects. Cell 2,2 was selected before, so it stays when the range
    // shrinks back to its anchor, while 1,2 and 2,1 go.
    range.begin(selection, {1, 1}, true);
    range.extend(&selection, {2, 2});
    EXPECT_EQ(text_of(selection), "2,2 8,8 1,1 1,2 2,1");
    range.extend(&selection, {1, 1});
    EXPECT_EQ(text_of(selection), "2,2 8,8 1,1");
    range.extend(&selection, {0, 0}); // to the other side of the anchor
    EXPECT_EQ(text_of(selection), "2,2 8,8 1,1 0,0 0,1 1,0");

    // With false the range deselects from its anchor on. When it shrinks, 1,0 is selected again,
    // but now at the end.
    range.begin(selection, {0, 0}, false);
    range.extend(&selection, {1, 0});
    EXPECT_EQ(text_of(selection), "2,2 8,8 1,1 0,1");
    range.extend(&selection, {0, 0});
    EXPECT_EQ(text_of(selection), "2,2 8,8 1,1 0,1 1,0");
}
