// The lines of a file of any size, read in pieces that stay in the processor's cache.
#pragma once
#include <cstddef>
#include <functional>
#include <memory>
#include <string_view>

class file_lines {
public:
    // go_on is asked before each further piece, and ends the file there by answering false.
    explicit file_lines(const char *path, std::function<bool()> go_on = {});
    ~file_lines();
    file_lines(const file_lines &) = delete;
    file_lines &operator=(const file_lines &) = delete;

    // The next line, without its end; valid until the next call. False at the end of the file, or when it can't be
    // read. Of a line that is longer than a piece, only its beginning comes.
    bool read(std::string_view &line);

    // Whole lines that will come next and are in memory already, with their ends. One can return to where one of them
    // begins as long as no others were read. Places are counted from the beginning of the file.
    std::string_view at_hand() const;
    std::size_t place() const { return piece_place + next; }
    void return_to(std::size_t place) { next = place - piece_place; }

private:
    const char *find_newline() const; // in what has been read
    bool read_on();

    static constexpr std::size_t piece = 1 << 18;
    static constexpr std::size_t room_behind = 8; // so that the codec may look beyond a character that is cut off

    int fd;
    std::unique_ptr<char[]> bytes;
    std::function<bool()> go_on;
    std::size_t piece_place = 0;                 // in the file
    std::size_t next = 0, end = 0, last_end = 0; // in the piece; last_end: behind its last whole line
    bool is_in_long_line = false, is_stopped = false;
};
