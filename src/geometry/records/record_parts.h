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

// These three replace what the destination owns by a copy. The source may lie in what is released.

template <class T> void replace_array(T *source, T **destination) {
    T *copy = xar_cpy(&source);
    xar_free(destination);
    *destination = copy;
}

inline void replace_owned_entity(const entity *source, entity **destination) {
    entity *copy = source ? curve_copy(source) : nullptr;
    release_sec_entity(std::exchange(*destination, copy));
}

inline void replace_owned_list(const entity *source, entity **destination) {
    entity *copy = copy_entity_list(source);
    release_entity_list(std::exchange(*destination, copy));
}
