#include "browser/text/plain_text.h"

#include "base/narrow_strings.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

std::size_t find_bytes(std::string_view text, std::string_view part) {
    if (text.size() < part.size()) return text.npos;
    const void *const found = memmem(text.data(), text.size(), part.data(), part.size());
    return found ? static_cast<std::size_t>(static_cast<const char *>(found) - text.data()) : text.npos;
}

constexpr std::size_t block = 1024;

// Of a whole block, so that the compiler takes many characters at once.
void copy_in_lower_case(const char *source, char *destination) {
    for (std::size_t k = 0; k < block; k++)
        destination[k] = static_cast<char>(lowercase(source[k]));
}

// Folds the text block by block. Each goes on with the end of the one before it, which may hold the beginning.
std::size_t find_letters(std::string_view text, std::string_view part) {
    std::array<char, block> folded;
    const std::size_t step = block - (part.size() - 1);
    std::size_t place = 0;
    for (; place + block <= text.size(); place += step) {
        copy_in_lower_case(text.data() + place, folded.data());
        const std::size_t found = find_bytes({folded.data(), block}, part);
        if (found != text.npos) return place + found;
    }
    const std::string_view rest = text.substr(place);
    std::ranges::transform(rest, folded.begin(),
                           [](char character) { return static_cast<char>(lowercase(character)); });
    const std::size_t found = find_bytes({folded.data(), rest.size()}, part);
    return found == text.npos ? found : place + found;
}

} // namespace

std::size_t plain_text::find_in(std::string_view longer) const {
    constexpr std::size_t longest_folded = block / 2;
    if (is_case_exact) return find_bytes(longer, text);
    return find_letters(longer, std::string_view(text).substr(0, longest_folded));
}
