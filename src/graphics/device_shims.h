// Device shims: the device functions by which applications and other rooms reach a window's device.
#pragma once
#include "graphics/device_table.h"
#include "graphics/windows.h"

// Each calls one slot of a window's table, or of the drawing window of a bundle, with the further arguments that the
// slot takes. Without graphics they answer 0 and call nothing. The window must exist.
namespace device {
// Declared but never defined, so a slot that doesn't fit the specialisation below stops the build
// where it is named. What fits is a member of graph_fns that points to a function whose first
// parameter is a graph_window *.
template <auto slot> struct shim;
// The result R and the further parameters A come from the slot's own type. A slot declared as int
// (*)(graph_window *, double) gives int call(window_ref *, double): only the window parameter
// differs. When a slot's signature changes in the table, its shim changes with it, and callers
// that no longer fit fail to compile.
template <class R, class... A, R (*graph_fns::*slot)(graph_window *, A...)> struct shim<slot> {
    static R call(window_ref *window, A... arguments) {
        // Looked up once, so that the table and the window passed to the slot belong together.
        // Taking the slot from one window and passing another would run a back end on a window
        // that isn't its own.
        graph_window *const drawing = drawing_window(window);
        // The type is tested before the slot is read, so a window without graphics may have any
        // content in its table. With graphics the slot is called untested: an unused one must hold
        // a function such as graph_dummy, not null. R{} is 0 for numbers, null for pointers, and
        // also fits slots that return nothing.
        return *drawing->graphics_type ? (drawing->functions.*slot)(drawing, arguments...) : R{};
    }
};
} // namespace device
// A constant pointer to the static function, of type R (*)(window_ref *, A...). The shim is chosen
// by the slot itself and not by its type, so two slots with equal signatures still get two
// different functions.
template <auto slot> inline constexpr auto device_shim = device::shim<slot>::call;

// These names are constants that hold function pointers. They are called like functions, but can't
// be overloaded, have no default arguments and can't be declared elsewhere as functions. The table
// has 184 slots and 60 have a name here; another one needs just a line of this form, or
// device_shim with the slot at the place of use.
inline constexpr auto gfn_shade_process = device_shim<&graph_fns::shade_process>;
inline constexpr auto gfn_shade_color_process = device_shim<&graph_fns::shade_color_process>;
inline constexpr auto gfn_shade_facet_process = device_shim<&graph_fns::shade_facet_process>;
inline constexpr auto gfn_shade_2sided_process = device_shim<&graph_fns::shade_2sided_process>;
inline constexpr auto gfn_set_trans_override = device_shim<&graph_fns::set_trans_override>;
inline constexpr auto gfn_bitmap = device_shim<&graph_fns::bitmap>;
inline constexpr auto gfn_can_save_hard_shade = device_shim<&graph_fns::can_save_hard_shade>;
inline constexpr auto gfn_reset_spin = device_shim<&graph_fns::reset_spin>;
inline constexpr auto gfn_can_use_retained_window = device_shim<&graph_fns::can_use_retained_window>;
inline constexpr auto gfn_define_mat_entry = device_shim<&graph_fns::define_mat_entry>;
inline constexpr auto gfn_disable_char_input = device_shim<&graph_fns::disable_char_input>;
inline constexpr auto gfn_enable_char_input = device_shim<&graph_fns::enable_char_input>;
inline constexpr auto gfn_get_one_graphic_char = device_shim<&graph_fns::get_one_graphic_char>;
inline constexpr auto gfn_grab_input_focus = device_shim<&graph_fns::grab_input_focus>;
inline constexpr auto gfn_clear_zbuffer = device_shim<&graph_fns::clear_zbuffer>;
inline constexpr auto gfn_have_hardware_line_draw = device_shim<&graph_fns::have_hardware_line_draw>;
inline constexpr auto gfn_have_hardware_spin = device_shim<&graph_fns::have_hardware_spin>;
inline constexpr auto gfn_init_shd_type_proc = device_shim<&graph_fns::init_shd_type_proc>;
inline constexpr auto gfn_init_spin = device_shim<&graph_fns::init_spin>;
inline constexpr auto gfn_init_window = device_shim<&graph_fns::init_window>;
inline constexpr auto gfn_initialize_hardware = device_shim<&graph_fns::initialize_hardware>;
inline constexpr auto gfn_load_hardware_matrix = device_shim<&graph_fns::load_hardware_matrix>;
inline constexpr auto gfn_putarc = device_shim<&graph_fns::putarc>;
inline constexpr auto gfn_release_input_focus = device_shim<&graph_fns::release_input_focus>;
inline constexpr auto gfn_reset_hardware = device_shim<&graph_fns::reset_hardware>;
inline constexpr auto gfn_reset_hardware_matrix = device_shim<&graph_fns::reset_hardware_matrix>;
inline constexpr auto gfn_reset_window = device_shim<&graph_fns::reset_window>;
inline constexpr auto gfn_restore_2d = device_shim<&graph_fns::restore_2d>;
inline constexpr auto gfn_restore_3d = device_shim<&graph_fns::restore_3d>;
inline constexpr auto gfn_restore_hardware_matrix = device_shim<&graph_fns::restore_hardware_matrix>;
inline constexpr auto gfn_set_cur_material = device_shim<&graph_fns::set_cur_material>;
inline constexpr auto gfn_set_current_dl_transform = device_shim<&graph_fns::set_current_dl_transform>;
inline constexpr auto gfn_set_edge_overlay = device_shim<&graph_fns::set_edge_overlay>;
inline constexpr auto gfn_set_viewport = device_shim<&graph_fns::set_viewport>;
inline constexpr auto gfn_shade_restore = device_shim<&graph_fns::shade_restore>;
inline constexpr auto gfn_shade_save = device_shim<&graph_fns::shade_save>;
inline constexpr auto gfn_system_call = device_shim<&graph_fns::system_call>;
inline constexpr auto gfn_update_window = device_shim<&graph_fns::update_window>;
inline constexpr auto gfn_write_edge_block = device_shim<&graph_fns::write_edge_block>;
inline constexpr auto gfn_write_strip = device_shim<&graph_fns::write_strip>;
inline constexpr auto gfn_write_strip_edges = device_shim<&graph_fns::write_strip_edges>;
inline constexpr auto gfn_write_triangle_block = device_shim<&graph_fns::write_triangle_block>;
inline constexpr auto gfn_load_text_font = device_shim<&graph_fns::load_text_font>;
inline constexpr auto gfn_check_kbd_button_event = device_shim<&graph_fns::check_kbd_button_event>;
inline constexpr auto gfn_display_retained_window = device_shim<&graph_fns::display_retained_window>;
inline constexpr auto gfn_retained_window_valid = device_shim<&graph_fns::retained_window_valid>;
// For a question like this one, a 0 can come from the device or from a window without graphics. A
// caller that must tell the two apart has to look at graphics_type itself.
inline constexpr auto gfn_has_clip_plane = device_shim<&graph_fns::has_clip_plane>;
inline constexpr auto gfn_set_clip_plane = device_shim<&graph_fns::set_clip_plane>;
inline constexpr auto gfn_has_depthcue = device_shim<&graph_fns::has_depthcue>;
inline constexpr auto gfn_set_depthcue = device_shim<&graph_fns::set_depthcue>;
inline constexpr auto gfn_has_shaded_depthcue = device_shim<&graph_fns::has_shaded_depthcue>;
inline constexpr auto gfn_has_mono_lights = device_shim<&graph_fns::has_mono_lights>;
inline constexpr auto gfn_has_true_transparency = device_shim<&graph_fns::has_true_transparency>;
inline constexpr auto gfn_set_shadepass = device_shim<&graph_fns::set_shadepass>;
// This name and the next are shorter than their slots, start_rendering and finish_rendering, so a
// search for the slot's name alone doesn't find the callers.
inline constexpr auto gfn_start_render = device_shim<&graph_fns::start_rendering>;
inline constexpr auto gfn_finish_render = device_shim<&graph_fns::finish_rendering>;
inline constexpr auto gfn_set_zclipping = device_shim<&graph_fns::set_zclipping>;
inline constexpr auto gfn_get_zclipping = device_shim<&graph_fns::get_zclipping>;
inline constexpr auto gfn_set_clipping_ortho = device_shim<&graph_fns::set_clipping_ortho>;
inline constexpr auto gfn_set_clipping_persp = device_shim<&graph_fns::set_clipping_persp>;
