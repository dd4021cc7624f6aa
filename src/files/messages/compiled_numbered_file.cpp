/*
 * Loads the hash table and the texts of a compiled message file into a bank by way of a copy of
 * the whole file in memory. The header and the length are checked before memory is taken for the
 * bank. Then the slots are decoded, big-endian first, and the texts follow only in an order in
 * which the slots fit. The slots are measured against the bank's first and last, which the caller
 * must set before load_compiled_file.
 */
#include "files/messages/compiled_numbered_file.h"

#include "base/memory_blocks.h"
#include "files/messages/catalogue_files.h"

#include <span>

namespace {

constexpr std::size_t header_size = 79, word_size = 4, slot_size = 2 * word_size;

struct file_header {
    int first, last, hash_size, pool_size;
};

bool read_header(std::string_view file, file_header *header) {
    constexpr std::size_t width = 10;
    // The size is tested first, as the closing mark is looked up at place 78.
    if (file.size() < header_size || !file.starts_with("#msgcmp ~") || file[78] != '~') return false;
    if (decimal_at(file, 9, width) != 0) return false;
    *header = {decimal_at(file, 19, width), decimal_at(file, 29, width), decimal_at(file, 39, width),
               decimal_at(file, 49, width)};
    return true;
}

// Needs a header that read_header accepted: a file shorter than that would make the subtraction
// wrap. With 10 slots and 100 characters, 480 bytes must follow the header.
bool is_complete(std::string_view file, const file_header &header) {
    return header.hash_size > 0 && header.pool_size > 0 &&
           header.hash_size * slot_size + header.pool_size * word_size <= file.size() - header_size;
}

bool read_slots(std::string_view file, std::endian order, mstg_bank *bank) {
    std::size_t place = header_size;
    for (mstg_slot &slot : std::span(bank->slots, bank->hash_size)) {
        slot.tag = static_cast<int>(word_at(file, place, order));
        slot.offset = static_cast<int>(word_at(file, place + word_size, order));
        const bool is_sound =
            slot.tag >= bank->first && slot.tag <= bank->last && slot.offset >= 0 && slot.offset < bank->pool_size;
        // An empty slot has the tag -1, and its offset is not looked at.
        if (slot.tag != -1 && !is_sound) return false;
        place += slot_size;
    }
    return true;
}

void read_pool(std::string_view file, std::endian order, mstg_bank *bank) {
    // The texts begin right behind the last slot: with 10 slots, at 79 + 80 = 159.
    std::size_t place = header_size + bank->hash_size * slot_size;
    for (wchar_t &character : std::span(bank->pool, bank->pool_size)) {
        character = static_cast<wchar_t>(word_at(file, place, order));
        place += word_size;
    }
}

} // namespace

bool read_compiled_file_range(std::FILE *stream, int *first, int *last) {
    char bytes[header_size];
    std::rewind(stream);
    file_header header;
    // A file shorter than the header gives a shorter view, which read_header refuses.
    if (!read_header({bytes, std::fread(bytes, 1, header_size, stream)}, &header)) return false;
    *first = header.first;
    *last = header.last;
    return true;
}

bool load_compiled_file(std::FILE *stream, mstg_bank *bank) {
    const std::string file = read_whole_file(stream);
    file_header header;
    if (!read_header(file, &header) || !is_complete(file, header)) return false;
    bank->hash_size = header.hash_size;
    bank->pool_size = header.pool_size;
    bank->slots = getmem_records<mstg_slot>(bank->hash_size);
    bank->pool = getmem_records<wchar_t>(bank->pool_size + std::ptrdiff_t{1}); // so that the last text ends
    // A second try overwrites the slots from the first one on, so nothing is left of the failed
    // order.
    return read_in_either_order([&](std::endian order) {
        if (!read_slots(file, order, bank)) return false;
        read_pool(file, order, bank);
        return true;
    });
}
