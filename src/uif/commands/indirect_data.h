// What the records of commands and macros begin with: their class data. Other components have none of these.
#pragma once
#include "uif/class_data.h"

struct uif_shortcut;

struct indirect_data {
    const uif_shortcut *shortcut = nullptr; // null for none
};

// --- indirect.cpp ---

indirect_data *indirect_data_of(const uif_component *component); // null when it is neither command nor macro

template <class T> void give_indirect_data(uif_component *component) {
    component->class_data = static_cast<indirect_data *>(new T);
    component->indirect_target = component;
}
