// What writer and reader of .Z streams have to agree on. After two magic bytes and one of flags come the codes, lowest
// bits first, in groups of eight: a group has as many bytes as a code has bits. When the width of the codes changes,
// the group under way is filled up, so that the next width begins at a whole byte.
#pragma once

constexpr char lzw_magic[] = "\x1F\x9D";

// The flags: the width that codes may reach, and whether there is a clear code, which forgets all strings.
constexpr int lzw_width_bits = 0x1F, lzw_block_mode = 0x80;

constexpr int lzw_first_width = 9, lzw_last_width = 16;
constexpr unsigned lzw_clear_code = 256; // below it, a code is a byte
constexpr unsigned lzw_code_limit = 1u << lzw_last_width;

// Gives out codes to new strings, and knows how wide codes are by now.
class lzw_numbering {
public:
    explicit lzw_numbering(int flags) : flags(flags) { start_over(); }

    void start_over() {
        next = lzw_clear_code + has_clear_code();
        width = lzw_first_width;
        largest = (1u << width) - 1;
    }

    bool has_clear_code() const { return flags & lzw_block_mode; }
    bool has_free_code() const { return next < 1u << last_width(); }
    unsigned next_code() const { return next; }
    unsigned take_code() { return next++; }

    // Both sides look after each code. True when the next one is wider.
    bool has_grown() {
        if (next <= largest) return false;
        width++;
        largest = width == last_width() ? 1u << width : (1u << width) - 1; // of the last width there is always enough
        return true;
    }
    int code_width() const { return width; }

private:
    int last_width() const { return flags & lzw_width_bits; }

    int flags, width;
    unsigned next, largest;
};
