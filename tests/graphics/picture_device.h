// A device that draws into a picture in memory, so that two ways to draw the same can be compared:
//
//     picture_device device(window);
//     ... draw ...
//     const picture first = device.take();
//     ... draw it in another way ...
//     EXPECT_EQ(device.take(), first);
//
// A pixel is the colour that it was drawn in, plus a mark for a dashed or a wide line; lines have one pixel all the
// same. Which pixels a line gets depends on its ends alone and not on their order, and the ends of lines that meet
// belong to one of them, so that in draw mode 0 a polyline and its single lines give the same picture.
#pragma once
#include "graphics/windows.h"

#include <cstdint>
#include <iosfwd>
#include <string>
#include <vector>

struct picture {
    int width, height;
    std::vector<std::int64_t> pixels; // rows from the top

    std::int64_t at(int x, int y) const;
    int count() const; // pixels that aren't background
    bool operator==(const picture &) const = default;
};
int different_pixels(const picture &a, const picture &b);
void save_picture(const picture &shown, const std::string &file); // as PPM, to be looked at
std::ostream &operator<<(std::ostream &out, const picture &shown);

// The drawing functions of a window, until the end of this object.
class picture_device {
public:
    explicit picture_device(window_ref *window);
    ~picture_device();
    picture_device(const picture_device &) = delete;

    const picture &shown() const { return canvas; }
    picture take(); // and begins a new one

    struct point {
        double x, y;
    };
    void put(int x, int y, std::int64_t color);
    void draw_line(point a, point b, int color);
    void fill(const std::vector<point> &corners, int color); // any polygon

    int color = 2, text_color = 2, mode = 1;
    int style = 0, line_width = 0;
    point pen{};

private:
    graph_window *window;
    graph_fns replaced;
    picture canvas;
};
