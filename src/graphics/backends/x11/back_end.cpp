// What X11 offers to the toolkit: its functions by name, the device table of its windows, and its start and end.
#include "graphics/back_end.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/backends/shading.h"
#include "graphics/backends/x11/colours/colour_cache.h"
#include "graphics/backends/x11/colours/colour_entries.h"
#include "graphics/backends/x11/device_functions.h"
#include "graphics/backends/x11/devices.h"
#include "graphics/backends/x11/display.h"
#include "graphics/backends/x11/events.h"
#include "graphics/backends/x11/menus.h"
#include "graphics/backends/x11/resources.h"
#include "graphics/backends/x11/server/fonts.h"
#include "graphics/backends/x11/server/server.h"
#include "graphics/backends/x11/server/texts.h"
#include "graphics/backends/x11/windows.h"
#include "graphics/colours.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/back_end_binding.h"
#include "graphics/window_calls.h"

#include <iterator>

namespace {

int x11_initialize(int value) {
    Display *display;
    int screen;
    Window root;
    x_setup_display(&display, &screen, &root);
    x11_start_on(display, screen, root);
    return value;
}

int x11_chk_config(int, int *entries, int *height, int *width, int *depth) {
    constexpr int fewest_planes = 4, enough_planes = 8, black_and_white = 1;
    if (get_graphics_type() == 0) return 1;
    x_inq_config(x_get_curr_display(), x_get_current_screen_number(), height, width, entries, depth);
    const bool is_usable = (*entries && *depth >= fewest_planes) || *depth == black_and_white;
    static bool has_warned;
    if (is_usable && *depth < enough_planes && !user_run_mode() && !has_warned) {
        has_warned = true;
        kov_printf("Warning: less than 8 color planes available\n");
    }
    return is_usable;
}

int x11_set_display_name(int value, const char *name) {
    x_set_display_name(name);
    return value;
}

int x11_transparency(graph_window *) {
    return get_run_mode() == full_software_shading;
}

int x11_text_outline(int, const wchar_t *text, double *width, double *height) {
    return x11_get_text_outline(nullptr, text, width, height);
}

void add_drawing(graph_fns &table) {
    table.clear_block = x11_clear_block;
    table.clear_window = x11_clear_window;
    table.draw = x11_draw;
    table.draw_box = x11_draw_box;
    table.draw_cross = x11_draw_cross;
    table.draw_ellipse = x11_draw_ellipse;
    table.draw_filled_box = x11_draw_filled_box;
    table.draw_filled_circ = x11_draw_filled_circ;
    table.draw_filled_poly = x11_draw_filled_poly;
    table.draw_filled_triangle = x11_draw_filled_triangle;
    table.draw_mode = x11_draw_mode;
    table.horchar = x11_horchar;
    table.load_text_font = x11_load_text_font;
    table.move = x11_move;
    table.put_multi_line = x11_put_multi_line;
    table.put_multi_polyline = x11_put_multi_polyline;
    table.put_polyline = x11_put_polyline;
    table.putarc = x11_putarc;
    table.putlin = x11_putlin;
    table.set_color = x11_set_color;
    table.set_disp_mode = x11_set_disp_mode;
    table.set_flush_disable = x11_set_flush_disable;
    table.set_gc_value = x11_set_gc_value;
    table.set_hardware_clipping = x11_set_hardware_clipping;
    table.set_text_color = x11_set_text_color;
    table.set_viewport = x11_set_viewport;
    table.write_text = x11_write_text;
    table.write_text_using_font = x11_write_text_using_font;
    table.get_text_outline = x11_get_text_outline;
    table.get_text_outline_for_font = x11_get_text_outline_for_font;
    table.check_line_style_support = graph_dummy1;
    table.verchar_kludge = graph_dummy1; // texts that go up are drawn as lines
}

void add_colours_and_pictures(graph_fns &table) {
    table.colormap_changes_allowed = x11_colormap_changes_allowed;
    table.define_colormap_entry = x11_define_colormap_entry;
    table.get_free_colormap_indices = x11_get_free_colormap_indices;
    table.inq_deflt_colormap_entry = x11_inq_deflt_colormap_entry;
    table.inqire_colormap_entry = x11_inqire_colormap_entry;
    table.map_of = x11_map_of;
    table.reset_default_colormap = x11_reset_default_colormap;
    table.set_map_of = x11_set_map_of;
    table.get_color_byte = x11_get_color_byte;
    table.put_image_to_window = x11_put_image_to_window;
    table.window_bitmap_read = x11_window_bitmap_read;
    table.window_bitmap_write = x11_window_bitmap_write;
}

void add_windows(graph_fns &table) {
    table.allocate_window_info = x11_allocate_window_info;
    table.assign_help_window = x11_assign_help_window;
    table.bottom_left = x11_bottom_left;
    table.create_sub_window = x11_create_sub_window;
    table.create_window = x11_create_window;
    table.delete_window = x11_delete_window;
    table.get_parent_window = x11_get_parent_window;
    table.get_win_cons = x11_get_win_cons;
    table.grab_input_focus = x11_grab_input_focus;
    table.hardware_refresh_window = x11_hardware_refresh_window;
    table.is_in_screen = x11_is_in_screen;
    table.map_window = x11_map_window;
    table.pop_window = x11_pop_window;
    table.push_window = x11_push_window;
    table.put_title = x11_put_title;
    table.refresh_window = [](graph_window *window, int kind) { return refresh_window(window, kind); };
    table.release_input_focus = x11_release_input_focus;
    table.resize_window = x11_resize_window;
    table.terminate = x11_terminate;
    table.top_right = x11_top_right;
    table.unmap_window = x11_unmap_window;
}

void add_menus(graph_fns &table) {
    table.clear_menu = x11_clear_menu;
    table.define_menu_item_arr = x11_define_menu_item_arr;
    table.delete_menu = x11_delete_menu;
    table.hardware_refresh_menu = x11_hardware_refresh_menu;
    table.make_menu = x11_make_menu;
    table.pop_menu = x11_pop_menu;
    table.push_menu = x11_push_menu;
    table.put_menu_item = x11_put_menu_item;
    table.put_scroll_menu_item = x11_put_scroll_menu_item;
    table.update_menu_frame_pos = x11_update_menu_frame_pos;
}

void add_input_and_programs(graph_fns &table) {
    table.check_button_event = x11_check_button_event;
    table.check_kbd_button_event = x11_check_kbd_button_event;
    table.disable_motion_events = x11_disable_motion_events;
    table.edit = x11_edit;
    table.enable_motion_events = x11_enable_motion_events;
    table.get_buttons_pointers = x11_get_buttons_pointers;
    table.get_mouse_info = x11_get_mouse_info;
    table.get_msg_lines = x11_get_msg_lines;
    table.get_one_graphic_char = x11_get_one_graphic_char;
    table.has_input_device = x11_has_input_device;
    table.process_async_command = x11_process_async_command;
    table.process_click = x11_process_click;
    table.reset_select_kbd_data = x11_reset_select_kbd_data;
    table.ring_bell = x11_ring_bell;
    table.set_mouse = x11_set_mouse;
    table.system_call = x11_system_call;
}

void add_shading(graph_fns &table) {
    add_shader(&table);
    table.bitmap = x11_bitmap;
    table.finish_rendering = softshade_finish_rendering;
    table.has_clip_plane = softshade_has_clip_plane;
    table.init_window = softshade_init_window;
    table.set_clip_plane = softshade_set_clip_plane;
    table.set_current_dl_transform = softshade_set_current_dl_xform;
    table.start_rendering = softshade_start_rendering;
    table.update_window = softshade_update_window;
}

graph_fns make_table() {
    graph_fns table;
    fill_graph_fns_w_dummy(&table);
    add_drawing(table);
    add_colours_and_pictures(table);
    add_windows(table);
    add_menus(table);
    add_input_and_programs(table);
    add_shading(table);
    return table;
}

} // namespace

int x11_get_func_table(const func_table **rows) {
    static const func_table functions[] = {
        {bound::dep_chk_config, x11_chk_config},
        {bound::dep_copy_graphics_fns, x11_get_graph_funcs},
        {bound::dep_get_default_menu_cons, x11_get_default_menu_cons},
        {bound::dep_get_text_outline, x11_text_outline},
        {bound::dep_initialize, x11_initialize},
        {bound::dep_server_type, x11_server_type},
        {bound::dep_set_display_name, x11_set_display_name},
        {bound::dep_set_menu_width, x11_set_menu_width},
        {bound::dep_true_encode_color, x11_true_encode_color},
        {bound::dep_true_decode_color, x11_true_decode_color},
        {bound::dep_get_colormap_info, x11_get_colormap_info},
        {bound::dep_get_color_info, x11_get_color_info},
        {bound::dep_show_lights, softshade_show_lights},
        {bound::dep_has_directional_light, softshade_has_directional_light},
        {bound::dep_has_point_light, softshade_has_point_light},
        {bound::dep_has_spot_light, softshade_has_spot_light},
        {bound::dep_number_lights, softshade_number_lights},
        {bound::dep_has_light_dynamics, softshade_has_light_dynamics},
        {bound::dep_define_light_entry, softshade_define_light_entry},
        {bound::dep_has_color_dynamics, softshade_has_color_dynamics},
        {bound::dep_xwin_map_wintype, x11_xwin_map_wintype},
        {bound::dep_xwin_create_resource, x11_xwin_create_resource},
        {bound::dep_xwin_init_resource, x11_xwin_init_resource},
        {bound::dep_has_transparency, x11_transparency},
        {bound::dep_init_resolution, x11_init_resolution},
        {bound::dep_create_window_canvas, x_create_window_},
    };
    *rows = functions;
    return std::size(functions);
}

int x11_get_graph_funcs(graph_fns *table) {
    static const graph_fns own = make_table();
    *table = own;
    return 1;
}

void x11_start_on(Display *display, int screen, Window root) {
    int height, width, entries, depth;
    x_setup_basic_resources(display, screen, root);
    Initialize_Utility_decor(x11_set_wm_decoration, screen, root);
    x_inq_config(display, screen, &height, &width, &entries, &depth);
    init_xwn(x11_set_sys(x11_init_resolution(height, width)));
    x11_set_keysym_table();
}
int init_xwn(int value) {
    if (get_graphics_type() == 0) {
        double x, y;
        getxyres(&x, &y);
        put_char_params(x / 100 * 1.5, 0, x / 100);
        return value;
    }
    int width, height;
    x_get_font_params(text_font, 0, &width, &height, nullptr);
    put_char_params(height, 0, width);
    return value;
}

// Other back ends that end with this one have more to delete.
int x11_terminate(graph_window *) {
    for (int id = 0; id <= get_number_windows(); ++id)
        if (graph_window *const window = is_window_id_valid(id) ? get_window_address(id) : nullptr)
            window->functions.delete_window(window);
    return x_close_display();
}

int x11_ring_bell(graph_window *, int) {
    constexpr int loudness = 50;
    Display *const display = x_get_curr_display();
    XBell(display, loudness);
    XFlush(display);
    return 0;
}
int x11_get_msg_lines(graph_window *) {
    return 10;
}

int x11_using_x_for_opengl_xor() {
    return 0; // it draws all of its lines itself
}
