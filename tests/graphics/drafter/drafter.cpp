// A small drafting program, to begin with: the user draws lines, arcs, splines and texts, and sees them in two windows.
// Here stand in turn the display lists, from which windows are drawn; the commands, with what they ask the user; and
// the start, in the order that the toolkit needs.
//
//     build/plain/drafter [TRAIL]
//
// What the user does stands in trail.txt.1 afterwards, the next time in trail.txt.2. Under another name and without its
// last line, #EXIT, this file does it again, and the user goes on.
#include "base/base.h"
#include "entity_display/entity_display.h"
#include "entity_display/text_outlines.h"
#include "files/files.h"
#include "geometry/geometry.h"
#include "graphics/graphics.h"
#include "graphics/named_functions.h"
#include "math/outlines.h"

#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace {

using word = std::intptr_t; // functions get six of them, with whatever was given along with the function

entity *first_entity, *last_entity; // the drawing
kov_window *drawing;                // the windows that show it
int current_color = color_geometry;

// The drawing has a display list for each of its entities, known by the entity as its owner. Windows keep lists of
// their own, since they have views of their own, so whatever is done with a list is done in each window.

constexpr int drawing_lists = 2; // this application's number for them

void in_each_window(window_function work, const entity *e) {
    const word words[6] = {reinterpret_cast<word>(e)};
    kov_window_operation(drawing, work, words);
}

word draw_entity(word e, word, word, word, word, word) {
    return kov_display_entity(reinterpret_cast<entity *>(e), display_flags::normal, 1);
}

word record_and_show(kov_window *, word e, word, word, word, word, word) {
    const dl_display_call call = {draw_entity, e, {}};
    kov_dl_create(nullptr, nullptr, drawing_lists, dl_kind::from_all_sides, e, &call);
    return kov_dl_display(drawing_lists, e, nullptr, nullptr);
}

// The toolkit calls it for windows that were uncovered or have a new size. They are empty then.
int draw_window(const refresh_target &target) {
    enter_window_low(target.window); // another one is current while the user types an answer
    return kov_dl_appl_display(drawing_lists, nullptr, nullptr);
}

int redraw() {
    clear_window();
    return refresh_window(get_current_window_ptr(), 2);
}

word remove_list(kov_window *, word e, word, word, word, word, word) {
    kov_dl_delete(drawing_lists, e, nullptr);
    redraw();
    return 0;
}

void add(entity *e) {
    set_entity_color(e, current_color);
    set_text_color(current_color); // texts have no colour of their own
    link_entity(&first_entity, &last_entity, e, 0);
    in_each_window(record_and_show, e);
}

// Questions. Picked points are those of the drawing, however a window is zoomed. All three are false when the user has
// pressed the middle button or begun another command.

bool pick(const wchar_t *prompt, vector point) {
    int button = 0;
    msg_display_ws(prompt, 0);
    const int picked = kovmenu_get_pick(point, &button, pick_code::left | pick_code::middle);
    erprompt();
    return picked && button == pick_code::left;
}

int draw_rubber_band(const vector from, const vector to, int) {
    putlin(get_current_window_ptr(), from, to);
    return 0;
}

// The rubber band stays in the window of the pick before, and only picks there count.
bool pick_from(const vector from, const wchar_t *prompt, vector point) {
    int button = 0;
    msg_display_ws(prompt, 0);
    sample_loop_calls calls;
    calls.feedback = draw_rubber_band;
    calls.on_command = [](int *) { return 1; };
    do { // a double click gives the first point again
        vector anchor;
        copy_vector(from, anchor);
        sample_loop(from, anchor, point, &button, calls, {});
    } while (button == pick_code::left && dist(from, point) < math_zero_length);
    erprompt();
    return button == pick_code::left;
}

// As long as it is on the screen, however the window is zoomed.
double length_on_screen(double length) {
    return length / get_window_zoom_scale();
}

double distance_from(entity *e, const vector point) {
    double t, distance;
    if (base_type(e) == ent_text) { // anywhere in its box, but what runs through it comes first
        outline box;
        const bool has_box = get_text_entity_outline(entity_as<text>(e), box, nullptr) == 0;
        return has_box && is_pnt_in_2dbox(point, box) ? length_on_screen(5) : HUGE_VAL;
    }
    if (base_type(e) == ent_point) return dist(entity_as<point_ent>(e)->position, point);
    const bool has_foot = normal_to_entity(e, point, nullptr, &t, &distance) == 0 && t >= 0 && t <= 1;
    return has_foot ? distance : HUGE_VAL;
}

bool pick_entity(const wchar_t *prompt, entity **nearest) {
    vector point;
    if (!pick(prompt, point)) return false;
    *nearest = nullptr;
    double least = length_on_screen(15);
    for (entity *e = first_entity; e; e = e->next)
        if (const double distance = distance_from(e, point); distance < least) {
            least = distance;
            *nearest = e;
        }
    if (!*nearest) msg_display_ws(L"There is nothing.", 0);
    return *nearest;
}

// The commands of the menu.

int add_lines(word, word, word, word, word, word) {
    vector from, to;
    if (!pick(L"Pick the start of the line.", from)) return 0;
    while (pick_from(from, L"Pick its end, or press the middle button.", to)) {
        line_ent *const line = make_entity<line_ent>(ent_line);
        copy_vector(from, line->end1);
        copy_vector(to, line->end2);
        add(line);
        copy_vector(to, from);
    }
    return 0;
}

int add_arc(word, word, word, word, word, word) {
    vector center, start, end;
    if (!pick(L"Pick the centre of the arc.", center) || !pick_from(center, L"Pick its start.", start) ||
        !pick_from(center, L"Pick its end, counter-clockwise, or its start for a circle.", end))
        return 0;
    const double radius = dist(center, start);
    if (dist(start, end) < length_on_screen(5)) { // as near as the hand gets
        circle *const whole = make_entity<circle>(ent_circle);
        copy_vector(center, whole->center);
        whole->radius = radius;
        add(whole);
        return 0;
    }
    const double angle = std::atan2(end[1] - center[1], end[0] - center[0]);
    put_3d_vector(center[0] + radius * std::cos(angle), center[1] + radius * std::sin(angle), 0, end);
    qel_arc *const arc = make_entity<qel_arc>(ent_arc);
    init_qel_arc(arc, start, end, center, radius);
    add(arc);
    return 0;
}

int add_spline(word, word, word, word, word, word) {
    vector point;
    if (!pick(L"Pick the first point of the spline.", point)) return 0;
    owned_entity<spline> curve(make_entity<spline>(ent_spline));
    do {
        const int count = point_count_spline(curve.get());
        resize_spline(curve.get(), count + 1);
        copy_vector(point, curve->points[count]);
    } while (pick_from(*xar_last(&curve->points), L"Pick the next point, or press the middle button.", point));
    if (interpolate_spline(curve.get()) == 0) add(curve.release());
    return 0;
}

int add_text(word, word, word, word, word, word) {
    text *const record = make_entity<text>(ent_text);
    owned_entity<> e(as_entity(record));
    record->height = 20;
    constexpr double heights[] = {1, 500};
    msg_display_ws(L"Text, at most 80 characters: ", 0);
    if (msg_get(msg_line, record->text, text_longest + 1, nullptr)) return 0;
    msg_display_ws(L"Height [20]: ", 0);
    if (msg_get(msg_real, &record->height, heights, nullptr) < 0) return 0;
    if (pick(L"Pick its place.", record->position)) add(e.release());
    return 0;
}

int delete_entity(word, word, word, word, word, word) {
    entity *e;
    if (!pick_entity(L"Pick what shall go.", &e)) return 0;
    in_each_window(remove_list, e);
    unlink_entity(&first_entity, &last_entity, e);
    return release_sec_entity(e);
}

bool is_curve(const entity *e) {
    return base_type(e) != ent_text && base_type(e) != ent_point;
}

// Curves that meet at their ends don't cross there. A circle has none.
bool is_inside(const entity *e, double t) {
    return entity_without_ends(e) || (t > math_zero_length && t < 1 - math_zero_length);
}

int mark_crossings(word, word, word, word, word, word) {
    entity *line;
    if (!pick_entity(L"Pick the line whose crossings shall be marked.", &line) || !is_curve(line)) return 0;
    vector *points = nullptr;
    param_pair *places = nullptr; // of the points on both curves
    for (const entity *e = first_entity; e; e = e->next) {
        if (e == line || !is_curve(e)) continue;
        const int count = entity_x_entity(line, e, 1e-6, &points, &places);
        for (int i = 0; i < count; i++) {
            if (!is_inside(line, places[i][0]) || !is_inside(e, places[i][1])) continue;
            point_ent *const mark = make_entity<point_ent>(ent_point);
            copy_vector(points[i], mark->position);
            add(mark);
        }
    }
    xar_free(&points);
    xar_free(&places);
    return 0;
}

int zoom_in(word, word, word, word, word, word) {
    int changed = 0;
    window_zoom_in(&changed); // the user picks two corners
    erprompt();
    if (!changed) return 0;
    update_window_zoom_params(get_current_window_ptr());
    return redraw();
}

int zoom_all(word, word, word, word, word, word) {
    window_reset_pz_matrix();
    return redraw();
}

int choose_color(word, word, word, word, word, word) {
    static const wchar_t *const names[] = {L"WHITE", L"YELLOW", L"RED", nullptr};
    static constexpr int colors[] = {color_geometry, color_letter, color_highlight};
    const int chosen = get_pick_from_user("COLOURS", names, nullptr, L"COLOURS", nullptr);
    if (chosen >= 0) current_color = colors[chosen];
    return 0;
}

int close_window(word, word, word, word, word, word) {
    if (is_base_window_ptr(get_current_window_ptr())) return 0;
    kov_rid_edit_window(get_current_window_ptr());
    return enter_base_window();
}

int save_picture(word, word, word, word, word, word) {
    const bool failed = window_to_tifffile(L"drafter.tif") != 0;
    msg_display_ws(failed ? L"The picture can't be saved." : L"The picture stands in drafter.tif.", 0);
    return 0;
}

int show_trail(word, word, word, word, word, word) {
    return typefile(L"trail.txt");
}

// The last two are also called when the user closes a window by its frame.
constexpr struct {
    const wchar_t *key;
    menu_action action;
} items[] = {
    {L"LINE", add_lines},
    {L"ARC", add_arc},
    {L"SPLINE", add_spline},
    {L"TEXT", add_text},
    {L"DELETE", delete_entity},
    {L"CROSSINGS", mark_crossings},
    {L"ZOOM IN", zoom_in},
    {L"ZOOM ALL", zoom_all},
    {L"COLOUR", choose_color},
    {L"SAVE PICTURE", save_picture},
    {L"PRINT TRAIL", show_trail},
    {L"QUIT WINDOW", close_window},
    {L"EXIT", kovmenu_exit_action_up2},
};

// The start.

int same_height(double height, double *out, int) {
    *out = height;
    return 0;
}

bool start_toolkit() {
    setenv("DRAFTER_DIRECTORY", SOURCE_DIRECTORY "/share", 0); // where the toolkit's files are installed
    Initialize_Toolkit_File_Man("drafter", nullptr);
    Initialize_Utility_Msg_sys();
    if (!kov_tool_initialize(1)) return false;
    init_entity_display();
    kov_dl_initialize();
    bound::scale_text_hgt.bind(same_height);       // texts are as high as they say
    bound::in_drawing_mode.bind([] { return 1; }); // texts don't wipe out what lies behind them
    set_escape_mode_enabled(1);
    set_multiple_windows(1); // picks in all of them count
    set_refresh_func(refresh_other, draw_window);
    return true;
}

void make_windows() {
    kov_window *const base = create_window("DRAFTER", 0, nullptr);
    initialize_kov_colors();
    kov_create_window("MESSAGES", window_kind::messages, nullptr);
    pop_window(base, 0); // the messages' lowest lines remain in sight
    kov_window *const detail = create_window("DETAIL", 1, nullptr);
    window_zoom(2);
    update_window_zoom_params(detail);
    for (kov_window *window : {base, detail})
        occupy_window(window, object_type::drawing, L"DRAWING");
    drawing = merge_kov_window_bundles();
    enter_base_window();
    set_viewing_window(base); // else the first command works in the window that was made last
}

void make_menu() {
    const wchar_t *keys[std::size(items) + 1] = {};
    for (std::size_t i = 0; i < std::size(items); i++)
        keys[i] = items[i].key;
    kovmenu_create_from_strings("DRAFTER", keys, nullptr, nullptr, nullptr);
    for (const auto &[key, action] : items)
        kovmenu_on_button_ws(L"DRAFTER", key, action, 0, 0);
    kovmenu_make(0, "DRAFTER");
}

} // namespace

int main(int argc, char **argv) {
    if (!start_toolkit()) return 2;
    make_windows();
    make_menu();
    if (argc > 1 && !execute_trail_low(1, to_wide(argv[1]).c_str())) {
        std::fprintf(stderr, "drafter: %s\n", to_narrow(get_cur_msg_line(nullptr)).c_str());
        return 2;
    }
    kovmenu_action("DRAFTER"); // until EXIT
    release_entity_list(first_entity);
    kov_tool_terminate();
}
