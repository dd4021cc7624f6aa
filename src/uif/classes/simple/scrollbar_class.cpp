#include "uif/attribute_values.h"
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/classes/class_record.h"
#include "uif/classes/component_access.h"
#include "uif/xp_controls.h"

#include <climits>
#include <span>
#include <utility>

namespace {

// A callback may destroy the scroll bar that it comes from.
struct scrollbar_record : ScrollbarData {
    bool *destroyed = nullptr; // set for the callback that runs
};

// Which values of a range an attribute list gives.
struct range {
    int value, minimum, maximum;
    bool given = false;

    explicit range(const ScrollbarData &data) : value(data.value), minimum(data.minimum), maximum(data.maximum) {}

    bool take(const uif_attr &attribute) {
        int *field = attribute.id == attribute::scroll_value            ? &value
                     : attribute.id == attribute::replayed_scroll_value ? &value
                     : attribute.id == attribute::scroll_minimum        ? &minimum
                     : attribute.id == attribute::scroll_maximum        ? &maximum
                                                                        : nullptr;
        if (!field) return false;
        *field = attr_value<int>(attribute);
        return given = true;
    }
    // The slider stands for a ninth more, which has to be counted as well.
    bool valid() const {
        const long width = long{maximum} - minimum, slider = width / 9 + 1;
        return minimum < maximum && minimum <= value && value <= maximum && width + slider <= INT_MAX &&
               maximum + slider <= INT_MAX;
    }
};

void store(ScrollbarData *data, const range &range) {
    data->value = range.value;
    data->minimum = range.minimum;
    data->maximum = range.maximum;
}

void show_range(Widget widget, const ScrollbarData &data) {
    XpScrollbarSetParams(widget, data.value, data.minimum, data.maximum);
}

} // namespace

Widget _uifScrollbarCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    ScrollbarData *data = new_class_data<scrollbar_record>(component);
    range range(*data);
    int direction = orientation::vertical;
    std::vector<uif_attr> rest;
    for (const uif_attr &given : std::span(attributes, n)) {
        if (range.take(given)) continue;
        switch (given.id) {
        case attribute::orientation:
            direction = attr_value<int>(given);
            break;
        case attribute::scroll_increment:
            data->increment = attr_value<int>(given);
            break;
        case attribute::scroll_page_increment:
            data->page_increment = attr_value<int>(given);
            break;
        default:
            rest.push_back(given);
        }
    }
    if (direction != orientation::vertical && direction != orientation::horizontal)
        uif_warning(warning_type::error, "Error: Invalid orientation (%d) for scrollbar (%s,%s)", direction,
                    window_name_of(component), component->name);
    rest.push_back(attr(attribute::orientation, direction));

    const Widget widget = XpScrollbarCreate(parent, name, component, rest.data(), rest.size());
    if (!widget) return nullptr;
    if (range.valid()) store(data, range);
    show_range(widget, *data);
    XpScrollbarSetIncrement(widget, data->increment);
    XpScrollbarSetPageIncrement(widget, data->page_increment);
    return widget;
}

int _uifScrollbarModify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    auto *data = class_data_of<scrollbar_record>(component);
    if (!data) return 0;
    range range(*data);
    int severity = warning_type::error;
    std::vector<uif_attr> rest;
    for (const uif_attr &given : std::span(attributes, n)) {
        if (given.id == attribute::replayed_scroll_value) severity = warning_type::trail_error;
        if (range.take(given)) continue;
        switch (given.id) {
        case attribute::scroll_increment:
            data->increment = attr_value<int>(given);
            XpScrollbarSetIncrement(widget, data->increment);
            break;
        case attribute::scroll_page_increment:
            data->page_increment = attr_value<int>(given);
            XpScrollbarSetPageIncrement(widget, data->page_increment);
            break;
        case attribute::scroll_reason:
            data->reason = attr_value<int>(given);
            break;
        default:
            rest.push_back(given);
        }
    }
    const int result = XpScrollbarModify(component, widget, rest.data(), rest.size()) & 1;
    if (!range.given) return result;
    if (!range.valid()) {
        uif_warning(severity, "Error: Invalid  parameters (%d,%d,%d) for scrollbar (%s,%s)", range.minimum,
                    range.maximum, range.value, window_name_of(component), component->name);
        return 0;
    }
    store(data, range);
    show_range(widget, *data);
    return 1;
}

int _uifScrollbarInquire(uif_component *component, Widget, uif_attr *attributes, int n) {
    const auto *data = class_data_of<scrollbar_record>(component);
    if (!data) return 0;
    int result = 1;
    for (const uif_attr &asked : std::span(attributes, n)) {
        switch (asked.id) {
        case attribute::scroll_value:
            attr_answer<int>(asked, data->value);
            break;
        case attribute::scroll_reason:
            attr_answer<int>(asked, data->reason);
            break;
        default:
            result = 0;
        }
    }
    return result;
}

int _uifScrollbarDestroy(Widget widget, uif_component *component) {
    const int result = XpScrollbarDestroy(widget);
    const auto *data = class_data_of<scrollbar_record>(component);
    if (data && data->destroyed) *data->destroyed = true;
    delete_class_data<scrollbar_record>(component);
    return result;
}

void _uif_scrollbar_CB(uif_component *scrollbar, int scroll_reason, int value) {
    auto *data = class_data_of<scrollbar_record>(scrollbar);
    if (!data) return;
    data->value = value;
    data->reason = scroll_reason;
    bool destroyed = false;
    bool *outer = std::exchange(data->destroyed, &destroyed);
    uif_id_callback(scrollbar, reason::activate, static_cast<ScrollbarData *>(data));
    if (!destroyed) {
        data->reason = 0;
        data->destroyed = outer;
    } else if (outer) {
        *outer = true;
    }
}
