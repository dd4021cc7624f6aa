// Commands: what users pick in menus, type, or bind to keys. All of it becomes the key of an item, which may be
// followed by "@" and the key of its menu, on a stack from which the menus take it. "#" leaves a menu.
#pragma once
#include "graphics/menus.h"

// The stack.

int push_command_on_stack(const char *command, int remember); // 0 when it is full. Remembered: as the last user command
int pop_command_from_stack(char (&command)[256]);             // 0 when it is empty
int kovmenu_clear_top_command();
int how_many_command_on_stack();            // the top index, -1 without commands
const char *what_is_next_command();         // without the menu; empty without commands. Valid until the next call
const wchar_t *what_is_next_full_command(); // with the menu when it was given; empty without commands
const char *get_last_user_command();
const wchar_t *get_last_user_command_ws();
int kovmenu_push_command(const char *item);                  // only when a menu on the screen has it
int find_menu_of_command(const wchar_t *command, int *item); // the slot

// Running commands.

int kovmenu_action(const char *menu); // until the menu is left; the exit value
int is_immediate_menu_mode();         // how many items are under way that run at once;
int is_2nd_imm_menu_mode();           // whether one runs inside another,
int is_allow_2nd_imm_mode();          // and may
int kovmenu_immediate();              // 1 when the next command was one that runs at once, and did
int process_async_command(int state); // a command that came while a pick was awaited; 0 when all menus are to be left
void set_get_command_func(int (*function)(int *state));

// Makes an item the current one of its menu, as if it had been picked, or takes that back; a null item stands for all
// of them. 1, or 0 for an unknown one.
int kovmenu_set_item(const char *menu, const char *item);
int kovmenu_reset_item(const char *menu, const char *item);

// Leaving menus. All of them are left once the exit flag is set.
int kovmenu_exit_up();
int kovmenu_exit_action_up2(std::intptr_t, std::intptr_t value, std::intptr_t, std::intptr_t, std::intptr_t,
                            std::intptr_t); // the action of an item that leaves its menu with this exit value
int kovmenu_no_exit(int value);             // forgets the commands that wait
int kovexit_();
int set_kov_exit_flag(int on);

// A pick for an application. 0 when a command came instead; addresses may be null.
int kovmenu_get_pick(double *point, int *button, int dialog);

// What the pointer does to menus.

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

// Commands from the keyboard: sequences of menu commands and texts, which users bind to keys.

// What is typed into a graphics window is gathered until it names an item. The second empties that line, after a
// command has come from elsewhere; it answers its argument.
int process_keyboard_function(const wchar_t *typed); // 1 when the line was used up
int reset_select_kbd_data(int value);

int map_cmds_to_keys(const wchar_t *commands, const wchar_t *key); // 0, 99 for what is too long, -1 for no key
int push_kbd_command_sequence(const wchar_t *commands);            // 0 when too many are under way:
int proc_kbd_cmd_stack_overflow(int value);                        // says so and drops them all; answers its argument
int set_kbd_cmd_abbreviation(int on);
int locate_string_in_menu(const wchar_t *text, int exact, int menu, int first_item,
                          int *found); // how many items begin with it, and the first of them
int process_next_buffered_command();   // 0 when no sequence is under way
int process_buffered_kbd_data();       // 1 when there is text of one to be read
int get_buffered_kbd_char();

// Choosing files in menus, or by typing a name.

struct file_question {
    const wchar_t *directory = L"";
    int object_type = 0;
    unsigned folders = 0;       // which folders are offered
    int most = -1;              // how many files; -1 for 1000
    wchar_t *pattern = nullptr; // of names, with commas between them; may be rewritten
    int version = 0;            // 0 the newest one of each file, -1 all
    const wchar_t *directory_text = L"";
    int unfiltered = 0;   // 1: names as they are found
    int message_mode = 0; // 1 shows the directory from its root, 2 the whole of it
    int up_at_root = 0;
    const wchar_t *default_name = nullptr;
    const wchar_t *prompt = nullptr;
};
enum file_answer { typed_name = -2, name_refused = -3 };
using file_name = wchar_t[256];

// How many files were chosen, or a file_answer. They are valid until the next call.
int kovmenu_select_inquire_files(const file_question &question, file_name **files);
