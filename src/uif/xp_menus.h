// The one menu bar of the main window, its menus, the short-cuts and mnemonics of their entries, and the marks of the
// Window menu. The entries themselves are buttons and separators as elsewhere.
#pragma once
#include "uif/xp_types.h"

// --- the menu bar and its menus; xp/windows/menu_bar.cpp ---

// All MenuBar components share the main window's menu bar, so making one only gives it the component's attributes and
// managing it shows the component's cascade buttons. Null when there is no main window.
Widget XpGetMenuBar();
Widget XpCreateMenuBar(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
int XpMenuBarManage(Widget bar);
int XpMenuBarUnmanage(Widget bar);
int XpDestroyMenuBar(Widget bar);
void *XpGetMenuBarData(Widget bar); // the class data of the component that it shows

Widget XpCreateMenu(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
int XpModifyMenu(uif_component *component, Widget menu, uif_attr *attributes, int n);
int XpMenuElementVisible(uif_component *component, int visible);

// attribute::activate_now opens the menu of a cascade button (1) or closes it (0).
Widget XpCreateCascadeButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
int XpModifyCascadeButton(uif_component *component, Widget cascade, uif_attr *attributes, int n);
void XpLinkCascadeToMenu(uif_component *menu, Widget cascade);

int XpSetDebugMenus(int flag); // hides the menu bar while a menu opens; answers the flag before

// --- short-cuts; xp/app/short_cuts.cpp ---

// The text is what the button shows for it.
int XpSetAccelarator(Widget button, const char *key, int shift, int ctrl, int alt);
int XpSetAccelaratorText(Widget button, const char *text);

// --- marks; xp/app/mark_pixmaps.cpp ---

// The marks of the Window menu, which its buttons for client windows carry. All other entries begin where their texts
// do, as long as there are client windows.
namespace mark_kind {
enum : int { check = 2, bullet = 3, cross = 4 };
}
uif_component *Xp_set_winmenu_pixmap(uif_component *button, const wchar_t *label, int marked); // null keeps the label
void XpShowWindowMenu(uif_component *menu, int clients);
