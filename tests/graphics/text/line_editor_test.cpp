#include "graphics/text/answers/line_editor.h"

#include "base/function_registry.h"
#include "files/messages/colour_escapes.h"
#include "graphics/draw_primitives.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/text/answers/keys.h"
#include "graphics/text/message_window.h"

#include <algorithm>
#include <cmath>
#include <random>

using testing::ElementsAre;

namespace {

class LineEditor : public MessageWindow {
protected:
    LineEditor() {
        vector lower, upper;
        get_window_outline(window, lower, upper);
        columns = static_cast<int>(0.95 * (upper[0] - lower[0]) / width_of_w());
    }

    void begin(const wchar_t *prompt, const wchar_t *input, int max_length = 100, int echo = 1) {
        const int length = static_cast<int>(std::wcslen(prompt) + std::wcslen(input));
        editor = setup_linedit_data(window, start, prompt, input, max_length, length, echo);
    }

    // How many of the keys were refused. The arrow with a 512 in front goes all the way.
    int press(std::initializer_list<int> pressed) {
        int refused = 0, before = 0;
        for (const int key : pressed) {
            refused += graphics_gets_process_key(editor.get(), key, before) != 0;
            before = key;
        }
        return refused;
    }
    int press(const std::wstring &text) {
        int refused = 0;
        for (const wchar_t key : text)
            refused += press({key});
        return refused;
    }
    std::wstring input() const { return linedit_return_string(editor.get()); }

    // What the window shows of the line.
    std::wstring shown() const {
        taken();
        refresh_linedit_line(editor.get());
        std::wstring line;
        for (const std::wstring &run : taken())
            line += run;
        return line;
    }

    static constexpr vector start = {0, 1, 0};
    std::unique_ptr<linedit_data> editor;
    int columns;

private:
    double width_of_w() {
        double width, height;
        get_text_outline(window, L"W", &width, &height);
        return width;
    }
};

TEST_F(LineEditor, EditsBehindThePromptOnly) {
    begin(L"Name: ", L"plan");
    EXPECT_EQ(press(L" 8"), 0);
    EXPECT_EQ(press({key_code::left, key_code::backspace, '-'}), 0);
    EXPECT_EQ(input(), L"plan-8");
    EXPECT_EQ(press({key_code::control_prefix, key_code::left}), 0);
    EXPECT_EQ(press({'x', key_code::backspace, key_code::left, key_code::up}), 4);
    EXPECT_EQ(press({key_code::control_prefix, key_code::right, key_code::right, '!'}), 1);
    EXPECT_EQ(input(), L"plan-8!");
    EXPECT_EQ(press({key_code::f5, key_code::page_up}), 2) << "keys without a character";
    EXPECT_EQ(press(keys_of_text(L"\u0119\u3042")), 0) << "the first one has the code of F1";
    EXPECT_EQ(input(), L"plan-8!\u0119\u3042");
    EXPECT_EQ(press(std::wstring(10, key_code::del)), 1);
    EXPECT_EQ(input(), L"");
}

TEST_F(LineEditor, TakesAControlCharacterAsOneThatIsTwoWide) {
    begin(L"", L"");
    press({'a', key_code::control_a, 'b', key_code::control_b});
    EXPECT_EQ(shown(), L"a^Ab^B");
    press({key_code::left, key_code::left, key_code::backspace});
    EXPECT_EQ(input(), std::wstring({L'a', L'b', key_code::control_b}));
}

TEST_F(LineEditor, HoldsNoMoreThanItsCallerHasRoomFor) {
    begin(L"? ", L"", 4);
    EXPECT_EQ(press(L"abcd"), 1);
    EXPECT_EQ(input(), L"abc");
    for (const int length : {0, 1}) {
        begin(L"? ", L"", length);
        EXPECT_EQ(press(L"ab"), 2);
        EXPECT_EQ(press({key_code::left}), 0);
    }
    std::wstring text;
    EXPECT_EQ(graphics_edit_string(window, start, text, 2000, L"", 1), 26);
}

TEST_F(LineEditor, ScrollsALineThatIsTooWideSoThatTheCursorIsSeen) {
    begin(L"> ", L"", 1999);
    std::wstring typed;
    for (int i = 0; i < columns + 50; i++)
        typed += static_cast<wchar_t>(L'a' + i % 26);
    EXPECT_EQ(press(typed), 0);
    EXPECT_TRUE(typed.ends_with(shown().substr(0, 20)) || typed.find(shown()) != typed.npos);
    EXPECT_EQ(editor->end, static_cast<int>(typed.size()) + 2);
    const int first = editor->first;
    EXPECT_GT(first, 40);
    for (int i = 0; i < columns; i++)
        press({key_code::left});
    EXPECT_EQ(editor->first, editor->cursor);
    press({key_code::left});
    EXPECT_EQ(editor->first, editor->cursor);
    press({key_code::control_prefix, key_code::left});
    EXPECT_TRUE(shown().starts_with(L"> abc"));
    EXPECT_EQ(input(), typed);
}

// The device as a row of characters, of which the cursor lights one.
struct character_row {
    static constexpr int pixels_each = 8;
    std::wstring text = std::wstring(3000, L' ');
    int lit = -1, color = 0;

    void clear(const float *from, const float *to) {
        const int first = column(from), end = column(to);
        std::fill(text.begin() + first, text.begin() + end, L' ');
        if (lit >= first && lit < end) lit = -1;
    }
    static int column(const float *pixel) { return static_cast<int>(std::lround(pixel[0] / pixels_each)); }
};
character_row row;

int measure_for_row(int, const wchar_t *text, double *width, double *height) {
    *width = character_row::pixels_each * static_cast<double>(std::wcslen(text));
    *height = 13;
    return 1;
}

TEST_F(LineEditor, KeepsLineCursorAndWindowTogetherWhateverIsTyped) {
    row = {};
    window->functions.horchar = [](graph_window *, const float *at, const wchar_t *text) {
        row.text.replace(character_row::column(at), std::wcslen(text), text);
        return 0;
    };
    window->functions.clear_block = [](graph_window *, const float *from, const float *to) {
        row.clear(from, to);
        return 0;
    };
    window->functions.set_color = [](graph_window *, int color) { return row.color = color; };
    window->functions.draw_filled_box = [](graph_window *, const float *from, const float *to) {
        constexpr int background = 3;
        row.clear(from, to);
        if (row.color != background) row.lit = character_row::column(from);
        return 0;
    };
    bound::dep_get_text_outline.rebind(measure_for_row);
    std::mt19937 random(5);
    std::wstring expected;
    std::size_t cursor = 0;
    begin(L"Name: ", L"", 1500);
    for (int step = 0; step < 5000; step++) {
        const int choice = static_cast<int>(random() % 100);
        // Long runs of the same kind, so that the line grows, scrolls and shrinks again.
        const int growing = step / 1000 % 2 ? 25 : 70;
        if (choice < growing) {
            const wchar_t key = choice == 0 ? key_code::control_a : static_cast<wchar_t>(L'a' + random() % 26);
            press({key});
            expected.insert(cursor++, 1, key);
        } else if (choice < 85) {
            press({key_code::backspace});
            if (cursor) expected.erase(--cursor, 1);
        } else if (choice < 99) {
            const bool left = choice < 94;
            if (left ? cursor > 0 : cursor < expected.size()) {
                press({left ? key_code::left : key_code::right});
                cursor += left ? -1 : 1;
            }
        } else {
            press({key_code::control_prefix, key_code::right});
            cursor = expected.size();
        }
        ASSERT_EQ(input(), expected);
        ASSERT_EQ(editor->cursor, static_cast<int>(cursor) + 6);

        const character_row after_the_key = row;
        row = {};
        refresh_linedit_line(editor.get());
        ASSERT_EQ(after_the_key.text, row.text) << step;
        ASSERT_EQ(after_the_key.lit, row.lit) << step;
        ASSERT_GE(row.lit, 0);
    }
    bound::dep_get_text_outline.rebind(nullptr);
}

TEST_F(LineEditor, ShowsStarsInPlaceOfAPassword) {
    begin(L"Password: ", L"", 20, 0);
    press(L"secret");
    EXPECT_EQ(shown(), L"Password: ******");
    EXPECT_EQ(input(), L"secret");
}

TEST_F(LineEditor, ColoursThePromptAsItSays) {
    const wchar_t prompt[] = {L'a', color_escape, L'5', L'b', 0};
    begin(prompt, L"x");
    EXPECT_EQ(editor->prompt_length, 2);
    EXPECT_EQ(editor->cursor, 3);
    EXPECT_EQ(editor->cells[0].color, 2);
    EXPECT_EQ(editor->cells[1].color, 5);
    EXPECT_EQ(editor->cells[2].color, 1);
}

TEST_F(LineEditor, EndsWithReturnOrWithTheEscapeKeyWhereThatIsAllowed) {
    std::wstring text = L"old";
    keys() = std::wstring(L"er\x128!\r");
    EXPECT_EQ(graphics_edit_string(window, start, text, 50, L"", 1), 0);
    EXPECT_EQ(text, L"older!");
    set_escape_mode_enabled(1);
    keys() = std::wstring(L"x\x128");
    EXPECT_EQ(graphics_edit_string(window, start, text, 50, L"", 1), answer_escaped);
    EXPECT_EQ(text, L"older!");
    set_escape_mode_enabled(0);
}

TEST_F(LineEditor, EndsWithItsWindow) {
    static kov_window *edited;
    edited = make_window();
    enter_base_window();
    get_current_window_address()->functions.get_buttons_pointers = [](graph_window *, int *, double *, int *, int *,
                                                                      int *, int *, const wchar_t **typed, menu_row *,
                                                                      resize_record **, input_event *) {
        delete_window_(edited);
        *typed = L"x";
        return 0;
    };
    editor = setup_linedit_data(edited, start, L"", L"", 9, 0, 1);
    EXPECT_EQ(linedit_string(editor.get(), {}, 0), key_code::window_closed);
}

TEST_F(LineEditor, LeavesTheWindowAndItsStateAsTheyWereAfterAnError) {
    std::wstring text;
    enter_base_window();
    keys() = L"abc";
    EXPECT_THROW(graphics_edit_string(window, start, text, 50, L"", 1), std::runtime_error);
    EXPECT_EQ(get_current_window_ptr(), get_base_window_ptr());
    EXPECT_EQ(msg_put("Not a valid path."), 0);
    EXPECT_EQ(lines()[0], L"There is no such directory."); // messages aren't switched off
}

} // namespace
