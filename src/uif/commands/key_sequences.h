// Key sequences as they stand in files, in any case: "Ctrl+Shift+n". The calls report what is wrong with them.
#pragma once
#include "uif/types.h"

bool is_key_sequence(const wchar_t *text);
bool load_key_sequence(uif_component *component, const wchar_t *text); // the short-cut of a command or macro
