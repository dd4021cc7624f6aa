/*
 * Opens menus and checks what their rows show and what picks and refreshes set off. The state of
 * an item, such as highlight, access and colour, is kept in the menu table by item; the colours of
 * a row on the screen follow from it together with the place of the pointer. Tests therefore
 * change the table or call the kovmenu functions and then read menus[0].rows. Rows and items are
 * counted apart, since a long menu has items without a row and its arrows take up rows.
 */
#include "graphics/menus/display.h"

#include "graphics/commands.h"
#include "graphics/menus/menu_screen.h"
#include "graphics/menus/menu_types.h"

namespace {

using MenuDisplay = MenuScreen;

// As tuples the colours can be compared in one go, and a failure prints all seven numbers in this
// order.
auto as_tuple(const row_colours &row) {
    return std::tuple(row.text, row.background, row.mark, row.swatch, row.face, row.light, row.dark);
}

} // namespace

TEST_F(MenuDisplay, ColoursFollowFromTheItemAndThePointer) {
    // The states are bits, so that an item can be highlighted and under the pointer at once.
    enum { plain = 0, highlighted = 1, greyed = 2, under_pointer = 4 };
    // A -1 stands for nothing drawn. With type 0 a highlight changes the background from 3 to 1,
    // and the pointer then makes no difference. With type 1 the background stays 3 and the mark
    // goes from 3 to 0. A greyed item loses its own colour: 4 becomes a swatch of 6.
    const struct {
        int highlight_type, state, colour;
        row_colours expected;
    } cases[] = {
        {0, plain, -1, {0, 3, -1, -1, 3, -1, -1}},
        {0, plain, 4, {0, 3, -1, 4, 3, -1, -1}},
        {0, under_pointer, -1, {3, 0, -1, -1, 0, -1, -1}},
        {0, highlighted, -1, {0, 1, -1, -1, 1, -1, -1}},
        {0, highlighted | under_pointer, -1, {0, 1, -1, -1, 1, -1, -1}},
        {0, greyed, 4, {0, 6, -1, 6, 6, -1, -1}},
        {0, greyed, -1, {0, 6, -1, -1, 6, -1, -1}},
        {1, plain, -1, {0, 3, 3, -1, 3, -1, -1}},
        {1, highlighted, -1, {0, 3, 0, -1, 3, -1, -1}},
        {1, highlighted | under_pointer, -1, {3, 0, 3, -1, 0, -1, -1}},
        {1, greyed, -1, {0, 6, 6, -1, 6, -1, -1}},
    };
    const int menu = make_menu("MAIN", {L"A", L"B"});
    open("MAIN");
    for (const auto &[type, state, colour, expected] : cases) {
        set_highlight_type_of_menu(menu, type);
        set_highlight_of_menu_item(menu, 1, state & highlighted ? 1 : 0);
        set_accessible_of_menu_item(menu, 1, state & greyed ? 0 : 1);
        // The pointer is on the item if both the item and the menu number fit, so both are set, or
        // both to -1.
        set_current_menu_item(state & under_pointer ? 1 : -1);
        set_current_menu_num(state & under_pointer ? 0 : -1);
        // The colour is set last, so that the row is read with the whole state of the case in
        // place. The lower-case b finds item B.
        EXPECT_EQ(kovmenu_set_item_color("MAIN", "b", colour), 1);
        EXPECT_EQ(as_tuple(menus[0].rows[1]), as_tuple(expected)) << type << ' ' << state << ' ' << colour;
    }
}

TEST_F(MenuDisplay, HighlightingReachesItemsWithoutARow) {
    const int menu = make_menu("LONG", 30);
    // Before the menu is opened this returns 0. Afterwards the call by name returns 1 and item 25
    // keeps its highlight, whether or not it has a row.
    EXPECT_EQ(highlight_item_in_menu(menu, 25), 0);
    open("LONG");
    EXPECT_EQ(kovmenu_highlight("LONG", "Item 25"), 1);
    EXPECT_EQ(highlight_of_menu_item(menu, 25), 1);
    EXPECT_EQ(kovmenu_highlight("LONG", "Item 99"), 0);
    // The type doesn't change here: the highlighted row below still gets background 1, where type
    // 1 would leave it at 3.
    EXPECT_EQ(kovmenu_set_highlight_type("LONG", 1), 0);
    EXPECT_EQ(kovmenu_highlight("LONG", "Item 1"), 1);
    EXPECT_EQ(menus[0].rows[1].background, 1);
    EXPECT_EQ(kovmenu_dehighlight("LONG", "Item 1"), 1);
    EXPECT_EQ(menus[0].rows[1].background, 3);
}

TEST_F(MenuDisplay, MenusScrollToWhatIsTyped) {
    make_menu("LONG", 60);
    open("LONG");
    // The text is changed in place, so it has to be an array of its own and not a pointer to a
    // literal.
    wchar_t keys[] = L"item 20\t";
    EXPECT_EQ(scroll_menus_by_pattern(keys), 0) << "this one doesn't";
    kovmenu_set_select_scroll("LONG", 1);
    // The tab stands behind the seven characters of "item 20". It is put back for the second try,
    // because scrolling takes it off the text.
    keys[7] = L'\t';
    EXPECT_EQ(scroll_menus_by_pattern(keys), 1);
    EXPECT_STREQ(keys, L"item 20");
    EXPECT_STREQ(s_m_item_key_text(0, 1), "ITEM 20") << "above it is the arrow";
}

TEST_F(MenuDisplay, ItemsThatDifferInCaseHaveRowsOfTheirOwn) {
    static const wchar_t *const files[] = {L"readme", L"README", nullptr};
    kovmenu_create_list_menu("FILES", files, nullptr, nullptr, nullptr, same_action_menu);
    open("FILES");
    // The name has to match in its capitals as well. Otherwise the first entry, readme, would be
    // greyed in place of the second.
    EXPECT_EQ(kovmenu_make_item_inaccessible("FILES", "README"), 1);
    EXPECT_EQ(menus[0].rows[0].background, 3);
    EXPECT_EQ(menus[0].rows[1].background, 6);
}

// Filled by the action in the next test. That one is a plain function pointer, so its lambda can't
// capture a local list.
static std::vector<std::intptr_t> words;

TEST_F(MenuDisplay, PicksRunWhatTheNewestMenuBindsToTheButton) {
    const int menu = make_menu("MAIN", {L"A"});
    open("MAIN");
    // This is a reference into the menu, so the id and value set further down take effect without
    // binding again.
    action &bound = *get_mouse_button_action(menu, string_mouse_button_num("middle_button"));
    bound.kind = 1;
    bound.function = [](std::intptr_t a, std::intptr_t b, std::intptr_t c, std::intptr_t, std::intptr_t,
                        std::intptr_t) {
        words = {a, b, c};
        return 0;
    };
    const double point[3] = {1, 2, 0};
    const auto address = reinterpret_cast<std::intptr_t>(point);
    // Nothing is bound to button 1, so the pick returns 0. Button 4 is the middle one and runs the
    // action.
    EXPECT_EQ(process_mouse_pick(point, 1), 0);
    EXPECT_EQ(process_mouse_pick(point, 4), 1);
    // Without an id and a value the function gets the address of the point, the button and 0. With
    // them it gets 7 and 8 first, and the address moves to third place.
    EXPECT_THAT(words, testing::ElementsAre(address, 4, 0));
    bound.id = 7;
    bound.value = 8;
    process_mouse_pick(point, 4);
    EXPECT_THAT(words, testing::ElementsAre(7, 8, address));
}

// The flag tells the display lists that nothing new is drawn.
TEST_F(MenuDisplay, RefreshingAWindowMakesItTheOneThatIsDrawnIn) {
    static graph_window *drawn_in;
    static int was_asynchronous;
    set_refresh_func(refresh_other, [](const refresh_target &target) {
        drawn_in = drawing_window(target.window);
        was_asynchronous = async_redraw();
        return 5;
    });
    graph_window *const main = get_current_window_address();
    graph_window *const other = drawing_window(create_window("OTHER", 1, nullptr));
    // Entered first, so that the check below can tell whether the refresh, which draws in the
    // other window, has led back to this one.
    enter_window(main);
    EXPECT_EQ(refresh_window(other, 2), 5);
    EXPECT_EQ(drawn_in, other);
    // The flag was 1 while the function ran and has to be 0 again afterwards.
    EXPECT_EQ(was_asynchronous, 1);
    EXPECT_EQ(async_redraw(), 0);
    EXPECT_EQ(get_current_window_address(), main);

    other->kind = 4; // without a function of its own it leads back to itself
    EXPECT_EQ(refresh_window(other, 2), 0);
    // With a function of its own, the window answers with that one's result and no longer with 0.
    other->refresh = [](graph_window *window) { return window->id + 100; };
    EXPECT_EQ(refresh_window(other, 2), other->id + 100);
    other->kind = 1;
    // The function is registered beyond this test, so one that does nothing takes its place.
    set_refresh_func(refresh_other, [](const refresh_target &) { return 0; });
}
