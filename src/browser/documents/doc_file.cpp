#include "browser/documents/doc_file.h"

#include "base/text_codec.h"
#include "base/text_conversions.h"
#include "browser/documents/file_trace.h"
#include "browser/documents/line_fields.h"
#include "browser/text/text_case.h"
#include "files/system/file_replacement.h"
#include "files/system/io.h"

#include <algorithm>
#include <cwchar>
#include <filesystem>
#include <unistd.h>

static constexpr std::wstring_view header_mark = L"#Lumidex";

doc_file::~doc_file() {
    std::fclose(stream);
    if (get_run_mode() == trace_open_files) kov_fprintf(stderr, "FILE closed - %s\n", path.c_str());
}

doc_file_holder doc_fopen(const std::string &path) {
    trace_file_operation("doc_fopen", path + ",r");
    std::error_code is_absent;
    if (!std::filesystem::is_regular_file(path, is_absent)) return nullptr;
    std::FILE *stream = std::fopen(path.c_str(), "re");
    if (!stream) return nullptr;
    if (get_run_mode() == trace_open_files) kov_fprintf(stderr, "FILE opened - %s\n", path.c_str());
    return std::make_unique<doc_file>(stream, path);
}

// False when the first line is no header. Leaves the file at its beginning.
static bool doc_read_header(doc_file &file, int &version, int &type) {
    std::wstring_view line = doc_get_line(file) ? file.line : L"";
    const bool has_mark = line.starts_with(header_mark);
    if (has_mark) line.remove_prefix(header_mark.size());
    std::rewind(file.stream);
    const bool is_header = has_mark && take_numbers(line, version, type);
    if (!is_header && get_run_mode() < 0) kov_fprintf(stderr, "%s: No header\n", file.path.c_str());
    return is_header;
}

doc_file_holder doc_file_open(const std::string &path, doc_file_type wanted) {
    doc_file_holder file = doc_fopen(path);
    int version, type;
    if (!file || !doc_read_header(*file, version, type)) return file;
    if (version >= 1 && type == wanted) return file;
    if (get_run_mode() < 0) {
        if (version < 1)
            kov_fprintf(stderr, "%s - wrong version %d\n", path.c_str(), version);
        else
            kov_fprintf(stderr, "%s - wrong type%d\n", path.c_str(), type);
    }
    return nullptr;
}

static void skip_rest_of_line(std::FILE *stream) {
    for (int c = 0; c != '\n' && c != EOF;)
        c = getc_unlocked(stream);
}

// For a line without a newline: it is too long, the last one, or holds a null character.
static void end_unfinished_line(doc_file &file, std::size_t length) {
    if (length == doc_file::line_room - 1)
        skip_rest_of_line(file.stream);
    else
        file.is_damaged = !std::feof(file.stream);
}

const wchar_t *doc_get_line(doc_file &file) {
    if (file.is_damaged) return nullptr;
    if (!codec_fgetws(file.stream, file.line, doc_file::line_room)) {
        file.is_damaged = std::ferror(file.stream);
        return nullptr;
    }
    const std::size_t length = std::wcslen(file.line);
    if (length > 0 && file.line[length - 1] == L'\n')
        file.line[length - 1] = L'\0';
    else
        end_unfinished_line(file, length);
    return file.line;
}

const wchar_t *doc_next_line(doc_file &file) {
    const wchar_t *line;
    do
        line = doc_get_line(file);
    while (line && *line == L'#');
    return line;
}

bool get_next_keyword(doc_file &file, std::string &keyword, std::wstring &value) {
    while (const wchar_t *line = doc_next_line(file)) {
        std::wstring_view rest = line;
        const std::wstring word(take_word(rest));
        if (word.empty()) continue;
        skip_blanks(rest);
        keyword = to_narrow(word.c_str());
        value = rest;
        return true;
    }
    return false;
}

bool get_keyword_string(const std::string &path, std::string_view keyword, std::wstring &value) {
    const doc_file_holder file = doc_fopen(path);
    if (!file) return false;
    for (std::string found; get_next_keyword(*file, found, value);)
        if (found == keyword) return true;
    value.clear();
    return false;
}

std::wstring readable_text(std::wstring_view text) {
    std::wstring readable(text);
    restore_letters(readable.data());
    return readable;
}

std::string doc_header(doc_file_type type) {
    return to_narrow(header_mark.data()) + " 1 " + std::to_string(type) + "\n";
}

bool save_doc_file(const std::string &path, std::string_view contents) {
    file_replacement file(path.c_str());
    if (file.fd < 0) return false;
    const bool is_written = write_all(file.fd, contents.data(), contents.size());
    return close(file.fd) == 0 && is_written && file.finish();
}
