/*
 * Asks questions through confirm_tool, kovconfirm and kovmenu_confirm, answers them with scripted
 * keys, picks or replayed trails, and compares the answers with what the trail records.
 * confirm_tool answers with the position of the choice counted from 1, so No is 2 in yes_or_no.
 * Typed answers come from the queue behind keys(), which a test fills before it asks; some tests
 * replace a window's functions to answer with a pick or to interfere while a question waits.
 */
#include "graphics/commands.h"
#include "graphics/draw_primitives.h"
#include "graphics/named_functions.h"
#include "graphics/text/tools/confirm_menu.h"
#include "graphics/text/tools/confirm_tool.h"
#include "graphics/text/tools/recorded_tool.h"
#include "graphics/tools.h"
#include "math/matrix4.h"

namespace {

constexpr const char *yes_or_no[] = {"Yes", "No"};

class ConfirmTool : public RecordedTool {
protected:
    // The keys are queued first, because confirm_tool returns only once it has an answer.
    // by_default counts from 1 like the answer, and 0 means that there is no default.
    static int ask(const std::wstring &typed, std::span<const char *const> choices, int by_default) {
        keys() = typed;
        return confirm_tool("Save it?", choices, by_default);
    }
};

TEST_F(ConfirmTool, TakesAChoiceItsBeginningOrTheDefault) {
    constexpr const char *alike[] = {"Save", "Save all", "Quit"};
    constexpr const char *six[] = {"a", "b", "c", "d", "e", "f"};
    // In the row with deletions, \b and \x7f take back x and n, so that yes remains and the answer
    // is 1. In the row with six choices, f is refused because it stands behind the fourth, and d
    // then gives 4.
    const struct {
        const wchar_t *typed;
        std::span<const char *const> choices;
        int by_default, answer;
    } cases[] = {
        {L"y\r", yes_or_no, 2, 1},
        {L"\r", yes_or_no, 2, 2},
        {L"\rno\r", yes_or_no, 0, 2},        // without a default it asks again,
        {L"maybe\rN\r", yes_or_no, 1, 2},    // and when nothing fits,
        {L"s\rq\r", alike, 1, 3},            // or too much
        {L"Save\r", alike, 3, 1},            // what fits exactly comes first
        {L"nx\b\x7fyes\r", yes_or_no, 2, 1}, // deleted characters
        {L"f\rd\r", six, 1, 4},              // there are four at most
        {L"n\no\r", yes_or_no, 1, 2},        // pasted in two lines
    };
    for (const auto &expected : cases) {
        EXPECT_EQ(ask(expected.typed, expected.choices, expected.by_default), expected.answer) << expected.typed;
        // Nothing typed may be left over for the next question, and the base window must be the
        // current one again.
        EXPECT_EQ(keys(), L"");
        EXPECT_EQ(get_current_window_ptr(), get_base_window_ptr());
    }
}

// Whatever the question is about may stand in them.
TEST_F(ConfirmTool, AndOtherQuestionsComeBeforeTheWindowsThatTheUserCloses) {
    // Keeps the function that delivers the keys, so that close_all can pass the call on. Both
    // statics are there because close_all has to become a plain function pointer and so cannot
    // capture.
    static const auto type_key = window->functions.get_buttons_pointers;
    static int view;
    view = make_window()->drawing->id;
    enter_base_window();
    occupy_window(get_base_window_ptr(), 3, L"part");
    // Tries to close the base window and the view each time input is wanted, expects a refusal,
    // and then fetches the key as usual, so the question still gets its answer.
    const auto close_all = [](graph_window *asked, int *id, double *point, int *picked, int *inside, int *button,
                              int *held, const wchar_t **typed, menu_row *row, resize_record **resized,
                              input_event *event) {
        wchar_t closing[2];
        for (const int closed : {0, view})
            EXPECT_EQ(delete_application_window(get_window_address(closed), closing), 0);
        return type_key(asked, id, point, picked, inside, button, held, typed, row, resized, event);
    };
    for (graph_window *each = get_first_window(); each; each = each->next)
        each->functions.get_buttons_pointers = close_all;
    for (const int command : {input_command::typed, input_command::waiting}) { // an item that runs at once has none
        set_current_cmd(command);
        wchar_t text[40];
        keys() = L"a\r";
        EXPECT_EQ(msg_get(msg_line, text, 40, nullptr), 0);
        EXPECT_STREQ(text, L"a");
        EXPECT_EQ(ask(L"n\r", yes_or_no, 1), 2);
    }
    // One bell for each refusal: 2 command modes, 2 questions in each, 2 keys for a question and 2
    // windows for a key make 16.
    EXPECT_EQ(bells(), 16);
    EXPECT_TRUE(is_window_id_valid(view));
    EXPECT_TRUE(taken_window(get_window_address(0)));
    // The refused closings must not leave a command behind on the stack either.
    EXPECT_LT(how_many_command_on_stack(), 0);
}

TEST_F(ConfirmTool, AsksAfterAnErrorAsBefore) {
    // Taken after the fixture has bound its own function, so this is the one to put back. The
    // question asked afterwards shows that the exception left no half-open question behind.
    const auto make_table = kov_call("dep_copy_graphics_fns");
    bound::dep_copy_graphics_fns.rebind(+[](graph_fns *) -> int { throw std::runtime_error("no window"); });
    EXPECT_THROW(ask(L"", yes_or_no, 1), std::runtime_error);
    kov_rebind("dep_copy_graphics_fns", make_table);
    EXPECT_EQ(ask(L"n\r", yes_or_no, 1), 2);
}

TEST_F(ConfirmTool, StandsInTheTrailWithItsAnswer) {
    EXPECT_EQ(ask(L"x\rn\r", yes_or_no, 1), 2);
    const std::string recorded = trail();
    // The question comes first, then each line typed, even the x that was refused, and last the
    // answer by its number.
    EXPECT_EQ(recorded, "!Save it?\nx\nn\n@ confirm 2\n");
    replay(recorded);
    // No keys are queued, so the answer can only come from the trail, and the replay must write
    // the same records again.
    EXPECT_EQ(ask(L"", yes_or_no, 1), 2);
    EXPECT_EQ(trail(), recorded);

    replay("@ confirm 1\nnext\n"); // one that was asked in another way
    set_allow_confirm_window(0);
    // With the confirm window switched off, the given function answers 7, not the recorded 1. The
    // record is still passed over, so that the next reader finds its own line.
    EXPECT_EQ(kovconfirm("Save it?", yes_or_no, 1, [](const char *) { return 7; }), 7);
    set_allow_confirm_window(1);
    trail_line line;
    EXPECT_STREQ(trl_look_ws(line), L"next\n");
}

// The middle of the second box, from the layout that the user sees: 5 + 17 + 6 characters to the right.
TEST_F(ConfirmTool, TurnsAPickIntoItsChoice) {
    window->functions.get_buttons_pointers = [](graph_window *current, int *id, double *point, int *picked, int *inside,
                                                int *button, int *, const wchar_t **typed, menu_row *, resize_record **,
                                                input_event *) {
        double width, height;
        get_text_outline(current, L"Z", &width, &height);
        // The point is worked out in the units of the text and then turned into pixels, as a
        // device would report it. With a Z 10 wide and 20 high it is (280, 39) before the
        // conversion.
        const vector middle = {28 * width, 1.5 * 1.3 * height, 0};
        point2_x_matrix4(current->pan_zoom_pixel, middle, point);
        *id = current->id;
        *typed = nullptr;
        *button = pick_code::left;
        return *picked = *inside = 1;
    };
    EXPECT_EQ(ask(L"", yes_or_no, 1), 2);
    // A pick is recorded by the label of its choice, in the place where a typed answer would
    // stand.
    EXPECT_EQ(trail(), "!Save it?\nNo\n@ confirm 2\n");
}

class ConfirmMenu : public RecordedTool {};

TEST_F(ConfirmMenu, AnswersFromTheTrail) {
    replay("#CONFIRM\n#CANCEL\n");
    EXPECT_EQ(kovmenu_confirm(), 1);
    EXPECT_EQ(kovmenu_confirm(), 0);
    EXPECT_EQ(trail(), "#CONFIRM\n#CANCEL\n");
}

TEST_F(ConfirmMenu, KeepsACommandForLaterUnlessItIsCancelled) {
    for (const bool is_confirmed : {true, false}) {
        // A command that was already waiting survives a confirmation and is dropped by a cancel.
        push_command_on_stack("Elsewhere", 0);
        replay(is_confirmed ? "#CONFIRM\n" : "#CANCEL\n");
        EXPECT_EQ(kovmenu_confirm(), is_confirmed);
        EXPECT_STREQ(what_is_next_command(), is_confirmed ? "Elsewhere" : "");
        kovmenu_no_exit(0);
    }
}

} // namespace
