/*
 * Reads files of options, one option a line, and calls the handler that a row of an option table
 * names for it. A line goes from read_config_line through apply_line, which splits and checks it,
 * to apply_option, which finds the row. A bad line doesn't end the reading: its result of 100
 * outweighs the 0 of good lines and becomes the file's. configuration_file reads its files in
 * turn, so a later one overrides an earlier one, except for options that the system's file has
 * made final.
 */
#include "graphics/toolkit/config_files.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/string_twins.h"
#include "base/text_codec.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/full_names.h"
#include "files/by_name/name_parts.h"
#include "files/by_name/own_files.h"
#include "files/search/installation.h"
#include "files/search/search_components.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/back_end_binding.h"
#include "graphics/toolkit/config_writers.h"
#include "graphics/toolkit/option_tables.h"

#include <algorithm>
#include <cwchar>
#include <cwctype>
#include <functional>
#include <iterator>
#include <string_view>

namespace {

constexpr int longest_option = 80; // what a line may hold
// The terminating null is included: 31 characters pass, and a longer word is taken for a keyword
// and value run together.
constexpr int keyword_room = 32;   // of a table
constexpr int line_is_bad = 100;   // a result, as the next one
constexpr int nothing_to_read = 4;
constexpr int writes_declarations = -266332; // run modes
constexpr int writes_values = -2663776;

struct {
    wchar_t system[33] = L"config.sup", user[33] = L"config.kov", declarations[33] = L"config.cdb";
} names;

constexpr std::wstring_view program_options[] = {L"TERMINAL_COMMAND", L"PREFERRED_EDITOR"}; // their values are run

bool is_configuring = true, reads_system_file;

// A line of a file, for messages.
struct line_place {
    const wchar_t *file;
    int number;
    int report;
    bool may_start_programs;

    template <class... Arguments> int complain(const char *format, const Arguments &...args) const {
        if (report) kov_printf(format, args...);
        return line_is_bad;
    }
};

void hide_unprintable(wchar_t *text) {
    for (; *text; text++)
        if (!std::iswprint(*text)) *text = L'.';
}

// The row of a keyword for this value, both in capitals. Without a row, the keyword may be known all the same.
struct found_row {
    config_table *row;
    bool knows_keyword;
};
// A keyword may have several rows, one for each value. The first row that fits and has a handler
// wins; knowing the keyword without such a row lets apply_option blame the value and not the
// keyword.
found_row find_row(config_table *rows, const wchar_t *keyword, const wchar_t *value) {
    bool knows_keyword = false;
    for (config_table &row : xar_elements(rows)) {
        if (std::wcscmp(row.keyword, keyword) != 0) continue;
        knows_keyword = true;
        const bool fits = takes_any_value(row) || std::wcscmp(row.value, value) == 0;
        if (fits && row.handler) return {&row, true}; // rows that only carry help have none
    }
    return {nullptr, knows_keyword};
}

void make_final(config_table *rows, const wchar_t *keyword) {
    for (config_table &row : xar_elements(rows))
        if (std::wcscmp(row.keyword, keyword) == 0) row.resettable = 0;
}

// Rows are compared in capitals, but the handler gets the value as it was written, so that names
// of files keep their case. The keyword is turned into capitals in place, and make_final relies on
// that afterwards.
int apply_option(int table, wchar_t *keyword, const wchar_t *value, const line_place &place) {
    wchar_t value_in_capitals[longest_option + 1];
    wcnvrt_to_upper(keyword, keyword);
    wcnvrt_to_upper(value, value_in_capitals);
    const auto [row, knows_keyword] = find_row(get_config_table(table), keyword, value_in_capitals);
    if (!knows_keyword) {
        hide_unprintable(keyword);
        return place.complain("ERROR - %ws, linenum %-2d:  Keyword '%ws' is not valid.\n", place.file, place.number,
                              keyword);
    }
    // Comes before the test for a row, as a row that takes any value would accept an empty one.
    if (!*value)
        return place.complain("ERROR - %ws, linenum %-2d: No value for keyword '%ws'.\n", place.file, place.number,
                              keyword);
    if (!row)
        return place.complain("ERROR - %ws, linenum %-2d: Invalid value '%ws' for keyword '%ws'.\n", place.file,
                              place.number, value_in_capitals, keyword);
    // The option is skipped with a warning here, whatever the report flag says, and the line still
    // counts as good.
    if (!place.may_start_programs && std::ranges::count(program_options, std::wstring_view(keyword)))
        kov_printf("WARNING - %ws, linenum %-2d: '%ws' names a program, and this file is somebody else's.\n",
                   place.file, place.number, keyword);
    else if (row->resettable)
        row->handler(row->code, value, keyword);
    else if (!user_run_mode())
        kov_printf("WARNING - %ws, linenum %-2d: Configuration file parameter '%ws' can not be reset.\n", place.file,
                   place.number, keyword);
    return 0;
}

int apply_line(int table, wchar_t *line, const line_place &place) {
    // Trimmed before it is measured, so the newline and trailing blanks don't count towards the 80
    // characters. The limit also makes sure that keyword and value fit their buffers of 81.
    remove_trailing_whitespace(line);
    if (std::wcslen(line) > longest_option)
        return place.complain("ERROR - line %-2d:  Line is too long.\n", place.number);
    wchar_t keyword[longest_option + 1], value[longest_option + 1];
    if (get_key_val(line, keyword, value) == line_is_empty || keyword[0] == L'!') return 0;
    if (std::wcslen(keyword) >= keyword_room)
        return place.complain("ERROR - %ws, line %-2d:  No space between values.\n", place.file, place.number);
    // Has to run before make_final: if the rows were final already, the system's file couldn't set
    // its own option. A second line for the same keyword in that file is refused for this reason.
    const int result = apply_option(table, keyword, value, place);
    if (reads_system_file) make_final(get_config_table(table), keyword); // also after a value that makes no sense
    return result;
}

std::wstring_view without_quote(std::wstring_view word) {
    return word.substr(!word.empty() && is_tab_format(word[0]));
}

} // namespace

int get_init_config() {
    return is_configuring;
}

void configuration_file_set(const wchar_t *system, const wchar_t *user, const wchar_t *declarations) {
    if (system) cut_text<wchar_t>(names.system, system);
    if (user) cut_text<wchar_t>(names.user, user);
    if (declarations) cut_text<wchar_t>(names.declarations, declarations);
}
void configuration_file_get(wide_destination system, wide_destination user, wide_destination declarations) {
    store_text(system, names.system);
    store_text(user, names.user);
    store_text(declarations, names.declarations);
}

int configuration_file(int report) {
    if (get_run_mode() == writes_declarations) make_config_db(0, names.declarations, "cad", "w");
    // Written before the configuration files are read, so the values are those that the process
    // has at this point.
    if (get_run_mode() == writes_values) make_config_kov(0, names.user, nullptr);

    wide_path path;
    make_filepath(names.system, system_dir(), L"%text", path);
    reads_system_file = true;
    int errors = exe_configfile(0, path, report) == line_is_bad;
    reads_system_file = false;
    make_filepath(names.user, system_dir(), L"%text", path);
    errors += exe_configfile(0, path, report) == line_is_bad;
    make_filepath(names.user, home_dir(), nullptr, path);
    errors += exe_configfile(0, path, report) == line_is_bad;
    errors += exe_configfile(0, names.user, report) == line_is_bad;
    if (errors && report) report_file_errors("Error(s) in configuration file", "\n");

    // Raises the priority to at least 2 and never lowers it: 1 becomes 2, and 3 stays 3.
    set_graphics_priority(std::max(get_graphics_priority(), 2)); // the type of graphics stays what it is now
    is_configuring = false;
    return 0;
}

int exe_configfile(int table, const wchar_t *file, int report) {
    if (!get_config_table(table)) return nothing_to_read;
    if (parse_filename(file, nullptr, nullptr, nullptr, nullptr) == name_not_parsed) return nothing_to_read;
    std::FILE *const stream = fopen_own(file, "r");
    if (!stream) return nothing_to_read;
    int result = 0;
    // The last field is judged from the open stream and not from the name, so the answer is about
    // the very file whose lines are read.
    line_place place = {file, 0, report, may_start_programs(stream)};
    config_line line;
    while (read_config_line(stream, line)) {
        place.number++;
        result = std::max(result, apply_line(table, line, place));
    }
    std::fclose(stream);
    return result;
}

bool read_config_line(std::FILE *stream, config_line &line) {
    if (!codec_fgetws(stream, line, std::size(line))) return false;
    // A full buffer without a newline means that the line may go on. The rest is read away, so
    // that the next call starts at a new line and the numbers in messages stay right: of 300
    // characters, 255 are kept and 45 dropped.
    if (std::wcslen(line) == longest_config_line && line[longest_config_line - 1] != L'\n')
        for (int c = 0; c != '\n' && c != EOF;)
            c = std::getc(stream);
    return true;
}

// The first word is the keyword and what follows is the value, with the blanks inside it: "  PEN
// 'my file " gives PEN and my file. The views point into the line, and cut_text copies from them
// at the end. A keyword that is a lone quote makes the line count as empty, whatever follows.
int get_key_val(const wchar_t *line, wide_destination keyword, wide_destination value) {
    std::wstring_view rest = line;
    const auto skip = [&rest](auto condition) {
        const auto end = std::ranges::find_if_not(rest, condition);
        const std::wstring_view skipped(rest.begin(), end);
        rest.remove_prefix(skipped.size());
        return skipped;
    };
    const auto is_blank = is_white_space<wchar_t>;
    skip(is_blank);
    const std::wstring_view word = skip(std::not_fn(is_blank));
    skip(is_blank);
    while (!rest.empty() && is_blank(rest.back()))
        rest.remove_suffix(1);
    const std::wstring_view found_keyword = without_quote(word), found_value = without_quote(rest);
    cut_text(keyword, found_keyword);
    cut_text(value, found_value);
    return found_keyword.empty() ? line_is_empty : found_value.empty() ? line_has_keyword : line_has_both;
}

int is_tab_format(wchar_t ch) {
    switch (ch) {
    case L'\'':
        return 1;
    case L'^':
        return 2;
    case L'"':
        return 3;
    case L'\\':
        return 4;
    default:
        return 0;
    }
}

int parse_keyword(std::FILE *messages, const wchar_t *line, int line_number, const wchar_t *file,
                  wide_destination value, wide_destination keyword, const char *const *keywords, int *index) {
    const int parts = get_key_val(line, keyword, value);
    if (parts == line_is_empty || keyword.text[0] == L'!') return 4;
    // The index is set only when the line has both parts, and to -1 when the keyword isn't in the
    // list. A keyword without a value gets the message about the missing space, whether it is
    // known or not.
    if (parts == line_has_both && (*index = match_keyword(keyword.text, keywords)) >= 0) return 0;

    std::FILE *const stream = messages ? messages : stdout;
    kov_fprintf(stream, "ERROR - %ws, line %-2d:\n", file, line_number);
    if (parts == line_has_keyword) {
        kov_fprintf(stream, "No space between values.\n");
    } else {
        hide_unprintable(keyword.text);
        kov_fprintf(stream, "Keyword  '%ws' is not valid.\n", keyword.text);
    }
    return line_is_bad;
}

int match_keyword(const wchar_t *word, const char *const *keywords) {
    for (int i = 0; keywords[i]; i++)
        if (wu_strcmp_s(word, keywords[i]) == 0) return i;
    return -1;
}

void report_file_errors(const char *summary, const char *end) {
    if (!user_run_mode()) {
        kov_printf("%s%s", summary, end);
        return;
    }
    kov_printf("%s; Press <return> to continue: ", summary);
    // The prompt ends without a newline, so it might otherwise stay in the buffer while the
    // program waits for input.
    std::fflush(stdout);
    config_line answer;
    read_config_line(stdin, answer);
}
