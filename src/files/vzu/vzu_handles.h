// Buffered handles on disk files, pipes and sockets, with one set of calls for all of them.
//
//     vzu_handle *file;
//     int status = vzu_fopen("a.txt", vzu_open_read, vzu_text, 1024, &file);
//     while (status == vzu_success && (status = vzu_fgets(file, line, sizeof line)) == vzu_success) ...
//     vzu_fclose(&file);
//
// A handle for both reading and writing needs vzu_fseek or vzu_fflush between the two. Text that is read loses its
// carriage returns. Paths may have any separators (vzu_paths.h).
#pragma once
#include "base/format_args.h"
#include "base/text_destination.h"
#include "files/vzu/vzu_status.h"

#include <cstdint>

enum vzu_kind { vzu_disk_file = 1, vzu_pipe_end = 2, vzu_inet_socket = 3 };
enum vzu_data_kind { vzu_text = 1, vzu_binary = 2 };
enum vzu_state { vzu_reading = 1, vzu_writing = 2, vzu_neutral = 3 };

enum vzu_access {
    vzu_for_reading = 1,
    vzu_for_writing = 2,
    vzu_keeps_descriptor = 32, // vzu_fclose leaves the descriptor open
};

enum vzu_open_type {
    vzu_open_read = 1,
    vzu_open_write = 2, // without truncating
    vzu_open_read_write = 3,
    vzu_open_new = 6,
    vzu_open_read_write_new = 7,
    vzu_open_append = 10,
    vzu_open_read_append = 11,
    vzu_create = 16, // fails when the file exists; makes no handle
};

struct vzu_handle {
    int kind;
    int data_kind;
    char *path; // absolute; null unless it is a disk file
    int access;
    char *buffer;
    int buffer_size;
    int fill;     // reading: bytes not yet delivered; writing: the end of the buffered data
    int position; // reading: the next byte to deliver; writing: the bytes already written out
    int state;
    int descriptor; // -1 for sockets
    int socket;     // -1 for others
};

// What the system knows the file by: for polling, and for handing it to other programs.
inline int vzu_descriptor_of(const vzu_handle *handle) {
    return handle->kind == vzu_inet_socket ? handle->socket : handle->descriptor;
}

int vzu_fopen(const char *path, int type, int data_kind, int buffer_size, vzu_handle **handle);

// Wraps a descriptor, or a socket; the other one is -1. access holds the bits of vzu_access. Returns the descriptor;
// handle is null when the arguments don't fit together.
int vzu_fdopen(int descriptor, int socket, const char *path, int access, int kind, int data_kind, int buffer_size,
               vzu_handle **handle);

int vzu_fclose(vzu_handle **handle); // clears the variable, also when the last data can't be written
int vzu_fflush(vzu_handle *handle);

// A read of a pipe or socket may bring less than size bytes. count receives what came, also together with
// vzu_end_of_file.
int vzu_fread(vzu_handle *handle, int size, int *count, void *buffer);
int vzu_fgetc(vzu_handle *handle, char *ch);

// A line with its newline. At the end of the file the buffer holds the rest, which may be an unfinished line; a line
// that does not fit gives vzu_too_long.
int vzu_fgets(vzu_handle *handle, char *buffer, int size);

int vzu_fwrite(vzu_handle *handle, int length, const void *data);
int vzu_fputc(vzu_handle *handle, char ch);
int vzu_fputs(vzu_handle *handle, const char *text);
int vzu_vfprintf(vzu_handle *handle, const char *format, format_args args);
template <class... Arguments> int vzu_fprintf(vzu_handle *handle, const char *format, const Arguments &...args) {
    return vzu_vfprintf(handle, format, {format_arg(args)...});
}

// Only disk files have positions. whence is that of lseek.
int vzu_fseek(vzu_handle *handle, std::int64_t offset, int whence);
std::int64_t vzu_ftell(vzu_handle *handle); // -1 on failure
int vzu_ftruncate(vzu_handle *handle, std::int64_t length);
int vzu_get_path(const vzu_handle *handle, narrow_destination path);

// A list of the open files, for debugging: kept while collect is not null. The paths are copies, in a growable array.
void vzu_enable_dbg_collect(const void *collect);
char **vzu_dbg_list_open_files();
