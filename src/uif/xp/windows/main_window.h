// The main window's widgets and its message area.
#pragma once
#include "uif/xp/app/motif.h"
#include "uif/xp_windows.h"

#include <optional>

struct xp_main_window {
    Widget paned;
    Widget main_area;
    Widget menu_bar;
    Widget client_area;
    Widget message_list;
    Widget message_form;
    Widget message_label; // the help line
    Widget client_form;
    Widget top_tools, bottom_tools, left_tools, right_tools;
};

Widget XpCreateMessage(Widget parent, const char *list_name, int lines, xp_main_window *window, uif_attr *attributes,
                       int n);
int XpMessagePut(Widget list, const wchar_t *text);
int XpHelpMsgPut(Widget label, const wchar_t *text);

// The attribute Position (a sign and a percentage of the screen for each direction) as Xt writes a place; nothing when
// the text is none.
std::optional<std::string> xp_position_of_text(const wchar_t *text, int screen_width, int screen_height);
