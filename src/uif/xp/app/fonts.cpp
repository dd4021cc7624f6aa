#include "base/language.h"
#include "uif/appearance.h"
#include "uif/xp/app/motif.h"
#include "uif/xp_app.h"
#include "uif/xp_drawing.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <string>

// A name can also be a list of names, with commas.
static bool is_known(Display *display, const char *name) {
    int count = 0;
    XFreeFontNames(XListFonts(display, name, 1, &count));
    return count > 0 || std::strchr(name, ',');
}

// A set covers the characters of several encodings. The named font rarely has them all, so a general one stands behind
// it, which Japanese texts need. What is missing then isn't used.
static XFontSet load_font_set(Display *display, const char *name) {
    if (!is_known(display, name)) return nullptr;
    const std::string names = name + std::string(",-*-*-medium-r-normal--14-*");
    char **missing = nullptr, *substitute;
    int missing_count = 0;
    XFontSet set = XCreateFontSet(display, names.c_str(), &missing, &missing_count, &substitute);
    if (missing) XFreeStringList(missing);
    return set;
}

static XmFontList loaded_font;

XmFontList xp_loaded_font() {
    return loaded_font;
}

XmFontList XpGetFontByNameStr(const char *name) {
    Display *display = XpGetDisplay();
    XtPointer font = nullptr;
    XmFontType type = XmFONT_IS_FONTSET;
    if (get_language() == language_japanese || MB_CUR_MAX > 1) font = load_font_set(display, name);
    if (!font) {
        font = XLoadQueryFont(display, name);
        type = XmFONT_IS_FONT;
    }
    if (!font) return nullptr;

    XmFontListEntry entry = XmFontListEntryCreate(const_cast<char *>(XmFONTLIST_DEFAULT_TAG), type, font);
    XmFontList list = XmFontListAppendEntry(nullptr, entry);
    XmFontListEntryFree(&entry);
    return loaded_font = list;
}

XmFontList XpExtractFontList(int font, uif_attr *attributes, int n) {
    return _uif_extract_font_list(font, attributes, n);
}

void XpGetFontDims(XmFontList fonts, unsigned short *width, unsigned short *height) {
    int widest = 1, highest_set = 1, ascent = 0, descent = 0;
    XmFontContext context;
    if (XmFontListInitFontContext(&context, fonts)) {
        while (XmFontListEntry entry = XmFontListNextEntry(context)) {
            XmFontType type;
            XtPointer font = XmFontListEntryGetFont(entry, &type);
            if (type == XmFONT_IS_FONTSET) {
                const XRectangle &cell = XExtentsOfFontSet(static_cast<XFontSet>(font))->max_logical_extent;
                widest = std::max<int>(widest, cell.width);
                highest_set = std::max<int>(highest_set, cell.height);
            } else {
                const auto *single = static_cast<XFontStruct *>(font);
                widest = std::max<int>(widest, single->max_bounds.width);
                ascent = std::max(ascent, single->ascent);
                descent = std::max(descent, single->descent);
            }
        }
        XmFontListFreeFontContext(context);
    }
    if (width) *width = static_cast<unsigned short>(widest);
    if (height) *height = static_cast<unsigned short>(std::max(highest_set, ascent + descent));
}
