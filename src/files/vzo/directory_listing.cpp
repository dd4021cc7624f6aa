#include "files/vzo/directory_listing.h"

#include "base/name_patterns.h"
#include "base/narrow_strings.h"
#include "base/slot_pools.h"
#include "files/vzo/directory_cache.h"
#include "files/vzo/kov_file_fields.h"
#include "files/vzo/name_parser.h"
#include "files/vzo/name_writer.h"
#include "files/vzo/path_form.h"
#include "files/vzo/vzo_trace.h"

#include <algorithm>
#include <tuple>
#include <unordered_map>

// One reader's place in the names that all readers of the directory share.
struct directory_listing {
    std::shared_ptr<const directory_names> names;
    std::size_t position = 0;
};

directory_listing *unix_opendir(const char *path) {
    auto names = path ? directory_names::read(path) : nullptr;
    return names ? new directory_listing{names} : nullptr;
}

const char *unix_readdir(directory_listing *listing) {
    if (!listing || listing->position == listing->names->all().size()) return nullptr;
    return listing->names->all()[listing->position++].data();
}

void unix_closedir(directory_listing *listing) {
    delete listing;
}

int vzo_open_dir(KovFile *dir) {
    vzo_trace("vzo_open_dir: Opening a directory.\n");
    if (!is_directory(dir)) return VZO_E_NOT_VALID;
    if (dir->is_open) return VZO_E_CANT_OPEN;
    std::shared_ptr<const directory_names> names;
    if (const int code = read_directory_of(dir, directory_trust::as_set, &names)) return code;
    dir->listing = new directory_listing{names};
    dir->fid = -1;
    dir->is_open = 1;
    return VZO_E_NO_ERROR;
}

namespace {

// A file in the directory. A name is not taken apart when it holds something that means more in a name than on disk.
int make_entry(const KovFile *dir, std::string_view name, bool is_taken_apart, KovFile *entry) {
    if (const int code = parse_to_vzo(entry, is_taken_apart ? name.data() : "")) return code;
    if (!is_taken_apart) {
        entry->extension[0] = '\0'; // that of the directory which no name stands for
        if (!put_file_name(entry, name)) return VZO_E_INVALID_NAME;
    }
    entry->obj_type = vzo_unclassified;
    store_name(dir->host, entry->host);
    store_name(dir->device, entry->device);
    const std::string path = dir->path + std::string(halves_of(entry->path).directory);
    return put_directory(entry, path) ? VZO_E_NO_ERROR : VZO_E_INVALID_NAME;
}

bool is_plain_name(std::string_view name) {
    return std::ranges::all_of(name, [](char ch) {
        const int letter = lowercase(ch);
        return (letter >= 'a' && letter <= 'z') || (ch >= '0' && ch <= '9') || ch == '-' || ch == '.' || ch == '_';
    });
}

} // namespace

int vzo_read_dir(KovFile *dir, KovFile *entry) {
    vzo_trace("vzo_read_dir: Copying an entry to an output KovFile.\n");
    if (!is_directory(dir) || !kov_file_is_valid(entry)) return VZO_E_NOT_VALID;
    if (!dir->is_open) return VZO_E_INACTIVE;
    const char *name = os_readdir(dir);
    return name ? make_entry(dir, name, is_plain_name(name), entry) : VZO_E_QUIT;
}

namespace {

// What the grammar of names would take for a host, a variable, a directory or a version.
constexpr char notation_characters[] = "$:;[]\\|";

// Object files have short names in lower case, so a pattern for them can't mean any other name.
bool may_be_object(std::string_view name) {
    return name.size() < 40 && std::ranges::none_of(name, [](char ch) { return ch >= 'A' && ch <= 'Z'; });
}

std::string in_capitals(std::string text) {
    kov_cnvrt_to_upper(text.c_str(), text.data());
    return text;
}

bool fits_a_pattern(std::string_view name, std::string_view file, const vzo_scan_filter &filter) {
    const std::string text = in_capitals(std::string(file));
    for (int k = 0; k < filter.count; k++) {
        if (filter.object_patterns && filter.object_patterns[k] && !may_be_object(name)) continue;
        if (kov_glob_match_ascii(in_capitals(filter.patterns[k]).c_str(), text.c_str(), 0)) return true;
    }
    return filter.count == 0;
}

bool takes_file(std::string_view name, const vzo_scan_filter &filter) {
    const auto [file, version] = split_version(name);
    if (!fits_a_pattern(name, file, filter)) return false;
    return filter.version_rule == vzo_highest_version || filter.version_rule == vzo_every_version ||
           (filter.version_rule == vzo_own_version && version == filter.version);
}

bool takes(const KovFile &entry, std::string_view name, int flags, const vzo_scan_filter *filter) {
    if (entry.obj_type == vzo_directory) return flags & vzo_scan_directories;
    return (flags & vzo_scan_files) && (!filter || takes_file(name, *filter));
}

struct scanned_entry {
    std::string text; // name and extension
    KovFile *record;
};

bool comes_before(const scanned_entry &a, const scanned_entry &b) {
    const auto order = [](const scanned_entry &entry) {
        return std::tuple(entry.record->obj_type == vzo_directory, std::string_view(entry.text), entry.record->version);
    };
    return order(a) < order(b);
}

std::vector<scanned_entry> scan(const KovFile *dir, const directory_names &names, int flags,
                                const vzo_scan_filter *filter, int pool) {
    const bool is_highest_wanted = filter && filter->version_rule == vzo_highest_version;
    std::unordered_map<std::string, KovFile *> files;
    std::vector<scanned_entry> found;
    for (const std::string_view name : names.all()) {
        KovFile entry;
        const bool is_taken_apart = name.find_first_of(notation_characters) == name.npos;
        if (make_entry(dir, name, is_taken_apart, &entry) || vzo_to_standard_form(&entry)) continue;
        if (!takes(entry, name, flags, filter)) continue;

        // One record stands for all versions of a file when only the highest is wanted.
        char text[vzo_name_room];
        vzo_get_file_name(&entry, vzo_unversioned_parts, text);
        const bool is_merged = is_highest_wanted && entry.obj_type != vzo_directory;
        if (KovFile *file = is_merged ? files[text] : nullptr) {
            file->version = std::max(file->version, entry.version);
            continue;
        }
        KovFile *record = getmem_pool<KovFile>(pool);
        *record = entry;
        if (is_merged) files[text] = record;
        found.push_back({text, record});
    }
    return found;
}

void print(const std::vector<KovFile *> &records) {
    kov_printf("\nA list of %d entries from vzo_scandir():\n", static_cast<int>(records.size()));
    kov_printf("----------------------------------------\n");
    for (const KovFile *record : records)
        dump_kov_file(record, vzo_get_cur_dir());
}

} // namespace

int vzo_scandir(const KovFile *dir, int flags, const vzo_scan_filter *filter, int *count, KovFile ***records) {
    if (!count || !records) return VZO_E_INVALID_INPUT;
    std::shared_ptr<const directory_names> names;
    if (!is_directory(dir) || read_directory_of(dir, directory_trust::as_set, &names) != 0) return VZO_E_CANT_OPEN;

    const KovFile directory = *dir; // which may be one of the records that go now
    static const int pool = create_mem_pool("vzo_scandir", sizeof(KovFile));
    static std::vector<KovFile *> list;
    free_pool_contents(pool);
    list.clear();
    std::vector<scanned_entry> found = scan(&directory, *names, flags, filter, pool);
    if (flags & vzo_scan_sorted) std::ranges::sort(found, comes_before);
    for (const scanned_entry &entry : found)
        list.push_back(entry.record);
    if (flags & vzo_scan_print) print(list);
    *count = static_cast<int>(list.size());
    *records = list.data();
    return VZO_E_NO_ERROR;
}
