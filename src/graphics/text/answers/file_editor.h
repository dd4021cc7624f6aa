// Opens files in the user's editor. A trail holds what was edited, so that its replay needs no editor.
#pragma once

struct KovFile;

constexpr int file_edited = 101, file_not_edited = 102;
int kov_edit(const wchar_t *name, int version); // 0: the highest one; below 0: the name as it is
int edit(const wchar_t *name);
int edit_vzo(KovFile *file);

const char *get_kov_editor_command(); // empty where the device has its own
