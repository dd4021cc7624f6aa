#include "datafile/data_file_edit.h"

#include "base/diagnostics.h"
#include "base/text_conversions.h"
#include "datafile/data_file_header.h"
#include "datafile/data_file_settings.h"
#include "datafile/data_file_stream.h"
#include "datafile/line_input.h"
#include "datafile/line_output.h"
#include "datafile/record_writer.h"
#include "datafile/value_text.h"
#include "files/compress/compressed_files.h"
#include "files/vzo/file_io.h"
#include "files/vzo/file_management.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <string>
#include <unistd.h>

// Copies the file, uncompressed, into one without a name, which is gone when it is closed. In the handle, that takes
// the place of the file, whose name stays.
static bool open_working_copy(ugc_file *file) {
    KovFile copy;
    vzo_copy_kov_file(file->file, &copy);
    copy.stream = std::tmpfile();
    copy.is_open = copy.stream != nullptr;
    std::int64_t plain_length, length = 0;
    const bool is_compressed = vzo_is_compressed(file->file, &plain_length) == 1;
    vzo_rewind_file(file->file);
    int code;
    if (is_compressed) {
        file->plain_length = plain_length;
        code = vzo_uncompress_and_copy(file->file, &copy);
    } else {
        vzo_get_file_size(file->file, &length);
        code = vzo_copy_data_bet_files(file->file, &copy, length);
    }
    vzo_close(file->file);
    *file->file = copy;
    return code == 0 && vzo_rewind_file(file->file) == 0;
}

static bool open_for_edit(ugc_file *file, const KovFile *rec, int data_type) {
    if (!open_for_reading(file, rec) || !open_working_copy(file)) return false;
    if (ugc_read_header(file, data_type, {}, nullptr) == header_kind::refused) {
        dbg_err_syserr("ugc_vzo_open_edit", "Unable to read the header !!! \n");
        return false;
    }
    // A stream goes from reading to writing only by way of a new position.
    std::int64_t position;
    return vzo_get_file_position(file->file, &position) == 0 && vzo_set_file_position(file->file, position) == 0;
}

ugc_file *ugc_vzo_open_edit(const KovFile *rec, int data_type) {
    if (!vzo_access(rec, F_OK)) return nullptr;
    take_default_form(); // the file has its own
    set_ugc_file_read_status(0);
    ugc_file *file = new ugc_file;
    file->mode = ugc_edits;
    file->write_id = ugc_increment_write_id();
    file->buffer = std::make_unique<char[]>(ugc_output_room);
    if (open_for_edit(file, rec, data_type)) return file;
    free_data_file(file);
    return nullptr;
}

// Places

namespace {

// What is written over old text must end where a part of that ends.
struct old_place {
    std::int64_t end = 0;
    bool is_last = true; // nothing follows, so that more may be written
    bool is_comment = false;
};

void refuse(ugc_file *file, const char *reason) {
    ugc_fail(file);
    ugc_error(file, reason);
}
void refuse_length(ugc_file *file) {
    refuse(file, "-what was written is not as long as what stood there");
}

// Calls see(line, end) with the lines from the position on, until it answers false, and goes back there.
template <class See> void look_at_lines(ugc_file *file, See see) {
    std::int64_t start, end;
    ugc_line line;
    vzo_get_file_position(file->file, &start);
    vzo_set_file_position(file->file, start); // from writing to reading
    while (vzo_fgets(file->file, sizeof line, nullptr, line) == 0 && vzo_get_file_position(file->file, &end) == 0 &&
           see(line, end)) {
    }
    vzo_set_file_position(file->file, start);
}

// Readers pass over comments, and over carriage returns in front of a newline.
void fill_up(ugc_file *file, const old_place &place) {
    constexpr std::int64_t longest_comment = 1000;
    ugc_flush_buffer(file);
    std::int64_t position;
    vzo_get_file_position(file->file, &position);
    if (position > place.end && !place.is_last) return refuse_length(file);
    if (place.end - position == 1) {
        vzo_set_file_position(file->file, position - 1);
        ugc_append_text(file, "\r\n");
    }
    for (std::int64_t rest = place.end - position; rest > 1;) {
        std::int64_t length = std::min(rest, longest_comment);
        if (rest - length == 1) length--;
        ugc_append_text(file, '#' + std::string(static_cast<std::size_t>(length - 2), ' ') + '\n');
        rest -= length;
    }
    ugc_flush_buffer(file);
}

// The name under which the other records of a list follow the first one, at its level; empty for what is no list.
std::string name_of_followers(dd_entry *descriptor) {
    descriptor = resolved_entry(descriptor);
    if (descriptor->sub_count == 0) return "";
    const dd_entry *last = resolved_entry(&descriptor->sub_table[descriptor->sub_count - 1]);
    return last->flags & dd_chain ? last->name : "";
}

// What stands behind the first word, when that is this one.
const char *behind_word(const char *text, const std::string &word) {
    const bool has_word =
        !word.empty() && std::strncmp(text, word.c_str(), word.size()) == 0 && text[word.size()] == ' ';
    return has_word ? text + word.size() + 1 : nullptr;
}

// Goes to the next record, or list of records, with its declarations, behind the comments in front of it.
old_place find_record(ugc_file *file, int level, dd_entry *descriptor) {
    std::string follower = name_of_followers(descriptor); // in compact files, its number
    std::int64_t start;
    vzo_get_file_position(file->file, &start);
    old_place place = {start};
    bool is_begun = false, has_value = false;
    look_at_lines(file, [&](const char *line, std::int64_t end) {
        const bool is_value = *line != '#' && *line != '@';
        if (const char *number = *line == '@' ? behind_word(line + 1, follower) : nullptr)
            follower = std::to_string(leading_number(number));
        const char *name = line;
        const bool is_next = has_value && is_value && *line != '$' && leading_number(line, &name) <= level &&
                             !behind_word(name + 1, follower);
        place.is_last = !is_next && !ends_body(line);
        if (!place.is_last) return false;
        is_begun |= *line != '#';
        has_value |= is_value;
        if (is_value) place.end = end;
        if (!is_begun) start = end;
        return true;
    });
    vzo_set_file_position(file->file, start);
    place.end = std::max(place.end, start);
    return place;
}

// The line in which the waiting text ends.
old_place find_line(ugc_file *file) {
    std::int64_t position;
    vzo_get_file_position(file->file, &position);
    old_place place;
    look_at_lines(file, [&, text_end = position + file->fill](const char *line, std::int64_t end) {
        place = {end, false, *line == '#'};
        return end < text_end;
    });
    place.is_last = place.end < position + file->fill;
    return place;
}

// For whole lines: what ends within a line changes a part of it.
void write_last_lines(ugc_file *file) {
    const bool ends_line = file->fill > 0 && file->buffer[file->fill - 1] == '\n';
    if (!ends_line) return ugc_flush_buffer(file);
    const old_place place = find_line(file);
    std::int64_t position;
    vzo_get_file_position(file->file, &position);
    if (place.is_comment || place.is_last || place.end == position + file->fill) return fill_up(file, place);
    refuse_length(file);
}

} // namespace

int replace_record(ugc_file *file, int level, dd_entry *descriptor, const std::function<int()> &write) {
    if (file->replaces_record) return write(); // for a hook, which adds to the record
    if (file->compact && level > 0) refuse(file, "-other parts of this record use the names that this part declares");
    ugc_flush_buffer(file);
    const old_place place = find_record(file, level, descriptor);
    file->replaces_record = true;
    const int result = write();
    file->replaces_record = false;
    fill_up(file, place);
    return result;
}

// Storing

static bool copy_back(ugc_file *file, KovFile *result) {
    std::int64_t length;
    if (vzo_unwind_file(file->file) != 0 || vzo_get_file_position(file->file, &length) != 0) return false;
    const bool is_compressed = file->plain_length >= 0;
    if (is_compressed) length = file->plain_length;
    if (vzo_rewind_file(file->file) != 0 || vzo_copy_data_bet_files(file->file, result, length) != 0) return false;
    if (!is_compressed || vzo_compress_and_copy(file->file, result) == 0) return true;
    dbg_err_syserr("ugc_close_edit", "Could not compress the file %s\n", to_narrow(file->name.c_str()).c_str());
    return false;
}

static bool store(ugc_file *file) {
    KovFile result;
    std::optional<file_replacement> replacement;
    vzo_copy_kov_file(file->file, &result);
    if (!open_replacement(&result, &replacement)) return false;
    const bool is_copied = copy_back(file, &result);
    return close_replacement(&result) && is_copied && replacement->finish();
}

int ugc_close_edit(ugc_file *file) {
    if (!file) return 99;
    if (file->mode != ugc_edits) return 0;
    write_last_lines(file);
    const bool is_stored = !file->has_failed && store(file);
    return free_data_file(file) == 0 && is_stored;
}
