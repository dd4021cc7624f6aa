// The reader builds the same strings as the writer: each code gives the one before it the byte that it begins with.
#include "files/compress/lzw_decoder.h"

#include "base/formatter.h"
#include "files/compress/lzw_format.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <string_view>

static_assert(std::endian::native == std::endian::little, "codes and strings are moved as whole words");

namespace {

// Reads the input in large pieces and takes codes from it. Positions count bits from the beginning of the piece.
class code_reader {
public:
    void start(std::FILE *stream) {
        input = stream;
        position = available = 0;
    }

    // Copies the input up to a stream, and skips the magic bytes. False at the end of the input: there is none.
    bool skip_to_stream(std::FILE *output) {
        for (;;) {
            const bool has_more = read_on();
            const std::string_view read(bytes, static_cast<std::size_t>(available / 8));
            std::size_t plain = read.find(magic);
            const bool is_there = plain != read.npos;
            // The first magic byte may be the last that has been read.
            if (!is_there) plain = read.size() - (has_more && read.ends_with(magic[0]));
            std::fwrite(bytes, 1, plain, output);
            position = static_cast<std::int64_t>(plain + (is_there ? magic.size() : 0)) * 8;
            if (is_there || !has_more) return is_there;
        }
    }

    // -1 at the end of the input.
    int next_byte() { return take(8); }
    int next_code() { return take(code_width); }

    // Skips the rest of the group under way, which was filled up for the new width.
    void start_width(int width) {
        const std::int64_t group = code_width * 8;
        if (const std::int64_t begun = (position - group_start) % group) position += group - begun;
        group_start = position;
        code_width = width;
    }
    void start_codes() {
        group_start = position;
        code_width = lzw_first_width;
    }

    // A whole stream ends in the byte that holds the last bits of its last code.
    bool is_at_end() const { return available - position < 8 && !std::ferror(input); }

private:
    static constexpr std::string_view magic = lzw_magic;

    int take(int bits) {
        if (available - position < bits && (!read_on() || available - position < bits)) return -1;
        std::uint64_t word;
        std::memcpy(&word, bytes + position / 8, sizeof word);
        word >>= position % 8;
        position += bits;
        return static_cast<int>(word & ((1u << bits) - 1));
    }

    // Moves what has not been taken to the front and fills up the rest. False when nothing new comes.
    bool read_on() {
        const std::int64_t done = std::min(position, available) / 8, left = available / 8 - done;
        std::memmove(bytes, bytes + done, static_cast<std::size_t>(left));
        const std::size_t count = std::fread(bytes + left, 1, piece - static_cast<std::size_t>(left), input);
        position -= done * 8;
        group_start -= done * 8;
        available = (left + static_cast<std::int64_t>(count)) * 8;
        return count > 0;
    }

    static constexpr std::size_t piece = 0x10000;

    std::FILE *input;
    std::int64_t position, available, group_start;
    int code_width;
    char bytes[piece + 8]; // a code is taken from a whole word
};

// A string is kept as its last bytes, at most 8, and the code of what stands before them. So it is written in few
// steps, and every string that goes on from another takes the same little room.
struct coded_string {
    std::uint64_t tail;
    std::uint16_t before, length;
    unsigned char first;
};

class string_table {
public:
    void start() {
        for (unsigned byte = 0; byte < 256; byte++)
            strings[byte] = {byte, 0, 1, static_cast<unsigned char>(byte)};
    }

    // The string of prefix with the first byte of another one.
    void add(unsigned code, unsigned prefix, unsigned next) {
        coded_string longer = strings[prefix];
        const std::uint64_t byte = strings[next].first;
        const int used = longer.length++ % 8;
        longer.tail = used ? longer.tail | byte << used * 8 : byte;
        if (!used) longer.before = static_cast<std::uint16_t>(prefix);
        strings[code] = longer;
    }

    // Returns the end of the string. Up to 7 bytes behind it are overwritten.
    char *write(unsigned code, char *place) const {
        const coded_string *string = &strings[code];
        char *const end = place + string->length;
        for (char *part = place + (string->length - 1) / 8 * 8;; part -= 8) {
            std::memcpy(part, &string->tail, sizeof string->tail);
            if (part == place) return end;
            string = &strings[string->before];
        }
    }

private:
    coded_string strings[lzw_code_limit];
};

enum result { complete, unreadable, corrupt };

// About 1.2 MB that every call uses again.
code_reader codes;
string_table strings;
constexpr std::size_t written_at_once = 0x10000;
char text[written_at_once + lzw_code_limit + 8]; // has room for the longest string

bool write_text(const char *end, std::FILE *output) {
    const auto length = static_cast<std::size_t>(end - text);
    return std::fwrite(text, 1, length, output) == length;
}

constexpr unsigned none = ~0u;

// Gives the string of the previous code, with the first byte of this one, the next free code. That may be this very
// code. False when this code has no string, which no writer does.
bool add_string(lzw_numbering &numbering, unsigned previous, unsigned code) {
    if (previous == none) return code < lzw_clear_code;
    const unsigned next_code = numbering.next_code();
    if (!numbering.has_free_code()) return code < next_code;
    if (code > next_code) return false;
    strings.add(numbering.take_code(), previous, code == next_code ? previous : code);
    return true;
}

result decode(std::FILE *output) {
    const int flags = codes.next_byte();
    if (flags < 0 || (flags & lzw_width_bits) > lzw_last_width) return unreadable;
    lzw_numbering numbering(flags);
    codes.start_codes();
    strings.start();

    unsigned previous = none;
    char *end = text;
    for (int taken; (taken = codes.next_code()) >= 0;) {
        const auto code = static_cast<unsigned>(taken);
        if (code == lzw_clear_code && numbering.has_clear_code()) {
            numbering.start_over();
            codes.start_width(numbering.code_width());
            previous = none;
            continue;
        }
        if (!add_string(numbering, previous, code)) return corrupt;
        if (numbering.has_grown()) codes.start_width(numbering.code_width());
        previous = code;
        end = strings.write(code, end);
        if (end >= text + written_at_once) {
            if (!write_text(end, output)) return unreadable;
            end = text;
        }
    }
    if (!write_text(end, output)) return unreadable;
    return codes.is_at_end() ? complete : corrupt;
}

} // namespace

int uncompress_fp(std::FILE *in, std::FILE *out) {
    if (!in || !out) return 0;
    codes.start(in);
    const result outcome = codes.skip_to_stream(out) ? decode(out) : complete;
    if (outcome == corrupt) kov_printf("%s\n", "The compressed file is corrupt and can not be retrieved.");
    return outcome == complete && !std::ferror(in) && std::fflush(out) == 0 && !std::ferror(out);
}
