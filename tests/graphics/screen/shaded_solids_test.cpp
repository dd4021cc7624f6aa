// The calls with which applications shade solids, in the order of graphics/shaded_solids.h.
#include "graphics/screen/colored_area.h"

#include "graphics/shaded_solids.h"
#include "graphics/solids.h"
#include "math/matrix4.h"

namespace {

constexpr double half = 60;

struct shaded_cube {
    solid body{2 * half};
    int material;

    shaded_cube() {
        const vector origin = {0, 0, 0};
        add_cube(&body, origin, half);
        color *colors = xar_alloc<color>(1, 1);
        colors[0] = *get_default_color();
        colors[0].green = colors[0].blue = 0;
        EXPECT_EQ(set_shading_colors(&colors), 1);
        // The id is copied out before the colours are freed; the cube keeps nothing else of them.
        material = colors[0].color_id;
        xar_free(&colors);
    }
};

enum class kind { still, turning };

// Draws one frame by either of two pairs of calls, which must match: a start with its finish, or
// initialize_hardware with a reset. The outline reaches twice as far as the cube, so its faces lie
// well inside.
void draw(graph_window *window, shaded_cube &cube, const matrix4 view, kind drawn) {
    const outline box = {-2 * half, -2 * half, -2 * half, 2 * half, 2 * half, 2 * half};
    drawn == kind::still ? gfn_start_render(window, 1) : initialize_hardware(window);
    set_hardware_outline(box, view);
    load_hardware_data(window, get_graph_fn_ptr(window)->init_window, view, nullptr);
    const int sides[] = {cube.material, cube.material};
    gfn_set_cur_material(window, sides);
    cube.body.write_block(window);
    drawn == kind::still ? gfn_finish_render(window) : gfn_reset_window(window);
}

// Areas grow with the square of lengths. A scale of 0.5 expects a quarter of the pixels, give or
// take 0.025, around the same centre within 3 pixels.
void expect_scaled(const colored_area &seen, const colored_area &other, double scale) {
    EXPECT_NEAR(double(seen.count) / other.count, scale * scale, 0.05 * scale);
    EXPECT_NEAR(seen.x, other.x, 3);
    EXPECT_NEAR(seen.y, other.y, 3);
}

void show_cube(started_toolkit &toolkit) {
    graph_window *const window = toolkit.base;
    shaded_cube cube;
    const vector middle = {window->canvas.world_width / 2, window->canvas.world_height / 2, 0};
    matrix4 to_middle;
    get_translation_matrix4(middle, to_middle);
    draw(window, cube, to_middle, kind::still);
    const colored_area still(toolkit, red_byte);
    const double edge = 2 * half * window->pan_zoom_pixel_scale;
    EXPECT_GT(still.count, edge * edge);

    init_dynamic_graphics(window, 8, nullptr);
    // The first frame is drawn elsewhere on purpose. If any of it stayed, the count would rise and
    // the centre would shift.
    for (const double x : {0.0, middle[0]}) {
        to_middle[12] = x;
        draw(window, cube, to_middle, kind::turning);
    }
    expect_scaled({toolkit, red_byte}, still, 1);
    reset_dynamic_graphics(window, 8);

    constexpr double distance = 2000; // at which things are as large as without perspective
    matrix4 seen;
    // Twice the distance gives z = -4000 and thus w = 2, which halves the cube. The shift to the
    // middle comes after the perspective, so the centre stays where it was.
    const vector from_eye = {0, 0, -2 * distance};
    get_translation_matrix4(from_eye, seen);
    const matrix4 perspective = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, -1 / distance, 0, 0, 0, 0};
    matrix4_x_matrix4(seen, perspective, seen);
    matrix4_x_matrix4(seen, to_middle, seen);
    view *shown = nullptr;
    get_current_view_and_object(&shown, nullptr);
    // The view gets the same matrix and offsets that draw is given, before the frame starts.
    copy_matrix4(seen, shown->view_matrix);
    shown->offset_x = middle[0];
    shown->offset_y = middle[1];
    set_window_near_clip_plane(window, 0);
    set_window_z_clipping(window, 1);
    draw(window, cube, seen, kind::still);
    expect_scaled({toolkit, red_byte}, still, 0.5);
}

} // namespace

TEST(ShadedSolids, StandStillTurnAndShrinkWithTheirDistance) {
    on_each_toolkit(true_color_server, show_cube);
}
