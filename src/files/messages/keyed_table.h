// The messages of the keyed catalogue. Keys and texts stay as the files have them, and a text becomes a wide string
// when it is asked for: of thousands of messages, a program shows a few.
#pragma once
#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

class keyed_table {
public:
    // Both texts must stay where they are. Of equal keys the first one counts; false when there was one.
    bool insert(const char *key, const char *text);

    const wchar_t *find(const char *key); // null when absent

    // Goes through the slots in their order: take(slot, where the key belongs, key, text).
    template <class Take> void each(Take take) const {
        for (std::size_t i = 0; i < slots.size(); i++)
            if (slots[i].key) take(i, first_slot(slots[i].hash), slots[i].key, slots[i].text);
    }
    std::size_t size() const { return slots.size(); }

private:
    struct slot {
        const char *key, *text; // null: empty
        std::uint32_t hash;
    };
    std::size_t first_slot(std::uint32_t hash) const { return hash * std::uint64_t{slots.size()} >> 32; }
    slot *find_slot(const char *key, std::uint32_t hash); // the key's, or the empty one where it belongs
    void grow();

    std::vector<slot> slots;
    std::size_t used = 0;
    std::unordered_map<const char *, std::wstring> wide_texts;
};
