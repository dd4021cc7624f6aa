#include "files/messages/colour_escapes.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/host/run_host.h"
#include "graphics/text/message_window.h"
#include "graphics/text/messages/application_calls.h"
#include "graphics/text/messages/scroll_bars.h"
#include "graphics/text/messages/window.h"
#include "graphics/toolkit.h"
#include "support/captured_output.h"
#include "support/temporary_directory.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace {

constexpr char no_path[] = "Not a valid path.", many_paths[] = "Not a uniq path.";
constexpr wchar_t no_path_text[] = L"There is no such directory.",
                  many_paths_text[] = L"This stands for more than one directory.";

class Messages : public MessageWindow {};

TEST_F(Messages, MoveUpWhenANewOneComesAndReplaceThemselvesWhenRepeated) {
    EXPECT_EQ(msg_put(no_path), 0);
    EXPECT_EQ(msg_put(many_paths), 0);
    EXPECT_THAT(lines(), ElementsAre(many_paths_text, no_path_text));
    taken();
    EXPECT_EQ(msg_put(many_paths), 0);
    EXPECT_THAT(taken(), ElementsAre(many_paths_text)); // the other line stays as it is
    EXPECT_THAT(lines(), ElementsAre(many_paths_text, no_path_text));
    disable_replace_next_msg();
    msg_put(many_paths);
    EXPECT_THAT(lines(), ElementsAre(many_paths_text, many_paths_text, no_path_text));
}

TEST_F(Messages, ShowNothingThatTheCatalogueLacksOrThatIsSwitchedOff) {
    EXPECT_EQ(msg_put("no such message"), -1);
    disable_msg_put(0);
    EXPECT_EQ(msg_put(no_path), 0);
    enable_msg_put(0);
    EXPECT_THAT(lines(), ElementsAre(L""));
    EXPECT_THAT(taken(), IsEmpty());
}

TEST_F(Messages, LeaveTheirLineWhenWipedButDoNotDouble) {
    msg_put(no_path);
    erprompt();
    EXPECT_THAT(lines(), ElementsAre(L"", no_path_text));
    msg_display_ws(no_path_text, 1);
    erprompt();
    EXPECT_THAT(lines(), ElementsAre(L"", no_path_text));
}

TEST_F(Messages, KeepTheAnswerBehindTheirQuestion) {
    msg_put(no_path);
    append_msg_input(L"", prompt_length());
    erprompt();
    EXPECT_THAT(lines(), ElementsAre(std::wstring(no_path_text) + L"<CR>"));
    msg_put(no_path); // asked again: the answer stays to be seen
    EXPECT_THAT(lines(), ElementsAre(no_path_text, std::wstring(no_path_text) + L"<CR>"));
    set_answer_read(); // a password, which isn't shown
    msg_put(no_path);
    EXPECT_THAT(lines(), ElementsAre(no_path_text, no_path_text, std::wstring(no_path_text) + L"<CR>"));
}

TEST_F(Messages, ShowSymbolsAsTheyWereTyped) {
    const wchar_t symbol[] = L"\1b\t\2";
    msg_put(no_path);
    taken();
    append_msg_input(symbol, prompt_length());
    erprompt();
    EXPECT_THAT(taken(), ElementsAre(std::wstring(no_path_text) + L"^Ab ^B"));
}

TEST_F(Messages, HaveAnswersBehindThem) {
    msg_display_ws(L"Name: ", 0);
    vector lower, upper, start;
    get_window_outline(window, lower, upper);
    double width, height;
    get_text_outline(window, L"Name: ", &width, &height);
    EXPECT_GT(width, 0);
    EXPECT_EQ(set_prompt_input_echo_point(start)[0], lower[0] + width);
}

TEST_F(Messages, AreCutAndNeverRefused) {
    msg_display_ws(std::wstring(700, L'm').c_str(), 0);
    EXPECT_EQ(lines()[0].size(), 256u);
    msg_putwstr(std::wstring(700, L'h').c_str(), 1, 0);
    EXPECT_EQ(taken().back().size(), 255u);
}

TEST_F(Messages, LeaveTheLineOfHelpEmptyOnceItWasWiped) {
    msg_putwstr(L"SAVE", 1, 0);
    display_message_and_help_window();
    EXPECT_THAT(taken(), Contains(L"SAVE"));
    msg_clear();
    display_message_and_help_window(); // it was covered
    EXPECT_THAT(taken(), Not(Contains(L"SAVE")));
}

TEST_F(Messages, ChangeTheirColoursOnTheWay) {
    static std::vector<int> colors;
    colors.clear();
    window->functions.set_text_color = [](graph_window *, int color) {
        colors.push_back(color);
        return 0;
    };
    const wchar_t text[] = {L'a', color_escape, L'5', L'b', L'c', color_escape, L'6', L'd', 0};
    msg_display_ws(text, 0);
    EXPECT_THAT(taken(), ElementsAre(L"a", L"bc", L"d"));
    EXPECT_THAT(colors, testing::IsSupersetOf({5, 6}));
    int has_colors = 0;
    get_cur_msg_line(&has_colors);
    EXPECT_EQ(has_colors, 1);
}

TEST_F(Messages, ScrollWithTheirBars) {
    for (int i = 1; i <= 20; i++)
        msg_display_ws((L"message " + std::to_wstring(i)).c_str(), 0);
    const msg_scroll_bar *const bar = window->scroll_bar;
    ASSERT_TRUE(bar && bar->window);
    const auto pick = [&](double y) {
        const vector point = {500, y, 0};
        return bar->window->immediate_pick(bar->window, point, 1, 1);
    };
    pick(bar->far_arrow.lower_left[1] + 10);
    EXPECT_EQ(lines()[1], L"message 18");
    EXPECT_EQ(bells(), 0);
    pick(bar->end);
    EXPECT_EQ(lines()[1], L"message 1");
    pick(bar->far_arrow.upper_right[1]);
    EXPECT_EQ(bells(), 1);
    pick(bar->start);
    EXPECT_EQ(lines()[1], L"message 19");
    const vector outside = {5000, 5000, 0};
    EXPECT_EQ(bar->window->immediate_pick(bar->window, outside, 1, 1), 0);
}

TEST_F(Messages, GoToStandardOutputWithoutGraphics) {
    set_graphics_type(0);
    EXPECT_EQ(printed_by([] { msg_put(no_path); }), "There is no such directory. \n");
}

TEST(MessagesOfTheToolkit, ComeBackWhenTheirWindowWasMadeAgain) {
    const temporary_directory directory;
    const std::string printed =
        run_host("graphics NO_GRAPHICS\n", "message Not a valid path.\nsay again\nresize 1 300 100\n", "--record");
    const std::string behind = printed.substr(printed.find("\nagain\n"));
    EXPECT_THAT(behind.substr(behind.find("create_window")), testing::HasSubstr("\"There is no such directory.\""));
}

TEST_F(Messages, FitTheBuffersOfApplications) {
    const temporary_directory directory;
    write_file("own.txt", "greet %0w\nGood morning %0w\n\nnext to it\n" + std::string(81, 'x') + "\n\n");
    EXPECT_EQ(kovmsg_print("own.txt", "greet %0w", L"you"), 0);
    EXPECT_EQ(lines()[0], L"Good morning you");
    kovmsg_buffer text;
    EXPECT_EQ(kovmsg_sprint(text, "greet %0w", std::wstring(67, L'y').c_str()), 0);
    EXPECT_EQ(std::wcslen(text), 80u);
    EXPECT_EQ(kovmsg_sprint(text, "next to it"), kovmsg_status::cut);
    EXPECT_EQ(std::wcslen(text), 80u);
    EXPECT_EQ(kovmsg_sprint(text, "nowhere"), kovmsg_status::no_such_message);
    EXPECT_EQ(kovmsg_print("own.txt", "nowhere"), 0);
    EXPECT_EQ(lines()[0], L"There is no message nowhere in the file own.txt.");
}

TEST_F(Messages, RingOnlyForAUserWhoIsThere) {
    msg_put(no_path);
    EXPECT_EQ(bells(), 1);
    set_input_mode(input_modes::trail);
    EXPECT_EQ(bell_able(), 0);
    set_input_mode(input_modes::interactive);
    set_bell_flag(0);
    EXPECT_EQ(bell_able(), 0);
    bell_set();
    EXPECT_EQ(printed_by([] { ring_terminal_bell(0); }), "ring_terminal_bell:  error - # iterations <= 0\n");
    EXPECT_EQ(bells(), 1);
}

} // namespace
