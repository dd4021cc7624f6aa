// The menu bar, its cascade buttons, and the menus that they open. The main window shows one menu bar at a time; the
// framework adds the menus Window, with the client windows, and Help.
#pragma once
#include "uif/callbacks.h"

// The class data of the three classes.
struct uif_menubar_data {
    uif_component *menu_bar;
    int no_file, no_edit, no_window, no_help;
    uif_component *window_cascade, *window_menu, *help_cascade; // null until they are set up
};
struct uif_cascade_data {
    uif_component *cascade;
    uif_component *menu;   // null until it was made
    uif_component *parent; // the menu bar or menu that holds the cascade
    int shown, active;
};
struct uif_menupane_data {
    uif_component *cascade; // opens the menu; null for none
};

// Another menu bar, made when it is needed. 0, or 4 without a name or a default.
int _uif_load_menubar(const char *name, uif_attr *attributes = nullptr, int n = 0);
int _uif_load_default_menubar();
uif_component *_uif_get_main_menubar(); // the one that shows
uif_component *_uif_get_default_menubar();
uif_menubar_data *_uif_get_current_menubar_data();
void _uif_set_current_menubar(uif_component *menu_bar);
void _uif_set_default_menubar(uif_component *menu_bar);
void _uif_init_menubar_data(uif_menubar_data *data); // links its cascades with their menus
void _uif_setup_standard_cascades(uif_menubar_data *data);

// Another menu for a cascade button of the menu bar. 0, or 4 with an error.
int _uif_load_menu(const char *menu, const char *window, const char *cascade, uif_attr *attributes, int n);

// The standard menus of a cascade; null when there is no menu bar.
uif_component *_uif_create_help_submenu(uif_component *cascade);
uif_component *_uif_create_win_submenu(uif_component *cascade);
void _uif_menu_update(uif_component *cascade, uif_component *menu); // the cascade opens this menu now

// Entries. The texts are null when it has none; they stay with the entry.
uif_component *_uif_add_separator_to_menu(uif_component *menu, const char *name);
void _uif_get_menuelement_label(const uif_component *entry, wchar_t **label, wchar_t **description);
int _uif_is_std_command(const char *name); // a command that every application has

// Entries of the application in the menu Help, each for a command. 0, or 4.
int uif_create_help_button(const char *command);
int uif_label_help_button(const char *name, const wchar_t *label, const wchar_t *description);
int uif_hide_help_button(const char *name);

// The list of client windows in the menu Window.
struct uif_windowmenu_data {
    uif_component *cascade, *menu;
    uif_component *top_separator, *cascade_windows, *tile, *arrange, *low_separator; // null while unknown
    wchar_t **titles;               // growable; a null for a window without one
    uif_component **client_buttons; // growable; behind the first nine may stand the entry for more
};
uif_windowmenu_data *_uif_get_windowmenu_data();
int _uif_clientmenu_update(uif_component *component); // client windows came, went or changed; -1 without a menu
int _uif_set_clntbtn_label(uif_component *button, const wchar_t *label); // 1 when it is another than before
void uifShowWindowMenuElements(uif_component *menu, uif_windowmenu_data *data, int user_elements);
void uifHideWindowMenuElements(uif_windowmenu_data *data, int user_elements);

// Buttons of tool bars that press an entry of a menu. data1 of the first is the uif_old_command, of the second the tool
// bar, with the button's index as data2.
int _uif_toolbar_find_action(struct uif_old_command *command); // 1 when the entry was found now
uif_callback_function _uif_toolbar_action_CB, _uif_toolbar_state_CB;

// The operations of the three classes.
Widget _uifCascadeCreate(Widget parent, const char *name, uif_component *cascade, uif_attr *attributes, int n);
int _uifCascadeModify(uif_component *cascade, Widget widget, uif_attr *attributes, int n);
int _uifCascadeInquire(uif_component *cascade, Widget widget, uif_attr *attributes, int n);
int _uifCascadeManage(Widget widget, uif_component *cascade);
int _uifCascadeUnmanage(Widget widget, uif_component *cascade);
int _uifCascadeDestroy(Widget widget, uif_component *cascade);

Widget _uifMenuBarCreate(Widget parent, const char *name, uif_component *menu_bar, uif_attr *attributes, int n);
int _uifMenuBarModify(uif_component *menu_bar, Widget widget, uif_attr *attributes, int n);
int _uifMenuBarInquire(uif_component *menu_bar, Widget widget, uif_attr *attributes, int n);
int _uifMenuBarManage(Widget widget, uif_component *menu_bar);
int _uifMenuBarUnmanage(Widget widget, uif_component *menu_bar);
int _uifMenuBarDestroy(Widget widget, uif_component *menu_bar);

Widget _uifMenuPaneCreate(Widget parent, const char *name, uif_component *menu, uif_attr *attributes, int n);
int _uifMenuPaneModify(uif_component *menu, Widget widget, uif_attr *attributes, int n);
int _uifMenuPaneInquire(uif_component *menu, Widget widget, uif_attr *attributes, int n);
int _uifMenuPaneManage(Widget widget, uif_component *menu);
int _uifMenuPaneUnmanage(Widget widget, uif_component *menu);
int _uifMenuPaneDestroy(Widget widget, uif_component *menu);
