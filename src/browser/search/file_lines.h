// The lines of a file of any size, read in pieces that stay in the processor's cache.
#pragma once
#include <cstddef>
#include <memory>
#include <string_view>

class file_lines {
public:
    explicit file_lines(const char *path);
    ~file_lines();
    file_lines(const file_lines &) = delete;
    file_lines &operator=(const file_lines &) = delete;

    // The next line, without its end; valid until the next call. False at the end of the file, or when it can't be
    // read. Of a line that is longer than a piece, only its beginning comes.
    bool read(std::string_view &line);

private:
    const char *find_newline() const; // in what has been read
    bool read_on();

    static constexpr std::size_t piece = 1 << 18;
    static constexpr std::size_t room_behind = 8; // so that the codec may look beyond a character that is cut off

    int fd;
    std::unique_ptr<char[]> bytes;
    std::size_t next = 0, end = 0;
    bool is_in_long_line = false;
};
