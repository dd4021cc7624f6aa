// Reads the first picture of a TIFF file: black and white, grey, with a palette, or RGB; uncompressed, PackBits or
// modified Huffman.
#pragma once
#include "browser/pictures/tiff_buffer.h"

#include <memory>

enum tiff_result { tiff_read = 0, tiff_unreadable = 1, tiff_unsupported_compression = 9, tiff_too_large = 10 };

// Reads a file into the current buffer, which is new for each one.
tiff_result tifffile_buffer(const char *path);
const tiff_buffer *get_tbuff_ptr();             // null after a failure
void rls_tiffbuffer();                          // gives back its memory
std::unique_ptr<tiff_buffer> take_tiffbuffer(); // hands the current buffer over; there is none afterwards
