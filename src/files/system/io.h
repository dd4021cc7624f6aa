// Whole reads and writes on descriptors: signals interrupt them and pipes split them, and neither must show.
#pragma once
#include <cstddef>
#include <string>
#include <sys/types.h>
#include <utility>

// Closes itself. Below 0 it is none.
class descriptor {
public:
    explicit descriptor(int number) : fd(number) {}
    descriptor(descriptor &&other) noexcept : fd(std::exchange(other.fd, -1)) {}
    ~descriptor() { close(); }
    operator int() const { return fd; }
    bool close(); // false when something written may not have arrived

private:
    int fd;
};

// Reads until size bytes are there or the input ends. Returns the number of bytes, or -1 after an error. The second
// returns what there is, and waits only for the first byte.
ssize_t read_all(int fd, void *buffer, std::size_t size);
ssize_t read_some(int fd, void *buffer, std::size_t size);

// False when not everything could be written; errno then says why. A partner that has gone raises SIGPIPE first.
bool write_all(int fd, const void *data, std::size_t size);

// The same for a pipe whose reader may have gone: that is only an error, EPIPE, and no signal is raised. What the
// process does with SIGPIPE otherwise stays as it is.
bool write_to_partner(int fd, const void *data, std::size_t size);

// Copies what is left to read. False when not all of it could be read or written.
bool copy_rest(int from, int to);

// Opens a file for reading, but no pipe and no device: they could keep the program waiting for ever. -1 when there is
// none; errno then says why.
int open_regular(const char *path);
bool is_regular(const char *path);

// Settings and messages are never larger than this. Under their names others may have left anything.
constexpr off_t largest_own_text = 16 << 20;
bool may_be_own_text(const char *path);

// False when there is no such file, it could not be read to its end, or it is too large for any that is read like this,
// which is a gigabyte; errno then says why.
bool read_whole_file(const char *path, std::string &contents);
