#include "base/chunked_array.h"
#include "base/id_sets.h"
#include "base/pointer_lists.h"
#include "base/searching.h"
#include "support/captured_output.h"

#include <gmock/gmock.h>

#include <vector>

using testing::ElementsAre;
using testing::ElementsAreArray;

namespace {

int compare_with(const void *a, const void *b, void *) {
    return int_element_cmp(static_cast<const int *>(a), static_cast<const int *>(b));
}

} // namespace

TEST(Searching, FindsEachElementAndThePlaceOfOthers) {
    std::vector<int> odd;
    std::vector<const int *> pointers;
    for (int n = 0; n < 20; n++) {
        for (int key = 0; key <= 2 * n; key++) {
            int pos = -5;
            const bool is_there = key % 2 == 1;
            EXPECT_EQ(binary_srch_array_low(n, int_element_cmp, sizeof(int), &key, odd.data(), &pos), is_there);
            EXPECT_EQ(pos, key / 2);
            EXPECT_EQ(binary_search(n, int_element_cmp, &key, pointers.data()), is_there ? key / 2 : -1);
            EXPECT_EQ(binary_search_int(n, odd.data(), key), is_there ? key / 2 : -1);
        }
        odd.push_back(2 * n + 1);
        pointers.clear();
        for (int &number : odd)
            pointers.push_back(&number);
    }
    EXPECT_EQ(binary_search_obj(-1, int_element_cmp, odd.data(), odd.data(), sizeof(int)), -1);
}

TEST(Searching, FindsTheIntervalOfADouble) {
    const double values[] = {1, 2, 3, 4, 5};
    const struct {
        double x;
        int interval;
    } cases[] = {{0.5, 0}, {1, 0}, {2, 1}, {3, 2}, {3.5, 2}, {4.9, 3}, {5, 3}, {9, 3}};
    for (const auto &c : cases)
        EXPECT_EQ(search_double(5, values, c.x), c.interval) << c.x;
    EXPECT_EQ(search_double(2, values, 9), 0);
}

TEST(Searching, FindsElementsInAnyChunk) {
    int **chunks = har_alloc<int>(1000);
    for (int i = 0; i < 400000; i++)
        *har_inflate(&chunks) = 3 * i;
    int chunk, pos;
    for (int i : {0, 1, 307191, 307192, 399999}) {
        const int key = 3 * i, between = key + 1;
        EXPECT_EQ(binary_search_har(int_element_cmp, &key, chunks, sizeof(int), &chunk, &pos), i);
        EXPECT_EQ(chunks[chunk][pos], key);
        EXPECT_LT(binary_search_har(int_element_cmp, &between, chunks, sizeof(int), nullptr, nullptr), 0);
    }
    har_free(&chunks);
}

TEST(Merging, TakesEqualRecordsOnce) {
    const int a[] = {1, 3}, b[] = {3, 4};
    const int *out[4];
    int sides[4], count;
    merge_sorted_arrays(sizeof(int), a, 2, b, 2, int_element_cmp, nullptr, out, sides, &count);
    ASSERT_EQ(count, 3);
    EXPECT_THAT(std::vector(out, out + 3), ElementsAre(a, a + 1, b + 1));
    EXPECT_THAT(std::vector(sides, sides + 3), ElementsAre(-1, 0, 1));
}

TEST(Merging, MakesGrowableArrays) {
    const int in_a[] = {1, 3, 5}, in_b[] = {0, 3, 9, 10};
    int *a = array_to_xarray(in_a, 3, 1), *b = array_to_xarray(in_b, 4, 7), *sides = nullptr;
    int **merged = nullptr, *copies = nullptr;
    EXPECT_EQ(merge_sorted_xarrays(a, b, compare_with, nullptr, &merged, &sides), 6);
    EXPECT_EQ(merged[2], a + 1);
    EXPECT_THAT(xar_elements(sides), ElementsAre(1, -1, 0, -1, 1, 1));
    EXPECT_EQ(merge_sorted_xarrays(nullptr, b, compare_with, nullptr, &merged, nullptr), 4);
    EXPECT_EQ(xar_count_func(&merged), 4);

    make_merged_xarray(a, b, compare_with, nullptr, &copies);
    EXPECT_THAT(xar_elements(copies), ElementsAre(0, 1, 3, 5, 9, 10));
    xar_free(&copies);
    xar_free(&merged);
    xar_free(&sides);

    short *other = xar_alloc<short>(2, 1);
    void **of_any_type = nullptr;
    EXPECT_EXIT(merge_sorted_xarrays(a, other, compare_with, nullptr, &of_any_type, nullptr),
                testing::ExitedWithCode(2), "");
    xar_free(&other);
    xar_free(&a);
    xar_free(&b);
}

TEST(ArrayHelpers, ReverseAndRotateRecords) {
    for (int n : {1, 2, 5, 300}) {
        std::vector<int> numbers(n), expected(n);
        for (int i = 0; i < n; i++)
            numbers[i] = expected[n - 1 - i] = i;
        reverse_obj_array(numbers.data(), n, sizeof(int));
        EXPECT_EQ(numbers, expected);
        for (int k : {0, n - 1, n / 2}) {
            std::ranges::rotate(expected, expected.begin() + k);
            EXPECT_EQ(shift_elem_array(numbers.data(), sizeof(int), k, n), 1);
            EXPECT_EQ(numbers, expected);
        }
        EXPECT_EQ(shift_elem_array(numbers.data(), sizeof(int), n, n), 0);
    }
    EXPECT_EQ(shift_elem_array(nullptr, 4, 0, 3), 0);
}

TEST(ArrayHelpers, SwapTheByteOrder) {
    const unsigned char bytes[] = {1, 2, 3, 4, 5, 6, 7, 8};
    unsigned char swapped[8];
    EXPECT_EQ(kov_swab(bytes, swapped, 8), bytes);
    EXPECT_THAT(swapped, ElementsAre(2, 1, 4, 3, 6, 5, 8, 7));
    kov_swaw(bytes, swapped, 8);
    EXPECT_THAT(swapped, ElementsAre(4, 3, 2, 1, 8, 7, 6, 5));
    kov_swaw(swapped, swapped, 8);
    EXPECT_THAT(swapped, ElementsAreArray(bytes));
}

TEST(StringArrays, ReleaseWhatTheyLose) {
    std::int64_t before, after;
    get_memory_usage(&before, nullptr, nullptr, nullptr);
    char **strings = xar_alloc<char *>(0, 2);
    resize_string_xarray(&strings, 3);
    for (char *&string : xar_elements(strings))
        string = static_cast<char *>(getmem(5000));
    resize_string_xarray(&strings, 1);
    EXPECT_EQ(xar_count_func(&strings), 1);
    EXPECT_TRUE(strings[0]);
    rls_string_xarray(&strings);
    EXPECT_EQ(strings, nullptr);
    get_memory_usage(&after, nullptr, nullptr, nullptr);
    EXPECT_EQ(after, before);
    rls_string_xarray(&strings);
    EXPECT_EXIT(resize_string_xarray(&strings, 1), testing::ExitedWithCode(2), "");
}
