// The text files of the documentation: volume files, reference lists, contents and index files, bookmark files. Their
// first line may be a header, "#Lumidex" with a version and the type of the file. Lines that begin with '#' are
// comments.
#pragma once
#include <cstdio>
#include <memory>
#include <string>
#include <string_view>

enum doc_file_type {
    doc_file_references = 0,
    doc_file_volume = 1,
    doc_file_contents = 3, // and index files
    doc_file_bookmarks = 4,
};

struct doc_file {
    static constexpr int line_room = 1024;

    doc_file(std::FILE *opened, const std::string &name) : stream(opened), path(name) {}
    doc_file(const doc_file &) = delete;
    doc_file &operator=(const doc_file &) = delete;
    ~doc_file();

    std::FILE *stream;
    std::string path;
    wchar_t line[line_room] = {}; // the last line read
    bool is_damaged = false;      // it could not be read to its end, or is no text from here on
};
using doc_file_holder = std::unique_ptr<doc_file>;

// Open for reading. Null when there is no such file; the second also refuses a file whose header has another type, or a
// version below 1. A file without a header is read all the same.
doc_file_holder doc_fopen(const std::string &path);
doc_file_holder doc_file_open(const std::string &path, doc_file_type type);

// The next line without its newline, and the next one that is no comment; null at the end of the file. Both are valid
// until the next call. What a line has beyond 1023 characters is skipped. Files that hold other data than text end
// where that shows, so that the largest of them take no time.
const wchar_t *doc_get_line(doc_file &file);
const wchar_t *doc_next_line(doc_file &file);

// Lines of a keyword and its value, which may hold blanks. False at the end of the file.
bool get_next_keyword(doc_file &file, std::string &keyword, std::wstring &value);
bool get_keyword_string(const std::string &path, std::string_view keyword, std::wstring &value);

// A title or another text for people to read and to compare. Where the locale has UTF-8, the accented letters of older
// files come as single bytes that are no characters; here they become letters. Names of files must stay as they are.
std::wstring readable_text(std::wstring_view text);

std::string doc_header(doc_file_type type); // the header line, for files that are written

// Replaces the file, which stays as it was when the new contents can't be written completely.
bool save_doc_file(const std::string &path, std::string_view contents);
