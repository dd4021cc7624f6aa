/*
 * Lets pretended computations poll a stop sign while a test clicks it, and checks the polls, the
 * trail and the lifetime of the sign's window. Polls are counted for each caller in counters that
 * outlive a test, so the fixture clears them first. A record such as 3 7 says that caller 3 was
 * stopped at its seventh poll, and a replay stops it there again.
 */
#include "graphics/text/tools/stop_sign.h"

#include "base/memory_blocks.h"
#include "graphics/text/tools/recorded_tool.h"
#include "graphics/toolkit.h"
#include "graphics/tools.h"

namespace {

class StopSign : public RecordedTool {
protected:
    StopSign() {
        clear_stop_sign_trail_counters();
        // Reports no button from the message window, so that only click() can stop anything.
        window->functions.check_button_event = [](graph_window *, int *button) { return *button = 0; };
    }
    ~StopSign() override { delete_stop_sign(); }

    // Hands the pick straight to the sign's window, which must therefore exist.
    static void click() {
        graph_window *const shown = get_stop_win_ptr()->drawing;
        const vector point = {500, 500, 0};
        shown->immediate_pick(shown, point, 1, 1);
    }
    // At which of ten polls the computation was stopped; 0 for none.
    static int compute(int caller, int clicked_at) {
        for (int poll = 1; poll <= 10; poll++) {
            // The click comes before the poll of the same number, so a click at 7 is noticed by
            // poll 7.
            if (poll == clicked_at) click();
            if (stop_sign_picked_trail(caller)) return poll;
        }
        return 0;
    }
};

TEST_F(StopSign, StopsAReplayWhereItStoppedTheUser) {
    ASSERT_TRUE(create_stop_sign());
    EXPECT_EQ(compute(3, 7), 7);
    EXPECT_EQ(trail(), "@ stop sign picked 3 7\n");
    const std::string recorded = trail();
    for (const bool has_sign : {true, false}) {
        if (!has_sign) delete_stop_sign();
        replay(recorded);
        // Without this, caller 3 would go on counting from its earlier polls and miss the recorded
        // 7.
        clear_stop_sign_trail_counters();
        // Ten polls by another caller neither stop nor use up the record for caller 3.
        EXPECT_EQ(compute(4, 0), 0);
        EXPECT_EQ(compute(3, 0), 7);
        EXPECT_EQ(trail(), recorded);
        stop_replay();
    }
}

TEST_F(StopSign, LeavesTheTitleOfTheCurrentWindowAlone) {
    static std::wstring title; // of the base window
    graph_window *const base = get_base_window_ptr()->drawing;
    base->functions.put_title = [](graph_window *, const wchar_t *, const wchar_t *decorated) -> int {
        title = decorated;
        return 0;
    };
    // Going to another window and back makes the base window write its title, which the replaced
    // function catches.
    enter_window(get_message_window_ptr());
    enter_window(base);
    ASSERT_THAT(title, testing::StartsWith(L"*MAIN"));
    create_stop_sign();
    delete_stop_sign();
    EXPECT_THAT(title, testing::StartsWith(L"*MAIN"));
}

TEST_F(StopSign, CountsUnknownCallersAsTheFirst) {
    create_stop_sign();
    check_stop_event_low(101);
    click();
    EXPECT_EQ(check_stop_event_low(-1), 1);
    // Both 101 and -1 count for caller 0, so the click is found at its second poll.
    EXPECT_EQ(trail(), "@ stop sign picked 0 2\n");
}

TEST_F(StopSign, GoesWithItsLastOwner) {
    // Only the first setup under a name returns 1. A click is seen by each registered owner, and
    // the sign stays until the last of them is removed.
    EXPECT_EQ(setup_check_stop_sign("mesh"), 1);
    EXPECT_EQ(setup_check_stop_sign("mesh"), 0);
    EXPECT_EQ(setup_check_stop_sign("solver"), 1);
    EXPECT_EQ(check_stop_sign_hit("nobody"), 0);
    EXPECT_EQ(check_stop_sign_hit("mesh"), 0);
    click();
    EXPECT_EQ(check_stop_sign_hit("solver"), 1);
    EXPECT_EQ(check_stop_sign_hit("mesh"), 1);
    remove_check_stop_sign("mesh");
    EXPECT_TRUE(stop_sign_exists());
    remove_check_stop_sign("solver");
    EXPECT_FALSE(stop_sign_exists());
    setup_check_stop_sign("mesh");
    EXPECT_EQ(check_stop_sign_hit("mesh"), 0) << "of the last time";
    remove_check_stop_sign("mesh");
}

TEST_F(StopSign, CallsWhoeverWantsToKnow) {
    static int told;
    told = 0;
    create_stop_sign();
    kov_on_stop_event([](int button) { return told = button; });
    EXPECT_EQ(stop_action(), 0);
    click();
    EXPECT_EQ(stop_action(), 1);
    EXPECT_EQ(told, 1);
}

TEST_F(StopSign, NeedsADevice) {
    set_graphics_type(0);
    EXPECT_EQ(create_stop_sign(), nullptr);
    // Without a sign, polling still works and never reports a stop.
    EXPECT_EQ(compute(0, 0), 0);
}

} // namespace
