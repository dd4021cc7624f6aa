#include "graphics/random_lists.h"

#include "graphics/screen/x11/started_toolkit.h"

TEST(RandomListsOnScreen, ShowWhatIsDrawnDirectly) {
    const auto work = [](started_toolkit &toolkit) {
        const auto take_picture = [&] {
            const int width = toolkit.base->device->width;
            const std::vector<int> pixels = toolkit.picture_above_messages();
            toolkit.base->functions.clear_window(toolkit.base);
            return picture{width, static_cast<int>(pixels.size()) / width, {pixels.begin(), pixels.end()}};
        };
        random_lists(toolkit.base, true, take_picture).expect_same_pictures(1, 40);
    };
    for (const int type : {int{graphics_types::x_windows}, int{graphics_types::xgl}})
        on_toolkit(true_color_server, work, type);
}

// Where it can't, the toolkit does it.
TEST(RandomListsOnScreen, LookTheSameWhenTheDeviceMapsThem) {
    const dl_display_call draw{.function = [](std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t,
                                              std::intptr_t) -> std::intptr_t {
                                   graph_window *const window = get_current_window_address();
                                   const vector low = {300, 300, 20}, high = {600, 500, -50};
                                   set_color(color_white);
                                   putlin(window, low, high);
                                   draw_box(window, low, high);
                                   draw_filled_circle(window, high, 60, 2);
                                   return 1;
                               },
                               .user_data = 0,
                               .arguments = {}};
    const auto work = [&](started_toolkit &toolkit) {
        view *shown;
        get_current_view_and_object(&shown, nullptr);
        for (const double nearness : {0.0, -0.0005}) {
            get_transform_matrix4(shown->view_matrix, 0.2);
            shown->view_matrix[11] = nearness;
            kov_dl_create(shown->view_matrix, shown, 2, dl_kind::from_all_sides, 0, &draw);
            std::vector<int> pictures[2];
            for (const int by_device : {0, 1}) {
                set_hardware_wireframe_status(by_device);
                toolkit.base->functions.clear_window(toolkit.base);
                kov_dl_display(2, 0, shown, shown->view_matrix);
                pictures[by_device] = toolkit.picture_above_messages();
            }
            int different = 0;
            for (std::size_t i = 0; i < pictures[0].size(); ++i)
                different += pictures[0][i] != pictures[1][i];
            EXPECT_LT(different, 50) << nearness;
            EXPECT_GT(std::ranges::count(pictures[1], started_toolkit::color_of(color_white)), 4000);
        }
    };
    on_toolkit(true_color_server, work, graphics_types::xgl);
}
