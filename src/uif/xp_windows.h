// The main window with its parts, the popups above it and the client windows in it.
#pragma once
#include "uif/xp_types.h"

#include <string>
#include <vector>

// --- the main window; xp/windows/main_window.cpp ---

// Motif's main window (around menu bar and client area), the area where the client windows stand, and the holder of
// the tool bar at one side: attribute::attach_left_to_form, attach_right_to_form, attach_bottom_to_form, else the top.
Widget XpGetMainWindow();
Widget XpGetMainClientArea();
Widget XpMainGetMenuBar();
Widget XpMainGetToolholder(int side);
int XpMainSetFocus(); // to the message area

// --- sizes; xp/app/widget_calls.cpp ---

int XpGetScreenSize(int *width, int *height);
int XpGetClientAreaSize(int *width, int *height);

// --- popups; xp/windows/popup.cpp ---

// The widget of a popup is the form that holds its components. A blocking popup takes all input until it is unmanaged;
// then the one below it has the input again.
Widget XpCreatePopup(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
int XpManagePopup(Widget popup);
int XpUnmanagePopup(Widget popup);
int XpModifyPopup(uif_component *component, Widget popup, uif_attr *attributes, int n);
int XpInquirePopup(uif_component *component, Widget popup, uif_attr *attributes, int n);
int XpDestroyPopup(Widget popup);

// --- all popups; xp/windows/blocking.cpp ---

Widget XpGetBlockingWidget(); // the shell of the topmost blocking popup
uif_component *XpGetBlockingComponent();
void XpBringBackBlocker();    // when it was minimised: the other windows would stay dead
int XpMapPopups(int mapped);  // all that are open
int XpRaisePopups(int raise); // those that block, or lowers them

// --- client windows; xp/windows/client_component.cpp ---

// xp_client is the window, uif_client_data what the component says about it.
struct xp_client;

struct uif_client_data {
    uif_component *component;
    struct xp_client *xp_client = nullptr;
    std::wstring icon_image, icon_title, window_title; // empty for none
    std::string menubar_name; // which the main window shows while this window has the focus; empty for the default
    bool on_stack = false;    // is it in the list below
};

// The client windows in the order in which they were shown, and the one that has the focus.
struct uif_clientarea_data {
    std::vector<uif_component *> clients;
    uif_component *focus;
};
void _uif_init_clientarea_data();
uif_clientarea_data *_uif_get_clientarea_data();

int _uif_set_clientstack_focus(uif_component *client); // null for none; 0 when nothing changed
uif_component *_uif_get_clientstack_focus();
void _uif_no_clients_focus();
int _uif_client_activate(uif_component *client); // gives it the focus and raises its reason::activate
void _uif_print_clientstack();

// --- xp/windows/window_stack.cpp ---

uif_component *XpGetTopClient();
int XpWmIconifiedClients(); // how many

// --- xp/windows/arrange_windows.cpp ---

void XpWmArrangeIcons();
void XpWmCascadeClients();
void XpWmTileClients();

// --- xp/windows/frame.cpp ---

// How far the work area of a client window stands inside its frame: from the top, and from the sides.
int XpGetFrameDims(int *top, int *side);

// --- tool bars; xp/widgets/toolbar.cpp ---

// A side of the main window shows one at a time; sides as above.
Widget XpToolbarCreate(const char *name, uif_component *component, int side);
int XpShowToolbar(Widget toolbar, int side); // 0 while another one stands there
int XpHideToolbar(Widget toolbar, int side);
uif_component *XpToolbarGetData(Widget toolbar);
int XpToolbarGetColors(Widget widget, Pixel *background, Pixel *pressed);
int XpToolbarSetColor(Widget button, Pixel color, int pressed);
