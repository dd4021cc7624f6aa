// Questions of a lesson: the user is to pick a point, to pick in a menu or to type a text. Wrong answers are told, up
// to a limit; then the lesson goes on.
//
//     `user_pick 0.5 0.5 L `text 3 `ignore `ignore 4
//     `user_menu_pick SAVE ALL `text 3
//
// Behind the right answer there may be what is said to a wrong one, to the right one and at the limit, each a block of
// the lesson's text or "`ignore" for the usual one, and the limit.
#pragma once
#include <string>

// Actions of comments.
int trl_user_pick(int count, const wchar_t *const *words);
int trl_user_menu_pick(int count, const wchar_t *const *words);
int trl_user_input(int count, const wchar_t *const *words);

void end_training_checks(); // the lesson has ended while it waited

// Live input. Commands that are picked don't run, but for "exit".

constexpr int no_training_key = -1; // the session ends

enum class training_input { none, button, key, menu };
training_input train_get_input_inform(int *key, std::wstring *command);
training_input train_get_input_menu(std::wstring *command, int *key); // waits for a menu, or for the key 'e'
int train_get_input_char();

// While it is on, questions don't run the actions of comments.
class graphic_training_input {
public:
    explicit graphic_training_input(bool on = true);
    ~graphic_training_input();
    graphic_training_input(const graphic_training_input &) = delete;

private:
    int before;
};
