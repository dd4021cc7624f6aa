// The readers behind the conversion of pictures. They return false for a file that isn't what its name says, or is
// damaged. When go_on answers false, the picture stays incomplete, and has been read all the same.
#pragma once
#include "browser/pictures/grey_image.h"

#include <functional>

using rows_done = std::function<bool(int row)>;

// --- pcx_reader.cpp, tiff_picture.cpp ---

bool read_pcx_image(const char *path, grey_image &image, const rows_done &go_on);
bool read_tiff_image(const char *path, grey_image &image, const rows_done &go_on);
