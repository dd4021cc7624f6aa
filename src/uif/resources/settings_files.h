// The system file and the defaults file may have other names than usual: those that a File line of a resource file
// gives.
#pragma once

void uif_system_file_set_path(const wchar_t *name);
void uif_defaults_file_set_path(const wchar_t *name);
