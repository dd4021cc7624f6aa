/*
 * Tests lists in two ways. The show_ programs run until the test ends, while used_window clicks
 * and types and compares the reports. click_twice and select_by_program do their work themselves
 * and end, so the tests wait for them and compare their whole output, which has no "ready" line.
 * click makes its own mouse events for this, so that the time between two clicks is exact.
 */
#include "uif/screen/widgets/component_window.h"

#include "uif/class_operations.h"
#include "uif/xp.h"
#include "uif/xp/app/motif.h"

namespace {

uif_component *add_fruits(component_window &window, std::vector<uif_attr> more = {}) {
    std::vector<uif_attr> attributes = {
        attr(attribute::no_label, 0), attr(attribute::visible_item_count, 5),
        attr(attribute::items, item_list({L"apple", L"banana", L"Blueberry", L"cherry", L"damson", L"elder", L"fig"}))};
    attributes.insert(attributes.end(), more.begin(), more.end());
    return window.add("fruits", component_class::list, attributes);
}

// The rows are 16 high, the first one is at 15.
int show_fruits() {
    component_window window;
    add_fruits(window);
    window.run();
}

int show_new_fruits() {
    component_window window;
    uif_component *fruits = add_fruits(window);
    window.show();
    // The list is already on the screen here, so the new items have to replace what is drawn. The
    // second call appends, which makes lemon the third row.
    modify(fruits, {attr(attribute::items, item_list({L"grape", L"kiwi"}))});
    modify(fruits, {attr(attribute::append, 1), attr(attribute::items, item_list({L"lemon"}))});
    window.run();
}

int show_single_selection() {
    component_window window;
    modify(add_fruits(window), {attr(attribute::set_selection_policy, selection_policy::single)});
    window.run();
}

int show_with_button() {
    component_window window;
    uif_component *fruits = add_fruits(window);
    const uif_component *button = window.add("ok", component_class::push_button,
                                             {attr(attribute::label, L"Ok"), attr(attribute::place_below, L"fruits")});
    // Needs a second step, since the button is placed below the list and so can only be created
    // after it.
    modify(fruits, {attr(attribute::return_widget, widget_of(button))});
    window.run();
}

// The mouse as X tells of it, whatever the time is that the test itself takes.
void click(Widget list, int y, Time at) {
    // The type shares its storage with the first field of xbutton, so one event serves for both
    // press and release.
    XEvent event{};
    event.xbutton.display = XtDisplay(list);
    event.xbutton.window = XtWindow(list);
    event.xbutton.root = XRootWindowOfScreen(XtScreen(list));
    event.xbutton.button = Button1;
    event.xbutton.same_screen = True;
    event.xbutton.x = 20;
    event.xbutton.y = y;
    event.xbutton.time = at;
    event.type = ButtonPress;
    XtDispatchEvent(&event);
    // X gives the state of the buttons just before the event: none for the press, the first one
    // for the release.
    event.xbutton.state = Button1Mask;
    event.xbutton.time = at + 50;
    event.type = ButtonRelease;
    XtDispatchEvent(&event);
}

// The values are template parameters because a program is started from a function without
// arguments. second is the height of the second click: 24 is on banana like the first, 40 on
// Blueberry.
template <int policy, int milliseconds, int second = 24> int click_twice() {
    component_window window;
    // Banana is selected from the start, so under the single policy the first click takes the
    // selection away.
    uif_component *fruits = add_fruits(window, {attr(attribute::selected_item, L"banana")});
    modify(fruits, {attr(attribute::set_selection_policy, policy)});
    window.show();
    // Places count from the corner of this widget and not of the window, so banana is at 24 here
    // and at 31 for used_window.
    Widget list = XpListGetId(class_data_of<ListData>(fruits));
    // XtDispatchEvent runs the handlers of the list before it returns, so the reports are printed
    // without an event loop.
    click(list, 24, 10000);
    click(list, second, 10000 + milliseconds);
    return 0;
}

// Positions count from 0: cherry, the fourth fruit, gives "3 ".
std::string selected(uif_component *list) {
    std::string positions;
    const auto *selection = inquire_attribute<list_selection *>(list, attribute::value);
    for (int i = 0; i < selection->count; i++)
        positions += std::to_string(selection->positions[i]) + " ";
    return positions;
}

int select_by_program() {
    component_window window;
    uif_component *fruits =
        add_fruits(window, {attr(attribute::columns, 20), attr(attribute::selected_item, L"cherry")});
    window.show();
    print(selected(fruits));
    // Given out of order, but read back as "1 3 5 ". The names are null, so the positions alone
    // say what to select.
    int some[] = {5, 1, 3};
    list_selection selection{3, nullptr, some};
    modify(fruits, {attr(attribute::value, &selection)});
    print(selected(fruits));
    modify(fruits, {attr(attribute::set_selection_policy, selection_policy::single)});
    // With a count of 1 only the first position is taken, which is 5.
    selection = {1, nullptr, some};
    modify(fruits, {attr(attribute::value, &selection)});
    print(selected(fruits));
    print(std::to_string(xp_get<Dimension>(XpListGetId(class_data_of<ListData>(fruits)), XmNwidth)));
    return 0;
}

} // namespace

TEST(Lists, AreSelectedByClicksAndLetters) {
    used_window window(show_fruits);
    // Letters ignore case and go on from the selected item: b leads from banana to Blueberry, then
    // round to banana.
    window.click(20, 31);
    window.press("b");
    window.press("b"); // from the last one round to the first
    window.press("f");
    window.expect("fruits selected: banana\n"
                  "fruits selected: Blueberry\n"
                  "fruits selected: banana\n"
                  "fruits selected: fig\n");
}

TEST(Lists, ShowWhatHasChanged) {
    used_window window(show_new_fruits);
    // The fifth row, 15 + 4 * 16, held damson before. It is empty now, so this click reports
    // nothing; 47 is the third row.
    window.click(20, 79); // where an old one was
    window.click(20, 47);
    window.expect("fruits selected: lemon\n");
}

TEST(Lists, AreExtendedFromTheFarEndOfTheSelection) {
    used_window window(show_fruits);
    // Blueberry stays the fixed end. With shift, e selects from it down to elder, and a from it up
    // to apple, which drops cherry to elder again. Without shift, c selects cherry alone.
    window.click(20, 47);
    window.press("shift+e");
    window.press("shift+a");
    window.press("c");
    window.expect("fruits selected: Blueberry\n"
                  "fruits selected: Blueberry cherry damson elder\n"
                  "fruits selected: apple banana Blueberry\n"
                  "fruits selected: cherry\n");
}

TEST(Lists, WithASingleSelectionOnlyMoveByLetters) {
    used_window window(show_single_selection);
    window.click(20, 15);
    // Moves to cherry without a report; only the space bar selects it.
    window.press("c");
    window.press("space");
    window.expect("fruits selected: apple\n"
                  "fruits selected: cherry\n");
}

TEST(Lists, PressTheirButtonWhenAnItemIsActivated) {
    used_window window(show_with_button);
    window.double_click(20, 31);
    window.expect("fruits selected: banana\n"
                  "fruits activated: banana\n"
                  "ok activated\n");
}

TEST(Lists, ActivateAnItemForTwoUnhurriedClicks) {
    const std::string chosen = "fruits selected: banana\n", none = "fruits selected:\n",
                      activated = "fruits activated: banana\n";
    using namespace selection_policy;
    // Two clicks on one row activate it when 350 ms apart, but not at 500. At 150 ms on different
    // rows they are two selections. Under the single policy the first click empties the selection
    // and the second selects banana again, so both lines come before the activation.
    const struct {
        int (*work)();
        std::string reports;
    } cases[] = {{click_twice<extended, 350>, chosen + activated},
                 {click_twice<extended, 150, 40>, chosen + "fruits selected: Blueberry\n"},
                 {click_twice<browse, 350>, chosen + activated},
                 {click_twice<single, 350>, none + chosen + activated},
                 {click_twice<single, 500>, none + chosen}};
    test_screen display;
    for (const auto &[work, reports] : cases) {
        // The output is read after the program has ended, so a surplus line at the end fails the
        // test as well.
        program &shown = display.start(work);
        EXPECT_EQ(shown.wait_for_end(), 0);
        EXPECT_EQ(shown.output(), reports);
    }
}

TEST(Lists, AreSelectedByTheProgram) {
    test_screen display;
    program &shown = display.start(select_by_program);
    EXPECT_EQ(shown.wait_for_end(), 0);
    EXPECT_EQ(shown.output(), "3 \n1 3 5 \n5 \n126\n");
}
