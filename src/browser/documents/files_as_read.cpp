#include "browser/documents/files_as_read.h"

#include <algorithm>
#include <sys/stat.h>

files_as_read::file_state files_as_read::state_of(const std::string &path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0 || (S_ISREG(status.st_mode) && status.st_size == 0)) return {};
    return {status.st_mtim.tv_sec * std::int64_t{1'000'000'000} + status.st_mtim.tv_nsec, status.st_size};
}

void files_as_read::add(const std::string &path) {
    files.push_back({path, state_of(path)});
}

bool files_as_read::have_changed() const {
    return std::ranges::any_of(files, [](const file &file) {
        const file_state now = state_of(file.path);
        return now != file_state{} && now != file.state;
    });
}
