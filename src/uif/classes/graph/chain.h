// A list whose elements carry their neighbours themselves: nothing is allocated, and any element leaves at once.
#pragma once

// An element carries one of these for each chain it can be in.
template <class T> struct neighbours { T *previous = nullptr, *next = nullptr; };

template <class T, neighbours<T> T::*place> struct chain {
    T *first = nullptr, *last = nullptr;
    int count = 0;

    void append(T *element) { insert_before(nullptr, element); }
    // Inserting X before B in A, B sets X to {A, B}, then A's next and B's previous to X. Where a
    // neighbour is missing, first or last is set instead.
    void insert_before(T *behind, T *element) { // at the end for null
        T *const before = behind ? (behind->*place).previous : last;
        element->*place = {before, behind};
        (before ? (before->*place).next : first) = element;
        (behind ? (behind->*place).previous : last) = element;
        count++;
    }
    // The element must be in this chain: one without neighbours would set first and last to null.
    // Its own links are cleared, so a loop standing on it ends there.
    void remove(T *element) {
        const auto [before, behind] = element->*place;
        (before ? (before->*place).next : first) = behind;
        (behind ? (behind->*place).previous : last) = before;
        element->*place = {};
        count--;
    }
    static T *next(const T *element) { return (element->*place).next; }

    struct iterator {
        T *element;
        T *operator*() const { return element; }
        iterator &operator++() {
            element = next(element);
            return *this;
        }
        bool operator==(const iterator &) const = default;
    };
    iterator begin() const { return {first}; }
    iterator end() const { return {nullptr}; }
};
