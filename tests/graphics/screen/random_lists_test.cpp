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
