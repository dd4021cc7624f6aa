#include "graphics/trail/training.h"

#include "base/system_info.h"
#include "base/text_conversions.h"
#include "graphics/commands.h"
#include "graphics/device_path.h"
#include "graphics/input.h"
#include "graphics/menu_binding.h"
#include "graphics/menu_creation.h"
#include "graphics/menus/records.h"
#include "graphics/messages.h"
#include "graphics/text/documents/lines.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit_windows.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "graphics/trail/training_checks.h"
#include "graphics/trail/training_text.h"
#include "graphics/trail/writing.h"
#include "support/captured_output.h"
#include "support/temporary_directory.h"

#include <deque>

using testing::ElementsAre;

namespace {

struct user_input {
    std::wstring keys = {}, command = {};
    double x = 0, y = 0;
    int button = 0;
};

class TrailLesson : public ToolkitWindows {
protected:
    static inline std::deque<user_input> user;
    static inline std::wstring typed;
    const temporary_directory directory;

    // Whoever waits for the user when he has nothing left to do would wait for ever.
    static int give(graph_window *window, int *id, double *point, int *picked, int *inside, int *button, int *,
                    const wchar_t **keys, menu_row *, resize_record **, input_event *) {
        *id = window->id;
        if (window->id != 0 && (user.empty() || user.front().keys.empty())) return 0;
        if (user.empty()) {
            ADD_FAILURE() << "nothing left to do";
            return set_kov_exit_flag(1);
        }
        const user_input next = user.front();
        user.pop_front();
        if (!next.command.empty()) {
            push_command_on_stack_ws(next.command.c_str(), 1);
            set_current_cmd(input_command::typed);
        }
        typed = next.keys;
        if (!typed.empty()) *keys = typed.c_str();
        point[0] = next.x;
        point[1] = next.y;
        *inside = 1;
        *button = next.button;
        return *picked = next.button != 0;
    }

    TrailLesson() {
        user.clear();
        use_device();
        for (int id = 0; id <= get_number_windows(); id++)
            if (is_window_id_valid(id)) get_window_address(id)->functions.get_buttons_pointers = give;
        write_file("texts.txt",
                   "#begin 1\nWelcome\nto it\n#END\n#begin 3\nNot there\n#end\n#begin 4\nWell done\n#end\n");
        init_trl_sp_functions();
        train_sp_functions(1);
        disarm_step_stop();
    }
    ~TrailLesson() override {
        trl_close_input();
        train_sp_functions(0);
        set_input_mode(input_modes::interactive);
        trl_set_input_version(0);
        set_kov_exit_flag(0);
        kovmenu_no_exit(0);
    }

    static void begin(const std::string &lines) {
        write_file("lesson.txt", "!trail file version No. 873\n" + lines);
        ASSERT_TRUE(trl_open_input(L"lesson"));
        set_input_mode(input_modes::trail);
    }
    static std::string next_line() {
        narrow_trail_line line;
        return trl_get(line) ? line : "";
    }
    // What the text window shows.
    static std::vector<std::string> shown() {
        std::vector<std::string> lines;
        for (int document = 0; document < 6; document++)
            for (int i = 0; i < txttool_get_num_of_lines(document); i++) {
                text_line line;
                txttool_get_line(document, i, line);
                if (*line) lines.push_back(to_narrow(line));
            }
        return lines;
    }
};

constexpr char incorrect[] = "That is not correct. Please try again.";

} // namespace

TEST_F(TrailLesson, ShowsTextsAndGoesOnAtLabels) {
    begin("!!>file texts\n!!>text 1\n#ONE\n!!>cont_at there\n#TWO\n`marker there\n#THREE\n");
    user = {{L"\r"}};
    EXPECT_EQ(next_line(), "#ONE\n");
    EXPECT_THAT(shown(), ElementsAre("Welcome", "to it"));
    EXPECT_EQ(next_line(), "#THREE\n");
    EXPECT_EQ(next_line(), "");
    EXPECT_THAT(shown(), ElementsAre());
}

TEST_F(TrailLesson, ChecksPicksInMenus) {
    const wchar_t *const keys[] = {L"SAVE ALL", L"PRINT", L"QUIT", nullptr};
    kovmenu_create_from_strings("FILE", keys, nullptr, nullptr, nullptr);
    kovmenu_make(0, "FILE");
    begin("!!>file texts\n`user_menu_pick #SAVE ALL `text 3 `text 4\n#ONE\n"
          "`user_menu_pick PRINT `ignore `ignore `ignore 2\n#TWO\n`user_menu_pick NOTHING\n#THREE\n");
    user = {{{}, L"PRINT"}, {{}, L"SAVE ALL"}};
    EXPECT_EQ(next_line(), "#ONE\n");
    EXPECT_THAT(shown(), ElementsAre("Not there", "Well done"));
    EXPECT_EQ(how_many_command_on_stack(), -1);
    user = {{{}, L"QUIT"}, {{}, L"QUIT"}, {{}, L"QUIT"}};
    EXPECT_EQ(next_line(), "#TWO\n");
    EXPECT_TRUE(user.empty());
    EXPECT_EQ(next_line(), ""); // no such item
    delete_menu(0);
}

TEST_F(TrailLesson, ChecksPicksInWindows) {
    begin("`user_pick 0.5 0.5 L `ignore `ignore `ignore 3\n0.25 0.25 L\n");
    user = {{{}, {}, 1, 1, 1}, {{}, {}, 2, 2, 1}, {{}, {}, 3, 3, 1}};
    vector point;
    int button;
    EXPECT_EQ(kov_get_pick(point, &button, 1, 0), 1);
    EXPECT_TRUE(user.empty());
    EXPECT_THAT(shown(), ElementsAre(incorrect, incorrect, "That was the last attempt. The training goes on."));
    EXPECT_EQ(get_input_mode(), static_cast<int>(input_modes::trail));
}

TEST_F(TrailLesson, AsksBehindStandardInputWithoutWindows) {
    set_graphics_type(0);
    begin("`user_pick 0.5 0.5 L\n0.5 0.5 L\n");
    next_line();
    EXPECT_EQ(get_input_mode(), static_cast<int>(input_modes::standard_input));
}

TEST_F(TrailLesson, TakesTheRightPickInAWindow) {
    graph_window *const window = get_window_address(0);
    const vector pixel = {100, 100, 0};
    vector place, lower, upper;
    map_point(window->inverse_pan_zoom_pixel, pixel, place);
    get_window_outline(window, lower, upper);
    begin("!!>file texts\n`user_pick " + std::to_string(place[0] / upper[0]) + " " +
          std::to_string(place[1] / upper[0]) + " R `text 3 `text 4\n0.25 0.25 L\n");
    user = {{{}, {}, 100, 100, 1}, {{}, {}, 500, 500, 2}, {{}, {}, 100, 100, 2}};
    vector point;
    int button;
    EXPECT_EQ(kov_get_pick(point, &button, 1, 0), 1);
    EXPECT_TRUE(user.empty());
    EXPECT_THAT(shown(), ElementsAre("Not there", "Not there", "Well done"));
}

TEST_F(TrailLesson, ShowsTheTargetAgainInAWindowThatIsRedrawn) {
    static int boxes;
    boxes = 0;
    graph_window *const window = get_window_address(0);
    window->functions.draw_filled_box = [](graph_window *, const float_point, const float_point) { return ++boxes; };
    begin("`user_pick 0.5 0.5 L\n0.25 0.25 L\n");
    next_line();
    EXPECT_EQ(boxes, 2);
    refresh_window(window, 2);
    EXPECT_EQ(boxes, 4);
    refresh_window(make_window(), 2);
    EXPECT_EQ(boxes, 4);
}

// Such an item runs while the pick is awaited, and is no answer.
TEST_F(TrailLesson, LetsTheUserScrollMenusDuringAPick) {
    begin("`user_pick 0.5 0.5 L\n0.25 0.25 L\n");
    narrow_trail_line line;
    trl_get(line);
    const std::vector<std::string> before = shown();
    EXPECT_EQ(process_async_command(input_command::pick), 1);
    EXPECT_EQ(shown(), before);
}

TEST_F(TrailLesson, LetsTheUserChooseItsWay) {
    begin("`menu_options WAYS LONG `cont_at long SHORT `cont_at short\n`menu_options BAD ONE TWO\n#ONE\n");
    EXPECT_EQ(next_line(), "");
    train_sp_functions(1);
    disarm_step_stop();
    begin("`menu_options WAYS LONG `cont_at long SHORT `cont_at short\n`display_menu WAYS\n#ONE\n`marker long\n#TWO\n"
          "`marker short\n#THREE\n");
    user = {{{}, L"SHORT"}};
    EXPECT_EQ(next_line(), "#THREE\n");
    EXPECT_EQ(number_active_menus(), -1);
}

TEST_F(TrailLesson, ChecksTexts) {
    begin("`user_input plan 7\nplan 7\n#NEXT\n");
    user = {{L"plan\r"}, {L"plan 7\r"}};
    wchar_t answer[40] = L"";
    EXPECT_EQ(msg_get(msg_line, answer, 40, "Enter file name "), 0);
    EXPECT_STREQ(answer, L"plan 7");
    EXPECT_EQ(shown().size(), 2u);
    EXPECT_EQ(get_input_mode(), static_cast<int>(input_modes::trail));
    EXPECT_EQ(next_line(), "#NEXT\n");
}

TEST_F(TrailLesson, BeginsNoStepWhileItAsksWhetherToGoOn) {
    begin("#ONE\n`user_input plan 7\nplan 7\n");
    EXPECT_EQ(next_line(), "#ONE\n");
    user = {{L"\r"}};
    EXPECT_EQ(trl_stop(), 1);
}

// Return goes on without stops, other answers go on to the next one.
TEST_F(TrailLesson, StopsWhereTheUserIsToLook) {
    begin("`pause\n#ONE\n`pause\n#TWO\n");
    user = {{L"\r"}, {L"e\r"}};
    EXPECT_EQ(next_line(), "#ONE\n");
    EXPECT_EQ(next_line(), "");
    EXPECT_TRUE(user.empty());

    begin("`pause\n#ONE\n"); // also when lessons are switched off
    user = {{L"x\r"}};
    EXPECT_EQ(next_line(), "#ONE\n");
    EXPECT_TRUE(user.empty());
}

TEST_F(TrailLesson, LeavesTrailAndGraphicsOn) {
    const int output = trl_enable_output(1), graphics = get_graphics_type();
    begin("`pause\n#ONE\n`graphics_stop\n#TWO\n");
    user = {{L"\r"}};
    EXPECT_EQ(next_line(), "#ONE\n");
    EXPECT_EQ(trl_enable_output(1), 1);
    EXPECT_EQ(next_line(), "#TWO\n");
    EXPECT_EQ(get_graphics_type(), 0);
    EXPECT_EQ(next_line(), "");
    EXPECT_EQ(get_graphics_type(), graphics);
    trl_enable_output(output);
}

TEST_F(TrailLesson, KeepsTheLastTwoHundredLines) {
    for (int i = 1; i <= 250; i++)
        train_msg_display_ws(std::to_wstring(i).c_str(), 0);
    const std::vector<std::string> lines = shown();
    EXPECT_EQ(lines.size(), 100u); // with an empty one between them
    EXPECT_EQ(lines.back(), "250");
    train_close_process(0);
}

TEST_F(TrailLesson, RefusesPlacesOutsideTheScreen) {
    const wchar_t *const words[] = {L"textwindow_hints", L"0.5", L"`ignore", L"40", L"60"};
    EXPECT_NE(printed_by([&] { train_set_typefile_params(5, words); }), "");
    EXPECT_EQ(get_training_window_place().rows, 24);
    EXPECT_EQ(train_set_typefile_params(3, words), 1);
    EXPECT_EQ(get_training_window_place().x, 0.5);
    train_set_typefile_params(0, nullptr);
}
