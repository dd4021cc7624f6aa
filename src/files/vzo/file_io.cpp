#include "files/vzo/file_io.h"

#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "base/text_lines.h"
#include "files/system/file_replacement.h"
#include "files/system/io.h"
#include "files/system/system_info.h"
#include "files/system/temporary_names.h"
#include "files/vzo/directory_listing.h"
#include "files/vzo/directory_trees.h"
#include "files/vzo/file_encoding.h"
#include "files/vzo/kov_file_fields.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/path_arithmetic.h"
#include "files/vzo/versions.h"
#include "files/vzo/vzo_trace.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <stdio_ext.h>
#include <sys/stat.h>
#include <unistd.h>

// Lines come out of blocks that are read from the descriptor. Its other readers take what is left of a block first, and
// whatever else happens at its position sets that right before.
struct lines_ahead {
    int next = 0, end = 0;
    char block[0x10000];

    int length() const { return end - next; }

    // With its newline. What the block holds, or at most size, when that does not come before.
    int length_of_line(int size) const {
        size = std::min(size, length());
        const void *newline = std::memchr(block + next, '\n', static_cast<std::size_t>(size));
        return newline ? static_cast<int>(static_cast<const char *>(newline) + 1 - (block + next)) : size;
    }

    int take(char *target, int size) {
        size = std::min(size, length());
        std::memcpy(target, block + next, static_cast<std::size_t>(size));
        next += size;
        return size;
    }

    // 0 at the end of the file, below 0 after an error.
    ssize_t fill(int fd) {
        const ssize_t size = read_some(fd, block, sizeof block);
        next = 0;
        end = static_cast<int>(std::max<ssize_t>(size, 0));
        return size;
    }
};

static int length_ahead(const KovFile *rec) {
    return rec->ahead ? rec->ahead->length() : 0;
}

// A pipe or a terminal has no position, and what has been read from it stays for the next reader.
static void give_back_ahead(KovFile *rec) {
    const int length = length_ahead(rec);
    if (length > 0 && lseek(rec->fid, -length, SEEK_CUR) >= 0) rec->ahead->next = rec->ahead->end;
}

// Opening and closing

// Finds the version of a file and opens it; the record then names what is open. open_name(name, is_new) answers whether
// it could open a name, which must not be there yet when it is to be new.
template <class Open>
static int open_version(KovFile *rec, int vmode, bool creates, bool writes, const Open &open_name) {
    if (!is_file(rec)) return VZO_E_NOT_VALID;
    if (vzo_is_local(rec) != 1 || rec->is_open) return VZO_E_CANT_OPEN;
    const bool is_new = vmode == vzo_new_version;
    if (is_new && !creates) return VZO_E_CANT_OPEN;
    KovFile file = *rec;
    if (const int code = choose_version(&file, vmode)) return code;

    const auto open_file = [&](const KovFile &named) -> int {
        char name[vzo_name_room];
        if (vzo_get_file_name(&named, vzo_os_parts, name) != 0) return VZO_E_INVALID_NAME;
        if (open_name(name, is_new)) return VZO_E_NO_ERROR;
        return is_new && errno == EEXIST ? VZO_E_EXIST : VZO_E_ERROR;
    };
    int code = is_new ? make_free_version(&file, open_file) : open_file(file);
    if (code == VZO_E_ERROR && !writes && file.version == 1 && file.obj_type != vzo_plain_file) {
        file.version = 0; // the first version may lack its number
        code = open_file(file);
    }
    if (code) return code;
    file.is_open = 1;
    if (is_new) file.flags |= kov_file_is_new_version;
    *rec = file;
    return VZO_E_NO_ERROR;
}

// What is written to the disk of another host is lost when that fails, unless it is there already.
static void choose_syncing(KovFile *rec) {
    char name[vzo_name_room];
    const bool is_on_disk =
        vzo_get_file_name(rec, vzo_os_parts, name) != 0 || std::strncmp(file_system_type(name), "ufs", 3) == 0;
    if (!is_on_disk) rec->flags |= kov_file_syncs_writes;
}

int vzo_fopen(KovFile *rec, int vmode, const char *mode) {
    vzo_trace("vzo_fopen: Opening a text file.\n");
    if (!mode) return VZO_E_INVALID_INPUT;
    const bool replaces = std::strchr(mode, 'w');
    const std::string private_mode = std::string(mode) + "e"; // children don't inherit the file
    std::FILE *stream = nullptr;
    const int code = open_version(rec, vmode, replaces, replaces, [&](const char *name, bool is_new) {
        stream = std::fopen(name, (private_mode + (is_new ? "x" : "")).c_str());
        return stream != nullptr;
    });
    if (code) return code;
    rec->fid = -1;
    rec->stream = stream;
    if (std::strpbrk(mode, "wa+")) choose_syncing(rec);
    return VZO_E_NO_ERROR;
}

int vzo_open(KovFile *rec, int vmode, int flags, int perm) {
    vzo_trace("vzo_open: Opening a binary file.\n");
    if (perm == 0) perm = 0666;
    const bool writes = flags & (O_WRONLY | O_RDWR);
    int fid = -1;
    const int code = open_version(rec, vmode, flags & O_CREAT, writes, [&](const char *name, bool is_new) {
        fid = open(name, flags | O_CLOEXEC | (is_new ? O_EXCL : 0), static_cast<mode_t>(perm));
        return fid >= 0;
    });
    if (code) return code;
    rec->fid = fid;
    rec->stream = nullptr;
    if (writes) choose_syncing(rec);
    return VZO_E_NO_ERROR;
}

static int descriptor_of(const KovFile *rec) {
    return rec->stream ? fileno(rec->stream) : rec->fid;
}

// Closing a stream doesn't tell what it could not write before.
static bool has_lost_text(const KovFile *rec) {
    const bool is_written =
        !rec->stream || !__fwritable(rec->stream) || (std::fflush(rec->stream) == 0 && !std::ferror(rec->stream));
    return !is_written || rec->flags & kov_file_has_lost_text;
}

static void remove_if_empty(const KovFile *rec) {
    char name[vzo_name_room];
    struct stat status;
    const int fd = descriptor_of(rec);
    const bool is_empty = fstat(fd, &status) == 0 && status.st_size == 0;
    if (is_empty && vzo_get_file_name(rec, vzo_os_parts, name) == 0 && is_same_file(fd, name)) unlink(name);
}

static bool close_file(const KovFile *rec) {
    const bool is_whole = !has_lost_text(rec);
    if (!is_whole && rec->flags & kov_file_is_new_version) remove_if_empty(rec);
    return (rec->stream ? std::fclose(rec->stream) : close(rec->fid)) == 0 && is_whole;
}

int vzo_close(KovFile *rec) {
    vzo_trace("vzo_close: Closing an open directory or file.\n");
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    if (!rec->is_open) return VZO_E_INACTIVE;
    bool is_closed = true;
    if (rec->listing)
        unix_closedir(rec->listing);
    else
        is_closed = close_file(rec);
    delete rec->ahead;
    forget_open_file(rec);
    return is_closed ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

int binary_flags(int flags) {
    return flags;
}
const char *binary_mode(const char *mode) {
    return mode;
}

// The state in which every call below wants its record.
static int check_open_file(const KovFile *rec) {
    if (!is_file(rec)) return VZO_E_NOT_VALID;
    return rec->is_open ? VZO_E_NO_ERROR : VZO_E_INACTIVE;
}

int vzo_unbuffer(KovFile *rec) {
    if (const int code = check_open_file(rec)) return code;
    if (!rec->stream) return VZO_E_INVALID_INPUT;
    std::setbuf(rec->stream, nullptr);
    return VZO_E_NO_ERROR;
}

// Reading

int vzo_read_file(KovFile *rec, int size, int *count, void *buf) {
    vzo_trace("vzo_read_file: Read %d bytes from the open file.\n", size);
    if (const int code = check_open_file(rec)) return code;
    if (!count || !buf || size < 0) return VZO_E_INVALID_INPUT;
    *count = 0;
    const auto wanted = static_cast<std::size_t>(size);
    if (!rec->stream) {
        const int before = rec->ahead ? rec->ahead->take(static_cast<char *>(buf), size) : 0;
        const ssize_t length = read_all(rec->fid, static_cast<char *>(buf) + before, wanted - before);
        if (length < 0) return VZO_E_ERROR;
        *count = before + static_cast<int>(length);
        return *count < size ? VZO_E_QUIT : VZO_E_NO_ERROR;
    }
    if (rec->encode) return read_encoded(rec->stream, rec->encode, size, count, static_cast<char *>(buf), '\0');
    *count = static_cast<int>(std::fread(buf, 1, wanted, rec->stream));
    if (*count < size && std::ferror(rec->stream)) return VZO_E_ERROR;
    return *count ? VZO_E_NO_ERROR : VZO_E_QUIT;
}

static int read_line_of_descriptor(KovFile *rec, int most, int *count, char *buf) {
    if (!rec->ahead) rec->ahead = new lines_ahead;
    while (*count < most) {
        const ssize_t length = rec->ahead->length() ? rec->ahead->length() : rec->ahead->fill(rec->fid);
        if (length < 0) return VZO_E_ERROR;
        if (length == 0) break;
        *count += rec->ahead->take(buf + *count, rec->ahead->length_of_line(most - *count));
        if (buf[*count - 1] == '\n') break;
    }
    return *count ? VZO_E_NO_ERROR : VZO_E_QUIT;
}

static int read_line_of_stream(std::FILE *stream, int most, int *count, char *buf) {
    if (std::fgets(buf, most + 1, stream)) {
        *count = static_cast<int>(std::strlen(buf));
        return VZO_E_NO_ERROR;
    }
    return std::ferror(stream) ? VZO_E_ERROR : VZO_E_QUIT;
}

int vzo_fgets(KovFile *rec, int size, int *count, char *buf) {
    if (const int code = check_open_file(rec)) return code;
    if (!buf || size < 2) return VZO_E_INVALID_INPUT;
    const int most = size - 1;
    int length = 0;
    int code;
    if (!rec->stream)
        code = read_line_of_descriptor(rec, most, &length, buf);
    else if (rec->encode)
        code = read_encoded(rec->stream, rec->encode, most, &length, buf, '\n');
    else
        code = read_line_of_stream(rec->stream, most, &length, buf);
    buf[length] = '\0';
    if (count) *count = length;
    return code;
}

int get_vzo_text_file_line(KovFile *file, wchar_t **line) {
    std::string bytes;
    char piece[81];
    int status, length;
    // Only the whole line is converted: a piece may end within a character.
    while ((status = vzo_fgets(file, sizeof piece, &length, piece)) == 0 &&
           !bytes.append(piece, length).ends_with('\n')) {
    }
    plain_lines(bytes);
    if (bytes.ends_with('\n')) bytes.pop_back();
    const std::wstring text = to_wide(bytes.c_str());
    xar_alloc_or_resize(line, 0, 80);
    int most;
    xar_params(line, nullptr, nullptr, nullptr, &most);
    xar_append(line, static_cast<int>(std::min<std::size_t>(text.size(), most)), text.data());
    return status;
}

int vzo_fscanf_(KovFile *rec, const char *fmt, scan_targets targets) {
    vzo_trace("vzo_fscanf: Read with a format.\n");
    char line[256];
    const int code = vzo_fgets(rec, sizeof line, nullptr, line);
    if (code && code != VZO_E_QUIT) return code;
    return kov_vscanf(line, fmt, targets) > 0 ? code : VZO_E_ERROR;
}

int vzo_fgetc(KovFile *rec) {
    return rec->stream ? std::fgetc(rec->stream) : EOF;
}
int vzo_ungetc(int c, KovFile *rec) {
    return rec->stream ? std::ungetc(c, rec->stream) : EOF;
}

// Writing

// What a stream still holds back can't reach the disk, so it goes first.
static int sync_file(KovFile *rec) {
    if (!(rec->flags & kov_file_syncs_writes)) return VZO_E_NO_ERROR;
    if (rec->stream && std::fflush(rec->stream) != 0) return VZO_E_ERROR;
    return fsync(descriptor_of(rec)) == 0 ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

static int write_to_stream(KovFile *rec, int len, const void *data) {
    if (rec->encode) return write_encoded(rec->stream, rec->encode, len, static_cast<const char *>(data));
    const auto length = static_cast<std::size_t>(len);
    return std::fwrite(data, 1, length, rec->stream) == length ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

static int write_to_descriptor(KovFile *rec, int len, const void *data) {
    give_back_ahead(rec);
    return write_all(rec->fid, data, static_cast<std::size_t>(len)) ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

static int write_bytes(KovFile *rec, int len, const void *data) {
    if (const int code = check_open_file(rec)) return code;
    if (len < 0 || (len > 0 && !data)) return VZO_E_INVALID_INPUT;
    if (len == 0) return VZO_E_NO_ERROR;
    int code = rec->stream ? write_to_stream(rec, len, data) : write_to_descriptor(rec, len, data);
    if (code == 0) code = sync_file(rec);
    if (code) rec->flags |= kov_file_has_lost_text;
    return code;
}

int vzo_write_file(KovFile *rec, int len, const void *data) {
    vzo_trace("vzo_write_file: Write %d bytes to the open file.\n", len);
    return write_bytes(rec, len, data);
}

int vzo_fputs(KovFile *rec, const char *text) {
    vzo_trace("vzo_fputs: Write a string to the open file.\n");
    if (const int code = check_open_file(rec)) return code;
    if (!text) return VZO_E_INVALID_INPUT;
    const auto length = static_cast<int>(std::strlen(text));
    if (!rec->stream) return vzo_write_file(rec, length, text);
    const int code = write_bytes(rec, length, text);
    return code == VZO_E_ERROR ? VZO_E_CANT_WRITE : code;
}

int vzo_fprintf_(KovFile *rec, const char *fmt, format_args args) {
    vzo_trace("vzo_fprintf: Write with a format.\n");
    if (const int code = check_open_file(rec)) return code;
    const char *text = kov_vsprintf(nullptr, fmt, args);
    return text ? vzo_write_file(rec, static_cast<int>(std::strlen(text)), text) : VZO_E_ERROR;
}

int vzo_flush_file(KovFile *rec) {
    if (const int code = check_open_file(rec)) return code;
    return !rec->stream || std::fflush(rec->stream) == 0 ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

// Positions

static int go_to(KovFile *rec, std::int64_t position, int origin) {
    give_back_ahead(rec);
    const bool is_there =
        rec->stream ? fseeko(rec->stream, position, origin) == 0 : lseek(rec->fid, position, origin) >= 0;
    return is_there ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

int vzo_get_file_position(KovFile *rec, std::int64_t *pos) {
    vzo_trace("vzo_get_file_position: Find open file current line/char.\n");
    if (const int code = check_open_file(rec)) return code;
    if (!pos) return VZO_E_INVALID_INPUT;
    *pos = rec->stream ? ftello(rec->stream) : lseek(rec->fid, 0, SEEK_CUR) - length_ahead(rec);
    return *pos >= 0 ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

int vzo_set_file_position(KovFile *rec, std::int64_t pos) {
    vzo_trace("vzo_set_file_position: Set open file current line/char.\n");
    if (const int code = check_open_file(rec)) return code;
    return pos >= 0 ? go_to(rec, pos, SEEK_SET) : VZO_E_INVALID_INPUT;
}

int vzo_rewind_file(KovFile *rec) {
    vzo_trace("vzo_rewind_file: Reset open file to start.\n");
    if (const int code = check_open_file(rec)) return code;
    const int code = go_to(rec, 0, SEEK_SET);
    if (rec->stream && code == 0) std::clearerr(rec->stream);
    return code;
}

int vzo_unwind_file(KovFile *rec) {
    vzo_trace("vzo_unwind_file: Reset open file to end.\n");
    if (const int code = check_open_file(rec)) return code;
    return go_to(rec, 0, SEEK_END);
}

// Copying between open files

constexpr int copied_at_once = 0x10000;

int vzo_copy_data_bet_files(KovFile *from, KovFile *to, std::int64_t len) {
    char block[copied_at_once];
    if (!is_file(from) || !is_file(to)) return VZO_E_NOT_VALID;
    while (len > 0) {
        int count;
        const int wanted = static_cast<int>(std::min<std::int64_t>(len, sizeof block));
        if (vzo_read_file(from, wanted, &count, block) || vzo_write_file(to, count, block)) return VZO_E_ERROR;
        len -= count;
    }
    return vzo_flush_file(to);
}

static int copy_rest(KovFile *from, KovFile *to) {
    char block[copied_at_once];
    int code;
    do {
        int count;
        code = vzo_read_file(from, sizeof block, &count, block);
        if (code && code != VZO_E_QUIT) return code;
        if (const int failure = vzo_write_file(to, count, block)) return failure;
    } while (code != VZO_E_QUIT);
    return VZO_E_NO_ERROR;
}

int vzo_append_file(KovFile *from, KovFile *to) {
    if (check_open_file(from) || check_open_file(to) || from == to) return VZO_E_NOT_VALID;
    // Copying a file to its own end would go on until the disk is full.
    const int code = is_same_file(descriptor_of(from), descriptor_of(to)) ? VZO_E_NOT_ALLOWED : copy_rest(from, to);
    vzo_close(from);
    const int close_code = vzo_close(to);
    return code ? code : close_code;
}
int vzo_append_file_bin(KovFile *from, KovFile *to) {
    return vzo_append_file(from, to);
}

const char *rem_cr_from_str(const char *src, int len, char *dst, int *count) {
    const char *end = std::remove_copy(src, src + len, dst, '\r');
    if (count) *count = static_cast<int>(end - dst);
    return src;
}

// Temporary files

// The directory of a record that has one on this machine, else nothing.
static std::string directory_for_temporary_files(const KovFile *rec) {
    char name[vzo_name_room] = "";
    if (rec->obj_type == vzo_unclassified || vzo_is_local(rec) != 1) return name;
    KovFile *directory = extract_vzo_dir(rec);
    if (directory && vzo_get_file_name(directory, vzo_os_parts, name) != 0) *name = '\0';
    vzo_free_kov_file(&directory);
    return name;
}

int vzo_make_temp_file(KovFile *rec, int type) {
    vzo_trace("vzo_make_temp_file: Create a temporary file or dir\n");
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    if (rec->is_open) return VZO_E_NOT_ALLOWED;
    const std::string directory = directory_for_temporary_files(rec);
    std::string name = temporary_name(directory.empty() ? nullptr : directory.c_str());
    if (name.empty()) return VZO_E_ERROR;
    if (type == vzo_directory) name += '/';
    const int code = vzo_parse_to_kov_file(rec, name.c_str());
    return code ? code : vzo_put_obj_type(rec, type);
}

int vzo_make_temp_dir(KovFile *rec) {
    vzo_trace("vzo_make_temp_dir: Creating a temp directory on disk.\n");
    const int code = vzo_make_temp_file(rec, vzo_directory);
    return code ? code : vzo_make_dir(rec);
}
