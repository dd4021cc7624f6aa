/*
 * Keeps one widget for each cell of the area shown last, and passes widgets that leave the area to
 * cells that enter it. Show first collects the widgets of cells that went out, then serves new
 * cells from these and after them from the spare ones, and at the end unmaps what is left over.
 * Spare ones are made in batches when there are none.
 */
#include "uif/xp/table/widget_pool.h"

static constexpr int made_at_once = 15;

Widget widget_pool::find(cell_place cell) const {
    const auto found = widgets.find(cell);
    return found == widgets.end() ? nullptr : found->second;
}

Widget widget_pool::take_spare() {
    if (spare.empty()) {
        for (int i = 0; i < made_at_once; i++)
            spare.push_back(make());
        // Spare was empty, so the array holds just the new batch, and one call manages it.
        XtManageChildren(spare.data(), static_cast<Cardinal>(spare.size()));
    }
    Widget widget = spare.back();
    spare.pop_back();
    return widget;
}

void widget_pool::show(const cell_area &area, bool anew, const std::function<void(Widget, cell_place)> &place) {
    std::vector<Widget> given_back;
    for (auto shown = widgets.begin(); shown != widgets.end();) {
        if (area.has(shown->first)) {
            if (anew) place(shown->second, shown->first);
            ++shown;
        } else {
            given_back.push_back(shown->second);
            shown = widgets.erase(shown);
        }
    }
    for (int row = area.first_row; row <= area.last_row; row++) {
        for (int column = area.first_column; column <= area.last_column; column++) {
            const auto [added, is_new] = widgets.try_emplace({row, column});
            if (!is_new) continue;
            const bool is_mapped = !given_back.empty();
            if (is_mapped) {
                added->second = given_back.back();
                given_back.pop_back();
            } else {
                added->second = take_spare();
            }
            place(added->second, added->first);
            // Mapped after place, so a fresh widget doesn't show before place is done with it.
            if (!is_mapped) XtSetMappedWhenManaged(added->second, True);
        }
    }
    for (Widget widget : given_back) {
        XtSetMappedWhenManaged(widget, False);
        spare.push_back(widget);
    }
}
