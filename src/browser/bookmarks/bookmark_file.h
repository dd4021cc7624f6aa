// Bookmark files. Each bookmark is a group of lines that begin with a letter and a blank: T its title, B its rectangle,
// V the volume, L and P the language and the product, and N and C the pieces of its text, of which C continues a line.
#pragma once
#include "browser/bookmarks/bookmarks.h"

#include <span>

// A bookmark whose texts are cut to the lengths that a file may hold.
bookmark within_limits(bookmark record);

// False when there is no such file, or a line of it is wrong: the bookmarks before that line have been read.
bool read_bookmarks(const std::string &path, std::vector<bookmark> &bookmarks);

// False when they can't be written; the old file is then as it was.
bool write_bookmarks(const std::string &path, std::span<const bookmark> bookmarks);
