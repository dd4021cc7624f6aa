// What XGL offers to the toolkit: its functions by name, the device table of its windows, and its start. Most of it is
// X11's.
#include "graphics/back_end.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/backends/x11/colours/colour_cache.h"
#include "graphics/backends/xgl/device_functions.h"
#include "graphics/backends/xgl/resources.h"
#include "graphics/colours.h"
#include "graphics/menus.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/back_end_binding.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <string_view>

namespace {

struct {
    bool is_asked = false;
    xgl_object *state = nullptr;
    xgl_inquiry device{};
    bool has_rgb = false;
    int run_mode = 0;
} xgl;

struct {
    bool is_known = false;
    int answer = 0;
    Display *display = nullptr;
    int screen = 0;
    Window root = 0;
} availability;

bool is_too_simple(std::string_view device) {
    return device == "Sun:GX" || device == "Sun:color-8" || device == "Sun:color-24";
}

// XGL tells of a device what it can do in a window.
void inquire(Display *display) {
    const int screen = x_get_current_screen_number();
    const Window window = XCreateSimpleWindow(display, XRootWindow(display, screen), 0, 0, 5, 5, 5,
                                              XBlackPixel(display, screen), XWhitePixel(display, screen));
    xgl.device = *xgl_inquire(xgl.state, {display, screen, window});
    XDestroyWindow(display, window);

    smi_trace("smi_check_window_config");
    if (xgl.device.has_dga) smi_trace("Dga exists");
    xgl.has_rgb = !(xgl.device.color_types & xgl_has_indexed_colors);
    smi_trace(xgl.has_rgb ? "RGB" : "INDEXED");
    if (smi_visual_24()) {
        xgl.has_rgb = true;
        smi_trace("force RGB");
    }
    smi_trace(xgl.device.has_hardware_depths ? "Hw Z_BUFFER exists" : "No Hw Z_BUFFER");
    smi_trace(xgl.device.buffers > 1 ? "Double buffering" : "Single buffering");
}

// Where XGL is bound but can't be opened.
void set_x11_func_table() {
    const func_table *rows;
    const int count = x11_get_func_table(&rows);
    if (count < 0) {
        kov_printf("Graphics type '%s' is not available with current window environment.\n",
                   get_any_graphics_string_from_id(graphics_types::x_windows));
        std::exit(-1);
    }
    std::for_each(rows, rows + count, [](const func_table &row) { kov_rebind(row.name, row.function); });
    bound::dep_has_light_dynamics.rebind(graph_dummy);
    bound::dep_load_model_dimensions.rebind(graph_dummy);
    bound::dep_has_line_smooth.rebind(graph_dummy);
    bound::dep_has_color_dynamics.rebind(graph_dummy);
    bound::dep_has_transparency.rebind(graph_dummy);
    bound::dep_has_threshold.rebind(graph_dummy);
    bound::dep_use_rgbmode.rebind(graph_dummy);
    bound::dep_set_line_smooth.rebind(graph_dummy);
    bound::dep_set_transparency.rebind(graph_dummy);
    bound::dep_set_threshold.rebind(graph_dummy);
}

int smi_get_hardware_status(int, Display *display) {
    if (xgl.is_asked) return xgl.state != nullptr;
    xgl.is_asked = true;
    xgl.run_mode = get_run_mode();
    xgl.state = xgl_open(0);
    if (!xgl.state) {
        set_x11_func_table();
        return 0;
    }
    smi_trace("smi_get_hardware_status");
    const char *version = "";
    xgl_object_get(xgl.state, xgl_version, &version);
    if (smi_traces()) kov_printf("version is %s\n", version);
    inquire(display);
    return 1;
}

bool can_draw_on(Display *display) {
    if (!x_display_is_local(display)) return false;
    smi_find_visual_24(display);
    return smi_get_hardware_status(0, display) && !is_too_simple(xgl.device.name);
}

int smi_initialize(int value) {
    Display *display;
    int screen;
    Window root;
    if (!xgl_is_available(&display, &screen, &root)) {
        kov_printf("Graphics XGL is not available.  Please use XWINDOWS\n");
        std::exit(0);
    }
    x11_start_on(display, screen, root);
    set_total_software_refresh();
    return value;
}

// --- what it can do ---

int smi_number_lights() {
    return xgl_max_lights;
}
int smi_has_light_dynamics(graph_window *) {
    return 1;
}
int smi_has_line_smooth(graph_window *window) {
    smi_trace(__func__);
    return smi_has_context(window) && smi_info(window).caps.smooths_lines;
}
int smi_has_transparency(graph_window *window) {
    smi_trace(__func__);
    return xgl.has_rgb && smi_has_context(window) && smi_info(window).caps.transparency;
}
int smi_use_rgbmode() {
    return smi_visual_24() != nullptr;
}

// --- the device table ---

template <auto... slots> void keep(graph_fns &table, const graph_fns &x11) {
    ((table.*slots = x11.*slots), ...);
}

void add_x11(graph_fns &table) {
    graph_fns x11;
    x11_get_graph_funcs(&x11);
    using f = graph_fns;
    // Colours and texts.
    keep<&f::map_of, &f::set_map_of, &f::colormap_changes_allowed, &f::inq_deflt_colormap_entry,
         &f::reset_default_colormap, &f::get_text_outline, &f::load_text_font, &f::get_text_outline_for_font,
         &f::check_line_style_support>(table, x11);
    // Windows.
    keep<&f::activate_window, &f::assign_help_window, &f::bottom_left, &f::top_right, &f::map_window, &f::unmap_window,
         &f::pop_window, &f::push_window, &f::put_title, &f::get_parent_window, &f::get_win_cons, &f::get_msg_lines,
         &f::is_in_screen, &f::grab_input_focus, &f::release_input_focus, &f::use_overlay_plane,
         &f::set_lock_overlay_clear>(table, x11);
    // Menus.
    keep<&f::clear_menu, &f::delete_menu, &f::make_menu, &f::pop_menu, &f::push_menu, &f::put_menu_item,
         &f::put_scroll_menu_item, &f::hardware_refresh_menu, &f::update_menu_frame_pos, &f::define_menu_item_arr>(
        table, x11);
    // Input and programs.
    keep<&f::check_button_event, &f::check_kbd_button_event, &f::check_queue, &f::disable_char_input,
         &f::enable_char_input, &f::disable_motion_events, &f::enable_motion_events, &f::enable_dials,
         &f::empty_keyboard_buffer, &f::reset_select_kbd_data, &f::get_one_graphic_char, &f::get_mouse_info,
         &f::set_mouse, &f::process_async_command, &f::process_click, &f::ring_bell, &f::spaceballdata,
         &f::has_input_device, &f::edit, &f::system_call>(table, x11);
}

void add_drawing(graph_fns &table) {
    table.clear_block = smi_clear_block;
    table.draw = smi_draw;
    table.draw_box = smi_draw_box;
    table.draw_cross = smi_draw_cross;
    table.draw_ellipse = smi_draw_ellipse;
    table.draw_filled_box = smi_draw_filled_box;
    table.draw_filled_circ = smi_draw_filled_circ;
    table.draw_filled_poly = smi_draw_filled_poly;
    table.draw_filled_triangle = smi_draw_filled_triangle;
    table.draw_mode = smi_draw_mode;
    table.horchar = smi_horchar;
    table.move = smi_move;
    table.put_multi_line = table.put_multi_line_f = smi_put_multi_line;
    table.put_multi_polyline = table.put_multi_polyline_f = smi_put_multi_polyline;
    table.put_polyline = table.put_polyline_f = smi_put_polyline;
    table.putarc = smi_putarc;
    table.putlin = smi_putlin;
    table.set_color = smi_set_color;
    table.set_disp_mode = smi_set_disp_mode;
    table.set_gc_value = smi_set_gc_value;
    table.set_text_color = smi_set_text_color;
    table.verchar = smi_verchar;
    table.verchar_kludge = smi_verchar_kludge;
    table.write_text = smi_write_text;
    table.write_text_using_font = smi_write_text_using_font;
    table.define_colormap_entry = smi_define_colormap_entry;
    table.inqire_colormap_entry = smi_inqire_colormap_entry;
    table.get_free_colormap_indices = smi_get_free_colormap_indices;
}

void add_windows(graph_fns &table) {
    table.allocate_window_info = smi_allocate_window_info;
    table.alt_bottom_left = smi_bottom_left;
    table.alt_top_right = smi_top_right;
    table.create_window = smi_create_window;
    table.create_sub_window = smi_create_sub_window;
    table.delete_window = smi_delete_window;
    table.resize_window = smi_resize_window;
    table.refresh_window = smi_window_exposure;
    table.hardware_refresh_window = graph_dummy;
    table.get_buttons_pointers = smi_get_buttons_pointers;
    table.terminate = smi_terminate;
    table.bitmap = smi_bitmap;
    table.window_bitmap_write = smi_window_bitmap_write;
    table.window_bitmap_read = smi_window_bitmap_read;
    table.get_color_byte = smi_get_color_byte;
    table.put_image_to_window = smi_put_image_to_window;
    table.shade_save = smi_shade_save;
    table.shade_restore = smi_shade_restore;
    table.can_save_hard_shade = graph_dummy1;
}

void add_frames_and_views(graph_fns &table) {
    table.init_window = smi_init_window;
    table.initialize_hardware = smi_initialize_hardware;
    table.reset_hardware = smi_reset_hardware;
    table.reset_window = smi_reset_window;
    table.update_window = smi_update_window;
    table.clear_window = smi_clear_window;
    table.start_rendering = smi_start_rendering;
    table.finish_rendering = smi_finish_rendering;
    table.set_flush_disable = smi_set_flush_disable;
    table.init_spin = smi_init_spin;
    table.reset_spin = smi_reset_spin;
    table.init_wire_spin = smi_init_wire_spin;
    table.reset_wire_spin = smi_reset_wire_spin;
    table.have_hardware_spin = graph_dummy1;
    table.have_hardware_line_draw = graph_dummy1;

    table.load_hardware_matrix = smi_load_hardware_matrix;
    table.reset_hardware_matrix = smi_reset_hardware_matrix;
    table.set_current_dl_transform = smi_set_current_dl_transform;
    table.set_viewport = smi_set_viewport;
    table.set_hardware_clipping = smi_set_hardware_clipping;
    table.restore_2d = smi_restore_2d;
    table.restore_3d = smi_restore_3d;
    table.clear_zbuffer = smi_clear_zbuffer;
    table.set_zclipping = smi_set_zclipping;
    table.get_zclipping = smi_get_zclipping;
    table.set_clipping_ortho = smi_set_clipping_ortho;
    table.set_clipping_persp = smi_set_clipping_persp;
    table.has_clip_plane = graph_dummy1;
    table.set_clip_plane = smi_set_clip_plane;
    table.has_depthcue = smi_has_depthcue;
    table.has_shaded_depthcue = smi_has_shaded_depthcue;
    table.set_depthcue = smi_set_depthcue;
    table.set_edge_overlay = smi_set_edge_overlay;
}

void add_shading(graph_fns &table) {
    table.shade_color_process = smi_shade_color_process;
    table.shade_facet_process = smi_shade_facet_process;
    table.shade_2sided_process = smi_shade_2sided_process;
    table.init_shd_type_proc = smi_init_shd_type_proc;
    table.set_trans_override = smi_set_trans_override;
    table.set_shadepass = smi_set_shadepass;
    table.has_true_transparency = smi_has_true_transparency;
    table.define_mat_entry = smi_define_mat_entry;
    table.set_cur_material = smi_set_cur_material;
    table.color_ramp_data = smi_color_ramp_data;
    table.have_multi_lights = graph_dummy1;
    table.has_mono_lights = smi_has_mono_lights;
    table.write_strip = smi_write_strip;
    table.write_strip_edges = smi_write_strip_edges;
    table.write_edge_block = smi_write_edge_block;
    table.write_triangle_block = smi_write_triangle_block;
}

graph_fns make_table() {
    graph_fns table;
    fill_graph_fns_w_dummy(&table);
    add_x11(table);
    add_drawing(table);
    add_windows(table);
    add_frames_and_views(table);
    add_shading(table);
    return table;
}

int smi_get_graph_funcs(graph_fns *table) {
    static const graph_fns own = make_table();
    *table = own;
    return 1;
}

// --- functions by name ---

template <class F> func_table from_x11(const named_function<F> &wanted) {
    const func_table *rows;
    const int count = x11_get_func_table(&rows);
    const auto has_name = [&](const func_table &row) { return std::strcmp(row.name, wanted.name) == 0; };
    return *std::find_if(rows, rows + count, has_name);
}

} // namespace

bool smi_traces() {
    return xgl.run_mode == trace_xgl;
}
void smi_trace(const char *function) {
    if (smi_traces()) kov_printf("%s\n", function);
}
const xgl_inquiry *smi_get_inq_info() {
    return &xgl.device;
}
xgl_object *smi_sys_state() {
    return xgl.state;
}
bool smi_has_rgb() {
    return xgl.has_rgb;
}

int xgl_is_available(Display **display, int *screen, Window *root) {
    if (!availability.is_known) {
        availability.is_known = true;
        x_setup_display(&availability.display, &availability.screen, &availability.root);
        availability.answer = can_draw_on(availability.display);
    }
    if (display) *display = availability.display;
    if (screen) *screen = availability.screen;
    if (root) *root = availability.root;
    return availability.answer;
}

int smi_get_func_table(const func_table **rows) {
    if (!xgl_is_available(nullptr, nullptr, nullptr)) {
        kov_printf("Graphics XGL is not available.  Switching to XWINDOWS.\n");
        set_graphics_type(graphics_types::x_windows);
        return x11_get_func_table(rows);
    }
    static const func_table functions[] = {
        from_x11(bound::dep_chk_config),
        from_x11(bound::dep_server_type),
        from_x11(bound::dep_set_display_name),
        from_x11(bound::dep_get_default_menu_cons),
        from_x11(bound::dep_get_text_outline),
        from_x11(bound::dep_set_menu_width),
        {bound::dep_initialize, smi_initialize},
        {bound::dep_copy_graphics_fns, smi_get_graph_funcs},
        {bound::dep_get_hardware_status, smi_get_hardware_status},
        from_x11(bound::dep_true_encode_color),
        from_x11(bound::dep_true_decode_color),
        {bound::dep_define_light_entry, smi_define_light_entry},
        {bound::dep_has_directional_light, graph_dummy1},
        {bound::dep_has_point_light, graph_dummy1},
        {bound::dep_has_spot_light, graph_dummy1},
        {bound::dep_number_lights, smi_number_lights},
        {bound::dep_show_lights, graph_dummy},
        {bound::dep_has_light_dynamics, smi_has_light_dynamics},
        {bound::dep_load_model_dimensions, smi_load_model_dimensions},
        {bound::dep_has_line_smooth, smi_has_line_smooth},
        {bound::dep_set_line_smooth, smi_set_line_smooth},
        {bound::dep_has_color_dynamics, graph_dummy1},
        {bound::dep_has_transparency, smi_has_transparency},
        {bound::dep_set_transparency, smi_set_transparency},
        {bound::dep_has_threshold, graph_dummy1},
        {bound::dep_set_threshold, smi_set_threshold},
        from_x11(bound::dep_get_colormap_info),
        from_x11(bound::dep_get_color_info),
        {bound::dep_use_rgbmode, smi_use_rgbmode},
        {bound::dep_xwin_map_wintype, smi_xwin_map_wintype},
        {bound::dep_xwin_create_resource, smi_xwin_create_resource},
        {bound::dep_xwin_init_resource, smi_xwin_init_resource},
        from_x11(bound::dep_init_resolution),
        from_x11(bound::dep_create_window_canvas),
    };
    *rows = functions;
    return std::size(functions);
}

int smi_terminate(graph_window *window) {
    smi_trace(__func__);
    return x11_terminate(window);
}

int smi_has_true_transparency(graph_window *window) {
    smi_trace(__func__);
    const smi_window_info &info = smi_info(window);
    return xgl.has_rgb && info.caps.blended_transparency && (info.transparency || info.transparency_override > 0);
}
int smi_has_mono_lights(graph_window *) {
    smi_trace(__func__);
    return !xgl.has_rgb;
}
int smi_has_depthcue(graph_window *) {
    smi_trace(__func__);
    return xgl.has_rgb;
}
int smi_has_shaded_depthcue(graph_window *) {
    smi_trace(__func__);
    return xgl.has_rgb;
}
int smi_color_ramp_data(graph_window *, int, int, int, int *count) {
    constexpr int rgb_materials = 100, indexed_materials = 14;
    smi_trace(__func__);
    *count = xgl.has_rgb ? rgb_materials : indexed_materials;
    return 0;
}
