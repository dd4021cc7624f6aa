// Font files made in tests, in which each character is a list of points, and where fonts are found.
#pragma once
#include "files/search/installation.h"
#include "files/search/language_paths.h"
#include "files/search/search_components.h"
#include "support/environment_setting.h"

#include <string>
#include <vector>

// In the current directory, and in an installation.
inline void look_for_fonts_in(const std::string &installation) {
    const environment_setting directory("LUMIDEX_DIRECTORY", installation.c_str());
    set_application_name("lumidex");
    set_text_path(0, "usascii", 1);
    kov_search_cmplx_component_set(L"CURRENT_DIR", L"", search_current_directory, nullptr);
}

struct font_point {
    int x, y;
    // The last point of a glyph ends its stroke even without this.
    bool ends_stroke = false;
};
using font_glyph = std::vector<font_point>; // none: the code has no character

// Describes a font and turns it into the bytes of its file. Unchanged, it has one character, "A",
// a single stroke from (6, 9) to (6, 39).
struct font_file {
    int codeset = 0, first = 'A';
    std::vector<font_glyph> glyphs{{{6, 9}, {6, 39}}};
    int cell_width = 24, spacing = 4, largest_width = 36, filled = 0;

    std::string bytes() const {
        std::string strokes, offsets, file;
        for (const font_glyph &glyph : glyphs) {
            // Offsets count from the start of the file, whose header takes 19 bytes: two codes of
            // 2, eleven measures of 1 and a position of 4. A code without a character gets 0.
            put(&offsets, glyph.empty() ? 0 : 19 + strokes.size(), 4);
            if (glyph.empty()) continue;
            int right = 0;
            strokes += {0, 0, 12};
            for (const font_point &p : glyph) {
                const bool is_last = &p == &glyph.back();
                strokes += {static_cast<char>(p.x),
                            static_cast<char>(p.y | (p.ends_stroke || is_last ? 0x80 : 0) | (is_last ? 0x40 : 0))};
                right = p.x > right ? p.x : right;
            }
            strokes += {static_cast<char>(right), 39};
        }
        put(&file, first, 2);
        put(&file, first + glyphs.size() - 1, 2);
        for (const int measure : {cell_width, 45, spacing, codeset, 9, 30, 0, 6, filled, 1, largest_width})
            put(&file, measure, 1);
        // The offsets follow the strokes. The default glyph takes 3 + 4 + 2 = 9 bytes, so they
        // begin at 28.
        put(&file, 19 + strokes.size(), 4);
        return file + strokes + offsets;
    }

private:
    static void put(std::string *out, std::size_t value, int bytes) {
        // Writes the highest byte first: 28 in four bytes is 0, 0, 0, 28.
        while (bytes-- > 0)
            out->push_back(static_cast<char>(value >> 8 * bytes));
    }
};
