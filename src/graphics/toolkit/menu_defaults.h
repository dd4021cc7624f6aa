// The menu defaults file, "menu_def.kov": which items of the screen menus are defaults, stay highlighted, or were added
// by users.
//
//     MENU ITEM                                 the menu's default item; each '#' in a name stands for a blank
//     @setbutton MENU ITEM "commands" "help"    a new item; with setbutton_exec its action is a shell command
//     @unsetbutton MENU ITEM
//     @setsticky MENU ITEM
//
// A line that begins with "!" is a comment, one that ends with a backslash goes on in the next.
#pragma once
#include "graphics/toolkit/config_files.h"

int set_kov_menu_default_def(int value); // reads the files of the installation, the user and the current directory

// Joins the lines that belong together, without the newline; answers how many they were, 0 at the end of the file. What
// has no room is lost.
int read_file_long_line(std::FILE *stream, config_line &line);

// The commands, with what follows them. 99 when that makes no sense, else 0.
int proc_setbutton_def(const wchar_t *arguments);
int proc_setexec_def(const wchar_t *arguments);
int proc_unsetbutton_def(const wchar_t *arguments);
int proc_setsticky_def(const wchar_t *arguments);
int proc_setdefault_def(const wchar_t *arguments);

// The first two, with the function that adds the item. The help may be null.
int proc_setbutton_def_(const wchar_t *arguments,
                        int (*add)(const char *menu, const char *item, const wchar_t *help, const wchar_t *action));

// Options that do the same as the commands.
int config_set_user_button(const wchar_t *value);
int config_unset_user_button(const wchar_t *value);
