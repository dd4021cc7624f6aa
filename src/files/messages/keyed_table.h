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

    struct message {
        const char *key, *text;
    };
    const std::vector<message> &all() const { return messages; } // as they came, also those that have no effect

private:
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
