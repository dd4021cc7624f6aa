/*
 * Gets the picks of the thermometer tool and works out which gauge they hit. get_thermo_pick tries
 * a pick that was read ahead, then one recorded in the trail, then a live one. Trail lines are
 * looked at first and taken when their prefix shows that they belong here, so that another reader
 * still finds its own. Places are gauge numbers from 0 up, or thermo_ values for the rest of the
 * window.
 */
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/scanner.h"
#include "base/system_info.h"
#include "base/text_conversions.h"
#include "graphics/commands.h"
#include "graphics/text/tools/thermo_layout.h"
#include "graphics/trail.h"
#include "math/vectors.h"

#include <cwchar>
#include <string>
#include <string_view>

using namespace thermo_layout;

namespace {

constexpr int traces_places = -1956, traces_picks = 17; // run modes
constexpr double arrow_height = 0.84, passive_height = 1.75;
constexpr std::string_view pick_start = "@@! ", place_start = "@@", dragged = "@@Dynamic Drag\n";

// The one with the longest label that the name begins with.
int find_gauge(const thermo_status *tool, const std::wstring &name) {
    int found = thermo_passive;
    std::size_t longest = 0;
    for (int gauge = 0; gauge < gauge_count(tool); gauge++) {
        const action_group *const group = group_of_gauge(tool, gauge);
        const std::wstring_view label = group && group->label ? group->label : L"";
        // Labels may begin alike: for "Pan X\n", a gauge "Pan" is found first and then gives way
        // to "Pan X", as 5 is more than 3. At equal length the earlier gauge stays, and an empty
        // label can't win.
        if (label.size() <= longest || !name.starts_with(label)) continue;
        found = gauge;
        longest = label.size();
    }
    return found;
}

int find_place(const thermo_status *tool, const char *name) {
    if (std::string_view(name) == "PassiveZone\n") return thermo_passive;
    if (std::string_view(name) == "Rezult Box\n") return thermo_result;
    const bool is_traced = get_run_mode() == traces_places;
    if (is_traced) kov_printf("get_number_of_box :%s\n", name);
    const int place = find_gauge(tool, to_wide(name));
    if (is_traced && place == thermo_passive) kov_printf("NON existing box :Pick_type = %d \n", place);
    return place;
}

double height_of(const thermo_status *tool, int place) {
    if (place == thermo_passive) return passive_height;
    const double bottom = place == thermo_result ? gauge_height * gauge_count(tool) : bottom_of_gauge(tool, place);
    return bottom + arrow_height;
}

bool take_pending_pick(thermo_status *tool, vector point, int *button) {
    if (!tool->has_pending_pick) return false;
    tool->has_pending_pick = false;
    copy_vector(tool->pending_pick, point);
    *button = tool->pending_button;
    return true;
}

bool take_recorded_pick(vector point, int *button) {
    narrow_trail_line line;
    if (get_input_mode() != input_modes::trail || !trl_look(line)) return false;
    if (!std::string_view(line).starts_with(pick_start)) return false;
    trl_get(line);
    char letter;
    // The line has already left the trail here, so one without both coordinates and the letter is
    // reported and not read again.
    if (kov_sscanf(line + pick_start.size(), "%lf %lf %c", &point[0], &point[1], &letter) != 3) {
        trail_error(get_run_mode());
        return false;
    }
    decode_trail_data(&point[0], &point[1], letter, button);
    trl_put(line);
    return true;
}

} // namespace

// Takes a line that names a place and sets just the height of the point, at that gauge's arrow.
// Marker lines and recorded picks stay in the trail for whoever reads them next.
int check_thermo_trail_pick(thermo_status *tool, vector point) {
    narrow_trail_line line;
    if (get_input_mode() != input_modes::trail || !trl_look(line)) return thermo_elsewhere;
    const std::string_view text = line;
    if (text == "@ thermopick\n") return thermo_pick_follows;
    if (!text.starts_with(place_start) || text.starts_with(pick_start) || text == dragged) return thermo_elsewhere;
    trl_get(line);
    const int place = find_place(tool, line + place_start.size());
    point[1] = height_of(tool, place);
    return place;
}

int get_thermo_pick(thermo_status *tool, vector point, int *button) {
    constexpr int any_button = 8191;
    // The order matters: a pending pick is older than what the trail or the pointer would give
    // now.
    if (take_pending_pick(tool, point, button) || take_recorded_pick(point, button)) return 1;
    if (!kovmenu_get_pick(point, button, any_button)) return 0;
    if (check_thermo_trail_pick(tool, point) >= 0 && get_run_mode() == traces_picks)
        kov_printf("GET_THERMO_PICK - check_thermo_trail_pick returned a thermo\n");
    return 1;
}

int get_thermo_pick_frame(const thermo_status *tool, const vector point) {
    const double top = gauge_height * gauge_count(tool), x = point[0], y = point[1];
    if (has_result_area(tool) && x > 0 && x < width && y > top && y < top + result_height) return thermo_result;
    if (!(y >= 0 && y < top)) return thermo_elsewhere;
    // Rows count from below but gauges from the top. With 3 gauges of 2.8, y = 6 gives row 2, 0.4
    // above its bottom, and so gauge 3 - 2 - 1 = 0. The title strip of a gauge counts as
    // elsewhere.
    const int from_below = static_cast<int>(y / gauge_height);
    return y - from_below * gauge_height < title_bottom ? gauge_count(tool) - from_below - 1 : thermo_elsewhere;
}
