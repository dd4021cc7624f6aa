/*
 * Checks strips of text buttons, drawn in the base window or shown as menu items: picking, trail
 * records, replay, layout and removal. The fixture builds and displays an upward strip of three
 * buttons for each test and removes it afterwards. Actions that call note leave numbers in one
 * list shared by the program, which the fixture empties first, so a test sees only its own runs,
 * in the order they happened.
 */
#include "graphics/text/tools/buttons.h"

#include "graphics/commands.h"
#include "graphics/draw_primitives.h"
#include "graphics/text/tools/recorded_tool.h"

using testing::ElementsAre;

namespace {

std::vector<int> &runs() {
    static std::vector<int> words;
    return words;
}
// Packs the first two arguments into one number: Quit, described with 2 and 2, leaves 10 * 2 + 2 =
// 22.
int note(std::intptr_t data, std::intptr_t word, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    runs().push_back(static_cast<int>(10 * data + word));
    return 0;
}

class Buttons : public RecordedTool {
protected:
    Buttons() {
        runs().clear();
        const button_description descriptions[] = {
            {"Done", {note, 1, 1}}, {"Quit", {note, 2, 2}}, {"A name of more than thirty-one letters", {}}};
        init_buttons(button_strip_flag::upward, &strip, get_base_window_ptr(), 800, 1000, 1, descriptions);
        display_buttons(&strip);
    }
    ~Buttons() override { remove_buttons(&strip); }

    int pick(double x, double y) {
        const vector point = {x, y, 0};
        return pick_in_button(&strip, point);
    }

    button_strip strip;
};

TEST_F(Buttons, RunWhenTheyArePickedInsideAndStandInTheTrail) {
    const button &quit = *find_button(&strip, L"Quit");
    // A point exactly on the left edge is still outside; 0.1 further in it counts.
    EXPECT_EQ(pick(quit.lower_left[0], quit.lower_left[1] + 0.1), 0);
    EXPECT_EQ(pick(quit.lower_left[0] + 0.1, quit.lower_left[1] + 0.1), 1);
    EXPECT_THAT(runs(), ElementsAre(22));
    EXPECT_EQ(strip.selected, 1);
    EXPECT_EQ(trail(), "@@Button (Quit)\n");

    replay(trail() + "@@Button Quit\n");
    // In a replay the trail decides, not the point: y = 0 lies below the first button, yet the
    // record runs Quit. The next line has no parentheses, so the pick after it runs nothing
    // although its point is inside.
    EXPECT_EQ(pick(0, 0), 1);
    EXPECT_EQ(pick(quit.lower_left[0] + 0.1, quit.lower_left[1] + 0.1), 0);
    EXPECT_THAT(runs(), ElementsAre(22, 22));
    EXPECT_EQ(trail(), "@@Button (Quit)\n");
    // These 31 characters are only the beginning of the third name, and they are enough to find
    // it.
    EXPECT_NE(find_button(&strip, L"A name of more than thirty-one "), nullptr);
}

TEST_F(Buttons, StandAboveOrBelowTheFirstOne) {
    const button &done = *find_button(&strip, L"Done"), &quit = *find_button(&strip, L"Quit");
    EXPECT_EQ(done.lower_left[1], 1);
    EXPECT_EQ(quit.lower_left[1], done.upper_right[1] + 1);
    button_strip from_top;
    const button_description descriptions[] = {{"Done", {}}, {"Quit", {}}};
    init_buttons(0, &from_top, get_base_window_ptr(), 800, 1000, 1, descriptions);
    // Without the upward flag the strip hangs from the top: the first button ends at 800 - 1 =
    // 799, and the next one follows below it with the same gap of 1.
    EXPECT_EQ(from_top.buttons[0].upper_right[1], 799);
    EXPECT_EQ(from_top.buttons[1].upper_right[1], from_top.buttons[0].lower_left[1] - 1);
    remove_buttons(&from_top);
}

TEST_F(Buttons, AreHigherThanTheirLabelsInEachUnit) {
    double width, height;
    get_text_outline(strip.window, L"Z", &width, &height);
    EXPECT_GE(strip.button_height, 1.3 * height);
}

TEST_F(Buttons, MayTakeTheirStripAway) {
    // Static, because a lambda that serves as a button's action cannot capture the strip.
    static button_strip *removed;
    removed = &strip;
    add_button(&strip, {"End",
                        {[](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
                             remove_buttons(removed);
                             return 0;
                         },
                         0, 0}});
    // The action empties the strip while set_button is still working on it. The destructor then
    // removes it a second time, so remove_buttons has to accept a strip that is already empty.
    EXPECT_EQ(set_button(&strip, find_button(&strip, L"End")), 1);
    EXPECT_EQ(find_button(&strip, L"Done"), nullptr);
}

TEST_F(Buttons, AreItemsOfAMenuThatHidesWhatTheyLack) {
    button_strip values;
    const button_description descriptions[] = {{"Delete Values", {note, 3, 3}}, {"Quit", {note, 4, 4}}};
    EXPECT_GE(init_buttons(button_strip_flag::is_relation_menu, &values, nullptr, 0, 0, 0, descriptions), 0);
    const int menu = find_menu_(L"COLOR RELATE");
    ASSERT_GE(menu, 0);
    const auto is_shown = [menu](const wchar_t *item) {
        return accessible_of_menu_item(menu, find_trunc_item_in_menu_num(menu, item)) != 0;
    };
    EXPECT_FALSE(is_shown(L"Add Values"));
    EXPECT_TRUE(is_shown(L"Delete Values"));
    EXPECT_TRUE(is_shown(L"Done"));

    // The choices wait like a stack: Quit is set first, but kovmenu_action runs Delete Values
    // before it, which gives 33 and then 44.
    for (const wchar_t *const last_comes_first : {L"Quit", L"Delete Values"})
        set_button(&values, find_button(&values, last_comes_first));
    kovmenu_action("COLOR RELATE");
    EXPECT_THAT(runs(), ElementsAre(33, 44));
    remove_buttons(&values);
}

} // namespace
