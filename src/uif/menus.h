// The menu bar, its cascade buttons, and the menus that they open. The main window shows one menu bar at a time; the
// framework adds the menus Window, with the client windows, and Help.
#pragma once
#include "uif/callbacks.h"

// The class data of a MenuBar.
struct uif_menubar_data {
    uif_component *menu_bar;
    uif_component *window_cascade, *help_cascade; // null for a menu bar without them
};

// --- menu bars; menus/menu_bar.cpp ---

// Another menu bar, made when it is needed. 0, or 4 without a name or a default.
int _uif_load_menubar(const char *name, uif_attr *attributes = nullptr, int n = 0);
int _uif_load_default_menubar();
uif_component *_uif_get_main_menubar(); // the one that shows
uif_component *_uif_get_default_menubar();
uif_menubar_data *_uif_get_current_menubar_data();
void _uif_set_current_menubar(uif_component *menu_bar);
void _uif_set_default_menubar(uif_component *menu_bar);
void _uif_init_menubar_data(uif_menubar_data *data); // looks which standard cascades it has
void _uif_setup_standard_cascades(uif_menubar_data *data);

// Operations of the class MenuBar. The widget layer has the others, and those of menus and cascade buttons.
Widget _uifMenuBarCreate(Widget parent, const char *name, uif_component *menu_bar, uif_attr *attributes, int n);
int _uifMenuBarDestroy(Widget widget, uif_component *menu_bar);

// --- cascade buttons; menus/cascades.cpp ---

// Another menu for a cascade button of the menu bar. 0, or 4 with an error.
int _uif_load_menu(const char *menu, const char *window, const char *cascade, uif_attr *attributes, int n);
void _uif_menu_update(uif_component *cascade, uif_component *menu); // lets the cascade open this menu

// --- the menu Help; menus/help_menu.cpp ---

// Fills the menu of the cascade, which is made when it isn't there. Null when there is no menu bar.
uif_component *_uif_create_help_submenu(uif_component *cascade);

// Entries of the application in this menu, each for a command. 0, or 4.
int uif_create_help_button(const char *command);
int uif_label_help_button(const char *name, const wchar_t *label, const wchar_t *description);
int uif_hide_help_button(const char *name);

// --- the menu Window; menus/window_menu.cpp ---

uif_component *_uif_create_win_submenu(uif_component *cascade); // as for the menu Help

// The menu lists the client windows: the first nine have a button each, which shows a text and a mark on the current
// one. The texts are null for other components; they stay with the button. The mnemonic is part of the label.
int _uif_clientmenu_update(uif_component *component); // client windows came, went or changed; -1 without a menu
int _uif_set_clntbtn_label(uif_component *button, const wchar_t *label); // 1 when it is another than before
void _uif_get_menuelement_label(const uif_component *button, wchar_t **label, wchar_t **mnemonic);

// --- menus/window_list.cpp ---

// Shows a client window to the user: as a window, above all others, with the focus.
void uif_show_client_window(uif_component *client);

// --- tool bars; menus/toolbar_actions.cpp ---

// Buttons of tool bars that press an entry of a menu. data1 of the first is the uif_old_command, of the second the tool
// bar, with the button's index as data2.
int _uif_toolbar_find_action(struct uif_old_command *command); // 1 when the entry was found now
uif_callback_function _uif_toolbar_action_CB, _uif_toolbar_state_CB;

// --- debugging aids, on standard error; menus/menu_dump.cpp ---

void _uif_dump_menu(const uif_component *menu);
void _uif_dump_menubar(const uif_component *menu_bar); // with its menus
