#include "files/vzo/directory_cache.h"

#include "files/vzo/directory_listing.h"
#include "files/vzo/path_arithmetic.h"
#include "files/vzo/path_form.h"

#include <algorithm>
#include <ctime>
#include <map>
#include <sys/stat.h>
#include <utility>

namespace {

constexpr std::size_t most_directories = 128;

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

// Two changes within one tick of the file system's clock leave the same time behind. So names that were read less than
// a tick after a change may lack the next one, and nothing would ever show it.
bool is_older_than_a_tick(const directory_state &state) {
    const std::int64_t last = std::max(state.modified, state.changed);
    const bool has_whole_seconds = last % 1'000'000'000 == 0;
    timespec now;
    clock_gettime(CLOCK_REALTIME, &now);
    return nanoseconds(now) - last > (has_whole_seconds ? 2'000'000'000 : 20'000'000);
}

struct kept_directory {
    std::optional<directory_state> state; // none when the names may be incomplete
    std::uint64_t last_use;
    std::shared_ptr<const directory_names> names;
};

std::map<std::string, kept_directory, std::less<>> vzo_dir_cache;
std::uint64_t uses;
int is_trusted;

bool is_unchanged(const char *path, const kept_directory &kept) {
    return kept.state && kept.state == state_of(path);
}

void make_room() {
    if (vzo_dir_cache.size() < most_directories) return;
    vzo_dir_cache.erase(
        std::ranges::min_element(vzo_dir_cache, {}, [](const auto &entry) { return entry.second.last_use; }));
}

std::shared_ptr<const directory_names> names_in(const std::string &path, directory_trust trust) {
    if (const auto entry = vzo_dir_cache.find(path); entry != vzo_dir_cache.end()) {
        kept_directory &kept = entry->second;
        if ((is_trusted && trust == directory_trust::as_set) || is_unchanged(path.c_str(), kept)) {
            kept.last_use = ++uses;
            return kept.names;
        }
        vzo_dir_cache.erase(entry);
    }
    // What changes while the names are read has a later time than this state, and is noticed at the next look.
    std::optional<directory_state> state = state_of(path.c_str());
    const bool is_in_doubt = state && !is_older_than_a_tick(*state);
    auto names = directory_names::read(path.c_str());
    if (!names || !state) return names;
    if (is_in_doubt) state.reset();
    make_room();
    vzo_dir_cache[path] = {state, ++uses, names};
    return names;
}

// For the operating system and without a '/' at its end. Empty when there is no such name: no directory of this system
// lies on a device.
std::string directory_of(const KovFile *rec) {
    const KovFile *start = is_absolute(rec->path) ? nullptr : vzo_get_cur_dir();
    if (rec->device[0]) return "";
    std::string path = start ? os_directory(start->path) : "";
    path += os_directory(halves_of(rec->path).directory);
    while (path.size() > 1 && path.ends_with('/'))
        path.pop_back();
    return path;
}

} // namespace

int read_directory_of(const KovFile *rec, directory_trust trust, std::shared_ptr<const directory_names> *names) {
    if (vzo_is_local(rec) != 1) return VZO_E_CANT_OPEN;
    const std::string path = directory_of(rec);
    if (path.empty()) return VZO_E_INVALID_NAME;
    *names = names_in(path, trust);
    return *names ? VZO_E_NO_ERROR : VZO_E_ERROR;
}

int vzo_set_dir_cache(int on) {
    return std::exchange(is_trusted, on);
}
