// The look of the frames of client windows: colours that tell the current window, and the pictures on the buttons.
#pragma once
#include "uif/xp/windows/client.h"

void xp_wm_paint_decoration(xp_client *client, int active);

// Makes the pictures when it can, once: 1 when it has made them now. They take their size from that of the title bar.
int XpWmSetupDecorPixmaps(xp_client *client, int width, int height);

// Menu, minimise and maximise of an inactive window, then of an active one.
Pixmap GetDecorPixmap(int index);
