#include "files/vzo/kov_file.h"

#include "base/memory_blocks.h"
#include "base/name_patterns.h"
#include "base/slot_pools.h"
#include "base/text_codec.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/vzo/kov_file_fields.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/object_types.h"
#include "files/vzo/path_arithmetic.h"
#include "files/vzo/path_form.h"
#include "files/vzo/vzo_trace.h"

#include <cstdlib>
#include <cstring>
#include <iterator>
#include <unistd.h>

const char *vzo_error_to_string(int code) {
    static const char *const names[] = {
        "VZO_E_NO_ERROR", "VZO_E_ERROR",     "VZO_E_NOT_FOUND", "VZO_E_CANT_OPEN",   "VZO_E_INVALID_NAME",
        "VZO_E_QUIT",     "VZO_E_NO_SPACE",  "VZO_E_NO_ACCESS", "VZO_E_NOT_ALLOWED", "VZO_E_INVALID_INPUT",
        "VZO_E_INACTIVE", "VZO_E_NOT_VALID", "VZO_E_EXIST",     "VZO_E_CANT_WRITE",  "VZO_E_ROOT_DIR",
    };
    return code >= 0 && code < static_cast<int>(std::size(names)) ? names[code] : nullptr;
}

// Allocated records

namespace {

struct listed_record {
    listed_record *next;
    KovFile *file;
};
listed_record *vzo_file_list;

KovFile *new_record() {
    static const int pool = create_mem_pool("KovFile", sizeof(KovFile));
    return getmem_pool<KovFile>(pool);
}
listed_record *new_node() {
    static const int pool = create_mem_pool("Vzo_list", sizeof(listed_record));
    return getmem_pool<listed_record>(pool);
}

// The variable that points to the record's node; null when the record is none of the allocated ones.
listed_record **find_node(const KovFile *rec) {
    for (listed_record **place = &vzo_file_list; *place; place = &(*place)->next)
        if ((*place)->file == rec) return place;
    return nullptr;
}

} // namespace

void forget_open_file(KovFile *rec) {
    rec->is_open = 0;
    rec->flags = 0;
    rec->fid = -1;
    rec->ahead = nullptr;
    rec->stream = nullptr;
    rec->listing = nullptr;
}

void hand_over_open_file(KovFile *from, KovFile *to) {
    to->is_open = from->is_open;
    to->flags = from->flags;
    to->fid = from->fid;
    to->ahead = from->ahead;
    to->stream = from->stream;
    to->listing = from->listing;
    forget_open_file(from);
}

int vzo_alloc_kov_file(KovFile **rec) {
    vzo_trace("vzo_alloc_kov_file:  Allocating new structure\n");
    if (!rec) return VZO_E_NOT_VALID;
    *rec = new_record();
    listed_record *node = *rec ? new_node() : nullptr;
    if (!node) {
        relmem(rec);
        return VZO_E_NO_SPACE;
    }
    **rec = KovFile{};
    *node = {vzo_file_list, *rec};
    vzo_file_list = node;
    return VZO_E_NO_ERROR;
}

int vzo_free_kov_file(KovFile **rec) {
    if (!rec || !*rec) {
        vzo_trace("vzo_free_kov_file: Called with NULL file structure\n");
        return VZO_E_NOT_VALID;
    }
    listed_record **place = find_node(*rec);
    if (!place || !kov_file_is_valid(*rec)) {
        vzo_trace("vzo_free_kov_file: Called with invalid file structure\n");
        return VZO_E_NOT_VALID;
    }
    if ((*rec)->is_open) {
        vzo_trace("vzo_free_kov_file:  Attempting to free open file\n");
        return VZO_E_NOT_ALLOWED;
    }
    if (is_cur_dir_record(*rec)) {
        vzo_trace("vzo_free_kov_file: Attempting to free Cur_Dir structure\n");
        return VZO_E_INVALID_INPUT;
    }
    vzo_trace("vzo_free_kov_file: Freeing KovFile structure at %16d\n", reinterpret_cast<std::intptr_t>(*rec));
    listed_record *node = *place;
    *place = node->next;
    rlsmem(node);
    (*rec)->magic = 0;
    relmem(rec);
    return VZO_E_NO_ERROR;
}

int vzo_copy_kov_file(const KovFile *from, KovFile *to) {
    vzo_trace("vzo_copy_kov_file: Copy the data from one struct to another\n");
    if (!kov_file_is_valid(from) || !kov_file_is_valid(to)) return VZO_E_NOT_VALID;
    *to = *from;
    forget_open_file(to);
    return VZO_E_NO_ERROR;
}

// Reading fields

int vzo_get_host(const KovFile *rec, narrow_destination host) {
    return kov_file_is_valid(rec) ? store_name(rec->host, host) : VZO_E_NOT_VALID;
}
int vzo_get_device(const KovFile *rec, narrow_destination device) {
    return kov_file_is_valid(rec) ? store_name(rec->device, device) : VZO_E_NOT_VALID;
}
int vzo_get_path(const KovFile *rec, narrow_destination path) {
    return kov_file_is_valid(rec) ? store_name(os_directory(halves_of(rec->path).directory), path) : VZO_E_NOT_VALID;
}
int vzo_get_name(const KovFile *rec, narrow_destination name) {
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    return store_name(rec->name[0] ? rec->name : exchange_blanks(halves_of(rec->path).long_name), name);
}
int vzo_get_extension(const KovFile *rec, narrow_destination extension) {
    return kov_file_is_valid(rec) ? store_name(rec->extension, extension) : VZO_E_NOT_VALID;
}

int vzo_get_obj_type(const KovFile *rec) {
    vzo_trace("vzo_get_obj_type: Getting the object type from a structure\n");
    return kov_file_is_valid(rec) ? rec->obj_type : -1;
}
int vzo_get_encode(const KovFile *rec) {
    vzo_trace("vzo_get_encode: Getting the encode from a structure\n");
    return kov_file_is_valid(rec) ? rec->encode : 0;
}
int vzo_file_is_open(const KovFile *rec) {
    return kov_file_is_valid(rec) ? rec->is_open : 0;
}

// Setting fields

bool put_directory(KovFile *rec, std::string_view path) {
    std::string changed(halves_of(path).directory);
    changed += halves_of(rec->path).long_name;
    return changed.size() < sizeof rec->path && store_name(changed, rec->path) == 0;
}

bool put_file_name(KovFile *rec, std::string_view name) {
    std::string path(halves_of(rec->path).directory);
    const bool is_long = name.size() >= sizeof rec->name;
    if (is_long) path += exchange_blanks(name);
    if (path.size() >= sizeof rec->path || (is_long && name.find('/') != name.npos)) return false;
    store_name(path, rec->path);
    store_name(is_long ? "" : name, rec->name);
    return true;
}

bool name_in_directory(const KovFile *file, KovFile *directory) {
    char name[sizeof file->path];
    if (vzo_get_name(file, name) != 0 || !put_file_name(directory, name)) return false;
    store_name(file->extension, directory->extension);
    directory->obj_type = file->obj_type;
    directory->version = file->version;
    return true;
}

bool put_only_directory(KovFile *rec, std::string_view path) {
    if (path.size() >= sizeof rec->path) return false;
    store_name(path, rec->path);
    rec->name[0] = rec->extension[0] = '\0';
    rec->version = 0;
    rec->obj_type = vzo_directory;
    return true;
}

bool is_object_name(std::string_view name) {
    wchar_t wide[256];
    return !invalid_string(codec_widen(wide, name.data(), name.size()));
}

int type_of_extension(const char *extension) {
    const int type = *extension ? extension_to_type(extension) : vzo_plain_file;
    return type < 0 ? vzo_plain_file : type;
}

static int put_text(const char *text, narrow_destination field) {
    if (!text || std::strlen(text) >= field.room) return VZO_E_INVALID_INPUT;
    return store_name(text, field);
}

int vzo_put_host(KovFile *rec, const char *host) {
    vzo_trace("vzo_put_host: Writing the host name %s to a structure\n", host);
    return kov_file_is_valid(rec) ? put_text(host, rec->host) : VZO_E_NOT_VALID;
}

int vzo_put_device(KovFile *rec, const char *device) {
    vzo_trace("vzo_put_device: Writing the device name %s to a structure\n", device);
    return kov_file_is_valid(rec) ? put_text(device, rec->device) : VZO_E_NOT_VALID;
}

int vzo_put_path(KovFile *rec, const char *path) {
    vzo_trace("vzo_put_path: Writing the path name %s to a structure\n", path);
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    if (!path || std::strlen(path) >= sizeof rec->path) return VZO_E_INVALID_INPUT;
    std::string kept;
    if (read_directory(path, &kept) && put_directory(rec, kept)) return VZO_E_NO_ERROR;
    put_directory(rec, "");
    return VZO_E_INVALID_INPUT;
}

int vzo_put_name(KovFile *rec, const char *name) {
    vzo_trace("vzo_put_name: Writing the name %s to a structure\n", name);
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    if (!name || !put_file_name(rec, name)) return VZO_E_INVALID_INPUT;
    const bool is_long = *name && !rec->name[0];
    if (is_long || !is_object_name(name)) rec->obj_type = vzo_plain_file;
    return VZO_E_NO_ERROR;
}

int vzo_put_extension(KovFile *rec, const char *extension) {
    vzo_trace("vzo_put_extension: Writing the extension %s to a structure\n", extension);
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    if (const int code = put_text(extension ? extension : "", rec->extension)) return code;
    rec->obj_type = static_cast<std::int16_t>(type_of_extension(rec->extension));
    return VZO_E_NO_ERROR;
}

// The file name becomes the last component of the path.
static int make_directory(KovFile *rec) {
    char name[vzo_name_room];
    if (const int code = vzo_get_file_name(rec, vzo_file_parts, name)) return code;
    KovFile directory = *rec;
    put_only_directory(&directory, halves_of(rec->path).directory);
    store_name("DIR", directory.extension);
    if (*name)
        if (const int code = vzo_make_subdir(&directory, name, &directory)) return code;
    *rec = directory;
    return VZO_E_NO_ERROR;
}

int vzo_put_obj_type(KovFile *rec, int type) {
    vzo_trace("vzo_put_obj_type: Writing the type %d to a structure\n", type);
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    if (type == rec->obj_type) return VZO_E_NO_ERROR;
    if (type == vzo_directory) return make_directory(rec);
    if (type == vzo_plain_file) {
        if (rec->obj_type == vzo_directory) rec->extension[0] = '\0';
    } else {
        const char *extension = type_to_extension(type);
        if (!*extension || put_text(extension, rec->extension) != 0) return VZO_E_INVALID_INPUT;
    }
    rec->obj_type = static_cast<std::int16_t>(type);
    return VZO_E_NO_ERROR;
}

int vzo_put_version(KovFile *rec, int version) {
    vzo_trace("vzo_put_version: Writing the version %d to a structure\n", version);
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    if (version != static_cast<std::int16_t>(version)) return VZO_E_INVALID_INPUT;
    rec->version = static_cast<std::int16_t>(version);
    return VZO_E_NO_ERROR;
}

int vzo_put_encode(KovFile *rec, int encode) {
    vzo_trace("vzo_put_encode: Writing the encode %d to a structure\n", encode);
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    if (rec->obj_type == vzo_directory) return VZO_E_INVALID_INPUT;
    rec->encode = encode;
    return VZO_E_NO_ERROR;
}

// The current and the home directory

namespace {

// The record keeps the name under which the directory was entered, which may lead through links. The system's own name
// tells when the process has changed the directory without this layer.
KovFile *vzo_current_dir;
char system_name[256];

// False when the directory is another one than last time.
bool note_system_name() {
    char now[sizeof system_name];
    if (!getcwd(now, sizeof now)) now[0] = '\0'; // gone or too deep: "./" still reaches it
    const bool is_same = std::strcmp(now, system_name) == 0;
    store_name(now, system_name);
    return is_same;
}

// The record may be open for reading the directory, which is nobody else's affair.
void name_current_directory(KovFile named) {
    hand_over_open_file(vzo_current_dir, &named);
    *vzo_current_dir = named;
}

KovFile system_directory() {
    KovFile directory;
    std::string path;
    if (read_unix_directory(system_name, &path)) put_only_directory(&directory, path);
    directory.obj_type = vzo_directory;
    store_name("DIR", directory.extension);
    return directory;
}

} // namespace

bool is_cur_dir_record(const KovFile *rec) {
    return rec && rec == vzo_current_dir;
}

KovFile *vzo_get_cur_dir() {
    vzo_trace("vzo_get_cur_dir: Obtaining Current Directory KovFile\n");
    const bool is_first = !vzo_current_dir;
    if (is_first && vzo_alloc_kov_file(&vzo_current_dir) != 0) return nullptr;
    if (!note_system_name() || is_first) name_current_directory(system_directory());
    return vzo_current_dir;
}

KovFile *get_Cur_Dir() {
    return vzo_get_cur_dir();
}

int vzo_chdir(const KovFile *dir) {
    vzo_trace("vzo_chdir: Change the current working directory.\n");
    if (!kov_file_is_valid(dir) || dir->obj_type != vzo_directory) return VZO_E_NOT_VALID;
    char name[vzo_name_room];
    if (vzo_get_file_name(dir, vzo_os_parts, name) != 0) return VZO_E_INVALID_NAME;
    const KovFile entered = *dir; // dir itself may be the record that changes now
    if (vzo_is_local(dir) != 1 || chdir(name) != 0) return VZO_E_ERROR;
    if (vzo_get_cur_dir() && is_absolute(entered.path)) name_current_directory(entered);
    return VZO_E_NO_ERROR;
}

static KovFile read_home_directory() {
    KovFile home;
    if (const char *name = std::getenv("HOME")) vzo_parse_to_kov_file(&home, name);
    return home;
}

int vzo_get_home_dir(KovFile *out) {
    static const KovFile home = read_home_directory();
    return vzo_copy_kov_file(&home, out);
}

// The wide record

int vzo_to_kov_obj_info(const KovFile *rec, kov_obj_info *info) {
    if (!kov_file_is_valid(rec) || !info) return VZO_E_NOT_VALID;
    char path[vzo_name_room], name[sizeof rec->path];
    vzo_get_path(rec, path);
    vzo_get_name(rec, name);
    const bool fits = store_wide(info->host, rec->host) && store_wide(info->device, rec->device) &&
                      store_wide(info->path, path) && store_wide(info->name, name) &&
                      store_wide(info->extension, rec->extension);
    info->version = rec->version;
    return fits ? VZO_E_NO_ERROR : VZO_E_INVALID_NAME;
}

int kov_obj_info_to_vzo(const kov_obj_info *info, KovFile *rec) {
    if (!kov_file_is_valid(rec) || !info) return VZO_E_NOT_VALID;
    int code = vzo_put_host(rec, str_ret(info->host));
    if (code == 0) code = vzo_put_device(rec, str_ret(info->device));
    if (code == 0) code = vzo_put_path(rec, str_ret(info->path));
    if (code == 0) code = vzo_put_name(rec, str_ret(info->name));
    if (code == 0) code = vzo_put_extension(rec, str_ret(info->extension));
    if (code == 0) code = vzo_put_version(rec, info->version);
    const bool is_directory = !*info->name && u_strcmp(rec->extension, "DIR") == 0;
    if (code == 0 && is_directory) rec->obj_type = vzo_directory;
    return code;
}

// Dumps

int dump_kov_file(const KovFile *rec, const KovFile *curdir) {
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    const struct {
        const char *format, *text;
    } fields[] = {
        {"      host:  %s\n", rec->host}, {"    device:  %s\n", rec->device},    {"      path:  %s\n", rec->path},
        {"      name:  %s\n", rec->name}, {" extension:  %s\n", rec->extension},
    };
    if (rec == curdir) kov_printf("This file represents the Current Directory\n");
    kov_printf("The used fields of this file are:\n");
    for (const auto &[format, text] : fields)
        if (*text) kov_printf(format, text);
    if (rec->version) kov_printf("   version:  %d\n", rec->version);
    if (rec->is_open) {
        kov_printf("       fid:  %d\n", rec->fid);
        const void *stream = rec->listing ? static_cast<void *>(rec->listing) : rec->stream;
        kov_printf("    stream:  %x\n", reinterpret_cast<std::uintptr_t>(stream));
    }
    kov_printf("End of this file.\n\n");
    return VZO_E_NO_ERROR;
}

static void dump_records(const char *kind, bool all) {
    kov_printf("Start of %sKovFile structure dump:\n", kind);
    for (const listed_record *node = vzo_file_list; node; node = node->next)
        if (all || node->file->is_open) dump_kov_file(node->file, vzo_current_dir);
    kov_printf("End of %sKovFile structure dump.\n", kind);
}

int vzo_file_dump() {
    dump_records("", true);
    return VZO_E_NO_ERROR;
}

int vzo_open_file_dump() {
    dump_records("open ", false);
    return VZO_E_NO_ERROR;
}
