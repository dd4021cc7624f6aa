// Working memory for one call: on the stack as long as it is small, else from getmem, and released on every way out.
//
//     scratch<double> copy(n * n);
//     std::copy_n(a, n * n, copy.begin());
//
// The elements are not initialised.
#pragma once
#include "base/memory_blocks.h"

template <class T> class scratch {
public:
    explicit scratch(std::ptrdiff_t count) : size(count), elements(count > on_stack ? getmem_records<T>(count) : few) {}
    ~scratch() {
        if (elements != few) rlsmem(elements);
    }
    scratch(const scratch &) = delete;
    scratch &operator=(const scratch &) = delete;

    operator T *() { return elements; }
    T *begin() { return elements; }
    T *end() { return elements + size; }

private:
    static constexpr std::ptrdiff_t on_stack = 2048 / sizeof(T);
    std::ptrdiff_t size;
    T *elements;
    T few[on_stack];
};
