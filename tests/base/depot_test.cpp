/*
 * Tests a depot that spreads entries over several queues, one queue for each producer and
 * consumer. Producing and consuming take a lock ID and a queue for the length of the call; the
 * test of locking takes them by hand to see what the calls do when queues or IDs run short.
 * Refusals are checked by their result and by the text they report.
 */
#include "base/depot.h"

#include "support/captured_output.h"

#include <gmock/gmock.h>

#include <memory>
#include <vector>

namespace {

// With the usual 4-byte int this is 24 bytes, the size also used in the table of invalid
// arguments.
struct message {
    int number;
    char rest[20];
};

struct termination {
    // The owner runs this on every way out of a test, also when an ASSERT returns early, and
    // passes over a null depot.
    void operator()(depot *d) const { EXPECT_EQ(depot_terminate(d), 0); }
};
using depot_owner = std::unique_ptr<depot, termination>;

int waiting(depot *d) {
    // Starts at -1 so that a call which leaves the count unset does not look like an empty depot.
    int n = -1;
    EXPECT_EQ(depot_new_requests(d, &n), 0);
    return n;
}

std::vector<int> consume_all(depot *d) {
    std::vector<int> numbers;
    // Any result other than depot_ok ends the loop, so a failure shows up as missing numbers.
    for (message taken; depot_consume(d, &taken) == depot_ok;)
        numbers.push_back(taken.number);
    return numbers;
}

} // namespace

TEST(Depot, TakesThirtyEntriesInThreeQueuesOfTen) {
    // Two producers and one consumer give three queues, with room for 3 * 10 entries.
    depot_owner d(depot_init(2, 1, 10, sizeof(message), 0));
    ASSERT_TRUE(d);
    for (int i = 0; i < 30; i++) {
        const message entry = {i, ""};
        ASSERT_EQ(depot_produce(d.get(), &entry), 0);
    }
    const message one_too_many = {};
    EXPECT_EQ(reported_by([&] { EXPECT_EQ(depot_produce(d.get(), &one_too_many), depot_queue_full); }),
              "depot_produce: Queue is full. \n");
    EXPECT_EQ(waiting(d.get()), 30);

    // Both sides go round the queues in the same order.
    std::vector<int> expected(30);
    for (int i = 0; i < 30; i++)
        expected[i] = i;
    EXPECT_EQ(consume_all(d.get()), expected);
}

TEST(Depot, EntriesGoRoundAndRoundInTheirQueues) {
    depot_owner d(depot_init(1, 1, 2, sizeof(message), 0));
    message taken;
    // Each round puts one entry into each of the two queues, so 50 rounds through 2 places make
    // every queue wrap round 25 times.
    for (int i = 0; i < 50; i++) {
        const message first = {2 * i, ""}, second = {2 * i + 1, ""};
        depot_produce(d.get(), &first);
        depot_produce(d.get(), &second);
        EXPECT_EQ(waiting(d.get()), 2);
        for (int expected : {2 * i, 2 * i + 1}) {
            ASSERT_EQ(depot_consume(d.get(), &taken), 0);
            EXPECT_EQ(taken.number, expected);
        }
    }
    EXPECT_EQ(reported_by([&] { EXPECT_EQ(depot_consume(d.get(), &taken), depot_queue_empty); }), "");
}

TEST(Depot, LockedQueueIsPassedOver) {
    depot_owner d(depot_init(1, 1, 5, sizeof(message), 0));
    int id, other_id;
    queue *held, *other;
    // Holding the queue and its ID leaves one other queue and one other ID, which the two produce
    // calls below borrow and give back.
    ASSERT_EQ(queue_get_next_queue(d.get(), queue_producer, &id, &held), 0);
    EXPECT_EQ(queue_lock_object(held, id), depot_already_locked);
    const message entry = {1, ""};
    EXPECT_EQ(depot_produce(d.get(), &entry), 0);
    EXPECT_EQ(depot_produce(d.get(), &entry), 0); // the same queue again

    // This takes the last of the two IDs, 0 and 1, so the next produce fails for want of an ID
    // before it looks at a queue.
    ASSERT_EQ(queue_get_next_queue(d.get(), queue_producer, &other_id, &other), 0);
    EXPECT_NE(other, held);
    EXPECT_EQ(queue_unlock_object(other, id), depot_not_locked_by_caller);
    EXPECT_EQ(queue_lock_object(other, 2), depot_invalid_lock_id);
    EXPECT_EQ(reported_by([&] { EXPECT_EQ(depot_produce(d.get(), &entry), depot_no_lock_ids); }),
              "queue_get_next_queue: No lock IDs available. Assigning lock ID\n"
              "depot_produce: No lock IDs available. get_next_queue failed\n");
    // IDs go back in the reverse order of their taking, which is why other is released before
    // held.
    EXPECT_EQ(queue_release_lock_id(d.get(), id), depot_invalid_lock_id); // not the last one
    EXPECT_EQ(queue_release(other, other_id), 0);
    EXPECT_EQ(queue_release(held, id), 0);
    EXPECT_EQ(queue_add_entry(held, &entry), depot_not_locked_by_caller);
}

TEST(Depot, SenselessArgumentsMakeNone) {
    // Each row spoils one argument: no producers, no consumers, no capacity, an entry of only 4
    // bytes, and a flag that is not 0.
    const int cases[][5] = {
        {0, 1, 10, 24, 0}, {1, 0, 10, 24, 0}, {1, 1, 0, 24, 0}, {1, 1, 10, 4, 0}, {1, 1, 10, 24, 1}};
    for (const auto &[producers, consumers, capacity, size, flags] : cases)
        EXPECT_EQ(reported_by([&] { EXPECT_FALSE(depot_init(producers, consumers, capacity, size, flags)); }),
                  "depot_init: invalid arguments\n");
    int n;
    EXPECT_EQ(reported_by([&] { EXPECT_EQ(depot_new_requests(nullptr, &n), depot_invalid); }),
              "depot_new_requests: Invalid depot. \n");
}
