// Deletes and copies whole directory trees. Symbolic links in them are deleted and copied as links. False on failure,
// with errno; what could not be deleted is then still there.
#pragma once
#include "files/system/tree_walk.h"

bool delete_tree(const char *path, tree_rights rights);

// Whether permissions allow to delete all of it, for those who would rather keep the whole than lose a part.
bool may_delete_tree(const char *path, tree_rights rights);

// Copies permissions and times too, and owners as far as the system lets us. The new name must be free. When the copy
// can't be finished, nothing of it stays behind.
bool copy_tree(const char *from, const char *to);
