// Arrays for intersections, which free themselves.
#pragma once
#include "base/growable_array.h"
#include "geometry/relations/refinement.h"

struct found_crossings {
    vector *points = nullptr;
    param_pair *pairs = nullptr;

    found_crossings() = default;
    found_crossings(const found_crossings &) = delete;
    found_crossings &operator=(const found_crossings &) = delete;
    ~found_crossings() {
        xar_free(&points);
        xar_free(&pairs);
    }
    int count() const { return xar_count_func(&points); }
};
