// A set of bounded queues that producers and consumers share within one thread, such as a main loop and the callbacks
// that it runs. Each side goes round the queues and takes the first that is free and has room, or an entry. Entries
// have a fixed size and are copied in and out.
#pragma once

struct depot;

enum depot_status {
    depot_ok,
    depot_invalid,
    depot_all_empty,
    depot_queue_locked,
    depot_queue_full,
    depot_queue_empty,
    depot_no_lock_ids,
    depot_invalid_lock_id,
    depot_not_locked_by_caller,
    depot_already_locked,
};

// As many queues as there are producers and consumers, of capacity entries each. Null for arguments that make no sense;
// entries must be larger than 4 bytes, and flags 0.
depot *depot_init(int producers, int consumers, int capacity, int entry_size, int flags);
int depot_terminate(depot *d);

// These return a status.
int depot_produce(depot *d, const void *entry);
int depot_consume(depot *d, void *out);   // depot_queue_empty when no queue holds an entry
int depot_new_requests(depot *d, int *n); // the number of entries that wait

void depot_error(const char *name, int status, const char *message = nullptr);

// What the calls above are made of.
struct queue;
enum queue_role { queue_consumer = 1, queue_producer = 2 };
int queue_assign_lock_id(depot *d, int *id);
int queue_release_lock_id(depot *d, int id); // only the one that was assigned last
int queue_lock_object(queue *q, int id);
int queue_unlock_object(queue *q, int id);
int queue_release(queue *q, int id);
int queue_get_next_queue(depot *d, int role, int *id, queue **found);
int queue_add_entry(queue *q, const void *entry);
int queue_retrieve_entry(queue *q, void *out);
