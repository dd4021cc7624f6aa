#include "base/chunked_array.h"
#include "base/sorting.h"

#include "base/searching.h"
#include "base/trap_stack.h"
#include "support/captured_output.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <random>
#include <vector>

using testing::ElementsAre;

namespace {

struct card {
    int value, number;
    bool operator==(const card &) const = default;
};

int by_value(const void *a, const void *b) {
    const int left = static_cast<const card *>(a)->value, right = static_cast<const card *>(b)->value;
    return (left > right) - (left < right);
}

// Cards whose values follow value(k), numbered as they come.
std::vector<card> deal(int n, const std::function<int(int)> &value) {
    std::vector<card> cards;
    for (int k = 0; k < n; k++)
        cards.push_back({value(k), k});
    return cards;
}

std::vector<card> shuffled_cards(int n, int values) {
    std::minstd_rand random(n);
    return deal(n, [&](int) { return static_cast<int>(random() % values); });
}

std::vector<card> in_stable_order(std::vector<card> cards) {
    std::ranges::stable_sort(cards, {}, &card::value);
    return cards;
}

bool is_sorted_set_of(std::vector<card> sorted, const std::vector<card> &cards) {
    if (!std::ranges::is_sorted(sorted, {}, &card::value)) return false;
    std::ranges::sort(sorted, {}, &card::number);
    return sorted == cards;
}

} // namespace

TEST(Sorting, OrdersRecordsOfAnyNumber) {
    for (int n : {0, 1, 2, 9, 10, 11, 32, 33, 100, 130, 1000, 20000})
        for (int values : {1, 3, 1000000}) {
            const std::vector<card> cards = shuffled_cards(n, values);
            std::vector<card> sorted = cards;
            sort_objects(n, by_value, sorted.data(), sizeof(card));
            EXPECT_TRUE(is_sorted_set_of(sorted, cards)) << n << " cards, " << values << " values";

            sorted = cards;
            sort_objects_same_order(n, by_value, sorted.data(), sizeof(card));
            EXPECT_EQ(sorted, in_stable_order(cards)) << n << " cards, " << values << " values";
        }
}

TEST(Sorting, KeepsPointersThatAreLevelInTheirOrder) {
    std::vector<card> cards = shuffled_cards(500, 5);
    std::vector<void *> pointers;
    for (card &c : cards)
        pointers.push_back(&c);
    std::ranges::reverse(pointers);
    auto expected = pointers;
    std::ranges::stable_sort(expected, [](void *a, void *b) { return by_value(a, b) < 0; });
    EXPECT_EQ(sort_pointers_same_order(500, by_value, pointers.data()), 0);
    EXPECT_EQ(pointers, expected);
}

// A pivot in the middle is the worst one for a list that rises and then falls.
TEST(Sorting, NeedsFewComparisonsWhateverTheOrder) {
    constexpr int n = 20000;
    const std::function<int(int)> orders[] = {
        [](int k) { return k; },
        [](int k) { return -k; },
        [](int k) { return std::min(k, n - k); },
        [](int k) { return std::max(k, n - k); },
        [](int k) { return k % 10; },
    };
    for (const auto &order : orders) {
        std::vector<card> cards = deal(n, order);
        long comparisons = 0;
        sort_objects(
            n,
            [&comparisons](const card *a, const card *b) {
                comparisons++;
                return by_value(a, b);
            },
            cards.data());
        EXPECT_TRUE(std::ranges::is_sorted(cards, {}, &card::value));
        EXPECT_LT(comparisons, 100L * n);
    }
}

TEST(Sorting, KeepsEveryElementWhenTheComparisonMakesNoSense) {
    const std::vector<card> cards = shuffled_cards(3000, 100);
    std::minstd_rand random(1);
    const std::function<int()> answers[] = {[] { return -1; }, [] { return 1; }, [&] { return int(random() % 3) - 1; }};
    for (const auto &answer : answers) {
        std::vector<card> sorted = cards;
        sort_objects(
            3000, [&](const card *, const card *) { return answer(); }, sorted.data());
        std::ranges::sort(sorted, {}, &card::number);
        EXPECT_EQ(sorted, cards);
    }
}

TEST(Sorting, LeavesRecordsAloneAndPointersCompleteWhenAComparisonRaisesACode) {
    const std::vector<card> cards = shuffled_cards(300, 1000);
    std::vector<card> sorted = cards;
    std::vector<card *> pointers;
    for (card &c : sorted)
        pointers.push_back(&c);
    const auto expected = pointers;

    for (int last : {5, 500, 1500}) {
        int left = last;
        auto failing = [&left](const card *a, const card *b) {
            if (left-- == 0) trp_execute(trap_memory_error);
            return by_value(a, b);
        };
        EXPECT_EQ(trp_run(trap_memory_error, [&] { sort_objects(300, failing, sorted.data()); }), 1);
        trp_rm_trap();
        EXPECT_EQ(sorted, cards);

        left = last;
        EXPECT_EQ(trp_run(trap_memory_error, [&] { sort_pointers(300, failing, pointers.data()); }), 1);
        trp_rm_trap();
        std::ranges::sort(pointers);
        EXPECT_EQ(pointers, expected);
    }
}

TEST(Sorting, OrdersNumbers) {
    std::vector<int> ints = {5, -3, 2147483647, 0, -2147483647 - 1, 5};
    sort_ints(ints.data(), 6);
    EXPECT_THAT(ints, ElementsAre(-2147483647 - 1, -3, 0, 5, 5, 2147483647));

    std::vector<double> doubles = {3, NAN, 1, 2, NAN, -1e300};
    EXPECT_EQ(sort_double(6, doubles.data()), 6);
    doubles.resize(4);
    EXPECT_THAT(doubles, ElementsAre(-1e300, 1, 2, 3));
}

TEST(Sorting, TakesPointsWithinTheToleranceAsLevel) {
    double points[][3] = {{1, 5, 0}, {1.0001, 2, 0}, {0, 9, 9}};
    double(*array[3])[3];
    sort_xyz_points(3, points, array, 0.01);
    EXPECT_THAT(array, ElementsAre(points + 2, points + 1, points));
    sort_xyz_points(3, points, nullptr, 0);
    EXPECT_EQ(points[1][1], 5);
    EXPECT_EQ(compare_xyz_points(points[1], points[2], 0.01), 1);
}

TEST(Sorting, FollowsAPartialOrder) {
    // A number must come behind its divisors; others have no order.
    auto divides = [](const void *a, const void *b, void *) {
        const int left = *static_cast<const int *>(a), right = *static_cast<const int *>(b);
        return right % left == 0 ? -1 : left % right == 0 ? 1 : 0;
    };
    int numbers[] = {12, 7, 6, 2, 3};
    EXPECT_EQ(sort_partial_order(numbers, 5, sizeof(int), divides, nullptr), 0);
    EXPECT_THAT(numbers, ElementsAre(7, 2, 3, 6, 12));

    auto around = [](const void *a, const void *b, void *) {
        return (*static_cast<const int *>(b) - *static_cast<const int *>(a) + 3) % 3 == 1 ? -1 : 1;
    };
    int ring[] = {2, 0, 1};
    EXPECT_EQ(sort_partial_order(ring, 3, sizeof(int), around, nullptr), 1);
    EXPECT_THAT(ring, ElementsAre(2, 0, 1));
}

TEST(Sorting, MovesNothingWhenThePointersAreWrong) {
    int records[] = {10, 20, 30};
    void *moved[] = {records + 2, records, records + 1};
    order_array(3, records, moved, sizeof(int));
    EXPECT_THAT(records, ElementsAre(30, 10, 20));
    EXPECT_THAT(moved, ElementsAre(records, records + 1, records + 2));

    char *bytes = reinterpret_cast<char *>(records);
    void *wrong[][3] = {
        {records + 1, records + 1, records}, // one twice
        {records + 1, records + 3, records}, // behind the last
        {records + 1, bytes + 2, records},   // inside a record
    };
    for (auto &pointers : wrong) {
        EXPECT_EQ(printed_by([&] { order_array(3, records, pointers, sizeof(int)); }), "ORDER_ARRAY:  invalid data\n");
        EXPECT_THAT(records, ElementsAre(30, 10, 20));
    }
    EXPECT_EQ(printed_by([&] { order_array(-1, records, moved, 4); }), "ORDER_ARRAY:  invalid input\n");
}

template <class Array>
concept sorted_as_objects = requires(Array array) {
    sort_objects(3, by_value, array);
};

// Sorting the pointers by what lies at their own addresses would leave them as they are.
TEST(Sorting, TakesNoPointersForRecords) {
    EXPECT_TRUE(sorted_as_objects<card *>);
    EXPECT_FALSE(sorted_as_objects<card **>);
}

// An array without elements is a null pointer.
TEST(Sorting, AbsentArraysAreSortedAndSearchedAlready) {
    double *values = nullptr, **chunks = nullptr, ***pointers = nullptr;
    const auto compare = [](const double *a, const double *b) { return (*a > *b) - (*a < *b); };
    const double sought = 1;
    EXPECT_EQ(sort_objects(0, compare, values), 0);
    EXPECT_EQ(sort_double(0, values), 0);
    EXPECT_EQ(reverse_obj_array(values, 0, sizeof *values), 1);
    EXPECT_EQ(sort_har_pointers(pointers, compare), nullptr);
    EXPECT_EQ(sort_har_objects(chunks, compare), nullptr);
    EXPECT_EQ(binary_search_har(compare, &sought, chunks, sizeof *values, nullptr, nullptr), -1);
}

TEST(Sorting, WorksAcrossTheChunksOfAChunkedArray) {
    constexpr int n = 200000; // more than one chunk of cards, and of pointers
    const std::vector<card> cards = shuffled_cards(n, 1000000);
    card **chunks = har_alloc<card>(1000);
    har_append(&chunks, n, cards.data());
    ASSERT_GT(xar_count_func(&chunks), 1);
    card ***pointers = har_alloc<card *>(1000);
    for (int k = 0; k < n; k++)
        *har_inflate(&pointers) = har_access(&chunks, k);

    sort_har_pointers(pointers, by_value);
    for (int k = 1; k < n; k++)
        ASSERT_LE((*har_access(&pointers, k - 1))->value, (*har_access(&pointers, k))->value);

    sort_har_objects(chunks, by_value);
    std::vector<card> sorted;
    for (int k = 0; k < n; k++)
        sorted.push_back(*har_access(&chunks, k));
    EXPECT_TRUE(is_sorted_set_of(sorted, cards));
    har_free(&pointers);
    har_free(&chunks);
}
