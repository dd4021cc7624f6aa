#include "files/vzo/directory_names.h"

#include "base/narrow_strings.h"
#include "files/system/directory_entries.h"
#include "files/vzo/kov_file_fields.h"

#include <algorithm>
#include <bit>
#include <functional>
#include <numeric>
#include <ranges>
#include <sys/stat.h>

std::shared_ptr<const directory_names> directory_names::read(const char *path) {
    DIR *directory = opendir(path);
    if (!directory) return nullptr;
    const auto listing = std::make_shared<directory_names>();
    std::string &text = listing->text;
    // Disks keep some more than the names in a directory. Growing step by step would take as long as reading it.
    struct stat status;
    if (fstat(dirfd(directory), &status) == 0) text.reserve(static_cast<std::size_t>(status.st_size));
    const bool is_whole = each_directory_entry(directory, [&text](std::string_view name) {
        text.append(name.data(), name.size() + 1); // with its terminator
    });
    closedir(directory);
    if (text.capacity() > 2 * text.size()) text.shrink_to_fit(); // the listing may be kept for long
    listing->names.reserve(std::ranges::count(text, '\0'));
    for (std::size_t start = 0; start < text.size(); start += listing->names.back().size() + 1)
        listing->names.emplace_back(&text[start]);
    return is_whole ? listing : nullptr;
}

split_name split_version(std::string_view name) {
    const std::size_t dot = name.rfind('.');
    const std::optional<int> version = dot == name.npos ? std::nullopt : read_version(name.substr(dot + 1));
    return version ? split_name{name.substr(0, dot), *version} : split_name{name, 0};
}

static std::uint32_t folded_hash(std::string_view text) {
    std::uint32_t hash = 2166136261u;
    for (const char ch : text)
        hash = (hash ^ static_cast<unsigned char>(uppercase(ch))) * 16777619u;
    return hash;
}

static bool is_same(std::string_view a, std::string_view b, bool regard_case) {
    if (regard_case || a.size() != b.size()) return a == b;
    return upper_strncmp(a.data(), b.data(), static_cast<int>(a.size())) == 0;
}

directory_names::versioned_name directory_names::take_apart(int place) const {
    const auto [file, version] = split_version(names[place]);
    return {folded_hash(file), static_cast<std::int16_t>(version), static_cast<std::uint16_t>(file.size()), place};
}

// Sorts by buckets, which takes a third of the time of comparing.
void directory_names::make_index() const {
    std::vector<versioned_name> entries(names.size());
    for (int place = 0; versioned_name & entry : entries)
        entry = take_apart(place++);
    buckets.resize(std::bit_ceil(entries.size() / 4 + 1) + 1);
    for (const versioned_name &entry : entries)
        buckets[bucket_of(entry.hash) + 1]++;
    std::partial_sum(buckets.begin(), buckets.end(), buckets.begin());

    index.resize(entries.size());
    std::vector<int> ends = buckets;
    for (const versioned_name &entry : entries)
        index[ends[bucket_of(entry.hash)]++] = entry;
    for (std::size_t k = 0; k + 1 < buckets.size(); k++)
        std::ranges::sort(index.begin() + buckets[k], index.begin() + buckets[k + 1], std::greater(),
                          &versioned_name::version);
}

// Most directories are read for one file only, as whoever saves changes them.
void directory_names::index_only(std::string_view file) const {
    only_file = file;
    for (int place = 0; const std::string_view name : names) {
        if (name.size() >= file.size() && is_same(name.substr(0, file.size()), file, false)) {
            const versioned_name entry = take_apart(place);
            if (entry.length == file.size()) index.push_back(entry);
        }
        place++;
    }
    std::ranges::sort(index, std::greater(), &versioned_name::version);
}

std::span<const directory_names::versioned_name> directory_names::candidates(std::string_view file) const {
    if (buckets.empty() && !only_file) index_only(file);
    if (buckets.empty() && is_same(file, *only_file, false)) return index;
    if (buckets.empty()) make_index();
    const std::size_t bucket = bucket_of(folded_hash(file));
    return std::span(index).subspan(buckets[bucket], buckets[bucket + 1] - buckets[bucket]);
}

// A name such as "a.3" stands in the index as a version of "a", but may be that of a file as well.
std::optional<int> directory_names::find_whole(std::string_view file, bool regard_case) const {
    const std::string_view shorter = split_version(file).file;
    if (shorter.size() == file.size()) return std::nullopt;
    for (const versioned_name &entry : candidates(shorter))
        if (is_same(names[entry.place], file, regard_case)) return entry.place;
    return std::nullopt;
}

std::optional<split_name> directory_names::highest_version(std::string_view file, bool regard_case) const {
    const std::optional<int> whole = find_whole(file, regard_case);
    for (const versioned_name &entry : candidates(file)) {
        if (!is_same(file_of(entry), file, regard_case)) continue;
        if (whole && entry.version < 0) break;
        return split_name{file_of(entry), entry.version};
    }
    return whole ? std::optional(split_name{names[*whole], 0}) : std::nullopt;
}

std::vector<split_name> directory_names::versions(std::string_view file, bool regard_case) const {
    std::vector<std::pair<int, split_name>> found; // with their places
    if (const std::optional<int> whole = find_whole(file, regard_case)) found.push_back({*whole, {names[*whole], 0}});
    for (const versioned_name &entry : candidates(file))
        if (is_same(file_of(entry), file, regard_case)) found.push_back({entry.place, {file_of(entry), entry.version}});
    std::ranges::sort(found, {}, &std::pair<int, split_name>::first);
    const auto versions = std::views::values(found);
    return {versions.begin(), versions.end()};
}

std::string_view directory_names::find_in_any_case(std::string_view name) const {
    std::string_view found;
    for (const versioned_name &entry : candidates(split_version(name).file)) {
        const std::string_view other = names[entry.place];
        if (is_same(other, name, false) && (found.empty() || other < found)) found = other;
    }
    return found;
}
