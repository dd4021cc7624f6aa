// The widgets of the component classes. A create call makes the widget from the component's attributes; modify calls
// change it by attributes. The classes keep the values (their records are in the class headers), the widgets show them.
#pragma once
#include "uif/xp_types.h"

// --- any widget; xp/app/widget_calls.cpp ---

int XpRealize(Widget widget);
int XpManage(Widget widget);
int XpUnmanage(Widget widget);
int XpDestroy(Widget widget);
int XpRaise(Widget widget); // 0 when its parent refuses
int XpLower(Widget widget);
Window XpGetWindow(Widget widget);

// --- buttons; xp/widgets/buttons.cpp ---

// Push, check and radio buttons. With a pixmap the button shows it in place of its label; other buttons may show
// the same one, so it is never freed.
Widget XpCreateButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n,
                      Pixmap pixmap);
int XpDestroyButton(Widget button); // ends its callbacks; the widget itself is left
Widget XpCreateRadioButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
Widget XpBtnUpdatePixmap(Widget button, Pixmap pixmap); // 0 shows the label again
int XpBtnHasPixmapLabel(Widget button);
Widget XpBtnSetLabelMargin(Widget button, int margin);
int XpSetNoDefaultBorder(Widget button);

// Was the mouse pressed in a widget since the last look, or a popup closed by its frame whose Cancel it is? For long
// work that runs inside one callback.
int XpCheckIfPressed(Widget widget);

// --- lists; xp/widgets/list.cpp ---

// Positions count from 0.
struct ListData;
struct list_selection;
Widget XpListCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
void XpListModify(uif_component *component, Widget form, ListData *data, uif_attr *attributes, int n);
int XpListManage(Widget form, ListData *data);
int XpListUnmanage(Widget form, ListData *data);
int XpListDestroy(Widget form, ListData *data); // frees what the widget layer keeps; the widgets are left
int XpListUpdateContents(Widget form, ListData *data);
int XpListGetSelections(ListData *data, list_selection *selection);   // answers their number
int XpListSetSelections(ListData *data, const int *positions, int n); // 0 inside the list's own callback
int XpListSetMode(Widget form, ListData *data, int mode);             // likewise. 0 single, 1 extended, 4 browse
Widget XpListGetId(ListData *data);
ListData *XpListGetUserData(Widget widget);

// --- panels; xp/widgets/panel.cpp ---

// Input panels, and info panels, whose text the user can't change.
Widget XpCreateInputPanel(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
Widget XpCreateInfoPanel(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
int XpInputPanelModify(uif_component *component, Widget form, uif_attr *attributes, int n);
int XpInfoPanelModify(uif_component *component, Widget form, uif_attr *attributes, int n);
int XpInputPanelInquire(uif_component *component, Widget form, uif_attr *attributes, int n);
int XpPanelManage(Widget form);
int XpPanelUnmanage(Widget form);
int XpInputPanelDestroy(Widget form);
uif_component *XpPanelWidgetToID(Widget form);

// --- option menus; xp/widgets/option_menu.cpp ---

// A button that shows the choice, and the list that it opens.
struct OptionButtonData;
Widget XpCreateOptionMenu(Widget parent, const char *name, uif_component *component, XmFontList button_fonts,
                          XmFontList label_fonts, int label_placement, const wchar_t *label, uif_attr *attributes,
                          int n);
int XpManageOptionmenu(Widget form);
int XpUnmanageOptionmenu(Widget form);
int XpOptionMenuModify(uif_component *component, Widget form, uif_attr *attributes, int n);
int XpOptionMenuInquire(uif_component *component, Widget form, uif_attr *attributes, int n);
int XpDestroyOptionMenu(Widget form);
int XpOptionButtonUpdateOptions(OptionButtonData *data, Widget form);
int XpOptionButtonSetLabel(Widget form, const wchar_t *label);
int XpOptionButtonSetSensitive(Widget form, int sensitive);
uif_component *XpOptionButtonWidgetToID(Widget form);

// --- gauges; xp/widgets/gauge.cpp ---

// The position is read from the class data.
Widget XpGaugeCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
int XpGaugeModify(uif_component *component, Widget frame, uif_attr *attributes, int n);
int XpGaugeDestroy(Widget frame);
uif_component *XpGaugeGetComponent(Widget frame);

// --- scroll bars; xp/widgets/scrollbar.cpp ---

Widget XpScrollbarCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
int XpScrollbarModify(uif_component *component, Widget scrollbar, uif_attr *attributes, int n);
int XpScrollbarDestroy(Widget scrollbar);
Widget XpScrollbarSetParams(Widget scrollbar, int value, int minimum, int maximum);
Widget XpScrollbarSetIncrement(Widget scrollbar, int increment);
Widget XpScrollbarSetPageIncrement(Widget scrollbar, int increment);
void **XpScrollbarGetStatusInfo(Widget scrollbar); // the address of the component's class data

// --- graphics windows; xp/widgets/graphics_window.cpp ---

// Setting the size lets the window around it (top is its widget) grow with it.
Widget XpCreateGWindow(Widget parent, const char *name, uif_component *component, int width, int height);
int XpGWindowModify(uif_component *component, Widget window, uif_attr *attributes, int n);
int XpGWindowManage(Widget window);
int XpGWindowUnmanage(Widget window);
int XpGWindowDestroy(Widget window);
Widget XpGWindowSetSize(Widget window, Widget top, int width, int height);
uif_component *XpGWindowUserData(Widget window);
int get_gwindow_ignore(); // how many are shown and not yet drawn
