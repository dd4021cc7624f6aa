// The drawn button that shows a choice, and the list that opens from it. Option menus and the option cells of tables
// are made of them.
#pragma once
#include "uif/xp/app/strings.h"
#include "uif/xp_controls.h"

struct xp_opt_btn_data {
    Widget widget = nullptr;
    bool posted = false;
    int glyph_width = 0, glyph_height = 0;
    int shadow = 0;
    int glyph_area_width = 0;
    int highlight = 0;
    int glyph_y = 0;
    int glyph_x = 0; // from the right edge
    Pixmap glyph = 0, insensitive_glyph = 0;
    GC top_shadow_gc = nullptr, bottom_shadow_gc = nullptr;
    GC text_gc = nullptr, insensitive_text_gc = nullptr;
    GC copy_gc = nullptr, background_gc = nullptr;
    xp_string choice;
    XmFontList fonts = nullptr;
    int height = 0;
    int widest_choice = 0;
    bool sensitive = true;
};

struct xp_opt_list_data {
    int forwarded = 0; // presses that the scroll bar has got instead of the list
    int double_click_interval = 150;
    Widget list = nullptr;
    Widget scrollbar = nullptr;
    int item_area_top = 0, item_area_bottom = 0;
    int minimum_width = 0;
    bool awaits_pointer = false; // posted by a press outside the list: the drag goes on when the pointer enters
    Time posted_at = 0, unposted_at = 0;
};

xp_opt_btn_data *XpOptUtilAllocBtnData();
xp_opt_list_data *XpOptUtilAllocListData();
void XpOptUtilFreeBtnData(Widget widget, xp_opt_btn_data *button);
void XpOptUtilFreeListData(xp_opt_list_data *list);

Widget XpOptUtilCreateOptBtn(Widget parent, uif_component *component);
Widget XpOptUtilCreatePopupList(Widget parent, uif_component *component, int visible_items);

int XpOptUtilPositionGraphic(Widget widget, xp_opt_btn_data *button, XmFontList fonts); // the width of the glyph's cell
GC XpOptUtilGetGlyphGC(Widget widget, Pixel foreground, Pixel background, Pixmap tile, Pixmap stipple);
void XpOptUtilGetShadowGC(Widget widget, xp_opt_btn_data *button);
void XpOptUtilGetDrawGC(Widget widget, xp_opt_btn_data *button, Pixel foreground, Pixel background);
void XpOptUtilGetTextGC(Widget widget, xp_opt_btn_data *button, Pixel foreground, Pixel background, XmFontList fonts);
void XpOptUtilBtnGraphicInit(Widget widget, xp_opt_btn_data *button);
void XpOptUtilDrawOptionBtn(Widget widget, xp_opt_btn_data *button);
void XpOptUtilSwapShadows(Widget widget);

// The button may be null where a list has none.
void XpOptUtilUpdateOptions(OptionButtonData *options, xp_opt_btn_data *button, xp_opt_list_data *list);
void XpOptUtilUpdateSelnText(Widget widget, xp_opt_btn_data *button, xp_string text);
void XpOptUtilResizeBtn(Widget widget, xp_opt_btn_data *button, int text_width);

Widget XpOptUtilPostMenu(Widget widget, uif_component *component, XEvent *event, OptionButtonData *options,
                         xp_opt_btn_data *button, xp_opt_list_data *list, int index);
void XpOptUtilUnpostMenu(Widget widget, XEvent *event, xp_opt_btn_data *button, xp_opt_list_data *list);

void XpOptUtilBtnPress(Widget widget, XEvent *event, xp_opt_btn_data *button, xp_opt_list_data *list,
                       unsigned button_number);
void XpOptUtilListEnter(Widget widget, XEvent *event, xp_opt_list_data *list);
void XpOptUtilListBeginSelect(Widget widget, XEvent *event, xp_opt_list_data *list, String *parameters);
void XpOptUtilListMoveSelect(Widget widget, XEvent *event, xp_opt_list_data *list, String *parameters);
void XpOptUtilListEndSelect(Widget widget, XEvent *event, xp_opt_list_data *list, String *parameters);
int XpOptUtilProcessListTraverse(OptionButtonData *options, char code); // did the highlighted row change
void XpOptUtilScrollListSelection(Widget list, int index);
int XpOptUtilDbleClickCheck(XEvent *event, xp_opt_list_data *list);
void XpOptUtilAllowPtrEvents(Widget widget, int mode);
