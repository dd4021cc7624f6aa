#include "files/by_name/dirent_store.h"

#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/sorting.h"
#include "base/text_conversions.h"
#include "files/vzo/directory_listing.h"
#include "files/vzo/file_io.h"
#include "files/vzo/name_parser.h"

#include <cstddef>
#include <memory>
#include <vector>

int rule_for_allocate(int page) {
    return page == 1 ? 10001 : 5000 * (page + 1);
}

namespace {

constexpr std::size_t longest_name = sizeof(kov_dirent::name) - 1;

// Entries lie one behind the other in pages, each with no more room than its name takes.
class entry_store {
public:
    kov_dirent *add(std::string_view name) {
        if (pages.empty() || end_of_page() - next < sizeof(kov_dirent))
            if (!take_page()) return nullptr;
        auto *entry = reinterpret_cast<kov_dirent *>(&pages.back()[next]);
        entry->length = static_cast<std::uint16_t>(name.size());
        entry->name[name.copy(entry->name, longest_name)] = '\0';
        next += (offsetof(kov_dirent, name) + name.size() + 1 + alignof(kov_dirent) - 1) & -alignof(kov_dirent);
        return entry;
    }

    // The first page stays for the next listing.
    void clear() {
        if (pages.size() > 1) pages.resize(1);
        next = 0;
    }

private:
    static constexpr std::size_t most_pages = 41;

    std::size_t end_of_page() const { return rule_for_allocate(static_cast<int>(pages.size()) - 1); }

    bool take_page() {
        if (pages.size() == most_pages) return false;
        pages.push_back(std::make_unique<char[]>(rule_for_allocate(static_cast<int>(pages.size()))));
        next = 0;
        return true;
    }

    std::vector<std::unique_ptr<char[]>> pages;
    std::size_t next = 0;
};

entry_store store;
kov_dirent **listing;

void report_full_store() {
    kov_printf("allocate_kov_dirent:Directory too large !\n");
}

// Null when the store is full, and then everything that it held is gone.
kov_dirent *add_or_clear(std::string_view name) {
    if (name.ends_with('/')) name.remove_suffix(1);
    if (name.size() > longest_name) return nullptr;
    kov_dirent *entry = store.add(name);
    if (entry) return entry;
    report_full_store();
    store.clear();
    return nullptr;
}

} // namespace

kov_dirent *allocate_kov_dirent(const kov_dirent *record) {
    return add_or_clear({record->name, strnlen(record->name, longest_name)});
}

kov_dirent *create_kov_dirent(const char *name) {
    return add_or_clear(name);
}

kov_dirent *create_kov_dirent_w(const wchar_t *name) {
    return add_or_clear(to_narrow(name));
}

void reset_dirent_store() {
    store.clear();
}

void kov_dirent_insert(kov_dirent ***entries, int index, kov_dirent *entry) {
    if (!listing) listing = xar_alloc<kov_dirent *>(0, 10);
    xar_insert(&listing, index, 1, &entry);
    *entries = listing;
}

void kov_dirent_append(kov_dirent ***entries, bool at_end, kov_dirent *entry) {
    kov_dirent_insert(entries, at_end ? xar_count_func(&listing) : 0, entry);
}

wchar_t *copy_dirent_name(wide_destination result, const kov_dirent *entry) {
    return strtows(result, entry->name);
}

namespace {

// Stops where the store, or the array, holds no more: a part of the listing is better than none.
void list_names(KovFile *dir, dirent_filter filter, const wchar_t *directory, const wchar_t *masks, int version) {
    int most;
    xar_params(&listing, nullptr, nullptr, nullptr, &most);
    while (const char *name = os_readdir(dir)) {
        if (filter && !filter(directory, to_wide(name).c_str(), masks, version)) continue;
        kov_dirent *entry = xar_count_func(&listing) < most ? store.add(name) : nullptr;
        if (!entry) return report_full_store();
        *xar_extend(&listing, 1) = entry;
    }
}

} // namespace

int kov_scandir(const wchar_t *directory, kov_dirent ***entries, dirent_filter filter, dirent_compare compare,
                const wchar_t *masks, int version) {
    store.clear();
    xar_alloc_or_resize(&listing, 0, 10);
    if (!entries) return -1;
    *entries = listing;

    KovFile dir;
    std::string path = to_narrow(directory);
    if (!path.empty() && !path.ends_with('/')) path += '/';
    if (parse_to_vzo(&dir, path.c_str()) != 0 || vzo_open_dir(&dir) != 0) return -1;
    list_names(&dir, filter, directory, masks, version);
    vzo_close(&dir);

    const int count = xar_count_func(&listing);
    if (compare) sort_pointers(count, compare, listing);
    *entries = listing;
    return count;
}
