#include "browser/search/file_lines.h"

#include "files/system/io.h"

#include <algorithm>
#include <cstring>
#include <fcntl.h>
#include <unistd.h>

file_lines::file_lines(const char *path) : fd(open(path, O_RDONLY | O_CLOEXEC)), bytes(new char[piece + room_behind]) {}

file_lines::~file_lines() {
    if (fd >= 0) close(fd);
}

bool file_lines::read(std::string_view &line) {
    for (;;) {
        const char *newline = find_newline();
        while (!newline && read_on())
            newline = find_newline();
        if (!newline && next == end) return false;
        const char *const start = bytes.get() + next;
        line = {start, newline ? newline : bytes.get() + end};
        next += line.size() + (newline != nullptr);
        const bool is_rest = is_in_long_line;
        is_in_long_line = !newline;
        if (is_rest) continue;
        if (line.ends_with('\r')) line.remove_suffix(1);
        return true;
    }
}

const char *file_lines::find_newline() const {
    return static_cast<const char *>(std::memchr(bytes.get() + next, '\n', end - next));
}

// Moves the beginning of a line to the front and fills up the rest. False when nothing new comes.
bool file_lines::read_on() {
    std::memmove(bytes.get(), bytes.get() + next, end - next);
    end -= next;
    next = 0;
    const ssize_t count = end < piece ? read_all(fd, bytes.get() + end, piece - end) : 0;
    end += static_cast<std::size_t>(std::max<ssize_t>(count, 0));
    return count > 0;
}
