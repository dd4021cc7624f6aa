#include "graphics/trail.h"

#include "base/diagnostics.h"
#include "base/function_registry.h"
#include "base/growable_array.h"
#include "base/system_info.h"
#include "graphics/commands.h"
#include "graphics/input.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit_windows.h"
#include "support/captured_output.h"
#include "support/given_input.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// Lines from standard input are taken as those of a trail.
class TrailInput : public ToolkitWindows {
protected:
    TrailInput() {
        bound::kov_exit.rebind(+[](int) { return 0; }); // or else a bad line ends the program
        set_input_mode(input_modes::standard_input);
        for (char left_over[256]; pop_command_from_stack(left_over);) {
        }
    }
    ~TrailInput() override {
        set_input_mode(input_modes::interactive);
        set_kov_exit_flag(0);
        xar_free(&actions);
    }

    void give(const std::string &lines) { input.give(lines); }

    // What the next line gives.
    int take() {
        printed = printed_by([&] { answer = get_non_graphic_input(pick, &event, &actions); });
        return answer;
    }

    const temporary_directory directory;
    given_input input;
    vector pick = {};
    int event = -5, answer;
    fired_action *actions = nullptr;
    std::string printed;
};

TEST_F(TrailInput, TurnsPicksIntoPointsOfTheWindow) {
    const struct {
        const char *line;
        double x, y;
        int event;
    } cases[] = {
        {"0.5 0.25 L\n", 500, 250, pick_code::left},
        {"0.5 0.25 r", 500, 250, pick_code::right},
        {"0.1 0 M", 100, 0, pick_code::middle},
        {"0 0 C", 0, 0, pick_code::dragged_right},
        {"0.5 0.5 U", 500, 500, 0},
        {"3 8.2 D", 3, 8, 8}, // a key of a device, not in a window
        {"3 3 D", 3, 3, 0},
        {"3 1e99 D", 3, 1e99, 0},
    };
    for (const auto &expected : cases) {
        give(expected.line);
        EXPECT_EQ(take(), 0) << expected.line;
        EXPECT_EQ(get_current_cmd(), input_command::pick);
        EXPECT_THAT(pick, ElementsAre(expected.x, expected.y, 0)) << expected.line;
        EXPECT_EQ(event, expected.event) << expected.line;
    }
}

TEST_F(TrailInput, QueuesCommands) {
    give("#save  all \t\r\n");
    EXPECT_EQ(take(), 0);
    EXPECT_THAT(printed, testing::EndsWith("::  #SAVE  ALL\n"));
    EXPECT_EQ(get_current_cmd(), input_command::typed);
    char command[256] = "";
    pop_command_from_stack(command);
    EXPECT_STREQ(command, "SAVE  ALL");
}

TEST_F(TrailInput, HandsPicksToTheCallbackOfTheirWindow) {
    static std::vector<double> given;
    const auto keep = [](kov_window *, const double *point, int button, int held, std::intptr_t data) {
        given = {point[0], point[1], 1. * button, 1. * held, 1. * data};
        return 1;
    };
    mouse_callback *const before = kov_set_mouse_callback(get_current_window_ptr(), keep, 7);
    give("** 0.5 0.25 " + std::to_string(kov_get_current_window()) + " 2 4\n");
    EXPECT_EQ(take(), 0);
    kov_reset_mouse_callback(get_current_window_ptr(), before);
    EXPECT_THAT(given, ElementsAre(500, 210.9375, pick_code::right, pick_code::middle, 7));
}

TEST_F(TrailInput, SaysWhatIsWrongWithALine) {
    const struct {
        const char *line, *message;
    } cases[] = {
        {"0.5 L\n", "get_non_graphic_input 1 items found trail file failed\n"},
        {"**0.5 0.5 1\n", "get_non_graphic_input 3 items found trail file failed\n"},
        {"*\n", "get_non_graphic_input: 0 actions found, trail file failed\n"},
        {"*no_such_group 3\n", "get_non_graphic_input: bad action group no_such_group, trail file failed\n"
                               "                       2 items found\n"},
        {"~a dialog that nobody has\n", ""},
        {"`u\n", ""},
    };
    for (const auto &[line, message] : cases) {
        give(line);
        EXPECT_EQ(take(), -1) << line;
        EXPECT_THAT(printed, testing::StartsWith(message));
        EXPECT_EQ(printed.find("out of sequence") != std::string::npos, line[0] != '`');
    }
}

TEST_F(TrailInput, LeavesAllMenusAtTheEndOfStandardInput) {
    give("");
    EXPECT_EQ(take(), -1);
    EXPECT_EQ(kovexit_(), 1);
    EXPECT_EQ(get_current_cmd(), input_command::dialog);
    EXPECT_EQ(kov_get_pick(pick, &event, 7, 0), 0);
    int command;
    seek_command(&command);
}

TEST_F(TrailInput, WaitsForAPickWithTheRightButton) {
    give("0.5 0.5 R\n0.25 0.5 L\n");
    printed_by([&] { answer = kov_get_pick(pick, &event, pick_code::left, 0); });
    EXPECT_EQ(answer, 1);
    EXPECT_THAT(pick, ElementsAre(250, 500, 0));
    EXPECT_EQ(event, pick_code::left);
}

TEST_F(TrailInput, PassesOverCommandsThatNoMenuHas) {
    give("#no such item\n0.25 0.5 L\n");
    set_run_mode(-1);
    printed = printed_by([&] { answer = kov_get_pick(pick, &event, pick_code::left, 0); });
    set_run_mode(0);
    EXPECT_THAT(printed, testing::HasSubstr("*****WARNING***** cannot find command NO SUCH ITEM\n"));
    EXPECT_EQ(answer, 1);
    EXPECT_EQ(how_many_command_on_stack(), -1);
}

TEST_F(TrailInput, EndsTheWaitWhenAllMenusAreToBeLeft) {
    const auto before = set_get_pick_user_pick(+[](double *, int *) { return set_kov_exit_flag(1); });
    give("0.5 0.5 R\n");
    printed_by([&] { answer = kov_get_pick(pick, &event, pick_code::left, 0); });
    set_get_pick_user_pick(before);
    EXPECT_EQ(answer, 0);
}

TEST_F(TrailInput, ChangesToWindowsThatExist) {
    const int base = kov_get_current_window();
    kov_window *const other = make_window();
    enter_base_window();
    set_viewing_window(get_base_window_ptr());
    for (const int id : {99, get_window_id(other)}) {
        give("#Change_Window " + std::to_string(id) + "\n0.25 0.5 L\n");
        printed_by([&] { answer = kov_get_pick(pick, &event, pick_code::left, 0); });
        EXPECT_EQ(answer, 1);
        EXPECT_EQ(kov_get_current_window(), id == 99 ? base : id);
    }
}

} // namespace
