// Saves the picture of the current window as a TIFF file that any viewer opens: with the colour map, or as red, green
// and blue where the device works in direct colour.
// The source is toolkit/tiff_file.cpp.
#pragma once
#include <cstdint>
#include <cstdio>

int window_to_tifffile(const wchar_t *path); // 0, or 1 when that fails; a file that stood there is then as before

// Its parts: the pixels of the window behind what the file has, and the 768 values of the colour map (100 in direct
// colour).
int write_uncompr_bitmap(std::FILE *file);
int get_tif_colormap(std::uint16_t *values);
