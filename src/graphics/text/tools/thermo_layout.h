// Where the parts of the thermometer tool lie, and what its files share.
#pragma once
#include "graphics/text/tools/thermometer.h"

namespace thermo_layout {
constexpr double width = 8, gauge_height = 2.8, result_height = 0.6 * gauge_height;
constexpr double scale_start = 0.4, scale_end = 7.6;
constexpr double title_bottom = 1.68;
} // namespace thermo_layout

inline int gauge_count(const thermo_status *tool) {
    return static_cast<int>(tool->set->groups.size());
}
inline bool is_gauge(const thermo_status *tool, int gauge) {
    return gauge >= 0 && gauge < gauge_count(tool);
}
inline double bottom_of_gauge(const thermo_status *tool, int gauge) {
    return thermo_layout::gauge_height * (gauge_count(tool) - gauge - 1);
}
inline bool has_result_area(const thermo_status *tool) {
    return tool->set->exit_kind != thermometer_set::without_result_area;
}

bool is_shown(const thermo_status *tool);                           // the user can close its window
action_group *group_of_gauge(const thermo_status *tool, int gauge); // null when it is gone
void update_shown(thermo_status *tool, int gauge);
void tell_application(const thermo_status *tool, thermo_reason reason);
