#include "browser/search/diacritics.h"

#include <algorithm>

namespace {

// In ISO 8859-1. Accents that it lacks keep their place in PostScript's own Latin vector; for other characters there is
// only "?".
constexpr struct {
    std::string_view name;
    unsigned char code;
} glyph_code_table[] = {
    {"Eacute", 0xC9},
    {"aacute", 0xE1},
    {"eacute", 0xE9},
    {"iacute", 0xED},
    {"oacute", 0xF3},
    {"uacute", 0xFA},
    {"acute", 0xB4},
    {"Aacute", 0xC1},
    {"Iacute", 0xCD},
    {"Oacute", 0xD3},
    {"Uacute", 0xDA},
    {"Adieresis", 0xC4},
    {"Edieresis", 0xCB},
    {"Idieresis", 0xCF},
    {"Odieresis", 0xD6},
    {"Udieresis", 0xDC},
    {"adieresis", 0xE4},
    {"edieresis", 0xEB},
    {"idieresis", 0xEF},
    {"odieresis", 0xF6},
    {"udieresis", 0xFC},
    {"dieresis", 0xA8},
    {"ydieresis", 0xFF},
    {"atilde", 0xE3},
    {"ntilde", 0xF1},
    {"otilde", 0xF5},
    {"Atilde", 0xC3},
    {"Ntilde", 0xD1},
    {"Otilde", 0xD5},
    {"tilde", 0x7E},
    {"agrave", 0xE0},
    {"egrave", 0xE8},
    {"igrave", 0xEC},
    {"ograve", 0xF2},
    {"ugrave", 0xF9},
    {"Agrave", 0xC0},
    {"Egrave", 0xC8},
    {"Igrave", 0xCC},
    {"Ograve", 0xD2},
    {"Ugrave", 0xD9},
    {"acircumflex", 0xE2},
    {"ecircumflex", 0xEA},
    {"icircumflex", 0xEE},
    {"ocircumflex", 0xF4},
    {"ucircumflex", 0xFB},
    {"Acircumflex", 0xC2},
    {"Ecircumflex", 0xCA},
    {"Icircumflex", 0xCE},
    {"Ocircumflex", 0xD4},
    {"Ucircumflex", 0xDB},
    {"circumflex", 0x93},
    {"cedilla", 0xB8},
    {"Ccedilla", 0xC7},
    {"ccedilla", 0xE7},
    {"ring", 0xB0},
    {"Aring", 0xC5},
    {"aring", 0xE5},
    {"cent", 0xA2},
    {"sterling", 0xA3},
    {"yen", 0xA5},
    {"currency", 0xA4},
    {"registered", 0xAE},
    {"copyright", 0xA9},
    {"AE", 0xC6},
    {"Oslash", 0xD8},
    {"ae", 0xE6},
    {"oslash", 0xF8},
    {"questiondown", 0xBF},
    {"exclamdown", 0xA1},
    {"section", 0xA7},
    {"paragraph", 0xB6},
    {"germandbls", 0xDF},
    {"ordmasculine", 0xBA},
    {"ordfeminine", 0xAA},
    {"logicalnot", 0xAC},
    {"guillemotleft", 0xAB},
    {"guillemotright", 0xBB},
    {"quoteleft", 0x60},
    {"quoteright", 0x27},
    {"periodcentered", 0xB7},
    {"dotlessi", 0x90},
    {"macron", 0xAF},
    {"breve", 0x96},
    {"dotaccent", 0x97},
    {"hungarumlaut", 0x9D},
    {"ogonek", 0x9E},
    {"caron", 0x9F},
    {"dagger", '?'},
    {"bullet", '?'},
    {"trademark", '?'},
    {"florin", '?'},
    {"ellipsis", '?'},
    {"OE", '?'},
    {"oe", '?'},
    {"endash", '?'},
    {"emdash", '?'},
    {"quotedblleft", '?'},
    {"quotedblright", '?'},
    {"fraction", '?'},
    {"guilsinglleft", '?'},
    {"guilsinglright", '?'},
    {"fi", '?'},
    {"fl", '?'},
    {"daggerdbl", '?'},
    {"quotesinglbase", '?'},
    {"quotedblbase", '?'},
    {"perthousand", '?'},
    {"Ydieresis", '?'},
};
static_assert(std::size(glyph_code_table) == 108);

} // namespace

bool diacritic_encoding::begins_in(std::string_view line) const {
    return state == before_vector && line.find("/DiacriticEncoding") != line.npos;
}

void diacritic_encoding::take_line(std::string_view line) {
    if (begins_in(line))
        state = in_vector;
    else if (state == in_vector && line.find("] def") != line.npos)
        state = behind_vector;
    else if (state == in_vector)
        add_names(line);
}

void diacritic_encoding::add_names(std::string_view line) {
    for (std::size_t slash; (slash = line.find('/')) != line.npos;) {
        line.remove_prefix(slash + 1);
        const std::string_view name = line.substr(0, line.find_first_of(" \t"));
        line.remove_prefix(name.size());
        const auto *known = std::ranges::find(glyph_code_table, name, [](const auto &row) { return row.name; });
        const bool is_known = known != std::end(glyph_code_table);
        characters.push_back(static_cast<wchar_t>(is_known ? known->code : characters.size()));
    }
}

wchar_t diacritic_encoding::TranslateWchar(unsigned code) const {
    return code < characters.size() ? characters[code] : static_cast<wchar_t>(code);
}
