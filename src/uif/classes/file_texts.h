// The texts of components whose label or value is marked as a file name: the user sees it as the system writes it, the
// application gets and gives the portable form. Texts without the mark stay as they are.
#pragma once
#include "uif/class_operations.h"

#include <string>

// The text that the user sees; kind is file_text::label or file_text::value.
std::wstring text_to_show(const uif_component *component, const wchar_t *text, int kind);

// The value that the application gets for what the user sees.
std::wstring value_to_give(const uif_component *component, const wchar_t *text);
