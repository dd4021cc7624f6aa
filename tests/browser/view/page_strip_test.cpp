#include "browser/view/page_strip.h"

#include <gtest/gtest.h>

static const page_strip ten_pages{1000, 10};

TEST(PageStrip, EndsAtTheBottomOfTheCanvas) {
    const row_range all_pages{0, ten_pages.height()}, contents{1000, 2000};
    EXPECT_EQ(shown_y(all_pages, 2500, 700), 2500);
    EXPECT_EQ(shown_y(all_pages, 9900, 700), 9300);
    EXPECT_EQ(shown_y(all_pages, -1, 700), 0);
    EXPECT_EQ(shown_y({0, 200}, 50, 700), 0) << "a page that is lower than the canvas";
    EXPECT_EQ(shown_y(contents, 1500, 700), 1300);
    EXPECT_EQ(shown_y(contents, 1500, 1000), 1000) << "nothing after the contents shows";
}

TEST(PageStrip, BringsARowIntoSight) {
    const struct {
        int row, canvas_height, view;
    } cases[] = {
        {1200, 700, 1000},                    // shows with the top of its page
        {1650, 700, 1000}, {1800, 700, 1300}, // only with the bottom of its page
        {1350, 300, 1200},                    // with neither: in the middle
        {9999, 700, 9300}, {0, 700, 0},       {3500, 2500, 3000},
    };
    for (const auto &[row, canvas_height, view] : cases)
        EXPECT_EQ(view_of_row(ten_pages, row, canvas_height), view) << row << " on " << canvas_height;
}

TEST(PageStrip, NeedsThePagesInViewAndANeighbour) {
    const struct {
        page_strip strip;
        int y, canvas_height, first, count;
    } cases[] = {
        {ten_pages, 2500, 700, 2, 2},  {ten_pages, 2000, 1000, 2, 2}, {ten_pages, 9300, 700, 8, 2},
        {ten_pages, 2500, 2600, 2, 4}, {{200, 1}, 0, 700, 0, 1},      {{200, 3}, 0, 700, 0, 3},
        {ten_pages, 0, 0, 0, 2}, // the canvas has no size yet
    };
    for (const auto &[strip, y, canvas_height, first, count] : cases) {
        const page_span needed = needed_pages(strip, y, canvas_height);
        EXPECT_EQ(needed.first, first) << "at " << y;
        EXPECT_EQ(needed.count, count) << "at " << y;
    }
}

TEST(PageStrip, ShowsABandOfEachPage) {
    const struct {
        int page, from, height, canvas_y;
    } cases[] = {{2, 500, 500, 0}, {3, 0, 200, 500}, {4, 0, 0, 1500}, {1, 1000, 0, -500}};
    for (const auto &[page, from, height, canvas_y] : cases) {
        const page_band band = visible_band(ten_pages, page, 2500, 700);
        EXPECT_EQ(band.height, height) << "of page " << page;
        if (height == 0) continue;
        EXPECT_EQ(band.from, from);
        EXPECT_EQ(band.canvas_y, canvas_y);
    }
}
