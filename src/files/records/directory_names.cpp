#include "files/records/directory_names.h"

#include "base/narrow_strings.h"
#include "files/directory_entries.h"
#include "files/records/name_parser.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <functional>
#include <numeric>

constexpr std::size_t longest_listed_name = 40;

std::shared_ptr<const directory_names> directory_names::read(const char *path) {
    DIR *directory = opendir(path);
    if (!directory) return nullptr;
    const auto listing = std::make_shared<directory_names>();
    std::string &text = listing->text;
    const bool is_whole = each_directory_entry(directory, [&text](std::string_view name) {
        if (name.size() <= longest_listed_name) text.append(name) += '\0';
    });
    closedir(directory);
    for (std::size_t start = 0; start < text.size(); start += listing->names.back().size() + 1)
        listing->names.emplace_back(&text[start]);
    return is_whole ? listing : nullptr;
}

split_name split_version(std::string_view name) {
    const std::size_t dot = name.rfind('.');
    if (dot == name.npos || !is_vers_string(&name[dot + 1])) return {name, 0};
    return {name.substr(0, dot), std::atoi(&name[dot + 1])};
}

constexpr std::uint32_t first_hash = 2166136261u;

static std::uint32_t hash_on(std::uint32_t hash, std::string_view text) {
    for (const char ch : text)
        hash = (hash ^ static_cast<unsigned char>(uppercase(ch))) * 16777619u;
    return hash;
}

std::vector<directory_names::versioned_name> directory_names::find_versioned_names() const {
    std::vector<versioned_name> found;
    found.reserve(2 * names.size());
    for (int place = 0; const std::string_view name : names) {
        const auto [file, version] = split_version(name);
        const std::uint32_t hash = hash_on(first_hash, file);
        const auto add = [&](std::uint32_t hash, int version, std::size_t length) {
            found.push_back({hash, static_cast<std::int16_t>(version), static_cast<std::uint16_t>(length), place});
        };
        add(hash, version, file.size());
        if (file.size() < name.size()) add(hash_on(hash, name.substr(file.size())), 0, name.size());
        place++;
    }
    return found;
}

// Sorts by buckets, which takes a third of the time of comparing.
void directory_names::make_index() const {
    const std::vector<versioned_name> entries = find_versioned_names();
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

std::span<const directory_names::versioned_name> directory_names::candidates(std::string_view file) const {
    if (buckets.empty()) make_index();
    const std::size_t bucket = bucket_of(hash_on(first_hash, file));
    return std::span(index).subspan(buckets[bucket], buckets[bucket + 1] - buckets[bucket]);
}

bool directory_names::belongs_to(const versioned_name &entry, std::string_view file, bool regard_case) const {
    if (entry.length != file.size()) return false;
    const char *name = names[entry.place].data();
    return regard_case ? file.compare(0, entry.length, name, entry.length) == 0
                       : upper_strncmp(name, file.data(), entry.length) == 0;
}

std::optional<int> directory_names::highest_version(std::string_view file, bool regard_case) const {
    for (const versioned_name &entry : candidates(file))
        if (belongs_to(entry, file, regard_case)) return entry.version;
    return std::nullopt;
}

std::vector<int> directory_names::versions(std::string_view file, bool regard_case) const {
    std::vector<versioned_name> found;
    std::ranges::copy_if(candidates(file), std::back_inserter(found),
                         [&](const versioned_name &entry) { return belongs_to(entry, file, regard_case); });
    std::ranges::sort(found, {}, &versioned_name::place);
    std::vector<int> versions(found.size());
    std::ranges::transform(found, versions.begin(), &versioned_name::version);
    return versions;
}
