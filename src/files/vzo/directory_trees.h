// Makes, deletes and moves directories. Symbolic links in them are deleted and moved as links; what they lead to stays
// untouched.
#pragma once
#include "files/vzo/kov_file.h"

int vzo_make_dir(const KovFile *dir); // with the parents that are missing; VZO_E_EXIST when it is there already

// With recursive set, also what is in the directory. Nothing is deleted while anything in it is write-protected, unless
// force is set.
int vzo_delete_dir(const KovFile *dir, int recursive, int force);

// Into a directory that exists, else to the new name. Also to another file system: everything is copied before anything
// is deleted. The record to then names the moved directory, and is open if from was.
int vzo_move_dir(KovFile *from, KovFile *to);
