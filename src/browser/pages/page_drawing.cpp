/*
 * Sorts the pixels of a run-coded page by screen colour. draw_page first reads one run to find the
 * paper's colour, then starts again and cuts the runs into pieces of single rows; add_marks stores
 * each piece of another colour as a line or as points, within the pixmap's edges.
 */
#include "browser/pages/page_drawing.h"

#include <algorithm>

namespace {

constexpr int shortest_line = 4; // what is shorter is drawn as points

void add_marks(page_drawing::marks &marks, int left, int right, int y) {
    const auto row = static_cast<std::int16_t>(y);
    if (right - left >= shortest_line) {
        marks.lines.push_back({static_cast<std::int16_t>(left), static_cast<std::int16_t>(right - 1), row});
        return;
    }
    for (; left < right; left++)
        marks.points.push_back({static_cast<std::int16_t>(left), row});
}

} // namespace

void draw_page(const page_image &page, int colours, int left, int pixmap_width, int pixmap_height,
               page_drawing &drawing) {
    std::array<int, 256> colour_of;
    // Division by 256 keeps each result below colours: of 16 colours, 255 gives 15 and 0 gives 0.
    std::ranges::transform(page.grey_levels, colour_of.begin(), [colours](int grey) { return grey * colours / 256; });
    pixel_run run;
    const bool has_pixels = page_run_reader(page).read(run);
    drawing.paper = has_pixels ? colour_of[run.value] : colours - 1; // the first pixel is paper
    drawing.left = left;
    drawing.right = std::min(left + page.width, pixmap_width);
    drawing.bottom = std::min(page.height, pixmap_height);
    drawing.colours.resize(static_cast<std::size_t>(colours));
    for (page_drawing::marks &marks : drawing.colours) {
        marks.points.clear();
        marks.lines.clear();
    }

    page_run_reader runs(page);
    for (int x = 0, y = 0; y < drawing.bottom && runs.read(run);) {
        const int colour = colour_of[run.value];
        while (run.length > 0 && y < drawing.bottom) {
            // At x = 90 in a page 100 wide, a run of 25 gives 10 pixels here and 15 in the next
            // row.
            const int length = std::min(run.length, page.width - x);
            // For a piece outside the pixmap, left isn't less than right, and add_marks adds
            // nothing.
            if (colour != drawing.paper)
                add_marks(drawing.colours[colour], std::max(left + x, 0), std::min(left + x + length, drawing.right),
                          y);
            run.length -= length;
            x += length;
            if (x < page.width) continue;
            x = 0;
            y++;
        }
    }
}
