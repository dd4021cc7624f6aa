// Commands and macros: what an application can do, by name. Buttons of menus and tool bars may stand for one, and keys
// may run it. Both are components of their own windows, "commands" and "macros"; "indirect" means either.
#pragma once
#include "uif/callbacks.h"

// --- commands and macros; commands/indirect.cpp ---

// Null when there is none, and 0 for no.
uif_component *_uif_get_indirect_by_name(const char *name);
int _uif_is_indirect_name(const char *name);
int _uif_is_indirect_component(const uif_component *component);
int _uif_may_contain_indirect(const uif_component *menu);
int _uif_button_is_indirect(const uif_component *button); // its indirect_target is what it stands for

// --- commands; commands/command_list.cpp ---

int _uif_load_command_file();                              // start-up; 1 when the application has commands
uif_component *_uif_get_command_by_name(const char *name); // null for none
int _uif_is_command_component(const uif_component *component);

// Is a command active, and is it on? The application sets functions that know it; without one, both are 1.
int _uif_query_command_active(uif_component *command);
int _uif_get_command_state(uif_component *command);
int _uif_command_set_query_state(uif_component *command, uif_callback_fn function, int reason, uif_data data1,
                                 uif_data data2);
int _uif_command_set_query_active(uif_component *command, uif_callback_fn function, int reason, uif_data data1,
                                  uif_data data2);
int _uif_set_command_active(const char *pattern, int active); // all whose name begins so; 0 when there is none

// --- macros; commands/macro_file.cpp ---

int _uif_load_macros_file(); // start-up; 1 when the application has macros

// --- macros that run; commands/macro_run.cpp ---

// They run one operation in each round of the main loop. 0 when there is no such macro or it runs already.
int _uif_start_macro(const char *name);
int _uif_is_macro_running(); // 0 also while it waits for a popup
void _uif_do_macro_operation();

// --- buttons that stand for one; commands/buttons.cpp ---

int _uif_button_references_command(const uif_component *button);
int _uif_pre_create_indirect_button(uif_component *button); // before its widget is made: lets it run what it stands for
int _uif_setup_command_button(uif_component *button);       // shows whether its command is active and on
int _uif_load_command_callback(uif_component *button);

// --- short-cuts; commands/shortcuts.cpp ---

struct uif_shortcut {
    char *key;               // "F5", "Ins", "Del", a letter or a digit
    int shift, control, alt; // not 0 when they are pressed with it
    char *text;              // "CTRL+S"
};

uif_component *_uif_get_indirect_by_shortcut(const char *keys); // null for none
int _uif_create_indirect_menus(Widget menu_bar);                // hidden menus, without which short-cuts have no effect

// Of what a button stands for, and of a command or macro itself. Null when there is none; the defaults file can switch
// off those of commands.
const uif_shortcut *_uif_get_shortcut(const uif_component *button);
const uif_shortcut *_uif_get_accelerator(const uif_component *component);
const char *_uif_get_indirect_string(const uif_component *component); // the text, also when they are off

int _uif_load_indirect_shortcut(uif_component *component, const char *key, int shift, int control, int alt,
                                const char *text); // 0, with an error, when it has one or the keys are in use
void _uif_conflicting_shortcuts(int on);           // off while a text that needs these keys has the focus

// --- short-cuts as texts; commands/key_sequences.cpp ---

// Reads "Ctrl+Shift+N"; the key is a new block. 0, with a warning, when there is no such short-cut.
int _uif_parse_key_sequence(const char *text, char **key, int *shift, int *control, int *alt);
int kovuif_get_shortcut_keys(const char *name); // "Ctrl+S Save" in the lines of name.res; 1 when it gave short-cuts

// --- old resource files; commands/old_commands.cpp ---

// The class Command of old resource files. Buttons of tool bars use its record to name the menu entry that they press.
struct uif_old_command {
    wchar_t *label;
    wchar_t *action;       // "File/Save"
    uif_component *target; // null until it is found
};
Widget _uifCommandCreateOld(Widget parent, const char *name, uif_component *command, uif_attr *attributes, int n);
int _uifCommandDestroyOld(Widget record, uif_component *command);
