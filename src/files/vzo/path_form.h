// The form in which records keep paths; kov_file.h describes it. Only the modules of this folder look inside.
#pragma once
#include "base/text_destination.h"

#include <string>
#include <string_view>

// Nothing that names a file is ever cut: what does not fit gives VZO_E_INVALID_NAME and leaves an empty text.
int store_name(std::string_view text, narrow_destination dst);

// Blanks end the components of a path, so a blank within a component is kept as "/", which no component holds itself.
// As the one becomes the other, this turns a path into the operating system's form and back.
std::string exchange_blanks(std::string_view text);

struct path_halves {
    std::string_view directory; // with the blank at its end
    std::string_view long_name; // the file name behind it, if it is too long for the record's name
};
path_halves halves_of(std::string_view path);

inline bool is_absolute(std::string_view path) {
    return path.starts_with(' ');
}

// From the notations: "/usr/x/", "\usr\x\", "[usr.x]", "[usr]x.DIR". False when the text is none of them.
bool read_directory(std::string_view text, std::string *path);
bool read_unix_directory(std::string_view text, std::string *path);

std::string os_directory(std::string_view path); // "/usr/x/"

// The last component, in the operating system's form, without anything behind it; empty at the root.
std::string last_component(std::string_view path);

// Without "x ^ " anywhere. What is above the root is the root.
std::string resolve_path(std::string_view path);
