// The record through which the file layer names files and directories. Filling one from a name is name_parser.h,
// writing it as a name name_writer.h, joining paths path_arithmetic.h, opening and reading file_io.h.
#pragma once
#include "base/text_destination.h"

#include <cstdint>
#include <cstdio>

// What the operations on records answer.
enum VZO_E {
    VZO_E_NO_ERROR = 0,
    VZO_E_ERROR = 1,         // a call of the operating system failed
    VZO_E_NOT_FOUND = 2,     // the file, or the version asked for, does not exist
    VZO_E_CANT_OPEN = 3,     // on another host, already open, or a wrong mode
    VZO_E_INVALID_NAME = 4,  // a name can't be built, or is too long
    VZO_E_QUIT = 5,          // the end of the file or directory
    VZO_E_NO_SPACE = 6,      // no memory for a record
    VZO_E_NO_ACCESS = 7,     // no permission, or a directory that can't be read
    VZO_E_NOT_ALLOWED = 8,   // not on an open file, one of another host, or the version of a plain file
    VZO_E_INVALID_INPUT = 9, // a wrong argument, or a name that can't be parsed
    VZO_E_INACTIVE = 10,     // the file is not open
    VZO_E_NOT_VALID = 11,    // no record, a damaged one, or one of the wrong kind
    VZO_E_EXIST = 12,        // the target exists already
    VZO_E_CANT_WRITE = 13,   // a directory or a text can't be written
    VZO_E_ROOT_DIR = 14,     // the root has no parent; an absolute path can't be appended
};
const char *vzo_error_to_string(int code); // the name of the code; null for any other number

// Besides these, obj_type holds the object types of object_types.h.
constexpr int vzo_unclassified = -4, vzo_directory = -5, vzo_plain_file = -6;

// The versions of a file that an operation is about. Not every operation takes every mode.
enum vzo_version_mode {
    vzo_own_version = 0, // the version in the record
    vzo_highest_version = 1,
    vzo_new_version = 2, // one above the highest
    vzo_every_version = 3,
};

constexpr std::uint16_t kov_file_magic = 34922;
// In KovFile::flags, about the open file.
constexpr int kov_file_syncs_writes = 2, kov_file_is_new_version = 4, kov_file_has_lost_text = 8;

struct directory_listing; // directory_listing.h
struct lines_ahead;       // file_io.cpp

// A local `KovFile file;` is a valid empty record, and as good as an allocated one as long as it is closed before it
// goes. Take allocated ones for what outlives the call.
//
// The path consists of components that are followed by one blank each; a blank at its beginning makes it absolute, and
// "^" is the parent directory: "/usr/lib/../x/" is " usr lib ^ x ". A blank within a component is kept as "/". A file
// name of more than 31 characters stands behind the path's last blank, and name is then empty: read names with
// vzo_get_name.
struct KovFile {
    std::uint16_t magic = kov_file_magic;
    char host[32] = "";   // empty: this host
    char device[32] = ""; // empty on Unix
    char path[256] = "";
    char name[32] = "";
    char extension[4] = "";
    std::int16_t obj_type = vzo_unclassified;
    std::int16_t version = 0; // 0: none
    std::int16_t is_open = 0;
    int flags = 0;
    int encode = 0;                       // of the file's text; 0: the bytes as they are
    int fid = -1;                         // when opened with vzo_open
    lines_ahead *ahead = nullptr;         // what has been read from it for the next lines
    std::FILE *stream = nullptr;          // when opened with vzo_fopen
    directory_listing *listing = nullptr; // when opened with vzo_open_dir
};

// Whether there is a record, and an undamaged one: every operation looks first.
inline bool kov_file_is_valid(const KovFile *rec) {
    return rec && rec->magic == kov_file_magic;
}

// Allocated records stay in a list until they are freed, which clears the caller's variable. An open record and that
// of the current directory can't be freed.
int vzo_alloc_kov_file(KovFile **rec);
int vzo_free_kov_file(KovFile **rec);
int vzo_copy_kov_file(const KovFile *from, KovFile *to); // the copy is not open

// Text that does not fit the caller's array is refused with VZO_E_INVALID_NAME.
int vzo_get_host(const KovFile *rec, narrow_destination host);
int vzo_get_device(const KovFile *rec, narrow_destination device);
int vzo_get_path(const KovFile *rec, narrow_destination path); // as in "/usr/x/"; empty when there is none
int vzo_get_name(const KovFile *rec, narrow_destination name); // without extension and version
int vzo_get_extension(const KovFile *rec, narrow_destination extension);
int vzo_get_obj_type(const KovFile *rec); // -1 for an invalid record
int vzo_get_encode(const KovFile *rec);
int vzo_file_is_open(const KovFile *rec);

int vzo_put_host(KovFile *rec, const char *host);
int vzo_put_device(KovFile *rec, const char *device);
int vzo_put_path(KovFile *rec, const char *path); // in Unix, DOS or VMS form
int vzo_put_name(KovFile *rec, const char *name);
int vzo_put_extension(KovFile *rec, const char *extension); // also decides the type
int vzo_put_version(KovFile *rec, int version);
int vzo_put_encode(KovFile *rec, int encode);

// Also changes the extension to that of the type. vzo_directory makes the file name the last component of the path.
int vzo_put_obj_type(KovFile *rec, int type);

// The record of the current directory belongs to the file layer and follows every change of the directory.
KovFile *vzo_get_cur_dir();
KovFile *get_Cur_Dir();
int vzo_chdir(const KovFile *dir);
int vzo_get_home_dir(KovFile *out); // an empty record without HOME

// The same information in wide characters, with the path in the operating system's form.
struct kov_obj_info {
    wchar_t name[80];
    wchar_t extension[10];
    wchar_t path[256];
    wchar_t device[20];
    wchar_t host[80];
    int version;
};
int vzo_to_kov_obj_info(const KovFile *rec, kov_obj_info *info);
int kov_obj_info_to_vzo(const kov_obj_info *info, KovFile *rec);

// Print one record, all allocated ones, and the open ones among them.
int dump_kov_file(const KovFile *rec, const KovFile *curdir);
int vzo_file_dump();
int vzo_open_file_dump();
