/*
 * Writes an option table as text in two forms: the declarations of its keywords with the values
 * they take, and the current values, one option a line. Both writers collect into a map, which
 * merges the rows of a keyword and sorts the output. write_file then puts the text in place and
 * answers 0 only when each step has worked.
 */
#include "graphics/toolkit/config_writers.h"

#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/system/file_replacement.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit/option_tables.h"

#include <cwchar>
#include <map>
#include <vector>

namespace {

struct declared_value {
    std::string text;
    const char *help;
};
struct declaration {
    const char *help = nullptr;
    std::vector<declared_value> values;
};

// The value column decides what a row adds: help for the keyword, a mark for a free value, the
// words of a reader, or the value itself. A row that should list words but has no reader for them
// adds no value, yet its keyword is still declared, since listed_declarations has created the
// entry by then.
void declare(const config_table &row, declaration &option) {
    if (!wstrcmp_s(row.value, only_help)) {
        option.help = row.help;
    } else if (!wstrcmp_s(row.value, free_value)) {
        option.help = row.help;
        option.values.push_back({"     ( -Fs )", nullptr});
    } else if (!wstrcmp_s(row.value, free_value_with_words)) {
        if (!row.reader.words) return;
        for (const char *const *word = row.reader.words(); *word; word++)
            option.values.push_back({*word, row.help});
    } else {
        option.values.push_back({to_narrow(row.value), row.help});
    }
}

std::map<std::wstring, declaration> listed_declarations(int table) {
    std::map<std::wstring, declaration> declarations;
    for (const config_table &row : xar_elements(get_config_table(table)))
        if (row.listed) declare(row, declarations[row.keyword]);
    return declarations;
}

void write_help(std::FILE *stream, const char *help) {
    if (help) kov_fprintf(stream, " -h %s", help);
    kov_fprintf(stream, "\n");
}

template <class Write> int write_file(const wchar_t *name, Write write) {
    file_replacement file(to_narrow(name).c_str());
    std::FILE *const stream = file.fd < 0 ? nullptr : fdopen(file.fd, "w");
    if (!stream) return -1;
    write(stream);
    // Asked before fclose, after which the stream can't be used. Buffered text may reach the file
    // only in fclose, so its result counts too, and finish is called only when nothing has failed.
    const bool has_failed = std::ferror(stream);
    return std::fclose(stream) == 0 && !has_failed && file.finish() ? 0 : -1;
}

const config_table *first_row(int table, const wchar_t *keyword) {
    for (const config_table &row : xar_elements(get_config_table(table)))
        if (wu_strcmp(row.keyword, keyword) == 0) return &row;
    return nullptr;
}

// The word for the code to which the option is set.
const wchar_t *current_word(int table, const config_table &option) {
    const int code = option.reader.code();
    for (const config_table &row : xar_elements(get_config_table(table)))
        if (row.code == code && std::wcscmp(row.keyword, option.keyword) == 0) return row.value;
    return nullptr;
}

// An option that takes any value is read as text, the others as a code that is turned back into
// its word. Null means that there is no reader or no word.
const wchar_t *current_value(int table, const config_table &option) {
    if (takes_any_value(option)) return option.reader.text ? option.reader.text() : nullptr;
    return option.reader.code ? current_word(table, option) : nullptr;
}

} // namespace

int make_config_db(int table, const wchar_t *file, const char *name, const char *attribute) {
    if (!get_config_table(table)) return -1;
    return write_file(file, [=](std::FILE *stream) {
        kov_fprintf(stream, "# ASCII\n");
        if (bound::get_version_string) kov_fprintf(stream, "# %s\n", bound::get_version_string());
        kov_fprintf(stream, "# DECLARATION_FILE 0 %s\n#\n", name);
        // With the attribute "w", an option starts with its keyword and ( -Aw ), then its help if
        // there is one; the values follow between braces, three blanks in.
        for (const auto &[keyword, option] : listed_declarations(table)) {
            kov_fprintf(stream, "%ws  ( -A%s )", keyword.c_str(), attribute);
            write_help(stream, option.help);
            kov_fprintf(stream, "{\n");
            for (const declared_value &value : option.values) {
                kov_fprintf(stream, "   %s", value.text.c_str());
                write_help(stream, value.help);
            }
            kov_fprintf(stream, "}\n");
        }
    });
}

int make_config_kov(int table, const wchar_t *file, option_filter filter) {
    if (!get_config_table(table)) return -1;
    std::map<std::wstring, std::string> values;
    for (const config_table &row : xar_elements(get_config_table(table))) {
        // A keyword that has its value is skipped at its further rows. One without is asked for
        // again, so the filter may see it more than once.
        if (!row.listed || values.contains(row.keyword)) continue;
        if (const auto value = get_curent_config_item_value(table, row.keyword, filter)) values[row.keyword] = *value;
    }
    return write_file(file, [&](std::FILE *stream) {
        // Keywords are padded to 35 characters, and the blank after them separates even a longer
        // one from its value.
        for (const auto &[keyword, value] : values)
            kov_fprintf(stream, "%-35ws %s\n", keyword.c_str(), value.c_str());
    });
}

std::optional<std::string> get_curent_config_item_value(int table, const wchar_t *keyword, option_filter filter) {
    const config_table *const option = first_row(table, keyword);
    const wchar_t *const value = option ? current_value(table, *option) : nullptr;
    // The filter gets the keyword as the table spells it, not as the caller wrote it, and isn't
    // called without a value.
    if (!value || (filter && !filter(option->keyword, value))) return {};
    return to_narrow(value);
}
