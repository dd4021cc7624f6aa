// Reads an open directory to its end.
#pragma once
#include <cerrno>
#include <dirent.h>
#include <string_view>

// Hands over every name but "." and ".."; each has its terminator. False when the directory can't be read on.
template <class Take> bool each_directory_entry(DIR *directory, Take take) {
    while (true) {
        errno = 0;
        const dirent *entry = readdir(directory);
        if (!entry) return errno == 0;
        const std::string_view name = entry->d_name;
        if (name != "." && name != "..") take(name);
    }
}
