/*
 * Opens data files for reading, wherever they are: a remote file is fetched into a temporary one,
 * a compressed one is read from an uncompressed copy, and a link is followed to its target. For
 * each file in such a chain, the stream is opened and the header read; for data, begin_body then
 * prepares the body. A handle that can't be used is freed before the next file is tried or null is
 * returned.
 */
#include "datafile/data_file_input.h"

#include "base/function_registry.h"
#include "datafile/data_file_header.h"
#include "datafile/data_file_settings.h"
#include "datafile/data_file_stream.h"
#include "datafile/line_input.h"
#include "files/compress/compressed_files.h"
#include "files/vzo/file_io.h"
#include "files/vzo/file_management.h"
#include "files/vzo/path_arithmetic.h"

// The function bound for it copies the file of another host into a temporary one.
static bool fetch(ugc_file *file, const KovFile *rec) {
    using fetch_function = int(const KovFile *, int, KovFile *, int);
    constexpr char function[] = "kovrem_copy_update_file";
    KovFile copy;
    if (!kov_is_bound(function) || vzo_make_temp_file(&copy, rec->obj_type) != 0) return false;
    // The fetched file is opened only after a complete copy. If either step fails, the temporary
    // file is deleted here, as the handle doesn't refer to it as remote.
    const bool is_open = kov_call_as<fetch_function>(function)(rec, 0, &copy, 0) == 0 && open_for_reading(file, &copy);
    if (!is_open) vzo_delete_file(&copy, vzo_own_version);
    file->is_remote = is_open;
    return is_open;
}

static ugc_file *open_stream(const KovFile *rec) {
    ugc_file *file = new ugc_file;
    const bool is_open = vzo_is_local(rec) == 1 ? open_for_reading(file, rec) : fetch(file, rec);
    // A compressed file is of use only if its uncompressed copy could be made.
    if (is_open && (is_file_compressed(file->file) != 1 || read_uncompressed_copy(file))) return file;
    free_data_file(file);
    return nullptr;
}

// For the general types, the caller gets the file directly behind the header. The history lines
// are also left alone when has_inst_path holds for a type with an instance path. Otherwise a
// failure to read them frees the handle.
static ugc_file *begin_body(ugc_file *file, int data_type, ugc_history_line **versions, ugc_history_line **sequences) {
    if (data_type == ugc_any_type || data_type == ugc_any_linked_type) return file;
    if (has_instance_path(data_type) && has_inst_path()) return file;
    if (ugc_get_level_vers_seq(file, versions, sequences)) return file;
    free_data_file(file);
    return nullptr;
}

ugc_file *ugc_vzo_open_input(const KovFile *rec, int data_type, ugc_history_line **versions,
                             ugc_history_line **sequences, int *language, void *metadata, ugc_input_hook *header_hook,
                             int *sub_class) {
    // The loop opens up to nine files, the first one and the targets of eight links. If the ninth
    // is a link as well, the result is null.
    constexpr int most_links = 8; // they may lead in a circle
    if (!kov_file_is_valid(rec)) return nullptr;
    header_requests requests = {language, metadata, header_hook, sub_class};
    KovFile source = *rec;
    for (int links = 0; links <= most_links; links++) {
        set_ugc_file_read_status(0);
        ugc_file *file = open_stream(&source);
        if (!file) return nullptr;
        std::wstring target;
        const header_kind kind = ugc_read_header(file, data_type, requests, &target);
        if (kind == header_kind::data) return begin_body(file, data_type, versions, sequences);
        const bool has_target = kind == header_kind::link && !target.empty();
        // ugc_any_type gets the link itself, while ugc_any_linked_type goes on to the target.
        if (has_target && data_type == ugc_any_type) return file;

        free_data_file(file);
        // Emptied so that nothing of the link's record gets into that of the target.
        source = {};
        if (!has_target || !name_to_record(target.c_str(), &source)) return nullptr;
        set_loading_link_file(1);
        // The metadata stays as the first file's header gave it; the other requests are answered
        // again by the target.
        requests.metadata = nullptr;
    }
    return nullptr;
}

ugc_file *ugc_open_input(const wchar_t *name, int data_type, ugc_history_line **versions, ugc_history_line **sequences,
                         int *language, void *metadata, ugc_input_hook *header_hook, int *sub_class) {
    KovFile rec;
    if (!name_to_record(name, &rec)) return nullptr;
    return ugc_vzo_open_input(&rec, data_type, versions, sequences, language, metadata, header_hook, sub_class);
}

int ugc_close_input(ugc_file *file) {
    return file ? free_data_file(file) : -1;
}

// The text belongs to the handle, and is gone when that is closed.
const wchar_t *ugc_get_filename(const ugc_file *file) {
    return file->name.c_str();
}
