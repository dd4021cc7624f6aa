/*
 * A window of 100 by 50 pixels is written to a TIFF file and read back. The fixture replaces two
 * drawing functions of the window, so that the bytes form a countdown whose values can be
 * predicted. The number of free colors decides between one and three samples per pixel, and has to
 * be set before save().
 */
#include "graphics/tiff_file.h"

#include "base/text_conversions.h"
#include "browser/pictures/tiff_reader.h"
#include "graphics/toolkit_windows.h"
#include "support/temporary_directory.h"

#include <filesystem>

namespace {

constexpr int width = 100, height = 50;
int bytes_left, bytes_missing, free_colors;

class TiffFile : public ToolkitWindows {
protected:
    temporary_directory directory;
    const std::string path = directory / "picture.tif";

    TiffFile() {
        use_device();
        graph_window *const window = get_current_window_address();
        window->pixel_outline[3] = window->pixel_outline[0] + width;
        window->pixel_outline[4] = window->pixel_outline[1] + height;
        bytes_missing = 0;
        window->functions.get_free_colormap_indices = [](graph_window *, int *) { return free_colors; };
        window->functions.get_color_byte = [](graph_window *, unsigned char *byte, int first) {
            // A nonzero first restarts the countdown, at 5000 for one sample and 15000 for three.
            // A result of 0 tells the writer that nothing is left.
            if (first) bytes_left = width * height * (free_colors > 256 ? 3 : 1) - bytes_missing;
            *byte = static_cast<unsigned char>(bytes_left % 251);
            return bytes_left > 0 ? bytes_left-- : 0;
        };
    }
    int save() { return window_to_tifffile(to_wide(path.c_str()).c_str()); }
};

TEST_F(TiffFile, IsReadAgainWithItsPixels) {
    const struct {
        int free_colors, samples;
        std::uintmax_t size;
    } cases[] = {{100, 1, 1694 + width * height}, {3000, 3, 152 + 3 * width * height}};
    for (const auto &[colors, samples, size] : cases) {
        free_colors = colors;
        EXPECT_EQ(save(), 0);
        EXPECT_EQ(std::filesystem::file_size(path), size);
        ASSERT_EQ(tifffile_buffer(path.c_str()), tiff_read);
        const std::unique_ptr<tiff_buffer> read = take_tiffbuffer();
        EXPECT_EQ(read->ImageWidth, width);
        EXPECT_EQ(read->ImageLength, height);
        EXPECT_EQ(read->SamplesPerPixel, samples);
        EXPECT_EQ(read->ColorMap.size(), samples == 1 ? 768 : 0);
        // This is the second byte delivered: 4999 % 251 = 230 with one sample, 14999 % 251 = 190
        // with three.
        EXPECT_EQ(samples == 1 ? read->byte_pixels[1] : read->word_pixels[2], (width * height * samples - 1) % 251);
    }
}

TEST_F(TiffFile, IsNotWrittenWithoutAllPixels) {
    free_colors = 100;
    // One byte too few and none at all: neither may leave a partial file behind.
    for (const int missing : {1, width * height}) {
        bytes_missing = missing;
        EXPECT_EQ(save(), 1);
        EXPECT_FALSE(std::filesystem::exists(path));
    }
}

} // namespace
