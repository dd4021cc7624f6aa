// Finds the entries of a hash table by a hash of 32 bits, whatever buckets they are in. It follows when an entry is
// added to a bucket or removed from it, which moves those behind it.
#pragma once
#include <cstdint>

struct entry_place {
    int bucket, index; // index is -1 when there is no entry
};

// Plain zeroes until start, so that it can stand in a record that getmem made.
struct hash_index {
    struct slot {
        std::uint32_t hash; // one of the marks, or of an entry
        entry_place place;
    };
    static constexpr std::uint32_t never_used = 0, removed = 1, of_entry = 0x80000000;

    slot *slots; // a power of two of them, of which at most half were ever used
    std::uint32_t mask;
    std::uint32_t used, entries; // used counts the removed ones too
    int **slots_of_buckets;      // a growable array for each bucket: the slots of its entries, in their order

    void start(int buckets);
    void release(int buckets);

    // The first entry of its bucket with this hash for which is_wanted(place) is true.
    template <class IsWanted> entry_place find(std::uint32_t hash, IsWanted is_wanted) const {
        entry_place found = {-1, -1};
        if (!slots) return found;
        hash |= of_entry;
        for (std::uint32_t i = hash & mask; slots[i].hash != never_used; i = (i + 1) & mask) {
            const entry_place place = slots[i].place;
            if (slots[i].hash != hash || (found.index >= 0 && found.index < place.index)) continue;
            if (is_wanted(place)) found = place;
        }
        return found;
    }

    // Makes sure that the next add to this bucket needs no memory.
    void make_room(int bucket);
    void add(std::uint32_t hash, entry_place place);
    void remove(entry_place place);

private:
    std::uint32_t free_slot(std::uint32_t hash) const;
    void renumber(entry_place first);
    void resize();
};
