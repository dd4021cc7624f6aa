// Colours, fonts and cursors of the framework as X has them; pictures drawn off the screen.
#pragma once
#include "files/system/x_servers.h"
#include "uif/xp_types.h"

// --- colours; xp/app/colors.cpp ---

// Allocates a colour and stores its pixel in a new block. Kind 4 gives red, green and blue in percent, any other the
// name. 0 when the server refuses.
int XpAllocColor(int kind, const wchar_t *name, const int rgb[3], int **pixel);

// The pixel of a colour of the framework; 0 when it has none, and then the widget keeps its own colour.
int XpGetColor(int color, int *pixel);

Pixel XpBlackPixel(Widget widget);
Pixel XpWhitePixel(Widget widget);

// --- colours of the desktop; xp/app/wm_colors.cpp ---

// The colours in which the desktop's window manager paints the frame of the active window.
void XpGetWmColors(Widget widget, Pixel *foreground, Pixel *background, Pixel *top_shadow, Pixel *bottom_shadow);

// --- fonts; xp/app/fonts.cpp ---

// The caller owns the list. Null when there is no such font.
XmFontList XpGetFontByNameStr(const char *name);
XmFontList xp_loaded_font(); // any that has been loaded; null when none has

// The font that the attributes set for attribute::default_font, label_font, menu_font or user_font; null for none.
XmFontList XpExtractFontList(int font, uif_attr *attributes, int n);

// The cell that holds any character of the font. Either address may be null.
void XpGetFontDims(XmFontList fonts, unsigned short *width, unsigned short *height);

// --- cursors; xp/app/cursors.cpp ---

namespace cursor_shape {
enum : int {
    normal = 0,
    busy = 1,
    top_side = 2,
    top_right_corner = 3,
    right_side = 4,
    bottom_right_corner = 5,
    bottom_side = 6,
    bottom_left_corner = 7,
    left_side = 8,
    top_left_corner = 9,
};
}
Cursor XpGetCursor(int shape);

// --- the cursor of the main window; xp/app/application.cpp ---

int XpSetMainCursor(int shape); // 0 when it stands there already

// --- the cursor of every popup; xp/windows/blocking.cpp ---

int XpSetPopupCursor(int shape); // 0 when there is no such cursor

// --- the server; xp/app/server.cpp ---

// The maker of this server: one of server for the widget layer, a word for the defaults files (null for one that isn't
// known).
int XpServerType(Display *display);
const char *XpServerVendor();

// --- drawing; xp/app/pixmaps.cpp ---

// One palette and one pen serve all pictures: set the pen up, then draw.
namespace pen_mode {
enum : int { copy = 0, swap = 1, clear = 2 }; // swap exchanges the palette's first and last colour wherever it draws
}
int XpSetupColors(int n, const int rgb[][3]); // in percent; answers n
int XpSetupDrawing(int color, int mode);      // the colour counts in the palette, from 0

Pixmap XpCreatePixmap(int width, int height);
int XpDestroyPixmap(Pixmap pixmap);
int XpPixmapLine(Drawable drawable, int x1, int y1, int x2, int y2);
int XpPixmapPoints(Drawable drawable, int n, const xp_point *points);
int XpPixmapRect(Drawable drawable, int left, int top, int right, int bottom); // without the right and bottom edge
int XpPixmapClear(Drawable drawable);                                          // up to 1024 by 1024
int XpPixmapCopy(Drawable source, int x, int y, int width, int height, Drawable destination, int to_x, int to_y);

// A button's picture in the colours of the widget: each pixel a byte, and not 0 where the foreground shows. 0 for an
// empty picture. The caller owns the pixmap.
struct xp_bitmap {
    int width, height;
    int row_bytes;
    const unsigned char *pixels;
};
Pixmap XpLoadLabelPixmap(Widget widget, const xp_bitmap *bitmap);
