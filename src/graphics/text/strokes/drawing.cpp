#include "graphics/text/strokes/drawing.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/colours.h"
#include "graphics/display_lists.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"
#include "graphics/messages.h"
#include "graphics/named_functions.h"
#include "graphics/text/strokes/conversions.h"
#include "graphics/text/strokes/defaults.h"
#include "graphics/text/strokes/layout.h"
#include "graphics/text/strokes/line_buffer.h"
#include "graphics/text/strokes/text_pen.h"
#include "graphics/toolkit.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <array>
#include <cfloat>
#include <cmath>
#include <span>
#include <vector>

enum text_run_mode {
    always_clear_nothing = 333,
    show_text_boxes = 12346,
    underline_all_texts = 12347,
};

static double least_stroke_height = 5;

double set_min_stroke_height(double height) {
    const double before = least_stroke_height;
    if (height >= 0) least_stroke_height = height;
    return before;
}

// Areas. A stroke of a filled font is one as soon as it comes back to its first point.

static void fill_area(graph_window *window, int interface_mode, std::span<const float_point> points) {
    constexpr std::size_t most_points = 49;
    if (points.size() > most_points) {
        if (get_run_mode() != 0) kov_printf("stroke_fill_points: Cannot fill polygon with more than 50 points\n");
    } else if (interface_mode) {
        vector exported[most_points];
        std::copy_n(points.front(), 3 * points.size(), exported[0]);
        bound::kovintf_filled_poly(exported, static_cast<int>(points.size()));
    } else if (window->graphics_type && *window->graphics_type) {
        dl_record_gcontext_changes(window);
        const busy_device busy(window);
        window->functions.draw_filled_poly(window, points.data(), static_cast<int>(points.size()), get_color(),
                                           get_color());
    }
}

static bool comes_back(std::span<const float_point> stroke) {
    return stroke.size() > 2 && std::equal(stroke.front(), stroke.front() + 2, stroke.back());
}

template <class Place>
static void draw_areas(graph_window *window, int interface_mode, const placed_character &character, Place place,
                       line_buffer *lines) {
    using placed_point = std::array<float, 3>;
    const font_characters &font = *character.codeset->characters;
    const glyph_point *next = font.points_of(*character.shape).data();
    for (const int count : font.strokes_of(*character.shape)) {
        std::vector<placed_point> stroke;
        for (int i = 0; i < count; ++i) {
            place(*next++, stroke.emplace_back().data());
            const std::span placed(reinterpret_cast<const float_point *>(stroke.data()), stroke.size());
            if (!comes_back(placed)) continue;
            fill_area(window, interface_mode, placed);
            stroke.clear();
        }
        const int rest = static_cast<int>(stroke.size());
        if (rest > 1)
            lines->add(std::span<const placed_point>(stroke), std::span(&rest, 1),
                       [](const placed_point &point, float *out) { std::ranges::copy(point, out); });
    }
}

static void draw_character(graph_window *window, const stroke_text_entry &layout, const placed_character &character,
                           const text_pen &pen, line_buffer *lines) {
    if (!character.shape) return;
    const font_characters &font = *character.codeset->characters;
    const stroke_table &table = character.codeset->table;
    const device_pair start = {static_cast<float>(pen.x()), static_cast<float>(pen.y())};
    const float z = static_cast<float>(layout.origin[2]);
    const auto place = [=, &table](const glyph_point &point, float *out) {
        const device_pair placed = start + table.from_x[point.x] + table.from_y[point.y];
        out[0] = placed[0];
        out[1] = placed[1];
        out[2] = z;
    };
    if (font.metrics.filled)
        draw_areas(window, layout.parameters->style.interface_mode, character, place, lines);
    else
        lines->add(font.points_of(*character.shape), font.strokes_of(*character.shape), place);
}

// Texts

namespace {

// What was current before a text was drawn, and is again afterwards.
class text_attributes_in_use {
public:
    text_attributes_in_use(int color, double thickness)
        : color(set_color(color)), style(set_line_style(0, nullptr)), width(kov_set_line_width(thickness)) {}
    ~text_attributes_in_use() {
        set_color(color);
        set_line_style(style, nullptr);
        kov_set_line_width(width);
    }
    text_attributes_in_use(const text_attributes_in_use &) = delete;

private:
    int color, style;
    double width;
};

class draw_mode_in_use {
public:
    explicit draw_mode_in_use(int mode) : before(draw_mode(mode)) {}
    ~draw_mode_in_use() { draw_mode(before); }
    draw_mode_in_use(const draw_mode_in_use &) = delete;

private:
    int before;
};

// Where points keep their distances, texts don't: the toolkit has laid them out already.
class laid_out_points {
public:
    explicit laid_out_points(graph_window *window)
        : bundle(kov_window_from_drawing_window(window)), mode(bundle ? bundle->zoom_mode : int{zoom_mode::normal}) {
        if (mode == zoom_mode::converts_points) bundle->zoom_mode = zoom_mode::normal;
    }
    ~laid_out_points() {
        if (bundle) bundle->zoom_mode = mode;
    }
    laid_out_points(const laid_out_points &) = delete;

private:
    kov_window *bundle;
    int mode;
};

struct text_decoration {
    double thickness = 0;
    bool underlined = false;
};

} // namespace

static void show_boxes(const stroke_text_entry &layout) {
    constexpr int box_color = 2, background_color = 1, line_color = 5;
    graph_window *window = current_text_window().window;
    const int color = set_color(box_color);
    draw_poly(layout.corners, 4);
    set_color(background_color);
    draw_poly(layout.background, 4);
    set_color(line_color);
    putlin(window, layout.baseline[0], layout.baseline[1]);
    putlin(window, layout.top_line[0], layout.top_line[1]);
    set_color(color);
}

// The box of a text on the device, when all of it can be seen: nobody needs to look at its lines then.
static bool find_device_box(const stroke_text_entry &layout, float box[6]) {
    const graph_window *window = current_text_window().window;
    const double *seen = window->zoomed_outline;
    double low[2] = {DBL_MAX, DBL_MAX}, high[2] = {-DBL_MAX, -DBL_MAX};
    for (const vector &corner : layout.corners) {
        double point[2];
        layout.parameters->to_device(corner, point);
        for (int axis = 0; axis < 2; ++axis) {
            if (corner[axis] < seen[axis] || corner[axis] > seen[axis + 3]) return false;
            low[axis] = std::min(low[axis], point[axis]);
            high[axis] = std::max(high[axis], point[axis]);
        }
    }
    for (int axis = 0; axis < 2; ++axis) {
        box[axis] = static_cast<float>(low[axis]);
        box[axis + 3] = static_cast<float>(high[axis]);
    }
    box[2] = box[5] = static_cast<float>(layout.origin[2]);
    return true;
}

static void draw_strokes(const stroke_text_entry &layout, const text_decoration &decoration) {
    graph_window *window = current_text_window().window;
    const int interface_mode = layout.parameters->style.interface_mode;
    float box[6];
    line_buffer lines(window, interface_mode, !interface_mode && find_device_box(layout, box) ? box : nullptr);
    text_pen pen(layout);
    text_characters characters(*layout.parameters, layout.codes);
    for (placed_character character; characters.next(&character); pen.pass(character))
        draw_character(window, layout, character, pen, &lines);
    lines.flush();

    vector start, end;
    const bool underlined = decoration.underlined || get_run_mode() == underline_all_texts;
    if (underlined && *layout.codes && !get_stroke_text_underline(layout, start, end)) putlin(window, start, end);
}

static int draw_text(const stroke_text_entry &layout, int how, const text_decoration &decoration) {
    const text_style &style = layout.parameters->style;
    graph_window *window = current_text_window().window;
    if (!font_in_slot(style.slot).is_loaded()) return text_without_font;
    if (layout.culled || !window) return 0;

    const pushed_view_matrix identity(window, nullptr);
    const laid_out_points as_they_are(window);
    const bool inverts = how & text_drawing::background, shaded = bound::in_shaded_mode() != 0;
    const bool erases = !inverts && how & text_drawing::erase;
    if (erases && !shaded) {
        clear_polygon(layout.background, 4);
        return 0;
    }
    const int color = erases ? int{color_background} : text_color_in_use(); // before the mode, which may change it
    const draw_mode_in_use mode(inverts ? draw_modes::invert : draw_modes::copy);
    const text_attributes_in_use attributes(color, decoration.thickness);
    if (!style.interface_mode) {
        if (layout.box_height * std::fabs(layout.parameters->scale_x) <= least_stroke_height) {
            kov_set_line_width(0);
            draw_poly(layout.corners, 4);
            invalidate_gc_attributes();
            return 0;
        }
        if (get_run_mode() == show_text_boxes)
            show_boxes(layout);
        else if (!inverts && !shaded && get_run_mode() != always_clear_nothing && !bound::in_drawing_mode())
            clear_polygon(layout.background, 4);
    }
    draw_strokes(layout, decoration);
    invalidate_gc_attributes();
    return 0;
}

int draw_stroke_text(const stroke_text_entry &layout, int how) {
    return draw_text(layout, how, {});
}

static int report_missing_font(int status) {
    if (status == text_without_font) msg_put("Text font file not found.");
    return status;
}

// Strings

static stroke_text_entry lay_out_string(const vector position, const wchar_t *characters, const text_style &style) {
    stroke_text_entry layout = lay_out_text(characters, position, choose_stroke_params_for(style), false);
    layout.culled = is_out_of_window(layout);
    return layout;
}

int dl_stroke_string(const vector position, const wchar_t *characters, int how, int mirrored, int ignores_zoom) {
    const stroke_window window = current_text_window();
    text_style style = default_stroke_params().style;
    if (!font_in_slot(style.slot).is_loaded()) return text_without_font;
    style.mirrored = mirrored;
    if (window.ignores_zoom == (ignores_zoom != 0))
        return draw_stroke_text(lay_out_string(position, characters, style), how);

    stroke_window other = window;
    other.ignores_zoom = ignores_zoom;
    set_current_text_window(other);
    stroke_params parameters;
    parameters.style = style;
    build_stroke_tables(&parameters);
    const int status = draw_stroke_text(lay_out_text(characters, position, &parameters, false), how);
    set_current_text_window(window);
    return status;
}

int stroke_string(const vector position, const wchar_t *characters, int how, int mirrored) {
    return dl_stroke_string(position, characters, how, mirrored, current_text_window().ignores_zoom);
}

int stroke_string_from_parms(const wchar_t *characters, const vector position, const string_style &wanted, int how) {
    text_style style = default_stroke_params().style;
    get_actual_font_id(wanted.font_id, &style.slot);
    if (wanted.height >= 0) style.height = wanted.height;
    style.rotation_angle = wanted.rotation_angle;
    if (wanted.slant_angle <= largest_slant) style.slant_angle = wanted.slant_angle;
    if (wanted.width_factor >= least_width_factor && wanted.width_factor <= largest_width_factor)
        style.width_factor = wanted.width_factor;
    style.mirrored = wanted.mirrored;
    if (!font_in_slot(style.slot).is_loaded()) return report_missing_font(text_without_font);
    const text_decoration decoration{wanted.thickness, wanted.underline != 0};
    return report_missing_font(draw_text(lay_out_string(position, characters, style), how, decoration));
}

// Text entities

static void draw_entity(const text &record, const stroke_text_entry &layout, int how) {
    const int state = suspend_append_mode();
    report_missing_font(draw_text(layout, how, {record.thickness, (record.flags & text_underlined) != 0}));
    resume_append_mode(state);
}

void stroke_text_entity(text *record, int how) {
    graph_window *window = current_text_window().window;
    if (!font_in_slot(0).is_loaded()) {
        report_missing_font(text_without_font);
        return;
    }
    const scaled_text scaled(window, record);
    const stroke_text_entry *layout = check_set_stroke_text_params(record, default_interface_mode(), true);
    if (!appending_disp_list()) {
        draw_entity(*record, *layout, how);
        return;
    }
    const int color = text_color_in_use();
    kov_dl_record_item(window, dl_textcolor, &color);
    kov_dl_record_item(window, dl_text_entity, record, layout);
}

void pre_calc_stroke_text_entity(text *record, stroke_text_entry *layout, int how) {
    layout->parameters = choose_stroke_params(record, default_interface_mode(), true);
    layout->codes = record->text;
    if (get_run_mode() == show_text_boxes)
        *layout =
            lay_out_text(record->text, record->position, layout->parameters, record->flags & text_top_line_deepest);
    layout->culled = is_out_of_window(*layout);
    draw_entity(*record, *layout, how);
}
