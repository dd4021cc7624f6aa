// Pictures of a virtual display.
#pragma once
#include <filesystem>

// Writes what the frame buffer file of a virtual X server (XWD format, version 7) shows to a PNG file. Throws
// std::runtime_error when that can't be done.
void save_frame_buffer(int frame_buffer, const std::filesystem::path &png_file);
