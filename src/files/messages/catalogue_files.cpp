/*
 * Reads a whole stream into memory, and takes decimal fields and four-byte words out of such a
 * text by their place.
 */
#include "files/messages/catalogue_files.h"

#include <algorithm>
#include <climits>
#include <sys/stat.h>

std::string read_whole_file(std::FILE *stream) {
    struct stat status;
    if (fstat(fileno(stream), &status) != 0) return {};
    std::string text(status.st_size, '\0');
    std::rewind(stream);
    // After a short read the text shrinks to what came, so no padding is taken for content.
    text.resize(std::fread(text.data(), 1, text.size(), stream));
    return text;
}

int decimal_at(std::string_view file, std::size_t place, std::size_t width) {
    std::string_view digits = file.substr(place, width);
    // In a field of blanks only the search gives npos, which is cut to the field's size, so the
    // number is 0.
    digits.remove_prefix(std::min(digits.find_first_not_of(' '), digits.size()));
    std::int64_t number = 0;
    for (const char digit : digits.substr(0, digits.find_first_not_of("0123456789")))
        number = std::min<std::int64_t>(10 * number + (digit - '0'), INT_MAX);
    return static_cast<int>(number);
}

std::uint32_t word_at(std::string_view file, std::size_t place, std::endian order) {
    std::uint32_t word = 0;
    for (int i = 0; i < 4; i++) {
        const std::uint32_t byte = static_cast<unsigned char>(file[place + i]);
        // In big-endian order the bytes 0, 0, 1, 2 make 258.
        word |= byte << 8 * (order == std::endian::big ? 3 - i : i);
    }
    return word;
}
