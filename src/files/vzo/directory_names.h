// What a directory held when it was read. It never changes, so that any number of listings and look-ups can share it
// while the directory itself moves on.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// "a.txt.3" is version 3 of "a.txt". A name without a version counts as version 0.
struct split_name {
    std::string_view file;
    int version;
};
split_name split_version(std::string_view name);

class directory_names {
public:
    // Null when the directory can't be read.
    static std::shared_ptr<const directory_names> read(const char *path);

    const std::vector<std::string_view> &all() const { return names; }

    // The versions of a file, which is given by its name without one. The name itself counts as version 0. What they
    // return is spelled as in the directory, and valid as long as this object.
    std::optional<split_name> highest_version(std::string_view file, bool regard_case) const;
    std::vector<split_name> versions(std::string_view file, bool regard_case) const; // in the order of the directory

    // The name that differs from this one only in case: the one with the first capitals when there are several, empty
    // when there is none.
    std::string_view find_in_any_case(std::string_view name) const;

private:
    struct versioned_name {
        std::uint32_t hash; // of the file, whatever its case
        std::int16_t version;
        std::uint16_t length; // of the file in the name
        int place;
    };
    std::string_view file_of(const versioned_name &entry) const { return names[entry.place].substr(0, entry.length); }

    versioned_name take_apart(int place) const;
    void make_index() const;
    void index_only(std::string_view file) const;
    std::size_t bucket_of(std::uint32_t hash) const { return hash & (buckets.size() - 2); }

    // Those that may belong to the file, highest version first.
    std::span<const versioned_name> candidates(std::string_view file) const;
    std::optional<int> find_whole(std::string_view file, bool regard_case) const; // its place

    std::string text;
    std::vector<std::string_view> names; // in text, where a terminator follows each of them

    // Of the only file that has been asked for, or from the second one on of all files.
    mutable std::vector<versioned_name> index;
    mutable std::optional<std::string> only_file;
    mutable std::vector<int> buckets;
};
