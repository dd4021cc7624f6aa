#include "datafile/data_file_stream.h"

#include "base/function_registry.h"
#include "base/memory_blocks.h"
#include "base/text_conversions.h"
#include "files/compress/compressed_files.h"
#include "files/vzo/file_io.h"
#include "files/vzo/file_management.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"

#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

bool name_to_record(const wchar_t *name, KovFile *rec) {
    return name && vzo_parse_to_kov_file(rec, to_narrow(name).c_str()) == 0;
}

// Opening a pipe would wait until somebody writes to it, unless it is opened like this.
bool open_regular_file(KovFile *rec, int version_mode) {
    if (vzo_open(rec, version_mode, O_RDONLY | O_NONBLOCK, 0) != 0) return false;
    struct stat status;
    const bool is_regular = fstat(rec->fid, &status) == 0 && S_ISREG(status.st_mode);
    std::FILE *stream = is_regular ? fdopen(rec->fid, "r") : nullptr;
    if (!stream) {
        vzo_close(rec);
        return false;
    }
    rec->stream = stream;
    rec->fid = -1;
    return true;
}

bool open_for_reading(ugc_file *file, const KovFile *rec) {
    vzo_alloc_kov_file(&file->file);
    vzo_copy_kov_file(rec, file->file);
    const bool is_open = open_regular_file(file->file, vzo_own_version) ||
                         (rec->version == 0 && open_regular_file(file->file, vzo_highest_version));
    char name[vzo_name_room];
    if (!is_open || vzo_get_file_name(file->file, vzo_os_parts, name) != 0) return false;
    file->name = to_wide(name);
    return true;
}

bool read_uncompressed_copy(ugc_file *file) {
    std::int64_t position;
    if (file->uncompressed_copy || vzo_get_file_position(file->file, &position) != 0) return false;
    KovFile *copy = compress_fopen_read(file->name.c_str(), &file->uncompressed_copy);
    if (!copy) return false;
    vzo_close(file->file);
    vzo_free_kov_file(&file->file);
    file->file = copy;
    return vzo_set_file_position(copy, position) == 0;
}

// Relative names lead elsewhere when the program changes its directory meanwhile.
bool open_replacement(KovFile *rec, std::optional<file_replacement> *replacement, bool is_new) {
    char name[vzo_name_room];
    const int parts = is_new ? vzo_directory_parts : vzo_os_parts;
    if (vzo_get_obj_type(rec) == vzo_directory || vzo_get_file_name(rec, parts, name) != 0) return false;
    const int fd = replacement->emplace(std::filesystem::absolute(name).c_str()).fd;
    if (fd < 0) return false;
    rec->stream = fdopen(fd, "w");
    rec->is_open = rec->stream != nullptr;
    if (!rec->is_open) close(fd);
    return rec->is_open;
}

// Devices have no disk.
static bool is_on_disk(const KovFile *rec) {
    return fsync(fileno(rec->stream)) == 0 || errno == EINVAL;
}

bool close_replacement(KovFile *rec, bool is_new) {
    const bool is_written = vzo_flush_file(rec) == 0 && (is_new || is_on_disk(rec));
    return vzo_close(rec) == 0 && is_written;
}

int ugc_release_file(ugc_file *file) {
    if (std::exchange(file->contents_flag, 0)) kov_call_as<int(ugc_file *)>("ugc_free_toc")(file);
    int code = 0;
    if (file->file && file->file->is_open) {
        if (file->compression) vzo_compress_done(file->file, &file->compression);
        const char *mode = file->mode == ugc_reads ? "r" : "w";
        code = compress_fclose(file->file, file->name.c_str(), mode, file->uncompressed_copy);
        if (file->is_remote) vzo_delete_file(file->file, vzo_own_version);
    }
    relmem(&file->uncompressed_copy);
    return code;
}

int free_data_file(ugc_file *file) {
    const int code = ugc_release_file(file);
    vzo_free_kov_file(&file->file);
    delete file;
    return code;
}
