// Rights that the caller gets on his own files for a moment.
#pragma once
#include "files/vzu/path_argument.h"
#include "files/vzu/vzu_permissions.h"

// --- vzu_permissions.cpp ---

// When changed is 1 afterwards, the file is to get saved_mode back.
int lend_rights(const char *path, int kind, int *saved_mode, int *changed);

// Takes them back at the end of the scope. Either call is made at most once.
class lent_rights {
public:
    lent_rights() = default;
    ~lent_rights() {
        if (is_changed) vzu_chmod(path, &saved_mode);
    }
    lent_rights(const lent_rights &) = delete;
    lent_rights &operator=(const lent_rights &) = delete;

    int lend_on(const char *file, int kind) {
        path = neutral_path(file);
        return lend_rights(path, kind, &saved_mode, &is_changed);
    }
    int lend_on_parent_of(const char *file, int kind) {
        return vzu_temp_set_parent_perm(file, kind, path.text, &saved_mode, &is_changed);
    }

private:
    path_argument path;
    int saved_mode, is_changed = 0;
};
