// Paths in the neutral form, whose separator is "|" and which may begin with a drive ("d:"), and in those of the
// systems. Wherever a path is read, all of "|", "/" and "\" separate. A path has at most 256 characters: a longer one
// is reported and becomes empty. vzu_path_to_os stands in base/host_services.h.
#pragma once
#include "base/host_services.h"
#include "base/text_destination.h"

constexpr int vzu_path_room = 257;

// In place. vzu_path_to_neut gives up at the first blank or tab: 0.
int vzu_path_to_neut(char *path);
void vzu_neut_path_to_os(char *path, int kind);

const char *vzu_path_tail(const char *path); // null for an empty path

// "|a|b" into "|a" and "b". vzu_root_directory when there is nothing to split; the parent of a mere name is empty,
// and the current directory for vzu_get_parent_path.
int vzu_split_path(const char *path, narrow_destination parent, narrow_destination tail);
int vzu_get_parent_path(const char *path, narrow_destination parent, narrow_destination tail);

int vzu_cat_path(const char *directory, const char *name, narrow_destination result); // 0 above 255 characters
int vzu_getwd(narrow_destination buffer);
int vzu_is_abs_path(char *path); // makes it neutral
int vzu_path_to_abs(const char *path, narrow_destination result);

// Whether child is parent or lies below it; rest receives the way from there, if so.
int vzu_is_parent_path(const char *child, const char *parent, narrow_destination rest);
