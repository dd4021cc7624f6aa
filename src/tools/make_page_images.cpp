// Makes page images of rendered pages: see browser/pages/page_image.h.
#include "browser/pages/page_image.h"

#include <cstdio>
#include <cstdlib>
#include <unistd.h>
#include <vector>

static constexpr char usage[] =
    "Usage: make_page_images [-f NUMBER] DIRECTORY\n"
    "Reads grey pictures (PGM), one after the other, from standard input, and writes them as page images p0000.img,\n"
    "p0001.img ... into the directory.\n"
    "  -f  the number of the first one\n"
    "Ghostscript renders such pages:\n"
    "  gs -q -sDEVICE=pgmraw -r72 -dTextAlphaBits=4 -sOutputFile=- -dBATCH -dNOPAUSE guide.ps | make_page_images "
    "guide\n"
    "The exit status is 0, 1 when a page can't be read or written, and 2 when the command is wrong.\n";

// The next number of a picture's header; comments begin with '#'. -1 when there is none.
static int read_number() {
    int character = std::getchar();
    // Passes over blanks and comments in any mixture. A comment runs to the end of its line or of
    // the input; in the second case the next read gives EOF again, and the loop ends.
    while (character == '#' || character == ' ' || character == '\t' || character == '\n') {
        if (character == '#')
            while (character != '\n' && character != EOF)
                character = std::getchar();
        character = std::getchar();
    }
    // Tells a missing number from a 0 that was read.
    int number = -1;
    // Stops once the limit is reached, so that a long row of digits can't overflow the int. "612"
    // followed by a blank goes from -1 through 6 and 61 to 612, and the blank is consumed.
    for (; character >= '0' && character <= '9' && number < page_image_limit; character = std::getchar())
        number = 10 * (number < 0 ? 0 : number) + (character - '0');
    return number; // a single white space has been read behind it
}

// The first character has been read already, since it tells whether a picture follows at all.
static bool read_picture(int first, std::vector<std::uint8_t> &pixels, int &width, int &height) {
    if (first != 'P' || std::getchar() != '5') return false;
    width = read_number();
    height = read_number();
    // The largest grey value is read first, whatever the sizes are, because it follows them in the
    // header; the pixels begin right after it. The sizes are checked before they determine how
    // much memory is taken.
    if (read_number() != 255 || width < 1 || width > page_image_limit || height < 1 || height > page_image_limit)
        return false;
    pixels.resize(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
    // Fewer bytes than pixels mean that the picture is cut off.
    return std::fread(pixels.data(), 1, pixels.size(), stdin) == pixels.size();
}

int main(int argc, char **argv) {
    int number = 0;
    for (int option; (option = getopt(argc, argv, "f:")) != -1;) {
        if (option != 'f') {
            std::fputs(usage, stderr);
            return 2;
        }
        number = std::atoi(optarg);
    }
    if (argc - optind != 1) {
        std::fputs(usage, stderr);
        return 2;
    }
    std::vector<std::uint8_t> pixels;
    int first = std::getchar();
    // The body runs before the test for the end, so empty input is reported as a missing picture.
    // After a complete picture the end of input is the normal way out, while any other character
    // must begin the next picture.
    do {
        int width, height;
        if (!read_picture(first, pixels, width, height)) {
            std::fprintf(stderr, "Picture %d is missing, cut off, or no grey picture of 8 bits (PGM)\n", number);
            return 1;
        }
        page_image_writer page(width, height);
        page.add(pixels);
        char path[4096];
        // Numbers are filled up to four digits, so names sort in page order up to p9999. Pages
        // written before a failure stay in the directory.
        std::snprintf(path, sizeof path, "%s/p%04d.img", argv[optind], number);
        if (!page.finish(path)) {
            std::perror(path);
            return 1;
        }
        number++;
        first = std::getchar();
    } while (first != EOF);
    return 0;
}
