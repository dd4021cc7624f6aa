// The widgets of the main window.
#pragma once
#include "uif/xp/app/motif.h"
#include "uif/xp_windows.h"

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

// --- message_area.cpp ---

// The message area: the last messages, and below them a line of help. Without lines there is only the help.
Widget XpCreateMessage(Widget parent, const char *list_name, int lines, xp_main_window *window, uif_attr *attributes,
                       int n);
int XpMessagePut(Widget list, const wchar_t *text); // 0 when there is no list
int XpHelpMsgPut(Widget label, const wchar_t *text);
