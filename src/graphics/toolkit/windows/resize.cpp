#include "base/memory_blocks.h"
#include "graphics/input.h"
#include "graphics/menus.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/stroke_text.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/windows/creation.h"
#include "graphics/toolkit/windows/sizes.h"
#include "graphics/tools.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/vectors.h"

#include <algorithm>
#include <vector>

namespace {

constexpr int resize_a_window = 2;
constexpr double most_pixels = 1 << 20;
constexpr double text_columns = 33, text_rows = 28;

// Makes a window the drawing window of its bundle for a while, and leaves the current window as it was.
class borrowed_drawing_window {
public:
    explicit borrowed_drawing_window(graph_window *window)
        : bundle(kov_window_from_drawing_window(window)), drawing(bundle->drawing),
          current(get_window_id(get_current_window_ptr())) {
        bundle->drawing = window;
    }
    ~borrowed_drawing_window() {
        bundle->drawing = drawing;
        if (!is_window_id_valid(current)) return;
        update_stroke_text_tables(get_window_address(current));
        enter_window(get_window_address(current));
    }
    borrowed_drawing_window(const borrowed_drawing_window &) = delete;

private:
    kov_window *bundle;
    graph_window *drawing;
    int current;
};

struct device_box {
    vector lower, upper;
};

// The pixels that show the world: all of them for texts, else as much as keeps the screen's proportions.
device_box find_device_box(graph_window *window) {
    window_canvas &canvas = window->canvas;
    double width = canvas.width, height = canvas.height;
    if (window->kind == window_kind::text_tool) {
        double screen_width, screen_height;
        get_wc_xyres(&screen_width, &screen_height);
        canvas.world_width = width / (screen_width / text_columns);
        canvas.world_height = height / (screen_height / text_rows);
    } else {
        getxyres(&canvas.world_width, &canvas.world_height);
        const double aspect = canvas.world_height / canvas.world_width;
        if (width * aspect < height)
            height = width * aspect;
        else
            width = height / aspect;
    }
    const bool is_upside_down = vol(window->pixel, window->pixel + 4, window->pixel + 8) <= 0;
    if (is_upside_down) return {{0, height, 0}, {width, 0, 0}};
    return {{0, 0, 0}, {width, height, 0}};
}

void update_pixel_matrices(graph_window *window) {
    const device_box device = find_device_box(window);
    const window_canvas &canvas = window->canvas;
    const vector origin = {}, end = {canvas.world_width, canvas.world_height, 0};
    set_drawing_matrices(window->pixel, window->inverse_pixel, origin, end, device.lower, device.upper);
    if (device.lower[1] > 0) { // the picture stands at the bottom of the window
        window->pixel[13] = window->pixel_outline[4];
        window->inverse_pixel[13] = canvas.world_height * window->pixel_outline[4] / device.lower[1];
    }
    bound::resize_bitmap(kov_window_from_drawing_window(window), window->inverse_pixel, origin, end, device.lower,
                         device.upper);
}

void remove_scroll_bar(graph_window *window) {
    graph_window *const bar = window->scroll_bar->window;
    window->scroll_bar->window = nullptr;
    if (bar) delete_window_(bar);
    relmem(&window->scroll_bar);
}

void resize_main_window(graph_window *window, const resize_record &request) {
    const bool had_scroll_bar = window->scroll_bar;
    if (had_scroll_bar) remove_scroll_bar(window);
    window_canvas &canvas = window->canvas;
    canvas.width = request.width;
    canvas.height = request.height;
    canvas.x = request.x;
    canvas.y = request.y;
    window->functions.resize_window(window);
    store_pixel_outline(window->id, canvas.width, canvas.height);
    update_pixel_matrices(window);
    window->bitmap_color_words[1] = 0;

    const borrowed_drawing_window borrowed(window);
    update_window_zoom_params(window);
    update_stroke_text_tables(window);
    if (had_scroll_bar && window->kind == window_kind::text_tool) {
        init_txttool_scrollbar(window);
        display_msg_scroll_bar(window);
    }
    if (window->state_words[1]) {
        bound::shrink_window_disp_txt(kov_window_from_drawing_window(window));
        clear_window_only(window);
    } else {
        clear_window_(window);
    }
    if (request.redraw && window->refresh) window->refresh(window);
}

// Other windows keep their size: they are made again on the device, with the windows inside them.
void make_again(graph_window *window) {
    std::vector<graph_window *> children;
    for (graph_window *child = get_first_window(); child; child = child->next)
        if (child != window && child->parent_id == window->id) children.push_back(child);
    for (graph_window *const child : children)
        child->functions.delete_window(child);
    window->functions.delete_window(window);
    window->functions.create_window(window, window->id, window->title, window->kind, &window->canvas.world_width);
    for (graph_window *const child : children)
        if (child->functions.create_sub_window(child, child->parent_id) == 0 && child->refresh) child->refresh(child);
    const borrowed_drawing_window borrowed(window);
    if (window->refresh) window->refresh(window);
}

} // namespace

int resize_window(const resize_record *request) {
    if (request->kind != resize_a_window || !is_window_id_valid(request->id)) return 0;
    // A window without pixels has no matrices, nor has one that no screen can hold.
    const auto is_possible = [](double pixels) { return pixels >= 1 && pixels <= most_pixels; };
    if (!is_possible(request->width) || !is_possible(request->height)) return 0;
    graph_window *const window = get_window_address(request->id);
    const busy_device busy(window);
    if (window->is_main_window)
        resize_main_window(window, *request);
    else
        make_again(window);
    return 1;
}
