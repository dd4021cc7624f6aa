// Shaded solids in four windows of the graphics toolkit, which stand in a dialog of the user-interface framework.
// view.res describes the dialog. Here stand in turn the model, its views, the commands that the buttons begin, what the
// toolkit asks the framework for, and the start.
//
//     build/plain/viewer [TRAIL]
//
// The buttons work on the view that was clicked last. What the user does stands in trail.txt.1 afterwards, the next
// time in trail.txt.2. Under another name, this file does it again, and the user goes on.
#include "base/base.h"
#include "files/files.h"
#include "graphics/graphics.h"
#include "graphics/named_functions.h"
#include "math/matrix4.h"
#include "uif/component_life.h"
#include "uif/uif.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include <X11/Intrinsic.h>

namespace {

// The model: blocks, as the shaders take them (graphics/shaded_solids.h).

constexpr double reach = 400; // of the model, from its middle
int material;
block_vertex **vertices; // a chunked array
std::vector<triangle_record> triangles;
std::vector<edge_record> edges;

void add_triangle(const triangle_record &triangle) {
    triangles.push_back(triangle);
    edge_record &edge = edges.emplace_back();
    std::ranges::copy(triangle.vertices, edge.vertices);
    std::ranges::copy(triangle.edge_colors, edge.colors);
}

void add_block(const vector center, const vector size) {
    constexpr int line = color_white, none = edge_color::none;
    for (int axis = 0; axis < 3; axis++)
        for (const int side : {-1, 1}) {
            const int first = static_cast<int>(har_total(&vertices));
            for (int corner = 0; corner < 4; corner++) { // clockwise, as they are seen from outside
                block_vertex &made = *har_inflate(&vertices);
                int away[3];
                away[axis] = side;
                away[(axis + 1) % 3] = corner == 1 || corner == 2 ? 1 : -1;
                away[(axis + 2) % 3] = corner >= 2 ? -side : side;
                for (int i = 0; i < 3; i++)
                    made.position[i] = static_cast<float>(center[i] + away[i] * size[i] / 2);
                made.normal[axis] = static_cast<float>(side);
            }
            add_triangle({{first, first + 1, first + 2}, {line, line, none}, {}});
            add_triangle({{first, first + 2, first + 3}, {none, line, line}, {}});
        }
}

void make_model() {
    vertices = har_alloc<block_vertex>(100);
    constexpr vector blocks[][2] = {
        {{0, 0, -100}, {500, 300, 60}}, {{-220, 0, 50}, {60, 300, 240}}, {{100, 50, -20}, {120, 120, 100}}};
    for (const auto &[center, size] : blocks)
        add_block(center, size);
}

// The views. Each is named after its area in the dialog. The rows of its matrix say where the axes of the model and its
// middle are in the window, whose own axes run to the right, up, and to the user.

struct model_view {
    const char *name;
    matrix4 axes;
    int window = -1; // its id: the view may be closed
} views[] = {
    {"front", {1, 0, 0, 0, 0, 0, -1, 0, 0, 1, 0, 0, 500, 420, 0, 1}},
    {"side", {0, 0, 1, 0, 1, 0, 0, 0, 0, 1, 0, 0, 500, 420, 0, 1}},
    {"top", {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 500, 420, 0, 1}},
    {"isometric", {.7071, -.4082, .5774, 0, .7071, .4082, -.5774, 0, 0, .8165, .5774, 0, 500, 420, 0, 1}},
};

const model_view &view_in(int window) {
    return *std::ranges::find(views, window, &model_view::window);
}

// The toolkit calls it for windows that were uncovered or have a new size, too.
int draw(const refresh_target &target) {
    graph_window *const window = drawing_window(target.window);
    const double *const axes = view_in(window->id).axes;
    const outline box = {-reach, -reach, -reach, reach, reach, reach};
    const int sides[] = {material, material};
    void **const corners = reinterpret_cast<void **>(vertices);
    enter_window_low(window); // whose material it is
    gfn_start_render(window, 1);
    set_hardware_outline(box, axes);
    load_hardware_data(window, get_graph_fn_ptr(window)->init_window, axes, nullptr);
    gfn_set_cur_material(window, sides);
    gfn_write_triangle_block(window, static_cast<int>(triangles.size()), triangles.data(), corners, 0);
    gfn_set_edge_overlay(window, 1);
    gfn_write_edge_block(window, static_cast<int>(edges.size()), edges.data(), corners);
    gfn_set_edge_overlay(window, 0);
    gfn_finish_render(window);
    return 1;
}

void redraw(window_ref *window) {
    clear_window_(window);
    refresh_window(window, 2);
}
void redraw_all() {
    for (const model_view &each : views)
        if (is_window_id_valid(each.window)) redraw(get_window_address(each.window));
}

// The commands.

bool asks; // a question: all that is typed is its answer, and the buttons do nothing

bool ask_size(double *size) {
    constexpr double sizes[] = {10, 400};
    msg_display_ws(L"Size of the block [100]: ", 0);
    asks = true;
    const int answer = msg_get(msg_real, size, sizes, nullptr);
    asks = false;
    return answer >= 0;
}

void add() {
    double size = 100;
    if (!ask_size(&size)) return;
    vector place;
    int button;
    msg_display_ws(L"Pick its place, in any view.", 0);
    if (!kov_get_pick(place, &button, pick_code::left, 0)) return; // another command was chosen
    matrix4 to_model;
    inv_matrix4(view_in(kov_get_current_window()).axes, to_model); // the pick has made its window the current one
    point_x_matrix4(to_model, place, place);
    const vector sides = {size, size, size};
    add_block(place, sides);
    redraw_all();
}

void zoom_in() {
    window_zoom(1.5);
    update_window_zoom_params(get_current_window_ptr());
    redraw(get_current_window_ptr());
}

void zoom_all() {
    window_reset_pz_matrix();
    redraw(get_current_window_ptr());
}

void close_view() {
    if (is_base_window_ptr(get_current_window_ptr())) return;
    kov_rid_edit_window(get_current_window_ptr());
    enter_base_window();
}

const struct command {
    const char *button;
    void (*run)();
} commands[] = {{"add", add}, {"zoom", zoom_in}, {"all", zoom_all}, {"close", close_view}};

// A button only notes its command, and ends the wait for a pick, which answers 0. Then the main loop runs the command,
// which may wait for picks itself. One click may call several callbacks, such as those of a list or of radio buttons:
// commands of which none may be lost need a queue.
const command *chosen;

void choose(const command &pressed) {
    chosen = &pressed;
    set_current_cmd(input_command::dialog);
}

// In the trail, a command is a line of the dialog: the toolkit hands it back in a replay.
void run_chosen() {
    const command &next = *std::exchange(chosen, nullptr);
    trl_put((std::string("~") + next.button + "\n").c_str());
    next.run();
}
int choose_again(const wchar_t *line) {
    for (const command &each : commands)
        if (to_wide(each.button) + L"\n" == line + 1) choose(each);
    return 1;
}

// What the toolkit asks the framework for. Its events come through it, and its windows get areas of the dialog in place
// of frames of their own.

const char *next_area; // null for windows that the toolkit makes by itself, such as texts and questions

int next_event(XEvent *event, int (*)(int), int, void *) {
    const command *const before = chosen;
    XtAppNextEvent(XtDisplayToApplicationContext(uif_get_display_info()), event);
    if (asks && (event->type == KeyPress || event->type == KeyRelease))
        event->xkey.window = uif_pixmap_get_window_ptr("view", "messages"); // whatever has the focus
    else
        XtDispatchEvent(event);
    if (chosen != before) { // tells the toolkit to look up: otherwise it waits on for an event of its own
        event->type = ClientMessage;
        event->xclient.message_type = XInternAtom(event->xany.display, "UI_DIALOG_ATOM", False);
    }
    return 1;
}

unsigned long give_area(int x, int y, int width, int height, uif_component **frame) {
    const char *const area = std::exchange(next_area, nullptr);
    if (!area) return uif_gframe_create(x, y, width, height, frame);
    *frame = uif_get_component_of_entity("view", area, component_db::instances);
    const bool has_fixed_lines = std::string_view(area) == "messages";
    if (has_fixed_lines) modify_attribute(*frame, attribute::height, height);
    return uif_pixmap_get_window_ptr("view", area);
}

// What the toolkit takes for the screen: its message window is nearly as wide.
int get_room(int *width, int *height) {
    const int answer = uif_pixmap_get_sizes("view", "messages", width, height);
    *height = *width;
    return answer;
}

// The start.

uif_word leave(uif_word, uif_word, uif_callback_info *) { // the dialog has closed, or will, with all in it
    std::exit(0);
}

void open_dialog(int argc, char **argv) {
    setenv("VIEWER_DIRECTORY", SOURCE_DIRECTORY "/share", 0);
    setenv("VIEWER_RES_DIRECTORY", SOURCE_DIRECTORY "/tests/graphics/viewer", 0);
    Initialize_Toolkit_File_Man("viewer", nullptr);
    Initialize_Utility_Msg_sys();
    const uif_attr one_trail = attr(attribute::no_trail, 1); // that of the toolkit
    if (uif_initialize(&argc, argv, "viewer", "Viewer", 1, &one_trail, 1)) std::exit(2);
    uif_secondary_window("view", "view");
    uif_process_create_list();
    const auto press = [](uif_word number, uif_word, uif_callback_info *) -> uif_word {
        if (!asks) choose(commands[number]);
        return 1;
    };
    for (std::size_t i = 0; i < std::size(commands); i++)
        uif_set_callback("view", commands[i].button, press, i);
    uif_set_callback("viewer", "viewer", leave);   // the user closes the main window
    for (const char *const way : {"ok", "cancel"}) // the second one closes the dialog by its frame
        uif_set_callback("view", way, leave);
    for (const char *const area : {"front", "side", "top", "isometric", "messages"}) // they get windows in any order
        for (XEvent event; !uif_pixmap_get_window_ptr("view", area);)
            next_event(&event, nullptr, 0, nullptr);
}

// A window follows its area when that is told to have another size. Its first size is what would fit on a screen beside
// menus and messages.
int make_window(const char *area, int kind) {
    next_area = area;
    const int id = kov_create_window(area, kind, nullptr);
    XEvent event = {};
    XConfigureEvent &resized = event.xconfigure;
    resized.type = ConfigureNotify;
    resized.display = uif_get_display_info();
    resized.event = resized.window = uif_pixmap_get_window_ptr("view", area);
    uif_pixmap_get_sizes("view", area, &resized.width, &resized.height);
    XPutBackEvent(resized.display, &event);
    return id;
}

// Each window has colours of its own.
void choose_material() {
    color *colors = xar_alloc<color>(1, 1);
    colors[0] = {1, 0.7, 0.3, 0.3, 0.7, 0, 0, 0, 0, 0}; // red, green, blue; what shines in any light, and in this
    set_shading_colors(&colors);
    material = colors[0].color_id;
    xar_free(&colors);
}

bool open_windows() {
    bound::toolkit_create_window_frame_func.rebind(give_area);
    bound::toolkit_delete_window_frame_func.rebind(uif_id_unmanage_component);
    bound::toolkit_init_active_area_func.rebind(get_room);
    bound::toolkit_window_title_func.rebind(nullptr); // areas have no titles
    bound::toolkit_get_event_func.bind(next_event);
    bound::toolkit_process_dlg_trl_event.bind(choose_again);
    if (!kov_tool_initialize(1)) return false;
    for (model_view &each : views) {
        each.window = make_window(each.name, &each == views ? 0 : 1);
        if (&each == views) initialize_kov_colors();
        choose_material();
    }
    make_window("messages", window_kind::messages);
    enter_window(get_window_address(views[3].window));
    set_escape_mode_enabled(1);
    set_multiple_windows(1); // picks in all of them count
    set_refresh_func(refresh_other, draw);
    return true;
}

} // namespace

int main(int argc, char **argv) {
    make_model();
    open_dialog(argc, argv);
    if (!open_windows()) return 2;
    if (argc > 1 && !execute_trail_low(1, to_wide(argv[1]).c_str())) {
        std::fprintf(stderr, "viewer: %s\n", to_narrow(get_cur_msg_line(nullptr)).c_str());
        return 2;
    }
    vector point;
    int button;
    for (;;)
        if (chosen)
            run_chosen();
        else
            kov_get_pick(point, &button, pick_code::buttons, 0);
}
