// Drawing without a screen: there are no pixmaps, and drawing into them does nothing.
#include "uif/xp_drawing.h"

int XpSetupColors(int n, const int[][3]) {
    return n;
}
int XpSetupDrawing(int, int) {
    return 1;
}

Pixmap XpCreatePixmap(int, int) {
    return 0;
}
int XpDestroyPixmap(Pixmap) {
    return 0;
}
int XpPixmapLine(Drawable, int, int, int, int) {
    return 0;
}
int XpPixmapPoints(Drawable, int, const xp_point *) {
    return 0;
}
int XpPixmapRect(Drawable, int, int, int, int) {
    return 0;
}
int XpPixmapClear(Drawable) {
    return 0;
}
int XpPixmapCopy(Drawable, int, int, int, int, Drawable, int, int) {
    return 0;
}
