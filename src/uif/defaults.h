// What the defaults file and the system file say: attributes that hold for all components of a class, and the system's
// parameters.
#pragma once
#include "uif/types.h"

#include <span>

constexpr int all_classes = 43; // stands for a class where a default holds for all

struct uif_default : uif_attr {
    int priority; // 0, 1 for lines about X, 2 for lines about the maker of this X server
};

// --- the defaults of classes; resources/defaults_database.cpp ---

// In the order of their definition; they stay.
std::span<const uif_default> uifGetDefaultsFor(int class_id);

// The defaults that a component starts with: those of its class, then those of all classes, but for colours and fonts.
// A new attribute list, null when there are none.
uif_attr *_uifGetDefaultResources(int class_id);

int uifInitDfltsDatabase(); // makes it empty, at start-up

// --- reading the two files; resources/settings_files.cpp ---

// Start-up. Each file is looked for under several names: 1 when one was read.
int uif_get_system_settings();
int uif_get_system_defaults(); // colours and vendors need the display to be open

// "trail_dir" or "help_application_name". 0, with a warning, when there is no such parameter; its value is null when it
// isn't set.
int _uifQueryParam(const char *name, const wchar_t **value);
