// The table for which message files are compiled, as dumphash shows it: their records name its slots. Look-ups go
// through keyed_table, whose hash keeps similar keys apart.
#pragma once
#include "files/messages/keyed_table.h"

// What the loaded files hold. It decides on the size of the table.
struct keyed_counts {
    std::size_t text_lines = 0;
    std::size_t compiled_strings = 0; // two for each message
    std::size_t compiled_slots = 0;   // that the tables of compiled files have
};

struct compiled_slot {
    const keyed_table::message *message = nullptr; // null for an empty one
    std::uint32_t hash = 0;
};
std::vector<compiled_slot> compiled_slots_of(const std::vector<keyed_table::message> &messages, keyed_counts counts);
