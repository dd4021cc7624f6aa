/*
 * Writes, recognizes and removes the two-character colour sequences in wide text, and flattens a
 * line to plain blanks. The search and the cleaning both rest on is_color_escape_seq.
 */
#include "files/messages/colour_escapes.h"

#include "base/japanese_codes.h"
#include "base/text_conversions.h"

#include <cwchar>

int get_message_text_color() {
    return 2;
}

wchar_t *put_color_escape_seq(wchar_t *out, int colour) {
    *out++ = color_escape;
    *out++ = L'0' + colour;
    return out;
}

// Sets colour and next only when it returns 1. A text that ends right behind the escape character
// has no sequence there, since its terminator is no digit.
int is_color_escape_seq(const wchar_t *ws, int *colour, const wchar_t **next) {
    if (ws[0] != color_escape || ws[1] < L'0' || ws[1] > L'9') return 0;
    *colour = ws[1] - L'0';
    *next = ws + color_escape_length;
    return 1;
}

int sring_has_escape_seq(const wchar_t *ws) {
    int colour;
    const wchar_t *next;
    for (; *ws; ws++)
        if (is_color_escape_seq(ws, &colour, &next)) return 1;
    return 0;
}

wchar_t *clean_string_from_escape_seq(const wchar_t *ws, wide_destination out) {
    std::wstring cleaned;
    int colour;
    // For a sequence ws itself moves behind it, as it is passed as next too.
    while (*ws)
        if (!is_color_escape_seq(ws, &colour, &ws)) cleaned += *ws++;
    return cut_text(out, cleaned);
}

wchar_t *get_rid_of_special_characters(wchar_t *line) {
    wchar_t ideographic_blank = 0xA1A1;
    wc16towc32(&ideographic_blank);
    for (wchar_t *place = line; *place; place++) {
        if (*place == L'\n') *place = L'\0';
        // Stops at the terminator just written, which the loop's step would pass over.
        if (*place == L'\0') break;
        if (*place == L'\t' || *place == L'\x3000' || *place == ideographic_blank) *place = L' ';
    }
    return line;
}
