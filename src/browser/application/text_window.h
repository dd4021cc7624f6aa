// Shows a text file, such as a full help text, in a window of its own.
#pragma once
#include <string>

void lmx_text(const std::string &path, bool delete_after);
