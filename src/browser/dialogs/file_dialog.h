// The dialog in which a person finds a file: the directories and files of one directory, filtered by a pattern.
#pragma once
#include <string>
#include <vector>

// Calls done with the path that was chosen, or with accepted false. A path to begin with is taken at once when it names
// a file, and opened when it is a directory. Of the filters only the last one that a person typed outlives the dialog.
using file_taker = void (*)(bool accepted, const std::string &path);
void lmx_file_select(const std::string &start, const std::string &filter, file_taker done);

// The entries of a directory in the order of the dialog, with ".." before all directories. False when it can't be read.
struct directory_contents {
    std::vector<std::string> directories, files;
};
bool list_directory(const std::string &directory, directory_contents &contents);
