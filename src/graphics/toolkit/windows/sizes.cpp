#include "graphics/toolkit/windows/sizes.h"

#include "graphics/menus.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"

#include <algorithm>

namespace {

constexpr double aspect = 0.84375;        // of the screen in world units
constexpr double columns = 33, rows = 28; // of characters on the screen
constexpr double most_of_screen = 0.99;

double message_lines = 2; // one more than are seen
double x_offset;          // of the main width

// The measures that all windows share, in pixels. They are taken when the first window is sized, which places the
// menus, too.
struct screen_layout {
    double screen_width, screen_height;
    double character_width, character_height;
    double text_height;
    double frame_x, frame_y;
    double main_width, main_height;
    double message_height;
    double menu_offset; // what a menu along the top takes away
};

screen_layout measure(graph_window *window) {
    screen_layout screen = {};
    get_wc_xyres(&screen.screen_width, &screen.screen_height);
    screen.character_width = screen.screen_width / columns;
    screen.character_height = screen.screen_height / rows;
    double width, height = 10;
    bound::dep_get_text_outline(0, L"Z", &width, &height);
    screen.text_height = 1.3 * height;
    window->functions.get_win_cons(window, &screen.frame_x, &screen.frame_y);
    const menu_constants menus = get_default_menu_cons();
    screen.main_width =
        screen.screen_width - 2 * screen.frame_y - (menus.item_width + 2 * menus.margin) * screen.character_width;
    screen.main_height = screen.main_width * aspect;
    screen.message_height = message_lines * screen.text_height + screen.frame_y;
    const double top_menu = top_menu_used() ? get_top_menu_total_height(nullptr) * screen.character_height : 0;
    const double others = screen.message_height + screen.frame_x + screen.frame_y + top_menu;
    if (screen.main_height + others > most_of_screen * screen.screen_height)
        screen.main_height = most_of_screen * screen.screen_height - others;
    screen.main_height *= kov_windows_factor();
    screen.main_width = screen.main_height / aspect;
    return screen;
}

void place_menus(screen_layout &screen, const window_canvas &canvas) {
    const menu_constants menus = get_default_menu_cons();
    const double right = (canvas.x + canvas.width + 2 * screen.frame_y) / screen.character_width;
    set_horiz_menu_right_x_coord(right);
    const double column = std::min(right + menus.item_width, columns - menus.item_width - 2 * menus.margin);
    initialize_menu_position(column);
    set_menu_stand_column_start(column, rows * most_of_screen);
    const double above =
        (canvas.y + canvas.height / kov_windows_factor() + screen.frame_x + screen.frame_y) / screen.character_height;
    set_top_menu_y_coord(above); // also for horizontal menus that are allowed later
    if (top_menu_used()) screen.menu_offset = (rows - above) * screen.character_height;
}

void set_world(window_canvas *canvas) {
    canvas->world_width = 1000;
    canvas->world_height = 1000 * aspect;
}

void set_size(window_canvas *canvas, double width, double height) {
    canvas->width = width;
    canvas->height = height;
}

// Main windows beside each other, in columns from the right.
void set_in_grid(const screen_layout &screen, window_canvas *canvas, double part, int column, int row) {
    set_world(canvas);
    set_size(canvas, screen.main_width * part, screen.main_height * part);
    canvas->x = screen.main_width * part * (1 - column * 0.5);
    canvas->y = screen.screen_height - (screen.menu_offset + screen.main_height * part * row / 4) -
                screen.main_height * part - screen.frame_x - screen.frame_y;
}

// Width and height in characters, the place as a fraction of what is left; negative: in the middle. True when the place
// was given in pixels.
bool set_by_characters(const screen_layout &screen, int kind, window_canvas *canvas) {
    const window_canvas given = *canvas;
    set_size(canvas, given.world_width * screen.character_width, given.world_height * screen.character_height);
    canvas->x = given.x < 0 ? (screen.main_width - canvas->width) / 2 : given.x * screen.main_width;
    canvas->y = screen.message_height +
                (given.y < 0 ? (screen.main_height - canvas->height) / 2 : given.y * screen.main_height);
    const bool in_pixels = kind == window_kind::text_tool && given.x >= 1000;
    if (in_pixels) {
        canvas->x = given.x - 1000 - screen.frame_y;
        canvas->y = given.y - 1000 - screen.frame_x;
    } else if (kind == window_kind::text_tool && given.y < -100) {
        canvas->y = screen.screen_height;
    }
    canvas->x = std::clamp(canvas->x, 0.0, screen.screen_width);
    canvas->y = std::clamp(canvas->y, 0.0, screen.screen_height);
    return in_pixels;
}

bool counts_y_from_top(int graphics_type) {
    return (graphics_type >= 1 && graphics_type <= 3) || (graphics_type >= 6 && graphics_type <= 9) ||
           graphics_type == 11;
}

} // namespace

int indep_size_estimate(graph_window *window, int kind, window_canvas *canvas) {
    static screen_layout screen;
    const bool is_first = screen.text_height <= 0;
    if (is_first) screen = measure(window);
    const double x = x_offset * screen.main_width;
    const int place = window->id - 2;
    bool in_pixels = false;
    switch (kind) {
    case 1:
        set_in_grid(screen, canvas, 0.5, place % 3, place / 3);
        break;
    case 14:
        set_in_grid(screen, canvas, 1 / 1.5, place % 2 + 1, place / 2);
        break;
    case window_kind::messages:
        set_size(canvas, screen.main_width, screen.text_height * window->functions.get_msg_lines(window));
        canvas->world_width = canvas->width / screen.character_width;
        canvas->world_height = canvas->height / screen.character_height;
        canvas->x = x;
        canvas->y = 0;
        break;
    case 3: {
        const double width = std::max(canvas->world_width, 2.0) * screen.character_width;
        set_world(canvas);
        set_size(canvas, width, width * aspect);
        canvas->x *= screen.character_width;
        canvas->y = canvas->y < 0 ? screen.message_height : canvas->y * screen.character_height;
        break;
    }
    case window_kind::conversion:
        set_size(canvas, screen.main_width, 3 * screen.text_height);
        canvas->world_width = canvas->width / screen.character_width;
        canvas->world_height = canvas->height / screen.character_height;
        canvas->x = x;
        canvas->y = screen.message_height;
        break;
    case 11:
        set_world(canvas);
        set_size(canvas, screen.main_width / kov_windows_factor(), screen.main_height / kov_windows_factor());
        canvas->x = x;
        canvas->y = screen.message_height;
        break;
    case -1:
    case 4:
    case 8:
    case window_kind::text_tool:
    case 12:
        canvas->world_width = std::max(canvas->world_width, 2.0);
        canvas->world_height = std::max(canvas->world_height, 2.0);
        [[fallthrough]];
    case 9:
    case 15:
        in_pixels = set_by_characters(screen, kind, canvas);
        break;
    default:
        set_world(canvas);
        set_size(canvas, screen.main_width, screen.main_height);
        canvas->x = x;
        canvas->y = screen.message_height;
    }
    if (is_first) place_menus(screen, *canvas);
    if (counts_y_from_top(get_graphics_type()) && !in_pixels) {
        const double from_top = screen.screen_height - canvas->y - canvas->height - screen.frame_x - screen.frame_y;
        canvas->y = std::max(from_top, 0.0); // a high window may not fit above its place
    }
    return 0;
}

int set_visible_message_lines(int, const wchar_t *value) {
    double lines;
    if (!get_num(value, &lines)) return 100;
    message_lines = std::clamp(lines, 1.0, 5.0) + 1;
    return lines < 1 || lines > 5 ? 100 : 0;
}

int config_set_kov_xoffset(int, const wchar_t *value) {
    double offset;
    if (!get_num(value, &offset)) return -1;
    if (!(offset >= 0 && offset <= 0.75 + 1e-9)) return 100;
    x_offset = offset;
    return 0;
}
