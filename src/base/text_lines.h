// The lines of text files. Editors of other systems put a byte order mark in front of a text and end its lines in CR
// and LF, or in CR, CR and LF when that was done twice. Whoever reads lines sees neither: codec_fgetws passes over
// them, and plain_lines takes them out of what was read in another way, a whole text or a line with its end.
#pragma once
#include <string>
#include <string_view>

constexpr std::string_view byte_order_mark = "\xEF\xBB\xBF"; // of UTF-8

void plain_lines(std::string &text);
