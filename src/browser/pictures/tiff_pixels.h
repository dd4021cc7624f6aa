// The pixels of a TIFF file. These steps belong to the reader alone; like it, they return 0 for success.
#pragma once
#include "browser/pictures/tiff_buffer.h"
#include "browser/pictures/tiff_input.h"

// The sizes that follow from the tags: bits and bytes of a pixel, and the number of strips.
int tf_calc_remain_params(tiff_buffer &buffer);

// Fill the pixel buffers: from uncompressed or PackBits strips, and from modified Huffman ones.
int tiff_read_uncompr_bitmap(const tiff_input &file, tiff_buffer &buffer);
int tiff_read_compr2_bitmap(const tiff_input &file, tiff_buffer &buffer);
