// Widgets in the middle of their form: they hang on a hidden child whose corner is the form's centre.
#pragma once
#include "uif/xp/app/motif.h"

// Makes the hidden child; every form whose children may be centred needs one.
Widget XpAddDummyCenterWidget(Widget form);
Widget XpGetDummyCenterWidOf(Widget form); // null for none

// Centres a widget that isn't managed yet, as far as its attributes ask for it; 0 when they don't.
int XpCenterWidgetInParent(Widget parent, Widget widget, const char *name, const uif_attr *attributes, int n);

// Centres it again after its size has changed.
void XpReCenterWidgetInParent(Widget parent, Widget widget);
