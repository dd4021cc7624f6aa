/*
 * Tests selecting, scrolling and the movable sash of a tree widget with 43 nodes, far more than
 * fit into its height. The tests use the one program show_house by mouse and keys and compare
 * either the printed selections or pictures of the screen. The pixel positions follow from the
 * rows and the sash described at show_house.
 */
#include "uif/tree_calls.h"

#include "uif/screen/widgets/component_window.h"

namespace {

void add(const char *name, const char *parent) {
    uif_tree_node_add("window", "tree", name, nullptr, parent);
    uif_tree_set_node_display_attr("window", "tree", name, L"text", "kind");
}

// A house with two floors of 20 rooms each. The rows are 24 high, and the first is at 18; the sash is at 201.
int show_house() {
    component_window window;
    window.add("tree", component_class::tree,
               {attr(attribute::no_label, 0), attr(attribute::attribute_window, 1), attr(attribute::width, 400),
                attr(attribute::height, 200), attr(attribute::selection_policy, 2)});
    // The column has to exist before the nodes, because add gives each of them a text in it.
    uif_tree_create_attr_col("window", "tree", "kind");
    add("house", nullptr);
    for (const std::string floor : {"first", "second"}) {
        add(floor.c_str(), "house");
        for (int room = 1; room <= 20; room++)
            add((floor + std::to_string(room)).c_str(), floor.c_str());
    }
    // Opens the floors as well as the house, so first1 directly follows first.
    uif_tree_node_expand("window", "tree", "house", 1);
    window.run();
}

} // namespace

TEST(TreeWidget, IsUsedByMouseAndKeys) {
    used_window window(show_house);
    // Row 1, at 18 + 24 = 42, is the first floor. Down goes to its first room, and Left from there
    // back to the floor.
    window.click(50, 42);
    window.press("Down");
    window.press("Left");
    window.press("End");
    window.press("Home");
    window.press("space");
    window.press("Return");
    window.expect("tree selected: first\n"
                  "tree selected: first1\n"
                  "tree selected: first\n"
                  "tree selected: second20\n"
                  "tree selected: house\n"
                  "tree selected: house\n"
                  "tree activated: house\n");
}

TEST(TreeWidget, SharesItsPlaceWithTheAttributesAsTheSashStands) {
    used_window window(show_house);
    window.drag({{201, 100}, {150, 100}, {70, 100}});
    // With the sash at 70 this place belongs to the attributes, so the click selects nothing and
    // prints no line. Once the sash is back near 190, the same click selects first1.
    window.click(85, 66); // where first1 was
    window.click(62, 42);
    window.drag({{73, 100}, {100, 100}, {190, 100}});
    window.click(85, 66);
    window.expect("tree selected: first\n"
                  "tree selected: first1\n");
}

// When nothing has changed for a while.
static screen_picture look_at(const screen &display) {
    screen_picture last = display.picture();
    becomes_true([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        // Puts the new picture into last and compares it with the one it replaces, so two equal
        // pictures 200 ms apart end the wait.
        const screen_picture before = std::exchange(last, display.picture());
        return before == last;
    });
    return last;
}

TEST(TreeWidget, TakesNoSliderFromScrollBarsWhenItsSashIsClicked) {
    used_window window(show_house);
    // Home and End bring the tree to the same state each time, so the pictures can differ only by
    // what the click on the sash has left behind.
    const auto scroll_up_from_end = [&] {
        window.click(50, 42);
        window.press("Home");
        window.press("End");
        window.click(392, 8);
        return look_at(window.display);
    };
    const screen_picture before = scroll_up_from_end();
    window.click(201, 100);
    EXPECT_TRUE(scroll_up_from_end() == before);
}
