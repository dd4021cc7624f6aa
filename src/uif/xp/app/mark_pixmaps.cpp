#include "uif/xp/app/mark_pixmaps.h"

#include "uif/attributes.h"
#include "uif/components.h"
#include "uif/menus.h"
#include "uif/xp/app/strings.h"
#include "uif/xp_controls.h"
#include "uif/xp_menus.h"

namespace {
int mark_margin; // where the first text began; all others stand in line with it

void draw_mark(Display *display, Pixmap pixmap, GC gc, int kind, int size) {
    const auto line = [&](int x1, int y1, int x2, int y2) { XDrawLine(display, pixmap, gc, x1, y1, x2, y2); };
    const int fifth = size / 5;
    switch (kind) {
    case mark_kind::check:
        line(fifth, 11 * size / 15, 7 * size / 15, size);
        line(7 * size / 15, size, size, fifth);
        break;
    case mark_kind::bullet:
        XFillArc(display, pixmap, gc, size / 10, size / 10, static_cast<unsigned>(4 * size / 5),
                 static_cast<unsigned>(4 * size / 5), 0, 360 * 64);
        break;
    case mark_kind::cross:
        line(fifth, fifth, size, size);
        line(fifth, size, size, fifth);
        break;
    }
}

Pixmap marked_label(Widget widget, XmFontList fonts, const wchar_t *text, const wchar_t *underlined, int kind,
                    int marked) {
    if (!fonts) return 0;
    const xp_string string = text ? wstrtoXpString(text) : nullptr;
    Dimension width = 0, height = 10, baseline = 10;
    if (string) {
        XmStringExtent(fonts, string.get(), &width, &height);
        baseline = XmStringBaseline(fonts, string.get());
        if (mark_margin == 0) mark_margin = height + 4;
    }
    const auto full_width = static_cast<unsigned>(string ? mark_margin + width + 2 : 20);
    const auto full_height = static_cast<unsigned>(string ? height + 2 : 10);

    Display *display = XtDisplay(widget);
    const Pixmap pixmap = XCreatePixmap(display, RootWindowOfScreen(XtScreen(widget)), full_width, full_height,
                                        static_cast<unsigned>(xp_get<int>(widget, XmNdepth)));
    XGCValues values{};
    values.foreground = xp_get<Pixel>(widget, XmNbackground);
    values.line_width = 2;
    GC gc = XCreateGC(display, pixmap, GCForeground | GCLineWidth, &values);
    XFillRectangle(display, pixmap, gc, 0, 0, full_width, full_height);
    XSetForeground(display, gc, xp_get<Pixel>(widget, XmNforeground));
    if (marked) draw_mark(display, pixmap, gc, kind, baseline);

    const auto x = static_cast<Position>(mark_margin);
    if (string && underlined)
        XmStringDrawUnderline(display, pixmap, fonts, string.get(), gc, x, 0, width, XmALIGNMENT_BEGINNING,
                              XmSTRING_DIRECTION_L_TO_R, nullptr, wstrtoXpString(underlined).get());
    else if (string)
        XmStringDraw(display, pixmap, fonts, string.get(), gc, x, 0, width, XmALIGNMENT_BEGINNING,
                     XmSTRING_DIRECTION_L_TO_R, nullptr);
    XFreeGC(display, gc);
    return pixmap;
}
} // namespace

Pixmap XpCreateMarkButtonPixmap(Widget menu, XmFontList fonts, const wchar_t *text, const wchar_t *underlined, int kind,
                                int marked) {
    if (!fonts) fonts = xp_get<XmFontList>(XtParent(menu), XmNbuttonFontList);
    return marked_label(menu, fonts, text, underlined, kind, marked);
}

Pixmap XpRedrawMarkBtnPixmap(Widget button, const wchar_t *text, const wchar_t *underlined, int kind, int marked) {
    XmFontList fonts = xp_get<XmFontList>(button, XmNfontList);
    if (!fonts) fonts = xp_get<XmFontList>(XtParent(XtParent(button)), XmNbuttonFontList);
    return marked_label(button, fonts, text, underlined, kind, marked);
}

int XpGetMarkMargin() {
    return mark_margin;
}

// --- the Window menu ---

uif_component *Xp_set_winmenu_pixmap(uif_component *button, const wchar_t *label, int marked) {
    Widget widget = widget_of(button);
    if (!widget || !button->class_data) return button;
    if (label) _uif_set_clntbtn_label(button, label);
    wchar_t *text, *mnemonic;
    _uif_get_menuelement_label(button, &text, &mnemonic);
    XpBtnUpdatePixmap(widget, XpRedrawMarkBtnPixmap(widget, text, mnemonic, mark_kind::check, marked));
    return button;
}

void XpShowWindowMenu(uif_component *menu, int clients) {
    if (!widget_of(menu)) return;
    xp_set(widget_of(menu), {{XmNadjustMargin, False}}); // else Motif gives all entries the widest margin
    for (const uif_component *entry : children_of(menu)) {
        if (entry->class_id == component_class::separator || !widget_of(entry)) continue;
        const bool has_mark = has_resource(entry, attribute::mark_kind);
        XpBtnSetLabelMargin(widget_of(entry), clients > 0 && !has_mark ? mark_margin : 0);
    }
}
