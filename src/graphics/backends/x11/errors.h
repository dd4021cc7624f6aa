// What happens when the X server refuses a request.
#pragma once
#include "graphics/backends/x_device.h"

// Installs the handler. On a display that is lent, the errors that it doesn't drop go to the lender's handler.
void x_handle_errors(Display *display, bool is_lent);

int x_error_handler(Display *display, XErrorEvent *error); // 0 for one that is dropped, else 1
