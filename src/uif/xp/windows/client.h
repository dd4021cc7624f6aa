// A client window: a frame like that of the desktop's window manager, around the form that holds the components.
#pragma once
#include "uif/xp/app/motif.h"
#include "uif/xp/app/widget_link.h"
#include "uif/xp/windows/geometry.h"
#include "uif/xp_drawing.h"
#include "uif/xp_windows.h"

namespace window_state {
enum : int {
    normal = 0,
    maximised = 1,
    iconified_from_maximised = 2,
    iconified = 3,
    unmanaged = 4,
    tiled = 5,
    iconified_from_tiled = 6,
    maximised_by_hint = 7, // its menu offers neither Maximize nor Restore
    iconified_from_hint = 8,
};
}

// What an application asks of a window; a flag says which of the two words counts.
struct xp_window_hints {
    int flags;
    int maximised;
    int decorated;
};
namespace window_hint {
enum : int { maximised = 1, decorated = 2 };
}

// The widgets that are painted in the colours of an active or inactive frame.
struct xp_decorations {
    Widget title, maximise, minimise, menu;
    Widget right, left, bottom, top;
    Widget bottom_right, top_right, bottom_left, top_left;
};

// The edges and corners with which a window is resized, numbered like the keys of a number pad: 1 at the upper left
// corner, 9 at the lower right one.
struct xp_frame_handle {
    int number;
    Widget xp_decorations::*widget;
    int cursor;
};
inline constexpr xp_frame_handle xp_frame_handles[] = {
    {4, &xp_decorations::left, cursor_shape::left_side},
    {6, &xp_decorations::right, cursor_shape::right_side},
    {2, &xp_decorations::top, cursor_shape::top_side},
    {8, &xp_decorations::bottom, cursor_shape::bottom_side},
    {1, &xp_decorations::top_left, cursor_shape::top_left_corner},
    {3, &xp_decorations::top_right, cursor_shape::top_right_corner},
    {7, &xp_decorations::bottom_left, cursor_shape::bottom_left_corner},
    {9, &xp_decorations::bottom_right, cursor_shape::bottom_right_corner},
};

// The user data of the inner frame, the work area, the handles and the menu button.
struct xp_client {
    Widget frame = nullptr;
    Widget title = nullptr;
    Widget icon = nullptr; // xp_icon::title_form; null until the window is iconified for the first time
    xp_geometry now;
    xp_geometry drag;   // when a move or resize began
    xp_geometry normal; // what restoring gives back; the target of a move or resize
    bool pressed = false;
    int press_x = -1, press_y = -1; // in the pressed widget
    bool moved = false;
    std::string name;
    xp_widget_link focus_widget; // takes the keyboard focus
    xp_decorations decor{};
    xp_window_hints hints{};
    uif_component *component = nullptr;
    int state = window_state::normal;
    Widget form = nullptr;
    Widget maximize_entry = nullptr, restore_entry = nullptr; // of its window menu
};

Widget XpCreateClient(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n);
int XpModifyClient(uif_component *component, Widget work_area, uif_attr *attributes, int n);
int XpManageClient(Widget work_area);
int XpUnmanageClient(Widget work_area);
int XpDestroyClient(Widget work_area);
uif_client_data *XpGetClientUserData(Widget work_area);

int XpClientExit(xp_client *client); // presses its component "cancel"
int XpClientMaximize(xp_client *client);
int XpClientRestore(xp_client *client);
int XpClientIconify(xp_client *client);
int XpClientDeIconify(xp_client *client);
int XpClientDeIconifyAndMax(xp_client *client);
int XpClientResetAttach(xp_client *client);
int XpClientResetSizeAndPosition(xp_client *client);
void xp_give_normal_size(xp_client *client); // before it has one, that which its components want

xp_geometry xp_client_geometry(const xp_client *client); // where the frame is now
void get_client_size(xp_client *client);                 // keeps that in all three geometries
void set_frame_cursors(xp_client *client);
bool xp_client_is_decorated(const xp_client *client);
bool xp_client_is_iconified(const xp_client *client);
bool xp_client_is_maximised(const xp_client *client);
bool xp_client_fills_view(const xp_client *client); // or will again when it is no icon any more

// The focus callback of the frame's form and of its icon.
void xp_client_focus_callback(Widget widget, XtPointer client, XtPointer call_data);
void xp_tell_focus(xp_client *client); // the application

// --- the component's side of the window; client_component.cpp ---

XmFontList _uif_client_font(uif_component *component, int font);
Pixmap _uif_client_iconimage(Widget widget, uif_component *component);
const wchar_t *_uif_client_icontitle(uif_component *component);
const wchar_t *_uif_client_windowtitle(uif_component *component);
