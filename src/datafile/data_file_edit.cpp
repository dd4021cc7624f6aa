/*
 * Edits a data file through an uncompressed temporary copy, whose stream takes the place of the
 * file's own in the handle. Callers overwrite bytes in that copy, and replace_record and
 * write_last_lines see to it that old and new text end at the same place, with comments as
 * filling. The names that the old record declared pass from there to next_name_id through
 * used_names and free_name_ids. A refusal marks the handle as failed, and ugc_close_edit then
 * leaves the file as it was. Otherwise it writes a replacement and puts that in place under a
 * lock, if the file is still unchanged.
 */
#include "datafile/data_file_edit.h"

#include "base/diagnostics.h"
#include "base/text_conversions.h"
#include "datafile/data_file_header.h"
#include "datafile/data_file_settings.h"
#include "datafile/data_file_stream.h"
#include "datafile/line_input.h"
#include "datafile/line_output.h"
#include "datafile/old_places.h"
#include "datafile/record_writer.h"
#include "datafile/value_text.h"
#include "files/compress/compressed_files.h"
#include "files/vzo/file_io.h"
#include "files/vzo/file_management.h"
#include "files/vzo/name_writer.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <string>
#include <sys/stat.h>
#include <unistd.h>

// Writing

namespace {

// The caller goes on after a refusal; the mark makes ugc_close_edit skip the storing.
void refuse(ugc_file *file, const char *reason) {
    ugc_fail(file);
    ugc_error(file, reason);
}
void refuse_length(ugc_file *file) {
    refuse(file, "-what was written is not as long as what stood there");
}

// Readers pass over comments, and over carriage returns in front of a newline.
void fill_up(ugc_file *file, const old_place &place) {
    // With its newline, so a filling line stays below ugc_longest_line.
    constexpr std::int64_t longest_comment = 1000;
    ugc_flush_buffer(file);
    std::int64_t position;
    vzo_get_file_position(file->file, &position);
    // Text may run past the old end only where nothing follows that it would overwrite.
    if (position > place.end && !place.is_last) return refuse_length(file);
    // A comment takes at least two bytes, "#" and the newline. For a single byte, the newline just
    // written is overwritten by "\r\n": with an end of 100 and a position of 99, these go to 98
    // and 99.
    if (place.end - position == 1) {
        vzo_set_file_position(file->file, position - 1);
        ugc_append_text(file, "\r\n");
    }
    for (std::int64_t rest = place.end - position; rest > 1;) {
        std::int64_t length = std::min(rest, longest_comment);
        // No single byte may be left over, as no comment fits there. Of 1001 bytes, the first
        // comment takes 999 and the second the other 2.
        if (rest - length == 1) length--;
        ugc_append_text(file, '#' + std::string(static_cast<std::size_t>(length - 2), ' ') + '\n');
        rest -= length;
    }
    ugc_flush_buffer(file);
}

// For whole lines: what ends within a line changes a part of it.
void write_last_lines(ugc_file *file) {
    // An empty buffer counts as a part of a line too, and flushing it does no harm.
    const bool ends_line = file->fill > 0 && file->buffer[file->fill - 1] == '\n';
    if (!ends_line) return ugc_flush_buffer(file);
    // The old line is looked up while the new text is still in the buffer, since flushing would
    // overwrite it. 40 bytes at position 200 must meet an old line that ends at 240, unless that
    // is a comment or the last one, which fill_up can deal with.
    const old_place place = find_line(file);
    std::int64_t position;
    vzo_get_file_position(file->file, &position);
    if (place.is_comment || place.is_last || place.end == position + file->fill) return fill_up(file, place);
    refuse_length(file);
}

} // namespace

// Lines still in the buffer belong in front of the record, so they go out before the old one is
// looked up. While write runs, replaces_record lets nested calls pass straight through and makes
// next_name_id reuse the old numbers. Afterwards, fill_up covers what is left of the old record.
int replace_record(ugc_file *file, int level, dd_entry *descriptor, const std::function<int()> &write) {
    if (file->replaces_record) return write(); // for a hook, which adds to the record
    if (file->compact && level > 0) refuse(file, "-other parts of this record use the names that this part declares");
    write_last_lines(file);
    const old_place place = find_record(file, level, descriptor);
    if (place.is_within_line) refuse(file, "-a record can't begin within a line");
    if (file->has_failed) return -1; // nothing will be stored
    file->replaces_record = true;
    const int result = write();
    file->replaces_record = false;
    // next_name_id takes a name off this list when the new record declares it again. One that
    // remains would leave later lines with a number that nothing declares.
    if (!file->used_names.empty()) refuse(file, "-lines behind this record use names that it doesn't declare any more");
    fill_up(file, place);
    return result;
}

// Outside a record, a declaration written over another one keeps the number found there; 0 means
// that there is none, and the count goes on.
int next_name_id(ugc_file *file, const std::string &name) {
    if (!file->replaces_record) {
        const int declared = number_written_over(file, name);
        return declared ? declared : ++file->name_id;
    }
    // Lines behind the record refer to these names by number, so a name among them must get its
    // old number back.
    std::vector<ugc_declaration> &used = file->used_names;
    if (const auto same = std::ranges::find(used, name, &ugc_declaration::name); same != used.end()) {
        const int id = same->id;
        used.erase(same);
        return id;
    }
    // Numbers that nobody else uses are given out again before new ones. With 7 and 9 free, the
    // first two new names get these, and the third raises name_id.
    std::vector<int> &free = file->free_name_ids;
    if (free.empty()) return ++file->name_id;
    const int id = free.front();
    free.erase(free.begin());
    return id;
}

// Opening

// Copies the file, uncompressed, into one without a name, which is gone when it is closed. In the handle, that takes
// the place of the file, whose name stays.
static bool open_working_copy(ugc_file *file) {
    KovFile copy;
    vzo_copy_kov_file(file->file, &copy);
    copy.stream = std::tmpfile();
    copy.is_open = copy.stream != nullptr;
    // A second descriptor outlives the closing of the stream below. It keeps the opened file
    // identifiable for is_unchanged, even if another file takes its name.
    file->original.emplace(fcntl(fileno(file->file->stream), F_DUPFD_CLOEXEC, 0));
    fstat(*file->original, &file->original_status);
    std::int64_t plain_length, length = 0;
    const bool is_compressed = vzo_is_compressed(file->file, &plain_length) == 1;
    vzo_rewind_file(file->file);
    int code;
    if (is_compressed) {
        // Being 0 or more, this also tells copy_back to compress the file again.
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
    // The header has just told whether the file is compact, so this can't come earlier.
    if (file->compact) note_declarations(file);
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

// Storing

static bool copy_back(ugc_file *file, KovFile *result) {
    // The working copy's end gives the length. Of a file that was compressed, the first
    // plain_length bytes are copied as they are, and vzo_compress_and_copy adds the rest from
    // there.
    std::int64_t length;
    if (vzo_unwind_file(file->file) != 0 || vzo_get_file_position(file->file, &length) != 0) return false;
    const bool is_compressed = file->plain_length >= 0;
    if (is_compressed) length = file->plain_length;
    if (vzo_rewind_file(file->file) != 0 || vzo_copy_data_bet_files(file->file, result, length) != 0) return false;
    if (!is_compressed || vzo_compress_and_copy(file->file, result) == 0) return true;
    dbg_err_syserr("ugc_close_edit", "Could not compress the file %s\n", to_narrow(file->name.c_str()).c_str());
    return false;
}

// Whether the file is still the one that was opened, with what it held then.
static bool is_unchanged(const ugc_file *file) {
    char name[vzo_name_room];
    const struct stat &then = file->original_status;
    struct stat now;
    // A file put in its place shows as a different one under the name; one written to directly
    // shows by its size or its time, compared down to nanoseconds.
    const bool is_same = vzo_get_file_name(file->file, vzo_os_parts, name) == 0 &&
                         is_same_file(*file->original, name) && fstat(*file->original, &now) == 0 &&
                         now.st_size == then.st_size && now.st_mtim.tv_sec == then.st_mtim.tv_sec &&
                         now.st_mtim.tv_nsec == then.st_mtim.tv_nsec;
    if (!is_same) ugc_error(file, "-somebody else has changed the file meanwhile");
    return is_same;
}

// Only one edit at a time may see that its file is unchanged, and then replace it. Files have locks of their own, which
// replacing them may need. Whoever holds this one for long does something else with the directory.
static descriptor lock_directory(const KovFile *rec) {
    char name[vzo_name_room];
    const bool has_name = vzo_get_file_name(rec, vzo_directory_parts, name) == 0 && *name;
    descriptor directory(open(has_name ? name : ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    get_lock(directory, std::chrono::seconds(2));
    return directory;
}

// The copying, which can take long, is done before the lock is taken. The lock then lasts until
// the return, so that it covers both the comparison and the replacement.
static bool store(ugc_file *file) {
    KovFile result;
    std::optional<file_replacement> replacement;
    vzo_copy_kov_file(file->file, &result);
    if (!open_replacement(&result, &replacement)) return false;
    const bool is_copied = copy_back(file, &result);
    // Closing comes first in the condition, so the stream is closed after a failed copy too.
    if (!close_replacement(&result) || !is_copied) return false;
    const descriptor lock = lock_directory(file->file);
    return is_unchanged(file) && replacement->finish();
}

// A handle that wasn't opened for editing gives 0 and stays open.
int ugc_close_edit(ugc_file *file) {
    if (!file) return 99;
    if (file->mode != ugc_edits) return 0;
    // This can still refuse the last line, so has_failed is tested after it.
    write_last_lines(file);
    const bool is_stored = !file->has_failed && store(file);
    // The handle is freed whether or not the file was stored.
    return free_data_file(file) == 0 && is_stored;
}
