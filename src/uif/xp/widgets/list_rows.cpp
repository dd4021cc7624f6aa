/*
 * Turns a key event into the character it types, and brings a row of a Motif list into view. Both
 * work from their arguments and the widget alone and keep no state between calls.
 */
#include "uif/xp/widgets/list_rows.h"

#include "base/text_codec.h"
#include "uif/xp_app.h"

#include <X11/Xutil.h>
#include <X11/keysym.h>
#include <Xm/List.h>

// These give an accent that still wants its letter.
static bool is_dead_key(KeySym key) {
    return key >= XK_dead_grave && key <= XK_dead_longsolidusoverlay;
}

wchar_t xp_typed_character(const XEvent &event) {
    if (event.type != KeyPress) return 0;
    // XLookupString takes a pointer to an event that isn't const, hence the copy.
    XKeyEvent key = event.xkey;
    if (key.state & static_cast<unsigned>(ControlMask | XpAltMask() | XpMetaMask())) return 0;
    char text[16];
    KeySym symbol = NoSymbol;
    const int length = XLookupString(&key, text, sizeof text - 1, &symbol, nullptr); // in the locale's encoding
    text[length] = '\0';
    wchar_t character = 0;
    // The decoded length must match the whole text, so a key that types several characters finds
    // nothing.
    if (codec_decode(text, &character) != length) return 0;
    constexpr wchar_t last_of_ascii = 0x7f; // which Delete gives
    if (character > last_of_ascii) return is_dead_key(symbol) ? 0 : character;
    return character > L' ' && character < last_of_ascii ? character : 0;
}

void XpOptUtilScrollListSelection(Widget list, int row) {
    const int position = row + 1;
    const int top = xp_get<int>(list, XmNtopItemPosition), visible = xp_get<int>(list, XmNvisibleItemCount);
    // Scrolls no further than needed: with top 5 and 4 rows visible, positions 5 to 8 stay put, 4
    // becomes the top row and 9 the bottom one.
    if (position < top)
        XmListSetPos(list, position);
    else if (position >= top + visible)
        XmListSetBottomPos(list, position);
    XmListSelectPos(list, position, False);
}
