#include "graphics/backends/shading.h"
#include "graphics/device_table.h"

void add_shader(graph_fns *table) {
    table->clear_zbuffer = softshade_clear_zbuffer;
    table->color_ramp_data = softshade_color_ramp_data;
    table->define_mat_entry = softshade_define_mat_entry;
    table->has_mono_lights = softshade_has_mono_lights;
    table->initialize_hardware = softshade_initialize_hardware;
    table->load_hardware_matrix = softshade_load_hardware_matrix;
    table->render_triangle = render_triangle;
    table->reset_window = softshade_reset_window;
    table->set_cur_material = softshade_set_cur_material;
    table->set_trans_override = softshade_set_trans_override;
    table->shade_2sided_process = softshade_shade_2sided_process;
    table->shade_color_process = softshade_shade_color_process;
    table->shade_facet_process = softshade_shade_facet_process;
    table->write_strip = softshade_write_strip;
    table->write_strip_edges = softshade_write_strip_edge;
    table->write_triangle_block = softshade_write_triangle_block;
}

void add_raster_lines(graph_fns *table) {
    table->put_multi_line = softshade_put_multi_line;
    table->put_multi_polyline = softshade_put_multi_polyline;
    table->putlin = softshade_putlin;
    table->set_color = softshade_set_color;
    table->set_disp_mode = softshade_set_disp_mode;
}

int post_get_graph_funcs(graph_fns *table) {
    fill_graph_fns_w_dummy(table);
    add_shader(table);
    add_raster_lines(table);
    return 1;
}
