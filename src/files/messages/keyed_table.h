// The messages of the keyed catalogue. Keys and texts stay as the files have them, and a text becomes a wide string
// when it is asked for: of thousands of messages, a program shows a few.
#pragma once
#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

class keyed_table {
public:
    void expect(std::size_t count); // that many more messages: saves growing step by step

    // Both texts must stay where they are. Of equal keys the first one counts; false when there was one.
    bool insert(const char *key, const char *text);

    const wchar_t *find(const char *key); // null when absent

    // Goes through the slots in their order: take(slot, where the key belongs, key, text).
    template <class Take> void each(Take take) const {
        for (std::size_t i = 0; i < slots.size(); i++)
            if (const int n = slots[i].message)
                take(i, first_slot(slots[i].hash), messages[n - 1].key, messages[n - 1].text);
    }
    std::size_t slot_count() const { return slots.size(); }

private:
    struct message {
        const char *key, *text;
    };
    struct slot {
        std::uint32_t hash;
        int message; // counted from 1; 0: empty
    };
    std::size_t first_slot(std::uint32_t hash) const { return hash * std::uint64_t{slots.size()} >> 32; }
    slot *find_slot(const char *key, std::uint32_t hash); // the key's, or the empty one where it belongs
    void resize(std::size_t size);

    std::vector<message> messages;
    std::vector<slot> slots; // at most half of them are used
    std::unordered_map<const char *, std::wstring> wide_texts;
};
