/*
 * Replays lessons in the toolkit's host program while a user clicks along. Each test writes the
 * texts, the lesson and the script before it starts the host. The first makes wrong picks before
 * the right ones and reads the host's output and trail; the second looks at the screen for the
 * prompt of the next text.
 */
#include "support/temporary_directory.h"
#include "support/test_screen.h"

TEST(ALesson, WaitsForTheRightPicks) {
    temporary_directory directory; // the current one
    write_file("config.kov", "graphics X_WINDOWS\n");
    write_file("texts.txt", "#begin 1\nHere you learn to pick.\n#end\n");
    write_file("lesson.txa", "!trail file version No. 873\n`file texts.txt\n`text 1\n"
                             "`user_pick 0.4 0.3 L\n0.4 0.3 L\n`user_menu_pick ZOOM\n0.2 0.3 L\n");
    // The two pick commands are answered by the picks in the lesson: 0.4 0.3 is printed as 400
    // 300, and 0.2 0.3 as 200 300.
    write_file("script", "menu_items STEPS View Zoom\nopen_menu STEPS\nlessons 1\nreplay lesson.txa\npick 7\npick 7\n");
    test_screen screen({1280, 1024, 24});
    program &host = screen.start_built("toolkit_host", {"script"});

    screen.wait_for_window("INFORMATION");
    screen.press("Return");
    const window_id model = screen.wait_for_window("MAIN"), menu = screen.wait_for_window("STEPS");
    screen.click(model, 700, 700);
    screen.click(model, 428, 582); // 0.4 and 0.3 of its width of 1070
    // The first row is View, which the lesson doesn't ask for; Zoom is the second, 18 pixels
    // below.
    screen.click(menu, 50, 9);
    screen.click(menu, 50, 27);
    EXPECT_EQ(host.wait_for_end(), 0);
    EXPECT_NE(host.output().find("picked 400 300 with 1\npicked 200 300 with 1\n"), std::string::npos) << host.output();
    EXPECT_NE(
        read_file("trail.txt.1").find("\n!That is not correct. Please try again.\n!You have done this correctly.\n"),
        std::string::npos);
}

TEST(ALesson, ShowsItsNextTextInFrontOfWhatWasPicked) {
    const temporary_directory directory; // the current one
    write_file("texts.txt", "#begin 1\nPick in the box.\n#end\n#begin 2\nWell done.\n#end\n");
    write_file("lesson.txa", "!trail file version No. 873\n`file texts.txt\n`text 1\n"
                             "`user_pick 0.4 0.3 L\n0.4 0.3 L\n`text 2\n0.2 0.3 L\n");
    write_file("script", "lessons 1\nreplay lesson.txa\npick 7\npick 7\n");
    test_screen screen;
    screen.start_built("toolkit_host", {"script"});
    const auto shows_prompt = [&] { // in the last row of the text
        constexpr screen_colour yellow = {255, 255, 0};
        const screen_picture shown = screen.picture();
        int count = 0;
        for (int y = 500; y < 540; ++y)
            for (int x = 0; x < shown.width(); ++x)
                count += shown.at(x, y) == yellow;
        // A threshold, so that a few yellow pixels of something else don't pass for the prompt.
        return count > 500;
    };
    screen.wait_for_window("INFORMATION");
    EXPECT_TRUE(becomes_true(shows_prompt));
    screen.press("Return");
    screen.click(screen.wait_for_window("MAIN"), 428, 582); // 0.4 and 0.3 of its width
    EXPECT_TRUE(becomes_true(shows_prompt));
}
