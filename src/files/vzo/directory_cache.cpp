#include "files/vzo/directory_cache.h"

#include "files/system/system_info.h"
#include "files/vzo/directory_listing.h"
#include "files/vzo/path_arithmetic.h"
#include "files/vzo/path_form.h"

#include <algorithm>
#include <cstring>
#include <ctime>
#include <sys/stat.h>
#include <unordered_map>
#include <utility>
#include <vector>

namespace {

// Tells one state of a directory from the next. The time of the last change is part of it besides that of the last
// modification, because programs can put the latter back.
struct directory_state {
    dev_t device;
    ino_t node;
    std::int64_t modified, changed; // in nanoseconds

    bool operator==(const directory_state &) const = default;
};

std::int64_t nanoseconds(const timespec &time) {
    return time.tv_sec * 1'000'000'000ll + time.tv_nsec;
}

std::optional<directory_state> state_of(const char *path) {
    struct stat status;
    if (stat(path, &status) != 0) return std::nullopt;
    return directory_state{status.st_dev, status.st_ino, nanoseconds(status.st_mtim), nanoseconds(status.st_ctim)};
}

std::int64_t read_clock(clockid_t clock) {
    timespec now;
    clock_gettime(clock, &now);
    return nanoseconds(now);
}

// Two changes within one tick of the file system's clock leave the same time behind. So names that were read within a
// tick of a change may lack the next one, and nothing would ever show it. Disks of this machine take their time from
// its coarse clock; of others only little is known.
bool is_older_than_a_tick(const char *path, const directory_state &state) {
    const std::int64_t last = std::max(state.modified, state.changed);
    const bool has_whole_seconds = last % 1'000'000'000 == 0;
    if (!has_whole_seconds && std::strcmp(file_system_type(path), "ufs") == 0)
        return read_clock(CLOCK_REALTIME_COARSE) > last;
    return read_clock(CLOCK_REALTIME) - last > (has_whole_seconds ? 2'000'000'000 : 20'000'000);
}

struct kept_directory {
    std::optional<directory_state> state; // none when the names may be incomplete
    std::uint64_t last_use;
    std::shared_ptr<const directory_names> names;
};

using directory_map = std::unordered_map<std::string, kept_directory>;

directory_map vzo_dir_cache;
std::size_t kept_names; // in all of its directories
std::uint64_t uses;
int is_trusted;

// A directory without files takes memory, too, as much as ten names.
std::size_t weight_of(const directory_names &names) {
    return names.all().size() + 10;
}

void forget(directory_map::iterator entry) {
    kept_names -= weight_of(*entry->second.names);
    vzo_dir_cache.erase(entry);
}

// Forgets every second directory at once, those that were not used for longest: one after the other would mean to look
// at all of them for each new one.
void make_room(std::size_t added_names) {
    constexpr std::size_t most_names = 500'000; // some 30 MB
    if (vzo_dir_cache.empty() || kept_names + added_names <= most_names) return;
    std::vector<std::uint64_t> last_uses;
    for (const auto &[path, kept] : vzo_dir_cache)
        last_uses.push_back(kept.last_use);
    const auto middle = last_uses.begin() + static_cast<std::ptrdiff_t>(last_uses.size() / 2);
    std::ranges::nth_element(last_uses, middle);
    for (auto entry = vzo_dir_cache.begin(); entry != vzo_dir_cache.end();)
        if (const auto checked = entry++; checked->second.last_use <= *middle) forget(checked);
}

// Absolute and without a '/' at its end.
std::string full_path(std::string path) {
    const KovFile *start = path.starts_with('/') ? nullptr : vzo_get_cur_dir();
    if (start) path.insert(0, os_directory(start->path));
    while (path.size() > 1 && path.ends_with('/'))
        path.pop_back();
    return path.empty() ? "." : path; // the current directory may have lost its name
}

// Null when the directory has to be read.
std::shared_ptr<const directory_names> find_kept(const std::string &path, directory_trust trust) {
    const auto entry = vzo_dir_cache.find(path);
    if (entry == vzo_dir_cache.end()) return nullptr;
    kept_directory &kept = entry->second;
    const bool is_current =
        (is_trusted && trust == directory_trust::as_set) || (kept.state && kept.state == state_of(path.c_str()));
    if (!is_current) {
        forget(entry);
        return nullptr;
    }
    kept.last_use = ++uses;
    return kept.names;
}

} // namespace

std::shared_ptr<const directory_names> read_names_in(const std::string &directory, directory_trust trust) {
    const std::string path = full_path(directory);
    if (auto kept = find_kept(path, trust)) return kept;
    // What changes while the names are read has a later time than this state, and is noticed at the next look.
    std::optional<directory_state> state = state_of(path.c_str());
    const bool is_in_doubt = state && !is_older_than_a_tick(path.c_str(), *state);
    auto names = directory_names::read(path.c_str());
    if (!names || !state) return names;
    if (is_in_doubt) state.reset();
    make_room(weight_of(*names));
    vzo_dir_cache[path] = {state, ++uses, names};
    kept_names += weight_of(*names);
    return names;
}

int read_directory_of(const KovFile *rec, directory_trust trust, std::shared_ptr<const directory_names> *names) {
    if (vzo_is_local(rec) != 1) return VZO_E_CANT_OPEN;
    if (rec->device[0]) return VZO_E_INVALID_NAME; // no directory of this system lies on a device
    *names = read_names_in(os_directory(halves_of(rec->path).directory), trust);
    return *names ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

int vzo_set_dir_cache(int on) {
    return std::exchange(is_trusted, on);
}
