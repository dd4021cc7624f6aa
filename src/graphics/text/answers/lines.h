// Reads one line of what the user answers: from the message window, from a trail, or from standard input.
#pragma once

// messages.h has text_gets, and set_trl_kbd_input for whoever answers in the user's place.
constexpr int longest_answer = 254; // with the 0 at the end; a line of a trail has no room for more

// The same with a text that the user changes.
int msg_edit(wchar_t *text, int length);

// Whether nobody can answer any more, since standard input has ended: a question must not be repeated then.
bool answers_have_ended();
