// Files beside the tests, and those that are installed.
#pragma once
#include <string>

// The full path of a file or directory of this project, such as "share/text".
std::string source_path(const std::string &path);
