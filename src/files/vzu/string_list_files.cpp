#include "files/vzu/string_list_files.h"

#include "base/pointer_lists.h"
#include "base/string_lists.h"
#include "base/text_codec.h"

#include <cstring>

namespace {

constexpr int line_room = 10001;

// Gives each line to insert, without its newline. Null after an error.
template <class Character, class Insert> Character **read_lines(vzu_handle *file, Insert insert) {
    Character **lines = xar_alloc<Character *>(0, 4);
    char line[line_room];
    int status = vzu_success;
    while (status == vzu_success) {
        status = vzu_fgets(file, line, sizeof line);
        const bool is_line = status == vzu_success || (status == vzu_end_of_file && *line); // the last may have no end
        if (!is_line) break;
        if (xar_is_full(&lines)) {
            status = vzu_too_big;
            break;
        }
        line[std::strcspn(line, "\n")] = '\0';
        insert(&lines, line);
    }
    if (status != vzu_end_of_file) xar_pblock_free(&lines);
    return lines;
}

} // namespace

char **xtext_read_file(vzu_handle *file) {
    return read_lines<char>(file, [](char ***lines, const char *line) { xtext_insert(lines, -1, line); });
}

wchar_t **xwtext_read_file(vzu_handle *file) {
    return read_lines<wchar_t>(file, [](wchar_t ***lines, const char *line) {
        wchar_t wide_line[line_room];
        xwtext_insert(lines, -1, strtows(wide_line, line));
    });
}

int xtext_write_file(vzu_handle *file, char **arr) {
    for (const char *text : xar_elements(arr)) {
        int status = vzu_fputs(file, text);
        if (status == vzu_success) status = vzu_fputc(file, '\n');
        if (status != vzu_success) return status;
    }
    return vzu_success;
}

int xwtext_write_file(vzu_handle *file, wchar_t **arr) {
    for (const wchar_t *text : xar_elements(arr)) {
        const int status = vzu_fprintf(file, "%ws\n", text);
        if (status != vzu_success) return status;
    }
    return vzu_success;
}
