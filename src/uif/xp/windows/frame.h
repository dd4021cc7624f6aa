// The frame around a client window: title bar, buttons, and handles to resize it with.
#pragma once
#include "uif/xp/windows/client.h"

// As wide as the frame that the desktop's window manager has put around the application; its title bar is higher where
// the application's font needs it.
struct xp_frame_sizes {
    int border = 10;
    int title_height = 20;
    int corner() const { return border + title_height; }
    int least_width() const { return 2 * border + 5 * title_height; } // with a title that the mouse can take
};
const xp_frame_sizes &xp_client_frame_sizes();

// Makes the widgets of a client that has none yet; they don't show. The title may be null, and so may the fonts. The
// result is the frame around the work area.
Widget xp_create_client_frame(xp_client *client, Widget parent, const wchar_t *title, XmFontList fonts);

void xp_set_client_title(xp_client *client, const wchar_t *title);
