#include "graphics/draw/tools/image.h"

#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "base/text_conversions.h"
#include "files/by_name/versioned_files.h"
#include "files/system/file_replacement.h"
#include "files/system/io.h"
#include "graphics/colours.h"
#include "graphics/toolkit.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <limits>
#include <memory>
#include <span>
#include <string>
#include <unistd.h>
#include <unordered_map>
#include <vector>

namespace {

constexpr int most_pixels = 1 << 28;

std::span<int> data_of(const kovimage *picture) {
    return {picture->pixels, static_cast<std::size_t>(picture->data_count)};
}

bool set_data(kovimage *picture, const std::vector<int> &data) {
    int *const copy = static_cast<int *>(getmem_null(std::max<std::size_t>(data.size(), 1) * sizeof(int)));
    if (!copy) return false;
    std::ranges::copy(data, copy);
    relmem(&picture->pixels);
    picture->pixels = copy;
    picture->data_count = static_cast<int>(data.size());
    return true;
}

// The colours of a picture by their word; the first of equal ones counts.
std::unordered_map<int, int> index_of_colors(const kovimage *picture) {
    std::unordered_map<int, int> indices;
    for (int i = 0; i < picture->color_count; ++i)
        indices.try_emplace(picture->colors[i], i);
    return indices;
}

bool is_color_index(const kovimage *picture, int index) {
    return index >= 0 && index < picture->color_count;
}

// One index for each pixel, whatever the format. False for colours that the picture doesn't have.
bool read_indices(const kovimage *picture, std::vector<int> &indices) {
    const std::span<const int> data = data_of(picture);
    const std::size_t count = static_cast<std::size_t>(picture->width) * picture->height;
    indices.clear();
    switch (picture->format) {
    case image_of_colors: {
        const auto known = index_of_colors(picture);
        for (const int color : data) {
            const auto found = known.find(color);
            if (found == known.end()) return false;
            indices.push_back(found->second);
        }
        break;
    }
    case image_of_indices:
        indices.assign(data.begin(), data.end());
        break;
    case image_of_runs:
        for (std::size_t i = 0; i + 1 < data.size(); i += 2) {
            if (data[i] < 0 || static_cast<std::size_t>(data[i]) > count - indices.size()) return false;
            indices.insert(indices.end(), data[i], data[i + 1]);
        }
        break;
    default:
        return false;
    }
    return indices.size() == count &&
           std::ranges::all_of(indices, [=](int index) { return is_color_index(picture, index); });
}

std::vector<int> as_runs(const std::vector<int> &indices) {
    std::vector<int> runs;
    for (std::size_t i = 0, end; i < indices.size(); i = end) {
        end = i + 1;
        while (end < indices.size() && indices[end] == indices[i])
            ++end;
        runs.push_back(static_cast<int>(end - i));
        runs.push_back(indices[i]);
    }
    return runs;
}

void set_colors(kovimage *picture, const std::vector<int> &colors) {
    xar_free(&picture->colors);
    picture->color_count = static_cast<int>(colors.size());
    if (!colors.empty()) std::ranges::copy(colors, xar_alloc_or_extend(&picture->colors, picture->color_count, 16));
}

// The picture in another format, until the end of this object.
class in_format {
public:
    in_format(kovimage *picture, int format)
        : picture(picture), previous(picture->format), code(convert_kovimage_format(picture, format)) {}
    ~in_format() { convert_kovimage_format(picture, previous); }
    in_format(const in_format &) = delete;
    bool has_failed() const { return code != 0; }

private:
    kovimage *picture;
    int previous, code;
};

int color_word(int index) {
    double rgb[3] = {};
    get_rgb_of(index, rgb);
    const auto byte = [](double part) { return static_cast<int>(part * 255 + 0.5); };
    return byte(rgb[0]) | byte(rgb[1]) << 8 | byte(rgb[2]) << 16;
}

bool contains(const kovimage *picture, const image_area &area) {
    return area.x1 >= picture->x1 && area.y1 >= picture->y1 && area.x2 <= picture->x2 && area.y2 <= picture->y2 &&
           area.x1 <= area.x2 && area.y1 <= area.y2;
}

// The pixel of the window at a place: the picture's first one is its own corner.
int pixel_at(const kovimage *picture, int x, int y) {
    return (y - picture->y1) * picture->width + x - picture->x1;
}

// Whole numbers in a text, whatever stands between them is blank.
class number_text {
public:
    explicit number_text(std::string_view text) : rest(text) {}

    bool read(int &out) {
        rest.remove_prefix(std::min(rest.find_first_not_of(" \t\r\n"), rest.size()));
        const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), out);
        if (error != std::errc()) return false;
        rest.remove_prefix(end - rest.data());
        return true;
    }
    bool read(std::vector<int> &out, int count) {
        if (count < 0 || static_cast<std::size_t>(count) > rest.size()) return false; // a number takes a character
        out.resize(count);
        return std::ranges::all_of(out, [this](int &value) { return read(value); });
    }

private:
    std::string_view rest;
};

std::string read_all(std::FILE *stream) {
    std::string text;
    char piece[65536];
    for (std::size_t n; (n = std::fread(piece, 1, sizeof piece, stream)) > 0;)
        text.append(piece, n);
    return text;
}

// The first line when it begins with "!": the text that the file was saved with.
std::string_view take_text(std::string_view &file, char *text) {
    text[0] = 0;
    const std::size_t end = file.find('\n');
    if (!file.starts_with('!') || end == std::string_view::npos || end > 255) return file;
    std::memcpy(text, file.data(), end);
    text[end] = 0;
    file.remove_prefix(end + 1);
    return file;
}

bool read_picture(number_text &numbers, kovimage *picture) {
    int color_count, data_count;
    std::vector<int> colors, data;
    if (!numbers.read(color_count) || !numbers.read(colors, color_count) || !numbers.read(data_count) ||
        !numbers.read(data, data_count))
        return false;
    const auto extent = [](int first, int last) { return static_cast<std::int64_t>(last) - first + 1; };
    const std::int64_t width = extent(picture->x1, picture->x2), height = extent(picture->y1, picture->y2);
    if (width <= 0 || height <= 0 || width > most_pixels || height > most_pixels || width * height > most_pixels)
        return false;
    picture->width = static_cast<int>(width);
    picture->height = static_cast<int>(height);
    picture->format = image_of_runs;
    set_colors(picture, colors);
    std::int64_t pixels = 0;
    for (std::size_t i = 0; i < data.size(); i += 2) {
        if (i + 1 == data.size() || data[i] <= 0 || !is_color_index(picture, data[i + 1])) return false;
        pixels += data[i];
    }
    return pixels == width * height && set_data(picture, data);
}

} // namespace

void init_kovimage(kovimage *picture) {
    *picture = {};
}

void release_kovimage(kovimage *picture) {
    if (!picture) return;
    relmem(&picture->pixels);
    xar_free(&picture->colors);
    init_kovimage(picture);
}

int copy_kovimage(const kovimage *from, kovimage *to) {
    if (from == to) return 0;
    release_kovimage(to);
    kovimage copy = *from;
    copy.colors = copy.pixels = nullptr;
    set_colors(&copy, {from->colors, from->colors + from->color_count});
    const std::span<const int> data = data_of(from);
    if (!set_data(&copy, {data.begin(), data.end()})) {
        release_kovimage(&copy);
        return 100;
    }
    *to = copy;
    return 0;
}

int compare_kovimage(const kovimage *a, const kovimage *b) {
    const std::span<const int> first = data_of(a), second = data_of(b);
    const std::size_t common = std::min(first.size(), second.size());
    int count = static_cast<int>(std::max(first.size(), second.size()) - common);
    for (std::size_t i = 0; i < common; ++i)
        count += first[i] != second[i];
    return count;
}

int convert_kovimage_format(kovimage *picture, int format) {
    if (picture->format == format) return 0;
    if (format < image_of_colors || format > image_of_runs) return 92;
    std::vector<int> data;
    if (!read_indices(picture, data)) return 26;
    if (format == image_of_runs) data = as_runs(data);
    if (format == image_of_colors)
        for (int &pixel : data)
            pixel = picture->colors[pixel];
    if (!set_data(picture, data)) return 26;
    picture->format = format;
    return 0;
}

int kovimage_difference(kovimage *a, kovimage *b, kovimage **difference, int format) {
    const in_format first(a, format), second(b, format);
    if (difference) *difference = nullptr;
    if (first.has_failed() || second.has_failed()) return 26;
    if (a->data_count != b->data_count) return 92;
    if (!difference || compare_kovimage(a, b) == 0) return 0;
    auto *result = getmem_records<kovimage>();
    if (copy_kovimage(b, result) != 0) {
        relmem(&result);
        return 100;
    }
    set_colors(result, {color_word(3), color_word(2)});
    for (int i = 0; i < result->data_count; ++i)
        result->pixels[i] = a->pixels[i] != b->pixels[i];
    result->format = image_of_indices;
    *difference = result;
    return 0;
}

int extract_kovimage(kovimage *from, kovimage *to, const image_area *area) {
    if (!from) return 26;
    if (!area) return copy_kovimage(from, to);
    if (!contains(from, *area)) return 26;
    std::vector<int> indices, colors, pixels;
    if (!read_indices(from, indices)) return 26;
    std::unordered_map<int, int> new_index;
    for (int y = area->y1; y <= area->y2; ++y)
        for (int x = area->x1; x <= area->x2; ++x) {
            const int color = from->colors[indices[pixel_at(from, x, y)]];
            const auto [found, is_new] = new_index.try_emplace(color, static_cast<int>(colors.size()));
            if (is_new) colors.push_back(color);
            pixels.push_back(found->second);
        }
    kovimage cut = {};
    cut.x2 = area->x2 - area->x1;
    cut.y2 = area->y2 - area->y1;
    cut.width = cut.x2 + 1;
    cut.height = cut.y2 + 1;
    cut.format = image_of_indices;
    set_colors(&cut, colors);
    const int format = from->format;
    if (!set_data(&cut, pixels)) {
        release_kovimage(&cut);
        return 65;
    }
    release_kovimage(to);
    *to = cut;
    return convert_kovimage_format(to, format);
}

int fill_kovimage_region(kovimage *picture, const image_area *area, int color) {
    const image_area filled = area ? *area : image_area{picture->x1, picture->y1, picture->x2, picture->y2};
    const auto known = index_of_colors(picture);
    const auto found = known.find(color);
    if (!contains(picture, filled) || found == known.end()) return 26;
    const in_format plain(picture, picture->format == image_of_colors ? image_of_colors : image_of_indices);
    if (plain.has_failed()) return 26;
    const int value = picture->format == image_of_colors ? color : found->second;
    for (int y = filled.y1; y <= filled.y2; ++y)
        std::fill_n(picture->pixels + pixel_at(picture, filled.x1, y), filled.x2 - filled.x1 + 1, value);
    return 0;
}

int save_kovimage(const wchar_t *file, kovimage *picture, int tag, const char *text) {
    const in_format runs(picture, image_of_runs);
    if (runs.has_failed()) return 26;
    std::string out = text ? text : "";
    std::ranges::replace(out, '\n', ' ');
    if (!out.empty() && !out.starts_with('!')) out = '!' + out; // else it couldn't be told from the numbers
    out += '\n';
    const auto add = [&](int value, char behind = ' ') { out += std::to_string(value) + behind; };
    for (const int value : {get_kovr_machine_type(), get_graphics_type(), tag, picture->x1, picture->y1, picture->x2})
        add(value);
    add(picture->y2, '\n');
    add(picture->color_count);
    for (int i = 0; i < picture->color_count; ++i)
        add(picture->colors[i]);
    add(picture->data_count);
    out += '\n';
    for (const int value : data_of(picture))
        add(value);
    out += '\n';
    file_replacement written(to_narrow(file).c_str());
    if (written.fd < 0) return 100;
    const bool is_whole = write_all(written.fd, out.data(), out.size());
    return close(written.fd) == 0 && is_whole && written.finish() ? 0 : 32;
}

int load_kovimage(const wchar_t *file, kovimage *picture, int tag, char *text) {
    init_kovimage(picture);
    std::FILE *const stream = qel_fopen(file, "r");
    if (!stream) return 4;
    const std::string contents = read_all(stream);
    std::fclose(stream);
    std::string_view rest = contents;
    number_text numbers(take_text(rest, text));
    int machine, graphics, found_tag;
    if (!numbers.read(machine) || !numbers.read(graphics) || !numbers.read(found_tag) || !numbers.read(picture->x1) ||
        !numbers.read(picture->y1) || !numbers.read(picture->x2) || !numbers.read(picture->y2)) {
        init_kovimage(picture);
        return 32;
    }
    if (found_tag != tag) {
        init_kovimage(picture);
        return 52;
    }
    if (read_picture(numbers, picture)) return 0;
    release_kovimage(picture);
    return 32;
}
