// A client window: a frame like that of the desktop's window manager, around the form that holds the components.
#pragma once
#include "uif/xp/app/motif.h"
#include "uif/xp_windows.h"

struct xp_geometry {
    int x = -1, y = -1, width = -1, height = -1;
};

namespace window_state {
enum : int {
    normal = 0,
    maximised = 1,
    iconified_from_maximised = 2,
    iconified = 3,
    unmanaged = 4,
    tiled = 5,
    iconified_from_tiled = 6,
    maximised_by_hint = 7, // stays so: its menu offers neither Maximize nor Restore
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
    Widget focus_widget = nullptr;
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

void get_client_size(xp_client *client); // reads the frame into all three geometries
void set_frame_cursors(xp_client *client);
bool xp_client_is_decorated(const xp_client *client);

// The focus callback of the frame's form and of its icon.
void xp_client_focus_callback(Widget widget, XtPointer client, XtPointer call_data);

// The component's side of the window.
XmFontList _uif_client_font(uif_component *component, int font);
Pixmap _uif_client_iconimage(Widget widget, uif_component *component);
const wchar_t *_uif_client_icontitle(uif_component *component);
const wchar_t *_uif_client_windowtitle(uif_component *component);
