/*
 * Turns a text file into a vector of wide strings, either line by line or word by word. The name
 * is checked and converted first, then the file is read piece by piece into a buffer of fixed
 * size, and the mode decides which helper takes each piece apart. The word helpers share a cursor
 * that each leaves behind its word, so the next search starts there. Failures are reported with a
 * warning and give an empty vector, the same as an empty file.
 */
#include "uif/classes/calls/text_file.h"

#include "base/text_codec.h"
#include "files/by_name/versioned_files.h"
#include "uif/calls.h"
#include "uif/warning.h"

#include <cstring>
#include <cwctype>

constexpr int line_room = 2048;   // longer lines go on in the next one
constexpr int longest_name = 255; // of a file

// Both cursors stand on the begin of the word, and afterwards behind it.
static std::wstring quoted_word(const wchar_t **cursor) {
    std::wstring word;
    const wchar_t *p = *cursor + 1;
    while (*p && *p != L'\n') {
        // At a quote the cursor steps on and looks at the next character: a second quote is added
        // to the word, anything else ends it with the cursor already behind the closing quote. So
        // "a""b" gives a"b. A missing closing quote ends the word at the end of the line.
        if (*p == L'"' && *++p != L'"') break;
        word += *p++;
    }
    *cursor = p;
    return word;
}

static std::wstring plain_word(const wchar_t **cursor) {
    const wchar_t *begin = *cursor;
    // Only blanks end a plain word; a quote in its middle is an ordinary character.
    while (**cursor && !std::iswspace(**cursor))
        ++*cursor;
    return {begin, *cursor};
}

static void add_words(const wchar_t *line, std::vector<std::wstring> *words) {
    while (true) {
        while (std::iswspace(*line))
            line++;
        if (!*line) return;
        words->push_back(*line == L'"' ? quoted_word(&line) : plain_word(&line));
    }
}

static void add_line(const wchar_t *line, std::vector<std::wstring> *lines) {
    lines->emplace_back(line);
    if (lines->back().ends_with(L'\n')) lines->back().pop_back();
}

std::vector<std::wstring> _uif_read_text_file(const char *name, int mode) {
    // A null name and one of more than 255 bytes become empty, and so are refused together with a
    // name that is empty.
    const std::wstring wide_name = name && std::strlen(name) <= longest_name ? wstr_ret(name) : L"";
    if (wide_name.empty()) {
        uif_warning(warning_type::error, "uif_manage_text: Invalid file name");
        return {};
    }
    std::FILE *file = kov_qel_fopen(wide_name.c_str(), -1, "r");
    if (!file) {
        uif_warning(warning_type::error, "uif_manage_text: failed to read file %ws", wide_name.c_str());
        return {};
    }
    // An unknown mode is only reported: the file is still read to its end, but no text is added.
    if (mode != file_mode::lines && mode != file_mode::words)
        uif_warning(warning_type::error, "uif_manage_text: invalid file access mode selected: %d", mode);

    std::vector<std::wstring> texts;
    wchar_t line[line_room];
    while (codec_fgetws(file, line, line_room)) {
        if (mode == file_mode::lines) add_line(line, &texts);
        if (mode == file_mode::words) add_words(line, &texts);
    }
    std::fclose(file);
    return texts;
}
