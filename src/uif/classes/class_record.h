// The life of a class's record: from the component's create operation to its destroy operation.
#pragma once
#include "uif/class_data.h"

template <class T> T *new_class_data(uif_component *component) {
    T *record = new T;
    component->class_data = record;
    return record;
}

template <class T> void delete_class_data(uif_component *component) {
    delete class_data_of<T>(component);
    if (component) component->class_data = nullptr;
}
