/*
 * Checks thread-local slots that copy values in and out according to a type code, a launch call
 * and the texts of the error codes. Calls return 0 on success and a code otherwise. Slots are
 * limited in number, so the tests give back the ones they take.
 */
#include "base/thread_layer.h"

#include <gtest/gtest.h>

#include <vector>

TEST(ThreadLayer, SlotsKeepTheirValuesByType) {
    // Needs more than 32 bits, so a slot that kept only an int would lose it.
    const std::intptr_t word = std::intptr_t{1} << 40;
    const double number = 2.5;
    const int count = 7;
    pt_tls word_slot, number_slot, count_slot;
    ASSERT_EQ(pt_init_tls(&word_slot, tls_word, &word), 0);
    ASSERT_EQ(pt_init_tls(&number_slot, tls_double, &number), 0);
    std::intptr_t read_word;
    double read_number;
    EXPECT_EQ(pt_get_tls(word_slot, &read_word), 0);
    EXPECT_EQ(pt_get_tls(number_slot, &read_number), 0);
    EXPECT_EQ(read_word, word);
    EXPECT_EQ(read_number, number);

    ASSERT_EQ(pt_init_tls(&count_slot, tls_int, &count), 0);
    // The second element is a guard: reading an int slot as a wider type would overwrite the 5.
    int read_counts[] = {0, 5};
    EXPECT_EQ(pt_get_tls(count_slot, &read_counts[0]), 0);
    EXPECT_EQ(read_counts[0], count);
    EXPECT_EQ(read_counts[1], 5) << "written past the int";
    pt_destroy_tls(&count_slot);

    EXPECT_EQ(pt_init_tls(&word_slot, 3, &word), 18);

    // Destroying sets the variable to -1, so the old number is kept here to show that the slot
    // itself is gone too.
    const pt_tls released = number_slot;
    EXPECT_EQ(pt_destroy_tls(&number_slot), 0);
    EXPECT_EQ(number_slot, -1);
    EXPECT_EQ(pt_get_tls(released, &read_number), 17);
    EXPECT_EQ(pt_set_tls(50, &number), 17);
    pt_destroy_tls(&word_slot);
}

TEST(ThreadLayer, SlotsRunOut) {
    std::vector<pt_tls> slots;
    pt_tls slot;
    int code;
    // Takes slots until the call fails; the last, failed call adds nothing to the vector.
    while ((code = pt_init_tls(&slot, tls_word, nullptr)) == 0)
        slots.push_back(slot);
    EXPECT_EQ(code, 4);
    EXPECT_LE(slots.size(), 50);
    for (pt_tls &each : slots)
        pt_destroy_tls(&each);
}

TEST(ThreadLayer, LaunchedThreadHasRunWhenTheCallReturns) {
    int id = 0, data = 0;
    auto work = [](void *memory) -> void * {
        *static_cast<int *>(memory) = 5;
        return nullptr;
    };
    EXPECT_EQ(pt_launch_thread(work, &data, &id), 0);
    // Nothing is joined or waited for between the launch and this check.
    EXPECT_EQ(data, 5);
    EXPECT_EQ(id, -1);
}

TEST(ThreadLayer, EveryCodeHasAText) {
    EXPECT_STREQ(pt_errno_to_string(16), "PT: Already owner.");
    EXPECT_STREQ(pt_errno_to_string(18), "PT: Invalid thread local storage type.");
    for (int code : {3, -1, 19})
        EXPECT_STREQ(pt_errno_to_string(code), "PT: Unknown error.");
}
