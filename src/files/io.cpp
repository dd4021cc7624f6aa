/*
 * Transfers whole buffers through file descriptors, going on after short transfers and after calls
 * that a signal interrupted.
 */
#include "files/io.h"

#include <cerrno>
#include <unistd.h>

ssize_t read_all(int fd, void *buffer, std::size_t size) {
    std::size_t done = 0;
    while (done < size) {
        const ssize_t count = read(fd, static_cast<char *>(buffer) + done, size - done);
        // The end of the input is no error: when 10 bytes are wanted and 4 come, the result is 4.
        if (count == 0) break;
        if (count > 0)
            done += static_cast<std::size_t>(count);
        else if (errno != EINTR)
            return -1;
    }
    return static_cast<ssize_t>(done);
}

bool write_all(int fd, const void *data, std::size_t size) {
    std::size_t done = 0;
    while (done < size) {
        const ssize_t count = write(fd, static_cast<const char *>(data) + done, size - done);
        if (count >= 0)
            done += static_cast<std::size_t>(count);
        else if (errno != EINTR)
            return false;
    }
    return true;
}
