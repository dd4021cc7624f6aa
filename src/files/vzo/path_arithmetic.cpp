/*
 * Works on the stored form of paths, in which a blank ends a component, a blank in front means the
 * root and "^" is the parent. The calls that have an out record check their input, change a copy
 * and hand it over through finish, so on failure out stays as it was. concat_vzo_paths instead
 * changes rec itself, and only its path; vzo_build_path and vzo_make_parent use it on their
 * copies.
 */
#include "files/vzo/path_arithmetic.h"

#include "base/host_services.h"
#include "base/narrow_strings.h"
#include "files/system/hosts_and_users.h"
#include "files/vzo/kov_file_fields.h"
#include "files/vzo/path_form.h"
#include "files/vzo/vzo_trace.h"

// Results are worked out in a record of their own, so that out may be one of those that were read. It stays open only
// when it is the one that source was copied from.
static int finish(KovFile result, const KovFile *source, KovFile *out) {
    if (out != source) forget_open_file(&result);
    *out = result;
    return VZO_E_NO_ERROR;
}

int concat_vzo_paths(const KovFile *base, KovFile *rec) {
    if (!kov_file_is_valid(base) || !kov_file_is_valid(rec)) return VZO_E_NOT_VALID;
    if (is_absolute(rec->path)) return VZO_E_ROOT_DIR;
    std::string path = base->path;
    if (path.empty()) return VZO_E_INVALID_NAME;
    // The blank keeps the last component of base and the first of rec apart. Base " usr x " and
    // rec "^ y " make " usr x ^ y ", which resolves to " usr y ".
    if (!path.ends_with(' ')) path += ' ';
    path += rec->path;
    // The length is measured before resolving, so a path that would fit only afterwards is refused
    // too.
    return path.size() < sizeof rec->path ? store_name(resolve_path(path), rec->path) : VZO_E_INVALID_NAME;
}

int vzo_build_path(const KovFile *base, const KovFile *rel, KovFile *out) {
    if (!is_directory(base) || !is_directory(rel) || !kov_file_is_valid(out)) return VZO_E_NOT_VALID;
    KovFile joined = *rel;
    store_name(base->host, joined.host);
    store_name(base->device, joined.device);
    const int code = concat_vzo_paths(base, &joined);
    return code ? code : finish(joined, rel, out);
}

int vzo_make_subdir(const KovFile *dir, const char *component, KovFile *out) {
    vzo_trace("vzo_make_subdir: Make sub-directory %s\n", component);
    if (!is_directory(dir) || !kov_file_is_valid(out)) return VZO_E_NOT_VALID;
    std::string below;
    if (!component || !*component || !read_unix_directory(component, &below)) return VZO_E_INVALID_NAME;

    std::string path = dir->path;
    // With a host or device, an empty path is taken as the root, so the blank goes in front and
    // makes the result absolute. With neither, "x" stays relative.
    const bool needs_blank = path.empty() ? dir->host[0] || dir->device[0] : !path.ends_with(' ');
    if (needs_blank) path += ' ';
    path += is_absolute(below) ? below.substr(1) : below;
    KovFile subdirectory = *dir;
    if (path.size() >= sizeof dir->path) return VZO_E_INVALID_NAME;
    store_name(path, subdirectory.path);
    return finish(subdirectory, dir, out);
}

int vzo_make_parent(const KovFile *rec, KovFile *out) {
    vzo_trace("vzo_make_parent: Make a parent directory\n");
    if (!kov_file_is_valid(rec) || !kov_file_is_valid(out)) return VZO_E_NOT_VALID;
    KovFile parent = *rec;
    if (!is_absolute(parent.path))
        if (const int code = concat_vzo_paths(vzo_get_cur_dir(), &parent)) return code;

    // Resolving an absolute path removes the parents, and the cut below relies on that:
    // last_component gives ".." for "^", so the length would no longer match.
    std::string path = resolve_path(halves_of(parent.path).directory);
    if (is_directory(rec)) {
        if (path == " ") return VZO_E_ROOT_DIR;
        // The component goes together with its blank: " usr x " has 7 characters, and 7 - 1 - 1
        // leaves the 5 of " usr ".
        path.resize(path.size() - last_component(path).size() - 1);
    }
    put_only_directory(&parent, path);
    return finish(parent, rec, out);
}

KovFile *extract_vzo_dir(const KovFile *rec) {
    KovFile *directory = nullptr;
    if (!kov_file_is_valid(rec) || vzo_alloc_kov_file(&directory) != 0) return nullptr;
    vzo_copy_kov_file(rec, directory);
    if (!is_directory(rec)) put_only_directory(directory, halves_of(rec->path).directory);
    return directory;
}

// Hosts

static const char *local_host_name() {
    static char name[256];
    if (!*name) get_hostname(name, sizeof name);
    return name;
}

static std::string official_name(const char *host) {
    const hostent *entry = kov_gethostbyname(host);
    return entry ? entry->h_name : "";
}

int vzo_is_local(const KovFile *rec) {
    if (!kov_file_is_valid(rec)) return -1;
    if (!rec->host[0] || u_strcmp(rec->host, local_host_name()) == 0) return 1;
    static const std::string own = official_name(local_host_name());
    const std::string name = official_name(rec->host);
    // Two failed lookups both give an empty name, which must not count as the same host.
    return !name.empty() && u_strcmp(name.c_str(), own.c_str()) == 0;
}

// Relative paths

static bool is_same(const char *a, const char *b, const char *otherwise) {
    return u_strcmp(*a ? a : otherwise, *b ? b : otherwise) == 0;
}

int vzo_get_relative_path(const KovFile *from, const KovFile *to, KovFile *out) {
    if (!is_directory(from) || !is_directory(to) || !kov_file_is_valid(out)) return VZO_E_NOT_VALID;
    const std::string_view path = to->path;
    const KovFile *current = vzo_get_cur_dir();
    // An empty host or device counts as this machine or the current directory's device. As
    // components end with a blank, " usr a " is no beginning of " usr ab ".
    if (!is_same(from->host, to->host, local_host_name()) || !current ||
        !is_same(from->device, to->device, current->device) || is_absolute(from->path) != is_absolute(path) ||
        !path.starts_with(from->path))
        return 1;
    KovFile relative = *to;
    relative.host[0] = relative.device[0] = '\0';
    // From " usr " to " usr x y " this leaves "x y ". Two equal paths leave an empty one, the
    // current directory.
    put_only_directory(&relative, path.substr(std::string_view(from->path).size()));
    return finish(relative, to, out);
}

const char *vzo_extract_path_tail(const KovFile *dir) {
    static char tail[sizeof dir->path];
    if (!is_directory(dir)) return nullptr;
    store_name(last_component(dir->path), tail);
    return tail;
}
