// Reads the framework's text files: lines of words, which blanks part and double quotes hold together. A backslash at
// the end of a line goes on with the next; a line that begins with "!" is a comment.
//
//     uif_text_file file(L"demo", ".cmd", "Failed to find commands file %0s%s .", "Parsing commands file: %0s.");
//     while (wchar_t *line = file.next_line())
//         while (wchar_t *word = next_token(&line)) ...
#pragma once
#include "base/text_destination.h"
#include "uif/types.h"

#include <cstdio>
#include <memory>
#include <string>

constexpr int uif_line_limit = 10000; // in characters, the terminator included; what is longer is cut, with an error

// --- where files are found; resources/resource_search.cpp ---

// Where framework files are looked for, in this order: the current directory, those of the environment's UIF_USER_DIR,
// that of DEMO_RES_DIRECTORY for the application "demo", and the installation's for the language and for English.
constexpr char uif_search_list[] =
    "CURRENT_DIR,UIF_USER_RESOURCE,UIF_USER_APP_RESOURCE,UIF_LANG_RESOURCE,UIF_SYSTEM_RESOURCE";

void uif_search_path_init(); // sets the places of this list, once

// Opens a file that it finds along a search list, or that the application finds for it. Version -1 is the highest. The
// path gets the full name. Null when there is none.
std::FILE *uif_search_fopen(const char *search_list, const wchar_t *name, const wchar_t *extension, const char *mode,
                            int version, wide_destination path);

// Whether an open file may say which programs are started (files/search/installation.h): also one that stands where the
// site or the user has the application's files looked for.
bool uif_may_start_programs(std::FILE *file);

// An application that has files elsewhere binds a function of this type (base/function_registry.h) under this name.
constexpr char uif_search_function_name[] = "lumidex_uif_search_func";
using uif_search_function = std::FILE *(const wchar_t *name, const wchar_t *extension, wchar_t *path, const char *mode,
                                        int version, wchar_t *full_path);

// --- lines; resources/text_files.cpp ---

// A text file while it is being read. Files may be read in the middle of others; messages tell the line of the one that
// was opened last.
class uif_text_file {
public:
    // Reports whether the file was found. Both formats get the name and the extension.
    uif_text_file(const wchar_t *name, const char *extension, const char *not_found, const char *found);
    explicit uif_text_file(std::FILE *stream); // takes it over
    ~uif_text_file();
    uif_text_file(const uif_text_file &) = delete;
    uif_text_file &operator=(const uif_text_file &) = delete;

    explicit operator bool() const { return stream != nullptr; }
    const wchar_t *path() const { return full_name.c_str(); }
    bool may_start_programs() const;

    // The next line that is neither empty nor a comment; null at the end. It may be cut up, and is valid until the next
    // call.
    wchar_t *next_line();

private:
    std::FILE *stream;
    std::wstring full_name;
    std::unique_ptr<wchar_t[]> line;
    int outer_line_number;
};

// The next logical line, whatever it holds; 0 at the end of the file. What is longer than the limit is cut.
int kovuif_get_line(std::FILE *stream, wchar_t *buffer, int limit);

int get_line_num(); // of the last physical line that was read; 0 when no file is being read

// --- words; resources/words.cpp ---

// The cursor moves behind the word, which is cut out of the text; null at the end of the text, and, with a warning,
// when a closing quote is missing.
wchar_t *next_token(wchar_t **cursor);
wchar_t *uif_get_token(wchar_t **cursor);         // the same where the cursor stands on the word already
wchar_t *uif_get_copy_of_token(wchar_t **cursor); // likewise; a new block, and the text stays as it is
wchar_t *uif_ws_skip_whitespace(wchar_t *text);
bool is_word(const wchar_t *word, const char *name); // without regard to case; null is none

// --- resources/line_records.cpp ---

// A debugging aid, off unless it is switched on: notes in which line a component is defined.
void RecordComponentLineNum(const uif_component *component, int line);
