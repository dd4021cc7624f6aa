// The X server at hand, and its cursor.
#pragma once
#include "files/system/x_servers.h"
#include "graphics/backends/x_device.h"

int x_server_type(); // one of server; generic without a display
int x11_server_type();

Cursor x_get_cursor(int resource_class); // of graphics windows, the same for all classes
