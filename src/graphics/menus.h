// Screen menus: columns of items beside the windows, which users click or type.
//
// A menu has a number in the table of all menus, and keeps it. While it is on the screen it also has a slot: 0 for the
// first one that was put there. What the comments call a row counts its items on the screen from the top, an item all
// of them. Menus and items are found by their keys, without regard to case; -1 is none.
//
// The sources stand in menus/.
#pragma once
#include "base/format_args.h"
#include "base/text_destination.h"
#include "graphics/menu_row.h"

#include <cstdint>

struct window_ref;

// What an item does. The six words are those that were bound with it; answers other than 0 matter only before an item's
// main action, where they keep it from running.
using menu_action = int (*)(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t);

// --- finding menus and items; table.cpp, active_menus.cpp, lookup.cpp, command_path.cpp, access.cpp ---

int number_of_menus();
int number_active_menus(); // the highest slot in use
int index_of_active_menu(int slot);
int find_menu_(const wchar_t *menu_key);
int find_active_of_menu_num(int menu); // the slot of a menu
int is_menu_mapped(int menu);
int find_trunc_item_in_menu_num(int menu, const wchar_t *item_key); // the key may be abbreviated
int find_menu_of_item_in_cmd_path(const wchar_t *item_key, int *item);
int find_menu_in_command_path(int menu, int *item, int *on_screen); // its level; addresses may be null
const wchar_t *s_m_item_text_ws(int slot, int row);
const wchar_t *key_text_of_menu_item(int menu, int item); // empty without that item
int accessible_of_menu_item(int menu, int item);          // it can be seen and picked
int priority_of_menu_item(int menu, int item);

// --- how the menu in a slot is laid out; active_menus.cpp, menu_types.cpp ---

unsigned get_qel_menu_type(int slot);
int is_frame_menu_type(unsigned type);
int is_header_menu_type(unsigned type);
int is_banner_menu_type(unsigned type);
int menu_requires_background(unsigned type);

// --- making menus; creation.cpp, binding.cpp, item_state.cpp, making.cpp, rows.cpp ---
// A menu comes from its file, whose extension is "mnu"; an item is bound to what it does; the menu is put on the
// screen, and its slot is the answer.

int kovmenu_create(const char *menu, const char *file);
int kovmenu_on_button(const char *menu, const char *item, menu_action function, std::intptr_t data,
                      std::intptr_t index); // 0 when there is no such item. The menu's own key binds its title
int kovmenu_set_item_visible(const char *menu, const char *item, int visible);
int kovmenu_make_item_inaccessible(const char *menu, const char *item);
int kovmenu_make(int type, const char *menu);
int pop_menu_immediate();         // raises the menus beside which there is a newer one
int kovmenu_is_plchldr(int menu); // it stands for a menu of another program
int delete_menu(int value);       // takes the newest menu off the screen

// --- what users add to menus and change in them; user_items.cpp ---
// 1, or 0 for what can't be done.
int kovmenu_add_user_item(const char *menu, const char *item, const wchar_t *help, const wchar_t *commands);
int kovmenu_exec_user_item(const char *menu, const char *item, const wchar_t *help, const wchar_t *shell_command);
int kovmenu_delete_item(const char *menu, const char *item);
int kovmenu_set_item_sticky(const char *menu, const char *item, int on);
int kovmenu_set_default_item(const char *menu, const char *item);

// --- drawing; rows.cpp, refresh.cpp ---
// refresh_menu leaves it to the back end where that can do it, unless it is to be skipped.

int display_one_menu(int slot);
int display_menu_items(int menu);
int refresh_menu(int slot, int skip_hardware);

int refresh_all_menus(int value); // answers its argument

// --- redrawing windows; refresh.cpp ---
// Windows are redrawn by what their kind stands for; nothing is done unless the argument `kind` is 2. The first enters
// the window that was current again. Neither clears the window before (clear_window).
int refresh_window(window_ref *window, int kind);
int refresh_window_(window_ref *window, int kind, int skip_hardware);

// What is registered for the windows of one kind, and for menus. An application that draws into graphics windows
// registers how under refresh_other. That is called when one has to be drawn anew, because it was uncovered or has a
// new size; it is empty then. Another window may be the current one: calls without a window need
// enter_window_low(target.window) before.
enum refresh_kind {
    refresh_menu_items = 10,
    refresh_messages = 12,
    refresh_other = 15,
    refresh_kind_9 = 16,
    refresh_thermometer = 17,
    refresh_text_tool = 18,
    refresh_japanese_line = 19,
    refresh_scroll_bar = 20,
    refresh_graph = 21,
    refresh_color_range = 22,
    refresh_lesson = 23, // behind refresh_other: what a lesson shows in front of it
};
struct refresh_target {
    int menu;           // of refresh_menu_items
    window_ref *window; // of the others, which don't all need it
    window_ref *parent; // of refresh_scroll_bar
};
int set_refresh_func(refresh_kind kind, int (*function)(const refresh_target &target));

int async_redraw();           // 1 while something is redrawn because it was uncovered
int set_async_redraw(int on); // answers the value before
int total_software_refresh();
void set_total_software_refresh();

// --- places on the screen; active_menus.cpp, layout.cpp, top_rows.cpp ---
// In world units. Axis 0 is x, 1 is y.

void initialize_menu_items();
void initialize_menu_position(double x);
double get_menu_position(int slot, int axis);
void set_menu_position(int slot, int axis, double value);
void get_menu_stand_column_start(double *x, double *rows);
void set_menu_stand_column_start(double x, double rows);
void set_horiz_menu_right_x_coord(double x);
void set_top_menu_y_coord(double y);
int top_menu_used();                                   // a menu runs along the top of the screen,
double get_top_menu_total_height(double *item_height); // and this is its height; the address may be null
double round_to_mult(double value, double factor);     // to whole pixels, of which a unit has `factor`

struct menu_constants {
    double item_width, title_height, margin, gap, item_height;
};
menu_constants get_default_menu_cons();

// --- settings; settings.cpp, layout.cpp, cascading.cpp, top_rows.cpp ---
// Those with a text answer 0, or another number for a text that makes no sense; the others answer the setting before,
// or what was set.

int set_menu_width(int characters);
int config_set_init_menu_width();
int set_config_menuitem_font(const wchar_t *value);
int get_config_menuitem_font_name(int codeset, char *out); // 100 bytes; 0 when there is none
int custom_font_installed();
int set_button_display_mode(int mode); // 1 for buttons with shadows; too late once a menu was made
int button_display_mode();
int menu_horis_dir_hint(int direction);
int set_user_menus_cascading(int direction);
int set_config_cascading_level(const wchar_t *value);
int set_main_header_menu(int on);
int set_header_menu_left_aligned(int on);
int kovmenu_use_horizontal_menu(int on); // whether menus may lie in a row along the top of the screen
int set_button_name_in_help(int on);
int put_button_name_in_help();

// --- help for items; commands/item_help.cpp ---
// A line while the pointer rests on one, a whole text for the right button.

void enter_item_kov(const menu_row &item);
void hlp_full(const menu_row &item);
void hlp_set();
void hlp_unset();
void hlp_enable();
void hlp_disable();
void get_hlp_status(int *set, int *enabled); // there is help while both are 1
void set_hlp_status(int set, int enabled);

// --- what the toolkit does for the menus; commands/clicks.cpp, commands/menu_texts.cpp ---

void set_enter_item_func(void (*function)(const menu_row &item));
void set_exit_item_func(void (*function)());
void set_right_button_func(void (*function)(const menu_row &item));
void set_mgr_smsg_func(wchar_t *(*function)(wide_destination out, int size, const char *key, format_args args));

// --- words for types of objects; commands/menu_texts.cpp, files.cpp ---
// In the user's language and in English. "????" for unknown ones. Valid until the next call.
const wchar_t *kovmenu_type_string(int type, int short_form);
const char *type_ascii_string(int type);
wchar_t *strip_at(wchar_t *text); // takes its first '@' out; answers its argument
wchar_t *cleanstr(wchar_t *text); // makes each '#' a blank, which it stands for in menu files; answers the end
