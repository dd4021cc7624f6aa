/*
 * Compares pictures of display lists with pictures of the same drawing made another way, on
 * windows of a started toolkit. Random lists are handed a callback that takes a picture and clears
 * the window, and do the comparing themselves. The fixture instead records fixed lists and plays
 * each one twice, with the hardware wireframe status off and on, then counts the pixels that
 * differ. The view matrix has to be set before a list is recorded, because recording and display
 * both take it.
 */
#include "graphics/random_lists.h"

#include "graphics/named_functions.h"
#include "graphics/screen/x11/started_toolkit.h"
#include "math/outlines.h"

static void on_each_device(const std::function<void(random_lists &)> &work) {
    on_each_toolkit(true_color_server, [&](started_toolkit &toolkit) {
        // The pixels are read before the window is cleared, so each picture starts from an empty
        // window. The height follows from the count: 320000 pixels at a width of 800 are 400 rows.
        const auto take_picture = [&] {
            const int width = toolkit.base->device->width;
            const std::vector<int> pixels = toolkit.picture_above_messages();
            toolkit.base->functions.clear_window(toolkit.base);
            return picture{width, static_cast<int>(pixels.size()) / width, {pixels.begin(), pixels.end()}};
        };
        random_lists lists(toolkit.base, true, take_picture);
        work(lists);
    });
}

TEST(RandomListsOnScreen, ShowWhatIsDrawnDirectly) {
    on_each_device([](random_lists &lists) { lists.expect_same_pictures(1, 40); });
}

TEST(RandomListsOnScreen, LeaveNothingOfArcsThatAreErased) {
    on_each_device([](random_lists &lists) { lists.expect_nothing_left_of_arcs(1, 40); });
}

// Where the device can't map a list, the toolkit does it.
class ListsOnDevice : public testing::Test {
protected:
    using drawer = std::intptr_t (*)(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t,
                                     std::intptr_t);

    static void record(int list, view *shown, drawer draw) {
        const dl_display_call call{.function = draw, .user_data = 0, .arguments = {}};
        kov_dl_create(shown->view_matrix, shown, list, dl_kind::from_all_sides, 0, &call);
    }

    static void expect_same_picture(int list, view *shown, const started_toolkit &toolkit, int least_white) {
        std::vector<int> pictures[2];
        // The status doubles as the index: pictures[0] is made without the device's mapping,
        // pictures[1] with it.
        for (const int by_device : {0, 1}) {
            set_hardware_wireframe_status(by_device);
            toolkit.base->functions.clear_window(toolkit.base);
            kov_dl_display(list, 0, shown, shown->view_matrix);
            pictures[by_device] = toolkit.picture_above_messages();
        }
        int different = 0;
        for (std::size_t i = 0; i < pictures[0].size(); ++i)
            different += pictures[0][i] != pictures[1][i];
        EXPECT_LT(different, 50);
        // Two empty pictures would agree as well, so enough white must be there.
        EXPECT_GT(std::ranges::count(pictures[1], started_toolkit::color_of(color_white)), least_white);
    }
};

TEST_F(ListsOnDevice, LookTheSameAsWithoutIt) {
    const auto draw = [](auto...) -> std::intptr_t {
        graph_window *const window = get_current_window_address();
        const vector low = {300, 300, 20}, high = {600, 500, -50};
        set_color(color_white);
        putlin(window, low, high);
        draw_box(window, low, high);
        draw_filled_circle(window, high, 60, 2);
        putcirc(window, low, 40, center_mark::none);
        return 1;
    };
    const auto work = [&](started_toolkit &toolkit) {
        view *shown;
        get_current_view_and_object(&shown, nullptr);
        for (const double nearness : {0.0, -0.0005}) {
            SCOPED_TRACE(nearness);
            get_transform_matrix4(shown->view_matrix, 0.2);
            // This element adds depth to w. At -0.0005, z = 20 adds -0.01 and z = -50 adds 0.025,
            // so sizes depend on depth; at 0 they don't.
            shown->view_matrix[11] = nearness;
            record(2, shown, draw);
            expect_same_picture(2, shown, toolkit, 4000);
        }
    };
    on_toolkit(true_color_server, work, graphics_types::xgl);
}

TEST_F(ListsOnDevice, KeepTheirDepthInsideOthersInZoomedWindows) {
    const auto outline_of_model = [](std::intptr_t, double *box) {
        const outline model = {300, 300, -200, 800, 700, 200};
        copy_outline(model, box);
        return 1;
    };
    const auto draw = [](auto...) -> std::intptr_t {
        graph_window *const window = get_current_window_address();
        // The line is a diagonal through the box, so its ends meet two corners only if both are
        // mapped with the same depth.
        const vector low = {530, 430, 200}, high = {560, 460, -200}, left = {530, 460, 200}, right = {560, 430, -200};
        set_color(color_white);
        draw_box(window, low, high); // which the toolkit maps
        putlin(window, left, right);
        return 1;
    };
    const auto attach = [](auto...) -> std::intptr_t { return kov_dl_attatch_disp_list(2, 0, nullptr, nullptr); };
    const auto work = [&](started_toolkit &toolkit) {
        bound::get_solid_outline.rebind(+outline_of_model);
        view *shown;
        get_current_view_and_object(&shown, nullptr);
        // Adds a tenth of z to x: the ends at z = 200 and -200 move by 20 and -20, which makes a
        // wrong depth visible as a sideways shift.
        shown->view_matrix[8] = 0.1; // tilted
        window_zoom(8);
        update_window_zoom_params(toolkit.base);
        record(2, shown, draw);
        // List 3 only attaches list 2, which is why that one is recorded first.
        record(3, shown, attach);
        expect_same_picture(3, shown, toolkit, 300);
    };
    on_toolkit(true_color_server, work, graphics_types::xgl);
}
