// Which file on disk a name means. New names are written in lower case, but files of other systems are spelled in every
// way. So a name means the file of its very spelling, else the one in lower case, else one that differs only in case.
// The first version may lack its number: "a.txt.1" then means "a.txt".
#pragma once
#include "base/text_conversions.h"

#include <optional>
#include <vector>

// Empty when there is no such file.
std::string stored_name(const std::string &name);
inline std::string stored_name(const wchar_t *name) {
    return stored_name(to_narrow(name));
}

// The versions of a name that has none itself, from the first to the last: stored_name finds a file for each of them.
// None when the directory can't be read.
std::optional<std::vector<int>> stored_versions(const std::string &name);

// The name to write to: that of the file of this very spelling, else the name in lower case.
std::string name_to_write(const std::string &name);
