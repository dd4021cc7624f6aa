/*
 * Writes data files and links so that a file appears under its name only when it is complete.
 * Opening chooses between a replacement beside the file and a temporary file for another host,
 * then writes the header; the body follows through the handle's buffer. Closing writes the end,
 * and puts the file in place or sends it only if nothing has failed. Links are written in one go,
 * by the same way of replacement.
 */
#include "datafile/data_file_output.h"

#include "base/function_registry.h"
#include "base/language.h"
#include "base/text_conversions.h"
#include "datafile/data_file_header.h"
#include "datafile/data_file_settings.h"
#include "datafile/data_file_stream.h"
#include "datafile/header/data_types.h"
#include "datafile/header/object_header.h"
#include "datafile/line_output.h"
#include "datafile/record_writer.h"
#include "datafile/value_text.h"
#include "files/compress/compressed_files.h"
#include "files/vzo/file_io.h"
#include "files/vzo/file_management.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/path_arithmetic.h"
#include "files/vzo/versions.h"

#include <cstring>
#include <utility>

// Opening

// A file on another host is written here first, and sent when it is closed.
static bool open_output_stream(ugc_file *file, const KovFile *rec) {
    vzo_alloc_kov_file(&file->file);
    vzo_copy_kov_file(rec, file->file);
    file->is_remote = vzo_is_local(rec) != 1;
    char name[vzo_name_room];
    if (file->is_remote) {
        // The destination is kept for send, because vzo_make_temp_file turns file->file into the
        // temporary file.
        file->remote = *file->file;
        if (vzo_get_neutral_name(rec, name) != 0) return false;
        file->name = to_wide(name);
        return vzo_make_temp_file(file->file, rec->obj_type) == 0 && vzo_fopen(file->file, vzo_own_version, "w") == 0;
    }
    // A new version is made when the record leaves the number at 0, unless the type is a plain
    // file or the setting asks for this very version.
    file->is_new_version = !get_ugc_force_this_version() && rec->obj_type != vzo_plain_file && rec->version == 0;
    if (file->is_new_version && choose_version(file->file, vzo_new_version) != 0) return false;
    if (vzo_get_file_name(file->file, vzo_os_parts, name) != 0) return false;
    file->name = to_wide(name);
    return open_replacement(file->file, &file->replacement, file->is_new_version);
}

ugc_file *ugc_vzo_open_output(const KovFile *rec, int data_type, int data_version, void *hook_argument, void *metadata,
                              ugc_output_hook *header_hook) {
    // The form is taken from the settings once and kept in the handle, from which ugc_write_header
    // copies it.
    const data_file_form form = take_default_form();
    ugc_file *file = new ugc_file;
    file->mode = ugc_writes;
    file->compact = form.compact;
    file->float_form = form.float_form;
    file->data_version = data_version;
    file->write_id = ugc_increment_write_id();
    file->buffer = std::make_unique<char[]>(ugc_output_room);
    ugc_set_floating_format(file->float_form);
    set_ver_num(data_version);
    // The handle has a buffer of its own, so the stream needs none.
    const bool is_open = open_output_stream(file, rec) && vzo_unbuffer(file->file) == 0;
    const bool has_header = data_type != ugc_without_header;
    if (!is_open || (has_header && !ugc_write_header(file, data_type, hook_argument, metadata, header_hook))) {
        free_data_file(file);
        return nullptr;
    }
    // Set after the header is written, which therefore stays readable without uncompressing.
    file->is_compressed = get_compress_output_files() && !has_inst_path();
    return file;
}

ugc_file *ugc_open_output(const wchar_t *name, int data_type, int data_version, void *hook_argument, void *metadata,
                          ugc_output_hook *header_hook) {
    KovFile rec;
    if (!name_to_record(name, &rec)) return nullptr;
    return ugc_vzo_open_output(&rec, data_type, data_version, hook_argument, metadata, header_hook);
}

// Returns the number given last, and lets the count start again from 0.
int reset_name_id_count(ugc_file *file) {
    return std::exchange(file->name_id, 0);
}

// Closing

static void write_end(ugc_file *file) {
    if (get_ugc_write_tail()) {
        ugc_append_text(file, "#END_OF_UGC\n");
        // load_user_data gets the stream too, so the marker must have left the buffer before
        // anything is written there directly.
        ugc_flush_buffer(file);
        kov_call_as<int(ugc_file *, KovFile *)>("load_user_data")(file, file->file);
    }
    ugc_flush_buffer(file);
    // Compression ends after the last flush, when no more bytes can come. If that fails, the file
    // is marked, and ugc_close_output doesn't store it.
    if (file->compression && vzo_compress_done(file->file, &file->compression) != 0) ugc_fail(file);
}

// finish_free_version reports success with 0, and finish with true.
static bool put_in_place(ugc_file *file) {
    return file->is_new_version ? finish_free_version(file->file, &*file->replacement) == 0
                                : file->replacement->finish();
}

static bool send(ugc_file *file) {
    constexpr char function[] = "rem_fcopy";
    using send_function = int(KovFile *, int, KovFile *, int);
    // The other function works on the temporary file, so what the stream still holds must be
    // flushed first. Without a bound function the result is false, and closing the file fails.
    return kov_is_bound(function) && vzo_flush_file(file->file) == 0 &&
           kov_call_as<send_function>(function)(file->file, 0, &file->remote, 0) == 0;
}

// The storage error is shared by the whole program. One from before is set aside, so that it isn't
// taken for a failure of this closing, and is set again at the end.
int ugc_close_output(ugc_file *file) {
    if (!file) return -1;
    const bool has_earlier_error = get_top_level_storage_error();
    unset_top_level_storage_error();
    write_end(file);
    // Read after write_end, as the last flush and the end of the compression can fail too.
    bool is_stored = !file->has_failed && !get_top_level_storage_error();
    if (file->is_remote)
        is_stored = is_stored && send(file);
    else
        is_stored = close_replacement(file->file, file->is_new_version) && is_stored && put_in_place(file);
    // The handle is freed in any case, and a failure there counts as well.
    if (free_data_file(file) != 0) is_stored = false;
    if (has_earlier_error) set_top_level_storage_error();
    return is_stored ? 0 : -1;
}

// Links

// A header in the format of the target's, when that can be read.
static int format_for_link_to(const wchar_t *target) {
    // Falls back to 1 when the target can't be opened, has no header, gives fewer than three
    // values or has no positive format. A target with format 4 and six values gives 4; with two
    // values it gives 1. A target that is a link itself also counts, since its length is negative
    // but not 0.
    KovFile file;
    char text[longest_header];
    object_header header;
    if (!name_to_record(target, &file) || !open_regular_file(&file, vzo_own_version)) return 1;
    const int length = file_get_header(target, &file, text, nullptr, nullptr);
    // The header is in text by now, so the file can be closed before it is parsed.
    vzo_close(&file);
    return length != 0 && parse_file_header_lines(text, &header, nullptr) >= 3 && header.format > 0 ? header.format : 1;
}

// Returns 1 when the link is in place, else 0. The version in its header says that the target
// stands on the line behind it.
int ugc_write_new_link_file(const wchar_t *name, int data_type, int language, int float_form, int compact,
                            void *metadata, const wchar_t *target) {
    const char *data_type_name = find_dname(data_type);
    const std::string target_name = to_narrow(target);
    // Readers open links of a known type only, and take the first word of the line for the target.
    if (!data_type_name || target_name.find_first_of(" \t\r\n") != target_name.npos) return 0;
    object_header header = {.format = format_for_link_to(target),
                            .data_version = ugc_target_behind_header,
                            .long_term_number = -1,
                            .language = language,
                            .float_form = float_form,
                            .compact = compact};
    std::strcpy(header.data_type_name, data_type_name);

    KovFile file;
    std::optional<file_replacement> replacement;
    if (!name_to_record(name, &file) || !open_replacement(&file, &replacement)) return 0;
    const std::string text = make_file_header_lines(header, metadata) + "\n" + target_name + "\n";
    const bool is_written = vzo_fputs(&file, text.c_str()) == 0;
    // Closing comes first, so that it happens after a failed write too; finish runs only when both
    // went well, and until then nothing takes the name.
    return close_replacement(&file) && is_written && replacement->finish();
}
