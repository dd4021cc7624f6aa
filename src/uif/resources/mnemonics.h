// Mnemonics in resource files, where labels may be bilingual.
#pragma once
#include "uif/vocabulary.h"

// Leaves of the label what the user sees, with its mnemonic (_uif_validate_mnemonic). 0, with an error, when it lacks
// one that it needs.
int _uif_add_mnemonic(const uif_component *parent, int class_id, const wchar_t *name, wchar_t **label,
                      const wchar_t *mnemonic);
