#include "files/by_name/versioned_files.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "files/by_name/dotted_name.h"
#include "files/by_name/full_names.h"
#include "files/by_name/stored_names.h"
#include "files/by_name/versioned_names.h"
#include "files/system/file_replacement.h"
#include "files/system/io.h"
#include "files/vzo/file_management.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/versions.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

namespace {

std::string with_version(const std::string &name, int version) {
    return name + "." + std::to_string(version);
}

// Cuts a version off.
template <class Character> void strip_number(std::basic_string<Character> *name) {
    std::size_t end = name->size();
    while (end > 0 && (*name)[end - 1] >= '0' && (*name)[end - 1] <= '9')
        end--;
    if (end > 0 && end < name->size() && (*name)[end - 1] == '.') name->resize(end - 1);
}

// The name of a file whose versions are looked for, with another extension unless that is null or empty. A number
// behind the extension is a version and goes; one in its place stays, as "notes.2024" has versions itself.
std::wstring name_without_version(const wchar_t *name, const wchar_t *extension) {
    const dotted_name<wchar_t> parts(name);
    std::wstring text(parts.name.substr(0, fname_has_version(name) ? parts.second_dot : parts.name.npos));
    if (!extension || !*extension) return text;
    if (const std::size_t dot = text.rfind(L'.'); dot != text.npos && dot > parts.file) text.resize(dot);
    return text + L"." + extension;
}

bool parse_file(const wchar_t *name, const wchar_t *extension, KovFile *file) {
    const std::string text = to_narrow(name_without_version(name, extension).c_str());
    if (parse_to_vzo(file, text.c_str()) != 0 || file->obj_type == vzo_directory) return false;
    if (file->version == 0) return true;
    const char *whole = text.c_str() + text.rfind('/') + 1;
    return vzo_put_extension(file, nullptr) == 0 && vzo_put_version(file, 0) == 0 && vzo_put_name(file, whole) == 0;
}

// 0 when there is no such file.
int highest_version(KovFile file) {
    int version;
    if (vzo_get_file_vers(&file, vzo_highest_version, &version) == 0) return std::max(version, 1);
    if (file.obj_type == vzo_plain_file) return 0;
    vzo_put_obj_type(&file, vzo_plain_file); // these are found in any case
    return highest_version(file);
}

// The version to write: one that is not there yet, in whatever case, even when the listing at hand is out of date. 0
// when it can't be found out.
int next_version(KovFile file) {
    vzo_put_obj_type(&file, vzo_plain_file);
    int version;
    const int code = vzo_get_file_vers(&file, vzo_new_version, &version);
    if (code == VZO_E_NO_ERROR) return version;
    const bool has_only_unversioned = code == VZO_E_NOT_ALLOWED && highest_version(file) == 1;
    return has_only_unversioned ? 2 : 0;
}

int next_version(const wchar_t *name) {
    KovFile file;
    return parse_file(name, nullptr, &file) ? next_version(file) : 0;
}

struct stored_version {
    int number;
    std::string path;
    bool is_hidden; // "a.txt", by an "a.txt.1", which comes behind it
};

// The files of a name, from the first version to the last. False when the directory can't be read.
bool list_stored_versions(const wchar_t *name, const wchar_t *extension, std::vector<stored_version> *files) {
    const std::string file = to_narrow(name_without_version(name, extension).c_str()), first = with_version(file, 1);
    const std::optional<std::vector<int>> versions = stored_versions(file);
    KovFile record;
    if (!versions || !parse_file(name, extension, &record)) return false;
    const int highest = highest_version(record);
    for (const int version : *versions) {
        if (version > highest) break;
        const std::string path = stored_name(with_version(file, version));
        const std::string unnumbered = path.substr(0, file.size());
        const bool hides_another = version == 1 && path.size() == first.size() && access(unnumbered.c_str(), F_OK) == 0;
        if (hides_another) files->push_back({version, unnumbered, true});
        files->push_back({version, path, false});
    }
    return true;
}

} // namespace

// Versions on disk

int kov_get_highest_version(const wchar_t *name) {
    if (get_run_mode() == trace_vzo) kov_printf("kov_get_highest_version(%ws)\n", name);
    KovFile file;
    return parse_file(name, nullptr, &file) ? highest_version(file) : 0;
}

int kov_file_highest_version(const char *name) {
    return kov_get_highest_version(to_wide(name).c_str());
}

int kov_get_all_versions(const wchar_t *name, std::int16_t **versions) {
    if (get_run_mode() == trace_vzo) kov_printf("kov_get_all_versions(%ws)\n", name);
    *versions = nullptr;
    std::vector<stored_version> files;
    list_stored_versions(name, nullptr, &files);
    for (const stored_version &file : files) {
        const auto version = static_cast<std::int16_t>(file.number);
        if (!file.is_hidden) xar_alloc_or_append(versions, 1, 20, &version);
    }
    return xar_count_func(versions);
}

// Below 0, asked says how far the version lies below the highest. 0 when there are not enough of them.
static int count_back(const wchar_t *name, int asked) {
    std::int16_t *versions = nullptr;
    const std::ptrdiff_t last = kov_get_all_versions(name, &versions) - 1;
    const int version = last + asked >= 0 ? versions[last + asked] : 0;
    xar_free(&versions);
    return version;
}

// Empty when there is none.
static std::string stored_highest_version(const wchar_t *name) {
    const int version = kov_get_highest_version(name);
    return version > 0 ? stored_name(with_version(to_narrow(name), version)) : "";
}

// Finds a version of a name that has none itself; 0 is the highest.
static int find_version(const wchar_t *name, int version, wide_destination result) {
    if (version == 0)
        version = kov_get_highest_version(name);
    else if (version < 0)
        version = count_back(name, version);
    else if (stored_name(with_version(to_narrow(name), version)).empty())
        return -1;
    return version > 0 && add_version_to_fname(name, version, result) ? version : -1;
}

int kov_get_version_name(const wchar_t *name, wide_destination result, bool highest) {
    wchar_t file[vzo_name_room];
    const int asked = get_asked_version(name, file);
    if (!*file) return -1;
    // "notes.2024" is version 2024 of "notes", unless it has versions itself or there is no such version. "notes.0" and
    // "notes.007" are versions of nothing.
    const bool may_be_name = asked >= 0 && std::wcscmp(file, name) != 0 && !fname_has_version(name);
    const std::string own = may_be_name ? stored_highest_version(name) : "";
    const bool is_version = asked > 0 && with_version(to_narrow(file), asked) == to_narrow(name);
    if (!own.empty() && (!is_version || own.size() > to_narrow(name).size())) return find_version(name, 0, result);
    const int version = find_version(file, highest ? 0 : asked, result);
    return version < 0 && may_be_name ? find_version(name, 0, result) : version;
}

int kov_get_version(const wchar_t *name) {
    return kov_get_version_name(name, nullptr, false);
}

int kov_get_new_version_name(wide_destination name) {
    std::wstring plain = name.text;
    strip_number(&plain);
    const int version = next_version(plain.c_str());
    return version > 0 && store_text(name, plain + L"." + std::to_wstring(version));
}

const wchar_t *get_latest_version_name(const wchar_t *directory, const wchar_t *name) {
    static std::wstring latest;
    wchar_t path[256] = L"";
    kov_cat_full_path_name(nullptr, nullptr, directory, name, 0, path);
    latest = make_full_name(path, nullptr);
    latest += L"." + std::to_wstring(std::max(kov_get_highest_version(latest.c_str()), 1));
    return latest.c_str();
}

const wchar_t *get_new_version_name(const wchar_t *name, const wchar_t *extension) {
    static std::wstring next;
    KovFile file;
    char neutral[vzo_name_room] = "";
    const bool is_parsed = parse_file(name, extension, &file);
    if (is_parsed && *file.host) return (next = name).c_str();
    const int version = is_parsed ? next_version(file) : 0;
    if (version > 0 && vzo_put_version(&file, version) == 0) vzo_get_neutral_name(&file, neutral);
    return (next = to_wide(neutral)).c_str();
}

// Without versions

int get_real_name(const wchar_t *name, wide_destination result) {
    const std::string path = stored_name(name);
    return access(path.c_str(), R_OK) == 0 && store_text(result, to_wide(path.c_str()));
}

namespace {

enum class file_use { read, append, write };

file_use use_of(const char *mode) {
    return *mode == 'r' ? file_use::read : *mode == 'a' ? file_use::append : file_use::write;
}
file_use use_of(int flags) {
    return !(flags & O_CREAT) ? file_use::read : flags & O_APPEND ? file_use::append : file_use::write;
}

// Whoever reads or appends means a file that is there, if there is one. Empty when there is nothing to read.
std::string path_for(file_use use, const std::string &name) {
    const std::string path = use == file_use::write ? "" : stored_name(name);
    return path.empty() && use != file_use::read ? name_to_write(name) : path;
}

} // namespace

std::FILE *qel_fopen(const wchar_t *name, const char *mode) {
    return std::fopen(path_for(use_of(mode), to_narrow(name)).c_str(), mode);
}

int qel_open(const wchar_t *name, int flags, int permissions) {
    return open(path_for(use_of(flags), to_narrow(name)).c_str(), flags, permissions);
}

int qel_access(const wchar_t *name, int mode) {
    return access(stored_name(name).c_str(), mode);
}

int kov_access(const char *name, int version, int mode) {
    if (version == 0) version = kov_file_highest_version(name);
    return access(stored_name(version > 0 ? with_version(name, version) : name).c_str(), mode);
}

static bool get_status(const wchar_t *name, struct stat *status) {
    return stat(stored_name(name).c_str(), status) == 0;
}

int kov_get_mdate(const wchar_t *name, std::int64_t *time) {
    struct stat status;
    if (!get_status(name, &status)) return 0;
    *time = status.st_mtime;
    return 1;
}

int kov_get_cdate(const wchar_t *name, std::int64_t *time) {
    struct stat status;
    if (!get_status(name, &status)) return 0;
    *time = status.st_ctime;
    return 1;
}

// Opening a version

namespace {

// Whoever reads a name as it stands gets the highest version when that is all there is.
std::string path_of_version(file_use use, const wchar_t *name, int version) {
    const std::string file = to_narrow(name);
    const std::string path = path_for(use, version < 0 ? file : with_version(file, version));
    return path.empty() && version < 0 && !fname_has_version(name) ? stored_highest_version(name) : path;
}

// The stream or descriptor is closed without us, so that it must have room for a text from the beginning. File systems
// that can't reserve any may fill up all the same.
bool has_room(int file, const char *path) {
    if (fallocate(file, FALLOC_FL_KEEP_SIZE, 0, 1) == 0 || (errno != ENOSPC && errno != EDQUOT)) return true;
    unlink(path);
    return false;
}

std::FILE *open_new_file(const char *path, const char *mode) {
    std::FILE *const file = std::fopen(path, (std::string(mode) + "x").c_str());
    if (!file || has_room(fileno(file), path)) return file;
    std::fclose(file);
    errno = ENOSPC;
    return nullptr;
}

int open_new_file(const char *path, int flags, int permissions) {
    const int file = open(path, flags | O_EXCL, permissions);
    if (file < 0 || has_room(file, path)) return file;
    close(file);
    errno = ENOSPC;
    return -1;
}

// open_new opens a file only when it was not there before, with EEXIST in errno when it was.
template <class File, class Open> File open_next_version(const wchar_t *name, File none, Open open_new) {
    KovFile file;
    if (!parse_file(name, nullptr, &file) || vzo_put_version(&file, next_version(file)) != 0 || !file.version)
        return none;
    File opened = none;
    make_free_version(&file, [&](const KovFile &next) -> int {
        opened = open_new(name_to_write(with_version(to_narrow(name), next.version)).c_str());
        if (opened != none) return VZO_E_NO_ERROR;
        return errno == EEXIST ? VZO_E_EXIST : VZO_E_ERROR;
    });
    return opened;
}

bool has_second_version(const wchar_t *name, int version, const char *caller) {
    if (version < 0 || !fname_has_version(name)) return false;
    if (get_run_mode() != 0) kov_printf("W : %s - wrong in_version arg  : file not open\n", caller);
    return true;
}

} // namespace

std::FILE *kov_qel_fopen(const wchar_t *name, int version, const char *mode) {
    if (has_second_version(name, version, "kov_qel_fopen")) return nullptr;
    const file_use use = use_of(mode);
    if (version == 0 && use == file_use::write)
        return open_next_version<std::FILE *>(name, nullptr,
                                              [mode](const char *path) { return open_new_file(path, mode); });
    if (version == 0) version = kov_get_highest_version(name);
    if (version == 0 && use == file_use::read) return nullptr;
    return std::fopen(path_of_version(use, name, version ? version : 1).c_str(), mode);
}

int kov_qel_open(const wchar_t *name, int version, int flags, int permissions) {
    if (has_second_version(name, version, "kov_qel_open")) return -1;
    if (version == 0 && flags & (O_WRONLY | O_CREAT | O_TRUNC)) {
        if (!(flags & O_CREAT)) return -1; // there is nothing yet that could be opened
        return open_next_version(name, -1, [=](const char *path) { return open_new_file(path, flags, permissions); });
    }
    if (version == 0) version = kov_get_highest_version(name);
    return version ? open(path_of_version(use_of(flags), name, version).c_str(), flags, permissions) : -1;
}

std::FILE *kov_fopen(const char *name, int version, const char *mode) {
    return kov_qel_fopen(to_wide(name).c_str(), version, mode);
}

std::FILE *retry_fopen(const wchar_t *name, int version, const char *mode, int, int attempts) {
    const std::string path = version > 0 ? with_version(to_narrow(name), version) : to_narrow(name);
    for (int attempt = 0; attempt < attempts; attempt++) {
        if (attempt == 1 && stored_name(path).empty()) return nullptr;
        if (attempt > 0) sleep(attempt / 2 + 1);
        if (std::FILE *file = kov_qel_fopen(name, version, mode)) return file;
    }
    return nullptr;
}

std::FILE *retry_qel_fopen(const wchar_t *name, int version, const char *mode, int unused, int attempts) {
    return retry_fopen(name, version, mode, unused, attempts);
}

std::FILE *try_rol_fopen(const wchar_t *name, wide_destination result) {
    std::FILE *file = std::fopen(to_narrow(name).c_str(), "r");
    if (file) store_text(result, name);
    return file;
}

std::FILE *kov_qel_try_rol_fopen(const wchar_t *name, wide_destination result, int *version) {
    if (has_second_version(name, 0, "kov_qel_fopen")) return nullptr;
    *version = kov_get_highest_version(name);
    return *version ? try_rol_fopen(to_wide(stored_highest_version(name).c_str()).c_str(), result) : nullptr;
}

// Renaming

int rename_even_if_exists(const char *from, const char *to) {
    return std::rename(from, to);
}

int rename_dir_even_if_exists(const char *from, const char *to) {
    return std::rename(from, to);
}

bool file_rename_(const wchar_t *from, const wchar_t *to) {
    return rename_even_if_exists(stored_name(from).c_str(), name_to_write(to_narrow(to)).c_str()) == 0;
}

// Stops at the first version that can't be renamed.
static bool rename_all_versions(const wchar_t *from, const std::string &to) {
    std::vector<stored_version> files;
    list_stored_versions(from, nullptr, &files);
    for (const auto &[version, path, is_hidden] : files)
        if (!is_hidden && rename_even_if_exists(path.c_str(), name_to_write(with_version(to, version)).c_str()) != 0)
            return false;
    return !files.empty();
}

bool file_rename(const wchar_t *from, const wchar_t *to) {
    constexpr std::size_t longest_name = 256;
    if (std::wcslen(from) > longest_name || std::wcslen(to) > longest_name) {
        kov_printf("File_rename: invalid filenames :\n %ws \n %ws\n", from, to);
        return false;
    }
    std::wstring source = from;
    if (!source.ends_with(L".*")) return file_rename_(from, to);
    source.resize(source.size() - 2);
    std::string target = to_narrow(to);
    if (target.ends_with(".*"))
        target.resize(target.size() - 2);
    else
        strip_number(&target);
    return rename_all_versions(source.c_str(), target);
}

bool kov_rename_file(const char *from, int from_version, const char *to, int to_version) {
    if (from_version == 0) from_version = kov_file_highest_version(from);
    const std::string source = from_version > 0 ? with_version(from, from_version) : from;
    const std::string target = to_version > 0 ? with_version(to, to_version) : to;
    return file_rename(to_wide(source.c_str()).c_str(), to_wide(target.c_str()).c_str());
}

// Copying

int qel_copy_file(const wchar_t *from, const wchar_t *to) {
    const int source = qel_open(from, O_RDONLY);
    if (source < 0) return 0;
    const std::string target = name_to_write(to_narrow(to));
    bool is_copied = false;
    if (!is_same_file(source, target.c_str())) {
        file_replacement copy(target.c_str());
        is_copied = copy.fd >= 0 && copy_rest(source, copy.fd);
        if (copy.fd >= 0 && close(copy.fd) != 0) is_copied = false;
        is_copied = is_copied && copy.finish();
    }
    close(source);
    return is_copied;
}

bool dms_copy_opened_file(std::FILE *in, std::FILE *out, bool close_in, bool close_out) {
    char block[8192];
    bool is_written = true;
    while (is_written) {
        const std::size_t count = std::fread(block, 1, sizeof block, in);
        if (count == 0) break;
        is_written = std::fwrite(block, 1, count, out) == count;
    }
    const bool is_copied = is_written && !std::ferror(in);
    if (close_in) std::fclose(in);
    return (close_out ? std::fclose(out) : std::fflush(out)) == 0 && is_copied;
}

// Deleting

const wchar_t *delete_file(const wchar_t *name) {
    unlink(stored_name(name).c_str());
    return name;
}

const wchar_t *delete_latest_file(const wchar_t *name) {
    return delete_file(name);
}

int dms_delete_file(const wchar_t *name) {
    return unlink((fname_has_version(name) ? stored_name(name) : stored_highest_version(name)).c_str());
}

int kov_delete_file(const char *name, int version) {
    const std::wstring wide_name = to_wide(name);
    if (version < 0 || fname_has_version(wide_name.c_str())) return unlink(stored_name(name).c_str());
    if (version > 0) return unlink(stored_name(with_version(name, version)).c_str());
    const std::string highest = stored_highest_version(wide_name.c_str());
    return highest.empty() ? 0 : unlink(highest.c_str());
}

static bool delete_files(std::span<const stored_version> files) {
    return std::ranges::all_of(files, [](const stored_version &file) { return unlink(file.path.c_str()) == 0; });
}

bool delete_all_files(const wchar_t *name, const wchar_t *extension) {
    std::vector<stored_version> files;
    return list_stored_versions(name, extension, &files) && delete_files(files);
}

bool purge_name(const wchar_t *name, const wchar_t *extension) {
    std::vector<stored_version> files;
    if (!list_stored_versions(name, extension, &files)) return false;
    if (!files.empty()) files.pop_back();
    return delete_files(files);
}
