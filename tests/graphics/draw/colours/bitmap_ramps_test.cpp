#include "graphics/draw/colours/bitmap_ramps.h"

#include "base/growable_array.h"
#include "graphics/draw/colours/colour_device.h"
#include "graphics/draw/colours/rainbow.h"
#include "graphics/draw/colours/slots.h"
#include "graphics/toolkit.h"
#include "graphics/view_calls.h"

namespace {

using testing::ElementsAre;

class ColourRamps : public ColourDevice {
protected:
    ColourRamps() {
        start();
        if (!get_window_current_viewport(window)) add_viewport(window);
    }

    static color *list_of(std::initializer_list<color> colors) {
        return array_to_xarray(colors.begin(), static_cast<int>(colors.size()), 1);
    }
    std::vector<std::array<int, 2>> ranges() const {
        std::vector<std::array<int, 2>> found;
        for (const bitmap_color &entry : xar_elements(window->bitmap_colors))
            found.push_back({entry.first, entry.last});
        return found;
    }
    using range = std::array<int, 2>;
};

TEST_F(ColourRamps, FollowEachOtherAsFarAsTheyFit) {
    const color colors[] = {*get_default_color(), rgb(1, 0, 0), rgb(0.5, 0, 0)};
    create_bitmap_color_info(colors, 3);
    EXPECT_THAT(ranges(), ElementsAre(range{18, 36}, range{37, 46}, range{47, 56}));
    device().picture_ramps = 2;
    create_bitmap_color_info(colors, 3);
    EXPECT_THAT(ranges(), ElementsAre(range{18, 36}, range{37, 46}, range{37, 46}));
    device().picture_ramps = -1;
    create_bitmap_color_info(colors, 3);
    EXPECT_THAT(ranges(), ElementsAre(range{18, 36}, range{18, 36}, range{18, 36}));
    set_graphics_type(0);
    EXPECT_EQ(get_bitmap_color_limit(), 14);
}

TEST_F(ColourRamps, AreTranslatedToThoseOfTheColourMap) {
    color *colors = list_of({*get_default_color(), rgb(1, 0, 0)});
    set_viewport_colors(colors, get_shading_color_info());
    create_bitmap_color_info(colors, 2);
    int first, last;
    get_intensity_range(colors[1].color_id, &first, &last);

    std::vector<int> table(logical_color_count, -1);
    const auto same = [](graph_window *, int index) { return index; };
    form_bitmap_color_trans(window, same, table.data());
    EXPECT_EQ(table[17], 17);
    EXPECT_EQ(table[37], first);
    EXPECT_EQ(table[40], first + 3);

    set_bitmap_color_info(window, 1, nullptr, 37, 55); // a longer ramp has the same ends
    form_bitmap_color_trans(window, same, table.data());
    EXPECT_EQ(table[37], first);
    EXPECT_EQ(table[55], last);
    xar_free(&colors);
}

TEST_F(ColourRamps, StandInThePicturesColourMapWithThoseOfWireframes) {
    color *colors = list_of({rgb(0, 0, 1)});
    color_mgr_register_color(get_default_color(), get_wireframe_color_info()); // of another viewport
    set_viewport_colors(colors, get_wireframe_color_info());
    const bitmap_color entries[] = {{rgb(1, 0, 0), 18, 28}, {rgb(0, 1, 0), 29, 29}, {*get_rainbow_color(), 30, 40}};
    init_bitmap_colors(window, entries, 3);
    window->bitmap.has_wireframe = 1;

    vector map[picture_map_size];
    std::vector<int> table(logical_color_count);
    EXPECT_EQ(form_bitmap_colors_rgb(window, map, table.data()), 43);
    EXPECT_THAT(map[18], ElementsAre(0, 0, 0));
    EXPECT_THAT(map[23], ElementsAre(0.5, 0, 0));
    EXPECT_THAT(map[29], ElementsAre(0, 1, 0)); // a ramp of one entry
    EXPECT_THAT(map[40], ElementsAre(1, 0, 1));
    EXPECT_THAT(map[41], ElementsAre(0, 0, 1));
    int draw, dim;
    get_colormap_draw_index(colors[0].color_id, &draw, &dim);
    EXPECT_EQ(table[draw], 41);
    EXPECT_EQ(table[dim], 42);
    xar_free(&colors);
}

TEST_F(ColourRamps, LeaveOutColoursUntilTheyFitIntoAPicture) {
    device().picture_ramps = 100;
    const color_info *const shading = get_shading_color_info();
    color *colors = list_of({*get_default_color(), rgb(1, 0, 0), rgb(0, 0, 1)}), *saved;
    set_viewport_colors(colors, get_shading_color_info());
    create_bitmap_color_info(colors, 3);
    set_bitmap_color_info(window, 2, nullptr, 246, 255);
    setup_shading_viewport_colors(window, &saved);
    EXPECT_EQ(saved, nullptr);

    set_bitmap_color_info(window, 2, nullptr, 247, 256);
    setup_shading_viewport_colors(window, &saved);
    EXPECT_EQ(get_viewport_colors(nullptr, shading), 2);
    EXPECT_EQ(ranges().size(), 2u);
    restore_viewport_shading_colors(0, &saved);
    EXPECT_EQ(saved, nullptr);
    EXPECT_EQ(get_viewport_colors(nullptr, shading), 3);
    const int id = find_rgb_color_id(&colors[2], shading, nullptr);
    EXPECT_EQ(shading->slots[id].uses, 1);
    xar_free(&colors);
}

} // namespace
