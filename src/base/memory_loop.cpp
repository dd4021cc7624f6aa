#include "base/memory_loop.h"

#include "base/memory_blocks.h"
#include "base/plain_output.h"

namespace {

enum loop_pass { loop_off, recording, checking, reporting };

constinit int pass = loop_off, tracked_size = -1;
constinit debug_memory_function report_function = nullptr;

template <class Work> void for_each_record(Work work) {
    memory_loop_record *record, *pool_records;
    int pools;
    dbggetmem_access(&record);
    work(*record);
    dbgclump_access(&pool_records, &pools);
    for (int id = 0; id < pools; id++)
        work(pool_records[id]);
}

bool is_tracked(const memory_loop_record *record, const void *p) {
    return tracked_size == -1 || record->size(record, p) == tracked_size;
}

bool passes_differ() {
    bool differ = false;
    for_each_record([&](const memory_loop_record &record) { differ |= record.count != record.previous_count; });
    return differ;
}

// False when the recording pass made fewer allocations than this one.
bool report_allocation(memory_loop_record *record, void *p) {
    if (record->count >= record->allocations.count) return false;
    if (record->allocations.items[record->count]) debug_memory_not_released(record, p);
    return true;
}

} // namespace

void debug_memory_loop() {
    if (get_memdebug() < 3) {
        plain_printf("Memory debug level too low to use debug_memory_loop().\n"
                     "Increase memory debug level to 3, recompile, and try again.\n");
        return;
    }
    if (pass == checking && passes_differ()) {
        plain_printf("Two previous loops had different numbers of memory allocations.\n"
                     "Cancelling memory loop handling.  Try again.\n");
        debug_cancel_memory_loop();
        return;
    }
    for_each_record([](memory_loop_record &record) {
        record.previous_count = record.count;
        record.count = 0;
        record.active = 1;
        if (pass == reporting) record.allocations.release();
    });
    pass = pass == reporting ? recording : pass + 1;
}

void debug_cancel_memory_loop() {
    for_each_record([](memory_loop_record &record) {
        record.allocations.release();
        record.active = 0;
    });
    pass = loop_off;
}

int get_in_debug_memory_loop() {
    return pass != loop_off;
}

int set_debug_memory_loop_size(int n) {
    return tracked_size = n;
}

debug_memory_function set_debug_memory_func(debug_memory_function function) {
    return report_function = function;
}

void debug_memory_not_released(memory_loop_record *record, void *p, std::intptr_t a, std::intptr_t b) {
    plain_printf("debug_memory_not_released: %lu bytes at %lx won't get released.\n",
                 static_cast<unsigned long>(record->size(record, p)), reinterpret_cast<unsigned long>(p));
    if (report_function) report_function(record, p, a, b);
}

void debug_memory_loop_alloc(memory_loop_record *record, void *p) {
    if (pass == loop_off || !is_tracked(record, p)) return;
    if (pass == reporting && !report_allocation(record, p)) {
        plain_printf("debug_memory_loop_alloc: too many allocations. Cancelling memory loop.\n");
        debug_cancel_memory_loop();
        return;
    }
    record->set_mark(record, p);
    if (pass == recording && !record->allocations.add(p)) {
        plain_printf("debug_memory_loop_alloc: out of memory. Cancelling memory loop.\n");
        debug_cancel_memory_loop();
        return;
    }
    record->count++;
}

void debug_mark_released_memory(memory_loop_record *record, void *p) {
    if ((pass != recording && pass != checking) || !record->allocations.items || !is_tracked(record, p)) return;
    const int mark = record->get_mark(p);
    if (mark >= 0 && mark < record->allocations.count && record->allocations.items[mark] == p)
        record->allocations.items[mark] = nullptr;
}

void debug_mark_released_memory_all(memory_loop_record *record) {
    if ((pass != recording && pass != checking) || !record->active) return;
    for (std::int64_t i = 0; i < record->allocations.count; i++)
        record->allocations.items[i] = nullptr;
}
