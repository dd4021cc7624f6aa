/*
 * Checks the arithmetic that places windows, tiles and icons, on plain numbers and without opening
 * a window. The two text_of() overloads turn each result into short text, so that a failure shows
 * whole places. New windows and icon slots carry state from one call to the next, so the
 * expectations in those tests hold just in the order written.
 */
#include <gmock/gmock.h> // X's headers break what is in it, so it goes first

#include "uif/xp/windows/arrangement.h"
#include "uif/xp/windows/drag.h"

using testing::ElementsAre;

template <class Place> static std::string text_of(const Place &place) {
    return std::to_string(place.x) + "," + std::to_string(place.y);
}

// Wins over the template for xp_geometry, which has x and y too: a plain function is preferred
// where both match equally well.
static std::string text_of(const xp_geometry &place) {
    return std::to_string(place.width) + "x" + std::to_string(place.height) + "+" + std::to_string(place.x) + "+" +
           std::to_string(place.y);
}

TEST(Arrangement, NewWindowsGoDownDiagonals) {
    xp_new_windows windows;
    const auto place = [&](int width, int height) { return text_of(windows.place({width, height}, {700, 500})); };
    EXPECT_EQ(place(300, 200), "20,20");
    EXPECT_EQ(place(300, 200), "40,40");
    EXPECT_EQ(place(300, 200), "60,60");
    // At 80,80 a height of 430 would reach 510, below the view's 500. The next diagonal starts 20
    // further right, where 20 + 430 fits.
    EXPECT_EQ(place(300, 430), "40,20") << "the next diagonal";
    EXPECT_EQ(place(300, 200), "60,40");
    EXPECT_EQ(place(700, 200), "20,20") << "too wide for any";
    EXPECT_EQ(place(300, 200), "40,40");
}

TEST(Arrangement, CascadesBeginAgainBesideTheLastWhereTheyReachOut) {
    std::vector<std::string> places;
    for (const xp_spot &place : xp_cascade({{200, 100}, {200, 100}, {200, 180}, {200, 100}}, {400, 250}, 36))
        places.push_back(text_of(place));
    // The third window would stand at 60,96 and reach down to 276 in a view 250 high, so it goes
    // back up to 56, one step right of where the cascade began.
    EXPECT_THAT(places, ElementsAre("20,56", "40,76", "40,56", "60,76"));
}

TEST(Arrangement, TilesFillTheView) {
    const auto tiles = [](int windows, xp_size view, int icons) {
        std::string text;
        for (const xp_geometry &tile : xp_tile(windows, view, icons))
            text += text_of(tile) + ' ';
        return text;
    };
    EXPECT_EQ(tiles(0, {600, 400}, 4), "");
    EXPECT_EQ(tiles(1, {600, 400}, 4), "600x392+0+8 ");
    EXPECT_EQ(tiles(3, {600, 400}, 4), "300x392+0+8 300x196+300+8 300x196+300+204 ");
    // Half of 15 and a negative height both become 10, the least a tile gets, even if the tiles
    // then lie outside the view.
    EXPECT_EQ(tiles(2, {15, 100}, 200), "10x10+0+204 10x10+10+204 ") << "there is no room";

    const struct {
        // Five windows give 2 by 2, so the grid may have fewer cells than there are windows.
        int windows, columns, rows;
    } cases[] = {{0, 0, 0}, {1, 1, 1}, {2, 2, 1}, {4, 2, 2}, {5, 2, 2}, {6, 3, 2}, {9, 3, 3}, {12, 4, 3}};
    for (const auto &expected : cases) {
        int columns, rows;
        _calc_tile_paras(expected.windows, &columns, &rows);
        EXPECT_EQ(std::pair(columns, rows), std::pair(expected.columns, expected.rows)) << expected.windows;
    }
}

TEST(Arrangement, IconsStandInRowsAndLeaveTheirSlotsToOthers) {
    std::vector<xp_icon_slot> slots;
    const auto take = [&](int title_width) {
        const int slot = xp_take_icon_slot(slots, title_width, 32, 72, 300);
        // The index is fetched in a statement of its own, as taking a slot may make the vector
        // grow.
        return std::to_string(slot) + " at " + text_of(slots[static_cast<std::size_t>(slot)]);
    };
    EXPECT_EQ(take(64), "0 at 4,36");
    EXPECT_EQ(take(64), "1 at 72,36");
    EXPECT_EQ(take(64), "2 at 140,36");
    EXPECT_EQ(take(64), "3 at 208,36");
    EXPECT_EQ(take(64), "4 at 4,112") << "another row";
    slots[1].used = slots[3].used = false;
    EXPECT_EQ(take(80), "3 at 208,36") << "too wide for the first free slot";
    EXPECT_EQ(take(20), "1 at 72,36");
    // The image is 32 wide and the title 20, so the title starts at 72 + (32 - 20) / 2 = 78. The
    // reused slot before it kept its old 72.
    EXPECT_EQ(take(20), "5 at 78,112") << "the image stands at the slot's left edge, the title under its middle";
}

TEST(Dragging, KeepsWindowsInReachAndUsable) {
    const xp_geometry window{100, 80, 200, 150};
    EXPECT_EQ(text_of(xp_move_target(window, -120, 30)), "200x150+0+110");

    // Handles count row by row from the upper left corner, without 5, the middle. The edges
    // opposite the handle stay: handle 1 pulled too far in stops at 70x50, with the right edge
    // still at 300 and the lower one at 230.
    const struct {
        int handle, dx, dy;
        const char *result;
    } cases[] = {
        {1, 10, 20, "190x130+110+100"},  {2, 10, 20, "200x130+100+100"}, {3, 10, 20, "210x130+100+100"},
        {4, 10, 20, "190x150+110+80"},   {6, 10, 20, "210x150+100+80"},  {7, 10, 20, "190x170+110+80"},
        {8, 10, 20, "200x170+100+80"},   {9, 10, 20, "210x170+100+80"},  {1, 500, 500, "70x50+230+180"},
        {9, -500, -500, "70x50+100+80"}, {1, -500, -500, "300x230+0+0"},
    };
    for (const auto &drag : cases)
        EXPECT_EQ(text_of(xp_resize_target(window, drag.handle, drag.dx, drag.dy, {0, 0})), drag.result) << drag.handle;

    EXPECT_EQ(text_of(xp_resize_target(window, 9, 900, 900, {250, 100})), "250x150+100+80")
        << "a window that is larger than the limit keeps its size";
}
