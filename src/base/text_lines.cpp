/*
 * Takes the byte order mark and the CRs of line ends out of a text, in place.
 */
#include "base/text_lines.h"

#include "base/language.h"

#include <algorithm>

// In Japanese its bytes are letters when a letter follows.
static bool has_byte_order_mark(const std::string &text) {
    if (!text.starts_with(byte_order_mark)) return false;
    // Behind a text that is only the mark stands the string's terminator, 0, so the mark still
    // counts.
    return get_language() != language_japanese || static_cast<signed char>(text[byte_order_mark.size()]) >= 0;
}

void plain_lines(std::string &text) {
    if (has_byte_order_mark(text)) text.erase(0, byte_order_mark.size());
    std::size_t end = std::min(text.find('\r'), text.size());
    // Kept characters move down to end, which never passes i. A CR that belongs to no line end
    // stays.
    for (std::size_t i = end; i < text.size(); i++) {
        const std::string_view rest = std::string_view(text).substr(i);
        if (!rest.starts_with("\r\n") && !rest.starts_with("\r\r\n")) text[end++] = text[i];
    }
    text.resize(end);
}
