#include "graphics/toolkit/start.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/host_services.h"
#include "base/memory_blocks.h"
#include "base/memory_loop.h"
#include "base/narrow_strings.h"
#include "base/system_info.h"
#include "datafile/record_reader.h"
#include "files/messages/keyed_catalogue.h"
#include "files/messages/keyed_format.h"
#include "files/search/installation.h"
#include "files/search/language_paths.h"
#include "files/system/hosts_and_users.h"
#include "files/system/shell_commands.h"
#include "graphics/back_end.h"
#include "graphics/colours.h"
#include "graphics/commands.h"
#include "graphics/display_lists.h"
#include "graphics/input.h"
#include "graphics/line_styles.h"
#include "graphics/menus.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/stroke_text.h"
#include "graphics/tessellation.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/back_end_binding.h"
#include "graphics/toolkit/busy_clock.h"
#include "graphics/toolkit/config_files.h"
#include "graphics/toolkit/menu_defaults.h"
#include "graphics/toolkit/option_tables.h"
#include "graphics/toolkit/settings.h"
#include "graphics/toolkit/windows/hardware_view.h"
#include "graphics/toolkit/windows/matrix_stack.h"
#include "graphics/toolkit/windows/records.h"
#include "graphics/toolkit/windows/views.h"
#include "graphics/tools.h"
#include "graphics/trail.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <cstdlib>
#include <string>

namespace {

constexpr int start_run_mode = -1; // errors in configuration files are printed, and nobody waits for the user

int is_started_by_host, shade_with;
std::string prompt_text;
int prompt_number;

class temporary_run_mode {
public:
    explicit temporary_run_mode(int mode) : usual(get_run_mode()) { set_run_mode(mode); }
    ~temporary_run_mode() { set_run_mode(usual); }
    temporary_run_mode(const temporary_run_mode &) = delete;

private:
    const int usual;
};

void read_configuration() {
    set_kov_menu_default_def(1);
    configuration_file(1);
}

// What the files may change.
void set_defaults(int load_default_graphics) {
    if (load_default_graphics) set_graphics_type(get_default_graphics_type());
    set_input_mode(input_modes::interactive);
    set_brake_route(0);
    set_display_clock(0);
}

int delete_own_view(view *which) {
    free_view(which);
    return 0;
}

void set_default_view() {
    view_box screen = {}, middle = {};
    getxyres(&screen.upper[0], &screen.upper[1]);
    for (const int axis : {0, 1}) {
        middle.lower[axis] = 0.1 * screen.upper[axis];
        middle.upper[axis] = 0.9 * screen.upper[axis];
    }
    set_default_view_params(&screen, &middle);
    initialize_scr_midpnt(screen.lower, screen.upper);
}

void place_menus() {
    initialize_menu_items();
    const menu_constants constants = get_default_menu_cons();
    initialize_menu_position(33.0 - constants.item_width - constants.margin);
}

void init_io_func() {
    set_right_button_func(hlp_full);
    set_exit_item_func(msg_clear);
    set_enter_item_func(enter_item_kov);
    set_get_command_func(seek_command);
    set_mgr_smsg_func(smsg_put_buffer_);
    set_mgr_msg_func([](const char *key, format_args arguments) { msg_put_(key, arguments); });
    // The clock stands still while a command of the shell runs.
    set_dcl_com_start_func([](int) { return end_alarm(); });
    set_dcl_com_end_func([](int) { return start_alarm(); });
}

void init_non_graphic() {
    constexpr double height = 1000.0 * 0.02, gap = height / 12;
    put_char_params(height, gap, height * 2 / 3 + gap);
}

void check_display() {
    int colors = 0, width = 0, height = 0, planes = 0;
    if (!check_config(&colors, &width, &height, &planes)) std::exit(1);
    if (planes == 1 && get_graphics_type() == graphics_types::x_windows) set_hlr_display(1);
}

void set_refresh_functions() {
    set_refresh_func(refresh_menu_items, [](const refresh_target &target) { return display_menu_items(target.menu); });
    set_refresh_func(refresh_messages, [](const refresh_target &) {
        display_message_and_help_window();
        return 1;
    });
    set_refresh_func(refresh_text_tool, [](const refresh_target &target) { return txttool_refresh(target.window); });
    set_refresh_func(refresh_japanese_line, [](const refresh_target &) { return kanji_update_msg_line(); });
    set_refresh_func(refresh_scroll_bar,
                     [](const refresh_target &target) { return refresh_msg_scroll_bar(target.parent, target.window); });
    set_refresh_func(refresh_graph,
                     [](const refresh_target &target) { return bound::grw_refresh(drawing_window(target.window)); });
}

} // namespace

int kov_tool_initialize(int load_default_graphics) {
    if (!is_started_by_host) toolkit_load_env(load_default_graphics);
    kov_set_input_devices_allowed(is_started_by_host);
    bound::dep_initialize(0);
    txttool_init();
    trl_open_output();
    init_qel_path_list();
    if (load_std_fonts() == -1) return 0;

    check_env_set();
    put_interface_mode(0);
    set_msg_height(1);
    set_default_view();
    init_view_matrix_stacks();
    place_menus();
    set_first_window(nullptr);
    set_hardware_part(0);
    msg_init(L"msgtxt.ndx");
    kov_load_std_linestyles();
    init_io_func();
    init_trl_sp_functions();
    set_disp_list_output_device(1);
    check_display();

    set_number_windows(-1);
    init_non_graphic();
    allocate_window_ptrs_array(0);
    reset_window_ptrs(0);
    set_refresh_functions();
    init_basic_colors();
    set_current_menu_item(-1);
    config_set_init_menu_width();
    set_debug_memory_func(debug_memory_ugc_struct_dump);
    return 1;
}

int toolkit_load_env(int load_default_graphics) {
    init_toolkit_config();
    bind_toolkit_functions();
    kov_init_trig_tables();
    if (is_started_by_host) {
        read_configuration();
    } else {
        set_defaults(load_default_graphics);
        const temporary_run_mode mode(start_run_mode);
        read_configuration();
    }
    dialog_init(get_application_name_ws(), nullptr, nullptr);
    graph_init(get_graphics_type());
    return 1;
}

int init_toolkit_config() {
    set_config_table_array(0, toolkit_options);
    if (!bound::is_kov_ferrin()) set_config_table_array(0, further_toolkit_options);
    turn_hilite_on(0);
    hlp_set();
    bell_set();
    set_text_hgt_factor(56);
    return set_color_defaults();
}

int bind_toolkit_functions() {
    if (!bound::delete_view) bound::delete_view.bind(delete_own_view);
    return kov_is_bound("abort_edit_window") || kov_bind("abort_edit_window", abort_edit_window);
}

int kov_tool_terminate() {
    for (int id = get_max_num_of_windows() - 1; id >= 0; id--) {
        const bool is_whole = is_window_id_valid(id) && get_window_address(id)->kind != window_kind::sub_window;
        if (is_whole) delete_window_(get_window_address(id)); // with its sub-windows
    }
    for (int slot = number_active_menus(); slot >= 0; slot--)
        delete_menu(index_of_active_menu(slot));
    if (graph_window *const window = get_current_window_address()) window->functions.terminate(window);
    return 1;
}

int check_config(int *colors, int *width, int *height, int *planes) {
    if (bound::dep_chk_config(0, colors, height, width, planes)) return 1;
    if (*planes < 4) kov_fprintf(stderr, "%s needs at least 4 bit-planes to run.\n", product_title());
    kov_printf("can not run on %-40s !\n", "Machine ???");
    return 0;
}

void check_env_set() {
    static char entry[300]; // belongs to the environment then
    char name[256];
    if (!std::getenv("USER") && get_login_name(name)) {
        kov_sprintf(entry, "USER=%s", name);
        kov_putenv(entry);
    }
    if (!user_run_mode() && !std::getenv("USER")) kov_printf("Environment variable USER is not set\n");
}

void set_def_display_name() {
    constexpr char name[] = ":0.0";
    bound::dep_set_display_name(0, name);
    dialog_set_def_display_name(name);
}

int set_init_by_kov(int value) {
    return is_started_by_host = value;
}

int initterm_prompt_info(const char *text, int number) {
    prompt_text = text;
    return prompt_number = number;
}
void get_init_prompt_info(const char **text, int *number) {
    *text = prompt_text.c_str();
    *number = prompt_number;
}

int set_shade_with(int value) {
    return shade_with = value;
}
int get_shade_with_flag() {
    return shade_with;
}
