// Edits one line of text in a graphics window: a prompt that stays, and behind it what the user types, with a block as
// the cursor. A line that is wider than the window scrolls.
#pragma once
#include "math/math_types.h"

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

struct graph_window;
struct window_ref;

struct linedit_data {
    // The characters 1 and 2 are shown as two: "^A" and "^B".
    struct cell {
        wchar_t character;
        int color;
    };

    graph_window *window;
    vector start;            // of the first character that is shown
    double width, height;    // that there is for the line
    std::vector<cell> cells; // the prompt, then the input
    int prompt_length, max_length;
    int cursor;     // the cell it stands on, or behind the last one
    int first, end; // the cells that are shown
    bool draws_strokes, echoes;
    std::function<void()> before_typing; // for whoever draws over the line
};

constexpr int longest_edited_input = 1999;

// Lets the user edit the text. 0, answer_escaped (messages.h), or 26 for a length above 1999 (the 0 at the end
// included).
int graphics_edit_string(window_ref *window, const vector start, std::wstring &text, int max_length,
                         const wchar_t *prompt, int echo);

// The same step by step. The cursor counts the characters of prompt and input. A max_length of 0 or 1 lets the user
// only look.
std::unique_ptr<linedit_data> setup_linedit_data(window_ref *window, const vector start, const wchar_t *prompt,
                                                 const wchar_t *input, int max_length, int cursor, int echo);
// The key that has ended it, or that of a closed window when others have deleted this one meanwhile.
int linedit_string(linedit_data *editor, std::span<const int> end_keys, int record);

constexpr int key_refused = 99;
int graphics_gets_process_key(linedit_data *editor, int key, int key_before); // 0, or key_refused

std::wstring linedit_return_string(const linedit_data *editor);
void refresh_linedit_line(const linedit_data *editor);
std::wstring shown_linedit_text(const linedit_data *editor); // what is seen of the line
void edtmsg_draw_cursor(const linedit_data *editor);
void edtmsg_erase_cursor(const linedit_data *editor);
