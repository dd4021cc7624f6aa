// How surfaces are shaded: by the normals of their points or facets, or by colours of their own.
#include "graphics/backends/xgl/device_functions.h"
#include "graphics/backends/xgl/lights.h"

namespace {

// The settings of XGL that belong to one way of shading. has_lights is compared with light_state,
// so it must be 0 or 1.
struct shading_row {
    int culling, lighting, color_source, has_lights;
};
// The shading number is the index, so the rows must stay in the order of the shaded_by constants.
constexpr shading_row shadings[] = {
    {0, xgl_lit_never, 0, 0},                        // shaded_by_nothing
    {xgl_drop_back_faces, xgl_lit_per_vertex, 0, 1}, // shaded_by_normals
    {0, xgl_lit_per_vertex, 0, 1},                   // the same on both sides
    {xgl_drop_back_faces, xgl_lit_per_facet, 0, 1},  // shaded_by_facets
    {0, xgl_lit_per_facet, 0, 1},                    // the same on both sides
    {0, xgl_unlit, xgl_colors_of_points, 0},         // shaded_by_own_colors
};

// Only the two kinds that drop back faces have a partner. The others come back unchanged, as their
// rows drop none.
int on_both_sides(int shading) {
    if (shading == shaded_by_normals) return shaded_by_normals_on_both_sides;
    return shading == shaded_by_facets ? int{shaded_by_facets_on_both_sides} : shading;
}

} // namespace

void smi_set_shd_surf_type(smi_window_info &info, int two_sided) {
    smi_trace(__func__);
    // Either the caller or the window's lasting wish is enough.
    two_sided |= info.two_sided_wanted;
    // Where one can look into a solid, its back faces are seen.
    const bool looks_inside =
        info.section_plane || info.has_threshold() || info.transparency || info.transparency_override > 0;
    // A look inside changes only the row, which stops the dropping of back faces. info.two_sided
    // follows the request alone.
    const int type = two_sided || looks_inside ? on_both_sides(info.shading) : info.shading;
    if (type == info.shading_sent && info.two_sided == (two_sided != 0)) return;
    // Waiting strips were made for the old settings, so they must be drawn before any of these
    // change.
    smi_flush_batch();
    info.shading_sent = type;
    info.two_sided = two_sided != 0;
    const auto &[culling, lighting, color_source, has_lights] = shadings[type];
    xgl_object_set(info.context, {{xgl_two_sided, info.two_sided},
                                  {xgl_face_culling, culling},
                                  {xgl_front_lighting, lighting},
                                  {xgl_back_lighting, lighting},
                                  {xgl_front_source, color_source},
                                  {xgl_back_source, color_source}});
    // Lights are switched only when their state differs, so going from normals to facets leaves
    // them alone.
    if (has_lights == info.light_state) return;
    info.light_state = has_lights;
    has_lights ? smi_lights_on(info) : smi_lights_off(info);
}

int smi_init_shd_type_proc(graph_window *window, int color_shaded, int kind) {
    constexpr int by_normals = 0, by_facets = 2;
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    // Own colours win over the kind. A kind other than 0 or 2 leaves the shading as it was.
    if (color_shaded)
        info.shading = shaded_by_own_colors;
    else if (kind == by_normals || kind == by_facets)
        info.shading = kind == by_normals ? shaded_by_normals : shaded_by_facets_on_both_sides;
    info.color_shaded = color_shaded;
    // Coloured and lit strips wait in different forms, so the writer changes with the shading,
    // after the old batch is drawn. The -1 equals neither state of the lights, so the call below
    // sends it anew.
    if (info.caps.batches_strips && info.batch_form != color_shaded) {
        smi_flush_batch();
        window->functions.write_strip = color_shaded ? smi_write_strip_batched : smi_write_strip_batched_smi_fmt;
        info.batch_form = color_shaded;
        info.light_state = -1;
    }
    // Forgetting what was sent gets the settings past the early return, even if the shading is the
    // same as before.
    info.shading_sent = shaded_by_nothing;
    smi_set_shd_surf_type(info, 0);
    return 0;
}

int smi_shade_2sided_process(graph_window *window, int two_sided) {
    smi_trace(__func__);
    smi_info(window).two_sided_wanted = two_sided != 0;
    smi_set_shd_surf_type(smi_info(window), 0);
    return 0;
}
int smi_shade_facet_process(graph_window *, int) {
    smi_trace(__func__);
    return 0;
}
int smi_shade_color_process(graph_window *, int) {
    smi_trace(__func__);
    return 0;
}

void smi_setup_shdctx(smi_window_info &info) {
    smi_trace(__func__);
    info.hidden_surfaces = 1;
    info.two_sided = 0;
    // The notes must agree with what is sent just below, or smi_set_shd_surf_type would skip a
    // change that is needed.
    info.shading_sent = shaded_by_normals;
    xgl_object_set(info.context, {{xgl_hidden_surfaces, 1},
                                  {xgl_face_culling, xgl_drop_back_faces},
                                  {xgl_front_lighting, int{xgl_lit_per_vertex}},
                                  {xgl_back_lighting, int{xgl_lit_per_vertex}},
                                  {xgl_front_source, 0},
                                  {xgl_back_source, 0},
                                  {xgl_two_sided, 0}});
    if (info.two_sided_wanted) smi_set_shd_surf_type(info, 1);
}

void smi_setup_wirctx(smi_window_info &info) {
    smi_trace(__func__);
    info.hidden_surfaces = 0;
    info.two_sided = 0;
    info.line_width = 1;
    // The next shaded surface differs from this note and so sends its settings again.
    info.shading_sent = shaded_by_nothing;
    smi_set_action(info, xgl_clear);
    xgl_object_set(info.context, {{xgl_line_style, info.line_is_patterned},
                                  {xgl_line_width, 1.0},
                                  {xgl_hidden_surfaces, 0},
                                  {xgl_face_culling, 0},
                                  {xgl_front_lighting, int{xgl_lit_never}},
                                  {xgl_front_source, 0},
                                  {xgl_two_sided, 0}});
}
