// Page images: the pages of a volume as grey pictures. One codec for what shows, writes and makes them.
#pragma once
#include <array>
#include <cstdint>
#include <span>
#include <string>

constexpr int page_image_limit = 32767; // the largest width and height: points on the screen have 16 bits

struct page_image {
    int width = 0, height = 0;
    std::array<std::uint8_t, 256> grey_levels{}; // of each pixel value, from 0 for black to 255 for white
    std::string file;                            // with the pixels as they are coded
};

// Compressed files are read as well. False when there is no page image in the file, and in run modes other than 0 a
// line on standard error that says so. A variable that is used again saves most of the time, which new memory costs.
bool read_page_image(const char *path, page_image &page);

// The runs of equal pixels, row after row; a run may go on from one row into the next.
struct pixel_run {
    int length;
    std::uint8_t value;
};
class page_run_reader {
public:
    explicit page_run_reader(const page_image &page);
    bool read(pixel_run &run); // false at the end

private:
    const std::uint8_t *next, *end;
};

// Makes a page image of pixels that come in pieces of any size, row after row; each is a grey level.
class page_image_writer {
public:
    page_image_writer(int width, int height);
    void add(std::span<const std::uint8_t> pixels);

    // Writes the compressed file. False when that fails; a file that was there before is still there then.
    bool finish(const char *path);

private:
    void add_run();

    std::string file;
    std::uint8_t value = 0; // of the run that may still go on, and its length
    std::size_t length = 0;
};
