/*
 * Answers a thread interface for a program with one thread. The mutex and section calls only
 * report success; what keeps state is the thread-local storage. pt_init_tls claims a slot of a
 * shared table and hands out its index, the set and get calls copy as many bytes as the slot's
 * type has, and pt_destroy_tls frees the slot again. These last three need is_prepared, which
 * pt_initialize_threading or the first valid pt_init_tls sets.
 */
#include "base/thread_layer.h"

#include <cstring>

namespace {

// The values are indexes into error_texts, so the two have to change together.
enum thread_error {
    no_error = 0,
    not_prepared = 3,
    too_many = 4,
    invalid_key = 17,
    invalid_type = 18,
};

constexpr const char *error_texts[] = {
    "PT: No error.",
    "PT: The system call failed.",
    "PT: The toolkit has already been initialized.",
    nullptr,
    "PT: Too many of this resource have already been created.",
    "PT: Only the main thread can do this operation.",
    "PT: Invalid thread id.",
    "PT: Invalid mutex id.",
    "PT: Not owner.",
    "PT: Still locked.",
    "PT: Invalid semaphore id.",
    "PT: Invalid reader/writer lock id.",
    "PT: Not locked for read.",
    "PT: Not locked for write.",
    "PT: A threaded section has already been started.",
    "PT: A threaded section has not yet been started.",
    "PT: Already owner.",
    "PT: Invalid thread local storage key.",
    "PT: Invalid thread local storage type.",
};

// By pt_tls_type.
constexpr std::size_t value_sizes[] = {sizeof(int), sizeof(std::intptr_t), sizeof(double)};

struct storage_slot {
    std::size_t size; // of the value; 0 while the slot is free
    // Has to hold the largest of value_sizes, since the copies go by size alone.
    char value[8];
};

constexpr int slot_count = 50;
storage_slot slots[slot_count];
bool is_prepared;

// Null for a free slot and for an index outside the table, such as the -1 that pt_destroy_tls
// leaves.
storage_slot *used_slot(pt_tls handle) {
    return handle >= 0 && handle < slot_count && slots[handle].size ? &slots[handle] : nullptr;
}

} // namespace

const char *pt_errno_to_string(int code) {
    // Codes outside the table and those with a null entry both give the unknown text.
    constexpr int text_count = sizeof error_texts / sizeof *error_texts;
    const char *text = code >= 0 && code < text_count ? error_texts[code] : nullptr;
    return text ? text : "PT: Unknown error.";
}

int pt_initialize_threading() {
    is_prepared = true;
    return no_error;
}

// Leaves the caller's mutex variable as it was.
int pt_init_mutex(int *) {
    return no_error;
}
int pt_lock_mutex(int) {
    return no_error;
}
int pt_unlock_mutex(int) {
    return no_error;
}
int pt_destroy_mutex(int *) {
    return no_error;
}

int pt_set_num_cpus(int) {
    return no_error;
}
int pt_get_num_cpus(int *n) {
    *n = 1;
    return no_error;
}
int pt_start_threaded_section() {
    return no_error;
}
int pt_end_threaded_section() {
    return no_error;
}

// The function has finished when this returns, and its result is dropped. It must not wait for
// anything that the caller does after the launch.
int pt_launch_thread(void *(*function)(void *data), void *data, int *id) {
    function(data);
    if (id) *id = -1;
    return no_error;
}

int pt_init_tls(pt_tls *handle, int type, const void *initial) {
    // type is the index into value_sizes, so it is checked before use.
    if (type < tls_int || type > tls_double) return invalid_type;
    is_prepared = true;
    for (int i = 0; i < slot_count; i++) {
        if (slots[i].size) continue;
        // Clears the value, so a slot without an initial one starts at zero.
        slots[i] = {value_sizes[type], {}};
        if (initial) std::memcpy(slots[i].value, initial, slots[i].size);
        *handle = i;
        return no_error;
    }
    return too_many;
}

int pt_set_tls(pt_tls handle, const void *value) {
    if (!is_prepared) return not_prepared;
    storage_slot *slot = used_slot(handle);
    if (!slot) return invalid_key;
    std::memcpy(slot->value, value, slot->size);
    return no_error;
}

int pt_get_tls(pt_tls handle, void *value) {
    if (!is_prepared) return not_prepared;
    const storage_slot *slot = used_slot(handle);
    if (!slot) return invalid_key;
    std::memcpy(value, slot->value, slot->size);
    return no_error;
}

// The next pt_init_tls may hand out the same index, so copies of the old handle must not be used
// any more.
int pt_destroy_tls(pt_tls *handle) {
    if (!is_prepared) return not_prepared;
    storage_slot *slot = used_slot(*handle);
    if (!slot) return invalid_key;
    *slot = {};
    *handle = -1;
    return no_error;
}

// Only hands the code back; the program goes on.
int _pt_err_crash(int code) {
    return code;
}
