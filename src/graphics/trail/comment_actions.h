// Comments in trails that do something: "!!>type_file text.txt" and "`type_file text.txt" run the action of that name
// before the next line is handed out. Training files are full of them.
#pragma once
#include <string_view>

// Gets the words of the comment, of which the first is the action's name; each has at most 39 characters. An answer of
// 0 ends the trail.
using trl_comment_function = int (*)(int count, const wchar_t *const *words);

int trl_on_comment(const char *name, trl_comment_function function); // null disables it. 0 when there are 30 already
void queue_trl_comment_action(std::wstring_view line);               // unless it is a plain comment
bool has_trl_comment_actions();                                      // in front of the next line
void drop_trl_comment_actions();                                     // those of a trail that is left

// Goes on behind a label, "`marker LABEL" (or one that begins with it). 0, or 4 when there is none until the end.
int trl_goto_label(const wchar_t *label);
bool drop_actions_before(const wchar_t *label); // false when the label isn't in the queue, which is empty then
