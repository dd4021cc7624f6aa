// Working memory for the length of a scope: on the stack while it is small, else a block. It is not cleared.
#pragma once
#include "base/memory_blocks.h"

template <class T, int few> class scratch_array {
public:
    explicit scratch_array(std::ptrdiff_t count) : elements(count <= few ? local : getmem_records<T>(count)) {}
    scratch_array(const scratch_array &) = delete;
    scratch_array &operator=(const scratch_array &) = delete;
    ~scratch_array() {
        if (elements != local) rlsmem(elements);
    }
    T *get() { return elements; }
    T &operator[](std::ptrdiff_t index) { return elements[index]; }

private:
    T local[few];
    T *elements;
};
