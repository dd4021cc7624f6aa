// The names of X and Motif that stand in the widget layer's contract, declared as X's headers declare them. Those
// headers define None, Bool, Status and Above as macros, so nobody outside the widget layer has to include them; both
// may be included together.
#pragma once
#include "uif/types.h"

using Display = struct _XDisplay;
using XEvent = union _XEvent;
using XtAppContext = struct _XtAppStruct *;

using XID = unsigned long;
using Window = XID;
using Pixmap = XID;
using Drawable = XID;
using Cursor = XID;
using Pixel = unsigned long;

using XmString = union __XmStringRec *;
using XmFontList = struct __XmRenderTableRec **;

struct xp_point {
    short x, y;
};
