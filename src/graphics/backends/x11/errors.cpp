#include "graphics/backends/x11/errors.h"

#include "base/diagnostics.h"
#include "base/function_registry.h"
#include "base/plain_output.h"
#include "graphics/backends/x11/windows.h"

#include <cstdio>

#include <X11/Xproto.h>

namespace {

constexpr int set_device_focus = 21; // a request of the input extension

int input_extension; // its request code on this server; 0 without it
XErrorHandler lender;

// Another program has destroyed a window of the toolkit, which goes on without it.
bool is_for_lost_window(const XErrorEvent &error) {
    int index, kind;
    return (error.error_code == BadWindow || error.error_code == BadDrawable) &&
           x11_get_window_and_type(error.resourceid, &index, &kind) != no_owner;
}

// Errors that come with normal work: pictures are read of windows that are partly hidden, windows go while they get the
// focus, a property or an event, others name a property that doesn't exist for the selection, and the window manager
// takes a frame away while the toolkit asks where it stands.
bool is_expected(const XErrorEvent &error) {
    const int code = error.error_code;
    const bool window_is_wrong = code == BadWindow || code == BadMatch;
    switch (error.request_code) {
    case X_GetImage:
    case X_SetInputFocus:
        return code == BadMatch;
    case X_ChangeProperty:
        return window_is_wrong || code == BadAtom;
    case X_SendEvent:
        return window_is_wrong;
    case X_QueryTree:
    case X_TranslateCoords:
    case X_GetWindowAttributes:
        return code == BadWindow;
    default:
        return error.request_code == input_extension && error.minor_code == set_device_focus && window_is_wrong;
    }
}

void report(Display *display, const XErrorEvent &error) {
    char text[100], request[20];
    XGetErrorText(display, error.error_code, text, sizeof text);
    plain_printf("X protocol error: %s\n", text);
    std::snprintf(request, sizeof request, "XRequest.%d", error.request_code);
    XGetErrorDatabaseText(display, "", request, "", text, sizeof text);
    plain_printf("  request code = %d (%s)\n", error.request_code, text);
    plain_printf("  resource id = %d\n", static_cast<int>(error.resourceid));
    plain_printf("  minor code = %d\n", error.minor_code);
    plain_printf("  error code = %d\n", error.error_code);
}

// Xlib is in the middle of a request: an exception would leave it locked for good.
void ask_application_to_end() {
    try {
        kov_call("kov_term")();
    } catch (...) {
        plain_printf("The application can't end at an X error.\n");
    }
}

} // namespace

void x_handle_errors(Display *display, bool is_lent) {
    int event, error;
    if (!XQueryExtension(display, "XInputExtension", &input_extension, &event, &error)) input_extension = 0;
    const XErrorHandler previous = XSetErrorHandler(x_error_handler);
    if (previous != x_error_handler) lender = is_lent ? previous : nullptr;
}

int x_error_handler(Display *display, XErrorEvent *error) {
    if (is_expected(*error) || is_for_lost_window(*error)) return 0;
    if (lender) return lender(display, error);
    report(display, *error);
    if (!user_run_mode()) crash();
    ask_application_to_end();
    return 1;
}
