/*
 * Adds up the widths of single characters, which it keeps in a map, and takes the widest line for
 * a text of several.
 */
#include "uif/xp/table/text_widths.h"

#include "uif/xp/app/strings.h"
#include "uif/xp/table/text_lines.h"

#include <algorithm>

int text_widths::of_line(std::wstring_view line) {
    int width = 0;
    for (const wchar_t character : line) {
        // One lookup finds or inserts; a new entry holds 0 until it is measured below.
        const auto [known, is_new] = widths.try_emplace(character);
        if (is_new) known->second = XmStringWidth(fonts, wstrtoXpStringLen(&character, 1).get());
        width += known->second;
    }
    return width;
}

int text_widths::of_text(std::wstring_view text) {
    int widest = 0;
    for_each_line(text, [&](std::wstring_view line) { widest = std::max(widest, of_line(line)); });
    return widest;
}
