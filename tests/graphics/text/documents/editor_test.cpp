/*
 * Edits small files with koveditor and compares what is saved. The fixture's edit writes the text
 * and a trail of key codes, lets the editor read its keys from that trail, and returns the saved
 * file. Callbacks set in the fixture go to the editor, where they may refuse a step, close what is
 * edited or throw in the middle of it. The editor records a trail of its own, and the random tests
 * feed that back and expect the same text again.
 */
#include "base/function_registry.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "files/by_name/versioned_files.h"
#include "graphics/input.h"
#include "graphics/named_functions.h"
#include "graphics/text/documents/editor.h"
#include "graphics/text/documents/selection.h"
#include "graphics/toolkit_windows.h"
#include "graphics/trail.h"
#include "support/temporary_directory.h"

#include <cwchar>
#include <filesystem>
#include <random>

namespace {

constexpr int f1 = 281, f2 = 282, f5 = 285, f6 = 286, f7 = 287, f8 = 288, f9 = 289;
constexpr int up = 274, down = 275, right = 277, page_up = 315, page_down = 316;
// In a trail a key is its code on a line of its own, while range and click are followed by further
// lines with positions.
constexpr int escape = 296, enter = 13, backspace = 8, range = 1000, click = 999;

std::string key(int code) {
    return std::to_string(code) + "\n";
}
template <class... Keys> std::string keys(Keys... codes) {
    return (key(codes) + ...);
}
std::string typed(const char *text) {
    std::string lines;
    while (*text)
        lines += key(*text++);
    return lines;
}

// A user who marks what he likes, or loses his mark to another program, before each key; F1 is the last one.
struct {
    std::mt19937 random;
    int steps;
} user;

// Takes the place of the window's input function and returns 1 with a pick or 0 with a key. Keys
// use up steps and picks do not; once the steps are gone there are no more picks and F1 comes, so
// the edit ends.
int mark_or_type(graph_window *, int *id, double *, int *picked, int *, int *button, int *, const wchar_t **text,
                 menu_row *, resize_record **, input_event *) {
    constexpr int typed_keys[] = {f7, f7, f7, f8, f2, f5, up, down, right, 'x', backspace, enter};
    // The caller gets a pointer to this, so it has to outlive the call; the second element stays 0
    // and ends the text.
    static wchar_t key[2];
    const text_window &shown = *find_text_window(get_txt_tool_window());
    // Rows count from 1 and columns from 0. The texts have 8 lines of at most 9 characters, so
    // some cells lie outside them. Elements in braces are evaluated from left to right, so a seed
    // gives the same cells everywhere.
    const auto any_cell = [] { return text_cell{1 + int(user.random() % 12), int(user.random() % 16)}; };
    *id = -1;
    *picked = 0;
    if (user.random() % 4 == 0) txttool_unmark(shown.document);
    if (user.steps > 0 && user.random() % 2) {
        const text_cell from = any_cell(), to = any_cell();
        vector point = {from.column * shown.character_width, 0, 0}, lower, upper;
        get_window_outline(shown.window, lower, upper);
        // Measured down from the upper edge: row 1 lies half a line pitch below it, in the middle
        // of the row.
        point[1] = upper[1] - (from.row - 0.5) * text_row::pitch * shown.line_height;
        select_in_text(shown.window->drawing, point, pick_code::left, 1);
        if (user.random() % 4) txttool_mark(shown.document, std::min(from, to), std::max(from, to));
        *id = shown.window->drawing->id;
        *button = pick_code::left;
        return *picked = 1;
    }
    key[0] = user.steps-- > 0 ? typed_keys[user.random() % std::size(typed_keys)] : f1;
    *text = key;
    return 0;
}

} // namespace

class TextEditor : public ToolkitWindows {
protected:
    TextEditor() {
        bound::kov_exit.rebind(+[](int) { return 0; }); // or else a trail that doesn't fit ends the program
    }
    ~TextEditor() override {
        trl_close_input();
        set_input_mode(input_modes::interactive);
    }

    // What the file holds after a trail has edited it.
    std::string edit(const std::string &text, const std::string &trail, const wchar_t *save_name = L"text.txt") {
        get_text_selection() = {};
        write_file("text.txt", text);
        // F1 saves and ends the edit. The escape behind it is there for an edit that F1 does not
        // end, and abandons it.
        write_file("keys.txt", "!trail file version No. 873\n" + trail + keys(f1, escape));
        trl_open_output();
        trl_open_input(L"keys.txt");
        set_input_mode(input_modes::trail);
        EXPECT_EQ(koveditor(L"text.txt", save_name, callbacks), 1);
        return read_file(to_narrow(save_name).c_str());
    }

    // Each edit writes a new version.
    static std::string newest_trail() { return "trail.txt." + std::to_string(kov_file_highest_version("trail.txt")); }

    temporary_directory directory;
    std::vector<edit_callback> callbacks;
};

TEST_F(TextEditor, ChangesLinesByKeys) {
    const struct {
        const char *text;
        std::string trail;
        const char *result;
    } cases[] = {
        {"ab\n", keys(f2) + typed("x"), "xab\n"},
        {"ab\n", typed("x"), "ab\n"},                              // nothing is typed before F2
        {"ab\n", keys(f2, right, enter) + typed("x"), "a\nxb\n"},  // splits the line
        {"ab\ncd\n", keys(f2, right, backspace, down), "b\ncd\n"}, // and
        {"ab\ncd\n", keys(f2, down, backspace), "ab\ncd\n"},       // not over the beginning
        {"ab\ncd\nef\n", keys(down, f6), "ab\nef\n"},
        {"ab\n", keys(f6, f2) + typed("x") + keys(enter) + typed("y"), "x\ny\n"}, // a text that is empty
        {"", keys(f2) + typed("x"), "x\n"},
        {"ab\n", keys(f2) + typed("x") + keys(f5) + typed("y"), "xyab\n"}, // line numbers
        {"ab\ncd\n", keys(f2) + typed("x") + keys(escape), "ab\ncd\n"},
        {"\ta\tb\n\tc\n", keys(f2) + typed("x") + keys(down), "x\ta\tb\n\tc\n"}, // tabs stay
        {"ab\ncd\nab cd\n", keys(f9) + typed("cd") + keys(enter, f9, f9, f2) + typed("x"), "ab\ncd\nab xcd\n"},
        {"ab\ncd\n", keys(f9) + typed("zz") + keys(enter, f2) + typed("x"), "xab\ncd\n"},
        {"1\n2\n3\n4\n5\n6\n7\n8\n9\n10\n11\n12\n", keys(page_down, f6, page_up, up, f6),
         "2\n3\n4\n5\n6\n7\n8\n9\n10\n12\n"},
    };
    for (const auto &[text, trail, result] : cases)
        EXPECT_EQ(edit(text, trail), result) << trail;
}

// What the mouse selects is part of the trail, and a replay writes the same trail again.
TEST_F(TextEditor, CutsAndInsertsWhatWasSelected) {
    // A selection has the row and column of its beginning and end, counted from 0 with the end
    // left out, two more numbers, the number of lines and the lines. The \b keeps a line that
    // begins with ! from looking like a comment. Here F7 leaves "af", F8 puts the three lines
    // below it, and the click at row 3, column 1 places x behind the exclamation mark.
    const std::string trail =
        keys(range) + "0 1 2 1 0 0 3\nb\ncd\n\b!\n" + keys(f7, f8, click) + "3 1 3 1 0 0\n" + keys(f2) + typed("x");
    EXPECT_EQ(edit("ab\ncd\n!f\n", trail), "af\nb\ncd\n!x\n");
    EXPECT_NE(read_file(newest_trail().c_str()).find(trail), std::string::npos);

    const std::string cut = keys(range) + "0 1 1 1 0 0 2\nb\nc\n" + keys(f7, f2) + typed("x");
    EXPECT_EQ(edit("ab\ncd\n", cut), "axd\n") << "the cursor stands where the text was";
}

TEST_F(TextEditor, SelectionsThatDoNotFitTheTextAreRefused) {
    // In turn: a row behind the text, columns behind the line, an end before its beginning, too
    // few numbers, and no number.
    for (const char *selection : {"0 1 9 1 0 0 0\n", "0 3 0 4 0 0 0\n", "1 0 0 1 0 0 0\n", "0 0 0 1\n", "x\n"})
        EXPECT_EQ(edit("ab\ncd\n", keys(range) + selection + keys(f7, f7)), "ab\ncd\n") << selection;

    // Nor is anything cut off behind the 80th character.
    const std::string half(50, 'x'), text = half + "\n" + half + "\n";
    EXPECT_EQ(edit(text, keys(range) + "0 49 1 1 0 0 0\n" + keys(f7)), text);
}

TEST_F(TextEditor, ApplicationsMayRefuseSteps) {
    const auto refuse_x = [](int, const wchar_t *text, std::intptr_t) -> int { return !std::wcschr(text, L'x'); };
    const auto refuse = [](int, const wchar_t *, std::intptr_t) -> int { return 0; };
    // A result of 0 refuses the step. F6 is refused, and so is leaving "xab"; backspace takes the
    // x away, y makes it "yab", and now down is allowed. The last F6 is refused again.
    callbacks = {{edit_step::leave_line, refuse_x, 0}, {edit_step::delete_line, refuse, 0}};
    EXPECT_EQ(edit("ab\ncd\n", keys(f6, f2) + typed("x") + keys(down, backspace) + typed("y") + keys(down, f6)),
              "yab\ncd\n");
    callbacks = {{edit_step::begin_typing, refuse, 0}};
    EXPECT_EQ(edit("ab\n", keys(f2) + typed("x")), "ab\n");
}

// Which abandons the edit.
TEST_F(TextEditor, ApplicationsMayCloseWhatIsEdited) {
    const auto close = [](int document, const wchar_t *, std::intptr_t) { return txttool_close(document); };
    const auto delete_window = [](int document, const wchar_t *, std::intptr_t) {
        return txttool_win_delete(window_of_document(document)->window);
    };
    const struct {
        edit_step step;
        std::string trail;
    } cases[] = {{edit_step::begin_typing, keys(f2)},
                 {edit_step::store_line, keys(f2) + typed("x") + keys(enter)},
                 {edit_step::store_line, keys(f2) + typed("x") + keys(f9)},
                 {edit_step::store_line, keys(f2) + typed("x") + keys(range)},
                 {edit_step::delete_character, keys(f2, right, backspace)},
                 {edit_step::delete_line, keys(f6)},
                 {edit_step::leave_line, keys(f2, page_down)}};
    // The plus turns both closures into function pointers of one type, which the list in braces
    // needs.
    for (const auto &[step, trail] : cases)
        for (const auto function : {+close, +delete_window}) {
            callbacks = {{step, function, 0}};
            EXPECT_EQ(edit("ab\ncd\n", trail), "ab\ncd\n") << trail;
        }
}

TEST_F(TextEditor, KeepsWhatCouldNotBeSaved) {
    // The first F1 fails because there is no directory "later", and the edit goes on. F6 then
    // calls make_room, and the F1 that edit adds saves the text without its second line.
    const auto make_room = [](int, const wchar_t *, std::intptr_t) -> int {
        return std::filesystem::create_directory("later");
    };
    callbacks = {{edit_step::delete_line, make_room, 0}};
    EXPECT_EQ(edit("ab\ncd\n", keys(f2) + typed("x") + keys(f1, down, f6), L"later/text.txt"), "xab\n");
    EXPECT_NE(read_file(newest_trail().c_str()).find("later/text.txt was not saved"), std::string::npos);
}

TEST_F(TextEditor, ErrorsLeaveNothingOpen) {
    callbacks = {{edit_step::begin_typing, [](int, const wchar_t *, std::intptr_t) -> int { throw 1; }, 0}};
    // One fixture goes through all the rounds, so something left open by an exception would still
    // be there for the next edit.
    for (int i = 0; i < 7; i++)
        EXPECT_THROW(edit("ab\n", keys(f2)), int);
}

TEST_F(TextEditor, WhatIsTypedIsThereBeforeASelection) {
    EXPECT_EQ(edit("ab\ncd\n", keys(f2) + typed("x") + keys(range) + "1 0 1 1 0 0 1\nc\n" + keys(f7)), "xab\nd\n");
}

// Whatever the user does, the trail of it does the same again.
TEST_F(TextEditor, RandomKeysAreReplayedExactly) {
    const std::string steps[] = {typed("a"),
                                 typed("\1"),
                                 keys(enter),
                                 keys(up),
                                 keys(down),
                                 keys(right, right, right),
                                 keys(backspace),
                                 keys(page_down),
                                 keys(page_up),
                                 keys(f2),
                                 keys(f5),
                                 keys(f6),
                                 keys(range) + "0 0 0 0 3 2 1\nselected\n" + keys(f7),
                                 keys(f8),
                                 keys(f9) + typed("b") + keys(enter)};
    std::mt19937 engine(3);
    for (int run = 0; run < 30; run++) {
        std::string text, trail;
        for (int i = 0; i < 30; i++)
            text += std::string(engine() % 80, static_cast<char>('a' + i % 5)) + "\n";
        for (int i = 0; i < 200; i++)
            trail += steps[engine() % std::size(steps)];
        const std::string result = edit(text, trail), written = read_file(newest_trail().c_str());
        // edit puts a heading of its own in front, so the recorded one is cut off. The keys that
        // it adds at the end come after those that ended the recorded edit.
        ASSERT_EQ(edit(text, written.substr(written.find('\n') + 1)), result) << trail;
        EXPECT_EQ(read_file(newest_trail().c_str()), written);
    }
}

TEST_F(TextEditor, RandomMarksAreReplayedExactly) {
    use_device();
    get_current_window_address()->functions.get_buttons_pointers = mark_or_type;
    for (int run = 0; run < 50; run++) {
        // The run number seeds both the text and what the user does, so the number printed with a
        // failure is enough to repeat it.
        user = {std::mt19937(run), 30};
        std::string text;
        for (int i = 0; i < 8; i++)
            text += std::string(user.random() % 10, static_cast<char>('a' + i)) + "\n";
        get_text_selection() = {};
        write_file("text.txt", text);
        trl_open_output();
        // The replay in the previous round left trail mode on.
        set_input_mode(input_modes::interactive);
        ASSERT_EQ(koveditor(L"text.txt", L"text.txt"), 1);
        const std::string result = read_file("text.txt"), written = read_file(newest_trail().c_str());
        ASSERT_EQ(edit(text, written.substr(written.find('\n') + 1)), result) << run << '\n' << text << written;
    }
}
