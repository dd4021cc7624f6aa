// Frames: shaded ones and wireframes, on one buffer or two. While there are two, each new frame shows the one that was
// drawn before; models turn without a flicker.
#include "graphics/backends/xgl/device_functions.h"
#include "graphics/menus.h"
#include "graphics/toolkit.h"
#include "graphics/window_calls.h"

#include <string_view>
#include <utility>

namespace {

constexpr int clears_all = xgl_clear | xgl_clear_depths;

int spins_shaded; // hardware shading after a wireframe has been turned

void set_hidden_surfaces(smi_window_info &info, int on) {
    info.hidden_surfaces = on;
    xgl_object_set(info.context, {{xgl_hidden_surfaces, on}});
}

void reset_transforms(smi_window_info &info) {
    xgl_transform_identity(info.model_transform);
    smi_reset_perspective(info);
}

void begin_shaded(smi_window_info &info) {
    reset_transforms(info);
    smi_setup_shdctx(info);
    smi_set_action(info, clears_all);
    smi_new_frame(info);
    xgl_context_post(info.context, 0);
}

void begin_cleared_frame(smi_window_info &info) {
    if (!(info.new_frame_action & xgl_clear)) smi_set_action(info, info.new_frame_action | xgl_clear);
    info.frame_is_open = 1;
    if (!info.is_double_buffered) smi_new_frame(info);
}

} // namespace

void smi_set_action(smi_window_info &info, int action) {
    info.new_frame_action = action;
    xgl_object_set(info.context, {{xgl_new_frame_action, action}});
}
void smi_new_frame(const smi_window_info &info) {
    smi_flush_batch();
    xgl_object_set(info.context, {{xgl_background_color, smi_background(info)}});
    xgl_context_new_frame(info.context);
}
void smi_new_frame_with(const smi_window_info &info, int action) {
    xgl_object_set(info.context, {{xgl_new_frame_action, action}});
    smi_new_frame(info);
    xgl_object_set(info.context, {{xgl_new_frame_action, info.new_frame_action}});
}
void smi_post(const smi_window_info &info) {
    if (info.flushes) xgl_context_post(info.context, 0);
}

smi_drawing_by_x11::smi_drawing_by_x11(graph_window *window) : info(smi_info(window)), own(info.window) {
    smi_flush_batch();
    xgl_context_post(info.context, 0);
    info.window = xgl_window_raster_drawable(info.raster);
}
smi_drawing_by_x11::~smi_drawing_by_x11() {
    XFlush(info.display);
    info.window = own;
}

// Buffers.

void smi_double_buffering_on(smi_window_info &info) {
    smi_trace(__func__);
    smi_flush_batch();
    info.new_frame_action |= xgl_vretrace | xgl_clear;
    if (info.buffers < 2) {
        xgl_object_set(info.raster, {{xgl_buffers_requested, 2}});
        int allocated = 1;
        xgl_object_get(info.raster, xgl_buffers_allocated, &allocated);
        info.buffers = allocated == 2 ? 2 : 1;
    }
    info.is_double_buffered = info.buffers == 2;
    if (info.is_double_buffered) xgl_object_set(info.raster, {{xgl_display_buffer, 0}, {xgl_draw_buffer, 1}});
    smi_new_frame(info);
    smi_set_action(info, info.new_frame_action | (info.is_double_buffered ? xgl_switch_buffer : 0));
}

// What is drawn from here on is seen at once. The other buffer stays for the next time.
static void draw_on_shown_buffer(smi_window_info &info) {
    smi_set_action(info, info.new_frame_action & ~xgl_switch_buffer);
    xgl_object_set(info.raster, {{xgl_display_buffer, 0}, {xgl_draw_buffer, 0}});
    info.is_double_buffered = 0;
}

void smi_double_buffering_off(smi_window_info &info) {
    smi_trace(__func__);
    smi_flush_batch();
    draw_on_shown_buffer(info);
    const std::string_view device = smi_get_inq_info()->name;
    if (device != "Sun:LEO" && device != "Sun:GT") {
        xgl_object_set(info.raster, {{xgl_buffers_requested, 1}});
        info.buffers = 1;
    }
    info.backing_store = 1;
}

void smi_switch_buffer(const smi_window_info &info) {
    smi_trace(__func__);
    smi_new_frame_with(info, xgl_switch_buffer);
}

// Frames.

int smi_initialize_hardware(graph_window *window) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    window->bitmap.has_wireframe = 0;
    if (info.is_double_buffered) return info.is_spinning = 1;
    begin_shaded(info);
    return 0;
}

void smi_initialize_hardware_for_wireframe(graph_window *window) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    reset_transforms(info);
    smi_setup_wirctx(info);
    if (!info.hidden_surfaces) set_hidden_surfaces(info, 1);
    smi_double_buffering_on(info);
    set_hidden_surfaces(info, 0);
}

int smi_start_rendering(graph_window *window, int shaded) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    if (!shaded) {
        info.buffers_end_with_frame |= !info.is_double_buffered;
        smi_initialize_hardware_for_wireframe(window);
        info.frame_is_open = 1;
        return smi_clear_window(window);
    }
    window->bitmap.has_wireframe = 0;
    if (!info.is_double_buffered) begin_shaded(info);
    smi_clear_window(window);
    begin_cleared_frame(info);
    return 0;
}

int smi_init_window(graph_window *window, const double *view, const double *local, double bottom, double top,
                    double left, double right, double near_z, double far_z) {
    smi_trace(__func__);
    begin_cleared_frame(smi_info(window));
    return smi_load_hardware_matrix(window, view, local, bottom, top, left, right, near_z, far_z);
}

int smi_clear_window(graph_window *window) {
    smi_trace(__func__);
    smi_new_frame_with(smi_info(window), clears_all);
    xgl_context_post(smi_info(window).context, 0);
    return 0;
}

int smi_reset_window(graph_window *window) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    smi_flush_batch();
    xgl_context_post(info.context, 1);
    if (info.smoothing == 1) xgl_object_set(info.context, {{xgl_smoothing, info.smoothing = 2}});
    info.skips = 0;
    if (info.transparency || info.transparency_override > 0) info.pass = pass_of_all;
    if (info.is_double_buffered) smi_new_frame(info);
    return 1;
}

int smi_finish_rendering(graph_window *window) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    smi_reset_window(window);
    if (std::exchange(info.buffers_end_with_frame, 0)) draw_on_shown_buffer(info);
    if (!info.is_double_buffered) smi_reset_hardware(window);
    return 0;
}

int smi_reset_hardware(graph_window *window) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    smi_flush_batch();
    if (info.hidden_surfaces) set_hidden_surfaces(info, 0);
    info.frame_is_open = 0;
    smi_setup_wirctx(info);
    smi_free_buffers();
    if (window->id >= 0) smi_show_whole_window(info);
    xgl_transform_identity(info.model_transform);
    return 0;
}

int smi_update_window(graph_window *window) {
    smi_trace(__func__);
    const smi_window_info &info = smi_info(window);
    smi_flush_batch();
    if (info.is_double_buffered) smi_new_frame(info);
    xgl_context_post(info.context, 1);
    return 0;
}

int smi_window_exposure(graph_window *window, int kind) {
    smi_trace(__func__);
    const int id = window->id;
    smi_new_frame(smi_info(window));
    const int was_open = std::exchange(smi_info(window).frame_is_open, 0);
    refresh_window(window, kind);
    if (!is_window_id_valid(id) || !smi_has_context(get_window_address(id))) return 0; // it may have gone
    smi_window_info &info = smi_info(get_window_address(id));
    const bool shows_another = info.is_double_buffered && !info.frame_is_open; // whole frames are seen already
    info.frame_is_open |= was_open;
    smi_trace(shows_another ? "in other" : "in not db or not wire");
    if (shows_another) smi_new_frame(info);
    return 0;
}

int smi_set_flush_disable(graph_window *window, int disable) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    info.flushes = !disable;
    smi_post(info);
    return 0;
}

// Turning a model.

int smi_init_spin(graph_window *window) {
    smi_trace(__func__);
    smi_double_buffering_on(smi_info(window));
    return smi_info(window).is_spinning = 0;
}
int smi_reset_spin(graph_window *window) {
    smi_trace(__func__);
    smi_flush_batch();
    if (smi_info(window).is_double_buffered) smi_double_buffering_off(smi_info(window));
    return 0;
}

int smi_init_wire_spin(graph_window *window, const double *, const double *, double, double, double, double, double,
                       double) {
    smi_trace(__func__);
    set_hardware_shading(spins_shaded = 1);
    smi_initialize_hardware_for_wireframe(window);
    if (!smi_has_rgb()) xgl_object_set(smi_info(window).context, {{xgl_depth_cue_mode, 0}});
    return 0;
}
int smi_reset_wire_spin(graph_window *window) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    smi_flush_batch();
    set_hardware_shading(spins_shaded);
    if (info.is_double_buffered) smi_double_buffering_off(info);
    info.frame_is_open = 0;
    if (info.depth_cue_wanted) smi_end_depth_cue(info);
    info.depth_cue_wanted = info.depth_cue_applied = 0;
    reset_transforms(info);
    return 0;
}
