/*
 * Tests option buttons and the lists that they open. The first tests send clicks, drags and keys
 * to show_fruits and compare the reports: one for each opening, one for a pick. The last two need
 * no screen, as they call the functions that place the list and move through its rows directly,
 * with tables of numbers.
 */
#include "uif/screen/widgets/component_window.h"

#include "uif/xp/widgets/option_button.h"
#include "uif/xp/widgets/option_list.h"

namespace {

// The button reaches from 5 to 150 and is 24 high. The rows below it are 16 high; at their right is the scroll bar.
int show_fruits() {
    component_window window;
    // Ten items with five visible leave five rows to scroll.
    window.add("fruit", component_class::option_button,
               {attr(attribute::no_label, 0), attr(attribute::columns, 20), attr(attribute::visible_item_count, 5),
                attr(attribute::items, item_list({L"apple", L"banana", L"Blueberry", L"cherry", L"damson", L"elder",
                                                  L"fig", L"grape", L"icaco", L"juniper"}))});
    window.run();
}
const std::string opened = "fruit activated\n";

} // namespace

TEST(OptionMenus, AreUsedByClicks) {
    used_window window(show_fruits);
    window.click(20, 15); // opens the list, and chooses nothing
    window.click(20, 48);
    window.expect(opened + "fruit picked: banana\n");
}

TEST(OptionMenus, AreUsedWithTheMouseHeldDown) {
    used_window window(show_fruits);
    // The press opens the list, the moves pass apple and banana, and the release picks Blueberry.
    // The rows passed on the way are not reported.
    window.drag({{20, 15}, {30, 33}, {40, 50}, {40, 66}});
    window.expect(opened + "fruit picked: Blueberry\n");
}

TEST(OptionMenus, AreUsedByKeys) {
    used_window window(show_fruits);
    window.click(20, 15);
    window.press("Escape");
    // This press also counts as a move: the two lead to banana and Blueberry, and Down to cherry.
    window.press("b"); // opens the list again
    window.press("b");
    window.press("Down");
    window.press("Return");
    window.expect(opened + opened + "fruit picked: cherry\n");
}

TEST(OptionMenus, ScrollTheirList) {
    used_window window(show_fruits);
    window.click(20, 15);
    // The bar keeps following the mouse after it has left it, and the release outside doesn't
    // close the list. The list is then at its end, so its first row is elder, the sixth item.
    window.drag({{140, 45}, {140, 60}, {200, 90}, {200, 110}}); // of the scroll bar, and beside it
    window.click(20, 32);
    window.expect(opened + "fruit picked: elder\n");
}

TEST(OptionMenus, CloseWithoutAChoiceWhenTheUserClicksElsewhere) {
    used_window window(show_fruits);
    window.click(20, 15);
    window.click(300, 300);
    window.click(20, 15);
    window.click(20, 15); // closes the list and doesn't open it again
    // Prints nothing while the list is closed, so the text expected has three openings and no
    // pick.
    window.press("Down");
    window.press("Return"); // opens it
    window.expect(opened + opened + opened);
}

TEST(OptionMenus, ShowTheirListWhereTheScreenHasRoom) {
    // The screen is 1000 by 1000 and the list 100 wide. Below the button means 100 + 20 = 120. At
    // 900 a list of 200 would end at 1120, so it goes above, to 900 - 200 = 700. One of 600 fits
    // on neither side of 500 and ends at the bottom edge, from 400.
    const struct {
        const char *where;
        xp_box face;
        int height;
        xp_point list;
    } cases[] = {
        {"below the button", {100, 100, 80, 20}, 200, {100, 120}},
        {"above it at the bottom of the screen", {100, 900, 80, 20}, 200, {100, 700}},
        {"at the bottom when it is too high for both", {100, 500, 80, 20}, 600, {100, 400}},
        {"at the top when it is higher than the screen", {100, 500, 80, 20}, 1200, {100, 0}},
        {"inside the right edge", {950, 100, 80, 20}, 200, {900, 120}},
        {"inside the left edge", {-30, 100, 80, 20}, 200, {0, 120}},
    };
    for (const auto &tried : cases) {
        const xp_point place = xp_place_option_list(tried.face, 100, tried.height, 1000, 1000);
        EXPECT_EQ(std::pair(place.x, place.y), std::pair(tried.list.x, tried.list.y)) << tried.where;
    }
}

TEST(OptionMenus, MoveThroughTheirRows) {
    // A page is one row less than the 8 visible ones: '+' leads from 3 to 10 and '-' from 15 to 8.
    // Moves stop at the ends, so 15 + 7 becomes 19, the last of 20 rows, and 3 - 7 becomes 0.
    const struct {
        int from;
        char move;
        int to;
    } cases[] = {{3, 'u', 2},  {0, 'u', 0},   {3, 'd', 4},   {19, 'd', 19}, {3, 'h', 0}, {3, 'e', 19},
                 {3, '+', 10}, {15, '+', 19}, {19, '+', 19}, {15, '-', 8},  {3, '-', 0}};
    OptionButtonData options;
    options.visible_items = 8;
    options.labels.resize(20);
    for (const auto &[from, move, to] : cases) {
        options.highlighted = from;
        EXPECT_EQ(xp_option_row_after(options, move), to) << move << " from " << from;
    }
}
