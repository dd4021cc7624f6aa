// A file system of its own with room for 40 pages of 4096 bytes, mounted on a directory as long as this object lives.
// Only the superuser can have one.
#pragma once
#include <filesystem>
#include <fstream>
#include <string>
#include <sys/mount.h>

class small_disk {
public:
    explicit small_disk(const char *place) : path(std::filesystem::absolute(place)) {
        is_there = mount("none", path.c_str(), "tmpfs", 0, "size=160k") == 0;
    }
    ~small_disk() {
        if (is_there) umount2(path.c_str(), MNT_DETACH);
    }
    small_disk(const small_disk &) = delete;
    small_disk &operator=(const small_disk &) = delete;

    // A file takes all the room that is left.
    void fill(const char *name) const { std::ofstream(path + "/" + name) << std::string(200 * 1024, 'x'); }

    const std::string path;
    bool is_there;
};
