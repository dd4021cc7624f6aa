// Most text is ASCII in every language, so whole strings are converted in runs: ASCII by the block, and between the
// runs one character at a time by the form that the language asks for.
#include "base/text_codec.h"

#include "base/language.h"
#include "base/text_lines.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <cstring>
#include <cwchar>
#include <iterator>
#include <termios.h>
#include <unistd.h>

namespace {

using byte = unsigned char;

enum text_form { undecided, single_bytes, utf8, euc, russian };

text_form known_form; // zero before main, when text may be converted already

text_form decide_form() {
    switch (get_language()) {
    case language_japanese:
        return euc;
    case language_russian:
        return russian;
    default:
        return language_is_unicode() ? utf8 : single_bytes;
    }
}

text_form current_form() {
    if (known_form == undecided) known_form = decide_form();
    return known_form;
}

constexpr std::uint32_t code_set_1 = codec_code_set_1, code_set_2 = codec_code_set_2, code_set_3 = codec_code_set_3;
constexpr byte shift_to_set_2 = 0x8E, shift_to_set_3 = 0x8F;
constexpr std::uint32_t stray_byte = codec_stray_byte;
constexpr std::uint32_t replacement_character = 0xFFFD;

wchar_t in_code_set(std::uint32_t set, byte upper, byte lower) {
    return static_cast<wchar_t>(set + ((upper & 0x7Fu) << 7) + (lower & 0x7Fu));
}

// The decoders take a byte from 0x80 up and what follows it. They look at a byte only when the one before is no
// terminator.
int decode_single_byte(const byte *bytes, wchar_t *character) {
    *character = *bytes;
    return 1;
}

int decode_marked_byte(const byte *bytes, wchar_t *character) {
    *character = in_code_set(code_set_1, 0, *bytes);
    return 1;
}

int decode_euc(const byte *bytes, wchar_t *character) {
    const byte first = bytes[0];
    if (first == 0x80 || bytes[1] < 0x80) return decode_marked_byte(bytes, character);
    if (first == shift_to_set_3) {
        if (bytes[2] < 0x80) return decode_marked_byte(bytes, character);
        *character = in_code_set(code_set_3, bytes[1], bytes[2]);
        return 3;
    }
    *character =
        first == shift_to_set_2 ? in_code_set(code_set_2, 0, bytes[1]) : in_code_set(code_set_1, first, bytes[1]);
    return 2;
}

bool is_continuation(byte b) {
    return (b & 0xC0) == 0x80;
}

int decode_utf8(const byte *bytes, wchar_t *character) {
    const std::uint32_t first = bytes[0];
    if (first >= 0xC2 && first < 0xE0 && is_continuation(bytes[1])) {
        *character = static_cast<wchar_t>((first & 0x1F) << 6 | (bytes[1] & 0x3F));
        return 2;
    }
    if (first >= 0xE0 && first < 0xF0 && is_continuation(bytes[1]) && is_continuation(bytes[2])) {
        const std::uint32_t code = (first & 0x0F) << 12 | (bytes[1] & 0x3Fu) << 6 | (bytes[2] & 0x3Fu);
        const bool is_surrogate = code >= 0xD800 && code < 0xE000;
        if (code >= 0x800 && !is_surrogate) {
            *character = static_cast<wchar_t>(code);
            return 3;
        }
    }
    *character = static_cast<wchar_t>(stray_byte + first);
    return 1;
}

int encode_code_set(std::uint32_t code, char *bytes) {
    const std::uint32_t set = code & codec_code_set_bits;
    const char upper = static_cast<char>((code >> 7 & 0x7F) | 0x80), lower = static_cast<char>((code & 0x7F) | 0x80);
    char *p = bytes;
    if (set == code_set_2) *p++ = static_cast<char>(shift_to_set_2);
    if (set == code_set_3) *p++ = static_cast<char>(shift_to_set_3);
    if (set == code_set_3 || (set == code_set_1 && upper != static_cast<char>(0x80))) *p++ = upper;
    *p++ = lower;
    return static_cast<int>(p - bytes);
}

int encode_utf8(std::uint32_t code, char *bytes) {
    if (code < 0x800) {
        bytes[0] = static_cast<char>(0xC0 | code >> 6);
        bytes[1] = static_cast<char>(0x80 | (code & 0x3F));
        return 2;
    }
    bytes[0] = static_cast<char>(0xE0 | code >> 12);
    bytes[1] = static_cast<char>(0x80 | (code >> 6 & 0x3F));
    bytes[2] = static_cast<char>(0x80 | (code & 0x3F));
    return 3;
}

// What the current form does not have is written in UTF-8: better a few odd bytes than a lost character.
int encode(std::uint32_t code, char *bytes, text_form form) {
    const bool is_stray_byte = code >= stray_byte + 0x80 && code <= stray_byte + 0xFF;
    if (code < 0x80 || is_stray_byte || (code < 0x100 && form != utf8)) {
        *bytes = static_cast<char>(code);
        return 1;
    }
    if (code & codec_code_set_bits) return encode_code_set(code, bytes);
    const bool needs_replacement = code > 0xFFFF || (code >= 0xD800 && code < 0xE000);
    return encode_utf8(needs_replacement ? replacement_character : code, bytes);
}

bool is_ascii(wchar_t character) {
    return static_cast<std::uint32_t>(character) < 0x80;
}

constexpr std::size_t block = 8;

// Both copy the ASCII characters at the beginning of n characters and return their number.
std::size_t widen_ascii(const byte *src, std::size_t n, wchar_t *dst) {
    std::size_t i = 0;
    for (; i + block <= n; i += block) {
        byte bytes[block]; // a copy, which dst can't overlap: so all are widened at once
        std::uint64_t word;
        std::memcpy(bytes, src + i, block);
        std::memcpy(&word, bytes, block);
        if (word & 0x8080808080808080) break;
        for (std::size_t k = 0; k < block; k++)
            dst[i + k] = bytes[k];
    }
    for (; i < n && src[i] < 0x80; i++)
        dst[i] = src[i];
    return i;
}

std::size_t narrow_ascii(const wchar_t *src, std::size_t n, char *dst) {
    std::size_t i = 0;
    for (; i + block <= n; i += block) {
        std::uint32_t all = 0;
        for (std::size_t k = 0; k < block; k++)
            all |= static_cast<std::uint32_t>(src[i + k]);
        if (all >= 0x80) break;
        for (std::size_t k = 0; k < block; k++)
            dst[i + k] = static_cast<char>(src[i + k]);
    }
    for (; i < n && is_ascii(src[i]); i++)
        dst[i] = static_cast<char>(src[i]);
    return i;
}

template <class Decoder> void widen(const byte *src, const byte *end, wide_destination dst, Decoder decode) {
    wchar_t *out = dst.text;
    std::size_t room = dst.room - 1;
    while (src < end && room > 0) {
        const std::size_t run = widen_ascii(src, std::min<std::size_t>(end - src, room), out);
        src += run;
        out += run;
        room -= run;
        for (; src < end && *src >= 0x80 && room > 0; room--)
            src += decode(src, out++);
    }
    *out = L'\0';
}

// Returns the end of what fits.
char *narrow(const wchar_t *src, char *out, std::size_t room) {
    const text_form form = current_form();
    const wchar_t *const end = src + std::wcslen(src);
    while (src < end && room > 0) {
        const std::size_t run = narrow_ascii(src, std::min<std::size_t>(end - src, room), out);
        src += run;
        out += run;
        room -= run;
        for (; src < end && !is_ascii(*src); src++) {
            char last[codec_most_bytes];
            char *place = room < codec_most_bytes ? last : out;
            const std::size_t length = encode(static_cast<std::uint32_t>(*src), place, form);
            if (length > room) return out;
            if (place == last) std::copy_n(last, length, out);
            out += length;
            room -= length;
        }
    }
    return out;
}

int decode(const byte *bytes, wchar_t *character) {
    switch (current_form()) {
    case utf8:
        return decode_utf8(bytes, character);
    case euc:
        return decode_euc(bytes, character);
    case russian:
        return decode_marked_byte(bytes, character);
    default:
        return decode_single_byte(bytes, character);
    }
}

} // namespace

void codec_refresh() {
    known_form = undecided;
}

wchar_t *restore_letters(wchar_t *text) {
    for (wchar_t *character = text; *character; character++)
        if (*character >= codec_stray_byte + 0x80 && *character <= codec_stray_byte + 0xFF)
            *character -= codec_stray_byte;
    return text;
}

wchar_t *codec_widen(wide_destination dst, const char *src, std::size_t length) {
    if (dst.room == 0) return dst.text;
    const byte *first = reinterpret_cast<const byte *>(src), *last = first + length;
    switch (current_form()) {
    case utf8:
        widen(first, last, dst, decode_utf8);
        break;
    case euc:
        widen(first, last, dst, decode_euc);
        break;
    case russian:
        widen(first, last, dst, decode_marked_byte);
        break;
    default:
        widen(first, last, dst, decode_single_byte);
    }
    return dst.text;
}

wchar_t *strtows(wide_destination dst, const char *src) {
    return codec_widen(dst, src, std::strlen(src));
}

char *wstostr(narrow_destination dst, const wchar_t *src) {
    if (dst.room > 0) *narrow(src, dst.text, dst.room - 1) = '\0';
    return dst.text;
}

wchar_t *kov_str_to_wstr(wide_destination dst, const char *src) {
    return strtows(dst, src);
}
char *kov_wstr_to_str(narrow_destination dst, const wchar_t *src) {
    return wstostr(dst, src);
}

wchar_t *wstr_ret(const char *src) {
    static wchar_t buffers[4][256];
    static unsigned calls;
    return strtows(buffers[calls++ % 4], src);
}

char *str_ret(const wchar_t *src) {
    static char buffer[256 * codec_most_bytes];
    return wstostr(buffer, src);
}

wchar_t *itowstr(int n) {
    static wchar_t buffer[256];
    char digits[16];
    *std::to_chars(digits, std::end(digits), n).ptr = '\0';
    return strtows(buffer, digits);
}

int codec_decode(const char *bytes, wchar_t *character) {
    const byte *text = reinterpret_cast<const byte *>(bytes);
    if (*text >= 0x80) return decode(text, character);
    *character = *text;
    return *text != 0;
}

int codec_encode(wchar_t character, char *bytes) {
    return encode(static_cast<std::uint32_t>(character), bytes, current_form());
}

int codec_length(const char *bytes) {
    wchar_t character;
    return codec_decode(bytes, &character);
}

std::size_t codec_fitting(const char *text, std::size_t most) {
    std::size_t fitting = 0;
    while (const int length = codec_length(text + fitting)) {
        if (fitting + length > most) break;
        fitting += length;
    }
    return fitting;
}

int kov_csetlen(unsigned char first) {
    if (first < 0x80) return 1;
    return first == shift_to_set_3 ? 3 : 2;
}

int ct_wc_eq_char(wchar_t wc, char ch) {
    char bytes[codec_most_bytes];
    return codec_encode(wc, bytes) == 1 && *bytes == ch;
}

namespace {

const wchar_t *skip(const wchar_t *ws, const wchar_t *characters) {
    return ws + std::wcsspn(ws, characters);
}

const wchar_t *skip_blanks(const wchar_t *ws) {
    return skip(ws, L" \t\n\v\f\r");
}

const wchar_t *skip_sign(const wchar_t *ws) {
    return *ws == L'-' || *ws == L'+' ? ws + 1 : ws;
}

// Null when there is no digit.
const wchar_t *skip_digits(const wchar_t *ws) {
    const wchar_t *end = skip(ws, L"0123456789");
    return end == ws ? nullptr : end;
}

int is_end(const wchar_t *ws) {
    return ws && *skip_blanks(ws) == L'\0';
}

} // namespace

int ct_wsisinteger(const wchar_t *ws) {
    return ws && is_end(skip_digits(skip_sign(skip_blanks(ws))));
}

int ct_wsisfloat(const wchar_t *ws) {
    if (!ws) return 0;
    const wchar_t *number = skip_sign(skip_blanks(ws));
    const wchar_t *end = *number == L'.' ? number : skip_digits(number);
    if (end && *end == L'.') end = skip_digits(end + 1);
    if (end && (*end == L'e' || *end == L'E')) end = skip_digits(skip_sign(end + 1));
    return is_end(end);
}

namespace {

// The character that begins with first, which is not ASCII. What turns out not to belong to it is put back.
wchar_t read_rest(std::FILE *stream, int first) {
    char bytes[codec_most_bytes + 1] = {static_cast<char>(first)};
    int count = 1;
    while (count < codec_most_bytes && static_cast<byte>(bytes[count - 1]) >= 0x80) {
        const int next = getc_unlocked(stream);
        if (next == EOF) break;
        bytes[count++] = static_cast<char>(next);
    }
    wchar_t character;
    const int used = codec_decode(bytes, &character);
    while (count > used)
        std::ungetc(static_cast<byte>(bytes[--count]), stream);
    return character;
}

// Passes over the bytes when they come next.
bool skip_bytes(std::FILE *stream, std::string_view bytes) {
    for (std::size_t count = 0; count < bytes.size(); count++) {
        const int next = getc_unlocked(stream);
        if (next == static_cast<byte>(bytes[count])) continue;
        std::ungetc(next, stream); // does nothing for EOF
        while (count > 0)
            std::ungetc(static_cast<byte>(bytes[--count]), stream);
        return false;
    }
    return true;
}

// Some texts were converted twice, and end their lines in two of them.
bool skip_newline_behind_return(std::FILE *stream) {
    return skip_bytes(stream, "\n") || skip_bytes(stream, "\r\n");
}

// Behind the first byte of the mark. In EUC its bytes are letters when a letter follows.
bool skip_rest_of_mark(std::FILE *stream) {
    const std::string_view rest = byte_order_mark.substr(1);
    if (!skip_bytes(stream, rest)) return false;
    const int next = getc_unlocked(stream);
    std::ungetc(next, stream);
    if (next < 0x80 || current_form() != euc) return true;
    for (std::size_t count = rest.size(); count > 0; count--)
        std::ungetc(static_cast<byte>(rest[count - 1]), stream);
    return false;
}

void skip_line(std::FILE *stream) {
    for (int c = 0; c != '\n' && c != EOF;)
        c = getc_unlocked(stream);
}

// Restores what the terminal does when it goes.
class silent_terminal {
public:
    silent_terminal() : is_terminal(tcgetattr(STDIN_FILENO, &settings) == 0) {
        if (!is_terminal) return;
        termios silent = settings;
        silent.c_lflag &= ~static_cast<tcflag_t>(ECHO);
        tcsetattr(STDIN_FILENO, TCSANOW, &silent);
    }
    silent_terminal(const silent_terminal &) = delete;
    silent_terminal &operator=(const silent_terminal &) = delete;
    ~silent_terminal() {
        if (is_terminal) tcsetattr(STDIN_FILENO, TCSANOW, &settings);
    }

private:
    termios settings;
    bool is_terminal;
};

} // namespace

wchar_t *codec_fgetws(std::FILE *stream, wchar_t *buffer, int room) {
    int count = 0;
    while (count < room - 1) {
        int first = getc_unlocked(stream);
        if (first == EOF) break;
        if (first == '\r' && skip_newline_behind_return(stream)) first = '\n';
        if (count == 0 && first == 0xEF && skip_rest_of_mark(stream)) continue;
        buffer[count++] = first < 0x80 ? first : read_rest(stream, first);
        if (first == '\n') break;
    }
    if (count == 0) return nullptr;
    buffer[count] = L'\0';
    return buffer;
}

wchar_t *kov_getws_no_echo(wide_destination buffer) {
    if (buffer.room == 0) return buffer.text;
    const silent_terminal silence;
    wchar_t *end = buffer.text;
    if (codec_fgetws(stdin, buffer.text, static_cast<int>(std::min<std::size_t>(buffer.room, 256))))
        end += std::wcscspn(buffer.text, L"\n");
    if (end != buffer.text && *end != L'\n') skip_line(stdin);
    *end = L'\0';
    return buffer.text;
}
