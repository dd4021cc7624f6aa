/*
 * Loads the hash table and the texts of a compiled message file straight from the stream into a
 * bank, and turns their bytes round in place. The header is checked first, then the length of the
 * file, and only then is memory taken. The byte order is found by trying: big-endian first, then
 * the other one, judged by whether the slots fit the bank. The bank's first and last must
 * therefore be set before load_compiled_file is called.
 */
#include "files/messages/compiled_message_file.h"

#include "base/memory_blocks.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>

namespace {

constexpr std::size_t header_size = 79, number_width = 10;
constexpr std::string_view mark = "#msgcmp ";

struct file_header {
    int first, last, hash_size, pool_size;
};

// A decimal number with leading blanks.
int read_field(std::string_view header, std::size_t place) {
    // Ten digits fit into 64 bits, so the number is only cut to the range of int at the end:
    // 9999999999 becomes 2147483647.
    std::string_view field = header.substr(place, number_width);
    field.remove_prefix(std::min(field.find_first_not_of(' '), field.size()));
    std::int64_t number = 0;
    for (const char digit : field.substr(0, field.find_first_not_of("0123456789")))
        number = 10 * number + (digit - '0');
    return static_cast<int>(std::min<std::int64_t>(number, INT32_MAX));
}

bool read_header(std::FILE *stream, file_header *header) {
    char bytes[header_size];
    std::rewind(stream);
    if (std::fread(bytes, 1, header_size, stream) != header_size) return false;
    const std::string_view text(bytes, header_size);
    // The fields are ten characters wide and follow each other from place 9 on. A file whose first
    // field isn't 0 is refused.
    if (!text.starts_with(mark) || text[8] != '~' || text[78] != '~' || read_field(text, 9) != 0) return false;
    *header = {read_field(text, 19), read_field(text, 29), read_field(text, 39), read_field(text, 49)};
    return true;
}

// Whether the file is as long as its header says: memory is only taken for what is there.
bool is_complete(std::FILE *stream, const file_header &header) {
    // On success the stream stands right behind the header, where load_compiled_file goes on
    // reading.
    if (std::fseek(stream, 0, SEEK_END) != 0) return false;
    const std::int64_t length = std::ftell(stream);
    // The sum is made in 64 bits, as the products of large header fields would overflow an int.
    // With slots of eight bytes, 10 slots and 100 characters want 79 + 80 + 400 = 559 bytes. A
    // longer file is accepted.
    const std::int64_t wanted = static_cast<std::int64_t>(header_size) +
                                header.hash_size * static_cast<std::int64_t>(sizeof(mstg_slot)) +
                                header.pool_size * static_cast<std::int64_t>(sizeof(std::int32_t));
    return header.hash_size > 0 && header.pool_size > 0 && wanted <= length &&
           std::fseek(stream, header_size, SEEK_SET) == 0;
}

template <class Word> void turn_round(Word *words, std::size_t count) {
    // The texts are read directly into wchar_t, so this only works where that has four bytes.
    static_assert(sizeof(Word) == sizeof(std::uint32_t));
    for (std::size_t i = 0; i < count; i++)
        words[i] = static_cast<Word>(__builtin_bswap32(static_cast<std::uint32_t>(words[i])));
}

void turn_round(mstg_bank *bank) {
    for (mstg_slot &slot : std::span(bank->slots, bank->hash_size))
        slot = {static_cast<int>(__builtin_bswap32(slot.tag)), static_cast<int>(__builtin_bswap32(slot.offset))};
    turn_round(bank->pool, bank->pool_size);
}

// A tag of -1 marks an empty slot, whose offset doesn't matter. It reads the same in both byte
// orders, so only filled slots can tell the orders apart.
bool is_sound(const mstg_bank &bank) {
    return std::ranges::all_of(std::span(bank.slots, bank.hash_size), [&](const mstg_slot &slot) {
        return slot.tag == -1 ||
               (slot.tag >= bank.first && slot.tag <= bank.last && slot.offset >= 0 && slot.offset < bank.pool_size);
    });
}

} // namespace

// Leaves first and last alone when it returns false.
bool read_compiled_file_range(std::FILE *stream, int *first, int *last) {
    file_header header;
    if (!read_header(stream, &header)) return false;
    *first = header.first;
    *last = header.last;
    return true;
}

bool load_compiled_file(std::FILE *stream, mstg_bank *bank) {
    file_header header;
    if (!read_header(stream, &header) || !is_complete(stream, header)) return false;
    bank->hash_size = header.hash_size;
    bank->pool_size = header.pool_size;
    // Both blocks belong to the bank from here on, and stay in it when a later step fails.
    bank->slots = getmem_records<mstg_slot>(bank->hash_size);
    bank->pool = getmem_records<wchar_t>(bank->pool_size + std::ptrdiff_t{1}); // the last text always ends
    const bool is_read =
        std::fread(bank->slots, sizeof(mstg_slot), bank->hash_size, stream) ==
            static_cast<std::size_t>(bank->hash_size) &&
        std::fread(bank->pool, sizeof(wchar_t), bank->pool_size, stream) == static_cast<std::size_t>(bank->pool_size);
    if (!is_read) return false;
    // Brings big-endian words into the order of this machine. Without it, a tag of 1 would read as
    // 16777216 here.
    if constexpr (std::endian::native == std::endian::little) turn_round(bank);
    if (is_sound(*bank)) return true;
    // Turning twice restores the words as they were read, so on a little-endian machine this tries
    // the file as a little-endian one.
    turn_round(bank);
    return is_sound(*bank);
}
