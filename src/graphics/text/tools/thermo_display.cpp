#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "files/messages/keyed_catalogue.h"
#include "graphics/draw_primitives.h"
#include "graphics/input.h"
#include "graphics/text/messages/text_writing.h"
#include "graphics/text/tools/thermo_layout.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cmath>
#include <string>

using namespace thermo_layout;

namespace {

constexpr int compares_pictures = -1956; // the run mode
constexpr double edge = 0.12;            // between texts and the sides

double text_width(window_ref *window, const wchar_t *text) {
    double width, height;
    get_text_outline(window, text, &width, &height);
    return width;
}

void write(window_ref *window, double x, double y, const wchar_t *text) {
    const vector start = {x, y, 0};
    horwchar_(window, start, text, 0);
}

void fill(window_ref *window, double left, double bottom, double right, double top, int color) {
    const vector lower = {left, bottom, 0}, upper = {right, top, 0};
    draw_filled_box(window, lower, upper, color);
}

bool has_unit(const action_group &group) {
    return group.unit && *group.unit;
}

std::wstring title_of(const action_group &group) {
    if (get_run_mode() == compares_pictures) return L"XXXXXXXXXXXXXXX";
    const wchar_t *const label = group.label ? group.label : L"";
    const wchar_t *const translated = *label ? msg_find_ws(label, 0) : nullptr;
    const std::wstring title = translated && *translated ? translated : label;
    return has_unit(group) && group.unit[0] != ' ' ? title + L"(" + to_wide(group.unit) + L")" : title;
}

std::wstring whole_number(double value) {
    return std::to_wstring(std::llround(value));
}

// With as many decimals as the range needs.
std::wstring value_text(const action_group &group, double value) {
    const double range = std::fabs(group.maximum - group.minimum);
    if (range >= 3) return whole_number(value);
    const char *const format = range < 0.03 ? "%0.3f" : range < 0.3 ? "%0.2f" : "%0.1f";
    wchar_t text[32];
    kov_wsprintf(text, format, value);
    return text;
}

double place_on_scale(const action_group &group, double value) {
    const double range = group.maximum - group.minimum;
    const double fraction = range > 0 ? std::clamp((value - group.minimum) / range, 0.0, 1.0) : 0;
    return scale_start + (scale_end - scale_start) * fraction;
}

class without_flushing {
public:
    explicit without_flushing(window_ref *window) : window(window), before(set_flush_disable(window, 1)) {}
    ~without_flushing() { set_flush_disable(window, before); }
    without_flushing(const without_flushing &) = delete;

private:
    window_ref *window;
    int before;
};

void draw_arrow(window_ref *window, double x, double bottom, bool has_text) {
    const vector tip = {x, bottom + 0.28, 0}, left = {x - 0.16, bottom + 0.56, 0}, right = {x + 0.16, bottom + 0.56, 0};
    draw_filled_triangle(window, tip, left, right, 1);
    if (!has_text) fill(window, x - 0.08, bottom + 0.56, x + 0.08, bottom + 1.26, 1);
}

} // namespace

void display_thermo_title(thermo_status *tool, int gauge, int text_color, int bar_color) {
    const action_group *const group = group_of_gauge(tool, gauge);
    if (!group || !is_shown(tool)) return;
    window_ref *const window = tool->window;
    const double bottom = bottom_of_gauge(tool, gauge), baseline = bottom + 1.82;
    const std::wstring title = title_of(*group);
    const double title_width = text_width(window, title.c_str());
    const double start = std::max((width - title_width) / 2 + edge, 0.0);

    const tool_drawing drawing(window);
    fill(window, 0, bottom + title_bottom, width, bottom + 2.73, bar_color);
    set_text_color_(window, text_color);
    write(window, start, baseline, title.c_str());
    if (!has_unit(*group)) return;
    const std::wstring least = whole_number(group->minimum), most = whole_number(group->maximum);
    const double end = width - text_width(window, most.c_str()) - edge;
    if (edge + text_width(window, least.c_str()) < start) write(window, edge, baseline, least.c_str());
    if (end > start + title_width) write(window, end, baseline, most.c_str());
}

void display_thermo_scale(thermo_status *tool, int gauge) {
    if (!is_shown(tool) || !is_gauge(tool, gauge)) return;
    constexpr int ticks = 11;
    const double bottom = bottom_of_gauge(tool, gauge) + 0.07;
    vector starts[ticks + 1] = {{scale_start, bottom, 0}}, ends[ticks + 1] = {{scale_end, bottom, 0}};
    for (int i = 0; i < ticks; i++) {
        starts[i + 1][0] = ends[i + 1][0] = scale_start + 0.72 * i;
        starts[i + 1][1] = bottom;
        ends[i + 1][1] = bottom + 0.14;
    }
    const int color = set_color_(tool->window, 2);
    put_multi_line_(tool->window, starts, ends, ticks + 1);
    set_color_(tool->window, color);
}

void thermo_arrow(thermo_status *tool, int gauge, double value) {
    const action_group *const group = group_of_gauge(tool, gauge);
    if (!group || !is_shown(tool)) return;
    window_ref *const window = tool->window;
    const double bottom = bottom_of_gauge(tool, gauge), x = place_on_scale(*group, value);
    const without_flushing whole_arrow(window);
    const tool_drawing drawing(window);
    fill(window, 0, bottom + 0.28, width, bottom + 1.61, 3);
    display_thermo_scale(tool, gauge);
    draw_arrow(window, x, bottom, has_unit(*group));
    if (!has_unit(*group)) return;
    const std::wstring text = value_text(*group, value);
    const double length = text_width(window, text.c_str());
    set_text_color_(window, 2);
    write(window, std::max(std::min(x - length / 2, width - edge - length), edge), bottom + 0.7, text.c_str());
}

int display_thermo_tool() {
    thermo_status *const tool = get_thermo_status();
    if (!tool || !is_shown(tool)) return 0;
    clear_window_(tool->window);
    for (int gauge = gauge_count(tool) - 1; gauge >= 0; gauge--) {
        const action_group *const group = group_of_gauge(tool, gauge);
        if (!group) continue;
        display_thermo_title(tool, gauge, 3, gauge == tool->selected);
        display_thermo_scale(tool, gauge);
        if (group->minimum != group->maximum) thermo_arrow(tool, gauge, tool->shown[gauge]);
    }
    return 1;
}
