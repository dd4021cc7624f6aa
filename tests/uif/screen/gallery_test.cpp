// The gallery's tool bar, used as a person would use it.
#include "support/temporary_directory.h"
#include "support/test_screen.h"

TEST(Gallery, ItsToolBarPressesEntriesOfMenus) {
    const temporary_directory directory; // for the trail
    test_screen display;
    program &gallery = display.start_built("gallery");
    const window_id window = display.wait_for_window("^Gallery");
    display.click(window, 300, 150);
    display.press("alt+d");
    display.press("t"); // shows the tool bar
    std::this_thread::sleep_for(std::chrono::seconds(1));
    display.click(window, 77, 44);
    EXPECT_EQ(gallery.wait_for_end(), 0);
}
