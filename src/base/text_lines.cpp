#include "base/text_lines.h"

#include <algorithm>

void plain_lines(std::string &text) {
    if (text.starts_with(byte_order_mark)) text.erase(0, byte_order_mark.size());
    std::size_t end = std::min(text.find('\r'), text.size());
    for (std::size_t i = end; i < text.size(); i++)
        if (text[i] != '\r' || text[i + 1] != '\n') text[end++] = text[i];
    text.resize(end);
}
