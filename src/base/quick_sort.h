// The one sort of the system: a quicksort over slots that are reached through access(k), the address of slot k. It
// moves elements only between comparisons, so that each of them is still there once when a comparison raises a code.
#pragma once
#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <utility>

// The next elements at one end of a range that have to change sides. How a comparison ends can't be guessed, and a
// wrong guess of the processor costs more than the comparison; so nothing branches on it here.
class misplaced_elements {
public:
    static constexpr int most = 64;

    template <class Stays> void find(std::ptrdiff_t first, int step, int width, Stays stays) {
        next = end = 0;
        for (int k = 0; k < width; k++, first += step) {
            places[end] = first;
            end += !stays(first);
        }
    }
    int count() const { return end - next; }
    std::ptrdiff_t front() const { return places[next]; }
    std::ptrdiff_t take() { return places[next++]; }

private:
    std::ptrdiff_t places[most];
    int next = 0, end = 0;
};

// Swaps elements until those before the pivot stand on the left and those behind it on the right, and returns the
// beginning of the right part and the end of the left one.
template <class Element, class Compare, class Access>
std::pair<std::ptrdiff_t, std::ptrdiff_t> split_range(std::ptrdiff_t lo, std::ptrdiff_t hi, Element pivot,
                                                      Compare compare, Access access) {
    // The pivot is known by its address: with a compare function that is not quite an order it need not be level with
    // itself.
    auto stays_left = [&](std::ptrdiff_t k) {
        const Element element = *access(k);
        return element != pivot && compare(element, pivot) < 0;
    };
    auto stays_right = [&](std::ptrdiff_t k) {
        const Element element = *access(k);
        return element != pivot && compare(pivot, element) < 0;
    };
    // Records lie anywhere in memory; asking for them early hides how long they take to come.
    auto fetch = [&](std::ptrdiff_t k) {
        if constexpr (std::is_pointer_v<Element>) __builtin_prefetch(*access(k));
    };
    constexpr int ahead = 32, narrowest = 4;

    std::ptrdiff_t i = lo, j = hi;
    misplaced_elements left, right;
    for (;;) {
        const int width = static_cast<int>(std::min<std::ptrdiff_t>(misplaced_elements::most, (j - i + 1) / 2));
        if (width < narrowest) break;
        if (left.count() == 0) {
            left.find(i, 1, width, [&](std::ptrdiff_t k) {
                fetch(std::min(k + ahead, hi));
                return stays_left(k);
            });
            i += width;
        }
        if (right.count() == 0) {
            right.find(j, -1, width, [&](std::ptrdiff_t k) {
                fetch(std::max(k - ahead, lo));
                return stays_right(k);
            });
            j -= width;
        }
        for (int pairs = std::min(left.count(), right.count()); pairs > 0; pairs--)
            std::swap(*access(left.take()), *access(right.take()));
    }

    if (left.count() > 0) i = left.front();
    if (right.count() > 0) j = right.front();
    while (i <= j) {
        while (i < hi && stays_left(i))
            i++;
        while (j > lo && stays_right(j))
            j--;
        if (i <= j) std::swap(*access(i++), *access(j--));
    }
    return {i, j};
}

template <class Compare, class Access>
void sort_range(std::ptrdiff_t lo, std::ptrdiff_t hi, int good_splits, Compare compare, Access access) {
    while (hi - lo >= 9) {
        // The middle is a good pivot for nearly all lists. Where it isn't (one that rises and then falls), it would
        // stay bad to the end; any other place is better then.
        std::ptrdiff_t place = lo + (hi - lo) / 2;
        if (good_splits-- <= 0)
            place = lo + (static_cast<std::uint64_t>(good_splits) * 0x9E3779B97F4A7C15 >> 32) % (hi - lo + 1);
        const auto [i, j] = split_range(lo, hi, *access(place), compare, access);
        // The smaller part goes into the recursion, which keeps its depth logarithmic.
        if (j - lo >= hi - i) {
            sort_range(i, hi, good_splits, compare, access);
            hi = j;
        } else {
            sort_range(lo, j, good_splits, compare, access);
            lo = i;
        }
    }
    for (std::ptrdiff_t k = lo + 1; k <= hi; k++) {
        const auto moving = *access(k);
        std::ptrdiff_t place = k;
        while (place > lo && compare(moving, *access(place - 1)) < 0)
            place--;
        for (std::ptrdiff_t hole = k; hole > place; hole--)
            *access(hole) = *access(hole - 1);
        *access(place) = moving;
    }
}

// Sorts slots lo to hi; not stable. Returns lo.
template <class Compare, class Access>
std::ptrdiff_t quick_sort_access(std::ptrdiff_t lo, std::ptrdiff_t hi, Compare compare, Access access) {
    const int usual_depth = 3 * std::bit_width(static_cast<std::size_t>(std::max<std::ptrdiff_t>(hi - lo, 0)));
    sort_range(lo, hi, usual_depth, compare, access);
    return lo;
}
