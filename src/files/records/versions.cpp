#include "files/records/versions.h"

#include "base/growable_array.h"
#include "base/wide_strings.h"
#include "files/os/text_conversions.h"
#include "files/os/versioned_files.h"
#include "files/os/versioned_names.h"
#include "files/records/directory_cache.h"
#include "files/records/file_management.h"
#include "files/records/name_writer.h"
#include "files/records/vzo_trace.h"

#include <algorithm>
#include <cstdint>

namespace {

// Interchange files come from systems that write names in upper case.
bool regards_case(const KovFile *rec) {
    constexpr int first_interchange_type = 134, last_interchange_type = 137;
    return rec->obj_type != vzo_plain_file &&
           (rec->obj_type < first_interchange_type || rec->obj_type > last_interchange_type);
}

int find_highest(const KovFile *rec, directory_trust trust, std::optional<int> *version) {
    std::shared_ptr<const directory_names> names;
    char file[vzo_name_room];
    if (vzo_get_file_name(rec, vzo_unversioned_parts, file) != 0 || read_directory_of(rec, trust, &names) != 0)
        return VZO_E_NO_ACCESS;
    *version = names->highest_version(file, regards_case(rec));
    return VZO_E_NO_ERROR;
}

// A file without a version is the first one, so the next is 2.
int find_next(const KovFile *rec, int *version) {
    std::optional<int> highest;
    if (const int code = find_highest(rec, directory_trust::none, &highest)) return code;
    if (highest == 0 && rec->obj_type == vzo_plain_file) return VZO_E_NOT_ALLOWED;

    KovFile next = *rec;
    // Listings know no long names, and nothing that is there may be written over.
    for (int number = highest ? std::max(*highest, 1) + 1 : 1; number <= INT16_MAX; number++) {
        next.version = static_cast<std::int16_t>(number);
        if (vzo_access(&next, 0)) continue;
        *version = number;
        return VZO_E_NO_ERROR;
    }
    return VZO_E_NOT_ALLOWED;
}

} // namespace

int vzo_get_file_vers(const KovFile *rec, int mode, int *version) {
    static const char *const sought[] = {"version", "highest version", "next version"};
    if (mode < vzo_own_version || mode > vzo_new_version || !version) return VZO_E_INVALID_INPUT;
    vzo_trace("vzo_get_file_vers: Find this file's %s\n", sought[mode]);
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    if (mode == vzo_new_version) return find_next(rec, version);

    std::optional<int> found = rec->version;
    if (mode == vzo_highest_version)
        if (const int code = find_highest(rec, directory_trust::as_set, &found)) return code;
    if (found) *version = *found;
    return found ? VZO_E_NO_ERROR : VZO_E_NOT_FOUND;
}

int vzo_get_versions(const KovFile *rec, int **versions) {
    vzo_trace("vzo_get_versions: Find all versions of this file.\n");
    std::shared_ptr<const directory_names> names;
    char file[vzo_name_room];
    if (!versions || vzo_get_file_name(rec, vzo_unversioned_parts, file) != 0 ||
        read_directory_of(rec, directory_trust::as_set, &names) != 0)
        return -1;
    std::vector<int> found = names->versions(file, true);
    if (found.empty() && rec->obj_type == vzo_plain_file) found = names->versions(file, false);
    const auto count = static_cast<int>(found.size());
    *versions = array_to_xarray(found.data(), count, 1);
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
