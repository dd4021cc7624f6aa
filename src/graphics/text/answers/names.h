// Names of files, as the user types them: "dir/part.prt.3". What can't be a name is asked for again. messages.h has
// kov_get_name, which most callers want, and the answers.
#pragma once
#include <string>

struct file_reference {
    std::wstring directory, name, extension, version;
};

// The parts that may be typed. The name has to be when it may be.
struct wanted_parts {
    bool directory = true, name = true, extension = true, version = true;
};

// A name_answer or answer_escaped. The cancel word and a directory that doesn't exist are no names, nor are patterns
// when there is a cancel word; an empty line is a reference without parts.
int get_full_name(const wchar_t *prompt_argument, const wanted_parts &wanted, const wchar_t *cancel_word,
                  file_reference *typed);

// The full name, valid until the next question; null without one. The first takes a name alone, in capitals.
const wchar_t *get_name(int longest);
const wchar_t *get_name_(int longest);

// The full name in capitals. length is 32 to 256.
void name_read(wchar_t *out, int length);
void name_read_(wchar_t *out, int length, bool directory, bool extension, bool version);

// A name for files that are to be made in the current directory: 1, or 0 for the cancel word.
int get_filename(const wchar_t *prompt_argument, wchar_t (&name)[64], const wchar_t *cancel_word);
