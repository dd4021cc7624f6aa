// The file: a header of 800 bytes, whose numbers are big-endian words, and the pixels, row after row. There,
// a byte other than run_mark is one pixel; run_mark, n and a value are n + 1 pixels; run_mark and 0 are one pixel of
// the value run_mark. Runs go on from one row into the next.
#include "browser/pages/page_image.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "files/compress/lzw_decoder.h"
#include "files/compress/lzw_encoder.h"
#include "files/compress/lzw_format.h"
#include "files/system/file_replacement.h"
#include "files/system/io.h"
#include "files/vzo/kov_file.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <numeric>

namespace {

constexpr std::size_t width_place = 4, height_place = 8, length_place = 16, maps_place = 32, header_size = 800;
constexpr std::size_t map_size = 256, most_run = 256;
constexpr std::uint8_t run_mark = 0x80;

// The caller makes sure that four bytes are there. The cast keeps a byte of 0x80 or more from
// spreading its sign over the higher bits.
std::uint32_t word_at(const std::string &file, std::size_t place) {
    std::uint32_t word = 0;
    for (std::size_t k = 0; k < 4; k++)
        word = word << 8 | static_cast<std::uint8_t>(file[place + k]);
    return word;
}

void put_word(std::string &file, std::size_t place, std::size_t word) {
    for (std::size_t k = 0; k < 4; k++)
        file[place + k] = static_cast<char>(word >> (24 - 8 * k));
}

using stream_holder = std::unique_ptr<std::FILE, decltype([](std::FILE *stream) { std::fclose(stream); })>;

// A stream that writes into a string. It fails beyond what any page needs, so that a damaged file can't fill the
// memory.
stream_holder write_into(std::string &text) {
    constexpr auto append = [](void *cookie, const char *data, std::size_t size) -> ssize_t {
        constexpr std::size_t most = 1 << 28;
        auto &text = *static_cast<std::string *>(cookie);
        // For a cookie stream, 0 written bytes are an error, which the writer sees as a failed
        // write.
        if (text.size() + size > most) return 0;
        text.append(data, size);
        return static_cast<ssize_t>(size);
    };
    stream_holder stream(fopencookie(&text, "w", {nullptr, append, nullptr, nullptr}));
    // Without a buffer, each write reaches the string at once. Otherwise a failure could show as
    // late as in fclose, whose result the holder drops.
    std::setvbuf(stream.get(), nullptr, _IONBF, 0);
    return stream;
}

bool has_header(const std::string &file) {
    const auto is_size = [&file](std::size_t place) {
        const std::uint32_t size = word_at(file, place);
        return size >= 1 && size <= page_image_limit;
    };
    // The length is tested first, because is_size reads the header without a test of its own.
    return file.size() >= header_size && is_size(width_place) && is_size(height_place);
}

bool uncompress(std::string &file) {
    // The result goes into the same string, so the packed bytes need a copy that outlives the
    // clearing.
    const std::string compressed = file;
    file.clear();
    const stream_holder stream(fmemopen(const_cast<char *>(compressed.data()), compressed.size(), "rb"));
    return uncompress_fp(stream.get(), write_into(file).get());
}

} // namespace

// The file is read into page.file, and unpacked there if it begins with lzw_magic. After a failure
// page.file may already be overwritten, while width, height and grey_levels still have their old
// values; so the page must not be used then.
bool read_page_image(const char *path, page_image &page) {
    const bool is_readable = read_whole_file(path, page.file);
    if (is_readable && page.file.starts_with(lzw_magic) && !uncompress(page.file)) {
        if (get_run_mode())
            kov_fprintf(stderr, "Failed to decompress %s\n\t(VZO error #%d)\n", path, static_cast<int>(VZO_E_ERROR));
        return false;
    }
    if (!is_readable || !has_header(page.file)) {
        if (get_run_mode()) kov_fprintf(stderr, "Error loading file %s\n", path);
        return false;
    }
    page.width = static_cast<int>(word_at(page.file, width_place));
    page.height = static_cast<int>(word_at(page.file, height_place));
    // has_header has made sure of 800 bytes, so the map from 32 to 287 is there. Only this first
    // one of the maps is used.
    std::memcpy(page.grey_levels.data(), page.file.data() + maps_place, map_size);
    return true;
}

page_run_reader::page_run_reader(const page_image &page)
    : next(reinterpret_cast<const std::uint8_t *>(page.file.data())), end(next + page.file.size()) {
    // With a file shorter than the header, next becomes end, and the first read returns false.
    next += std::min(header_size, page.file.size());
}

// A run that the end of the file cuts off is left out.
bool page_run_reader::read(pixel_run &run) {
    if (next == end) return false;
    // The bytes 80 04 20 (hexadecimal) give 5 pixels of 20, and 80 00 gives one pixel of 80. Since
    // run is set before the tests for the end, its contents count only when the result is true.
    run = {1, *next++};
    if (run.value != run_mark) return true;
    if (next == end) return false;
    run.length += *next++;
    if (run.length == 1) return true;
    if (next == end) return false;
    run.value = *next++;
    return true;
}

page_image_writer::page_image_writer(int width, int height) : file(header_size, '\0') {
    put_word(file, width_place, static_cast<std::size_t>(width));
    put_word(file, height_place, static_cast<std::size_t>(height));
    // Three maps of 256 bytes fill the header from 32 to its end at 800. Each counts from 0 to
    // 255, so that a pixel's value is its grey level.
    for (std::size_t map = 0; map < 3; map++)
        std::iota(file.begin() + maps_place + map * map_size, file.begin() + maps_place + (map + 1) * map_size, '\0');
}

// The last run stays open when the pixels end, so it can grow with the next piece; add_run writes
// it when another value comes, or finish does. At the very first pixel length is 0, and add_run
// writes nothing.
void page_image_writer::add(std::span<const std::uint8_t> pixels) {
    for (auto next = pixels.begin(); next != pixels.end();) {
        if (*next != value) {
            add_run();
            value = *next;
        }
        const auto end = std::find_if(next, pixels.end(), [this](std::uint8_t pixel) { return pixel != value; });
        length += static_cast<std::size_t>(end - next);
        next = end;
    }
}

// Pieces have at most 256 pixels, because their length less 1 must fit into a byte: 300 pixels of
// 7 become 80 FF 07 and 80 2B 07 (hexadecimal). A single 7 is written as 07, a single 80 as 80 00.
// Afterwards length is 0, ready for the next run.
void page_image_writer::add_run() {
    for (std::size_t piece; length > 0; length -= piece) {
        piece = std::min(length, most_run);
        if (piece > 1 || value == run_mark) {
            file += static_cast<char>(run_mark);
            file += static_cast<char>(piece - 1);
        }
        if (piece > 1 || value != run_mark) file += static_cast<char>(value);
    }
}

bool page_image_writer::finish(const char *path) {
    // The open run has to be written before its bytes are counted for the header and compressed.
    add_run();
    put_word(file, length_place, file.size() - header_size);
    file_replacement replacement(path);
    std::FILE *const stream = replacement.fd < 0 ? nullptr : fdopen(replacement.fd, "wb");
    if (!stream) return false;
    compress_state *state = nullptr;
    const bool is_taken = compress_buffer_output(stream, &state, file.data(), static_cast<int>(file.size()));
    // The encoder is ended and the stream closed even when an earlier step has failed. Only the
    // last line combines the results, and replacement.finish is called only if all of them are
    // good.
    const bool is_ended = compress_done(stream, &state);
    const bool is_closed = std::fclose(stream) == 0;
    return is_taken && is_ended && is_closed && replacement.finish();
}
