#include "files/vzu/vzu_handles.h"

#include "base/formatter.h"
#include "base/memory_blocks.h"
#include "base/narrow_strings.h"
#include "base/pointer_lists.h"
#include "base/text_conversions.h"
#include "files/system/io.h"
#include "files/vzu/misuse.h"
#include "files/vzu/path_argument.h"
#include "files/vzu/vzu_permissions.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <unistd.h>

namespace {

constexpr int at_end = 8; // the bit of the open types that append

struct open_type {
    int type, flags;
};
constexpr open_type open_types[] = {
    {vzu_open_read, O_RDONLY},
    {vzu_open_write, O_WRONLY | O_CREAT},
    {vzu_open_read_write, O_RDWR | O_CREAT},
    {vzu_open_new, O_WRONLY | O_CREAT | O_TRUNC},
    {vzu_open_read_write_new, O_RDWR | O_CREAT | O_TRUNC},
    {vzu_open_append, O_WRONLY | O_CREAT},
    {vzu_open_read_append, O_RDWR | O_CREAT},
    {vzu_create, O_CREAT | O_EXCL | O_SYNC},
};

const open_type *find_open_type(int type) {
    const auto found = std::ranges::find(open_types, type, &open_type::type);
    return found == std::end(open_types) ? nullptr : found;
}

// The open files, for debugging

bool collects_open_files;
vzu_handle **open_files;

void list_open_file(vzu_handle *handle) {
    if (collects_open_files && handle->kind == vzu_disk_file) xar_alloc_or_append(&open_files, 1, 10, &handle);
}

void vzu_remove_from_dbg_list(const vzu_handle *handle) {
    if (!collects_open_files || handle->kind != vzu_disk_file) return;
    const int index = find_ptr_in_array(open_files, handle, xar_count_func(&open_files));
    if (index >= 0)
        xar_remove(&open_files, index, 1);
    else
        dbg_crash_msg("vzu_remove_from_dbg_list", "open file is not in dbg. list.");
}

} // namespace

void vzu_enable_dbg_collect(const void *collect) {
    collects_open_files = collect;
    if (!collect) xar_free(&open_files);
}

char **vzu_dbg_list_open_files() {
    char **paths = xar_alloc<char *>(0, 10);
    for (const vzu_handle *handle : xar_elements(open_files)) {
        char *path = mknewstr(handle->path);
        xar_append(&paths, 1, &path);
    }
    return paths;
}

// Opening and closing

int vzu_fopen(const char *path, int type, int data_kind, int buffer_size, vzu_handle **handle) {
    if (handle) *handle = nullptr;
    const open_type *how = find_open_type(type);
    if (!how) return report_misuse("vzu_fopen", "bad access %d", type);
    if (data_kind != vzu_text && data_kind != vzu_binary) return report_misuse("vzu_fopen", "Not text or binary file.");
    if (!handle && type != vzu_create) return report_misuse("vzu_fopen", "NULL VZ_File_Ptr");

    path_argument absolute_path; // first, so that no file is made when there can be no handle
    if (const int status = vzu_path_to_abs(path, absolute_path.text); status != vzu_success) return status;
    const int descriptor = open(system_path(path), how->flags | O_CLOEXEC, vzu_get_def_file_perm());
    if (descriptor < 0) return vzu_map_error();
    if (type == vzu_create) return close(descriptor) == 0 ? int{vzu_success} : vzu_map_error();

    if (type & at_end) lseek(descriptor, 0, SEEK_END);
    vzu_fdopen(descriptor, -1, absolute_path, type, vzu_disk_file, data_kind, buffer_size, handle);
    return vzu_success;
}

int vzu_fdopen(int descriptor, int socket, const char *path, int access, int kind, int data_kind, int buffer_size,
               vzu_handle **handle) {
    *handle = nullptr;
    if (kind == vzu_inet_socket && descriptor != -1)
        return report_misuse("vzu_fdopen", "h_file != VZ_NULL_Handle, while type = VZU_INET_Socket");
    if (kind != vzu_inet_socket && socket != -1)
        return report_misuse("vzu_fdopen", "h_file != VZ_NULL_Descriptor, while type != VZU_INET_Socket");
    auto file = getmem_records<vzu_handle>();
    *file = {.kind = kind,
             .data_kind = data_kind,
             .path = kind == vzu_disk_file ? mknewstr(path) : nullptr,
             .access = access,
             .buffer = buffer_size > 0 ? getmem_records<char>(buffer_size) : nullptr,
             .buffer_size = std::max(buffer_size, 0),
             .fill = 0,
             .position = 0,
             .state = vzu_neutral,
             .descriptor = descriptor,
             .socket = socket};
    list_open_file(file);
    *handle = file;
    return descriptor;
}

int vzu_fclose(vzu_handle **handle) {
    if (!handle || !*handle) return vzu_no_change;
    vzu_handle *file = *handle;
    *handle = nullptr;
    int status = vzu_fflush(file);
    const bool is_closed = (file->access & vzu_keeps_descriptor) || close(vzu_descriptor_of(file)) == 0;
    if (!is_closed && status == vzu_success) status = vzu_map_error();
    vzu_remove_from_dbg_list(file);
    for (char *memory : {file->path, file->buffer})
        rlsmem(memory);
    rlsmem(file);
    return status;
}

// Writing

namespace {

// A disk that becomes full takes a part. A partner takes all, or has gone.
ssize_t write_some(const vzu_handle *handle, const char *data, int length) {
    const int descriptor = vzu_descriptor_of(handle);
    if (handle->kind == vzu_disk_file) return write(descriptor, data, length);
    return write_to_partner(descriptor, data, length) ? length : -1;
}

// Goes on at *position, where an error leaves what could not be written.
int write_out(const vzu_handle *handle, const char *data, int length, int *position) {
    while (*position < length) {
        const ssize_t count = write_some(handle, data + *position, length - *position);
        if (count >= 0)
            *position += static_cast<int>(count);
        else if (errno != EINTR)
            return vzu_map_error();
    }
    return vzu_success;
}

// Read, but not delivered yet. After a flush, only pipes and sockets still have something.
bool has_read_ahead(const vzu_handle *handle) {
    return handle->state != vzu_writing && handle->fill > 0;
}

bool fits_buffer(const vzu_handle *handle, int length) {
    return !has_read_ahead(handle) && (handle->buffer_size - handle->fill) / 2 >= length;
}

} // namespace

int vzu_fflush(vzu_handle *handle) {
    if (!handle) return report_misuse("vzu_fflush", "NULL VZ_File_Ptr");
    if (handle->state == vzu_writing) {
        const int status = write_out(handle, handle->buffer, handle->fill, &handle->position);
        if (status != vzu_success) return status;
        handle->fill = handle->position = 0;
    } else if (handle->fill > 0 && lseek(vzu_descriptor_of(handle), -handle->fill, SEEK_CUR) >= 0) {
        handle->fill = 0; // the descriptor is where the reader is
    }
    handle->state = vzu_neutral;
    return vzu_success;
}

int vzu_fwrite(vzu_handle *handle, int length, const void *data) {
    if (!handle) return report_misuse("vzu_fwrite", "NULL VZ_File_Ptr");
    if (!(handle->access & vzu_for_writing))
        return report_misuse("vzu_fwrite", "write to a file which is not write-open.");
    if (handle->state == vzu_reading)
        return report_misuse("vzu_fwrite", "attempt to write after reading without fseek.");
    if (length <= 0) return vzu_success;

    if (!fits_buffer(handle, length)) {
        if (const int status = vzu_fflush(handle); status != vzu_success) return status;
    }
    if (!fits_buffer(handle, length)) {
        int position = 0;
        return write_out(handle, static_cast<const char *>(data), length, &position);
    }
    if (handle->state != vzu_writing) handle->position = 0; // where reading has come to an end
    std::memcpy(handle->buffer + handle->fill, data, length);
    handle->fill += length;
    handle->state = vzu_writing;
    return vzu_success;
}

int vzu_fputc(vzu_handle *handle, char ch) {
    return vzu_fwrite(handle, 1, &ch);
}

int vzu_fputs(vzu_handle *handle, const char *text) {
    return vzu_fwrite(handle, static_cast<int>(std::strlen(text)), text);
}

int vzu_vfprintf(vzu_handle *handle, const char *format, format_args args) {
    const char *text = kov_vsprintf(nullptr, format, args);
    return text ? vzu_fputs(handle, text) : report_misuse("vzu_vfprintf", "kov_vsprintf () failed.");
}

// Reading

namespace {

bool is_text(const vzu_handle *handle) {
    return handle->data_kind == vzu_text;
}

// The first such character of a text; its end when there is none.
const char *find(char ch, const char *text, const char *end) {
    const void *found = std::memchr(text, ch, end - text);
    return found ? static_cast<const char *>(found) : end;
}

// Delivers from the buffer, which may stop behind a newline. Returns the number of bytes, which does not count dropped
// carriage returns.
int take_from_buffer(vzu_handle *handle, char *target, int size, bool only_line = false) {
    const char *const first = handle->buffer + handle->position, *end = first + handle->fill, *next = first;
    if (only_line) end = std::min(find('\n', first, end) + 1, end);
    int done = 0;
    while (next < end && done < size) {
        const char *const last = next + std::min<std::ptrdiff_t>(end - next, size - done);
        const char *const stop = is_text(handle) ? find('\r', next, last) : last;
        std::memcpy(target + done, next, stop - next);
        done += static_cast<int>(stop - next);
        next = stop < last ? stop + 1 : stop;
    }
    handle->position += static_cast<int>(next - first);
    handle->fill -= static_cast<int>(next - first);
    return done;
}

int read_once(const vzu_handle *handle, char *target, int size, int *count) {
    const ssize_t length = read_some(vzu_descriptor_of(handle), target, size);
    *count = static_cast<int>(std::max<ssize_t>(length, 0));
    return length > 0 ? int{vzu_success} : length == 0 ? int{vzu_end_of_file} : vzu_map_error();
}

// Delivers what one more read brings: through the buffer, when that holds enough at a time. Text may bring nothing.
int read_more(vzu_handle *handle, char *target, int size, int *count) {
    if (handle->buffer_size / 2 < size) {
        const int status = read_once(handle, target, size, count);
        if (is_text(handle)) *count = static_cast<int>(std::remove(target, target + *count, '\r') - target);
        return status;
    }
    const int status = read_once(handle, handle->buffer, handle->buffer_size, &handle->fill);
    handle->position = 0;
    if (status == vzu_success) handle->state = vzu_reading;
    *count = take_from_buffer(handle, target, size);
    return status;
}

int check_reader(const vzu_handle *handle) {
    if (!handle) return report_misuse("vzu_fread", "NULL VZ_File_Ptr");
    if (!(handle->access & vzu_for_reading))
        return report_misuse("vzu_fread", "read from a file which is not read-open.");
    if (handle->state == vzu_writing) return report_misuse("vzu_fread", "attempt to read after write without an fseek");
    return vzu_success;
}

} // namespace

int vzu_fread(vzu_handle *handle, int size, int *count, void *buffer) {
    if (count) *count = 0;
    int status = check_reader(handle);
    if (status != vzu_success) return status;

    char *const target = static_cast<char *>(buffer);
    int done = take_from_buffer(handle, target, size);
    const bool waits_for_all =
        handle->kind == vzu_inet_socket && is_text(handle) && handle->buffer_size / 2 < size - done;
    for (int added = 0; status == vzu_success && done < size && (added == 0 || waits_for_all); done += added)
        status = read_more(handle, target + done, size - done, &added);
    if (count) *count = done;
    return status;
}

static bool has_more_at_hand(const vzu_handle *handle) {
    return handle && handle->state == vzu_reading && handle->fill > 0;
}

int vzu_fgetc(vzu_handle *handle, char *ch) {
    if (!has_more_at_hand(handle) || handle->buffer[handle->position] == '\r') return vzu_fread(handle, 1, nullptr, ch);
    *ch = handle->buffer[handle->position++];
    handle->fill--;
    return vzu_success;
}

int vzu_fgets(vzu_handle *handle, char *buffer, int size) {
    int status = vzu_success, length = 0;
    bool is_whole = false;
    while (!is_whole && length < size - 1) {
        if (has_more_at_hand(handle))
            length += take_from_buffer(handle, buffer + length, size - 1 - length, true);
        else if ((status = vzu_fgetc(handle, buffer + length)) == vzu_success)
            length++;
        else
            break;
        is_whole = length > 0 && buffer[length - 1] == '\n';
    }
    if (size > 0) buffer[length] = '\0';
    return status == vzu_success && !is_whole ? int{vzu_too_long} : status;
}

// Positions

int vzu_fseek(vzu_handle *handle, std::int64_t offset, int whence) {
    if (!handle) return report_misuse("vzu_fseek", "NULL VZ_File_Ptr");
    if (handle->kind != vzu_disk_file) return report_misuse("vzu_fseek", "attempt to seek on pipe");
    const int status = vzu_fflush(handle);
    if (status != vzu_success) return status;
    return lseek(handle->descriptor, offset, whence) >= 0 ? int{vzu_success} : vzu_map_error();
}

std::int64_t vzu_ftell(vzu_handle *handle) {
    if (!handle || handle->kind != vzu_disk_file) {
        dbg_crash_msg("vzu_ftell", handle ? "attempt to call on pipe." : "NULL VZ_File_Ptr");
        return -1;
    }
    const std::int64_t position = lseek(handle->descriptor, 0, SEEK_CUR);
    if (position < 0) return -1;
    return handle->state == vzu_writing ? position + handle->fill - handle->position : position - handle->fill;
}

int vzu_ftruncate(vzu_handle *handle, std::int64_t length) {
    if (!handle) return report_misuse("vzu_ftruncate", "NULL VZ_File_Ptr");
    if (handle->kind != vzu_disk_file) return report_misuse("vzu_ftruncate", "file must be text or binary");
    if (!(handle->access & vzu_for_writing)) return report_misuse("vzu_ftruncate", "file must be open for write");
    const int status = vzu_fflush(handle); // else what is buffered would come behind the new end
    if (status != vzu_success) return status;
    return ftruncate(handle->descriptor, length) == 0 ? int{vzu_success} : vzu_map_error();
}

int vzu_get_path(const vzu_handle *handle, narrow_destination path) {
    store_text(path, "");
    if (!handle) return report_misuse("vzu_get_path", "NULL VZ_File_Ptr");
    if (handle->kind != vzu_disk_file) return report_misuse("vzu_get_path", "Not a disk file.");
    return store_text(path, handle->path) ? vzu_success : vzu_too_long;
}
