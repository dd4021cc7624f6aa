/*
 * Keeps the settings of a gauge in a GaugeData record that hangs on its component, and leaves the
 * drawing to the Xp layer. Creating a gauge makes the record, sorts the gauge's own attributes
 * into it and hands the others to XpGaugeCreate. Later changes and the destroy routine find the
 * record again through the component, so it has to exist from creation until the widget is gone.
 */
#include "uif/attribute_values.h"
#include "uif/class_operations.h"
#include "uif/classes/class_record.h"
#include "uif/warning.h"
#include "uif/xp_classes.h"
#include "uif/xp_controls.h"

#include <algorithm>
#include <span>

// Out-of-range values are reported but still used, moved to the nearest end: 120 becomes 100 and
// -5 becomes 0.
static void set_position(GaugeData *gauge, int percent) {
    if (percent < 0 || percent > 100)
        uif_warning(warning_type::warning, "Invalid position (value = %d) specified for gauge", percent);
    gauge->position = std::clamp(percent, 0, 100);
}

// Any other value is ignored without a warning, and the orientation stays as it was.
static void set_orientation(GaugeData *gauge, int value) {
    if (value == orientation::vertical || value == orientation::horizontal) gauge->orientation = value;
}

Widget _uifGaugeCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    auto *gauge = new_class_data<GaugeData>(component);
    std::vector<uif_attr> rest;
    for (const uif_attr &given : std::span(attributes, n)) {
        const int number = attr_value<int>(given);
        switch (given.id) {
        case attribute::gauge_percent:
            set_position(gauge, number);
            break;
        case attribute::rows:
            gauge->rows = number;
            break;
        case attribute::columns:
            gauge->columns = number;
            break;
        case attribute::orientation:
            set_orientation(gauge, number);
            break;
        default:
            rest.push_back(given);
        }
    }
    // The values taken out above are not in rest, so the Xp layer can find them only in the
    // component's record, which must be filled before this call.
    return XpGaugeCreate(parent, name, component, rest.data(), rest.size());
}

int _uifGaugeModify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    auto *gauge = class_data_of<GaugeData>(component);
    if (!gauge) return 0;
    std::vector<uif_attr> rest;
    for (const uif_attr &given : std::span(attributes, n)) {
        // Only the position goes into the record here. Rows, columns and orientation are passed on
        // with the rest, unlike at creation.
        if (given.id == attribute::gauge_percent)
            set_position(gauge, attr_value<int>(given));
        else
            rest.push_back(given);
    }
    return XpGaugeModify(component, widget, rest.data(), rest.size());
}

int _uifGaugeInquire(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    return Xp_standard_inquire(component, widget, attributes, n);
}

int _uifGaugeManage(Widget widget, uif_component *component) {
    return Xp_standard_manage(widget, component);
}

int _uifGaugeUnManage(Widget widget, uif_component *component) {
    return Xp_standard_unmanage(widget, component);
}

int _uifGaugeDestroy(Widget widget, uif_component *component) {
    // The widget goes first and its record after it, so the record is still there while the widget
    // is being taken down.
    const int result = XpGaugeDestroy(widget);
    delete_class_data<GaugeData>(component);
    return result;
}
