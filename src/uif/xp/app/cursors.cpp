#include "uif/xp_app.h"
#include "uif/xp_drawing.h"

#include <X11/Xlib.h>
#include <X11/cursorfont.h>

#include <iterator>

Cursor XpGetCursor(int shape) {
    // In the order of cursor_shape; each is made when it is wanted for the first time.
    static struct {
        unsigned glyph;
        Cursor cursor;
    } cursors[] = {
        {XC_arrow, 0},       {XC_watch, 0},
        {XC_top_side, 0},    {XC_top_right_corner, 0},
        {XC_right_side, 0},  {XC_bottom_right_corner, 0},
        {XC_bottom_side, 0}, {XC_bottom_left_corner, 0},
        {XC_left_side, 0},   {XC_top_left_corner, 0},
    };
    auto &wanted = cursors[shape >= 0 && shape < static_cast<int>(std::size(cursors)) ? shape : cursor_shape::normal];
    if (!wanted.cursor) wanted.cursor = XCreateFontCursor(XpGetDisplay(), wanted.glyph);
    return wanted.cursor;
}
