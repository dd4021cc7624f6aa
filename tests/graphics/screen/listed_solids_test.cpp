// Solids that display lists hold, among lines.
#include "graphics/screen/colored_area.h"

#include "graphics/back_end.h"
#include "graphics/displaylist/list_lookup.h"
#include "graphics/draw/colours/bitmap_ramps.h"
#include "graphics/draw/colours/slots.h"
#include "graphics/draw_primitives.h"
#include "graphics/named_functions.h"
#include "graphics/solids.h"
#include "graphics/view_calls.h"
#include "graphics/window_parts.h"
#include "math/matrix4.h"
#include "math/outlines.h"

#include <cmath>

namespace {

// Ties a triangle item of a list to the solid it stands for. shade_listed gets a pointer 16 bytes
// past the start of this struct, which is where body lies, and steps back by that amount, so
// header must stay first and keep its size.
struct listed_solid {
    char header[16]; // nobody reads it
    solid *body;
    int material;
};

// Bound to shade_triangles by the test. It sets one material for both sides before write_block
// sends the solid, since the material must be current when the solid is drawn.
int shade_listed(graph_window *window, const double *, double, double, int, const void *triangles, int *) {
    const auto &shown = *reinterpret_cast<const listed_solid *>(static_cast<const char *>(triangles) - 16);
    const int sides[] = {shown.material, shown.material};
    window->functions.set_cur_material(window, sides);
    shown.body->write_block(window);
    return 0;
}
// The box has to enclose what the list draws: cubes around z = 150 and z = -150, and the line at x
// = 350.
int outline_of_model(std::intptr_t, double *box) {
    const outline model = {300, 200, -300, 800, 700, 300};
    copy_outline(model, box);
    return 1;
}

// The eye looks at the middle of the window.
void look_from(double distance, view *shown, const graph_window *window) {
    shown->offset_x = window->canvas.world_width / 2;
    shown->offset_y = window->canvas.world_height / 2;
    const vector to_eye = {-shown->offset_x, -shown->offset_y, -distance}, back = {shown->offset_x, shown->offset_y, 0};
    matrix4 perspective, moved_back;
    get_translation_matrix4(to_eye, shown->view_matrix);
    copy_matrix4(nullptr, perspective);
    // Points are rows here, so w becomes -z / distance after the shift by to_eye. With a distance
    // of 1000, a point at z = 0 gets w = 1 and keeps its size, while one at z = 150 gets 0.85 and
    // grows.
    perspective[11] = -1 / distance;
    perspective[15] = 0;
    get_translation_matrix4(back, moved_back);
    matrix4_x_matrix4(shown->view_matrix, perspective, shown->view_matrix);
    matrix4_x_matrix4(shown->view_matrix, moved_back, shown->view_matrix);
}

// Halfway between the ends of the line in draw_blocks; change them together.
constexpr vector middle_of_line = {350, 550, 0};
std::vector<shaded_block> blocks;
// Callback that fills the list. It reads the global blocks, which must therefore be set before
// kov_dl_create, and records them in their order there.
std::intptr_t draw_blocks(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    graph_window *const window = get_current_window_address();
    for (const shaded_block &block : blocks)
        kov_dl_record_item(window, dl_triangle_block, &block);
    set_color(color_white);
    const vector from = {350, 450, 0}, to = {350, 650, 0};
    putlin(window, from, to);
    return 1;
}

struct pixel_place {
    int x, from_below;
};
pixel_place place_of(const vector point, const graph_window *window, const view *shown) {
    vector seen;
    point_x_matrix4(shown->view_matrix, point, seen);
    point_x_matrix4(window->pan_zoom_pixel, seen, seen);
    // A negative y scale means that pixel rows count from the top. In a window 600 high, row 200
    // then becomes 399 from below.
    const bool y_runs_down = window->pan_zoom_pixel[5] < 0;
    return {static_cast<int>(seen[0]), static_cast<int>(y_runs_down ? window->device->height - 1 - seen[1] : seen[1])};
}

// The red cube stands before a part of the green one, whichever of them was drawn first.
void show_cubes(const started_toolkit &toolkit, view *shown) {
    graph_window *const window = toolkit.base;
    color materials[] = {*get_default_color(), *get_default_color()};
    // Leaves only red in the first material and only green in the second, so that each cube can be
    // found by its colour.
    materials[0].green = materials[0].blue = materials[1].red = materials[1].blue = 0;
    for (color &one : materials)
        one.color_id = color_mgr_register_color(&one, get_shading_color_info());
    create_bitmap_color_info(materials, 2);
    solid cube(100);
    const vector origin = {0, 0, 0}, front = {520, 520, 150}, back = {560, 540, -150};
    add_cube(&cube, origin, 50);
    listed_solid red = {{}, &cube, materials[0].color_id}, green = {{}, &cube, materials[1].color_id};
    const auto block_at = [](listed_solid *one, const vector place) {
        return shaded_block{1, 1, {1, 0, 0, 0, 1, 0, 0, 0, 1, place[0], place[1], place[2]}, {}, one};
    };
    for (const bool is_far_first : {false, true}) {
        SCOPED_TRACE(is_far_first);
        blocks = {block_at(&red, front), block_at(&green, back)};
        if (is_far_first) std::swap(blocks[0], blocks[1]);
        const dl_display_call call{draw_blocks, 0, {}};
        // Both passes use list 5, so the earlier recording has to go before the other order is
        // recorded.
        kov_dl_delete(5, 0, shown);
        kov_dl_create(shown->view_matrix, shown, 5, dl_kind::from_all_sides, 0, &call);
        window->functions.start_rendering(window, 1);
        kov_dl_display(5, 0, shown, shown->view_matrix);
        window->functions.finish_rendering(window);
        const colored_area near_one(toolkit, red_byte), far_one(toolkit, green_byte);
        const pixel_place expected = place_of(front, window, shown);
        EXPECT_NEAR(near_one.x, expected.x, 4);
        EXPECT_NEAR(near_one.y, expected.from_below, 4);
        EXPECT_GT(far_one.count, 50);
        // The cubes are equally large. If the one drawn last simply covered the other, green would
        // win in one of the two passes and this would fail.
        EXPECT_LT(far_one.count, near_one.count / 2);
        const pixel_place of_line = place_of(middle_of_line, window, shown);
        EXPECT_EQ(toolkit.color_at(of_line.x, window->device->height - 1 - of_line.from_below),
                  started_toolkit::color_of(color_white));
    }
}

} // namespace

TEST(ListedSolids, StandBeforeEachOtherAmongLines) {
    on_each_toolkit(true_color_server, [](started_toolkit &toolkit) {
        bound::shade_triangles.rebind(shade_listed);
        bound::get_solid_outline.rebind(outline_of_model);
        bound::in_shaded_mode.rebind(+[] { return 1; });
        view *shown = nullptr;
        get_current_view_and_object(&shown, nullptr);
        show_cubes(toolkit, shown);
        // Changes the view itself, so the second call repeats the checks in perspective after the
        // first has used the view as it was.
        look_from(1000, shown, toolkit.base);
        show_cubes(toolkit, shown);
    });
}
