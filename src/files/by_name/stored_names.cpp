#include "files/by_name/stored_names.h"

#include "base/narrow_strings.h"
#include "files/system/system_info.h"
#include "files/vzo/directory_cache.h"

#include <algorithm>
#include <unistd.h>
#include <utility>

static bool exists(const std::string &name) {
    return access(name.c_str(), F_OK) == 0;
}

static std::string lower_case(std::string text) {
    convert_to_lower(text.c_str(), text.data());
    return text;
}

static std::size_t directory_length(const std::string &name) {
    return name.rfind('/') + 1;
}

// A directory that is not there may be in lower case, too.
static std::string in_stored_directory(const std::string &name) {
    const std::string directory = name.substr(0, directory_length(name)), lower = lower_case(directory);
    const bool is_lower = lower != directory && !kov_is_directory(directory.c_str()) && kov_is_directory(lower.c_str());
    return is_lower ? lower + name.substr(directory.size()) : name;
}

static std::string in_lower_case(const std::string &name) {
    const std::size_t length = directory_length(name);
    return name.substr(0, length) + lower_case(name.substr(length));
}

static std::string in_any_case(const std::string &name) {
    const std::size_t length = directory_length(name);
    const auto names = read_names_in(name.substr(0, length), directory_trust::none);
    const std::string_view found = names ? names->find_in_any_case(std::string_view(name).substr(length)) : "";
    return found.empty() ? "" : name.substr(0, length).append(found);
}

std::string stored_name(const std::string &name) {
    if (exists(name)) return name;
    const std::string path = in_stored_directory(name);
    const std::string unnumbered = path.ends_with(".1") ? path.substr(0, path.size() - 2) : path;
    std::string last = name; // most spellings are the same, and the disk is asked for each only once
    for (const std::string &spelling : {path, in_lower_case(path), unnumbered, in_lower_case(unnumbered)})
        if (std::exchange(last, spelling) != spelling && exists(spelling)) return spelling;
    const std::string found = in_any_case(path);
    return found.empty() && unnumbered != path ? in_any_case(unnumbered) : found;
}

std::optional<std::vector<int>> stored_versions(const std::string &name) {
    const std::string path = in_stored_directory(name);
    const std::size_t length = directory_length(path);
    const auto names = read_names_in(path.substr(0, length), directory_trust::none);
    if (!names) return std::nullopt;
    std::vector<int> versions;
    for (const split_name &found : names->versions(std::string_view(path).substr(length), false))
        if (found.version >= 0) versions.push_back(std::max(found.version, 1));
    std::ranges::sort(versions);
    versions.erase(std::unique(versions.begin(), versions.end()), versions.end());
    return versions;
}

std::string name_to_write(const std::string &name) {
    const std::string path = in_stored_directory(name);
    return exists(path) ? path : in_lower_case(path);
}
