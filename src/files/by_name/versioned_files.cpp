#include "files/by_name/versioned_files.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/dotted_name.h"
#include "files/by_name/full_names.h"
#include "files/by_name/versioned_names.h"
#include "files/system/file_replacement.h"
#include "files/system/io.h"
#include "files/vzo/file_management.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/versions.h"

#include <algorithm>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

namespace {

bool exists(const std::string &name) {
    return access(name.c_str(), F_OK) == 0;
}

std::string with_version(const std::string &name, int version) {
    return name + "." + std::to_string(version);
}

// The file that holds a version: the first one may be stored without its number.
std::string stored_version(const std::string &name, int version) {
    const std::string versioned = with_version(name, version);
    return version == 1 && !exists(versioned) && exists(name) ? name : versioned;
}

// Cuts a version off.
template <class Character> void strip_number(std::basic_string<Character> *name) {
    std::size_t end = name->size();
    while (end > 0 && (*name)[end - 1] >= '0' && (*name)[end - 1] <= '9')
        end--;
    if (end > 0 && end < name->size() && (*name)[end - 1] == '.') name->resize(end - 1);
}

// The name of a file to be written.
std::string lower_case_name(const wchar_t *name) {
    std::string folded = to_narrow(name);
    char *file = folded.data() + dotted_name<char>(folded).file;
    convert_to_lower(file, file);
    return folded;
}

bool is_read_only(int flags) {
    return (flags & (O_ACCMODE | O_CREAT | O_TRUNC)) == O_RDONLY;
}

// The record of a name, whose extension is replaced unless the new one is null or empty.
bool parse_file(const wchar_t *name, const wchar_t *extension, KovFile *file) {
    std::wstring text = name;
    if (extension && *extension) {
        text.resize(dotted_name<wchar_t>(name).first_dot);
        (text += L'.') += extension;
    }
    return parse_to_vzo(file, to_narrow(text.c_str()).c_str()) == 0 && file->obj_type != vzo_directory;
}

int highest_version(const KovFile &file) {
    int version;
    return vzo_get_file_vers(&file, vzo_highest_version, &version) == 0 ? std::max(version, 1) : 0;
}

// The version to write: one that is not there yet, even when the listing at hand is out of date. 0 when it can't be
// found out.
int next_version(const KovFile &file) {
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
    KovFile file;
    int *found = nullptr;
    if (parse_file(name, nullptr, &file)) vzo_get_versions(&file, &found);
    const std::span<int> all = xar_elements(found);
    for (int &version : all)
        version = std::max(version, 1);
    std::ranges::sort(all);
    const auto count = static_cast<int>(std::unique(all.begin(), all.end()) - all.begin());
    if (count > 0) std::copy_n(all.begin(), count, *versions = xar_alloc<std::int16_t>(count, 1));
    xar_free(&found);
    return count;
}

// Below 0, asked says how far the version lies below the highest. 0 when there are not enough of them.
static int count_back(const wchar_t *name, int asked) {
    std::int16_t *versions = nullptr;
    const std::ptrdiff_t last = kov_get_all_versions(name, &versions) - 1;
    const int version = last + asked >= 0 ? versions[last + asked] : 0;
    xar_free(&versions);
    return version;
}

static bool has_version(const wchar_t *name, int version) {
    wchar_t versioned[vzo_name_room];
    if (!add_version_to_fname(name, version, versioned)) return false;
    return qel_access(versioned, 0) == 0 || (version == 1 && qel_access(name, 0) == 0);
}

int kov_get_version_name(const wchar_t *name, wide_destination result, bool highest) {
    wchar_t file[vzo_name_room];
    int version = get_asked_version(name, file);
    if (!*file) return -1;
    if (highest || version == 0)
        version = kov_get_highest_version(file);
    else if (version < 0)
        version = count_back(file, version);
    else if (!has_version(file, version))
        return -1;
    return version > 0 && add_version_to_fname(file, version, result) ? version : -1;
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

// Finding the name on disk

// An empty text when no file can be read.
static std::string find_real_name(const wchar_t *name) {
    using fold = wchar_t *(*)(const wchar_t *, wchar_t *);
    static constexpr struct {
        fold base, extension;
    } cases[] = {
        {nullptr, nullptr},
        {wcnvrt_to_lower, wcnvrt_to_lower},
        {wcnvrt_to_upper, wcnvrt_to_upper},
        {wcnvrt_to_lower, wcnvrt_to_upper},
        {wcnvrt_to_upper, wcnvrt_to_lower},
    };
    const dotted_name<wchar_t> parts(name);
    for (const auto &row : cases) {
        const auto folded = [&](std::size_t start, std::size_t end, fold convert) {
            std::wstring part(parts.name.substr(start, end - start));
            if (convert) convert(part.c_str(), part.data());
            return part;
        };
        const std::wstring wide = folded(0, parts.file, nullptr) + folded(parts.file, parts.first_dot, row.base) +
                                  folded(parts.first_dot, parts.second_dot, row.extension) +
                                  folded(parts.second_dot, parts.name.size(), nullptr);
        std::string path = to_narrow(wide.c_str());
        if (access(path.c_str(), R_OK) == 0) return path;
        if (!path.ends_with(".1")) continue;
        path.resize(path.size() - 2);
        if (access(path.c_str(), R_OK) == 0) return path;
    }
    return "";
}

int get_real_name(const wchar_t *name, wide_destination result) {
    const std::string path = find_real_name(name);
    return !path.empty() && store_text(result, to_wide(path.c_str()));
}

std::FILE *qel_fopen(const wchar_t *name, const char *mode) {
    const std::string path = *mode == 'r' ? find_real_name(name) : lower_case_name(name);
    return path.empty() ? nullptr : std::fopen(path.c_str(), mode);
}

int qel_open(const wchar_t *name, int flags, int permissions) {
    const std::string path = is_read_only(flags) ? find_real_name(name) : lower_case_name(name);
    return path.empty() ? -1 : open(path.c_str(), flags, permissions);
}

int qel_access(const wchar_t *name, int mode) {
    if (mode == F_OK && exists(to_narrow(name))) return 0;
    const std::string path = find_real_name(name);
    return path.empty() ? -1 : access(path.c_str(), mode);
}

int kov_access(const char *name, int version, int mode) {
    if (version == 0) version = kov_file_highest_version(name);
    return qel_access(to_wide((version > 0 ? with_version(name, version) : name).c_str()).c_str(), mode);
}

static bool get_status(const wchar_t *name, struct stat *status) {
    return stat(to_narrow(name).c_str(), status) == 0;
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

// The names under which a version may be stored, in the order in which they are tried.
static std::vector<std::string> names_of_version(const wchar_t *name, int version, bool is_read) {
    std::string file_folded = lower_case_name(name), all_folded = file_folded;
    convert_to_lower(all_folded.c_str(), all_folded.data());
    std::vector<std::string> forms = {file_folded, all_folded}, names;
    if (is_read) forms.push_back(to_narrow(name));
    for (const std::string &form : forms) {
        names.push_back(version < 0 ? form : with_version(form, version));
        if (version == 1) names.push_back(form);
    }
    return names;
}

// Under its name on disk, which may differ in case. Empty when this is not the highest version.
static std::string find_highest_version(const wchar_t *name, int version) {
    KovFile file;
    char path[vzo_name_room];
    const bool is_highest = parse_file(name, nullptr, &file) && choose_version(&file, vzo_highest_version) == 0 &&
                            std::max<int>(file.version, 1) == version;
    return is_highest && vzo_get_full_name(&file, path) == 0 ? path : "";
}

// Whoever reads a name as it stands gets the highest version when that is all there is.
template <class File, class Open>
static File open_version(const wchar_t *name, int version, bool is_read, File none, Open open) {
    for (const std::string &path : names_of_version(name, version, is_read))
        if (const File file = open(path.c_str()); file != none) return file;
    if (is_read && version > 0) return open(find_highest_version(name, version).c_str());
    if (version >= 0 || !is_read || fname_has_version(name)) return none;
    const int highest = kov_get_highest_version(name);
    return highest > 0 ? open_version(name, highest, is_read, none, open) : none;
}

static bool has_second_version(const wchar_t *name, int version, const char *caller) {
    if (version < 0 || !fname_has_version(name)) return false;
    if (get_run_mode() != 0) kov_printf("W : %s - wrong in_version arg  : file not open\n", caller);
    return true;
}

std::FILE *kov_qel_fopen(const wchar_t *name, int version, const char *mode) {
    if (has_second_version(name, version, "kov_qel_fopen")) return nullptr;
    if (version == 0) {
        version = *mode == 'w' ? next_version(name) : kov_get_highest_version(name);
        if (version == 0 && *mode != 'a') return nullptr;
        version = std::max(version, 1);
    }
    // Appending to a file without a version must not begin a second one.
    const std::string unversioned = lower_case_name(name);
    if (*mode == 'a' && version == 1 && stored_version(unversioned, 1) == unversioned) version = -1;
    return open_version<std::FILE *>(name, version, *mode == 'r', nullptr,
                                     [=](const char *path) { return std::fopen(path, mode); });
}

int kov_qel_open(const wchar_t *name, int version, int flags, int permissions) {
    if (has_second_version(name, version, "kov_qel_open")) return -1;
    if (version == 0) {
        const bool is_new = flags & (O_WRONLY | O_CREAT | O_TRUNC);
        version = is_new ? next_version(name) : kov_get_highest_version(name);
        if (version == 0 && (is_new || !(flags & O_APPEND))) return -1;
        version = std::max(version, 1);
    }
    return open_version(name, version, is_read_only(flags), -1,
                        [=](const char *path) { return open(path, flags, permissions); });
}

std::FILE *kov_fopen(const char *name, int version, const char *mode) {
    return kov_qel_fopen(to_wide(name).c_str(), version, mode);
}

std::FILE *retry_fopen(const wchar_t *name, int version, const char *mode, int, int attempts) {
    const std::string path = to_narrow(name);
    for (int attempt = 0; attempt < attempts; attempt++) {
        if (attempt == 1 && !exists(version > 0 ? with_version(path, version) : path)) return nullptr;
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
    if (*version == 0) return nullptr;
    return open_version<std::FILE *>(name, *version, true, nullptr,
                                     [=](const char *path) { return try_rol_fopen(to_wide(path).c_str(), result); });
}

// Renaming

int rename_even_if_exists(const char *from, const char *to) {
    return std::rename(from, to);
}

int rename_dir_even_if_exists(const char *from, const char *to) {
    return std::rename(from, to);
}

bool file_rename_(const wchar_t *from, const wchar_t *to) {
    return rename_even_if_exists(lower_case_name(from).c_str(), lower_case_name(to).c_str()) == 0;
}

// Stops at the first version that can't be renamed.
static bool rename_all_versions(const std::string &from, const std::string &to) {
    const int highest = kov_file_highest_version(from.c_str());
    bool is_any_renamed = false;
    for (int version = 1; version <= highest; version++) {
        const std::string stored = stored_version(from, version);
        if (!exists(stored)) continue;
        if (rename_even_if_exists(stored.c_str(), with_version(to, version).c_str()) != 0) return false;
        is_any_renamed = true;
    }
    return is_any_renamed;
}

bool file_rename(const wchar_t *from, const wchar_t *to) {
    constexpr std::size_t longest_name = 256;
    if (std::wcslen(from) > longest_name || std::wcslen(to) > longest_name) {
        kov_printf("File_rename: invalid filenames :\n %ws \n %ws\n", from, to);
        return false;
    }
    std::string source = lower_case_name(from), target = lower_case_name(to);
    if (!source.ends_with(".*")) return file_rename_(from, to);
    source.resize(source.size() - 2);
    if (target.ends_with(".*")) target.resize(target.size() - 2);
    strip_number(&target);
    return rename_all_versions(source, target);
}

bool kov_rename_file(const char *from, int from_version, const char *to, int to_version) {
    if (from_version == 0) from_version = kov_file_highest_version(from);
    const std::string source = from_version > 0 ? stored_version(from, from_version) : from;
    const std::string target = to_version > 0 ? with_version(to, to_version) : to;
    return file_rename(to_wide(source.c_str()).c_str(), to_wide(target.c_str()).c_str());
}

// Copying

int qel_copy_file(const wchar_t *from, const wchar_t *to) {
    const int source = qel_open(from, O_RDONLY);
    if (source < 0) return 0;
    const std::string target = lower_case_name(to);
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
    unlink(lower_case_name(name).c_str());
    return name;
}

const wchar_t *delete_latest_file(const wchar_t *name) {
    return delete_file(name);
}

int dms_delete_file(const wchar_t *name) {
    std::string file = lower_case_name(name);
    if (get_version_from_ascii_fname(file.c_str(), nullptr) == 0) {
        const std::string latest = with_version(file, kov_get_highest_version(name));
        file = find_real_name(to_wide(latest.c_str()).c_str());
    }
    return unlink(file.c_str());
}

int kov_delete_file(const char *name, int version) {
    const bool is_highest = version == 0;
    if (is_highest) version = kov_file_highest_version(name);
    if (is_highest && version == 0) return 0;
    const std::string file = lower_case_name(to_wide(name).c_str());
    const bool is_as_given = version < 0 || !dotted_name<char>(name).version().empty();
    return unlink((is_as_given ? file : stored_version(file, version)).c_str());
}

bool delete_all_files(const wchar_t *name, const wchar_t *extension) {
    KovFile file;
    return parse_file(name, extension, &file) && vzo_delete_file(&file, vzo_every_version) == 0;
}

bool purge_name(const wchar_t *name, const wchar_t *extension) {
    KovFile file;
    std::vector<KovFile> versions;
    if (!parse_file(name, extension, &file) || !list_versions(&file, &versions)) return false;
    if (versions.empty()) return true;
    const int highest = std::ranges::max(versions, {}, &KovFile::version).version;
    return std::ranges::all_of(versions, [highest](const KovFile &version) {
        return version.version == highest || vzo_delete_file(&version, vzo_own_version) == 0;
    });
}
