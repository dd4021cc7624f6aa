// The fonts of the language that the configuration describes.
#include "base/language.h"
#include "base/text_conversions.h"
#include "files/search/search_components.h"
#include "graphics/messages.h"

#include <string>

constexpr int font_columns = 4;
static std::string fonts[3][font_columns];

// An unknown row or column gives an empty text, as does a font that was never set.
const char *get_generic_language_font(int row, int column) {
    const bool exists = row >= 0 && row < static_cast<int>(std::size(fonts)) && column >= 0 && column < font_columns;
    return exists ? fonts[row][column].c_str() : "";
}

void set_generic_lang_config(int kind, const wchar_t *text) {
    // Kinds 1 to 4 fill row 2, 5 to 8 row 0 and 9 to 12 row 1. Kind 7 gives 6 / 4 = 1, so row 0,
    // and 6 % 4 = 2, so column 2.
    constexpr int font_rows[] = {2, 0, 1};
    if (get_language() != language_other || kind < 0 || kind > 12) return;
    if (kind == 0)
        kov_search_component_set(L"CUSTOM_LOCALE_FONT_DIR", text);
    else
        fonts[font_rows[(kind - 1) / font_columns]][(kind - 1) % font_columns] = to_narrow(text);
}
