/*
 * Gathers lines in the handle's buffer and passes it on, compressed or not, when the next text
 * doesn't fit or ugc_flush_buffer is called. ugc_puts and its siblings give put_line the parts of
 * a line; it checks them, reserves room for the whole and joins them there. Failures are noted in
 * has_failed and don't stop the writer.
 */
#include "datafile/line_output.h"

#include "datafile/data_file.h"
#include "datafile/data_file_settings.h"
#include "files/compress/compressed_files.h"
#include "files/vzo/file_io.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <utility>

void ugc_fail(ugc_file *file) {
    file->has_failed = true;
    set_top_level_storage_error();
}

void ugc_flush_buffer(ugc_file *file) {
    // The fill is reset before writing, so a buffer that fails is dropped, not written again.
    const int count = std::exchange(file->fill, 0);
    if (count == 0) return;
    const int code = file->is_compressed
                         ? vzo_compress_buffer(file->file, &file->compression, file->buffer.get(), count)
                         : vzo_write_file(file->file, count, file->buffer.get());
    if (code) ugc_fail(file);
}

// Room for a text that goes out in one piece: the stream may have to convert its characters.
static char *take_room(ugc_file *file, std::size_t size) {
    // Flushing yields ugc_output_room characters at most, so size must not exceed that. The caller
    // has to fill the room before the next flush.
    if (file->fill + size > ugc_output_room) ugc_flush_buffer(file);
    return file->buffer.get() + std::exchange(file->fill, file->fill + static_cast<int>(size));
}

void ugc_append_text(ugc_file *file, std::string_view text) {
    if (!file->buffer) return;
    while (!text.empty()) {
        const std::string_view piece = text.substr(0, ugc_output_room);
        std::memcpy(take_room(file, piece.size()), piece.data(), piece.size());
        text.remove_prefix(piece.size());
    }
}

int ugc_write_buffer(ugc_file *file, const void *bytes, int count) {
    // Also keeps a negative count from turning into a huge size.
    if (count <= 0) return 0;
    ugc_append_text(file, {static_cast<const char *>(bytes), static_cast<std::size_t>(count)});
    return count;
}

int put_line(ugc_file *file, std::initializer_list<std::string_view> parts) {
    std::size_t length = 0;
    for (const std::string_view part : parts)
        length += part.size();
    // Only the last part is searched, as the callers here put their own marks and numbers before
    // it. There must be at least one part.
    const std::string_view text = *std::rbegin(parts);
    // Readers drop carriage returns at the end.
    if (length > ugc_longest_line || text.find('\n') != text.npos || text.ends_with('\r')) {
        ugc_fail(file);
        return -1;
    }
    // Comes after the checks, so a text that can't be stored fails even when nothing is written.
    if (!file->buffer) return 0;
    char *end = take_room(file, length + 1);
    for (const std::string_view part : parts)
        end = std::copy(part.begin(), part.end(), end);
    *end = '\n';
    // Counts the newline: "2 abc" gives 6.
    return static_cast<int>(length) + 1;
}

namespace {

// Numbers with a blank behind each, as lines begin with them.
class numbers_text {
public:
    explicit numbers_text(std::initializer_list<int> numbers) {
        for (const int number : numbers) {
            end = std::to_chars(end, text + sizeof text, number).ptr;
            *end++ = ' ';
        }
    }
    operator std::string_view() const { return {text, end}; }

private:
    // Room for two numbers: each takes at most 11 characters and a blank, 24 together. A third
    // could exceed it.
    char text[32], *end = text;
};

} // namespace

int ugc_puts(ugc_file *file, const char *text, int level) {
    return put_line(file, {numbers_text{level}, text});
}
int ugc_puts_simple(ugc_file *file, int id, const char *text, int level) {
    return put_line(file, {numbers_text{level, id}, text});
}
int ugc_comment(ugc_file *file, const char *text) {
    return put_line(file, {"#", text});
}
int ugc_field_name(ugc_file *file, const char *text) {
    return put_line(file, {"@", text});
}
