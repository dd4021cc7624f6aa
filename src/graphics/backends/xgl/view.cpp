// How an XGL window sees the model: matrices, clipping, the section plane, depth cueing, and the lift of edges over
// shaded faces.
#include "graphics/backends/xgl/device_functions.h"
#include "graphics/draw_primitives.h"
#include "graphics/view_calls.h"
#include "math/matrix4.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int sides = xgl_clip_sides, all_planes = xgl_clip_sides | xgl_clip_near | xgl_clip_far;
constexpr double endless = 1e24;

void write(xgl_object *transform, const double *matrix) {
    float elements[16];
    matrix4_double_float(matrix, elements);
    xgl_transform_write(transform, elements);
}

// --- depth cueing ---

struct cue_range {
    std::array<double, 2> planes, scales;
};
cue_range range_of(const smi_window_info &info) {
    const double least = info.view.vdc_window[4], most = info.view.vdc_window[5];
    if (info.depth_cue <= 0.5) return {{most, least}, {1, 1 - 1.9 * info.depth_cue}};
    const double shift = (least - most) / 2 * (info.depth_cue - 0.5);
    return {{most + shift, least - shift}, {1, 0.05}};
}

void update_depth_cue(smi_window_info &info) {
    const cue_range range = range_of(info);
    xgl_object_set(info.context, {{xgl_depth_cue_scales, range.scales}, {xgl_depth_cue_planes, range.planes}});
}
void begin_depth_cue(smi_window_info &info) {
    update_depth_cue(info);
    xgl_object_set(info.context, {{xgl_depth_cue_mode, xgl_depth_cue_on}, {xgl_depth_cue_color, smi_background(info)}});
}

// It is for models that are being moved, but not for those that spin in their shading.
void keep_depth_cue(smi_window_info &info) {
    if (info.is_double_buffered && info.depth_cue_wanted && !info.is_spinning) {
        info.depth_cue_applied ? update_depth_cue(info) : begin_depth_cue(info);
        info.depth_cue_applied = 1;
    } else if (info.depth_cue_applied) {
        smi_end_depth_cue(info);
        info.depth_cue_wanted = info.is_spinning = info.depth_cue_applied = 0;
    }
}

// --- matrices ---

void send_matrices(graph_window *window, const double *view, const double *local) {
    smi_window_info &info = smi_info(window);
    if (is_matrix_perspective(view)) return write(info.model_transform, local);
    smi_reset_perspective(info);
    matrix4 product;
    matrix4_x_matrix4(view, get_pzpixel_matrix(window), product);
    write(info.model_transform, product);
}
int set_3d_view(graph_window *window, const double *view, const double *local) {
    smi_flush_batch();
    send_matrices(window, view, local);
    keep_depth_cue(smi_info(window));
    return 0;
}

// --- clipping ---

void begin_z_clipping(smi_window_info &info) {
    info.view.z_clipping = 1;
    xgl_object_set(info.context, {{xgl_vdc_window, info.view.vdc_window},
                                  {xgl_clip_bounds, info.view.clip_window},
                                  {xgl_clip_planes, all_planes}});
}

void end_z_clipping(smi_window_info &info) {
    info.view.z_clipping = 0;
    xgl_box box = info.view.vdc_window;
    box[4] = -endless;
    box[5] = endless;
    xgl_object_set(info.context, {{xgl_vdc_window, box}, {xgl_clip_bounds, box}, {xgl_clip_planes, sides}});
    smi_reset_perspective(info);
}
void show_flat(smi_window_info &info, double left, double right, double bottom, double top) {
    info.view.vdc_window = info.view.clip_window = {left, right, bottom, top, -endless, endless};
    end_z_clipping(info);
}

void clip_to(smi_window_info &info, const xgl_box &box) {
    info.view.vdc_window = info.view.clip_window = box;
    if (info.section_plane) info.view.clip_window[5] += (box[4] - box[5]) * info.section_fraction;
    begin_z_clipping(info);
    if (info.depth_cue_applied) update_depth_cue(info); // it goes from the front of the box to its back
}

// --- edges, which are drawn a little nearer to the eye than their faces ---

void lift_in_vdc(smi_window_info &info, int on) {
    if (!on) return begin_z_clipping(info);
    xgl_box box = info.view.vdc_window;
    const double shift = (box[4] - box[5]) * info.near_fraction;
    box[4] += shift;
    box[5] += shift;
    xgl_object_set(info.context, {{xgl_vdc_window, box},
                                  {xgl_clip_bounds, info.section_plane ? info.view.clip_window : box},
                                  {xgl_clip_planes, sides | xgl_clip_far}});
}
void lift_in_viewport(smi_window_info &info, int on) {
    xgl_box box = info.viewport;
    if (on) {
        box[4] = 0;
        box[5] = (1 - info.near_fraction) * info.deepest;
    }
    xgl_object_set(info.context, {{xgl_dc_viewport, box}});
}

// --- 2D drawings on top ---

void push(smi_window_info &info) {
    info.is_pushed = 1;
    info.view_below = info.view;
    xgl_context_push(info.context, {xgl_hidden_surfaces, xgl_vdc_window, xgl_clip_bounds, xgl_clip_planes,
                                    xgl_model_transform, xgl_view_transform});
}
void pop(smi_window_info &info) {
    info.is_pushed = 0;
    xgl_context_pop(info.context);
    info.view = info.view_below;
}

} // namespace

void smi_reset_perspective(smi_window_info &info) {
    if (info.view.has_perspective) xgl_transform_identity(info.view_transform);
    info.view.has_perspective = 0;
}

void smi_fit_viewport(smi_window_info &info) {
    const double width = info.width, height = info.height;
    info.aspect = height / width;
    info.viewport = {0, width, 0, height, info.deepest * info.near_fraction, info.deepest};
    xgl_object_set(info.context, {{xgl_dc_viewport, info.viewport}});
}
void smi_show_whole_window(smi_window_info &info) {
    smi_fit_viewport(info);
    show_flat(info, 0, info.width, 0, info.height);
}

void smi_end_depth_cue(smi_window_info &info) {
    xgl_object_set(info.context, {{xgl_depth_cue_mode, 0}});
    info.depth_cue = -1;
}

// Matrices.

int smi_load_hardware_matrix(graph_window *window, const double *view, const double *local, double, double, double,
                             double, double, double) {
    smi_trace(__func__);
    return set_3d_view(window, view, local);
}

int smi_set_current_dl_transform(graph_window *window, const double *view, const double *local, double, double, double,
                                 double, double, double) {
    smi_trace(__func__);
    matrix4 product;
    copy_matrix4(view, product);
    if (!is_matrix_perspective(view)) matrix4_x_matrix4(view, window->inverse_pan_zoom_pixel, product);
    return set_3d_view(window, product, local);
}

int smi_reset_hardware_matrix(graph_window *window) {
    smi_trace(__func__);
    if (!smi_has_context(window) || window->id < 0) return 0;
    smi_flush_batch();
    xgl_transform_identity(smi_info(window).model_transform);
    xgl_transform_identity(smi_info(window).view_transform);
    return 0;
}

// Clipping.

int smi_set_viewport(graph_window *window) {
    smi_trace(__func__);
    smi_flush_batch();
    double seen[6]; // in whole pixels, as the viewport is
    std::transform(window->pixel_outline, window->pixel_outline + 6, seen,
                   [](double edge) { return std::round(edge); });
    show_flat(smi_info(window), seen[0], seen[3], seen[1], seen[4]);
    return 0;
}

// Until the next viewport.
int smi_set_hardware_clipping(graph_window *window, const float_point lower_left, const float_point upper_right) {
    smi_trace(__func__);
    smi_flush_batch();
    xgl_object *const context = smi_info(window).context;
    xgl_box box = xgl_object_value_of<xgl_box>(context, xgl_clip_bounds);
    box[0] = lower_left[0];
    box[1] = upper_right[0];
    box[2] = lower_left[1];
    box[3] = upper_right[1];
    xgl_object_set(context, {{xgl_clip_bounds, box}});
    return 0;
}

int smi_set_zclipping(graph_window *window, int on) {
    smi_trace(__func__);
    smi_flush_batch();
    on ? begin_z_clipping(smi_info(window)) : end_z_clipping(smi_info(window));
    return 0;
}
int smi_get_zclipping(graph_window *window) {
    smi_trace(__func__);
    return smi_info(window).view.z_clipping;
}

int smi_set_clipping_ortho(graph_window *window, double near_z, double far_z) {
    smi_trace(__func__);
    smi_flush_batch();
    smi_window_info &info = smi_info(window);
    clip_to(info, {0, double(info.width), 0, double(info.height), far_z, near_z});
    return 0;
}

int smi_set_clipping_persp(graph_window *window, double bottom, double top, double left, double right, double near_z,
                           double far_z) {
    constexpr double world_aspect = 0.84375;
    smi_trace(__func__);
    smi_flush_batch();
    smi_window_info &info = smi_info(window);
    const bool is_high = info.aspect > world_aspect;
    clip_to(info, {-1, is_high ? 1 : 2 * world_aspect / info.aspect - 1, -1,
                   is_high ? 2 * info.aspect / world_aspect - 1 : 1, -1, 1});
    float projection[16] = {};
    projection[0] = static_cast<float>(2 * near_z / (left - right));
    projection[5] = static_cast<float>(2 * near_z / (bottom - top));
    projection[8] = static_cast<float>((left + right) / (right - left));
    projection[9] = static_cast<float>((bottom + top) / (top - bottom));
    projection[10] = static_cast<float>((far_z + near_z) / (far_z - near_z));
    projection[11] = -1;
    projection[14] = static_cast<float>(2 * near_z * far_z / (near_z - far_z));
    xgl_transform_write(info.view_transform, projection);
    info.view.has_perspective = 1;
    return 0;
}

int smi_set_clip_plane(graph_window *window, int, double position, const double *) {
    constexpr double least = 0.01, most = 0.99;
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    info.section_plane = position >= least;
    info.section_fraction = info.section_plane ? std::min(position, most) : 0;
    return 0;
}

// Drawings on top.

int smi_restore_2d(graph_window *window) {
    smi_trace(__func__);
    if (smi_info(window).is_pushed) return 0;
    smi_flush_batch();
    push(smi_info(window));
    return smi_set_viewport(window);
}
int smi_restore_3d(graph_window *window) {
    smi_trace(__func__);
    smi_flush_batch();
    if (smi_info(window).is_pushed) pop(smi_info(window));
    return 0;
}

// Without a flag, what follows is drawn over the model. The depths themselves are cleared with the next shaded frame.
int smi_clear_zbuffer(graph_window *window, int flag) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    smi_flush_batch();
    if (!flag && !info.is_pushed) {
        push(info);
        xgl_object_set(info.context, {{xgl_hidden_surfaces, 0}});
        info.frame_is_open = 0;
        return smi_set_viewport(window);
    }
    if (flag && info.is_pushed) {
        pop(info);
        info.frame_is_open = 1;
    }
    return 0;
}

// Depth cueing begins with the next view of a window that has two buffers.
int smi_set_depthcue(graph_window *window, double value) {
    constexpr double none = 0.0005, least = 0.01;
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    info.depth_cue_wanted = value >= none;
    info.depth_cue = info.depth_cue_wanted ? std::max(value, least) : -1;
    return 0;
}

int smi_set_edge_overlay(graph_window *window, int on) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    if (!on == !info.edge_overlay) return 0;
    smi_flush_batch();
    info.edge_overlay = on != 0;
    (info.caps.lifts_edges_in_vdc ? lift_in_vdc : lift_in_viewport)(info, on);
    if (on && info.smoothing == 2) xgl_object_set(info.context, {{xgl_smoothing, info.smoothing = 1}});
    return 0;
}
