// What the files of both catalogues have in common: they are read whole, and the compiled ones consist of decimal
// numbers and of words of four bytes. Only the readers of this folder include this.
#pragma once
#include <bit>
#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>

std::string read_whole_file(std::FILE *stream);

// The place must lie in the file.
int decimal_at(std::string_view file, std::size_t place, std::size_t width);
std::uint32_t word_at(std::string_view file, std::size_t place, std::endian order);

// Compiled files come from big-endian machines. read(order) answers whether the words make sense in that order.
template <class Read> bool read_in_either_order(Read read) {
    return read(std::endian::big) || read(std::endian::little);
}
