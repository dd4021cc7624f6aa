// The menu stack: menus that are off the screen for a while, and come back in the same column. They stay in the command
// path. A menu goes and comes with the auxiliary menus that hang below it.
#pragma once

// What pushing and popping answer besides 0.
enum menu_stack_answer {
    stack_is_empty = -1,
    no_menu_to_push = 4, // the first menu always stays
    menu_stack_is_full = 65,
    menu_push_refused = 91, // disabled, or a menu that stands for a dialog, has others above it or no room
};

int push_menu();
int push_one_menu();
int pop_menu();
int pop_one_menu();
int kovmenu_push(); // 1 when it was done, else 0
int kovmenu_pop();

int push_all_menus(); // answer how often that went
int try_push_menus();
int push_all_menus_in_column();
int pop__menus(int times); // answers its argument

int kovmenu_stack_size();
int set_menu_push_pop_disabled(int on); // answers the value before

// Forget menus without showing them again. The first takes this one, when it is in the group on top, and what is above
// it: 1, or 0 when it isn't there.
int clear_menu_stack_until(int menu);
int clear__menus_(int count);

// When an error is raised, each menu that is on the screen or on the stack is left. It must have one of these clean-ups
// as long as it is there.
void add_menu_cleanup(int menu);
void drop_menu_cleanup(int menu);
