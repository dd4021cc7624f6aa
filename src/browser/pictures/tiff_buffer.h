// A picture as it was read from a TIFF file: what its tags say, and the pixels.
#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <vector>

enum tiff_compression { tiff_uncompressed = 1, tiff_modified_huffman = 2, tiff_packbits = 32773 };
enum tiff_photometric { tiff_white_is_zero, tiff_black_is_zero, tiff_rgb, tiff_palette };

struct tiff_buffer {
    using shorts = std::vector<std::uint16_t>;
    using longs = std::vector<std::uint32_t>;
    using rational = std::array<std::uint32_t, 2>;

    std::uint32_t ImageLength = 0, ImageWidth = 0; // in rows and pixels
    std::uint16_t BitsPerPixel = 8, BytesPerPixel = 1;

    // Of BytesPerPixel, 1 fills the first and more the second buffer. Two samples stand as 0, 0, s0, s1 there, and
    // three as 0, r, g, b. Samples of less than 8 bits have a byte of their own. In black and white, 1 is black
    // whatever the file says; only of modified Huffman, 1 is a white run and 0 a black one.
    std::vector<std::uint8_t> byte_pixels, word_pixels;

    std::uint16_t byte_order = 0, vers_number = 0;
    std::uint32_t NewSubfileType = 0;
    std::uint16_t PhotometricInterpretation = 0, Compression = 0, PlanarConfiguration = 1, Predictor = 0;
    std::uint16_t SamplesPerPixel = 1;
    shorts BitsPerSample;
    std::uint32_t RowsPerStrip = 9999, StripsPerImage = 0;
    longs StripOffsets, StripByteCounts;
    shorts ColorMap; // all red values, then all green ones, then all blue ones
    shorts GrayResponseCurve, TransferFunction;
    std::uint16_t GrayResponseUnit = 0, ResolutionUnit = 0;
    rational XResolution{}, YResolution{};
    std::string ImageDescription, Make, Model, Software, DateTime, Artist, HostComputer;
};
