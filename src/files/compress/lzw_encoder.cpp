// Each code stands for a string of the input. The encoder follows the input as long as a string with a code goes on;
// then it writes the code and gives the string with the byte that ended it the next free one. Codes grow from 9 to 16
// bits with their number. When all are taken and they no longer fit the text, a clear code starts over.
#include "files/compress/lzw_encoder.h"

#include "files/compress/lzw_format.h"

#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <memory>
#include <utility>

static_assert(std::endian::native == std::endian::little, "codes are stored as whole words");

namespace {

// Looking up strings takes nearly all of the time, and one look-up has to wait for the one before. So the table is
// small enough for the processor's cache, and an entry is one word: the code, and above it the mark that tells its
// string from others which meet in the same place.
class string_table {
public:
    // The place of the string that goes on from prefix with a byte: its entry or, when it has no code yet, a free one.
    // Null when there are too many others in its way; the string then does without a code.
    struct place {
        std::uint32_t *entry;
        std::uint32_t mark;
        bool is_taken() const { return entry && *entry; }
        unsigned code() const { return *entry & 0xFFFF; }
        void store(unsigned code) const {
            if (entry) *entry = mark << 16 | code;
        }
    };
    place find(unsigned prefix, unsigned char byte) {
        std::uint32_t mark = first_try | byte;
        if (prefix < lzw_clear_code) return {&pairs[prefix << 8 | byte], mark};
        // The prefix can be told from place and mark, since each byte sends every prefix to another place.
        const std::uint32_t start = scattered[byte], step = start >> 2 | 1;
        for (std::uint32_t slot = start ^ prefix; mark <= last_mark; mark += first_try) {
            std::uint32_t &entry = longer[slot];
            if (entry == 0 || entry >> 16 == mark) return {&entry, mark};
            slot = (slot + step) % slots;
        }
        return {nullptr, 0};
    }

    void clear() {
        std::memset(pairs, 0, sizeof pairs);
        std::memset(longer, 0, sizeof longer);
    }

private:
    static constexpr std::uint32_t slots = 1 << 17, first_try = 0x100, last_mark = 0xFFFF;

    static constexpr std::array<std::uint32_t, 256> scattered = [] {
        std::array<std::uint32_t, 256> numbers{};
        std::uint32_t number = 12345;
        for (std::uint32_t &place : numbers) {
            number = number * 1664525 + 1013904223;
            place = number >> 11 & (slots - 1);
        }
        return numbers;
    }();

    std::uint32_t pairs[256 * 256]; // strings of two bytes
    std::uint32_t longer[slots];
};

constexpr int stream_flags = lzw_block_mode | lzw_last_width;

// Packs the codes and hands them on in large pieces.
class code_writer {
public:
    void put(unsigned code) {
        pending |= static_cast<std::uint64_t>(code) << pending_bits;
        pending_bits += code_width;
        codes_in_group = (codes_in_group + 1) % 8;
        store_whole_bytes();
    }

    // Fills up the group under way; what follows has another width.
    void start_width(int width) {
        for (; codes_in_group > 0; codes_in_group = (codes_in_group + 1) % 8) {
            pending_bits += code_width;
            store_whole_bytes();
        }
        code_width = width;
    }

    void flush(std::FILE *stream) {
        if (std::fwrite(bytes, 1, length, stream) != length) has_failed = true;
        flushed += length;
        length = 0;
    }
    void finish(std::FILE *stream) {
        if (pending_bits > 0) bytes[length++] = static_cast<char>(pending);
        flush(stream);
    }

    bool is_nearly_full() const { return length > sizeof bytes - 64; }
    bool is_sound() const { return !has_failed; }
    std::int64_t bytes_in_whole_groups() const { return flushed + length - codes_in_group * code_width / 8; }

private:
    void store_whole_bytes() {
        std::memcpy(bytes + length, &pending, sizeof pending);
        length += pending_bits / 8;
        pending >>= pending_bits & ~7;
        pending_bits %= 8;
    }

    std::uint64_t pending = 0;
    unsigned pending_bits = 0;
    int code_width = lzw_first_width, codes_in_group = 0;
    bool has_failed = false;
    std::size_t length = 3;
    std::int64_t flushed = 0;
    char bytes[0x10000] = {lzw_magic[0], lzw_magic[1], static_cast<char>(stream_flags)};
};

} // namespace

struct compress_state {
    void take(const unsigned char *data, const unsigned char *end, std::FILE *stream);
    void finish(std::FILE *stream);

    string_table strings;
    code_writer codes;

private:
    void put(unsigned code);
    bool are_strings_worn_out(std::int64_t bytes_read);
    void start_over();

    static constexpr unsigned none = ~0u;
    unsigned current = none; // the code of the string under way
    lzw_numbering numbering{stream_flags};
    std::int64_t bytes_before = 0, next_check = 10000, best_ratio = 0;
};

void compress_state::take(const unsigned char *data, const unsigned char *end, std::FILE *stream) {
    const unsigned char *start = data;
    if (current == none && data != end) current = *data++;
    while (data != end) {
        const unsigned char byte = *data++;
        const string_table::place place = strings.find(current, byte);
        if (place.is_taken()) {
            current = place.code();
            continue;
        }
        put(current);
        current = byte;
        if (numbering.has_free_code())
            place.store(numbering.take_code());
        else if (are_strings_worn_out(bytes_before + (data - start)))
            start_over();
        if (codes.is_nearly_full()) codes.flush(stream);
    }
    bytes_before += end - start;
}

void compress_state::finish(std::FILE *stream) {
    if (current != none) put(current);
    codes.finish(stream);
}

void compress_state::put(unsigned code) {
    codes.put(code);
    if (numbering.has_grown()) codes.start_width(numbering.code_width());
}

// They are as soon as the ratio of compression no longer rises.
bool compress_state::are_strings_worn_out(std::int64_t bytes_read) {
    if (bytes_read < next_check) return false;
    next_check = bytes_read + 10000;
    // The rounding counts: it is part of what makes the same file of the same text everywhere.
    const std::int64_t written = codes.bytes_in_whole_groups();
    const std::int64_t ratio = bytes_read <= 0x7FFFFF ? bytes_read * 256 / written : bytes_read / (written / 256);
    const bool is_better = ratio > best_ratio;
    best_ratio = is_better ? ratio : 0;
    return !is_better;
}

void compress_state::start_over() {
    strings.clear();
    numbering.start_over();
    codes.put(lzw_clear_code);
    codes.start_width(numbering.code_width());
}

int compress_buffer_output(std::FILE *stream, compress_state **state, const void *data, int count) {
    if (!stream || !state || count < 0 || (count > 0 && !data)) return 0;
    if (!*state) {
        *state = new compress_state;
        (*state)->strings.clear();
    }
    const auto *bytes = static_cast<const unsigned char *>(data);
    (*state)->take(bytes, bytes + count, stream);
    return (*state)->codes.is_sound();
}

int compress_done(std::FILE *stream, compress_state **state) {
    if (!stream || !state || !*state) return 0;
    const std::unique_ptr<compress_state> ended(std::exchange(*state, nullptr));
    ended->finish(stream);
    return std::fflush(stream) == 0 && ended->codes.is_sound();
}
