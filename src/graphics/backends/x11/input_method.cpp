#include "graphics/backends/x11/input_method.h"

#include "base/text_conversions.h"
#include "graphics/backends/x11/colours/colour_cache.h"
#include "graphics/backends/x11/picks.h"
#include "graphics/backends/x_device.h"
#include "graphics/colours.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/window_calls.h"

#include <clocale>
#include <cwchar>

#include <X11/keysym.h>

namespace {

constexpr int not_there = -1;
constexpr std::size_t longest_line = 100;

struct {
    XIM method = nullptr;
    XIC context = nullptr;
    const window_info *info = nullptr;
    XRectangle typed_area = {};
    unsigned long foreground = 0, background = 0;
} input;

// The conversion server, which texts could be sent to, is none of X11.
int r5std_get_conversion_type() {
    constexpr int reads_lines = 2;
    return reads_lines;
}

void show_im(bool on) {
    XRectangle area = on ? input.typed_area : XRectangle{0, 0, 1, 1};
    const XVaNestedList attributes =
        XVaCreateNestedList(0, XNArea, &area, XNForeground, on ? input.foreground : input.background, nullptr);
    XSetICValues(input.context, XNPreeditAttributes, attributes, nullptr);
    XFree(attributes);
    XFlush(input.info->display);
}

XFontSet load_fonts(Display *display) {
    constexpr char names[] = "-misc-fixed-medium-r-normal--14-130-75-75-c-70-jisx0201.1976-0,"
                             "-misc-fixed-medium-r-normal--14-130-75-75-c-140-jisx0208.1983-0,"
                             "-misc-fixed-medium-r-normal--14-130-75-75-c-70-jisx0201.1976-0";
    char **missing = nullptr, *replacement;
    int missing_count;
    const XFontSet fonts = XCreateFontSet(display, names, &missing, &missing_count, &replacement);
    if (missing) XFreeStringList(missing);
    return fonts;
}

// X looks at the program's locale; numbers and the toolkit's texts stay as they are.
XIM open_method(Display *display) {
    std::setlocale(LC_CTYPE, "");
    XSetLocaleModifiers("");
    const XIM method = XOpenIM(display, nullptr, nullptr, nullptr);
    std::setlocale(LC_NUMERIC, "C");
    codec_refresh();
    return method;
}

XIC make_context(XFontSet fonts) {
    const window_info &info = *input.info;
    const int height = XExtentsOfFontSet(fonts)->max_logical_extent.height;
    input.typed_area = {4, 4, static_cast<unsigned short>(info.width), static_cast<unsigned short>(height + 4)};
    XPoint spot = {4, static_cast<short>(info.height - 1.5 * height)};
    XRectangle status_area = {0, 0, input.typed_area.width, input.typed_area.height};
    const XVaNestedList typed =
        XVaCreateNestedList(0, XNArea, &input.typed_area, XNSpotLocation, &spot, XNForeground, input.foreground,
                            XNBackground, input.background, XNFontSet, fonts, nullptr);
    const XVaNestedList status = XVaCreateNestedList(0, XNArea, &status_area, XNForeground, input.background,
                                                     XNBackground, input.foreground, XNFontSet, fonts, nullptr);
    const XIC context =
        XCreateIC(input.method, XNInputStyle, XIMPreeditPosition | XIMStatusArea, XNClientWindow, info.window,
                  XNFocusWindow, info.window, XNPreeditAttributes, typed, XNStatusAttributes, status, nullptr);
    XFree(typed);
    XFree(status);
    return context;
}

int r5std_jserver_term() {
    if (input.context) XDestroyIC(input.context);
    if (input.method) XCloseIM(input.method);
    input = {};
    return 0;
}

int r5std_jserver_init(const double *, const double *) {
    const graph_window *const window = drawing_window(get_conversion_window_ptr());
    if (!window || !window->device) return not_there;
    input.info = window->device;
    input.foreground = x_get_cache_color_index(input.info->resources, color_letter);
    input.background = x_get_cache_color_index(input.info->resources, color_background);
    const XFontSet fonts = load_fonts(input.info->display);
    if (fonts) input.method = open_method(input.info->display);
    if (input.method) input.context = make_context(fonts);
    if (input.context) return 0;
    r5std_jserver_term();
    return not_there;
}

void show_line(const wchar_t *line, double row) {
    constexpr int plain = 12;
    kanji_clear_block(0, row);
    kanji_dsply_text(plain, 0, row, line);
}

// Adds what a key has typed; false for the key that ends the line.
bool take_key(XKeyEvent *event, wchar_t *line, double row) {
    char typed[1024];
    KeySym keysym = 0;
    int status;
    const int count = XmbLookupString(input.context, event, typed, sizeof typed - 1, &keysym, &status);
    if (keysym == XK_Return) return false;
    std::size_t length = std::wcslen(line);
    if (keysym == XK_BackSpace || keysym == XK_Delete) {
        if (length) line[length - 1] = 0;
    } else if (status == XLookupChars || status == XLookupBoth) {
        typed[count] = 0;
        const std::wstring letters = to_wide(typed); // wide characters of the C library have other codes in Japanese
        if (length + letters.size() > longest_line) {
            if (bell_able()) ring_terminal_bell(1);
            return true;
        }
        std::wcscpy(line + length, letters.c_str());
    }
    show_line(line, row);
    return true;
}

int r5std_jdaemon(wchar_t *line, const wchar_t *, const wchar_t *, double input_row, double) {
    *line = 0;
    XWindowAttributes attributes;
    if (input.context && !XGetWindowAttributes(input.info->display, input.info->window, &attributes))
        r5std_jserver_term(); // another program has destroyed the window meanwhile
    if (!input.context) return not_there;
    if (wchar_t *const rest = XwcResetIC(input.context)) XFree(rest);
    show_im(true);
    XSetICFocus(input.context);
    for (bool goes_on = true; goes_on;) {
        XEvent event;
        XNextEvent(input.info->display, &event);
        const bool is_ours = event.xany.window == input.info->window;
        if (is_ours && event.type == DestroyNotify) { // by another program: no key will come any more
            r5std_jserver_term();
            return not_there;
        }
        if (XFilterEvent(&event, 0) || !is_ours || event.type != KeyPress) continue;
        goes_on = take_key(&event.xkey, line, input_row);
    }
    kanji_clear_block(0, input_row);
    show_im(false);
    XUnsetICFocus(input.context);
    if (wchar_t *const rest = XwcResetIC(input.context)) XFree(rest);
    return 1;
}

int x11_nihongo_input(int) {
    return xwn_get_char(nullptr);
}

} // namespace

int x11_kanji_bind() {
    bound::dep_get_conversion_type.bind(r5std_get_conversion_type);
    bound::dep_jserver_init.bind(r5std_jserver_init);
    bound::dep_jserver_term.bind(r5std_jserver_term);
    bound::dep_jdaemon.bind(r5std_jdaemon);
    bound::dep_nihongo_input.bind(x11_nihongo_input);
    bound::dep_clean_input.bind(+[] { return not_there; });
    bound::dep_modify_input.bind(+[](int, wchar_t *) { return not_there; });
    bound::dep_hira_to_kanj.bind(+[](int, wchar_t *, double) { return not_there; });
    return 0;
}
