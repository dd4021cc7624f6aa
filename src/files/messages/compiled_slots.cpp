/*
 * Lays messages out in an open hash table, whose size follows from what was loaded. Each message
 * goes to the slot of its hash or the next free one behind it. When that is too far away, the
 * table grows and the messages already placed are placed anew. The slots point into the given
 * vector, which must stay as it is while they are used.
 */
#include "files/messages/compiled_slots.h"

#include "base/narrow_strings.h"

#include <algorithm>

static bool is_digit(char ch) {
    return ch >= '0' && ch <= '9';
}

// Each letter and digit counts by its place. Placeholders leave no trace.
static std::uint32_t hash_of(const char *key) {
    // The first character that counts weighs 18, the next 25: "ab" gives 97 * 18 + 98 * 25 = 4196,
    // and so do "A-b" and "a%1sb".
    std::uint32_t hash = 0, weight = 11;
    while (*key) {
        if (*key == '%' && key[1]) {
            // "%1s" is skipped as three characters and "%s" as two. In a key that ends in "%1"
            // only two are skipped, so that the terminator is still seen.
            key += is_digit(key[1]) && key[2] ? 3 : 2;
            continue;
        }
        const int ch = lowercase(static_cast<unsigned char>(*key++));
        if ((ch >= 'a' && ch <= 'z') || (ch >= '0' && ch <= '9') || ch >= 0x80)
            hash += static_cast<std::uint32_t>(ch) * (weight += 7);
    }
    return hash;
}

// Takes the first free slot from the hash's on. False when that is farther away than the limit.
static bool place(std::vector<compiled_slot> &slots, const compiled_slot &message, std::size_t limit) {
    std::size_t slot = message.hash % slots.size();
    // With a limit of 8, eight slots are looked at. With the table's size as limit, this fails
    // only when the table is full.
    for (std::size_t probes = 0; slots[slot].message; slot = (slot + 1) % slots.size())
        if (++probes >= limit) return false;
    slots[slot] = message;
    return true;
}

std::vector<compiled_slot> compiled_slots_of(const std::vector<keyed_table::message> &messages, keyed_counts counts) {
    constexpr double growth = 1.618033;
    // 300 lines of text without compiled files give 400 slots.
    const std::size_t usual = (counts.text_lines + counts.compiled_strings) * 4 / 3;
    const std::size_t enough = std::max(2 * (counts.text_lines / 4 + counts.compiled_strings), messages.size());
    std::size_t limit = 8;
    std::vector<compiled_slot> slots(std::max<std::size_t>(counts.compiled_slots ? counts.compiled_slots : usual, 1));
    for (std::size_t i = 0; i < messages.size(); i++) {
        // From this size on there is a slot for each message, so the search may go all the way
        // round and finds one.
        const bool may_grow = slots.size() < enough;
        if (place(slots, {&messages[i], hash_of(messages[i].key)}, may_grow ? limit : slots.size())) continue;
        const auto larger = static_cast<std::size_t>(static_cast<double>(slots.size()) * growth);
        // A table of 100 slots grows to 161. One of a single slot would stay at 1 by the factor
        // alone, hence the second bound.
        std::vector<compiled_slot> old(std::max(larger, slots.size() + 1));
        old.swap(slots);
        for (const compiled_slot &moved : old)
            if (moved.message) place(slots, moved, slots.size());
        limit++;
        i--; // once more, in the larger table
    }
    return slots;
}
