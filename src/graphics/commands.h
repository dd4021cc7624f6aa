// Commands: what users pick in menus, type, or bind to keys. All of it becomes the key of an item, which may be
// followed by "@" and the key of its menu, on a stack from which the menus take it. "#" leaves a menu.
//
// The sources stand in menus/commands/.
#pragma once
#include "graphics/menus.h"

#include <vector>

// --- the stack; command_stack.cpp, ../lookup.cpp ---
// A command has at most 80 characters. Texts that are handed out are valid until the next call, and empty without
// commands.

constexpr int longest_menu_command = 80;

int push_command_on_stack(const char *command, int remember); // 0 when it is full. Remembered: as the last user command
int push_command_on_stack_ws(const wchar_t *command, int remember);
int push_menu_command_on_stack(const char *item, const char *menu, int remember); // the menu may be null
int pop_command_from_stack(char (&command)[256]);                                 // 0 when it is empty
int pop_command_from_stack_ws(wchar_t (&command)[longest_menu_command + 1]);
int kovmenu_clear_top_command();
int how_many_command_on_stack();    // the top index, -1 without commands
const char *what_is_next_command(); // without the menu
const wchar_t *what_is_next_command_ws();
const wchar_t *what_is_next_full_command(); // with the menu when it was given
const char *get_last_user_command();
const wchar_t *get_last_user_command_ws();
int kovmenu_push_command(const char *item);                        // only when a menu on the screen has it,
int kovmenu_push_menu_command(const char *item, const char *menu); // or this one, unless it is null or empty
int find_menu_of_command(const wchar_t *command, int *item);       // the slot

// --- running commands; action_loop.cpp, running.cpp ---
// A loop runs one after the other until its menu is left, and answers the exit value: 7777 when there is none. It also
// ends when a function says so, which gets the menu and the item of each command.

constexpr int no_exit_value = 7777;

int kovmenu_action(const char *menu); // null: the newest one
int kovmenu_action_until(const char *menu, int (*ends)(int menu, int item));
int kovmenu_action_2nd_imm_ok();      // for an item that runs at once: others may run at once inside it
int is_immediate_menu_mode();         // how many items are under way that run at once;
int is_2nd_imm_menu_mode();           // whether one runs inside another,
int is_allow_2nd_imm_mode();          // and may
int kovmenu_immediate();              // 1 when the next command was one that runs at once, and did
int process_async_command(int state); // a command that came while a pick was awaited; 0 when all menus are to be left

// Functions that are asked: for the next command, after each ordinary one, and before one that came while a pick was
// awaited, which gets no pick. The last two answer the function before.
void set_get_command_func(int (*function)(int *state));
int (*set_notify_command_exec(int (*function)()))();
int (*set_proc_async_user_pick(int (*function)(double *pick, int *event)))(double *pick, int *event);

// --- current items; current_items.cpp ---
// Makes an item the current one of its menu, as if it had been picked, or takes that back; a null item stands for all
// of them. 1, or 0 for an unknown one.
int kovmenu_set_item(const char *menu, const char *item);
int kovmenu_reset_item(const char *menu, const char *item);

// --- leaving menus; action_loop.cpp, command_stack.cpp, ../making.cpp ---
// All of them are left once the exit flag is set.
int kovmenu_exit_up();
int kovmenu_exit_action(int value);        // leaves the menu of the loop that runs, with this exit value,
int kovmenu_cancel_exit_action(int value); // unless that is taken back. Both answer their argument
int set_exit_value(int value);             // only for when it has been left. Answers its argument
int return_exit_value();                   // and forgets it
int kovmenu_exit_action_up(int value);     // leaves the newest menu
int kovmenu_exit_action_up2(std::intptr_t, std::intptr_t value, std::intptr_t, std::intptr_t, std::intptr_t,
                            std::intptr_t); // the action of an item that leaves its menu with this exit value
int kovmenu_no_exit(int value);             // forgets the commands that wait
int kovexit_();
int set_kov_exit_flag(int on);

// --- picks; picks.cpp ---
// Actions of items that store a choice: the first word is the address of an int, the second one its value. The second
// action leaves the menu, too.
int kovmenu_set_int(std::intptr_t target, std::intptr_t value, std::intptr_t, std::intptr_t, std::intptr_t,
                    std::intptr_t);
int kovmenu_set_int_n_exit_up(std::intptr_t target, std::intptr_t value, std::intptr_t, std::intptr_t, std::intptr_t,
                              std::intptr_t);

// A pick for an application, with one of the buttons of a mask. 0 when a command came instead; addresses may be null.
// The second one leaves the windows where they are, but raises the current one after a pick with a raising button.
int kovmenu_get_pick(double *point, int *button, int mask);
int kovmenu_pick_with_pop_ctrl(double *point, int *button, int mask, int raising_buttons);

// Shows a menu of texts, given as in menu_creation.h, and answers the index of the one that was picked, or -1.
int get_pick_from_user(const char *menu, const wchar_t *const *keys, const wchar_t *const *helps, const wchar_t *title,
                       const wchar_t *const *labels);

// --- what the pointer does to menus; clicks.cpp, ../active_menus.cpp, ../display.cpp ---

const menu_row &get_current_menu(); // the row under the pointer
int get_current_menu_item();
int get_current_menu_num();
int set_current_menu_item(int row);
int set_current_menu_num(int slot);
void enter_menu_item(const menu_row &row);
void exit_menu_item(const menu_row &row);
int click_item(const menu_row &row, int forced);         // 1 when it was taken
int process_mouse_pick(const double *point, int button); // a pick in a window, for the newest menu

// What the buttons do to a row. The first makes it a command, and sets the answer of the wait for a pick.
int click_left_button(const menu_row &row, int *answer);
int click_right_button(const menu_row &row);
int click_mid_button();
void set_key_buffer(int button);   // the button that was pressed
int set_ignore_interrupts(int on); // while it is on, the pointer changes no row
int get_ignore_interrupts();

// --- commands from the keyboard; typed_commands.cpp, key_sequences.cpp, mapkeys.cpp ---
// Sequences of menu commands and texts, which users bind to keys.

// What is typed into a graphics window is gathered until it names an item. The second empties that line, after a
// command has come from elsewhere; it answers its argument.
int process_keyboard_function(const wchar_t *typed); // 1 when the line was used up
int reset_select_kbd_data(int value);
int reset_select_kbd_data_(); // the same without wiping the line of help

int map_cmds_to_keys(const wchar_t *commands, const wchar_t *key); // 0, 99 for what is too long, -1 for no key
int push_kbd_command_sequence(const wchar_t *commands);            // 0 when too many are under way:
int proc_kbd_cmd_stack_overflow(int value);                        // says so and drops them all; answers its argument
int kovload_cmd_sequence(const wchar_t *commands);                 // 0 when it is too long, or too many are
int command_is_buffered();                                         // 1 when a menu command of one is still to come
int set_kbd_cmd_abbreviation(int on);
int kbd_macros_in_native_language(int on); // items are typed as they are shown; answers the setting before
int locate_string_in_menu(const wchar_t *text, int exact, int menu, int first_item,
                          int *found); // how many items begin with it, and the first of them
int process_next_buffered_command();   // 0 when no sequence is under way
int process_buffered_kbd_data();       // 1 when there is text of one to be read
int get_buffered_kbd_char();

// --- choosing files in menus, or by typing a name; ../selection/names.cpp ---

struct file_question {
    const wchar_t *directory = L"";
    std::vector<int> object_types = {0};
    unsigned folders = 1;       // which folders are offered: the directory
    int most = -1;              // how many files; -1 for 1000
    wchar_t *pattern = nullptr; // of names, with commas between them; may be rewritten
    int version = 0;            // 0 the newest one of each file, -1 all
    const wchar_t *directory_text = L"";
    int unfiltered = 0;   // 1 shows names with their directories
    int message_mode = 0; // 1 shows the directory from its root, 2 the whole of it
    int up_at_root = 0;
    const wchar_t *default_name = nullptr;
    const wchar_t *prompt = nullptr;
};
enum file_answer { typed_name = -2, name_refused = -3 };
using file_name = wchar_t[256];

// How many files were chosen, or a file_answer. They are valid until the next call.
int kovmenu_select_inquire_files(const file_question &question, file_name **files);
