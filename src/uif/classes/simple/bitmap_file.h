// X bitmap files, as pictures of buttons:
//
//     #define open_width 10
//     #define open_height 2
//     static char open_bits[] = {
//        0x03, 0x01, 0x02, 0x01};
#pragma once
#include <cstdio>
#include <optional>
#include <vector>

struct bitmap_image {
    int width, height;
    int row_bytes;                     // the width rounded up to a multiple of 8
    std::vector<unsigned char> pixels; // a byte each, 1 for a set one
};

// Nothing for a file of another form, or one that ends too early.
std::optional<bitmap_image> read_bitmap(std::FILE *file);
