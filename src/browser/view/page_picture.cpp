/*
 * Draws page image files in greys, with the paper first and then the points and lines of one
 * colour after the other. load_pixmap_file clears a picture and leaves the rest to draw_page_file,
 * which reads the file, has it turned into marks and draws them. The buffers are static and shared
 * by successive calls, so one call must end before the next begins.
 */
#include "browser/view/page_picture.h"

#include "browser/pages/page_drawing.h"
#include "uif/calls.h"
#include "uif/xp_drawing.h"

#include <algorithm>

// From black to white, as many as the screen has.
static int grey_count() {
    static const int count = [] {
        constexpr int wanted = 8;
        int greys[wanted][3];
        // Eight levels in percent: 0, 14, 28, 42, 57, 71, 85 and 100.
        for (int i = 0; i < wanted; i++)
            greys[i][0] = greys[i][1] = greys[i][2] = i * 100 / (wanted - 1);
        return uif_pixmap_set_colors(wanted, greys);
    }();
    return count;
}

int paper_color() {
    // The greys rise from black, so the last index is the lightest; with 8 colours it is 7.
    return grey_count() - 1;
}

// There is a pen as soon as there are colours.
pen_keeper::pen_keeper() : color((grey_count(), uif_pixmap_get_color())), mode(uif_pixmap_get_mode()) {}

// Runs on each way out of a function, also after a failed read. Keepers nest: the inner one gives
// back the pen of the outer one.
pen_keeper::~pen_keeper() {
    uif_pixmap_set_color(color);
    uif_pixmap_set_mode(mode);
}

static void draw(Drawable target, int top, const page_drawing &page) {
    uif_pixmap_set_color(page.paper);
    uif_pixmap_fill_rect(target, page.left, top, page.right, top + page.bottom);
    static std::vector<xp_point> points;
    for (std::size_t color = 0; color < page.colours.size(); color++) {
        const page_drawing::marks &marks = page.colours[color];
        if (marks.points.empty() && marks.lines.empty()) continue;
        uif_pixmap_set_color(static_cast<int>(color));
        // Empties the list but keeps its memory for the next colour.
        points.clear();
        for (const page_point &point : marks.points)
            points.push_back({point.x, static_cast<std::int16_t>(top + point.y)});
        uif_pixmap_draw_points(target, static_cast<int>(points.size()), points.data());
        for (const page_line &line : marks.lines)
            uif_pixmap_draw_line(target, line.left, top + line.y, line.right, top + line.y);
    }
}

int load_pixmap_file(const char *path, int left, Pixmap picture) {
    const pen_keeper pen;
    uif_pixmap_set_mode(pen_mode::copy);
    uif_pixmap_set_color(paper_color());
    uif_pixmap_clear_window(picture);
    return draw_page_file(path, left, 0, page_picture_size, picture);
}

int draw_page_file(const char *path, int left, int top, int height, Drawable target) {
    const pen_keeper pen;
    uif_pixmap_set_mode(pen_mode::copy);
    // Kept from page to page: new memory takes more time than reading a page.
    static page_image page;
    static page_drawing drawing;
    if (!read_page_image(path, page)) return 0;
    // A height of 2000 is cut to 1024, while 300 draws no more than 300 rows.
    draw_page(page, grey_count(), left, page_picture_size, std::min(height, page_picture_size), drawing);
    draw(target, top, drawing);
    return 1;
}
