#include "files/system/spawn.h"

#include "base/trap_stack.h"

#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <unistd.h>

namespace {

constexpr int every_trap_code = ~0;

// Neither a raised code nor an exception may carry the child into the code of the caller, which goes on in the parent.
int run_in_child(int (*work)(void *), void *data) noexcept {
    int status = 1;
    trp_run(every_trap_code, [&] { status = work(data); });
    return status;
}

int copy_above_standard_streams(int fd) {
    return fcntl(fd, F_DUPFD_CLOEXEC, STDERR_FILENO + 1);
}

void close_keeping_errno(int fd) {
    const int error = errno;
    close(fd);
    errno = error;
}

int move_above_standard_streams(int fd) {
    if (fd > STDERR_FILENO) return fd;
    const int copy = copy_above_standard_streams(fd);
    close_keeping_errno(fd);
    return copy;
}

} // namespace

pid_t spawn_(int (*work)(void *), void *data) {
    std::fflush(stdout); // else both processes would write what it holds
    const pid_t child = fork();
    if (child != 0) return child;
    const int status = run_in_child(work, data);
    std::fflush(stdout);
    _exit(status);
}

int exec_program(const program_start &start) {
    const int wanted[] = {start.input, start.output, start.error};
    int copies[3];
    for (int stream = 0; stream < 3; stream++) // all before the first is replaced, for they may be standard streams
        if (wanted[stream] >= 0 && (copies[stream] = copy_above_standard_streams(wanted[stream])) < 0) return errno;
    for (int stream = 0; stream < 3; stream++)
        if (wanted[stream] >= 0 && dup2(copies[stream], stream) < 0) return errno;
    for (const int fd : start.passed_on)
        if (fcntl(fd, F_SETFD, 0) < 0) return errno;

    const auto arguments = const_cast<char *const *>(start.arguments);
    start.searches_path ? execvp(start.path, arguments) : execv(start.path, arguments);
    return errno;
}

bool open_pipe(int (&ends)[2]) {
    if (pipe2(ends, O_CLOEXEC) != 0) return false;
    for (int &end : ends)
        end = move_above_standard_streams(end);
    if (ends[0] >= 0 && ends[1] >= 0) return true;
    for (const int end : ends)
        if (end >= 0) close_keeping_errno(end);
    return false;
}
