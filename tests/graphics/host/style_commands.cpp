#include "graphics/draw/styles/line_style_files.h"
#include "graphics/draw/styles/line_styles.h"
#include "graphics/draw/tools/crosshair.h"
#include "graphics/draw/tools/grid.h"
#include "graphics/host/commands.h"

#include "base/formatter.h"
#include "base/text_conversions.h"
#include "graphics/feedback.h"
#include "graphics/window_calls.h"

namespace {

void make_style(host_line &line) {
    const int reference = line.integer();
    const std::wstring name = to_wide(line.word().c_str());
    std::vector<double> dashes;
    while (!line.ended())
        dashes.push_back(line.real());
    kov_printf("%d\n", kov_create_line_style(reference, name.c_str(), on_off_dashes, 0, static_cast<int>(dashes.size()),
                                             dashes.data(), 0, 0, 0));
}

void load_style(host_line &line) {
    const std::wstring name = to_wide(line.word().c_str());
    const wchar_t *const loaded = kov_load_linestyle(nullptr, name.c_str());
    if (loaded) assign_line_style_ref_id(loaded, line.integer());
}

void set_grid(host_line &line) {
    ruler grid = {};
    grid.polar = line.integer();
    grid.first_step = line.real();
    grid.second_step = line.real();
    set_window_grid(get_current_window_ptr(), grid);
}

void snap(host_line &line) {
    std::array<double, 3> point = line.point();
    snap_to_ruler(get_current_window_ptr(), point.data(), 1, 0);
    kov_printf("%.6g %.6g\n", point[0], point[1]);
}

const host_commands styles{
    {"make_style", "ID NAME DASH ...", make_style},
    {"load_style", "NAME ID", load_style},
    {"store_style", "ID", [](host_line &line) { kov_store_line_style(line.integer(), nullptr, nullptr); }},
    {"grid", "POLAR STEP STEP", set_grid},
    {"snap", "X Y", snap},
    {"crosshair", "ON", [](host_line &line) { set_crosshair_display(line.integer()); }},
    {"point_at", "X Y", [](host_line &line) { draw_mouse_crosshair_(get_current_window_ptr(), line.point().data()); }},
};

} // namespace
