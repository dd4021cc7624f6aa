// The lists of the memory debugging aids. Their memory comes from the C library: they must neither show up among the
// blocks that they watch nor raise the memory error in the middle of an allocation.
#pragma once
#include <cstdint>
#include <cstdlib>

template <class T> struct debug_list {
    T *items;
    std::int64_t count, room;

    // False when there is no memory; the list is then as before.
    bool add(const T &item) {
        if (count == room) {
            std::int64_t larger = room ? 2 * room : 1024;
            void *moved = std::realloc(items, larger * sizeof(T));
            if (!moved) return false;
            items = static_cast<T *>(moved);
            room = larger;
        }
        items[count++] = item;
        return true;
    }

    void release() {
        std::free(items);
        *this = {};
    }
};
