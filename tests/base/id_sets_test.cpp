#include "base/growable_array.h"
#include "base/id_sets.h"

#include <gmock/gmock.h>

#include <climits>
#include <vector>

using testing::ElementsAre;
using testing::ElementsAreArray;

namespace {

// A list for the length of a test.
struct int_list {
    int_list(std::initializer_list<int> values)
        : array(array_to_xarray(values.begin(), static_cast<int>(values.size()), 1)) {}
    int_list(const int_list &) = delete;
    int_list &operator=(const int_list &) = delete;
    ~int_list() { xar_free(&array); }
    operator int *() const { return array; }
    int *array;
};

} // namespace

TEST(IdSets, StaySortedAndWithoutRepeats) {
    int *set = nullptr;
    EXPECT_EQ(id_search(set, 5), 0);
    EXPECT_EQ(id_remove(&set, 5), 0);
    for (int id : {7, 1, 5})
        EXPECT_EQ(id_insert(&set, id), 0);
    EXPECT_EQ(id_insert(&set, 5), 1);
    EXPECT_THAT(xar_elements(set), ElementsAre(1, 5, 7));
    EXPECT_EQ(id_remove(&set, 1), 1);
    EXPECT_EQ(id_search(set, 1), 0);
    EXPECT_EQ(id_search(set, 7), 1);
    xar_free(&set);
}

TEST(IdSets, SubtractAndIntersect) {
    const struct {
        std::initializer_list<int> a, b;
        std::vector<int> difference, common;
    } cases[] = {
        {{1, 2, 3, 4, 5}, {2, 4, 9}, {1, 3, 5}, {2, 4}},
        {{1, 2}, {}, {1, 2}, {}},
        {{}, {1, 2}, {}, {}},
        {{3, 3, 3, 8}, {0, 3, 3}, {3, 8}, {3, 3}}, // each value of b takes one
    };
    for (const auto &c : cases) {
        int_list a(c.a), b(c.b), into_b(c.b);
        int *common = nullptr;
        intersect_int_sets(a, b, &common);
        EXPECT_THAT(xar_elements(common), ElementsAreArray(c.common));
        intersect_int_sets(a, into_b, &into_b.array);
        EXPECT_THAT(xar_elements(into_b.array), ElementsAreArray(c.common));
        subtract_int_sets(&a.array, b);
        EXPECT_THAT(xar_elements(a.array), ElementsAreArray(c.difference));
        xar_free(&common);
    }
}

TEST(IdSets, AreMadeOfAnyList) {
    int_list list{3, -1, 3, 2, -1, -7}, nothing{-1, -1};
    EXPECT_EQ(sort_and_clean_ids(&list.array), 3);
    EXPECT_THAT(xar_elements(list.array), ElementsAre(-7, 2, 3));
    EXPECT_EQ(sort_and_clean_ids(&nothing.array), 0);
    EXPECT_EQ(sort_and_clean_ids(nullptr), 0);
}

TEST(IntLists, AreCompared) {
    const int_list a{1, 2}, b{1, 5}, longer{1, 2, 0}, low{INT_MIN}, high{INT_MAX};
    EXPECT_EQ(cmpr_int_lists(a, b), 3);
    EXPECT_EQ(cmpr_int_lists(a, longer), 1);
    EXPECT_EQ(cmpr_int_lists(a, a), 0);
    EXPECT_GT(cmpr_int_lists(low, high), 0);
    EXPECT_EQ(list_in_list(a, longer), 1);
    EXPECT_EQ(list_in_list(b, longer), 0);
    EXPECT_EQ(list_in_list(longer, a), 0);

    int *const both[] = {longer, a};
    int **lists = array_to_xarray(both, 2, 1);
    EXPECT_EQ(find_array_in_array_xar(lists, a), 1);
    EXPECT_EQ(find_array_in_array_xar(lists, b), -1);
    xar_free(&lists);
    EXPECT_EQ(arr_is_substr_of_arr(a, 2, longer, 3), 1);
    EXPECT_EQ(arr_is_substr_of_arr(a, 2, a, 2), 0);
}
