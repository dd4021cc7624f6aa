/*
 * Builds the button of an option menu and paints what Motif doesn't. Motif writes the text at the
 * left; an expose callback draws one shadow box around it and a second around the glyph cell at
 * the right. Creation comes first, because sizing and drawing read the button and the shadow
 * thickness that it stores in the menu. All of them derive the width of the glyph cell from the
 * button's font, so that the reserved space and the drawing agree.
 */
#include "uif/xp/widgets/option_button.h"

#include "uif/xp/app/arguments.h"
#include "uif/xp/app/widget_calls.h"
#include "uif/xp_drawing.h"

#include <Xm/DrawnB.h>
#include <Xm/PrimitiveP.h>

#include <algorithm>

static constexpr int margin = 2;

// The glyph is an arrow above a bar, two pixels higher than wide, in the middle of a cell.
struct glyph_size {
    // The cell width leaves out the shadows, which xp_option_glyph_area adds.
    int width, cell_width;
};

// Both widths grow in steps with the font: one 14 pixels high gets a glyph of 9 in a cell of 13.
// The glyph widths are odd, so the arrow can end in a single pixel.
static glyph_size glyph_for(int font_height) {
    if (font_height <= 6) return {5, 11};
    if (font_height <= 13) return {7, 11};
    if (font_height <= 21) return {9, 13};
    return {11, 13};
}

static XmFontList fonts_of(const xp_option_menu &menu) {
    return xp_get<XmFontList>(menu.button, XmNfontList);
}

static int font_height(const xp_option_menu &menu) {
    unsigned short height;
    XpGetFontDims(fonts_of(menu), nullptr, &height);
    return height;
}

// With a font 12 pixels high and a shadow of 2 this is 11 + 2 * 2 = 15.
int xp_option_glyph_area(const xp_option_menu &menu) {
    return glyph_for(font_height(menu)).cell_width + 2 * menu.shadow;
}

// Motif writes the choice, which is the button's label; the shadows around it and the glyph are drawn here.
void XpOptUtilCreateOptBtn(xp_option_menu *menu, XmFontList fonts) {
    // Without XmNrecomputeSize off, each new choice written into the label could change the
    // button's size.
    xp_arguments arguments{{XmNpushButtonEnabled, False},
                           {XmNrecomputeSize, False},
                           {XmNmarginWidth, margin},
                           {XmNmarginHeight, margin},
                           {XmNalignment, XmALIGNMENT_BEGINNING},
                           {XmNtraversalOn, True},
                           {XmNuserData, menu}};
    if (fonts) arguments.add(XmNfontList, fonts);
    arguments.add_string(XmNlabelString, L"").add_input_colors(menu->component);
    menu->button = arguments.create(XmCreateDrawnButton, menu->form, "Toptbtn1");

    // The thickness must be read before it is set to 0 below. Zero keeps Motif from drawing one
    // shadow around the whole button, and the margins then keep the text clear of the boxes drawn
    // here.
    menu->shadow = xp_get<Dimension>(menu->button, XmNshadowThickness);
    const int highlight = xp_get<Dimension>(menu->button, XmNhighlightThickness);
    xp_set(menu->button, {{XmNshadowThickness, 0},
                          {XmNmarginLeft, menu->shadow},
                          {XmNmarginRight, menu->shadow + xp_option_glyph_area(*menu)},
                          {XmNheight, font_height(*menu) + 2 * (menu->shadow + highlight + margin)}});
    const auto draw = [](Widget, XtPointer menu, XtPointer) {
        XpOptUtilDrawOptionBtn(*static_cast<xp_option_menu *>(menu));
    };
    // The callback keeps the menu's address, as XmNuserData does, so the menu must not move or go
    // away before the button.
    XtAddCallback(menu->button, XmNexposeCallback, draw, menu);
}

void XpOptUtilResizeBtn(const xp_option_menu &menu, int columns) {
    unsigned short character_width;
    XpGetFontDims(fonts_of(menu), &character_width, nullptr);
    // The larger need wins: 10 columns of 7 pixels give 70, but a widest choice of 90 gives 90.
    // The 1 keeps the width positive when both are 0.
    const int text_width = std::max({columns * character_width, menu.widest_choice, 1});
    const int highlight = xp_get<Dimension>(menu.button, XmNhighlightThickness);
    xp_set(menu.button, {{XmNwidth, text_width + 2 * (menu.shadow + highlight + margin) + xp_option_glyph_area(menu)}});
}

static void draw_glyph(Widget button, int x, int y, int width) {
    const bool sensitive = XtIsSensitive(button);
    XGCValues values{};
    // An insensitive button gets a paler glyph, which also lacks the bar.
    values.foreground = xp_get<Pixel>(button, sensitive ? XmNforeground : XmNbottomShadowColor);
    GC gc = XtGetGC(button, GCForeground, &values);
    const auto fill = [&](int left, int top, int width, int height) {
        XFillRectangle(XtDisplay(button), XtWindow(button), gc, x + left, y + top, static_cast<unsigned>(width),
                       static_cast<unsigned>(height));
    };
    // For a width of 9 the stem is 5 wide and 5 high. The head follows with rows of 9, 7, 5, 3 and
    // 1, row 10 stays empty and the bar is row 11.
    const int stem = 2 * ((width - 1) / 4) + 1, rows = (width + 1) / 2;
    fill((width - stem) / 2, 0, stem, rows);
    for (int row = 0; row < rows; row++)
        fill(row, rows + row, width - 2 * row, 1);
    if (sensitive) fill(0, width + 1, width, 1);
    // XtGetGC hands out a shared GC, so it must be released and never altered.
    XtReleaseGC(button, gc);
}

void XpOptUtilDrawOptionBtn(const xp_option_menu &menu) {
    Widget button = menu.button;
    // Before it is realized the button has no window to draw in.
    if (!XtIsRealized(button)) return;
    const int highlight = xp_get<Dimension>(button, XmNhighlightThickness);
    const int height = xp_get<Dimension>(button, XmNheight) - 2 * highlight;
    const int glyph_area = xp_option_glyph_area(menu);
    const int face = xp_get<Dimension>(button, XmNwidth) - 2 * highlight - glyph_area;
    const XmPrimitivePart &look = reinterpret_cast<XmPrimitiveWidget>(button)->primitive;
    const auto draw_box = [&](int x, int width, GC upper, GC lower) {
        XpDrawShadowBox(XtDisplay(button), XtWindow(button), x, highlight, width, height, menu.shadow, upper, lower);
    };
    draw_box(highlight, face, look.top_shadow_GC, look.bottom_shadow_GC);
    // Swapped shadows make the glyph cell look pressed while the list is open. Posting and
    // unposting therefore set the flag before they redraw.
    if (menu.posted)
        draw_box(highlight + face, glyph_area, look.bottom_shadow_GC, look.top_shadow_GC);
    else
        draw_box(highlight + face, glyph_area, look.top_shadow_GC, look.bottom_shadow_GC);

    const int glyph = glyph_for(font_height(menu)).width;
    // The 2 stands for the gap and the bar below the arrow: in a height of 20 a glyph of 9 starts
    // 4 pixels down.
    draw_glyph(button, highlight + face + (glyph_area - glyph) / 2, highlight + (height - glyph - 2) / 2, glyph);
}
