// The functions that the graphics toolkit asks for by name, with their types: those of the back end, of the
// user-interface framework and of the application. Any of them may be missing; a call then answers 0 and leaves its
// outputs alone, so preset them.
//
//     bound::pz_redraw(window, 0);
//     if (bound::get_solid_outline) ...
//     bound::scale_text_hgt.bind(same_height);
#pragma once
#include "base/function_registry.h"
#include "base/text_destination.h"
#include "math/math_types.h"

#include <cstdint>
#include <vector>

struct _XDisplay;
union _XEvent;
struct dl_selection;
struct entity;
struct fired_action;
struct float_arc;
struct graph_fns;
struct graph_window;
struct kov_file_path;
struct kov_text;
struct kov_window;
struct light_entry;
struct point_ent;
struct resource_set;
struct selection_request;
struct spline;
struct text;
struct uif_component;
struct view;
struct viewport;
struct window_info;
struct window_ref;

using dl_viewport_operation = int (*)(window_ref *window, viewport *shown);

template <class F> struct named_function;
template <class R, class... A> struct named_function<R(A...)> {
    const char *name;

    R operator()(A... arguments) const {
        const bound_function function = kov_call(name);
        if (function == kov_call_default_func) return R{};
        return reinterpret_cast<R (*)(A...)>(reinterpret_cast<any_function>(function))(arguments...);
    }
    explicit operator bool() const { return kov_call(name) != kov_call_default_func; }

    // 0 when somebody else has bound the name already (base/function_registry.h); the second replaces what was bound.
    int bind(R (*function)(A...)) const { return kov_bind(name, function); }
    int rebind(R (*function)(A...)) const { return kov_rebind(name, function); }
};

namespace bound {

// Of the back end. Where a back end has no use for an argument, it is 0.
inline constexpr named_function<int(int, int *entries, int *height, int *width, int *depth)> dep_chk_config{
    "dep_chk_config"};
inline constexpr named_function<int(graph_fns *table)> dep_copy_graphics_fns{"dep_copy_graphics_fns"};
inline constexpr named_function<int(int hook, double *constants)> dep_get_default_menu_cons{
    "dep_get_default_menu_cons"};
inline constexpr named_function<int(int height, int width)> dep_init_resolution{"dep_init_resolution"};
inline constexpr named_function<int(int)> dep_initialize{"dep_initialize"};
inline constexpr named_function<int()> dep_reset_select_kbd_data{"dep_reset_select_kbd_data"};
inline constexpr named_function<int()> dep_server_type{"dep_server_type"};
inline constexpr named_function<int(int, const char *name)> dep_set_display_name{"dep_set_display_name"};
inline constexpr named_function<int(int width, int characters)> dep_set_menu_width{"dep_set_menu_width"};
inline constexpr named_function<int(int type)> dep_xwin_map_wintype{"dep_xwin_map_wintype"};
inline constexpr named_function<int(_XDisplay *, int screen, unsigned long root, int resource_class, void **visual,
                                    void **gc_set, void **colour_map, int *flag)>
    dep_xwin_create_resource{"dep_xwin_create_resource"};
inline constexpr named_function<int(_XDisplay *, int resource_class, resource_set *)> dep_xwin_init_resource{
    "dep_xwin_init_resource"};
inline constexpr named_function<int(int, const wchar_t *text, double *width, double *height)> dep_get_text_outline{
    "dep_get_text_outline"};
inline constexpr named_function<unsigned long(char *buffer, int length, int *needed)> dep_get_colormap_info{
    "dep_get_colormap_info"};
inline constexpr named_function<int(int colour, char *buffer, int length, int *needed)> dep_get_color_info{
    "dep_get_color_info"};
inline constexpr named_function<int()> dep_show_lights{"dep_show_lights"};
inline constexpr named_function<int()> dep_has_directional_light{"dep_has_directional_light"};
inline constexpr named_function<int()> dep_has_point_light{"dep_has_point_light"};
inline constexpr named_function<int()> dep_has_spot_light{"dep_has_spot_light"};
inline constexpr named_function<int()> dep_number_lights{"dep_number_lights"};
inline constexpr named_function<int(graph_window *)> dep_has_light_dynamics{"dep_has_light_dynamics"};
inline constexpr named_function<int(graph_window *)> dep_has_color_dynamics{"dep_has_color_dynamics"};
inline constexpr named_function<int(graph_window *)> dep_has_transparency{"dep_has_transparency"};
inline constexpr named_function<int(graph_window *)> dep_has_threshold{"dep_has_threshold"};
inline constexpr named_function<int(graph_window *)> dep_has_line_smooth{"dep_has_line_smooth"};
inline constexpr named_function<int(graph_window *, const light_entry *, int light, int mode)> dep_define_light_entry{
    "dep_define_light_entry"};
inline constexpr named_function<int(window_info *, unsigned long parent, int map, int wait)> dep_create_window_canvas{
    "dep_create_window_canvas"};
inline constexpr named_function<int(int, _XDisplay *)> dep_get_hardware_status{"dep_get_hardware_status"};
inline constexpr named_function<int(graph_window *, const double *centre, double size)> dep_load_model_dimensions{
    "dep_load_model_dimensions"};
inline constexpr named_function<int(graph_window *, int value)> dep_set_line_smooth{"dep_set_line_smooth"};
inline constexpr named_function<int(graph_window *, int value)> dep_set_transparency{"dep_set_transparency"};
inline constexpr named_function<int(graph_window *, int value)> dep_set_threshold{"dep_set_threshold"};
inline constexpr named_function<int()> dep_use_rgbmode{"dep_use_rgbmode"};
inline constexpr named_function<int(window_ref *)> dep_cannot_use_trans_override{"dep_cannot_use_trans_override"};
inline constexpr named_function<int(window_ref *)> dep_delete_retained_window{"dep_delete_retained_window"};

// Of the back end: how Japanese is typed. Type 1 converts texts for the toolkit, which takes the keys one by one; type
// 2 reads whole lines in the conversion window, where the texts stand in rows (messages.h); 0 is none. Texts have room
// for 101 characters, and are converted where they stand.
inline constexpr named_function<int()> dep_get_conversion_type{"dep_get_conversion_type"};
inline constexpr named_function<int(const double *lower, const double *upper)> dep_jserver_init{
    "dep_jserver_init"}; // -1 when the input method can't be opened
inline constexpr named_function<int()> dep_jserver_term{"dep_jserver_term"};
inline constexpr named_function<int(wchar_t *line, const wchar_t *mode_text, const wchar_t *conversion_text,
                                    double input_row, double output_row)>
    dep_jdaemon{"dep_jdaemon"};
inline constexpr named_function<int(int mode)> dep_nihongo_input{
    "dep_nihongo_input"}; // the next key; below 0 when there will be none
inline constexpr named_function<int()> dep_clean_input{"dep_clean_input"};
inline constexpr named_function<int(int mode, wchar_t *text)> dep_modify_input{"dep_modify_input"};
inline constexpr named_function<int(int choose, wchar_t *text, double row)> dep_hira_to_kanj{
    "dep_hira_to_kanj"}; // to choose, it asks kanji_get_choices; -1 for a text without a conversion

// Of the user-interface framework. A frame is one of its components; those that are given one, or sizes, answer 0, or 4
// when they fail. The framework binds the display, the frames and the sizes when it starts. What remains is the
// application's: it hands on the events (toolkit_get_event_func), and to show a window in an area of a dialog, it binds
// toolkit_create_window_frame_func anew, which then answers that area. The toolkit calls it for windows of its own,
// too, such as texts and questions: these get a frame by uif_gframe_create (uif/frames.h).
//
// A menu or dialog of the framework begins a command that picks in two steps: its callback notes the command, and calls
// set_current_cmd(input_command::dialog); then kov_get_pick answers 0 (input.h), and the main loop runs the command.
// The toolkit looks up when the event that chose the command comes to it as a ClientMessage of type UI_DIALOG_ATOM. One
// click may call several callbacks, so commands of which none may be lost need a queue. tests/graphics/viewer does all
// of this, but for the queue.
//
// The toolkit's windows stand in the main window of the framework. To have them beside it, as they are without the
// framework, rebind(nullptr) toolkit_create_window_frame_func, toolkit_init_decoration_func and
// toolkit_init_active_area_func between the start of the framework and that of the toolkit.
//
// Closing such a window by its frame is left to the application, which sets a callback with uif_gframe_set_callback for
// frame_event::closed (uif/frames.h) on drawing_window(window)->frame; it may call kov_rid_edit_window.
//
// Both write trails, but that of the framework is only replayed by uif_main_loop. A program that waits for picks in its
// place starts the framework with attribute::no_trail, and writes what happens in dialogs into that of the toolkit
// (trail.h).
inline constexpr named_function<unsigned long(int x, int y, int width, int height, uif_component **frame)>
    toolkit_create_window_frame_func{"toolkit_create_window_frame_func"}; // the X window in the frame
inline constexpr named_function<_XDisplay *()> toolkit_get_display_func{"toolkit_get_display_func"};
inline constexpr named_function<int(_XEvent *event, int (*idle)(int), int milliseconds, void *)> toolkit_get_event_func{
    "toolkit_get_event_func"}; // calls the idle function, if any, while none comes
inline constexpr named_function<int()> toolkit_dialog_event_func{
    "toolkit_dialog_event_func"}; // a dialog has told something: 1 when it counts as a pick
inline constexpr named_function<int(uif_component *frame)> toolkit_delete_window_frame_func{
    "toolkit_delete_window_frame_func"};
inline constexpr named_function<int(uif_component *frame, const wchar_t *title)> toolkit_window_title_func{
    "toolkit_window_title_func"};
inline constexpr named_function<int(int *top, int *side)> toolkit_init_decoration_func{"toolkit_init_decoration_func"};
inline constexpr named_function<int(int *width, int *height)> toolkit_init_active_area_func{
    "toolkit_init_active_area_func"};
inline constexpr named_function<int(int)> toolkit_dialog_refresh_func{"toolkit_dialog_refresh_func"};
inline constexpr named_function<int(int iconify)> toolkit_dialog_iconify_func{"toolkit_dialog_iconify_func"};
inline constexpr named_function<int(const wchar_t *line)> toolkit_process_dlg_trl_event{
    "toolkit_process_dlg_trl_event"};
inline constexpr named_function<int()> toolkit_process_dialog_cmd{"toolkit_process_dialog_cmd"};

// Of the application: what windows and views show. "delete_view" is bound by the toolkit at its start unless somebody
// has. pz_redraw is called after the user has zoomed or panned (view_calls.h), window_redraw for each window of a
// bundle that is drawn anew; windows that were uncovered call neither, but what set_refresh_func was given (menus.h).
inline constexpr named_function<int()> is_kov_ferrin{"is_kov_ferrin"};
inline constexpr named_function<int(graph_window *)> grw_refresh{"grw_refresh"};
inline constexpr named_function<std::intptr_t(kov_window *, int)> pz_redraw{"pz_redraw"};
inline constexpr named_function<int(kov_window *)> window_redraw{"window_redraw"};
inline constexpr named_function<std::intptr_t(kov_window *)> get_window_object{"get_window_object"};
inline constexpr named_function<int(kov_window *)> init_graphical_input{"init_graphical_input"};
inline constexpr named_function<int(view *from, view *to, int mask)> copy_view_info{"copy_view_info"};
inline constexpr named_function<int(view *)> delete_view{"delete_view"};
inline constexpr named_function<int(viewport *)> remove_hilited_items{"remove_hilited_items"};
inline constexpr named_function<int()> in_drawing_mode{"in_drawing_mode"};
inline constexpr named_function<int()> is_current_markup_3d{"is_current_markup_3d"};
inline constexpr named_function<int(std::intptr_t object, double *box)> get_solid_outline{"get_solid_outline"};

// Of the application: registers the colours of an object in the current viewport. While the word is 1, it does so for
// results that are shown in a rainbow.
inline constexpr named_function<int(std::intptr_t object, int, int)> create_color_display{"create_color_display"};
inline constexpr named_function<int *(const double *to_device)> gen_shade_get_transform{"gen_shade_get_transform"};

// Of the application: shades triangles, whose form only it knows, in its transform for the matrix to the device.
inline constexpr named_function<int(graph_window *, const double *to_device, double scale, double least_radius,
                                    int value, const void *triangles, int *transform)>
    shade_triangles{"shade_triangles"};
inline constexpr named_function<int(const void *transform)> gen_shade_set_transform{"gen_shade_set_transform"};

// Of the application: 1 when the user has stopped a shaded picture, which is then not shown.
inline constexpr named_function<int()> user_interrupt_shading{"user_interrupt_shading"};

// Of the application: lines of help for an item, by the program that runs it or by its help key; 0 when it has none.
inline constexpr named_function<int(int program, const wchar_t *help_key, const wchar_t (**lines)[81], int *count)>
    kov_get_help_array{"kov_get_help_array"};

// Of the application: the objects that windows and display lists show. The first gives a name to a type, -1 for none.
inline constexpr named_function<std::intptr_t(int type, graph_window *)> get_list_name_by_type{"get_list_name_by_type"};
inline constexpr named_function<std::intptr_t(std::intptr_t name, int id)> get_name_list_ptr{"get_name_list_ptr"};
inline constexpr named_function<std::intptr_t(std::intptr_t name, graph_window *)> get_name_list_ptr_by_name{
    "get_name_list_ptr_by_name"};
inline constexpr named_function<int(const dl_selection *, std::intptr_t value, dl_viewport_operation)>
    saved_dlist_model_operation{"saved_dlist_model_operation"}; // on the lists that are stored with models

inline constexpr named_function<int(int type, const wchar_t *name, wchar_t *revision)> get_zev_revision{
    "get_zev_revision"};
inline constexpr named_function<int(kov_window *, const double *inverse_pixel, const double *lower, const double *upper,
                                    const double *device_lower, const double *device_upper)>
    resize_bitmap{"resize_bitmap"};
inline constexpr named_function<int(graph_window *)> free_bitmap{"free_bitmap"};
inline constexpr named_function<int(graph_window *, int)> free_triangles_in_wind{"free_triangles_in_wind"};
inline constexpr named_function<int()> free_all_triangles{"free_all_triangles"};
inline constexpr named_function<int(kov_window *)> rel_window_disp_txt{"rel_window_disp_txt"};
inline constexpr named_function<int(kov_window *)> shrink_window_disp_txt{"shrink_window_disp_txt"};

inline constexpr named_function<void(const spline *, double t, int normalised, double *point, double *first,
                                     double *second)>
    eval_spline{"eval_spline"}; // with two derivatives; outputs may be null

// 0 when the object is found, with the view of the window and the one that is stored; 4 when nobody answers, too.
inline constexpr named_function<int(int type, const wchar_t *name, int, view **shown, view **stored)>
    kov_window_inq_object_data{"kov_window_inq_object_data"};
inline constexpr named_function<int(int, int, int, int)> kov_window_object_data{"kov_window_object_data"};
inline constexpr named_function<int(kov_window *)> kov_window_enter_object{"kov_window_enter_object"};
inline constexpr named_function<int(const wchar_t *application, int *count, char **arguments)> dui_initialize{
    "dui_initialize"};
inline constexpr named_function<const char *()> get_version_string{"get_version_string"};
inline constexpr named_function<int(int status)> kov_exit{"kov_exit"}; // ends the program in the application's way

// Of the application: it may take the control key, alone, as an action: then it answers 1, and says in which window.
inline constexpr named_function<int(kov_window **window, fired_action *fired)> control_key_callback{
    "control_key_callback"};
inline constexpr named_function<int(window_ref *, const vector point, wide_destination text)> draft_convert_point{
    "draft_convert_point"}; // the position for windows that draft
inline constexpr named_function<int(graph_window *)> reset_spin_info{"reset_spin_info"}; // something else began

// Of the application: lines of trails that it has written itself, and picks that are replayed.
inline constexpr named_function<int(const char *line)> process_dynamic_drag_trl{"process_dynamic_drag_trl"};
inline constexpr named_function<int(const char *line)> process_transvec_trl{"process_transvec_trl"};
inline constexpr named_function<int(int operation, const int *values)> sball_operation_ptr{"sball_operation_ptr"};
inline constexpr named_function<int(const double *pick)> debug_show_trail_picks{"debug_show_trail_picks"};

// Of the application: computes an expression. 0, else 4 for one with variables, 11 when it can't be parsed, 92 when an
// operation gets what it can't work on.
inline constexpr named_function<int(const wchar_t *text, double *value)> parse_lf{"parse_lf"};

// Of the application: objects that users may choose, by the list of their type (get_list_name_by_type). Those in its
// session have ids; -1 ends a list.
inline constexpr named_function<int(std::intptr_t list)> first_in_name_list{"first_in_name_list"};
inline constexpr named_function<int(std::intptr_t list, int id)> next_in_name_list{"next_in_name_list"};
inline constexpr named_function<int(std::intptr_t list, int id)> get_name_list_sub_class_type{
    "get_name_list_sub_class_type"};
inline constexpr named_function<const wchar_t *(std::intptr_t list, int id)> get_name_list_name{"get_name_list_name"};
inline constexpr named_function<int(std::intptr_t object)> is_model_invis_to_user{"is_model_invis_to_user"};

// Of the application: the names of objects that it has links to, added to a growable array, and the file of one of
// them. Both answer 0, or else have failed.
inline constexpr named_function<int(int type, wchar_t (**names)[256])> get_ll_obj_names_by_type{
    "get_ll_obj_names_by_type"};
inline constexpr named_function<int(const wchar_t *name, kov_file_path *file)> set_sel_ll_obj_file_path{
    "set_sel_ll_obj_file_path"};

// Of the application: directories of the user's own; a choice of files that takes the place of the menus, and answers
// as they do; the masks for files of a type whose names fit a pattern.
inline constexpr named_function<const wchar_t *()> get_user_symbols_directory{"get_user_symbols_directory"};
inline constexpr named_function<const wchar_t *()> get_user_spool_directory{"get_user_spool_directory"};
inline constexpr named_function<int(const selection_request *, std::vector<kov_file_path> **chosen)> odd_search_file{
    "odd_search_file"};
inline constexpr named_function<const wchar_t *(int type, const wchar_t *pattern)> gen_files_search_string{
    "gen_files_search_string"};

// Of the application: the directory of a project in place of its name, in three buffers of 257 characters. Without a
// name it is the current project, and 0 says that the file is none of its.
inline constexpr named_function<int(const wchar_t *project, wchar_t *directory, wchar_t *name, wchar_t *extension)>
    kov_proj_dir_to_local_path{"kov_proj_dir_to_local_path"};

// Of the application: how texts look. The first two make a number of their first argument, and get the text's id. While
// scale_text_hgt isn't bound, all texts have the same height.
inline constexpr named_function<int(double height, double *out, int id)> scale_text_hgt{"scale_text_hgt"};
inline constexpr named_function<int(double thickness, double *out, int id)> scale_text_thickness{
    "scale_text_thickness"};
inline constexpr named_function<int(double *factor, int id)> get_text_width_factor{"get_text_width_factor"};
inline constexpr named_function<int(text *record, int)> set_text_model{"set_text_model"};
inline constexpr named_function<int()> in_shaded_mode{"in_shaded_mode"};
inline constexpr named_function<void(text *record, int how)> xdisplay_dl_text_entity{"xdisplay_dl_text_entity"};

// Of the application: dots and arrows that it knows more about than the entity says.
inline constexpr named_function<double(const point_ent *)> get_node_radius{"get_node_radius"};
inline constexpr named_function<double(const point_ent *)> get_cbl_loc_radius{"get_cbl_loc_radius"};
inline constexpr named_function<entity *(entity *dimension, int attachment)> trim_one_leader_for_arr{
    "trim_one_leader_for_arr"};
inline constexpr named_function<int(entity *arrow)> reset_arrow_coord{"reset_arrow_coord"};

// Where drawing goes in place of a window, in interface mode. Functions that end in _f take floats. Lines of a text are
// counted polylines.
inline constexpr named_function<int(const point_ent *)> kovintf_point_ent{"kovintf_point_ent"};
inline constexpr named_function<int(const vector from, const vector to)> kovintf_line{"kovintf_line"};
inline constexpr named_function<int(const float *from, const float *to)> kovintf_line_f{"kovintf_line_f"};
inline constexpr named_function<int(int count, const vector *points)> kovintf_polyline{"kovintf_polyline"};
inline constexpr named_function<int(int count, const float (*points)[3])> kovintf_polyline_f{"kovintf_polyline_f"};
inline constexpr named_function<int(const vector a, const vector b)> kovintf_box{"kovintf_box"};
inline constexpr named_function<int(const float *a, const float *b)> kovintf_box_f{"kovintf_box_f"};
inline constexpr named_function<int(const vector *points, int count)> kovintf_filled_poly{"kovintf_filled_poly"};
inline constexpr named_function<int(const float (*points)[3], int count)> kovintf_filled_poly_f{
    "kovintf_filled_poly_f"};
inline constexpr named_function<int(const vector center, double radius, double least_radius)> kovintf_filled_circle{
    "kovintf_filled_circle"};
inline constexpr named_function<int(const float *center, double radius, double least_radius)> kovintf_filled_circle_f{
    "kovintf_filled_circle_f"};
inline constexpr named_function<int(const vector center, double radius)> kovintf_circle{"kovintf_circle"};
inline constexpr named_function<int(const void *arc, int, int size, const vector z_axis, int)> kovintf_arc{
    "kovintf_arc"}; // of one of the types of arcs, with the size of its record
inline constexpr named_function<int(const float_arc *)> kovintf_arc_f{"kovintf_arc_f"};
inline constexpr named_function<int(const kov_text *)> kovintf_text{"kovintf_text"};
inline constexpr named_function<int(const kov_text *)> kovintf_text_f{"kovintf_text_f"};
inline constexpr named_function<int(const float *lower, const float *upper)> kovintf_set_clipping_f{
    "kovintf_set_clipping_f"};
inline constexpr named_function<int()> kovintf_reset_clipping{"kovintf_reset_clipping"};
inline constexpr named_function<int(const vector *points, const int *counts, int polylines, int point_count)>
    kovintf_line_array{"kovintf_line_array"};
inline constexpr named_function<int(const float (*points)[3], const int *counts, int polylines)> kovintf_line_array_f{
    "kovintf_line_array_f"};
inline constexpr named_function<int(int joined)> set_intf_connect_line{
    "set_intf_connect_line"}; // 1: the lines that follow are one polyline, until 0
inline constexpr named_function<int(double *scale)> get_intf_tess_scale{
    "get_intf_tess_scale"}; // of the points of an ellipse: a factor on what it has been

} // namespace bound
