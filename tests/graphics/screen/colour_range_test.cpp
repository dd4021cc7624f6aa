/*
 * Drives a host program that reads its commands from a pipe: clicks and typed values change a
 * colour range in its windows, and the changed range is awaited in its output.
 */
#include "support/temporary_directory.h"
#include "support/test_screen.h"

#include <thread>

TEST(TheColourRange, IsEditedWithMouseAndKeyboard) {
    temporary_directory directory; // the current one
    write_file("config.kov", "graphics X_WINDOWS\n");
    test_screen screen({1280, 1024, 24});
    // The path of the host reaches the script as $0, and the sleep holds the pipe open, so that
    // the host doesn't meet the end of its input while the user still clicks.
    program &host =
        screen.start({"sh", "-c", "(printf 'rainbow\\ncolor_range 0 100 16 0 0 8 80\\n'; sleep 30) | \"$0\"",
                      std::filesystem::read_symlink("/proc/self/exe").parent_path() / "toolkit_host"});
    const window_id menu = screen.wait_for_window("COLOR RELATE"), range = screen.wait_for_window("Color Range");
    const auto pick_item = [&](int row) { screen.click(menu, 50, 9 + 18 * row); };
    // Colours are counted from below: colour 4 is clicked at y = 430 - 164 = 266.
    const auto pick_color = [&](int color) { screen.click(range, 40, 430 - 41 * color); };
    pick_item(0);
    pick_color(4);
    pick_item(1);
    pick_color(8);
    pick_item(2);
    pick_color(4);
    screen.type("55");
    screen.press("Return");
    pick_item(3);
    const std::string edited = "\n0: 0.000000\n4: 55.000000\n";
    for (int i = 0; i < 100 && host.output().find(edited) == std::string::npos; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_NE(host.output().find(edited), std::string::npos) << host.output();
}
