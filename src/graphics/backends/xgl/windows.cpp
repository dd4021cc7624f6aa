// XGL windows and what belongs to them: a raster on the X window, a context, a line pattern, and a picture in memory
// for software shading.
#include "graphics/backends/shading.h"
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/xgl/device_functions.h"
#include "graphics/colours.h"
#include "graphics/input.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

namespace {

// --- what devices can do ---

struct known_device {
    std::string_view name;
    bool is_whole_name;
    smi_device_caps caps;
};
constexpr known_device known_devices[] = {
    {"Sun:LEO", true, {1, 1, 1, 0, 1, 1, 0, 1}},      {"Sun:SX", true, {0, 0, 0, 0, 0, 0, 0, 1}},
    {"Sun:GT", true, {1, 1, 1, 0, 1, 1, 0, 1}},       {"Sun:GS", true, {0, 0, 0, 0, 0, 0, 0, 1}},
    {"E&S:Freedom", false, {1, 1, 0, 0, 1, 0, 0, 0}}, {"Kov:Xlib", true, {0, 0, 0, 0, 0, 1, 1, 0}},
};
constexpr std::string_view blends_on_demand = "Sun:LEO";

bool is_set(const char *variable) {
    return std::getenv(variable) != nullptr;
}

smi_device_caps caps_by_environment() {
    return {
        .degammas_background = is_set("SMI_DEV_DEGAMMA_BG"),
        .degammas_materials = is_set("SMI_DEV_DEGAMMA_MATL"),
        .lacks_facet_normals = is_set("SMI_DEV_NO_FACET_NORMS"),
        .batches_strips = is_set("SMI_DEV_BATCH_TRISTRIP"),
        .smooths_lines = is_set("SMI_DEV_AALINES"),
        .transparency = is_set("SMI_DEV_TRANSPARENCY"),
        .blended_transparency = is_set("SMI_DEV_BLEND_TRANSPARENCY"),
        .lifts_edges_in_vdc = is_set("SMI_DEV_VDC_OVERLAY"),
    };
}

smi_device_caps choose_caps(std::string_view device) {
    const auto is_it = [device](const known_device &known) {
        return known.is_whole_name ? device == known.name : device.find(known.name) != device.npos;
    };
    const auto found = std::ranges::find_if(known_devices, is_it);
    smi_device_caps caps =
        found == std::end(known_devices) || is_set("SMI_DEV_OVERRIDE") ? caps_by_environment() : found->caps;
    if (device == blends_on_demand && !is_set("SMI_DEV_OVERRIDE"))
        caps.blended_transparency = is_set("SMI_DEV_BLEND_TRANSPARENCY");
    if (get_show_shaded_edges()) caps.batches_strips = 0;
    return caps;
}

// --- rasters and contexts ---

bool has_place(const window_canvas &canvas) {
    return canvas.world_width != 0 && canvas.world_height != 0 && canvas.width != 0 && canvas.height != 0;
}

void map_pixels(smi_window_info &info) {
    const std::vector<std::uint32_t> &pixels = smi_pixels_of_indices();
    xgl_object *map = nullptr;
    xgl_object_get(info.raster, xgl_color_map, &map);
    xgl_object_set(map, {{xgl_x_colormap, static_cast<int>(info.resources->colors->standard.colormap)},
                         {xgl_map_size, static_cast<int>(pixels.size())}});
    xgl_object_set(info.raster, {{xgl_pixel_mapping, pixels}});
}

void make_context(graph_window *window, smi_window_info &info) {
    constexpr double deep_buffer = 1.6e7;
    std::array<double, 3> most{};
    xgl_object_get(info.raster, xgl_max_coordinates, &most);
    info.deepest = most[2];
    info.near_fraction = info.deepest > deep_buffer ? 0.002 : 0.02;
    info.context = xgl_object_create(smi_sys_state(), xgl_kind::context, nullptr, {{xgl_device, info.raster}});
    smi_show_whole_window(info);
    info.line_pattern = xgl_object_create(smi_sys_state(), xgl_kind::line_pattern, nullptr, {});
    xgl_object_get(info.context, xgl_model_transform, &info.model_transform);
    xgl_object_get(info.context, xgl_view_transform, &info.view_transform);
    if (!smi_has_rgb()) map_pixels(info);
    xgl_object_get(info.context, xgl_new_frame_action, &info.new_frame_action);
    xgl_object_get(info.context, xgl_hidden_surfaces, &info.hidden_surfaces);

    info.caps = choose_caps(smi_get_inq_info()->name);
    if (info.caps.batches_strips) window->functions.write_strip = smi_write_strip_batched;
    if (info.caps.transparency || info.caps.blended_transparency)
        xgl_object_set(info.context, {{xgl_transparency_method,
                                       info.caps.blended_transparency ? xgl_mix_colors : xgl_leave_out_pixels}});
    const xgl_color lines = smi_color_of_entry(info, x_get_map_of(info.resources, color_geometry));
    xgl_object_set(info.context, {{xgl_line_color, lines}});
}

int create_raster_and_context(graph_window *window) {
    smi_window_info &info = smi_info(window);
    if (!has_place(window->canvas) || info.width <= 0 || info.height <= 0) return -1;
    const xgl_window shown = {info.display, x_get_current_screen_number(), info.window};
    info.raster = xgl_object_create(smi_sys_state(), xgl_kind::window_raster, &shown,
                                    {{xgl_color_type, smi_has_rgb() ? xgl_rgb : xgl_indexed}});
    info.memory = xgl_object_create(smi_sys_state(), xgl_kind::memory_raster, nullptr,
                                    {{xgl_color_type, xgl_rgb}, {xgl_depth, 32}});
    make_context(window, info);
    const int ramp = get_default_color_ramp_size();
    smi_define_mat_entry(window, shade_region_start() + ramp, ramp, get_default_color(), 0);
    smi_initialize_lights(info);
    smi_new_frame(info);
    xgl_context_post(info.context, 0);
    return 0;
}

void delete_context(smi_window_info &info) {
    for (xgl_object **object : {&info.context, &info.raster, &info.line_pattern, &info.memory}) {
        xgl_object_destroy(*object);
        *object = nullptr;
    }
}

// Whichever window is asked, the pick may lie in one of XGL, where y runs up.
void leave_to_x11(graph_window *window) {
    x11_get_graph_funcs(&window->functions);
    window->functions.get_buttons_pointers = smi_get_buttons_pointers;
}

int create_by_x11(graph_window *window, int id, const wchar_t *title, int kind, const double *canvas) {
    leave_to_x11(window);
    return x11_create_window(window, id, title, kind, canvas);
}

} // namespace

window_info *smi_allocate_window_info(graph_window *) {
    return new smi_window_info;
}

int smi_create_window(graph_window *window, int id, const wchar_t *title, int kind, const double *canvas) {
    constexpr int left_to_x11[] = {window_kind::messages,    window_kind::palette,
                                   window_kind::question,    window_kind::conversion,
                                   window_kind::not_entered, 9,
                                   window_kind::text_tool,   11};
    smi_trace(__func__);
    if (!smi_sys_state() || std::ranges::count(left_to_x11, kind))
        return create_by_x11(window, id, title, kind, canvas);
    const int problem =
        x11_create_window_(window, title, kind, canvas, x_get_curr_display(), x11_get_parent_window(window), 1);
    if (problem) return problem;
    window->has_device_window = 0;
    if (create_raster_and_context(window) == 0) return 0;
    // Without a size there is nothing for XGL to draw in.
    leave_to_x11(window);
    window->has_device_window = 1;
    return 0;
}

// X11 draws in windows that stand in others. Such a window gets its place counted from the lower edge of its parent.
int smi_create_sub_window(graph_window *window, int parent_id) {
    smi_trace(__func__);
    const window_info *const parent = xwn_get_vd_id(parent_id);
    if (!parent) return -1;
    leave_to_x11(window);
    window->canvas.y = parent->height - window->canvas.y - window->canvas.height;
    return x11_create_sub_window(window, parent_id);
}

int smi_delete_window(graph_window *window) {
    smi_trace(__func__);
    if (!window) return -1;
    if (smi_has_context(window)) {
        smi_flush_batch();
        delete_context(smi_info(window));
    }
    return x11_delete_window(window);
}

int smi_resize_window(graph_window *window) {
    smi_trace(__func__);
    if (!has_place(window->canvas)) return -1;
    x11_resize_window(window);
    smi_window_info &info = smi_info(window);
    xgl_window_raster_resize(info.raster);
    smi_fit_viewport(info);
    return 0;
}

// The origin of an XGL window is its lower left corner.
int smi_bottom_left(graph_window *, double *corner) {
    smi_trace(__func__);
    std::fill_n(corner, 3, 0.0);
    return 0;
}
int smi_top_right(graph_window *window, double *corner) {
    smi_trace(__func__);
    corner[0] = window->canvas.width;
    corner[1] = window->canvas.height;
    corner[2] = 0;
    return 0;
}

int smi_get_buttons_pointers(graph_window *window, int *picked_window, double *pick, int *picked, int *inside,
                             int *code, int *state, const wchar_t **keys, menu_row *item, resize_record **resize,
                             input_event *event) {
    const int answer =
        x11_get_buttons_pointers(window, picked_window, pick, picked, inside, code, state, keys, item, resize, event);
    if (*picked_window < 0 || !is_window_id_valid(*picked_window)) return answer;
    const graph_window *const found = get_window_address(*picked_window);
    if (!smi_has_context(found)) return answer;
    const double height = found->pixel_outline[4] - found->pixel_outline[1];
    pick[1] = height - pick[1];
    if (event->kind == event_mouse) event->mouse.y = height - event->mouse.y;
    return answer;
}

// Pictures.

static int color_of_picture(graph_window *window, int index) {
    const resource_set *const set = window->device->resources;
    int packed, pixel;
    x_get_color_cache(set, x_get_map_of(set, index), &packed, &pixel);
    const unsigned word = smi_has_rgb() ? packed : smi_index_of_pixel(pixel);
    if (!smi_has_rgb() || !smi_info(window).caps.degammas_background)
        return static_cast<int>((word & 0xFF) << 16 | (word & 0xFF00) | (word >> 16 & 0xFF));
    float rgb[3];
    for (int i = 0; i < 3; ++i)
        rgb[i] = static_cast<float>(word >> (16 - 8 * i) & 0xFF) / 255;
    smi_degamma_bg_color(rgb);
    const auto part = [&](int i) { return static_cast<int>(rgb[i] * 255); };
    return part(2) << 16 | part(1) << 8 | part(0);
}

int smi_bitmap(graph_window *window, const int *area) {
    smi_trace(__func__);
    const window_bitmap &shaded = window->bitmap;
    const smi_window_info &info = smi_info(window);
    if (!shaded.rows) return 0;
    const int whole[] = {0, 0, shaded.column_count - 1, shaded.row_count - 1};
    const int *const wanted = area ? area : whole;
    const int x0 = std::max(wanted[0], 0), y0 = std::max(wanted[1], 0);
    const int x1 = std::min({wanted[2], whole[2], info.width - 1}),
              y1 = std::min({wanted[3], whole[3], info.height - 1});
    if (x0 > x1 || y0 > y1) return 0;

    int colors[256] = {};
    form_bitmap_color_trans(window, color_of_picture, colors);
    const int width = x1 - x0 + 1, height = y1 - y0 + 1;
    xgl_object_set(info.memory, {{xgl_width, width}, {xgl_height, height}});
    std::uint32_t *pixels = nullptr;
    xgl_object_get(info.memory, xgl_memory_pixels, &pixels);
    for (int y = y0; y <= y1; ++y) // the lowest row comes first
        std::transform(shaded.rows[y] + x0, shaded.rows[y] + x1 + 1, pixels + static_cast<std::size_t>(y1 - y) * width,
                       [&](unsigned char value) { return static_cast<std::uint32_t>(colors[value]); });
    xgl_context_copy_raster(info.context, info.memory, {0, 0, width, height}, x0, info.height - y1 - 1);
    return 0;
}

int smi_window_bitmap_write(graph_window *window, const kovimage *image, int x, int y, const int *area) {
    smi_trace(__func__);
    const smi_window_info &info = smi_info(window);
    xgl_context_post(info.context, 0); // what was drawn before lies below
    XSetClipMask(info.display, info.gc(gc_drawing), 0);
    return x11_window_bitmap_write(window, image, x, y, area);
}

int smi_put_image_to_window(graph_window *window, const image *picture, const int *area, const int *offset) {
    smi_trace(__func__);
    const smi_drawing_by_x11 drawing(window);
    XSetClipMask(window->device->display, window->device->gc(gc_drawing), 0);
    return x11_put_image_to_window(window, picture, area, offset);
}

// What is read is what the window shows, with all that was drawn until now.
int smi_window_bitmap_read(graph_window *window, const int *area, kovimage *image) {
    smi_trace(__func__);
    smi_flush_batch();
    xgl_context_post(smi_info(window).context, 0);
    return x11_window_bitmap_read(window, area, image);
}
int smi_get_color_byte(graph_window *window, unsigned char *byte, int first) {
    if (first) {
        smi_trace(__func__);
        smi_flush_batch();
        xgl_context_post(smi_info(window).context, 0);
    }
    return x11_get_color_byte(window, byte, first);
}

int smi_shade_save(graph_window *, int file) {
    smi_trace(__func__);
    const window_info *const info = xwn_get_vd_id(kov_get_current_window());
    return info ? x11_hard_shade_save(file, x_get_curr_display(), info->window) : 0;
}
int smi_shade_restore(graph_window *, int file) {
    smi_trace(__func__);
    const window_info *const info = xwn_get_vd_id(kov_get_current_window());
    return info && !x11_hard_shade_restore(file, x_get_curr_display(), info->window);
}
