#include "browser/documents/products.h"
#include "browser/documents/volume_list.h"
#include "browser/pages/page_drawing.h"
#include "browser/search/volume_search.h"
#include "compare.h"

#include <array>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <png.h>
#include <random>
#include <string>
#include <unistd.h>
#include <vector>

namespace {

class directory_of_files {
public:
    directory_of_files() { std::filesystem::create_directory(path); }
    ~directory_of_files() { std::filesystem::remove_all(path); }

    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("browser_bench." + std::to_string(getpid()));
};
const std::filesystem::path &directory() {
    static const directory_of_files files;
    return files.path;
}

} // namespace

// 5,000 pages of 40 lines, one of which has the word: as a volume, and as bare text.
namespace text_search {

constexpr int pages = 5000;

bool write_volume() {
    constexpr const char *words[] = {"surface", "edge",   "the",     "is", "trimmed",
                                     "before",  "offset", "drawing", "of", "tolerance"};
    std::ofstream volume(directory() / "guide.vol"), shown(directory() / "guide.ps"), bare(directory() / "guide.txt");
    volume << "title Guide\npsfile guide.ps\npage 1 0 p1.img\n";
    shown << "%!PS\n%%LUMDX\n";
    std::minstd_rand dice;
    for (int page = 0; page < pages; page++) {
        shown << "%%LUMDX\n";
        for (int y = 720; y > 200; y -= 13) {
            std::string line = y == 460 ? "gudgeon" : "A";
            while (line.size() < 90)
                line.append(" ").append(words[dice() % std::size(words)]);
            shown << '(' << line << ") 72 " << y << " T\n";
            bare << line << '\n';
        }
    }
    return bare && shown && volume;
}
void need_volume() {
    [[maybe_unused]] static const bool is_written = write_volume();
}

void search(benchmark::State &state) {
    need_volume();
    setenv("KOV_DOCS", directory().c_str(), 1);
    set_current_product("");
    make_volume_list();
    set_search_list({L"Guide"});
    const search_progress silent{[] {}, [](const std::wstring &, int) { return true; }, [] {}};
    timed_everywhere(state, [&] {
        if (search_volumes(L"gudgeon", true, {.titles = false, .contents = false, .index = false, .text = true},
                           silent) != pages)
            state.SkipWithError("not found");
    });
}
void grep(benchmark::State &state) {
    need_volume();
    const std::string command = "grep -c gudgeon " + (directory() / "guide.txt").string() + " >/dev/null";
    timed_everywhere(state, [&] {
        if (std::system(command.c_str()) != 0) state.SkipWithError("not found");
    });
}

const int comparison = compare_processes("search of 5,000 pages", search, "grep over their bare text", grep, 5);

} // namespace text_search

// A page with as many grey pixels as a full page of text has.
namespace page_reading {

constexpr int width = 612, height = 792;

std::vector<std::uint8_t> pixels() {
    std::vector<std::uint8_t> page(std::size_t{width} * height, 255);
    std::minstd_rand dice;
    for (int y = 72; y < 720; y++)
        for (int x = 72; x < 540 && y % 13 < 8; x++)
            if (dice() % 4 == 0) page[y * width + x] = static_cast<std::uint8_t>(dice() % 5 * 60);
    return page;
}

void read_and_draw(benchmark::State &state) {
    const std::string name = directory() / "page.img";
    page_image_writer writer(width, height);
    writer.add(pixels());
    if (!writer.finish(name.c_str())) state.SkipWithError("not written");
    page_image page;
    page_drawing drawing;
    for (auto _ : state) {
        if (!read_page_image(name.c_str(), page)) state.SkipWithError("not read");
        draw_page(page, 8, 0, 1024, 1024, drawing);
        benchmark::DoNotOptimize(drawing.colours.data());
    }
}

void read_png(benchmark::State &state) {
    const std::string name = directory() / "page.png";
    png_image picture{};
    picture.version = PNG_IMAGE_VERSION;
    picture.width = width;
    picture.height = height;
    picture.format = PNG_FORMAT_GRAY;
    std::vector<std::uint8_t> page = pixels();
    png_image_write_to_file(&picture, name.c_str(), 0, page.data(), 0, nullptr);
    for (auto _ : state) {
        png_image_begin_read_from_file(&picture, name.c_str());
        picture.format = PNG_FORMAT_GRAY;
        if (!png_image_finish_read(&picture, nullptr, page.data(), 0, nullptr)) state.SkipWithError("not read");
    }
}

const int comparison = compare("page, read and ready to be drawn", read_and_draw, "libpng, read only", read_png, 1);

} // namespace page_reading
