/*
 * Builds volumes on the disk for the tests and recognises their pages on the screen. Adding a
 * volume writes its description, references, PostScript text, contents, index and one image for
 * every page. An image carries the numbers of its volume and page as black and white stripes,
 * which page_at reads back from a picture of the display. Writer and reader share the stripe
 * constants, and the running count of volumes supplies the volume's number, so the order of adding
 * decides what page_at returns.
 */
#include "browser/screen/library.h"

#include "browser/pages/page_image.h"

// The stripes stand side by side from the left edge on: a black one, the bits of the page's number and of the volume's,
// and a white one.
constexpr int stripe_width = 12, page_bits = 8, volume_bits = 3;
// These are 13 stripes, 156 pixels in all, so an image has to be at least that wide to be read.
// Pages can go up to 255 and volumes up to 7.
constexpr int stripes = 1 + page_bits + volume_bits + 1;

constexpr int line_height = 20;

int line_top(int line) {
    return 100 + 2 * line * line_height;
}

static std::vector<std::uint8_t> striped_row(int width, int volume, int page) {
    // Bit 0 is the black edge. Page 2 of volume 1 gives 1 | 4 | 512 = 517, so the stripes 0, 2 and
    // 9 are black. The last stripe stays white while the volume is below 8.
    const unsigned code = 1 | page << 1 | volume << (1 + page_bits);
    std::vector<std::uint8_t> row(width, 255);
    for (int x = 0; x < stripes * stripe_width && x < width; x++)
        if (code >> (x / stripe_width) & 1) row[x] = 0;
    return row;
}

static void write_image(const std::string &path, const test_volume &volume, int number, int page) {
    page_image_writer image(volume.width, volume.height);
    const std::vector<std::uint8_t> row = striped_row(volume.width, number, page);
    // All rows are the same, so the page can be recognised at any height.
    for (int y = 0; y < volume.height; y++)
        image.add(row);
    EXPECT_TRUE(image.finish(path.c_str()));
}

// Samples the middle of each stripe, where a small shift does no harm. Another colour than pure
// black or white means that something else is there.
std::optional<shown_page> page_at(const screen_picture &picture, int x, int y) {
    unsigned code = 0;
    for (int stripe = 0; stripe < stripes; stripe++) {
        const screen_colour colour = picture.at(x + stripe * stripe_width + stripe_width / 2, y);
        if (colour == screen_colour{0, 0, 0})
            code |= 1 << stripe;
        else if (colour != screen_colour{255, 255, 255})
            return {};
    }
    // An all-white area fails at the first stripe and an all-black one at the last. For 517 the
    // volume is 517 >> 9 = 1 and the page 258 % 256 = 2.
    if (!(code & 1) || code >> (stripes - 1)) return {};
    return shown_page{static_cast<int>(code >> (1 + page_bits)), static_cast<int>(code >> 1) % (1 << page_bits)};
}

std::ostream &operator<<(std::ostream &out, const std::optional<shown_page> &page) {
    return page ? out << "page " << page->page << " of volume " << page->volume : out << "no page";
}

// Six pages are named toc-1, 1-1 to 1-4 and ix-1.
static std::string page_id(const test_volume &volume, int page) {
    return page == 0 ? "toc-1" : page == volume.pages - 1 ? "ix-1" : "1-" + std::to_string(page);
}

// The page's line is counted from 1. Under each heading there are two lines, which lead to pages.
static std::string hot_lines(int page, const char *first_heading, const char *second_heading) {
    std::string lines = "#Lumidex 1 3\n";
    int line = 0;
    for (const char *text : {first_heading, "1-1", "1-2", second_heading, "1-3", "1-4"}) {
        // A line is given by its bottom edge, 120 for the first. The leading 1 tells links from
        // headings, so a heading must not begin with that digit.
        const int bottom = line_top(line++) + line_height;
        lines += std::string(text[0] == '1' ? "T " : "P ") + std::to_string(page) + " " + std::to_string(line_left) +
                 " " + std::to_string(bottom) + " 200 " + std::to_string(line_height) + " " + text + "\n";
    }
    return lines;
}

static std::string postscript(const test_volume &volume) {
    std::string text = "%!PS-Adobe-3.0\n%%Title: " + volume.title +
                       "\n/FMBEGINPAGE { save } bind def\n/FMENDPAGE { restore showpage } bind def\n"
                       "/T { moveto show } bind def\n%%EndSetup\n";
    for (int page = 0; page < volume.pages; page++) {
        const std::string number = std::to_string(page), id = page_id(volume, page);
        text += "%%Page: " + id + " " + number + "\nFMBEGINPAGE\n/Helvetica findfont 13 scalefont setfont\n(Page " +
                id + " of " + volume.title +
                ") 72 720 T\n(Every page has words) 72 400 T\nFMENDPAGE\n%%EndPage: " + id + " " + number + "\n";
    }
    return text + "%%Trailer\n%%Pages: " + std::to_string(volume.pages) + "\n%%EOF\n";
}

library::library(std::initializer_list<test_volume> volumes) {
    for (const test_volume &volume : volumes)
        add(volume);
}

void library::add(const test_volume &volume) {
    const std::string root = directory.path.string() + "/docs/VOLUMES/" + volume.product + "/usascii/" + volume.file;
    std::filesystem::create_directories(root);
    std::string lines = "#Lumidex 1 1\ntitle " + volume.title + "\nlength " + std::to_string(volume.pages) +
                        "\nwidth " + std::to_string(volume.width) + "\nheight " + std::to_string(volume.height) +
                        "\nindex_d ix\ncontent_d toc\n";
    for (const auto &[keyword, extension] :
         {std::pair{"psfile", ".ps"}, std::pair{"content", ".con"}, std::pair{"index", ".idx"}})
        lines += std::string(keyword) + " " + volume.file + "/" + volume.file + extension + "\n";
    lines += "pspage 612 792 0 0\nf_offset 0\n";
    for (int page = 0; page < volume.pages; page++) {
        const std::string image = "p" + std::to_string(page) + ".img";
        // The count is raised at the end of add, so here it is still this volume's own number, 0
        // for the first.
        write_image(root + "/" + image, volume, volumes, page);
        lines += "page " + page_id(volume, page) + " 0 " + volume.file + "/" + image + "\n";
    }
    const std::string inside = root + "/" + volume.file;
    write_file((root + ".vol").c_str(), lines);
    write_file((root + ".ref").c_str(),
               "#Lumidex 1 0\nfile@open!" + volume.title + "!1-1\nfile@save!" + volume.title + "!1-2\n");
    write_file((inside + ".ps").c_str(), postscript(volume));
    write_file((inside + ".con").c_str(), hot_lines(1, "Getting started", "Going further"));
    // The contents belong to the first page and the index to the last, counted from 1, which are
    // toc-1 and ix-1.
    write_file((inside + ".idx").c_str(), hot_lines(volume.pages, "Apples", "Pears"));
    volumes++;
}
