// Boxes that the user drags open, while other things happen to the windows.
#include "graphics/host/run_host.h"

#include <map>
#include <sstream>

// The lines are inverted: what is drawn twice is gone.
TEST(RubberBands, AreGoneFromTheWindowThatTheUserHasLeft) {
    const temporary_directory directory;
    // The user fixes one corner and moves to 0.3, then picks New, which creates a second window
    // while the box is still open. The next corner comes after that.
    std::istringstream calls(run_host("",
                                      "menu_items ROOT New\n"
                                      "command_item ROOT New create 1 SECOND\n"
                                      "item_priority ROOT New 2\n"
                                      "open_menu ROOT\n"
                                      "record 1\n"
                                      "pick_box\n"
                                      "0.1 0.1 L\n"
                                      "0.3 0.3 U\n"
                                      "#New\n"
                                      "0.5 0.5 L\n",
                                      "--record"));
    // Counts calls by their whole text, so that drawing and erasing the same box fall under one
    // key.
    std::map<std::string, int> boxes;
    for (std::string call; std::getline(calls, call);)
        if (call.starts_with("draw_box")) boxes[call]++;
    // With no box drawn at all, the loop below would check nothing and pass.
    EXPECT_FALSE(boxes.empty());
    for (const auto &[box, count] : boxes)
        EXPECT_EQ(count % 2, 0) << box;
}

TEST(RubberBands, EndWithTheirWindow) {
    const temporary_directory directory;
    const std::string printed = run_host("", "create 1 SECOND\n"
                                             "menu_items ROOT Delete\n"
                                             "command_item ROOT Delete delete 2\n"
                                             "item_priority ROOT Delete 2\n"
                                             "open_menu ROOT\n"
                                             "pick_box\n"
                                             "0.1 0.1 L\n"
                                             "0.3 0.3 U\n"
                                             "#Delete\n"
                                             "say next\n");
    // The last command prints only if the host goes on reading after the window was deleted with a
    // box open.
    EXPECT_TRUE(printed.ends_with("next\n")) << printed;
}
