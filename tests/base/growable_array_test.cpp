/*
 * Tests an array that grows in place or by moving and keeps its count, capacity and step in a
 * header in front of the elements. Since a move changes the address, the calls take the address of
 * the caller's pointer and update it. The tests cover how capacity grows, how elements are moved,
 * and what becomes of an array when memory runs out. Damaged arrays and senseless requests end the
 * program, so those run in child processes. Memory settings choose between blocks and zones or
 * force a move on growth.
 */
#include "base/growable_array.h"

#include "base/diagnostics.h"
#include "base/trap_stack.h"
#include "base/zones.h"
#include "support/captured_output.h"
#include "support/memory_settings.h"

#include <gmock/gmock.h>

#include <numeric>
#include <sys/resource.h>
#include <vector>

using testing::ElementsAre;
using testing::ExitedWithCode;

namespace {

// The element type does not matter here, because the header is found from the address of the
// elements alone.
int capacity_of(void *array) {
    return xar_header_of(array)->capacity;
}

int *make_array(std::initializer_list<int> values) {
    return array_to_xarray(values.begin(), static_cast<int>(values.size()), 1);
}

std::vector<int> values_of(int *array) {
    return {xar_elements(array).begin(), xar_elements(array).end()};
}

// Runs work that must raise the memory error; returns what it printed.
template <class Work> std::string memory_error_of(Work work) {
    // The work is expected to be cut short by the error, so statements behind the failing call do
    // not run. The trap is taken off afterwards, or later errors would find it still set.
    return printed_by([work] {
        EXPECT_EQ(trp_run(trap_memory_error, work), 1);
        trp_rm_trap();
    });
}

} // namespace

TEST(GrowableArray, CreationRoundsTheCapacityUpToTheStep) {
    const memory_settings settings{only_blocks};
    // Capacity is rounded up to a multiple of the step, 25 to 30, but stays within 1228768 bytes:
    // 153596 elements of 8 bytes fill that exactly and are not rounded to 154000, and of
    // 1000000-byte elements just one fits. A step beyond 65535 is cut to 65535.
    const struct {
        int count, size, step, capacity;
    } cases[] = {
        {0, 4, 1, 2},       {0, 4, 10, 10},       {25, 4, 10, 30},
        {10, 4, 10, 10},    {0, 4, 65536, 65535}, {153596, 8, 1000, 153596},
        {0, 1000000, 5, 1},
    };
    for (auto [count, size, step, capacity] : cases) {
        void *array = xar_alloc(count, size, step);
        EXPECT_EQ(capacity_of(array), capacity) << count << " elements, step " << step;
        EXPECT_EQ(xar_count_func(&array), count);
        xar_free(&array);
        EXPECT_EQ(array, nullptr);
    }
    // A step of 0 could never grow and gives no array.
    EXPECT_EQ(xar_alloc(0, 4, 0), nullptr);
}

TEST(GrowableArray, StepsGrowWithTheNumberOfMoves) {
    const memory_settings settings{only_blocks};
    const int zone = alloc_zone(0);
    int *in_block = xar_alloc<int>(0, 10), *in_zone = static_cast<int *>(zone_xar_alloc(zone, 0, sizeof(int), 10));
    std::vector<int> block_capacities, zone_capacities;
    for (int i = 0; i < 93; i++) {
        // An array is full when its count reaches the capacity, so this has to be looked at before
        // the append that makes it move.
        if (i == capacity_of(in_block)) block_capacities.push_back(i);
        if (i == capacity_of(in_zone)) zone_capacities.push_back(i);
        xar_append(&in_block, 1, &i);
        xar_append(&in_zone, 1, &i);
    }
    // The block array grows by 10, 13, 16, 20 and 23 elements, so it moves less and less often,
    // while the zone array keeps to its step of 10.
    EXPECT_THAT(block_capacities, ElementsAre(10, 20, 33, 49, 69, 92));
    EXPECT_THAT(zone_capacities, ElementsAre(10, 20, 30, 40, 50, 60, 70, 80, 90));
    EXPECT_EQ(values_of(in_block), values_of(in_zone));
    EXPECT_EQ(in_block[92], 92);
    // Both arrays go before the zone does, since one of them lies in it.
    xar_free(&in_block);
    xar_free(&in_zone);
    free_zone(zone);
}

TEST(GrowableArray, ManyMovesOfABlockDoNotMakeItAZoneArray) {
    const memory_settings settings({only_blocks, {"IGNORE_XAR_EXT", "TRUE"}, {"IGNORE_XAR_RELOC_CNT", "TRUE"}});
    const std::int64_t before = live_blocks();
    char *array = xar_alloc<char>(0, 1);
    // Adding single bytes with a step of 1 makes the array grow as often as possible.
    for (int i = 0; i < 40000; i++)
        *xar_extend(&array, 1) = 'x';
    xar_free(&array);
    // If the array were taken for one in a zone, its block would not be given back and this count
    // would be higher.
    EXPECT_EQ(live_blocks(), before);
}

TEST(GrowableArray, RemovedElementsComeBackAsZeros) {
    int *array = make_array({1, 2, 3});
    EXPECT_EQ(*xar_shrink(&array, 1), 2);
    // Nothing is left, so there is no last element to point to.
    EXPECT_EQ(xar_shrink(&array, 2), nullptr);
    int *held = array;
    // The capacity from before the shrinking is still there, so the array stays where it is; the
    // old 1, 2 and 3 must not come back.
    xar_extend(&array, 3);
    EXPECT_EQ(array, held);
    EXPECT_THAT(values_of(array), ElementsAre(0, 0, 0));
    xar_resize(&array, 1);
    EXPECT_EQ(xar_count_func(&array), 1);
    xar_free(&array);
    // Resizing a null pointer does not create an array, as its element size and step are unknown.
    xar_resize(&array, 5);
    EXPECT_EQ(array, nullptr);
}

TEST(GrowableArray, ElementsMoveAsAsked) {
    const int added[] = {7, 8};
    int removed[2] = {};
    // Every case starts from a new array of 1, 2 and 3. Replicating copies one element into a new
    // place: 0 to 3 gives 1, 2, 3, 1, while 2 to 0 pushes the others back. Swapping with index 3,
    // outside the array, changes nothing, and deleting 2 elements from index 2 is refused as a
    // whole.
    const struct {
        const char *what;
        void (*change)(int **array, const int *added, int *removed);
        std::vector<int> result;
    } cases[] = {
        {"append", [](int **a, const int *b, int *) { xar_append(a, 2, b); }, {1, 2, 3, 7, 8}},
        {"append none", [](int **a, const int *b, int *) { EXPECT_EQ(*xar_append(a, 0, b), 3); }, {1, 2, 3}},
        {"append copies", [](int **a, const int *b, int *) { xar_append_multi(a, 2, b); }, {1, 2, 3, 7, 7}},
        {"insert in front", [](int **a, const int *b, int *) { xar_insert(a, 0, 2, b); }, {7, 8, 1, 2, 3}},
        {"insert zeros", [](int **a, const int *, int *) { xar_insert(a, 3, 1, nullptr); }, {1, 2, 3, 0}},
        {"remove", [](int **a, const int *, int *) { xar_remove(a, 1, 1); }, {1, 3}},
        {"delete", [](int **a, const int *, int *r) { xar_delete(a, 1, 2, r); }, {1}},
        {"delete too many",
         [](int **a, const int *, int *r) { EXPECT_EQ(xar_delete(a, 2, 2, r), nullptr); },
         {1, 2, 3}},
        {"replicate forwards", [](int **a, const int *, int *) { xar_replicate(a, 0, 3); }, {1, 2, 3, 1}},
        {"replicate backwards", [](int **a, const int *, int *) { xar_replicate(a, 2, 0); }, {3, 1, 2, 3}},
        {"swap", [](int **a, const int *, int *) { xar_swap(xar_swap(*a, 0, 2), 0, 3); }, {3, 2, 1}},
        {"flip", [](int **a, const int *, int *) { xar_flip(*a); }, {3, 2, 1}},
    };
    for (const auto &[what, change, result] : cases) {
        int *array = make_array({1, 2, 3});
        change(&array, added, removed);
        EXPECT_EQ(values_of(array), result) << what;
        xar_free(&array);
    }
    // These come from the delete of two elements at index 1; the refused delete after it must
    // leave them as they are.
    EXPECT_THAT(removed, ElementsAre(2, 3));
}

TEST(GrowableArray, SourceInsideTheArrayIsFoundAgainAfterTheMove) {
    // The setting makes growth move the array, so a source pointer taken before the call would
    // point to the old place.
    const memory_settings settings{only_blocks, {"FORCE_MEM_REALLOCATION", "TRUE"}};
    // Inserting two elements at index 1 from the array's own start needs both sides of the gap:
    // the 1 stays at index 0, but the 2 has been pushed to index 3. The result is 1, 1, 2, 2, 3.
    const struct {
        const char *what;
        void (*change)(int **array);
        std::vector<int> result;
    } cases[] = {
        {"append", [](int **a) { xar_append(a, 2, *a + 1); }, {1, 2, 3, 2, 3}},
        {"append copies", [](int **a) { xar_append_multi(a, 2, *a + 2); }, {1, 2, 3, 3, 3}},
        {"insert", [](int **a) { xar_insert(a, 2, 1, *a); }, {1, 2, 1, 3}},
        {"insert from both sides of the gap", [](int **a) { xar_insert(a, 1, 2, *a); }, {1, 1, 2, 2, 3}},
        {"join with itself", [](int **a) { xar_concat(a, *a); }, {1, 2, 3, 1, 2, 3}},
    };
    for (const auto &[what, change, result] : cases) {
        int *array = make_array({1, 2, 3});
        change(&array);
        EXPECT_EQ(values_of(array), result) << what;
        xar_free(&array);
    }
}

TEST(GrowableArray, JoiningAndCopying) {
    int *array = nullptr, *more = make_array({1, 2});
    xar_concat(&array, nullptr);
    EXPECT_EQ(array, nullptr);
    // Joining to a null pointer makes a new array; more stays separate and is put in again below,
    // behind the first element.
    xar_concat(&array, more);
    xar_inject(&array, more, 1);
    EXPECT_THAT(values_of(array), ElementsAre(1, 1, 2, 2));

    std::int64_t *wider = nullptr;
    // The count of 2 stays while the size doubles. The 8 bytes of 1 and 2 fill the first new
    // element, with 2 in its upper half on a little-endian machine, and the second is zero.
    xar_copy(&more, sizeof *wider, 1, &wider); // the elements of 4 bytes fill only half of it
    EXPECT_THAT(xar_elements(wider), ElementsAre(std::int64_t{2} << 32 | 1, 0));
    xar_free(&wider);
    xar_free(&more);
    EXPECT_EQ(xar_cpy(&more), nullptr);
    xar_free(&array);
}

TEST(GrowableArray, ElementsMayBeConstant) {
    // A pointer to constant elements still lets the array grow, because the constness covers the
    // elements and not the pointer that a move changes.
    const int *array = make_array({1, 2});
    const int three = 3;
    xar_append(&array, 1, &three);
    EXPECT_EQ(xar_count_func(&array), 3);
    EXPECT_EQ(*xar_last(&array), 3);
    EXPECT_THAT(xar_elements(array), ElementsAre(1, 2, 3));
    int *copy = xar_cpy(&array);
    EXPECT_THAT(values_of(copy), ElementsAre(1, 2, 3));
    xar_free(&copy);
    xar_free(&array);
}

TEST(GrowableArray, NewElementsAreZeroWhateverWasWrittenThere) {
    for (const int more : {1, 20}) { // within the capacity, and beyond it
        int *array = xar_alloc<int>(3, 8);
        // Places 3 and 6 lie behind the 3 elements but within the capacity of 8, so what is
        // written there must not show up as a new element.
        array[3] = array[6] = 5;
        const int *added = xar_extend(&array, more);
        EXPECT_TRUE(std::all_of(added, added + more, [](int element) { return element == 0; }));
        xar_free(&array);
    }
}

TEST(GrowableArray, FullArrayRaisesTheMemoryErrorAndStaysWhole) {
    // 307192 elements of 4 bytes are exactly the 1228768 bytes an array may have, and a copy of
    // that size is still allowed.
    int *array = xar_alloc<int>(307192, 1000), *copy = xar_cpy(&array);
    array[307191] = 5;
    EXPECT_EQ(memory_error_of([&] { xar_extend(&array, 1); }), " XAR_PRE_RELOC:  too big array\n");
    // The request is refused before anything changes, so the count and the last element are as
    // before.
    EXPECT_EQ(*xar_last(&array), 5);
    EXPECT_EQ(xar_count_func(&copy), 307192);
    xar_free(&array);
    xar_free(&copy);
}

TEST(GrowableArray, ArrayThatCannotMoveStaysWhole) {
    const memory_settings settings{only_blocks};
    const int zone = alloc_zone(1000);
    auto *in_zone = static_cast<int *>(zone_xar_alloc(zone, 0, sizeof(int), 100));
    memory_error_of([&] {
        for (int i = 0; i < 1000; i++)
            xar_append(&in_zone, 1, &i);
    });
    // An array whose move fails must stay usable: its header is still valid and the caller's
    // pointer still leads to the old place.
    EXPECT_EQ(debug_xar_invalid(&in_zone), 0);
    // Steps of 100 gave a capacity of 200. The append of element 201 needed a further move and
    // failed, so 200 elements remain.
    EXPECT_EQ(xar_count_func(&in_zone), 200);
    EXPECT_EQ(in_zone[199], 199);
    // The array lies in the zone and goes with it, so it is not freed on its own.
    free_zone(zone);
}

#ifndef __SANITIZE_ADDRESS__ // needs an allocator that can run out of memory
TEST(GrowableArray, BlockArraySurvivesRunningOutOfMemory) {
    const memory_settings settings{only_blocks};
    int *array = xar_alloc<int>(250000, 1);
    array[249999] = 5;
    rlimit usual;
    getrlimit(RLIMIT_DATA, &usual);
    // Only the soft limit goes to 0. The hard limit is kept, as an ordinary process could not
    // raise it again.
    const rlimit none = {0, usual.rlim_max};
    memory_error_of([&] {
        setrlimit(RLIMIT_DATA, &none);
        while (xar_count_func(&array) < 307000)
            xar_extend(&array, 10000);
    });
    // The limit is lifted out here because the error leaves the work above before its end; the
    // checks that follow need memory again.
    setrlimit(RLIMIT_DATA, &usual);
    EXPECT_EQ(debug_xar_invalid(&array), 0);
    EXPECT_EQ(array[249999], 5);
    // Fills the array up to the largest count of 307192, which shows that it can still grow after
    // the failure. The added elements are zero.
    xar_extend(&array, 307192 - xar_count_func(&array));
    EXPECT_EQ(*xar_last(&array), 0);
    xar_free(&array);
}
#endif

TEST(GrowableArray, DamageAndSenselessRequestsStopTheProgram) {
    // Static, so that the lambdas below can use it without a capture; a capture would keep them
    // from being plain function pointers.
    static int *array;
    array = make_array({1, 2, 3});
    // Negative indexes write into the header and index 4 behind the elements, and the next call
    // has to notice either. The other cases ask for too much: 4 of 3 elements to be removed, a
    // copy of element 3, which does not exist, or 307193 elements where 307192 is the limit.
    const struct {
        void (*work)();
        const char *message;
    } cases[] = {
        {[] { array[-1] = 0, xar_extend(&array, 1); }, "XAR_EXTEND:  invalid array"},
        {[] { array[-1] = 0, xar_append(&array, 1, nullptr); }, "XAR_EXTEND:  invalid array"},
        {[] { array[-1] = 0, xar_shrink(&array, 1); }, "XAR_SHRINK:  invalid array"},
        {[] { array[-1] = 0, xar_resize(&array, 1); }, "XAR_RESIZE:  invalid array"},
        {[] { array[-1] = 0, xar_count_func(&array); }, "XAR_COUNT:  invalid array"},
        {[] { array[-1] = 0, xar_last(&array); }, "XAR_LAST:  invalid array"},
        {[] { array[-1] = 0, xar_free(&array); }, "XAR_FREE:  invalid array"},
        {[] { array[-1] = 0, xar_insert(&array, 0, 1, nullptr); }, "XAR_PARAMS:  invalid array"},
        {[] { array[-3] = 8, xar_append(&array, 1, nullptr); }, "XAR_EXTEND:  invalid array"}, // the element size
        {[] { array[4] = 0, xar_append(&array, 1, nullptr); }, "XAR_EXTEND:  invalid array"},  // behind the elements
        {[] { array[4] = 0, xar_free(&array); }, "XAR_FREE:  invalid array"},
        {[] { xar_extend(&array, -1); }, "XAR_EXTEND:  invalid request"},
        {[] { xar_shrink(&array, 4); }, "XAR_SHRINK:  invalid request"},
        {[] { xar_replicate(&array, 3, 0); }, "XAR_REPLICATE:  invalid request"},
        {[] { xar_alloc<int>(-1, 1); }, "XAR_ALLOC:  invalid request"},
        {[] { xar_alloc<int>(307193, 1); }, "XAR_ALLOC:  too big array"},
        {[] { xar_remove(&array, 2, 2); }, "arr_delete"},
        {[] { xar_insert(&array, 1, 1, array + 1); }, "arr_insert"},
    };
    for (auto [work, message] : cases) {
        // Each case does its damage in a child process, so the array here stays whole for the next
        // case and for the free at the end.
        auto end = [work] {
            print_on_standard_error();
            work();
        };
        EXPECT_EXIT(end(), ExitedWithCode(2), message);
    }
    xar_free(&array);
}
