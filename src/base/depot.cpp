/*
 * Holds fixed-size entries in ring buffers and moves them in and out by copying. depot_produce and
 * depot_consume both run through serve: it gets a lock id and a free queue from
 * queue_get_next_queue, lets queue_add_entry or queue_retrieve_entry copy, and gives both back
 * with queue_release. A full or empty queue sends it on to the next. The locks don't wait; they
 * are marks in the queue that make a second taker pass on.
 */
#include "base/depot.h"

#include <cstdio>
#include <cstring>
#include <limits>
#include <memory>
#include <new>
#include <vector>

struct queue {
    depot *owner;
    int capacity, entry_size;
    std::vector<char> storage;
    int holder = -1; // the lock id that has the queue
    int count = 0;
    int head = -1; // the oldest entry, -1 when empty
    int tail = 0;  // where the next entry goes, -1 when full
    int put = 0, taken = 0;

    // The cast comes before the product: 50000 * 50000 would overflow an int.
    char *entry(int index) { return storage.data() + std::size_t(index) * entry_size; }
    int after(int index) const { return index + 1 == capacity ? 0 : index + 1; }
};

struct depot {
    unsigned magic;
    // Must not grow after depot_init: queue_get_next_queue hands out pointers into it.
    std::vector<queue> queues;
    int next_for_producer = 0, next_for_consumer = 0;
    // Ids work as a stack: those in use run from 0 to this number less one.
    int lock_ids_in_use = 0;

    int queue_count() const { return static_cast<int>(queues.size()); }
};

namespace {

constexpr unsigned depot_magic = 0xF0F0F0F0;

// Indexed by depot_status, so the order must follow the enum.
constexpr const char *status_texts[] = {
    "No error.",
    "Invalid depot.",
    "All queues in depot are empty.",
    "Queue is locked.",
    "Queue is full.",
    "Queue is empty.",
    "No lock IDs available.",
    "Invalid lock ID.",
    "Object not locked by caller.",
    "Caller already has lock.",
};

bool is_valid(const depot *d) {
    return d && d->magic == depot_magic;
}

bool is_valid_id(const queue *q, int id) {
    return id >= 0 && id < q->owner->lock_ids_in_use;
}

// Runs 1, 2, ... and begins again with 1 after the largest number.
void count_up(int *counter) {
    if (*counter == std::numeric_limits<int>::max()) *counter = 0;
    ++*counter;
}

int waiting_entries(const queue &q) {
    // put starts again at 1 before taken does, which makes the difference negative. With put at 2
    // and taken at 2147483645 it is -2147483643, and adding 2147483647 gives the 4 entries that
    // wait.
    const int difference = q.put - q.taken;
    return difference < 0 ? difference + std::numeric_limits<int>::max() : difference;
}

int report(const char *name, int status, const char *message) {
    depot_error(name, status, message);
    return status;
}

struct depot_side {
    const char *name;
    queue_role role;
    int unserved; // the status of a queue that can't serve this side at present
    const char *no_queue_text, *no_transfer_text;
};
constexpr depot_side producers = {"depot_produce", queue_producer, depot_queue_full, "get_next_queue failed",
                                  "queue_add_entry failed"};
constexpr depot_side consumers = {"depot_consume", queue_consumer, depot_queue_empty, "queue_get_next_queue failed",
                                  "queue_retrieve_entry failed"};

// Goes round the queues until one serves.
template <class Transfer> int serve(depot *d, const depot_side &side, Transfer transfer) {
    if (!is_valid(d)) return report(side.name, depot_invalid, side.no_queue_text);
    for (int tries = 0; tries < d->queue_count(); tries++) {
        int id;
        queue *q;
        if (int status = queue_get_next_queue(d, side.role, &id, &q))
            return report(side.name, status, side.no_queue_text);
        const int status = transfer(q);
        // Released before the status is judged, so that a full or empty queue doesn't stay locked
        // while the next is tried.
        if (int failure = queue_release(q, id)) return report(side.name, failure, "queue_release failed");
        if (status == depot_ok) return status;
        if (status != side.unserved) return report(side.name, status, side.no_transfer_text);
    }
    // No message here: depot_produce adds one for a full depot, while depot_consume returns an
    // empty one silently.
    return side.unserved;
}

} // namespace

depot *depot_init(int producers, int consumers, int capacity, int entry_size, int flags) {
    if (producers < 1 || consumers < 1 || capacity < 1 || entry_size <= 4 || static_cast<short>(flags) != 0) {
        std::fputs("depot_init: invalid arguments\n", stderr);
        return nullptr;
    }
    try {
        // The depot is built in its final place on the heap, because its queues keep its address
        // as owner. If memory runs out midway, the unique_ptr frees what was made.
        auto made = std::make_unique<depot>(depot{depot_magic, {}});
        const std::size_t queue_count = std::size_t(producers) + consumers, bytes = std::size_t(capacity) * entry_size;
        for (std::size_t i = 0; i < queue_count; i++)
            made->queues.push_back({made.get(), capacity, entry_size, std::vector<char>(bytes)});
        return made.release();
    } catch (const std::bad_alloc &) {
        std::fputs("depot_init: memory allocation failed\n", stderr);
        return nullptr;
    }
}

// Frees the queues too; entries that still wait are lost.
int depot_terminate(depot *d) {
    if (!is_valid(d)) return report("depot_terminate", depot_invalid, nullptr);
    d->magic = 0;
    delete d;
    return depot_ok;
}

int depot_produce(depot *d, const void *entry) {
    const int status = serve(d, producers, [entry](queue *q) { return queue_add_entry(q, entry); });
    return status == depot_queue_full ? report(producers.name, status, nullptr) : status;
}

int depot_consume(depot *d, void *out) {
    return serve(d, consumers, [out](queue *q) { return queue_retrieve_entry(q, out); });
}

int depot_new_requests(depot *d, int *n) {
    if (!is_valid(d)) return report("depot_new_requests", depot_invalid, nullptr);
    *n = 0;
    for (const queue &q : d->queues)
        *n += waiting_entries(q);
    return depot_ok;
}

void depot_error(const char *name, int status, const char *message) {
    if (!message) message = "";
    if (status >= depot_ok && status <= depot_already_locked)
        std::fprintf(stderr, "%s: %s %s\n", name, status_texts[status], message);
    else
        std::fprintf(stderr, "%s: Unrecognized status %d. %s\n", name, status, message);
}

int queue_assign_lock_id(depot *d, int *id) {
    if (!is_valid(d)) return depot_invalid;
    if (d->lock_ids_in_use == d->queue_count()) return depot_no_lock_ids;
    *id = d->lock_ids_in_use++;
    return depot_ok;
}

int queue_release_lock_id(depot *d, int id) {
    if (!is_valid(d)) return depot_invalid;
    // With no id in use the last one works out as -1, hence the separate test for negative ids.
    // With 0 and 1 in use, 0 can't go before 1.
    if (id < 0 || id != d->lock_ids_in_use - 1) return depot_invalid_lock_id;
    d->lock_ids_in_use--;
    return depot_ok;
}

int queue_lock_object(queue *q, int id) {
    if (!is_valid_id(q, id)) return depot_invalid_lock_id;
    if (q->holder == id) return depot_already_locked;
    if (q->holder != -1) return depot_queue_locked;
    q->holder = id;
    return depot_ok;
}

int queue_unlock_object(queue *q, int id) {
    if (!is_valid_id(q, id)) return depot_invalid_lock_id;
    if (q->holder != id) return depot_not_locked_by_caller;
    q->holder = -1;
    return depot_ok;
}

int queue_release(queue *q, int id) {
    // Unlocking comes first because it needs an id that is still assigned. When it fails, the id
    // stays in use.
    if (int status = queue_unlock_object(q, id)) return status;
    return queue_release_lock_id(q->owner, id);
}

int queue_get_next_queue(depot *d, int role, int *id, queue **found) {
    if (int status = queue_assign_lock_id(d, id)) return report("queue_get_next_queue", status, "Assigning lock ID");
    int *cursor = role == queue_producer ? &d->next_for_producer : &d->next_for_consumer;
    int index = *cursor, status = depot_queue_locked;
    // Stops at the first queue that isn't locked. With three queues, the cursor at 2 and queue 2
    // locked, queue 0 is taken and the cursor becomes 1. If all are locked, the cursor stays.
    for (int tries = 0; tries < d->queue_count() && status == depot_queue_locked; tries++) {
        queue *candidate = &d->queues[index];
        index = (index + 1) % d->queue_count();
        status = queue_lock_object(candidate, *id);
        if (status == depot_ok) {
            *cursor = index;
            *found = candidate;
            return status;
        }
    }
    depot_error("queue_get_next_queue", status);
    // The id would otherwise stay in use and block the release of those assigned before it.
    queue_release_lock_id(d, *id);
    return status;
}

int queue_add_entry(queue *q, const void *entry) {
    // Checks that the queue is held, not by whom: no id is passed.
    if (q->holder == -1) return depot_not_locked_by_caller;
    if (q->count == q->capacity) return depot_queue_full;
    std::memcpy(q->entry(q->tail), entry, q->entry_size);
    if (q->count == 0) q->head = q->tail;
    q->count++;
    q->tail = q->count == q->capacity ? -1 : q->after(q->tail);
    count_up(&q->put);
    return depot_ok;
}

int queue_retrieve_entry(queue *q, void *out) {
    if (q->holder == -1) return depot_not_locked_by_caller;
    if (q->count == 0) return depot_queue_empty;
    std::memcpy(out, q->entry(q->head), q->entry_size);
    // A full queue has no tail; the slot being emptied becomes the next free one. This must come
    // before count and head change. With capacity 3, filled from slot 0, tail goes from -1 to 0
    // and head from 0 to 1.
    if (q->count == q->capacity) q->tail = q->head;
    q->count--;
    q->head = q->count == 0 ? -1 : q->after(q->head);
    count_up(&q->taken);
    return depot_ok;
}
