// The path that a caller has given, in the form that is needed.
#pragma once
#include "files/vzu/vzu_paths.h"

struct path_argument {
    char text[vzu_path_room]; // empty when the path is too long, which is reported

    operator const char *() const { return text; }
};

// --- vzu_paths.cpp ---

path_argument system_path(const char *path);
path_argument neutral_path(const char *path);
