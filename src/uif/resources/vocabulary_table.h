// The rows behind uif/vocabulary.h.
#pragma once
#include "uif/types.h"

#include <span>

// Makes the value of an attribute from its text, which it may cut up.
using uif_text_converter = uif_word (*)(wchar_t *text);

struct uif_resource_row {
    const char *name; // blank or empty when no file can name the attribute
    int id;
    int value_type;
    uif_text_converter converter = nullptr; // where the value type alone doesn't say what to do
};

std::span<const uif_resource_row> uif_resource_table();

// --- vocabulary.cpp ---

const uif_resource_row *uif_resource_row_of(int id); // the first with the id, whatever its mark; null for none

uif_text_converter kovuif_res_ws_cvtr_of(int id);
