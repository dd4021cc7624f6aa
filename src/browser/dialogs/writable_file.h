#pragma once
#include <string>

// What keeps a file from being written, as far as that shows before: a message about its path, or 0.
int message_for_writing(const std::string &path);
