#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "graphics/host/commands.h"
#include "graphics/host/recorder.h"
#include "graphics/input.h"
#include "graphics/toolkit/windows/deletion.h"
#include "graphics/trail.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"

namespace {

graph_window *window_of(host_line &line) {
    const int id = line.integer();
    if (!is_window_id_valid(id)) throw host_error("no such window");
    return get_window_address(id);
}

void show_matrix(const char *name, const double *matrix) {
    kov_printf("  %s", name);
    for (int i = 0; i < 16; i++)
        kov_printf(i % 4 ? " %.6g" : "  %.6g", matrix[i]);
    kov_printf("\n");
}

void show_outline(const char *name, const double *box) {
    kov_printf("  %s %.6g %.6g to %.6g %.6g\n", name, box[0], box[1], box[3], box[4]);
}

void show(host_line &line) {
    graph_window *const window = window_of(line);
    const kov_window *const bundle = kov_window_from_drawing_window(window);
    kov_printf("window %d \"%ws\" kind %d class %d parent %d shows %d %ws\n", window->id, window->title, window->kind,
               window->class_flags, window->parent_id, window->occupant_type, window->occupant_name);
    kov_printf("  bundle of");
    for (const graph_window *member : xar_elements(bundle->members))
        kov_printf(" %d", member->id);
    kov_printf(", draws in %d%s\n", bundle->drawing->id, bundle == get_current_window_ptr() ? ", current" : "");
    for (const viewport *shown = window->first_viewport; shown; shown = shown->next) {
        kov_printf("  viewport %d%s holds %ld, view %ws\n", shown->id,
                   shown == window->current_viewport ? " (current)" : "", static_cast<long>(shown->value),
                   shown->shown->name);
    }
    show_outline("sees", window->zoomed_outline);
    show_matrix("pan and zoom", window->pan_zoom);
    show_matrix("pixels", window->pixel);
    show_matrix("combined", window->combined);
}

void create(host_line &line) {
    const int kind = line.integer();
    const std::string title = line.rest();
    kov_printf("%d\n", get_window_id(create_window(title.c_str(), kind, nullptr)));
}

void occupy(host_line &line) {
    graph_window *const window = window_of(line);
    const int type = line.integer();
    occupy_window(window, type, to_wide(line.rest().c_str()).c_str());
}

void relate(host_line &line) {
    graph_window *const window = window_of(line), *const parent = window_of(line);
    set_window_class_attributes(window, parent, window_class::related, 1);
}

void show_relation(host_line &line) {
    graph_window *const a = window_of(line), *const b = window_of(line);
    kov_printf("%d\n", windows_related_by_class(a, b, line.integer()));
}

void push(host_line &line) {
    if (line.ended()) {
        push_view_matrix4(nullptr);
        return;
    }
    matrix4 matrix;
    get_transform_matrix4(matrix, line.real());
    matrix[12] = line.real();
    matrix[13] = line.real();
    push_view_matrix4(matrix);
}

void resize(host_line &line) {
    resize_record request = {.id = window_of(line)->id, .kind = 2, .redraw = 1};
    request.width = line.real();
    request.height = line.real();
    resize_window(&request);
}

void zoom(host_line &line) {
    const std::array<double, 3> lower = line.point(), upper = line.point();
    const outline area = {lower[0], lower[1], 0, upper[0], upper[1], 0};
    int changed;
    window_zoom_in_(&changed, area);
    update_window_zoom_params(get_current_window_ptr());
}

const host_commands windows{
    {"create", "KIND TITLE", create},
    {"enter", "ID", [](host_line &line) { enter_window(window_of(line)); }},
    {"occupy", "ID TYPE NAME", occupy},
    {"merge", "", [](host_line &) { kov_printf("%s\n", merge_kov_window_bundles() ? "merged" : "nothing to merge"); }},
    {"relate", "ID PARENT", relate},
    {"related", "ID ID CLASS", show_relation},
    {"push", "[ANGLE X Y]", push},
    {"pop", "", [](host_line &) { pop_view_matrix4(); }},
    {"pan", "X Y",
     [](host_line &line) {
         window_pan(line.point().data());
         update_window_zoom_params(get_current_window_ptr());
     }},
    {"zoom", "X1 Y1 X2 Y2", zoom},
    {"zoom_out", "",
     [](host_line &) {
         window_zoom_out();
         update_window_zoom_params(get_current_window_ptr());
     }},
    {"resize", "ID WIDTH HEIGHT", resize},
    {"iconify", "ID", [](host_line &line) { iconify_kov(window_of(line)); }},
    {"uniconify", "ID", [](host_line &line) { uniconify_kov(line.integer()); }},
    {"delete", "ID", [](host_line &line) { kov_printf("%d\n", kov_rid_edit_window(window_of(line))); }},
    {"refresh", "", [](host_line &) { kov_all_refresh_window(); }},
    {"trail", "FILE", [](host_line &line) { execute_trail_low(1, to_wide(line.rest().c_str()).c_str()); }},
    {"record", "ON", [](host_line &line) { set_recording(line.integer()); }},
    {"show", "ID", show},
};

} // namespace
