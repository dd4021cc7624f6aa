#include "graphics/text/tools/palette.h"

#include "base/growable_array.h"
#include "geometry/entity.h"
#include "graphics/draw_primitives.h"
#include "graphics/messages.h"
#include "graphics/stroke_text.h"
#include "graphics/text/answers/keys.h"
#include "graphics/text/answers/scopes.h"
#include "graphics/text/messages/text_writing.h"
#include "graphics/text/tools/button_box.h"
#include "graphics/tools.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cwchar>
#include <utility>

struct palette_entry {
    text symbol;
    vector lower_left, upper_right; // of its box
};

namespace {

constexpr double gap = 20;
constexpr int plain_color = 0, picked_color = 1, box_color = 2;

graph_window *palette_in(window_ref *window) {
    graph_window *const drawing = drawing_window(window);
    return drawing && drawing->kind == window_kind::palette && drawing->palette ? drawing : nullptr;
}

// Symbols are drawn in window coordinates, in the current window.
class palette_drawing {
public:
    explicit palette_drawing(graph_window *window)
        : entered(window), view(window, nullptr), drawing(window), color(set_color_(window, box_color)),
          window(window) {}
    ~palette_drawing() { set_color_(window, color); }
    palette_drawing(const palette_drawing &) = delete;

private:
    entered_window entered;
    pushed_view_matrix view;
    tool_drawing drawing;
    int color;
    graph_window *window;
};

void draw_entry(graph_window *window, palette_entry &entry, int text_color) {
    set_text_color_(window, text_color);
    stroke_text_entity(&entry.symbol, text_drawing::normal);
    draw_box(window, entry.lower_left, entry.upper_right);
}

struct symbol_size {
    double width, height;
};

// Measures a symbol where it stands, and puts its box around it.
symbol_size enclose(palette_entry &entry) {
    const stroke_text_entry *const layout = check_set_stroke_text_params(&entry.symbol, 0, 0);
    if (!layout) return {};
    const double *const low = layout->corners[0], *const high = layout->corners[2];
    const symbol_size size = {high[0] - low[0], high[1] - low[1]};
    const double margins[] = {0.1 * size.width, 0.1 * size.height};
    for (int axis = 0; axis < 2; axis++) {
        entry.lower_left[axis] = low[axis] - margins[axis];
        entry.upper_right[axis] = high[axis] + margins[axis];
    }
    return size;
}

int draw_palette(graph_window *window) {
    const palette_drawing drawing(window);
    vector lower, upper;
    get_window_outline(window, lower, upper);
    const double text_height = std::min(40.0, (upper[1] - lower[1]) / 10), left = lower[0] + gap;
    vector place = {left, upper[1] - 80, 0};
    double tallest = 0;
    for (palette_entry &entry : xar_elements(window->palette)) {
        entry.symbol.height = text_height;
        copy_vector(place, entry.symbol.position);
        symbol_size size = enclose(entry);
        if (entry.upper_right[0] > upper[0] && place[0] > left) {
            place[0] = left;
            place[1] -= gap + std::exchange(tallest, 0);
            copy_vector(place, entry.symbol.position);
            size = enclose(entry);
        }
        tallest = std::max(tallest, entry.upper_right[1] - entry.lower_left[1]);
        draw_entry(window, entry, &entry == window->highlighted_palette_entry ? picked_color : plain_color);
        place[0] += size.width + gap;
    }
    return 1;
}

void add_entry(palette_entry **entries, wchar_t code) {
    constexpr int symbol_id = 56;
    const wchar_t characters[] = {key_code::control_a, code, key_code::control_b, 0};
    const vector origin = {};
    palette_entry added = {};
    init_text_(nullptr, ent_text, symbol_id, characters, 0, origin, 0, &added.symbol, nullptr, 0);
    xar_alloc_or_append(entries, 1, 20, &added);
}

palette_entry *find_entry(graph_window *window, double x, double y) {
    const vector point = {x, y, 0};
    for (palette_entry &entry : xar_elements(window->palette))
        if (is_inside_box(entry.lower_left, entry.upper_right, point)) return &entry;
    return nullptr;
}

} // namespace

kov_window *create_palette_window(const wchar_t *symbols) {
    graph_window *const current = get_current_window_address();
    const int viewport = current ? get_current_viewport_id() : -1;
    // As wide as a third of the screen, beside the place where menus begin.
    const double place[] = {11, 0, 11, -1};
    kov_window *const window = create_window("PALETTE WINDOW", window_kind::palette, place);
    if (window) {
        graph_window *const drawing = window->drawing;
        drawing->palette = nullptr;
        for (; *symbols; symbols++)
            add_entry(&drawing->palette, *symbols);
        drawing->highlighted_palette_entry = nullptr;
        drawing->refresh = draw_palette;
        draw_palette(drawing);
    }
    if (current) {
        enter_window(current);
        set_current_viewport_id(viewport);
        set_viewing_window(current);
    }
    return window;
}

int release_palette_window(window_ref *window) {
    return delete_window_(window); // with its symbols
}

int window_is_palette(int window_id) {
    return is_window_id_valid(window_id) && get_window_address(window_id)->kind == window_kind::palette;
}

const wchar_t *select_from_palette_window(window_ref *window, double x, double y) {
    graph_window *const palette = palette_in(window);
    const palette_entry *const entry = palette ? find_entry(palette, x, y) : nullptr;
    return entry ? entry->symbol.text : nullptr;
}

int update_palette_display(window_ref *window, const vector point) {
    graph_window *const palette = palette_in(window);
    if (!palette) return 0;
    palette_entry *const pointed = find_entry(palette, point[0], point[1]);
    palette_entry *const before = std::exchange(palette->highlighted_palette_entry, pointed);
    if (before == pointed) return 0;
    const palette_drawing drawing(palette);
    if (before) draw_entry(palette, *before, plain_color);
    if (pointed) draw_entry(palette, *pointed, picked_color);
    return 1;
}
