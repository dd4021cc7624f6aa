#include "graphics/backends/x11/server/letters.h"

#include "base/language.h"
#include "base/text_codec.h"

#include <clocale>
#include <string>

#include <X11/keysym.h>

namespace {

// Xlib's own input method: those of other programs, which bring whole lines, have the conversion window.
struct {
    XIM method = nullptr;
    XIC context = nullptr;
} input;

XIM open_method(Display *display) {
    XKeysymToKeycode(display, XK_space); // makes X read the keyboard now: programs that type change it for each letter
    const char *const modifiers = XSetLocaleModifiers(nullptr);
    const std::string before = modifiers ? modifiers : "";
    XSetLocaleModifiers("@im=none");
    const XIM method = XOpenIM(display, nullptr, nullptr, nullptr);
    XSetLocaleModifiers(before.c_str());
    return method;
}

// X composes letters for the events of this window. That is none of the toolkit's: a framework that hands on events has
// asked X to compose in theirs already.
Window composing_window(Display *display) {
    return DefaultRootWindow(display);
}

// Null where texts aren't Unicode, and without a method.
XIC context_for(Display *display) {
    if (!language_is_unicode()) return nullptr;
    if (!input.method) input.method = open_method(display);
    if (!input.method) return nullptr;
    const Window window = composing_window(display);
    if (!input.context)
        input.context = XCreateIC(input.method, XNInputStyle, XIMPreeditNothing | XIMStatusNothing, XNClientWindow,
                                  window, XNFocusWindow, window, nullptr);
    return input.context;
}

} // namespace

bool x_composes_letter(XKeyEvent *event) {
    return context_for(event->display) &&
           XFilterEvent(reinterpret_cast<XEvent *>(event), composing_window(event->display));
}

wchar_t x_typed_letter(const XKeyEvent &event) {
    const XIC context = context_for(event.display);
    if (!context) return 0;
    XKeyEvent pressed = event;
    pressed.type = KeyPress; // releases type nothing
    char bytes[32];
    KeySym keysym;
    int status;
    const int length = Xutf8LookupString(context, &pressed, bytes, sizeof bytes - 1, &keysym, &status);
    if (status != XLookupChars && status != XLookupBoth) return 0;
    bytes[length] = 0;
    wchar_t letter;
    return codec_decode(bytes, &letter) == length ? letter : L'\0';
}

void x_forget_letters() {
    if (input.context) XDestroyIC(input.context);
    if (input.method) XCloseIM(input.method);
    input = {};
}
