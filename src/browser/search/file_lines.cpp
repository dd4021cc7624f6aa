#include "browser/search/file_lines.h"

#include "files/system/io.h"

#include <algorithm>
#include <cstring>
#include <unistd.h>
#include <utility>

file_lines::file_lines(const char *path, std::function<bool()> go_on)
    : fd(open_regular(path)), bytes(new char[piece + room_behind]), go_on(std::move(go_on)) {}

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
        while (line.ends_with('\r'))
            line.remove_suffix(1);
        return true;
    }
}

std::string_view file_lines::at_hand() const {
    if (is_in_long_line || next >= last_end) return {};
    return {bytes.get() + next, last_end - next};
}

const char *file_lines::find_newline() const {
    return static_cast<const char *>(std::memchr(bytes.get() + next, '\n', end - next));
}

// Moves the beginning of a line to the front and fills up the rest. False when nothing new comes.
bool file_lines::read_on() {
    if (!is_stopped && piece_place + end > 0 && go_on) is_stopped = !go_on();
    if (is_stopped) return false;
    std::memmove(bytes.get(), bytes.get() + next, end - next);
    piece_place += next;
    end -= next;
    next = 0;
    const ssize_t count = end < piece ? read_all(fd, bytes.get() + end, piece - end) : 0;
    end += static_cast<std::size_t>(std::max<ssize_t>(count, 0));
    const void *const last_newline = memrchr(bytes.get(), '\n', end);
    last_end = last_newline ? static_cast<const char *>(last_newline) + 1 - bytes.get() : 0;
    return count > 0;
}
