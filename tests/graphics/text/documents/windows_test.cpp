#include "graphics/text/documents/windows.h"

#include "base/function_registry.h"
#include "base/system_info.h"
#include "graphics/draw_context.h"
#include "graphics/marked_text.h"
#include "graphics/menus.h"
#include "graphics/named_functions.h"
#include "graphics/text/answers/line_editor.h"
#include "graphics/text/documents/selection.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit_windows.h"

#include <set>
#include <utility>

using testing::ElementsAre;

namespace {

std::vector<std::wstring> drawn_texts;

int write_down(graph_window *, const float *, const wchar_t *text) {
    // Empty texts are left out, so the expectations list only rows that have letters.
    if (*text) drawn_texts.push_back(text);
    return 0;
}

} // namespace

// Twenty lines, "1" to "20", in a window of five rows.
class TextWindows : public ToolkitWindows {
protected:
    TextWindows() {
        use_device();
        std::vector<text_line> lines(20);
        for (int i = 0; i < 20; i++)
            std::swprintf(lines[i], longest_line, L"%d", i + 1);
        document = txttool_array_open(lines.data(), 20);
        window = txttool_win_create(5, 40, 0.2, 0.2, 1, nullptr, 1);
        txttool_attach_window(document, window);
        txttool_disp_prompt(document, L"prompt");
        window->drawing->functions.horchar = write_down;
        // The list and the selection outlive a fixture, so what an earlier test left in them has
        // to go first.
        drawn().clear();
        get_text_selection() = {};
    }
    ~TextWindows() override { txttool_close(document); }

    static std::vector<std::wstring> drawn() { return std::exchange(drawn_texts, {}); }

    text_window &shown() const { return *find_text_window(window); }

    int document;
    kov_window *window;
};

TEST_F(TextWindows, ShowALineWhereItIsAskedFor) {
    txttool_display(document, 9, text_view::first);
    EXPECT_THAT(drawn(), ElementsAre(L"10", L"11", L"12", L"13", L"14", L"prompt"));
    txttool_display(document, 9, text_view::last);
    EXPECT_THAT(drawn(), ElementsAre(L"6", L"7", L"8", L"9", L"10", L"prompt"));
    txttool_disp_number(document, 1);
    txttool_display(document, 19, text_view::first);
    // A line number fills eight characters, six for the right-aligned number and two blanks, and
    // the text follows.
    EXPECT_THAT(drawn(), ElementsAre(L"    20  20", L"prompt"));
    txttool_display(document, 20, text_view::first);
    EXPECT_THAT(drawn(), ElementsAre(L"prompt"));
}

TEST_F(TextWindows, ShowAllOfALineUnlessItsNumberTakesRoom) {
    const std::wstring longest(longest_line, L'x');
    txttool_set_current_line(document, 19);
    txttool_replace_line(document, longest.c_str());
    txttool_display(document, 19, text_view::first);
    EXPECT_THAT(drawn(), ElementsAre(longest, L"prompt"));
    txttool_disp_number(document, 1);
    txttool_display(document, 19, text_view::first);
    // Without a number the whole line is drawn, though the window was made 40 columns wide. With
    // one, 40 characters of text follow the eight of the number.
    EXPECT_THAT(drawn(), ElementsAre(L"    20  " + longest.substr(0, 40), L"prompt"));
}

TEST_F(TextWindows, KeepTheColourThatTheyWereMadeWith) {
    // Static, because a lambda that becomes a plain function pointer can't capture.
    static std::set<int> colors;
    colors.clear();
    window->drawing->functions.horchar = [](graph_window *, const float *, const wchar_t *) {
        colors.insert(get_text_color());
        return 0;
    };
    // Another colour is made current before drawing, so text drawn in the current colour instead
    // of the window's own would show up in the set.
    set_text_color(shown().text_color + 1);
    txttool_display(document, 0, text_view::first);
    EXPECT_THAT(colors, ElementsAre(shown().text_color));
}

TEST_F(TextWindows, FollowTheHighlightedLine) {
    const struct {
        int highlighted;
        std::vector<std::wstring> drawn;
    } steps[] = {
        {2, {L"1", L"3"}}, // the old and the new one
        {10, {L"10", L"11", L"12", L"13", L"14", L"prompt"}},
        {8, {L"6", L"7", L"8", L"9", L"10", L"prompt"}},
        {0, {L"1", L"2", L"3", L"4", L"5", L"prompt"}},
    };
    for (const auto &[highlighted, texts] : steps) {
        txttool_set_hlighted_line(document, highlighted);
        txttool_display(document, 0, text_view::highlighted);
        EXPECT_EQ(drawn(), texts) << highlighted;
    }
}

TEST_F(TextWindows, ScrollByStepsAndFractions) {
    constexpr int up = 1, down = -1;
    constexpr double end = 0, near_start = 0.75;
    // Either a step or a fraction is given and the other is null; the result is the first visible
    // line.
    const auto scroll = [this](const int *step, const double *fraction) {
        scroll_txttool_window(window->drawing, step, fraction);
        return txttool_get_first_screen_line(document);
    };
    EXPECT_EQ(scroll(&up, nullptr), 0);
    EXPECT_EQ(scroll(&down, nullptr), 1);
    EXPECT_EQ(scroll(nullptr, &near_start), 5);
    EXPECT_EQ(scroll(nullptr, &end), 19);
    EXPECT_EQ(scroll(&down, nullptr), 19);
}

TEST_F(TextWindows, TheMouseSelectsInTheTextThatIsEdited) {
    linedit_data editor = {};
    shown().edited_line = &editor;
    txttool_display(document, 9, text_view::first);
    // Turns a place in the text into a point, makes sure that the point leads back to the same
    // place, and uses the button there.
    const auto use_button = [this](const text_place &place, int button, int pressed) {
        vector point;
        txttool_find_x_y(shown(), place, point);
        EXPECT_EQ(txttool_find_row_col(shown(), point), place);
        select_in_text(window->drawing, point, button, pressed);
    };
    // Nothing is selected before the first press.
    EXPECT_EQ(select_from_txttool_window(window), nullptr);
    use_button({12, 1}, 1, 1);
    EXPECT_EQ(*select_from_txttool_window(window), selection_key::click);
    use_button({13, 1}, pick_code::released_middle, 0); // which pastes
    EXPECT_EQ(*select_from_txttool_window(window), selection_key::click);
    use_button({10, 1}, 8, 0);
    EXPECT_EQ(*select_from_txttool_window(window), selection_key::range);
    EXPECT_TRUE(record_selection(*get_document(document), selection_key::range));
    EXPECT_THAT(get_text_selection().copied, ElementsAre(L"1", L"12", L"1"));

    use_button({12, 9}, 1, 1); // behind the ends of both lines
    use_button({13, 9}, 8, 0);
    EXPECT_TRUE(record_selection(*get_document(document), selection_key::range));
    // Column 9 is behind both "13" and "14", so nothing remains of the first and all of the second
    // is taken.
    EXPECT_THAT(get_text_selection().copied, ElementsAre(L"", L"14"));

    // A press beside the text takes the mark away, and from there nothing is selected.
    vector prompt;
    place_of_prompt(shown(), prompt);
    select_in_text(window->drawing, prompt, 1, 1);
    EXPECT_FALSE(is_marked(shown()));
    use_button({12, 1}, 8, 0);
    EXPECT_EQ(select_from_txttool_window(window), nullptr);

    // So does another program in which something is marked, but not what a replay has marked.
    use_button({10, 1}, 1, 1);
    use_button({12, 1}, 8, 0);
    const int mode = get_input_mode();
    set_input_mode(input_modes::trail);
    txttool_unmark(document);
    EXPECT_TRUE(is_marked(shown()));
    set_input_mode(mode);
    txttool_unmark(document);
    EXPECT_EQ(select_from_txttool_window(window), nullptr);
    // The editor is a local variable and is gone before the fixture's destructor closes the
    // document, so the window must not keep its address.
    shown().edited_line = nullptr;
}

TEST_F(TextWindows, GiveTheEditorWhatIsMarkedAndNoLineNumbers) {
    txttool_disp_number(document, 1);
    txttool_set_current_line(document, 11);
    txttool_display(document, 9, text_view::first);
    const vector start = {};
    const auto typed = setup_linedit_data(window, start, L"    12  ", L"typed", 40, 0, 1);
    shown().edited_line = typed.get();
    EXPECT_EQ(txttool_get_shown_row(document, 1).text, L"    10  10");
    EXPECT_EQ(txttool_get_shown_row(document, 3).text, L"    12  typed");
    EXPECT_EQ(txttool_get_shown_row(document, 7).text, L"prompt");

    const auto mark = [this](const text_cell &from, const text_cell &to) {
        vector point;
        txttool_find_x_y(shown(), {txttool_get_first_screen_line(document), 0}, point);
        // A press at the start of the first visible line comes before each mark, so that no
        // earlier mark has a part in the result.
        select_in_text(window->drawing, point, pick_code::left, 1);
        txttool_mark(document, from, to);
        EXPECT_TRUE(record_selection(*get_document(document), selection_key::range));
        return get_text_selection().copied;
    };
    // Columns count from 0 and include the eight characters of the number. In "    10  10" column
    // 9 is the last "0"; in the next row only the "1" at column 8 lies before column 9.
    EXPECT_THAT(mark({1, 9}, {2, 9}), ElementsAre(L"0", L"1"));
    // Drops what marking has drawn, so that the next expectation sees the refresh alone.
    drawn();
    txttool_refresh(window); // when it was covered
    EXPECT_THAT(drawn(), testing::IsSupersetOf({L"0", L"1"}));
    // A start inside the number is moved to where the text begins, at column 8, so no digit of the
    // number is copied.
    EXPECT_THAT(mark({1, 2}, {1, 10}), ElementsAre(L"10"));
    txttool_display(document, 18, text_view::first);
    EXPECT_THAT(mark({1, 8}, {5, 3}), ElementsAre(L"19", L"20")) << "to the end of the text";
    shown().edited_line = nullptr;
}

TEST_F(TextWindows, WithLineNumbersFindTheLetterThatIsClicked) {
    txttool_disp_number(document, 1);
    vector point;
    for (const text_place place : {text_place{0, 0}, text_place{3, 1}}) {
        txttool_find_x_y(shown(), place, point);
        EXPECT_EQ(txttool_find_row_col(shown(), point), place);
    }
    txttool_find_x_y(shown(), {0, 0}, point);
    // Column 0 is the first letter of the text, which begins behind the eight characters of the
    // number.
    EXPECT_NEAR(point[0], 8 * shown().character_width, 1e-9);
}

TEST_F(TextWindows, FindTheLetterThatIsClickedAmongWideOnes) {
    // Makes each character above 0xFF two units wide and all others one, so that widths don't
    // depend on a real font.
    bound::dep_get_text_outline.rebind(+[](int, const wchar_t *text, double *width, double *) {
        for (*width = 0; *text; text++)
            *width += *text > 0xFF ? 2 : 1;
        return 0;
    });
    txttool_set_current_line(document, 0);
    txttool_replace_line(document, L"\u65E5\u672C\u8A9E text");
    for (const int has_number : {0, 1}) {
        txttool_disp_number(document, has_number);
        // The text has three wide letters and five narrow ones; columns 8 to 11 lie behind its end
        // and count as one wide each.
        for (int column = 0; column < 12; column++) {
            vector point, next;
            txttool_find_x_y(shown(), {0, column}, point);
            txttool_find_x_y(shown(), {0, column + 1}, next);
            EXPECT_NEAR((next[0] - point[0]) / shown().character_width, column < 3 ? 2 : 1, 1e-9) << column;
            // The middle of a letter must lead back to that letter. For column 1 it is 3 widths
            // from the start of the text, where a count of equal widths would find column 3.
            point[0] = (point[0] + next[0]) / 2;
            EXPECT_EQ(txttool_find_row_col(shown(), point).column, column);
        }
    }
    // The replacement isn't tied to the fixture; left in place, it would measure text for later
    // tests too.
    bound::dep_get_text_outline.rebind(nullptr);
}

TEST_F(TextWindows, CloseOnlyWhenTheirOwnerAgrees) {
    // Without a close function nobody agrees, and the answer is 0.
    EXPECT_EQ(txttool_wm_close(window), 0);
    shown().close = [](text_window &) { return 1; };
    EXPECT_EQ(txttool_wm_close(window), 1);
    shown().is_blocking = false;
    // The owner still agrees, but for a window that isn't blocking the answer is 0; txttool_closed
    // then takes it off the screen.
    EXPECT_EQ(txttool_wm_close(window), 0);
    EXPECT_EQ(txttool_closed(window), 1);
    EXPECT_THAT(the_device().unmapped, ElementsAre(window->drawing->id));
    // The base window is no text window, so it isn't closed this way.
    EXPECT_EQ(txttool_wm_close(get_base_window_ptr()), 0);
}

// The next window may have the address, and the next document the number of the one before.
TEST_F(TextWindows, OfClosedDocumentsAreForgotten) {
    kov_rid_edit_window(window);
    txttool_close(document);
    const text_line line = L"new";
    ASSERT_EQ(txttool_array_open(&line, 1), document);
    // Only a window at the old address can show whether the old entry is gone, so with another
    // address the test is skipped.
    if (create_window("TEXT", window_kind::text_tool, nullptr) != window)
        GTEST_SKIP() << "the sanitizer gives no address twice";
    // Both the address and the document number are in use again, and still they must not be
    // linked.
    EXPECT_EQ(txttool_id_from_window(window), -1);
}

// Whoever deletes a window without asking leaves the document without one.
TEST_F(TextWindows, MayBeDeletedByOthers) {
    kov_rid_edit_window(window);
    // The document is still open, but without a window there is nothing to display or delete, and
    // both calls return 0.
    EXPECT_EQ(txttool_display(document, 0, text_view::first), 0);
    EXPECT_EQ(txttool_win_delete(window), 0);
    window = txttool_win_create(5, 40, 0.2, 0.2, 0, nullptr, 1);
    EXPECT_EQ(txttool_id_from_window(window), -1);
    EXPECT_EQ(txttool_attach_window(document, window), 1);
}

TEST_F(TextWindows, StandWhereTheOneBeforeStood) {
    // Moved away from where the fixture put it, so that the next window can't match by its own
    // arguments.
    window->drawing->canvas.x = 70;
    text_window_place place;
    ASSERT_EQ(txttool_get_posn_data(document, &place), 0);
    txttool_set_posn_data(place);
    kov_window *const next = txttool_win_create(9, 9, 0, 0, 0, nullptr, 1);
    EXPECT_NEAR(next->drawing->canvas.x, 70, 40) << "but for the frame";
    EXPECT_NEAR(next->drawing->canvas.width, window->drawing->canvas.width, 1);
    // The 9 rows asked for give way to the 5 of the remembered place.
    EXPECT_EQ(find_text_window(next)->rows, 5);
    EXPECT_EQ(txttool_get_posn_data(-1, &place), 92);
}

// Others are only read, when the user works in several windows.
TEST_F(TextWindows, TakePicksForWhoeverAsksForALine) {
    // Answers each request at once with a press of button 1 at the point (5, 5), in whichever
    // window is asked.
    window->drawing->functions.get_buttons_pointers = [](graph_window *shown, int *id, double *point, int *, int *,
                                                         int *button, int *, const wchar_t **, menu_row *,
                                                         resize_record **, input_event *) -> int {
        *id = shown->id;
        point[0] = point[1] = 5;
        return *button = 1;
    };
    set_multiple_windows(1);
    enter_base_window();
    int line = -1;
    EXPECT_EQ(select_txt_tool_line(document, &line), 0);
    // Switched off before the checks, so that the setting doesn't reach later tests.
    set_multiple_windows(0);
    EXPECT_EQ(line, 0);
    // The base window was entered before the selection and is current again after it.
    EXPECT_EQ(kov_get_current_window(), 0);
}

// It has an id of its own, beyond those of views.
TEST_F(TextWindows, AreRedrawnAndDeletedWithTheOthersAlsoWhenTheyStayOpen) {
    txttool_win_delete(window);
    window = txttool_win_create(5, 40, 0.2, 0.2, 1, nullptr, 0);
    txttool_attach_window(document, window);
    txttool_disp_prompt(document, L"prompt");
    window->drawing->functions.horchar = write_down;
    // Redrawing all windows reaches text windows through this function, so it must be set before
    // the call below.
    set_refresh_func(refresh_text_tool, [](const refresh_target &target) { return txttool_refresh(target.window); });
    drawn();
    kov_all_refresh_window();
    EXPECT_THAT(drawn(), ElementsAre(L"1", L"2", L"3", L"4", L"5", L"prompt"));
    // The id is taken while the window exists, because its pointer can't be used after the
    // termination.
    const int id = get_window_id(window);
    kov_tool_terminate();
    EXPECT_FALSE(is_window_id_valid(id));
}
