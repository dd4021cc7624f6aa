/*
 * Tests an array that is kept in chunks: access across the chunk borders, shrinking, copying and
 * joining. The helpers fill an array so that each element equals its index, which makes a lost or
 * misplaced element show itself. The outer pointer is a growable array with one entry per chunk,
 * so xar_count_func on it gives the number of chunks.
 */
#include "base/chunked_array.h"

#include <gtest/gtest.h>

#include <numeric>
#include <vector>

namespace {

// A chunk holds at most 1228768 bytes, which makes 307192 elements of 4 bytes.
constexpr int chunk = 1228768 / sizeof(int);

int **counting_up(int n) {
    std::vector<int> values(n);
    std::iota(values.begin(), values.end(), 0);
    int **array = har_alloc<int>(1000);
    har_append(&array, n, values.data());
    return array;
}

void expect_counting_up(int **array, std::ptrdiff_t first, std::ptrdiff_t n) {
    for (std::ptrdiff_t i = 0; i < n; i++)
        ASSERT_EQ(*har_access(&array, first + i), i) << first + i;
}

} // namespace

TEST(ChunkedArray, ElementsGoOnInTheNextChunk) {
    int **array = counting_up(chunk - 1);
    // The three values straddle the border: the first takes the last place of chunk 0, the others
    // take places 0 and 1 of chunk 1.
    for (int i = chunk - 1; i < chunk + 2; i++)
        har_append(&array, 1, &i);
    expect_counting_up(array, 0, chunk + 2);
    EXPECT_EQ(har_total(&array), chunk + 2);
    EXPECT_EQ(xar_count_func(&array), 2);
    EXPECT_EQ(*har_last(&array), chunk + 1);

    int index, place;
    har_access(&array, chunk, &index, &place);
    EXPECT_EQ(index, 1);
    EXPECT_EQ(place, 0);
    // chunk + 2 is the total, hence the first index past the end although its chunk exists; for 2
    // * chunk there is no chunk at all.
    for (std::ptrdiff_t outside : {-1, chunk + 2, 2 * chunk}) {
        EXPECT_EQ(har_access(&array, outside, &index, &place), nullptr);
        EXPECT_EQ(index, -1);
        EXPECT_EQ(place, -1);
    }
    har_free(&array);
    EXPECT_EQ(array, nullptr);
}

TEST(ChunkedArray, EmptyChunksGoButTheFirst) {
    int **array = counting_up(2 * chunk + 1);
    har_shrink(&array, 1);
    EXPECT_EQ(xar_count_func(&array), 2);
    EXPECT_EQ(*har_last(&array), 2 * chunk - 1);
    // Taking chunk + 5 from 2 * chunk elements leaves chunk - 5, so the last index is chunk - 6.
    har_shrink(&array, chunk + 5);
    EXPECT_EQ(*har_last(&array), chunk - 6);
    har_resize(&array, 0);
    EXPECT_EQ(xar_count_func(&array), 1);
    EXPECT_EQ(har_last(&array), nullptr);
    EXPECT_EQ(*har_inflate(&array), 0);
    har_resize(&array, chunk + 1);
    EXPECT_EQ(*har_last(&array), 0);
    har_free(&array);
}

TEST(ChunkedArray, CopiesAndJoins) {
    const int n = chunk + 10;
    int **array = counting_up(n), **copy = har_copy(&array), **joined = nullptr;
    har_append_har(&joined, &copy);
    har_append_har(&joined, &array);
    har_append_har(&array, &array);
    for (int **twice : {joined, array}) {
        EXPECT_EQ(har_total(&twice), 2 * n);
        expect_counting_up(twice, 0, n);
        expect_counting_up(twice, n, n);
    }
    expect_counting_up(copy, 0, n);
    har_free(&array);
    har_free(&copy);
    har_free(&joined);
    EXPECT_EQ(har_copy(&array), nullptr);
}

TEST(ChunkedArray, LargeElementsGetAStepThatFits) {
    void **array = har_alloc(300000, 1000);
    // Four elements of 300000 bytes fit into 1228768, so nine of them lie in chunks of 4, 4 and 1.
    for (int i = 0; i < 9; i++)
        *static_cast<int *>(har_inflate(&array)) = i;
    EXPECT_EQ(xar_count_func(&array), 3);
    EXPECT_EQ(*static_cast<int *>(har_access(&array, 7, nullptr, nullptr)), 7);
    har_free(&array);
}
