#include "uif/xp/widgets/list_rows.h"

#include "uif/xp_app.h"

#include <X11/Xutil.h>
#include <Xm/List.h>

#include <cwctype>

wchar_t xp_typed_character(const XEvent &event) {
    if (event.type != KeyPress) return 0;
    XKeyEvent key = event.xkey;
    if (key.state & static_cast<unsigned>(ControlMask | XpAltMask() | XpMetaMask())) return 0;
    char text[16];
    const int length = XLookupString(&key, text, sizeof text, nullptr, nullptr); // in Latin-1
    const auto character = static_cast<wchar_t>(static_cast<unsigned char>(text[0]));
    return length == 1 && character != L' ' && std::iswprint(character) ? character : 0;
}

void XpOptUtilScrollListSelection(Widget list, int row) {
    const int position = row + 1;
    const int top = xp_get<int>(list, XmNtopItemPosition), visible = xp_get<int>(list, XmNvisibleItemCount);
    if (position < top)
        XmListSetPos(list, position);
    else if (position >= top + visible)
        XmListSetBottomPos(list, position);
    XmListSelectPos(list, position, False);
}
