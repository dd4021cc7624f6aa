#include "files/vzo/file_encoding.h"

#include "base/japanese_codes.h"
#include "base/text_codec.h"

#include <cstring>
#include <string>

namespace {

enum file_encodings { single_bytes = 1, jis = 2, shift_jis = 3 };

constexpr bool is_lead_byte(int byte) {
    return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xEF);
}

// One character as it stands in the file.
struct file_character {
    int first = EOF, second = EOF;

    unsigned code(int encode) const {
        if (second == EOF) return static_cast<unsigned>(first);
        auto high = static_cast<unsigned char>(first), low = static_cast<unsigned char>(second);
        if (encode == shift_jis) sjis2jis(&high, &low);
        return wc_jis2euc(static_cast<unsigned>(high) << 8 | low);
    }
};

file_character take_behind(int first, std::FILE *stream, int encode) {
    file_character character = {.first = first};
    if (encode == shift_jis && is_lead_byte(character.first)) character.second = std::getc(stream);
    return character;
}

void give_back(std::FILE *stream, const file_character &character) {
    std::ungetc(character.second, stream); // does nothing for EOF
    std::ungetc(character.first, stream);
}

// Reads one character. Returns the place behind it: that where it belongs when there is none, null when it has no room.
char *read_character(std::FILE *stream, int encode, char *place, const char *end) {
    const int first = getc_unlocked(stream);
    if (first == EOF) return place;
    if (first < 0x80) { // the same in every encoding
        *place = static_cast<char>(first);
        return place + 1;
    }
    const file_character character = take_behind(first, stream, encode);
    char bytes[codec_most_bytes];
    const int length = euc_wc2mb(bytes, character.code(encode));
    if (length > end - place) {
        give_back(stream, character);
        return nullptr;
    }
    std::memcpy(place, bytes, static_cast<std::size_t>(length));
    return place + length;
}

} // namespace

int read_encoded(std::FILE *stream, int encode, int size, int *count, char *buf, char stop) {
    char *next = buf, *const end = buf + size, *behind = buf;
    while (next < end) {
        behind = read_character(stream, encode, next, end);
        if (!behind || behind == next) break;
        next = behind;
        if (next[-1] == stop) break; // in EUC, no part of a longer character looks like it
    }
    *count = static_cast<int>(next - buf);
    if (std::ferror(stream)) return VZO_E_ERROR;
    if (*count) return VZO_E_NO_ERROR;
    return behind ? VZO_E_QUIT : VZO_E_INVALID_INPUT;
}

int write_encoded(std::FILE *stream, int encode, int len, const char *text) {
    std::string converted;
    while (len > 0) {
        unsigned short code;
        const int length = euc_mb2wc(&code, text, len);
        if (length == 0) return VZO_E_INVALID_INPUT;
        if (encode != single_bytes) code = static_cast<unsigned short>(wc_euc2jis(code));
        auto high = static_cast<unsigned char>(code >> 8), low = static_cast<unsigned char>(code);
        if (encode == shift_jis) jis2sjis(&high, &low);
        if (high) converted += static_cast<char>(high);
        converted += static_cast<char>(low);
        text += length;
        len -= length;
    }
    return std::fwrite(converted.data(), 1, converted.size(), stream) == converted.size() ? VZO_E_NO_ERROR
                                                                                          : VZO_E_ERROR;
}
