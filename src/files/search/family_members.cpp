/*
 * Names a member by putting its family name in place of the file's own, keeping directory,
 * extension and version.
 */
#include "files/search/family_members.h"

#include "files/by_name/full_names.h"
#include "files/by_name/name_parts.h"

int name_family_member(const wchar_t *file, const wchar_t *member, const wchar_t *family, wide_destination result) {
    const wchar_t *host, *device, *directory, *extension;
    int version;
    wchar_t name[256];
    // This call reports success with 0, the two below with nonzero.
    return get_host_path_name(file, &host, &device, &directory, nullptr, &extension, &version) == 0 &&
           make_family_name(member, family, name) &&
           kov_cat_full_path_name_ext(host, device, directory, name, extension, version, result);
}
