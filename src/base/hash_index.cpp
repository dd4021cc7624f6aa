#include "base/hash_index.h"

#include "base/growable_array.h"

#include <algorithm>
#include <bit>

void hash_index::start(int buckets) {
    slots_of_buckets = getmem_records<int *>(buckets);
}

void hash_index::release(int buckets) {
    for (int i = 0; i < buckets; i++)
        xar_free(&slots_of_buckets[i]);
    relmem(&slots_of_buckets);
    relmem(&slots);
}

void hash_index::make_room(int bucket) {
    if (!slots || 2 * (used + 1) > mask + 1) resize();
    int **list = &slots_of_buckets[bucket];
    xar_alloc_or_extend(list, 1, 8);
    xar_shrink(list, 1);
}

void hash_index::add(std::uint32_t hash, entry_place place) {
    hash |= of_entry;
    const std::uint32_t free = free_slot(hash);
    slots[free] = {hash, place};
    used++;
    entries++;
    const int number = static_cast<int>(free);
    xar_insert(&slots_of_buckets[place.bucket], place.index, 1, &number);
    renumber({place.bucket, place.index + 1});
}

void hash_index::remove(entry_place place) {
    int **list = &slots_of_buckets[place.bucket];
    slots[(*list)[place.index]].hash = removed;
    entries--;
    xar_remove(list, place.index, 1);
    renumber(place);
}

std::uint32_t hash_index::free_slot(std::uint32_t hash) const {
    std::uint32_t i = hash & mask;
    while (slots[i].hash != never_used)
        i = (i + 1) & mask;
    return i;
}

// Tells the slots of an entry, and of all behind it, where these are now.
void hash_index::renumber(entry_place first) {
    const auto list = xar_elements(slots_of_buckets[first.bucket]);
    for (std::size_t i = first.index; i < list.size(); i++)
        slots[list[i]].place.index = static_cast<int>(i);
}

// Leaves the removed ones behind.
void hash_index::resize() {
    const std::uint32_t old_count = slots ? mask + 1 : 0, new_count = std::bit_ceil(std::max(4 * (entries + 1), 16u));
    slot *old_slots = slots;
    slots = getmem_records<slot>(new_count);
    mask = new_count - 1;
    used = entries;
    for (std::uint32_t i = 0; i < old_count; i++) {
        const auto &[hash, place] = old_slots[i];
        if (hash < of_entry) continue;
        const std::uint32_t free = free_slot(hash);
        slots[free] = old_slots[i];
        slots_of_buckets[place.bucket][place.index] = static_cast<int>(free);
    }
    relmem(&old_slots);
}
