/*
 * Turns a compiled message file into narrow texts and the places of keys and texts in them. The
 * header gives the sizes, each word of the text part is one character, and the index behind it
 * names characters by their number. read_texts notes where each character went, so that
 * read_compiled_messages can turn those numbers into byte places. The byte order is found by
 * trying: the first one whose index stays within the texts is taken.
 */
#include "files/messages/compiled_keyed_file.h"

#include "base/text_codec.h"
#include "files/messages/catalogue_files.h"

#include <algorithm>

namespace {

constexpr std::size_t header_size = 92, word_size = 4;

struct file_layout {
    std::size_t characters; // of the texts, which follow the header
    std::size_t records;    // behind the texts: the places of key and text, and a slot that is not used
};
constexpr std::size_t record_size = 3 * word_size;

bool read_layout(std::string_view file, file_layout *layout) {
    constexpr std::size_t width = 20;
    if (file.size() < header_size || !file.starts_with("#compiled")) return false;
    const std::size_t characters = decimal_at(file, 30, width), index_bytes = decimal_at(file, 50, width);
    *layout = {characters, index_bytes / record_size};
    // The file has at least a header here, so the subtraction can't wrap.
    return characters * word_size + index_bytes <= file.size() - header_size;
}

// Returns where each character went.
std::vector<std::size_t> read_texts(std::string_view file, std::size_t characters, std::endian order,
                                    std::string *texts) {
    std::vector<std::size_t> places(characters);
    texts->clear();
    for (std::size_t i = 0; i < characters; i++) {
        // When character 0 takes two bytes, character 1 gets place 2.
        places[i] = texts->size();
        char bytes[codec_most_bytes];
        const auto character = static_cast<wchar_t>(word_at(file, header_size + i * word_size, order));
        texts->append(bytes, codec_encode(character, bytes));
    }
    return places;
}

} // namespace

bool read_compiled_messages(std::string_view file, compiled_messages *result) {
    file_layout layout;
    if (!read_layout(file, &layout)) return false;
    constexpr std::size_t most_for_message = 16; // more slots than that are damage
    // With 3 records, at most 48 slots are believed.
    result->slots = std::min<std::size_t>(decimal_at(file, 70, 22), most_for_message * layout.records);
    const std::size_t index = header_size + layout.characters * word_size;
    return read_in_either_order([&](std::endian order) {
        // The order tried before may have failed halfway and left messages behind.
        result->messages.clear();
        const std::vector<std::size_t> places = read_texts(file, layout.characters, order, &result->texts);
        for (std::size_t i = 0; i < layout.records; i++) {
            const std::size_t record = index + i * record_size;
            const std::uint32_t key = word_at(file, record, order), text = word_at(file, record + word_size, order);
            // In the wrong order a 1 reads as 16777216, which lies beyond texts of usual length.
            if (key >= places.size() || text >= places.size()) return false;
            result->messages.push_back({places[key], places[text]});
        }
        return true;
    });
}
