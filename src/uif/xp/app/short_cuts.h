// Keys that stand in the labels of menu entries: short-cuts and mnemonics.
#pragma once
#include "uif/xp/app/strings.h"

// The label as the button shows it. An entry of a menu has its mnemonic behind an "&", which goes; "&&" shows one "&".
// Other components keep their label as it is, and the mnemonic stays untouched.
xp_string XpGetMnemonic(uif_component *component, const wchar_t *label, char *mnemonic);

// A short-cut as Motif takes it. A keyboard without an F1 key has Help in its place.
std::string xp_accelerator_text(const char *key, bool shift, bool ctrl, bool alt, bool has_f1);
