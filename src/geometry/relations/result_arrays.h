// Growable arrays into which intersections and tangents are collected.
#pragma once
#include "base/growable_array.h"

// Empties an array for new results, making it when there is none. One that was made here and is still empty at the end
// is freed again.
template <class T> class result_array {
public:
    result_array(T **pvar, int step) : variable(pvar), is_new(!*pvar) { xar_alloc_or_resize(pvar, 0, step); }
    result_array(const result_array &) = delete;
    result_array &operator=(const result_array &) = delete;
    ~result_array() {
        if (is_new && !xar_count_func(variable)) xar_free(variable);
    }

private:
    T **variable;
    bool is_new;
};
