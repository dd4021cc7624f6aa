// The message window, as the calls that show messages and read answers use it; the contract's messages.h has the rest.
//
//     history      row 3
//                  row 2 ...
//                  row 0
//     the current message, and behind it what the user types
//     a line of help
#pragma once
#include "math/math_types.h"

#include <string>

void init_msg_clear(); // divides the window into lines

// With mode 1 the text becomes the line of help. Else the current message is drawn, alone when it has replaced the one
// before, or with everything above it.
void display_messages(const wchar_t *text, int mode, int replaced);
void display_message_line();

// The current message. Texts are cut at 256 characters. The first moves the old one into the history. So does the
// second after an answer was echoed; it says whether it has replaced the old one.
void append_msg(const wchar_t *text);
bool replace_msg(const wchar_t *text);

// Writes what the user has typed behind the first characters of the message, "<CR>" for nothing.
void append_msg_input(const wchar_t *input, int prompt_length);

// A question that is being answered. It stands in the place of the current message, and no other message takes that
// until the answer is there.
struct open_question {
    virtual void draw() const = 0;
    virtual std::wstring shown_text() const = 0;

protected:
    ~open_question() = default;
};
const open_question *set_open_question(const open_question *question); // answers the one before
bool has_open_question();

// Symbols stand between two control characters, for which fonts have no letters: lines of text show ^A and ^B.
std::wstring show_control_characters(std::wstring_view text);

double *set_prompt_input_echo_point(vector point); // where typed text begins; answers the point
void msg_clear_window();                           // all but the line of help

// Whether the current message scrolls sideways together with the history; both answer their argument.
int disable_prompt_line_scroll(int value);
int enable_prompt_line_scroll(int value);
