// Texts that are made from menus: what stands on a button, the way through the open menus, and what the next command is
// called. Also renames menus.
#pragma once
#include "base/format_args.h"
#include "base/text_destination.h"

#include <string>
#include <vector>

// The next command. Names are compared without regard to case; a null one isn't asked for.
int is_next_command(const char *command);
int is_next_menu_command(const char *item, const char *menu);
int kovmenu_next_menu_command(std::string *item, std::string *menu); // 0 when no menu on the screen has it

// The button's text, cut to what length characters have room for. 0 for an unknown item.
int kovmenu_get_button_label(const char *menu, const char *item, int length, wchar_t *out);

std::wstring center_window_label(const wchar_t *text, int width); // with blanks in front of it

// A line for each open menu in which something was picked, and for the newest; count is how many menus to look at. The
// formats are those of keyed_format.h: they get the indentation, the menu's title, its information and the picked item.
// The second one is for menus with information. The width becomes what the longest line needs.
std::vector<std::wstring> *kovmenu_prepare_menu_path(std::vector<std::wstring> *lines, int count, int *width,
                                                     const wchar_t *format, const wchar_t *format_with_information);

// Puts a suffix behind a menu's key, as far as that has room, or takes it away again; the second pair does so in the
// names of the items that scroll the menu, the last one in both. 1, or 0 where that can't be done. The menu goes by the
// name that it has before the call.
int kovmenu_append_title(const char *menu, const char *suffix);
int kovmenu_truncate_title(const char *menu, const char *suffix);
int kovmenu_append_internals(const char *menu, const char *suffix);
int kovmenu_truncate_internals(const char *menu, const char *suffix);
int kovmenu_append_selfnames(const char *menu, const char *suffix);
int kovmenu_truncate_selfnames(const char *menu, const char *suffix);

// What a drawing is called in menus: two keys of the message catalogue, the second one for its short name. Keys of more
// than 31 characters are refused with 0.
int kovmenu_set_drawing_name(const char *name, const char *short_name);

// Short messages, made by the function that set_mgr_smsg_func has installed; null without one.
wchar_t *mgr_smsg_put_(wide_destination out, int size, const char *key, format_args args);
template <class... Arguments>
wchar_t *mgr_smsg_put(wide_destination out, int size, const char *key, const Arguments &...args) {
    return mgr_smsg_put_(out, size, key, {format_arg(args)...});
}
