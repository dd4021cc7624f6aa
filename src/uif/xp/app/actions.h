// The actions that the translation tables of any widget may name; the application's start registers them.
#pragma once
#include "uif/xp/app/motif.h"

// --- application.cpp ---

void XpMessageAction(Widget widget, XEvent *event, String *parameters, Cardinal *count); // a text of XpNotify
void XpMapAction(Widget widget, XEvent *event, String *parameters, Cardinal *count);
void XpReparentAction(Widget widget, XEvent *event, String *parameters, Cardinal *count);
void DummyDrag(Widget widget, XEvent *event, String *parameters, Cardinal *count); // nothing, in place of a drag

// --- client windows; ../windows/window_stack.cpp ---

// A click makes the window around the widget current; the shell's focus colours its frame.
void GrabClientFocus(Widget widget, XEvent *event, String *parameters, Cardinal *count);
void XpWmResetFocusOn(Widget widget, XEvent *event, String *parameters, Cardinal *count);

// --- texts of several lines; ../widgets/text_entry.cpp ---

// "up" or "down" to the next paragraph; "extend" behind it selects up to there.
void XpTextParagraph(Widget text, XEvent *event, String *parameters, Cardinal *count);
void XpTextSelectAll(Widget text, XEvent *event, String *parameters, Cardinal *count);

// --- the button of an option menu; ../widgets/option_menu.cpp ---

void XpOptionBtnPost(Widget button, XEvent *event, String *parameters, Cardinal *count);
void XpOptionBtnIndex(Widget button, XEvent *event, String *parameters, Cardinal *count);

// --- the list that it opens; ../widgets/option_list.cpp ---

void XpOptionListTraverse(Widget list, XEvent *event, String *parameters, Cardinal *count);
void XpOptionListUnpost(Widget list, XEvent *event, String *parameters, Cardinal *count);
