// Stroke fonts. A font is an index, a text file that names files with characters, each of which fills one of the font's
// five codesets. Ten fonts have room; the first one is the default, from which others take the codes beyond theirs.
//
// Texts and windows know fonts by reference ids, which can be made to mean another font.
#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

// What functions on fonts answer; the start-up has -1 for any of the failures.
enum font_status {
    font_ok = 0,
    font_file_not_found = -1,
    font_not_found = 4,
    font_table_full = 65,
    font_file_invalid = 99,
    font_without_codeset = 103, // the default font needs codeset 0
};

constexpr int font_codesets = 5;
constexpr int symbol_codeset = 4;
constexpr int font_grid = 80; // the coordinates of characters run from 0 to 79, their spacing included

// The measures of a codeset in units of its grid. In files they are single bytes in this order.
struct font_metrics {
    std::uint8_t cell_width, cell_height;
    std::uint8_t char_spacing;
    std::uint8_t codeset;
    std::uint8_t baseline;       // above the bottom of the cell
    std::uint8_t nominal_height; // what the height of a text stands for
    std::uint8_t square_units;   // not 0: widths follow the height alone
    std::uint8_t top_margin;     // above the nominal height, for accents
    std::uint8_t filled;         // closed strokes are areas
    std::uint8_t proportional;   // characters have widths of their own
    std::uint8_t max_width;
};

struct glyph_point {
    std::uint8_t x, y;
};

struct glyph {
    int first_point, point_count;
    int first_stroke, stroke_count;
    int advance; // to the next character, with the spacing; 0: there is no such character
};

struct font_characters {
    font_metrics metrics;
    int first, last; // codes
    std::vector<glyph> glyphs;
    std::vector<glyph_point> points;
    std::vector<int> strokes; // how many points each of them has, which is more than one

    bool covers(int code) const { return code >= first && code <= last; }
    const glyph *find(int code) const {
        if (!covers(code)) return nullptr;
        const glyph &found = glyphs[code - first];
        return found.advance ? &found : nullptr;
    }
    std::span<const glyph_point> points_of(const glyph &character) const {
        return std::span(points).subspan(character.first_point, character.point_count);
    }
    std::span<const int> strokes_of(const glyph &character) const {
        return std::span(strokes).subspan(character.first_stroke, character.stroke_count);
    }
};

struct stroke_font {
    std::wstring name; // of the index; empty while the slot is free
    std::array<std::shared_ptr<const font_characters>, font_codesets> codesets;

    bool is_loaded() const { return !name.empty(); }
};

const stroke_font &font_in_slot(int slot); // an empty one for slots that don't exist

// Loading, by the full name of the index. A font that is there already is not loaded again. The second takes the name
// without its extension, and lets the reference id mean the default font when it fails.
int kov_load_font(const wchar_t *index_name);
int kov_load_aux_font(const wchar_t *font_name, int reference_id);

// The characters of one file, as its bytes. Null for a file that is damaged, or made for another kind of machine, of
// which the second argument then tells.
std::shared_ptr<const font_characters> decode_font_file(const std::string &bytes, bool *incompatible);

// Reference ids. The default font has a fixed one.
constexpr int default_font_reference = 9999;
int get_sys_def_text_font();
int get_def_font_actual_id(); // its slot
int assign_font_ref_id(const wchar_t *index_name, int reference_id);
int release_font_ref_id(const wchar_t *index_name, int reference_id); // which must mean that font
int next_font_ref_id();                                               // one that is free

int get_actual_font_id(int reference_id, int *slot); // the default font for unknown ids; answers the id
int get_font_actual_id(const wchar_t *index_name, int *slot);
int get_font_name_from_id(int reference_id, wchar_t *name); // 81 characters, as in the next one
int get_font_name_from_actual_id(int slot, wchar_t *name);

int get_max_font_table_entries();
std::vector<const wchar_t *>
inquire_loaded_fonts(int *free_slots); // their names, which are valid while they are loaded
