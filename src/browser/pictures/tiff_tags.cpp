#include "browser/pictures/tiff_tags.h"

#include <algorithm>

static constexpr tiff_tag tags[] = {
    {254, tiff_long, true, &tiff_buffer::NewSubfileType},
    {256, tiff_long, true, &tiff_buffer::ImageWidth},
    {257, tiff_long, true, &tiff_buffer::ImageLength},
    {258, tiff_short, true, &tiff_buffer::BitsPerSample},
    {259, tiff_short, true, &tiff_buffer::Compression},
    {262, tiff_short, true, &tiff_buffer::PhotometricInterpretation},
    {270, tiff_ascii, false, &tiff_buffer::ImageDescription},
    {271, tiff_ascii, false, &tiff_buffer::Make},
    {272, tiff_ascii, false, &tiff_buffer::Model},
    {273, tiff_long, true, &tiff_buffer::StripOffsets},
    {277, tiff_short, true, &tiff_buffer::SamplesPerPixel},
    {278, tiff_long, true, &tiff_buffer::RowsPerStrip},
    {279, tiff_long, true, &tiff_buffer::StripByteCounts},
    {282, tiff_rational, false, &tiff_buffer::XResolution},
    {283, tiff_rational, false, &tiff_buffer::YResolution},
    {284, tiff_short, true, &tiff_buffer::PlanarConfiguration},
    {290, tiff_short, false, &tiff_buffer::GrayResponseUnit},
    {291, tiff_short, false, &tiff_buffer::GrayResponseCurve},
    {296, tiff_short, false, &tiff_buffer::ResolutionUnit},
    {301, tiff_short, false, &tiff_buffer::TransferFunction},
    {305, tiff_ascii, false, &tiff_buffer::Software},
    {306, tiff_ascii, false, &tiff_buffer::DateTime},
    {315, tiff_ascii, false, &tiff_buffer::Artist},
    {316, tiff_ascii, false, &tiff_buffer::HostComputer},
    {317, tiff_short, true, &tiff_buffer::Predictor},
    {320, tiff_short, true, &tiff_buffer::ColorMap},
};

std::span<const tiff_tag> get_tags_address() {
    return tags;
}

int tif_tag_index(int number) {
    const tiff_tag *const tag = std::ranges::find(tags, number, &tiff_tag::number);
    return tag != std::end(tags) && tag->is_active ? static_cast<int>(tag - tags) : -1;
}
