/*
 * Translates 16-bit Unicode codes to wide characters through a table that is built on first use.
 * The user-defined characters are entered first, then those of the mapping files, whose Japanese
 * codes are brought to EUC and decoded from there. unicode_to_wstr builds the table when it is
 * missing, while unitowc only reads it and gives 0 for everything until then.
 */
#include "files/messages/unicode_tables.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/japanese_codes.h"
#include "base/language.h"
#include "base/memory_blocks.h"
#include "base/text_codec.h"
#include "files/vzo/file_io.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/path_arithmetic.h"

#include <cstdlib>

namespace {

// One place for each value of an unsigned short, so the lookups need no range check.
constexpr int unicode_codes = 0x10000;
constexpr int no_character = 0xFFFF;

// Null until make_table has run; a zero entry means that the code has no character.
wchar_t *characters; // by their Unicode

template <class... Arguments> void trace(const char *fmt, const Arguments &...args) {
    if (get_run_mode() == trace_unicode_tables) kov_printf(fmt, args...);
}

// Each line names a character in one or two Japanese codes and, in its last column, in Unicode. What counts is the code
// in the column before the last.
struct mapping_file {
    const char *name;
    // With 2 columns the code is in the first one, with 3 in the second.
    int columns;
    unsigned (*to_euc)(unsigned code);
};

unsigned euc_of_jis0201(unsigned code) {
    unsigned char high = code >> 8 & 0xFF, low = code & 0xFF;
    sjis2jis(&high, &low);
    return wc_jis2euc(high << 8 | low);
}
// Codes of two bytes get the top bit of their high byte set: 0x2222 becomes 0xA222.
unsigned euc_of_jis0212(unsigned code) {
    return code > 0xFF ? code | 0x8000 : code;
}

constexpr mapping_file mapping_files[] = {
    {"jis0201.txt", 2, euc_of_jis0201},
    {"jis0208.txt", 3, wc_jis2euc},
    {"jis0212.txt", 2, euc_of_jis0212},
};

// 0 when the language has no such character.
wchar_t character_of_euc(unsigned code) {
    char bytes[codec_most_bytes + 1] = "";
    wchar_t character;
    const int length = euc_wc2mb(bytes, code & 0xFFFF);
    // The decoder must use up exactly the bytes that were written; otherwise the character is not
    // looked at.
    return codec_decode(bytes, &character) == length ? character : L'\0';
}

bool read_mapping(const char *line, const mapping_file &file) {
    int columns[3];
    // "%i" takes the numbers in hexadecimal, too. In a file with 3 columns, "0x8140 0x2121 0x3000"
    // puts the character of 0x2121 at 0x3000.
    if (kov_sscanf(line, "%i %i %i", &columns[0], &columns[1], &columns[2]) < file.columns) return false;
    const int unicode = columns[file.columns - 1];
    // The code becomes an index of the table, so this has to come before the access.
    if (unicode < 0 || unicode >= no_character) return false;
    const wchar_t character = character_of_euc(file.to_euc(columns[file.columns - 2] & 0xFFFF));
    if (!character) return false;
    wchar_t &place = characters[unicode];
    // The later entry wins; a repeated equal one is not reported.
    if (place && place != character)
        trace("UNICODE -- for unicode 0x%x value 0x%x overwrites by 0x%x\n", unicode, place, character);
    place = character;
    return true;
}

bool open_in_installation(const char *name, KovFile *file) {
    KovFile directory;
    if (!std::getenv("KOV_DIRECTORY") || vzo_parse_to_kov_file(&directory, "$KOV_DIRECTORY") != 0) return false;
    // Each step extends the same directory, which ends as text, the name of the language and
    // "unicode" below the installation.
    for (const char *level : {"text", lang_name_by_id(get_language()), "unicode"})
        if (vzo_make_subdir(&directory, level, &directory) != 0) return false;
    return vzo_parse_to_kov_file(file, name) == 0 && concat_vzo_paths(&directory, file) == 0 &&
           vzo_fopen(file, vzo_own_version, "r") == 0;
}

bool open_mapping_file(const char *name, KovFile *file) {
    // The plain name is tried first, so a file found that way takes precedence over the installed
    // one.
    if (vzo_parse_to_kov_file(file, name) == 0 && vzo_fopen(file, vzo_own_version, "r") == 0) return true;
    *file = KovFile{};
    return open_in_installation(name, file);
}

void read_mapping_file(const mapping_file &mapping) {
    KovFile file;
    // A missing file is reported in every run mode but doesn't stop the others; the table just has
    // fewer characters.
    if (!open_mapping_file(mapping.name, &file)) {
        kov_printf("%0s : can not open this file\n", mapping.name);
        return;
    }
    trace("UNICODE -- reading %s file\n", mapping.name);
    int read = 0, problems = 0;
    char line[256];
    while (vzo_fgets(&file, sizeof line, nullptr, line) == 0) {
        if (*line == '#') continue;
        // Empty lines count as problems, too, since they hold no columns.
        read_mapping(line, mapping) ? read++ : problems++;
    }
    if (problems)
        trace("       (readed %d codes, some problem with %d ones)\n", read, problems);
    else
        trace("       (readed %d codes)\n", read);
    if (vzo_close(&file) != 0) trace("UNICODE -- close %s file problem\n", mapping.name);
}

bool make_table() {
    characters = static_cast<wchar_t *>(getmem_null(unicode_codes * sizeof(wchar_t)));
    if (!characters) {
        trace("UNICODE -- allocate problems (%d)", VZO_E_NO_SPACE);
        return false;
    }
    // This enters the reverse of the translation: 0xF040 gives 0xF000, so place 0xF000 holds
    // 0xF040.
    for (wchar_t ch = 0; ch < unicode_codes; ch++)
        if (const wchar_t code = wchar_usr_def_translate(ch)) characters[code] = ch;
    for (const mapping_file &mapping : mapping_files)
        read_mapping_file(mapping);
    return true;
}

} // namespace

// Returns how many codes were translated. At the first unknown one it stops, with a zero written
// in its place; after a full run no terminator is added. A zero code is not an error.
int unicode_to_wstr(int count, const unsigned short *codes, wchar_t *out) {
    if (!characters && !make_table()) return 0;
    for (int i = 0; i < count; i++) {
        out[i] = characters[codes[i]];
        if (codes[i] && !out[i]) {
            trace("UNICODE -- unknow symbol 0x%x\n", codes[i]);
            return i;
        }
    }
    return count;
}

wchar_t unitowc(unsigned short code) {
    return characters ? characters[code] : L'\0';
}

// Only high bytes 0xF0 to 0xF8 with low bytes 0x40 to 0xFC are user-defined; taking off 64 makes
// their low bytes start at 0.
wchar_t wchar_usr_def_translate(wchar_t ch) {
    const int high = ch >> 8, low = ch & 0xFF;
    return high >= 0xF0 && high <= 0xF8 && low >= 0x40 && low <= 0xFC ? ch - 64 : L'\0';
}
