#include "uif/xp/app/errors.h"

#include "base/formatter.h"
#include "uif/warning.h"

#include <cstdio>
#include <string>

namespace {
std::string database_text(Display *display, const char *kind, const std::string &key, const char *otherwise) {
    char text[500];
    XGetErrorDatabaseText(display, kind, key.c_str(), otherwise, text, sizeof text);
    return text;
}

// A line of the report: the database's text, or this one, is a format for the number.
std::string line(Display *display, const char *key, const char *otherwise, unsigned long number) {
    char text[600];
    kov_sprintf(text, database_text(display, "XlibMessage", key, otherwise).c_str(), number);
    return text;
}

// The extension with this opcode; empty when there is none. An error handler may ask nothing on its own connection.
std::string name_of_extension(const Display *display, int opcode) {
    Display *const second = XOpenDisplay(DisplayString(display));
    if (!second) return "";
    std::string found;
    int count = 0;
    char **const names = XListExtensions(second, &count);
    for (int i = 0; i < count && found.empty(); i++) {
        int major_opcode, first_event, first_error;
        if (XQueryExtension(second, names[i], &major_opcode, &first_event, &first_error) && major_opcode == opcode)
            found = names[i];
    }
    if (names) XFreeExtensionList(names);
    XCloseDisplay(second);
    return found;
}

std::string request_key(const Display *display, const XErrorEvent &error) {
    constexpr int first_of_extensions = 128;
    const std::string extension =
        error.request_code < first_of_extensions ? "" : name_of_extension(display, error.request_code);
    return extension.empty() ? std::to_string(error.request_code) : extension + '.' + std::to_string(error.minor_code);
}

std::string describe(Display *display, const XErrorEvent &error) {
    char reason[500];
    XGetErrorText(display, error.error_code, reason, sizeof reason);
    constexpr char next[] = "\n  ";
    return database_text(display, "XlibMessage", "XError", "X Proto Error") + ":  " + reason + next +
           line(display, "MajorCode", "Major opcode of failed request:  %d", error.request_code) + " (" +
           database_text(display, "XRequest", request_key(display, error), "unknown") + ")" + next +
           line(display, "MinorCode", "Minor opcode of failed request:  %d", error.minor_code) + next +
           line(display, "ResourceID", "Resource id in failed request:  0x%lx", error.resourceid) + next +
           line(display, "ErrorSerial", "Serial number of failed request:  %lu", error.serial) + next +
           line(display, "CurrentSerial", "Current serial number in output stream:  %lu", NextRequest(display) - 1);
}

int xp_x_error_handler(Display *display, XErrorEvent *error) {
    uif_warning(warning_type::error, "X server error\n  %s", describe(display, *error).c_str());

    constexpr int clear_area = 61;
    if (error->request_code != clear_area || error->error_code != BadValue) uif_crash();
    return 0;
}

int xp_x_io_error_handler(Display *display) {
    uif_warning(warning_type::error, "XIO error on server %s after %lu requests\n  (%lu known processed)",
                DisplayString(display), NextRequest(display) - 1, LastKnownRequestProcessed(display));
    std::printf("Lost connection to display %s\n", DisplayString(display));
    uif_crash();
    return 0;
}

const char *text_of(const char *message) {
    return message ? message : "[null]";
}

void xp_xt_error_handler(char *message) {
    uif_warning(warning_type::error, "Xt ERROR: %s", text_of(message));
    uif_crash();
}

void xp_xt_warning_handler(char *message) {
    uif_warning(warning_type::warning, "Xt Warning: %s", text_of(message));
}
} // namespace

void xp_catch_display_errors() {
    XSetErrorHandler(xp_x_error_handler);
    XSetIOErrorHandler(xp_x_io_error_handler);
}

void xp_catch_xt_errors(XtAppContext application) {
    XtAppSetWarningHandler(application, xp_xt_warning_handler);
    XtAppSetErrorHandler(application, xp_xt_error_handler);
}

// Shields may stand in each other: the outermost one covers them all.
static struct {
    int depth;
    unsigned long first_request;
    XErrorHandler handler;
} shields;

static int ignore_shielded_error(Display *display, XErrorEvent *error) {
    return error->serial < shields.first_request ? shields.handler(display, error) : 0;
}

xp_error_shield::xp_error_shield(Display *display) : display(display) {
    if (shields.depth++ > 0) return;
    shields.first_request = NextRequest(display);
    shields.handler = XSetErrorHandler(ignore_shielded_error);
}

xp_error_shield::~xp_error_shield() {
    XSync(display, False);
    if (--shields.depth == 0) XSetErrorHandler(shields.handler);
}
