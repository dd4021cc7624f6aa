// Files that the user has edited, as they stand in trails. graphics/trail.h has the calls for open records.
#pragma once

void put_trl_edit(const wchar_t *name);
void get_trl_edit(const wchar_t *name);
