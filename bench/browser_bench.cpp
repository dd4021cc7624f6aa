/*
 * Times the search of volumes against grep and the reading of a page image against libpng. The
 * inputs are generated from generators with a default seed into a temporary directory, which is
 * created at first use and removed at exit. The search benchmarks write the volume and its bare
 * text once, count the expected lines themselves and report an error when either side finds
 * another number. They are registered with compare_processes because grep runs in a process of its
 * own. The two page benchmarks start from the same pixels, each in its own file format.
 */
#include "browser/documents/products.h"
#include "browser/documents/volume_list.h"
#include "browser/pages/page_drawing.h"
#include "browser/search/volume_search.h"
#include "browser/text/text_case.h"
#include "compare.h"

#include <array>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <png.h>
#include <random>
#include <string>
#include <unistd.h>
#include <vector>

namespace {

// Creates the directory on construction and removes it with its contents on destruction. The
// process id in the name keeps two runs at the same time apart.
class directory_of_files {
public:
    directory_of_files() { std::filesystem::create_directory(path); }
    ~directory_of_files() { std::filesystem::remove_all(path); }

    const std::filesystem::path path =
        std::filesystem::temp_directory_path() / ("browser_bench." + std::to_string(getpid()));
};
const std::filesystem::path &directory() {
    // Built by the first call, so the directory exists before the first file goes into it, and
    // destroyed when the program ends.
    static const directory_of_files files;
    return files.path;
}

} // namespace

// 5,000 pages of 40 lines, as a volume and as bare text. A rare word stands in one line of each page, a frequent one in
// six.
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
        // y takes 40 values, from 720 down to 213. One of them is 460 (720 - 20 x 13), and six are
        // multiples of 7: 707, 616, 525, 434, 343 and 252. That makes 5,000 lines with the rare
        // word and 30,000 with the frequent one.
        for (int y = 720; y > 200; y -= 13) {
            // Neither word may occur in the list of filling words, or the counts per page would no
            // longer hold.
            std::string line = y == 460 ? "gudgeon" : y % 7 == 0 ? "chamfer" : "A";
            while (line.size() < 90)
                line.append(" ").append(words[dice() % std::size(words)]);
            // The shown text and the bare one get the same line, so that both searches have the
            // same lines to find.
            shown << '(' << line << ") 72 " << y << " T\n";
            bare << line << '\n';
        }
    }
    return bare && shown && volume;
}
void need_volume() {
    // A static local runs write_volume once, whichever search or grep comes first. Its result
    // isn't looked at here; a file that couldn't be written shows up in the comparison of the
    // counts.
    [[maybe_unused]] static const bool is_written = write_volume();
}

struct wanted_word {
    const char *word;
    bool is_case_exact;
};
constexpr wanted_word rare{"gudgeon", true}, frequent{"chamfer", true}, in_any_case{"Gudgeon", false};

// The text has the searched words in lower case, so lowering the wanted word gives the right count
// for the exact searches and for "Gudgeon" alike. A line counts once, as it does for grep -c.
int lines_with(const wanted_word &wanted) {
    const std::string lower_case = in_lower_case(std::string(wanted.word));
    int count = 0;
    std::ifstream bare(directory() / "guide.txt");
    for (std::string line; std::getline(bare, line);)
        count += line.find(lower_case) != line.npos;
    return count;
}

template <const wanted_word &wanted> void search(benchmark::State &state) {
    need_volume();
    setenv("KOV_DOCS", directory().c_str(), 1);
    set_current_product("");
    make_volume_list();
    set_search_list({L"Guide"});
    const search_progress silent{[] {}, [](const std::wstring &, int) { return true; }, [] {}};
    // Widens byte by byte, which is right for ASCII words only.
    const std::wstring word(wanted.word, wanted.word + std::strlen(wanted.word));
    const int lines = lines_with(wanted);
    // The volume list and the expected count are ready by now, so just the search itself is timed.
    timed_everywhere(state, [&] {
        if (search_volumes(word, wanted.is_case_exact,
                           {.titles = false, .contents = false, .index = false, .text = true}, silent) != lines)
            state.SkipWithError("not found");
    });
}
// Its count is read: when nobody would, it would stop at the first line.
template <const wanted_word &wanted> void grep(benchmark::State &state) {
    need_volume();
    const std::string command = std::string("grep ") + (wanted.is_case_exact ? "-c " : "-ci ") + wanted.word + " " +
                                (directory() / "guide.txt").string();
    const int lines = lines_with(wanted);
    timed_everywhere(state, [&] {
        FILE *const output = popen(command.c_str(), "r");
        int found = 0;
        if (!output || std::fscanf(output, "%d", &found) != 1 || found != lines) state.SkipWithError("not found");
        // pclose waits for the shell that ran grep. Without that, cpu_seconds wouldn't see their
        // time, as it counts just children that were waited for.
        if (output) pclose(output);
    });
}

const int comparisons[] = {
    compare_processes("search for a rare word", search<rare>, "grep, bare text", grep<rare>, 1.8),
    compare_processes("search for a frequent word", search<frequent>, "grep, bare text", grep<frequent>, 1.8),
    compare_processes("search in any case", search<in_any_case>, "grep -i, bare text", grep<in_any_case>, 1.8),
};

} // namespace text_search

// A page with as many grey pixels as a full page of text has.
namespace page_reading {

constexpr int width = 612, height = 792;

std::vector<std::uint8_t> pixels() {
    std::vector<std::uint8_t> page(std::size_t{width} * height, 255);
    std::minstd_rand dice;
    // Rows of text: 8 of each 13 pixel lines inside the margins have ink, and there a quarter of
    // the pixels gets one of the greys 0, 60, 120, 180 or 240. The rest stays white, 255.
    for (int y = 72; y < 720; y++)
        for (int x = 72; x < 540 && y % 13 < 8; x++)
            if (dice() % 4 == 0) page[y * width + x] = static_cast<std::uint8_t>(dice() % 5 * 60);
    return page;
}

void read_and_draw(benchmark::State &state) {
    const std::string name = directory() / "page.img";
    page_image_writer writer(width, height);
    writer.add(pixels());
    // The file is written once, before the loop. page and drawing also live outside it and are
    // handed to each iteration anew.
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
        // png_image_begin_read_from_file fills the structure from the file's header, the format
        // included, so the wanted format has to be set again each time. One byte per pixel is also
        // what the buffer has room for.
        picture.format = PNG_FORMAT_GRAY;
        if (!png_image_finish_read(&picture, nullptr, page.data(), 0, nullptr)) state.SkipWithError("not read");
    }
}

const int comparison = compare("page, read and ready to be drawn", read_and_draw, "libpng, read only", read_png, 1);

} // namespace page_reading
