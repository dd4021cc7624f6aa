// What the functions of the types do with their records: emptied and copied, with all that a record owns.
#pragma once
#include "base/growable_array.h"
#include "geometry/entity.h"
#include "geometry/records/entity_copies.h"
#include "geometry/records/entity_life.h"

#include <utility>

// Zeroes what a type adds to the members that all entities have.
template <class Record> void clear_geometry(Record *record) {
    const entity common = *record;
    *record = {};
    static_cast<entity &>(*record) = common;
}

// A copy of a record begins with the same bytes as its original. These replace what both would own by a copy.

template <class T> void own_array(T **array) {
    *array = xar_cpy(array);
}
inline void own_entity(entity **owned) {
    *owned = curve_copy(*owned);
}
