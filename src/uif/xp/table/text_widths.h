// How wide texts are in a font. A table may have a million of them, so Motif is asked once for each character.
#pragma once
#include "uif/xp/app/motif.h"

#include <string_view>
#include <unordered_map>

class text_widths {
public:
    text_widths() = default;
    explicit text_widths(XmFontList font_list) : fonts(font_list) {}
    int of_line(std::wstring_view line);
    int of_text(std::wstring_view text); // of its widest line

private:
    XmFontList fonts = nullptr;
    std::unordered_map<wchar_t, int> widths;
};
