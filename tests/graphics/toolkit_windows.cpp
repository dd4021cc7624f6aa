#include "graphics/toolkit_windows.h"

#include "base/function_registry.h"
#include "base/system_info.h"
#include "files/messages/keyed_catalogue.h"
#include "files/messages/message_paths.h"
#include "files/search/installation.h"
#include "graphics/commands.h"
#include "graphics/draw_context.h"
#include "graphics/line_styles.h"
#include "graphics/menus/command_path.h"
#include "graphics/menus/stack.h"
#include "graphics/menus/table.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"
#include "graphics/toolkit/no_graphics.h"
#include "graphics/toolkit/windows/bundles.h"
#include "graphics/toolkit/windows/current.h"
#include "graphics/toolkit/windows/records.h"
#include "graphics/view_calls.h"
#include "support/source_path.h"

#include <cstdlib>

namespace {

int create(graph_window *, int, const wchar_t *, int, const double *) {
    return the_device().refuses > 0 && the_device().refuses--;
}
int create_sub(graph_window *, int) {
    return create(nullptr, 0, nullptr, 0, nullptr);
}
int put_title(graph_window *, const wchar_t *, const wchar_t *decorated) {
    the_device().titles.push_back(decorated);
    return 0;
}
int map(graph_window *window, int) {
    if (window) the_device().mapped.push_back(window->id);
    return 0;
}
int unmap(graph_window *window, int) {
    if (window) the_device().unmapped.push_back(window->id);
    return 0;
}
int lower_left(graph_window *window, double *corner) { // y runs down
    corner[0] = 0;
    corner[1] = window->canvas.height;
    return 0;
}
int upper_right(graph_window *window, double *corner) {
    corner[0] = window->canvas.width;
    corner[1] = 0;
    return 0;
}
int click(graph_window *window, int *id, double *point, int *, int *, int *button, int *, const wchar_t **, menu_row *,
          resize_record **, input_event *) {
    *id = window->id;
    point[0] = point[1] = 1;
    return *button = 1;
}
int ten_lines(graph_window *) {
    return 10;
}

int copy_functions(graph_fns *table) {
    no_get_graph_funcs(table);
    if (!get_graphics_type()) return 1;
    table->create_window = create;
    table->create_sub_window = create_sub;
    table->put_title = put_title;
    table->map_window = map;
    table->unmap_window = unmap;
    table->alt_bottom_left = lower_left;
    table->alt_top_right = upper_right;
    table->get_msg_lines = ten_lines;
    return 1;
}

void prepare_process() {
    setenv("LUMIDEX_DIRECTORY", source_path("share").c_str(), 1);
    Initialize_Toolkit_File_Man("lumidex", nullptr);
    Initialize_Utility_Msg_sys();
    msg_init(L"msgtxt.ndx");
    kov_load_std_linestyles();
    bound::dep_copy_graphics_fns.rebind(copy_functions);
    bound::delete_view.rebind(+[](view *old) {
        free_view(old);
        return 0;
    });
    const view_box screen = {{0, 0, 0}, {1000, 843.75, 0}}, inner = {{100, 84.375, 0}, {900, 759.375, 0}};
    set_default_view_params(&screen, &inner);
}

// Whatever a test has left to be done concerns no other one.
struct clean_desk : testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo &) override {
        clear__menus_(kovmenu_stack_size());
        while (number_active_menus() >= 0)
            delete_menu(0);
        clean_command_path_until(command_path_menu_id(0));
        shrink_kov_menus(0);
        kovmenu_no_exit(0);
        return_exit_value();
        set_kov_exit_flag(0);
        set_input_mode(input_modes::interactive);
    }
};

// Before the first test, so that their order makes no difference.
struct prepared_process : testing::Environment {
    void SetUp() override {
        prepare_process();
        testing::UnitTest::GetInstance()->listeners().Append(new clean_desk);
    }
};
testing::Environment *const environment = testing::AddGlobalTestEnvironment(new prepared_process);

} // namespace

test_device &the_device() {
    static test_device device;
    return device;
}

ToolkitWindows::ToolkitWindows() {
    the_device() = {};
    set_graphics_type(0);
    set_number_windows(-1);
    draw_mode(draw_modes::copy);
    create_window("MAIN", 0, nullptr);
    kov_create_window("MESSAGES", 2, nullptr);
    enter_base_window();
}

ToolkitWindows::~ToolkitWindows() {
    for (int id = most_windows - 1; id > 0; id--)
        if (is_window_id_valid(id)) kov_rid_edit_window(get_window_address(id));
    set_base_window_ptr(nullptr);
    forget_current_window();
    while (graph_window *const window = get_first_window()) {
        delete_window_from_kov_window(window);
        delete_window_from_list(window);
    }
    set_number_windows(-1);
    set_graphics_type(0);
}

kov_window *ToolkitWindows::make_window(int kind) {
    return create_window("VIEW", kind, nullptr);
}

void ToolkitWindows::click_in(graph_window *window) {
    window->functions.get_buttons_pointers = click;
}

void ToolkitWindows::use_device() {
    set_graphics_type(8);
    kovwind_map_all_unmapped(0);
}
