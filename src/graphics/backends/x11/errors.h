// What happens when the X server refuses a request.
#pragma once
#include "graphics/backends/x_device.h"

// Installs the handler. On a display that is lent, the errors that it doesn't drop go to the lender's handler.
void x_handle_errors(Display *display, bool is_lent);

int x_error_handler(Display *display, XErrorEvent *error); // 0 for one that is dropped, else 1

// Notes that the server refuses a request that was made during its life. Others go to the handler before.
class x_refusals {
public:
    explicit x_refusals(Display *display) {
        first_request = XNextRequest(display);
        was_refused = false;
        handler_before = XSetErrorHandler(note);
    }
    ~x_refusals() { XSetErrorHandler(handler_before); }
    x_refusals(const x_refusals &) = delete;

    bool any() const { return was_refused; } // of those that the server has answered

private:
    static int note(Display *display, XErrorEvent *error) {
        if (error->serial < first_request) return handler_before(display, error);
        was_refused = true;
        return 0;
    }

    static inline unsigned long first_request;
    static inline bool was_refused;
    static inline XErrorHandler handler_before;
};
