/*
 * Prints the state of a window for tracing, most of it read back from the XGL objects themselves,
 * so it shows what the library holds. Nothing here changes a setting, though the buffer report
 * posts the context first. Each report returns early when it has nothing to say or tracing is off.
 */
#include "graphics/backends/xgl/reports.h"

#include "base/formatter.h"

void smi_color_ramp_info(const graph_window *window) {
    if (smi_has_rgb() || !smi_has_context(window)) return;
    const auto *const map = xgl_object_value_of<xgl_object *>(smi_info(window).raster, xgl_color_map);
    const auto &ramps = xgl_object_value_of<std::vector<xgl_ramp>>(map, xgl_ramps);
    // The map's own count sets the limit, so the vector must hold at least that many ramps.
    for (int i = 0; i < xgl_object_value_of<int>(map, xgl_ramp_count); ++i)
        kov_printf("segment: %3d  offset: %3d  length: %3d \n", i, ramps[i].offset, ramps[i].length);
}

void smi_new_frame_action_status(const smi_window_info &info) {
    constexpr struct {
        int action;
        const char *name;
    } names[] = {{xgl_vretrace, " VRETRACE"},
                 {xgl_clear, " CLEAR"},
                 {xgl_clear_depths, " HLHSR_ACTION"},
                 {xgl_switch_buffer, " SWITCH_BUFFER"}};
    if (!smi_traces()) return;
    const int set = xgl_object_value_of<int>(info.context, xgl_new_frame_action);
    kov_printf("smi_new_frame_action_status\nNEW_FRAME_ACTION =action = %x\n", set);
    if (!set) kov_printf(" NONE");
    // The value is a set of bits, so several names may follow one another, in the order of the
    // table.
    for (const auto &[action, name] : names)
        if (set & action) kov_printf("%s", name);
    kov_printf("\n");
}

void smi_double_buffering_status(const smi_window_info &info) {
    if (!smi_traces()) return;
    const auto number = [&](xgl_attribute attribute) { return xgl_object_value_of<int>(info.raster, attribute); };
    // Waiting output is posted before the raster is asked for its buffers.
    xgl_context_post(info.context, 1);
    kov_printf("Application vd_id: %s buffered\n", info.is_double_buffered ? "double" : "single");
    kov_printf("XGL : %d buffers requested\n", number(xgl_buffers_requested));
    kov_printf("XGL : %d buffers allocated\n", number(xgl_buffers_allocated));
    kov_printf("DISPLAY BUFFER = %d, DRAW BUFFER = %d\n", number(xgl_display_buffer), number(xgl_draw_buffer));
}

void smi_new_frame_report() {
    if (smi_traces()) kov_printf("*** NEW FRAME ***\n");
}
