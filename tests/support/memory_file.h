// A file that is only in memory, for tests that write thousands: on a disk that would take most of their time.
#pragma once
#include <gtest/gtest.h>

#include <string>
#include <sys/mman.h>
#include <unistd.h>

class memory_file {
public:
    ~memory_file() { close(fd); }
    memory_file() = default;
    memory_file(const memory_file &) = delete;
    memory_file &operator=(const memory_file &) = delete;

    void write(const std::string &contents) const { // in place of the old ones
        ASSERT_EQ(ftruncate(fd, 0), 0);
        ASSERT_EQ(pwrite(fd, contents.data(), contents.size(), 0), std::ssize(contents));
    }

private:
    const int fd = memfd_create("file of a test", MFD_CLOEXEC);

public:
    const std::string path = "/proc/self/fd/" + std::to_string(fd);
};
