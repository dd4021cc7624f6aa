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

#include <cstdio>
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
    ugc_flush_buffer(file);
    const bool is_stored = !file->has_failed && store(file);
    return free_data_file(file) == 0 && is_stored;
}
