// What happens when the display or Xt complains.
#pragma once
#include "uif/xp/app/motif.h"

// The display's errors are reported and end the program; so do Xt's, while its warnings are only reported.
void xp_catch_display_errors();
void xp_catch_xt_errors(XtAppContext application);

// While one lives, errors of the requests that are made meanwhile go unreported: for windows of other programs, which
// may vanish at any moment.
class xp_error_shield {
public:
    explicit xp_error_shield(Display *display);
    ~xp_error_shield(); // waits until the display has answered
    xp_error_shield(const xp_error_shield &) = delete;
    xp_error_shield &operator=(const xp_error_shield &) = delete;

private:
    Display *display;
};
