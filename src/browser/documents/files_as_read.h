// Files and directories as they were when they were read, to see later whether they have been made anew. What has
// vanished, or is empty as long as it is being written, has not: there is nothing else to read.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

class files_as_read {
public:
    void add(const std::string &path); // before it is read, so that what is written meanwhile counts as a change
    bool have_changed() const;

private:
    // A file that is installed keeps the time at which it was written, so an older time is a change, too. That of its
    // arrival would change with the owner, the rights and each backup that links to it.
    struct file_state {
        std::int64_t written = 0, size = 0; // in nanoseconds, and in bytes

        bool operator==(const file_state &) const = default;
    };
    struct file {
        std::string path;
        file_state state;
    };
    static file_state state_of(const std::string &path);

    std::vector<file> files;
};
