#include "graphics/text/strokes/fonts.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/scanner.h"
#include "base/text_codec.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/own_files.h"
#include "files/search/file_search.h"
#include "files/search/search_components.h"
#include "files/system/io.h"
#include "geometry/entity.h"
#include "graphics/stroke_text.h"
#include "graphics/toolkit.h"

#include <algorithm>
#include <cstdio>
#include <span>
#include <string_view>
#include <unordered_map>

static constexpr const char *index_directories = "CURRENT_DIR,USER_TEXT_DIR,CUSTOM_LOCALE_FONT_DIR,KOV_LANG_TEXT_DIR,"
                                                 "KOV_TEXT_DIR,MACHINE_LANG_TEXT_DIR";
static constexpr const char *character_directories =
    "CURRENT_DIR,CUSTOM_LOCALE_FONT_DIR,MACHINE_LANG_TEXT_DIR,MACHINE_TEXT_DIR";
static constexpr const wchar_t *default_index = L"font.ndx";

constexpr int font_slots = 10;
constexpr std::size_t most_references = 1000;
constexpr std::size_t longest_name = 80;

struct font_reference {
    int id, slot;
};

static std::array<stroke_font, font_slots> fonts;
static std::vector<font_reference> references; // in the order in which they were assigned

// Files with characters. Numbers have their high byte first.

namespace {

class font_reader {
public:
    explicit font_reader(std::string_view bytes) : rest(bytes) {}

    unsigned number(int size) {
        unsigned value = 0;
        for (const char byte : take(size))
            value = value << 8 | static_cast<unsigned char>(byte);
        return value;
    }
    std::string_view take(std::size_t size) {
        complete = complete && size <= rest.size();
        if (!complete) return {};
        const std::string_view taken = rest.substr(0, size);
        rest.remove_prefix(size);
        return taken;
    }
    bool is_complete() const { return complete; }

private:
    std::string_view rest;
    bool complete = true; // nothing was taken that isn't there
};

constexpr std::string_view header_start = "! FONT FILE VERSION NO ";
constexpr std::size_t longest_header = 80;
constexpr unsigned block_header = 19; // from the first code to the length of the block, which counts them

} // namespace

// What follows the optional header; nothing when the header doesn't fit this machine.
static std::string_view without_header(std::string_view file) {
    if (file.empty() || file[0] != '!') return file;
    const std::size_t end = file.find('\0');
    if (end >= longest_header || !file.starts_with(header_start)) return {};
    font_reader reader(file.substr(end + 1));
    if (reader.number(4) != static_cast<unsigned>(get_kovr_machine_type())) return {};
    reader.take(4);
    return reader.is_complete() ? file.substr(end + 9) : std::string_view();
}

static bool is_sound(const font_metrics &m) {
    return m.cell_width >= 1 && m.cell_width <= 63 && m.cell_height >= 1 && m.cell_height <= 63 &&
           m.codeset < font_codesets && m.nominal_height >= 1 &&
           m.top_margin + m.nominal_height + m.baseline <= m.cell_height && m.max_width >= 1 &&
           m.cell_width <= m.max_width && m.max_width + m.char_spacing <= font_grid;
}

// Walks a character to its end: two bytes without use, its width, the points, its right edge and its top. Answers how
// many points it has passed, 0 for a damaged character.
static std::size_t decode_glyph(std::string_view bytes, font_characters *font, glyph *out) {
    constexpr int last_of_stroke = 0x80, last_of_glyph = 0x40, height_bits = 0x3F;
    const int limit = font_grid - font->metrics.char_spacing;
    const auto byte = [bytes](std::size_t i) { return static_cast<unsigned char>(bytes[i]); };

    std::vector<glyph_point> &points = font->points;
    std::size_t stroke_start = points.size();
    out->first_point = static_cast<int>(points.size());
    out->first_stroke = static_cast<int>(font->strokes.size());
    for (std::size_t i = 3; i + 3 < bytes.size(); i += 2) {
        const int x = byte(i), y = byte(i + 1);
        if (x >= limit) return 0;
        points.push_back({byte(i), static_cast<std::uint8_t>(y & height_bits)});
        if (!(y & (last_of_stroke | last_of_glyph))) continue;

        if (points.size() - stroke_start > 1)
            font->strokes.push_back(static_cast<int>(points.size() - stroke_start));
        else
            points.pop_back(); // a single point draws nothing
        stroke_start = points.size();
        if (!(y & last_of_glyph)) continue;

        const int own_width = font->metrics.proportional ? byte(2) : 0;
        const int width = std::max<int>(own_width ? own_width : font->metrics.cell_width, byte(i + 2));
        out->point_count = static_cast<int>(points.size()) - out->first_point;
        out->stroke_count = static_cast<int>(font->strokes.size()) - out->first_stroke;
        out->advance = width + font->metrics.char_spacing;
        return width < limit ? i / 2 : 0;
    }
    return 0;
}

std::shared_ptr<const font_characters> decode_font_file(const std::string &bytes, bool *incompatible) {
    const std::string_view file = without_header(bytes);
    *incompatible = file.empty();

    font_reader reader(file);
    const auto font = std::make_shared<font_characters>();
    font->first = static_cast<int>(reader.number(2));
    font->last = static_cast<int>(reader.number(2));
    const std::string_view metrics = reader.take(sizeof font->metrics);
    const unsigned length = reader.number(4);
    if (!reader.is_complete() || length < block_header || font->last < font->first) return nullptr;
    std::copy(metrics.begin(), metrics.end(), reinterpret_cast<char *>(&font->metrics));
    if (!is_sound(font->metrics)) return nullptr;

    reader.take(length - block_header);
    const std::size_t count = font->last - font->first + 1;
    font_reader offsets(reader.take(4 * count));
    if (!reader.is_complete()) return nullptr;
    const std::string_view block = file.substr(0, length);
    std::unordered_map<unsigned, glyph> decoded; // by offset, which codes can share
    std::size_t all_passed = 0;
    font->glyphs.resize(count);
    for (glyph &character : font->glyphs) {
        const unsigned offset = offsets.number(4);
        if (!offset) continue;
        const auto [known, is_new] = decoded.try_emplace(offset);
        if (is_new) {
            if (offset < block_header || offset >= length) return nullptr;
            const std::size_t passed = decode_glyph(block.substr(offset), font.get(), &known->second);
            all_passed += passed;
            if (!passed || all_passed > length) return nullptr; // damaged, or characters that lie in each other
        }
        character = known->second;
    }
    return font;
}

static int read_font_file(const wchar_t *name, stroke_font *font) {
    wide_path path;
    std::shared_ptr<const font_characters> characters;
    int failure = font_file_not_found;
    const auto read_characters = [&](const wchar_t *found) {
        std::string bytes;
        if (!read_whole_file(to_narrow(found).c_str(), bytes)) return false;
        bool incompatible;
        characters = decode_font_file(bytes, &incompatible);
        if (incompatible) kov_printf("The FONT file %ws is incompatible with this machine.\n", found);
        failure = font_file_invalid;
        return characters != nullptr;
    };
    if (!search_usable_file(name, L".fnt", character_directories, path, read_characters)) return failure;

    std::shared_ptr<const font_characters> &place = font->codesets[characters->metrics.codeset];
    if (place) {
        kov_printf("Font file %ws attempting to overwrite codeset %d.\n", path, characters->metrics.codeset);
        return font_file_invalid;
    }
    place = characters;
    return font_ok;
}

// Loading fonts.

static stroke_font *find_font(const wchar_t *index_name) {
    const auto found = std::ranges::find_if(
        fonts, [index_name](const stroke_font &font) { return font.is_loaded() && font.name == index_name; });
    return found == fonts.end() ? nullptr : &*found;
}
static int slot_of(const stroke_font *font) {
    return static_cast<int>(font - fonts.data());
}

// The first word of each line of the index names a file.
static int read_index(const wchar_t *path, stroke_font *font) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE *)> index(fopen_own(path, "r"), std::fclose);
    if (!index) return font_not_found;
    wchar_t line[81], name[81];
    while (codec_fgetws(index.get(), line, 81)) {
        if (kov_wsscanf(line, "%ws", name) != 1) continue;
        wcnvrt_to_lower(name, name);
        if (const int status = read_font_file(name, font)) {
            kov_printf("Error loading font file %ws\n", name);
            return status;
        }
    }
    return font_ok;
}

int kov_load_font(const wchar_t *index_name) {
    if (find_font(index_name)) return font_ok;
    if (std::wcslen(index_name) > longest_name) return font_not_found; // nobody would find it again
    const auto slot = std::ranges::find_if(fonts, [](const stroke_font &font) { return !font.is_loaded(); });
    if (slot == fonts.end()) return font_table_full;
    wide_path path;
    stroke_font font;
    int status = font_not_found;
    const auto read_font = [&](const wchar_t *found) {
        font = {};
        status = read_index(found, &font);
        if (!font.codesets[0]) font.codesets[0] = fonts[0].codesets[0]; // the letters of the default font
        if (status == font_ok && !font.codesets[0]) status = font_without_codeset;
        return status == font_ok;
    };
    if (!search_usable_file_no_ver(index_name, nullptr, index_directories, path, read_font)) return status;
    font.name = index_name;
    *slot = std::move(font);
    return font_ok;
}

int kov_load_aux_font(const wchar_t *font_name, int reference_id) {
    std::wstring index = std::wstring(font_name) + L".ndx";
    wcnvrt_to_lower(index.data(), index.data());
    const int status = kov_load_font(index.c_str());
    assign_font_ref_id(status ? default_index : index.c_str(), reference_id);
    return status;
}

int load_std_fonts() {
    fonts.fill({});
    references.clear();
    switch (kov_load_font(default_index)) {
    case font_ok:
        assign_font_ref_id(default_index, default_font_reference);
        return 0;
    case font_without_codeset:
        kov_printf("Error: default font codeset 0 not found in %ws\n", default_index);
        break;
    default:
        kov_printf("Error loading my font file %ws\n", default_index);
    }
    return -1;
}

const stroke_font &font_in_slot(int slot) {
    static const stroke_font none;
    return slot >= 0 && slot < font_slots ? fonts[slot] : none;
}

int get_max_font_table_entries() {
    return font_slots;
}

std::vector<const wchar_t *> inquire_loaded_fonts(int *free_slots) {
    std::vector<const wchar_t *> names;
    for (const stroke_font &font : fonts)
        if (font.is_loaded()) names.push_back(font.name.c_str());
    *free_slots = font_slots - static_cast<int>(names.size());
    return names;
}

// Reference ids.

static std::vector<font_reference>::iterator find_reference(int id) {
    return std::ranges::find(references, id, &font_reference::id);
}

int get_sys_def_text_font() {
    return default_font_reference;
}
int get_def_font_actual_id() {
    return 0;
}

int assign_font_ref_id(const wchar_t *index_name, int reference_id) {
    const stroke_font *font = find_font(index_name);
    if (!font) return font_not_found;
    if (references.size() >= most_references) return font_table_full;
    if (const auto known = find_reference(reference_id); known != references.end())
        known->slot = slot_of(font);
    else
        references.push_back({reference_id, slot_of(font)});
    return font_ok;
}

int release_font_ref_id(const wchar_t *index_name, int reference_id) {
    const stroke_font *font = find_font(index_name);
    if (!font) return font_not_found;
    const auto known = find_reference(reference_id);
    if (known == references.end() || known->slot != slot_of(font)) {
        crash();
        return font_not_found;
    }
    references.erase(known);
    return font_ok;
}

int next_font_ref_id() {
    const auto largest = std::ranges::max_element(references, {}, &font_reference::id);
    return largest == references.end() ? 1 : largest->id + 1;
}

int get_actual_font_id(int reference_id, int *slot) {
    const auto known = find_reference(reference_id);
    *slot = known == references.end() ? get_def_font_actual_id() : known->slot;
    return reference_id;
}

int get_font_actual_id(const wchar_t *index_name, int *slot) {
    const stroke_font *font = find_font(index_name);
    if (!font) return font_not_found;
    *slot = slot_of(font);
    return font_ok;
}

static int copy_font_name(std::vector<font_reference>::iterator reference, wchar_t *name) {
    if (reference == references.end()) return font_not_found;
    store_text(wide_destination(name, longest_name + 1), fonts[reference->slot].name);
    return font_ok;
}
int get_font_name_from_id(int reference_id, wchar_t *name) {
    return copy_font_name(find_reference(reference_id), name);
}
int get_font_name_from_actual_id(int slot, wchar_t *name) {
    return copy_font_name(std::ranges::find(references, slot, &font_reference::slot), name);
}

// Sketched texts.

int load_skettxt_font(const sketched_text *sketch, wchar_t *saved_name) {
    if (get_font_name_from_id(sketch->label->font_id, saved_name)) *saved_name = 0;
    return kov_load_aux_font(sketch->font_name, sketch->label->font_id);
}

int restore_font_after_skettxt(const sketched_text *sketch, const wchar_t *saved_name) {
    const std::wstring name(saved_name);
    return kov_load_aux_font(name.substr(0, name.find(L'.')).c_str(), sketch->label->font_id);
}
