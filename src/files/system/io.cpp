/*
 * Wraps the system calls for reading and writing so that callers see whole transfers or a failure.
 * The loops for reading and writing carry the rest: copying alternates between them, and reading a
 * file goes through the opening that admits only regular files. Where clean-up follows a failed
 * call, errno is saved first and put back.
 */
#include "files/system/io.h"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

bool descriptor::close() {
    // fd is given up before the call, so a second close, or the destructor after an explicit one,
    // finds -1 and returns false without touching a number that may be in use again.
    return fd >= 0 && ::close(std::exchange(fd, -1)) == 0;
}

ssize_t read_some(int fd, void *buffer, std::size_t size) {
    ssize_t count;
    do
        count = read(fd, buffer, size);
    while (count < 0 && errno == EINTR);
    return count;
}

ssize_t read_all(int fd, void *buffer, std::size_t size) {
    std::size_t done = 0;
    while (done < size) {
        const ssize_t count = read_some(fd, static_cast<char *>(buffer) + done, size - done);
        // What was read before the error stays in buffer, but its length is not reported.
        if (count < 0) return -1;
        if (count == 0) break;
        done += static_cast<std::size_t>(count);
    }
    return static_cast<ssize_t>(done);
}

bool write_all(int fd, const void *data, std::size_t size) {
    std::size_t done = 0;
    while (done < size) {
        const ssize_t count = write(fd, static_cast<const char *>(data) + done, size - done);
        // A pipe may take 4 of 10 bytes; the next round then offers the other 6 from data + 4.
        if (count >= 0)
            done += static_cast<std::size_t>(count);
        else if (errno != EINTR)
            return false;
    }
    return true;
}

bool write_to_partner(int fd, const void *data, std::size_t size) {
    sigset_t broken_pipe, usual_mask, pending;
    sigemptyset(&broken_pipe);
    sigaddset(&broken_pipe, SIGPIPE);
    sigprocmask(SIG_BLOCK, &broken_pipe, &usual_mask);
    // A SIGPIPE that was blocked and waiting before this call is someone else's and must not be
    // taken below.
    const bool was_pending =
        sigismember(&usual_mask, SIGPIPE) == 1 && sigpending(&pending) == 0 && sigismember(&pending, SIGPIPE) == 1;

    const bool has_written = write_all(fd, data, size);
    const int error = errno;
    const timespec at_once = {};
    // Takes the signal that our own write raised. This has to come before the old mask returns, or
    // the signal would be delivered then.
    if (!has_written && error == EPIPE && !was_pending) sigtimedwait(&broken_pipe, nullptr, &at_once);
    sigprocmask(SIG_SETMASK, &usual_mask, nullptr);
    errno = error;
    return has_written;
}

bool copy_rest(int from, int to) {
    std::vector<char> block(64 * 1024);
    ssize_t count;
    while ((count = read_all(from, block.data(), block.size())) > 0)
        if (!write_all(to, block.data(), count)) return false;
    return count == 0;
}

int open_regular(const char *path) {
    // O_NONBLOCK keeps the opening of a pipe without a writer from waiting. The type is then
    // checked on the descriptor, so the path can't change in between.
    const int fd = open(path, O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    struct stat status;
    if (fd < 0 || (fstat(fd, &status) == 0 && S_ISREG(status.st_mode))) return fd;
    close(fd);
    errno = EINVAL;
    return -1;
}

bool is_regular(const char *path) {
    struct stat status;
    return stat(path, &status) == 0 && S_ISREG(status.st_mode);
}

bool may_be_own_text(const char *path) {
    struct stat status;
    return stat(path, &status) == 0 && S_ISREG(status.st_mode) && status.st_size <= largest_own_text;
}

bool read_whole_file(const char *path, std::string &contents) {
    constexpr off_t largest = 1 << 30;
    contents.clear();
    const int fd = open_regular(path);
    if (fd < 0) return false;
    struct stat status = {};
    fstat(fd, &status);
    if (status.st_size > largest) {
        close(fd);
        errno = EFBIG;
        return false;
    }
    contents.resize(static_cast<std::size_t>(status.st_size));
    const ssize_t count = read_all(fd, contents.data(), contents.size());
    const int error = errno;
    // A file that shrank after fstat gives fewer bytes than its size promised, so the text is cut
    // to what came.
    contents.resize(count < 0 ? 0 : static_cast<std::size_t>(count));
    close(fd);
    errno = error;
    return count >= 0;
}
