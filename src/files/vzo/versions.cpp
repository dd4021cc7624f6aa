/*
 * Finds the versions of a file among the names in its directory. vzo_get_file_vers is
 * choose_version on a copy, and list_versions and vzo_get_versions share find_versions; record_of
 * turns a name that was found into a record that is written as the disk has it. The number from
 * choose_next is only a proposal, as someone else may take it meanwhile, and finish_free_version
 * settles that by counting on while the file exists.
 */
#include "files/vzo/versions.h"

#include "base/growable_array.h"
#include "files/system/file_replacement.h"
#include "files/vzo/directory_cache.h"
#include "files/vzo/kov_file_fields.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/path_form.h"
#include "files/vzo/vzo_trace.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

namespace {

// Interchange files come from systems that write names in upper case.
bool regards_case(const KovFile *rec) {
    // In the table of object_types.cpp, 134 to 137 are IGS, SET, VDA and DXF.
    constexpr int first_interchange_type = 134, last_interchange_type = 137;
    return rec->obj_type != vzo_plain_file &&
           (rec->obj_type < first_interchange_type || rec->obj_type > last_interchange_type);
}

// The record of a file that was found for another one of the given name.
KovFile record_of(const KovFile *rec, std::string_view name, const split_name &found) {
    KovFile file = *rec;
    file.version = static_cast<std::int16_t>(found.version);
    if (found.file == name) return file;

    // The names differ only in case, so their lengths agree. For "a.igs" and the found "A.IGS",
    // end is 5 - 3 = 2, which gives the name "A" and the extension "IGS". When there is no
    // extension, there is no dot to leave out.
    const std::size_t extension = std::strlen(rec->extension), end = found.file.size() - extension;
    put_file_name(&file, found.file.substr(0, extension ? end - 1 : end));
    store_name(found.file.substr(end), file.extension);
    // With an object type the name would be written in lower case again and would miss the file.
    file.obj_type = vzo_plain_file;
    return file;
}

// A file of the record's own spelling comes before others of the same version.
int choose_highest(KovFile *rec, directory_trust trust) {
    std::shared_ptr<const directory_names> names;
    char file[vzo_name_room];
    if (vzo_get_file_name(rec, vzo_unversioned_parts, file) != 0 || read_directory_of(rec, trust, &names) != 0)
        return VZO_E_NO_ACCESS;
    std::optional<split_name> highest = names->highest_version(file, true);
    if (!regards_case(rec)) {
        const std::optional<split_name> other = names->highest_version(file, false);
        if (other && (!highest || other->version > highest->version)) highest = other;
    }
    if (!highest) return VZO_E_NOT_FOUND;
    *rec = record_of(rec, file, *highest);
    return VZO_E_NO_ERROR;
}

// A file without a version is the first one, so the next is 2.
int choose_next(KovFile *rec) {
    KovFile highest = *rec;
    const int code = choose_highest(&highest, directory_trust::none);
    if (code && code != VZO_E_NOT_FOUND) return code;
    // This asks rec and not the copy, which record_of may have made a plain file. So with "A.IGS"
    // on the disk, the interchange file "a.igs" still gets version 2.
    if (code == 0 && highest.version == 0 && rec->obj_type == vzo_plain_file) return VZO_E_NOT_ALLOWED;
    if (code == 0 && highest.version == INT16_MAX) return VZO_E_NOT_ALLOWED;
    rec->version = static_cast<std::int16_t>(code == 0 ? std::max<int>(highest.version, 1) + 1 : 1);
    return VZO_E_NO_ERROR;
}

struct found_versions {
    char file[vzo_name_room];                     // as the record names it
    std::shared_ptr<const directory_names> names; // null when the directory can't be read
    std::vector<split_name> all;
};

found_versions find_versions(const KovFile *rec) {
    vzo_trace("vzo_get_versions: Find all versions of this file.\n");
    found_versions found;
    if (vzo_get_file_name(rec, vzo_unversioned_parts, found.file) != 0 ||
        read_directory_of(rec, directory_trust::as_set, &found.names) != 0)
        return found;
    found.all = found.names->versions(found.file, true);
    // Other spellings are listed only when the own one has no file at all, whereas choose_highest
    // weighs both.
    if (found.all.empty() && rec->obj_type == vzo_plain_file) found.all = found.names->versions(found.file, false);
    return found;
}

} // namespace

int choose_version(KovFile *rec, int mode) {
    static const char *const sought[] = {"version", "highest version", "next version"};
    // The range is checked first because mode is the index into sought, whose texts must follow
    // the order of the modes.
    if (mode < vzo_own_version || mode > vzo_new_version) return VZO_E_INVALID_INPUT;
    vzo_trace("vzo_get_file_vers: Find this file's %s\n", sought[mode]);
    if (!kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    if (mode == vzo_own_version) return VZO_E_NO_ERROR;
    return mode == vzo_new_version ? choose_next(rec) : choose_highest(rec, directory_trust::as_set);
}

int vzo_get_file_vers(const KovFile *rec, int mode, int *version) {
    if (!version) return VZO_E_INVALID_INPUT;
    KovFile chosen = rec ? *rec : KovFile{.magic = 0};
    const int code = choose_version(&chosen, mode);
    if (code == 0) *version = chosen.version;
    return code;
}

bool list_versions(const KovFile *rec, std::vector<KovFile> *files) {
    const found_versions found = find_versions(rec);
    // rec must not lie in files, as the records are copied from it after the list is emptied.
    files->clear();
    for (const split_name &version : found.all)
        files->push_back(record_of(rec, found.file, version));
    return found.names != nullptr;
}

int vzo_get_versions(const KovFile *rec, int **versions) {
    const found_versions found = find_versions(rec);
    // A result of -1 leaves *versions alone, while a file that is not there gives 0 and an array
    // that is to be freed.
    if (!versions || !found.names) return -1;
    const auto count = static_cast<int>(found.all.size());
    *versions = xar_alloc<int>(count, 1);
    std::ranges::transform(found.all, *versions, &split_name::version);
    return count;
}

int finish_free_version(KovFile *rec, file_replacement *written) {
    return make_free_version(rec, [written](const KovFile &file) -> int {
        char name[vzo_name_room];
        if (vzo_get_file_name(&file, vzo_file_parts, name) != 0) return VZO_E_INVALID_NAME;
        // The bare name is enough, as the file is already in its directory. EEXIST makes
        // make_free_version go on: if versions 3 and 4 exist, a record of version 3 ends as 5.
        // Other errors stop it.
        if (written->finish_new(name)) return VZO_E_NO_ERROR;
        return errno == EEXIST ? VZO_E_EXIST : VZO_E_ERROR;
    });
}
