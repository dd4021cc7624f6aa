// Scroll bars and gauges that an application names.
#include "uif/calls.h"
#include "uif/classes/component_access.h"

// What the call does stands in the message when there is no such component.
static uif_component *find(const char *window, const char *component, int class_id, const char *what) {
    // The class is part of the search, so a component of that name but of another class is
    // reported just like a missing one.
    uif_component *found = live_component(window, component, {class_id});
    if (!found)
        uif_warning(warning_type::error, "Error: %s on wrong/missing component (%s,%s)", what, window, component);
    return found;
}

static uif_component *find_scrollbar(const char *window, const char *component, const char *what) {
    return find(window, component, component_class::scrollbar, what);
}

// Takes the null of find_scrollbar, so that the getters can pass its result straight on; the
// warning has been given by then. The caller's variable is written only on success, and with a
// null out the call merely tells whether there is an answer.
static int store_answer(uif_component *scrollbar, int id, int *out) {
    int answer = 0;
    if (!scrollbar || !get_attribute(scrollbar, id, &answer)) return uif_refused;
    if (out) *out = answer;
    return 0;
}

int uif_scrollbar_get_reason(const char *window, const char *component, int *reason) {
    return store_answer(find_scrollbar(window, component, "scrollbar get reason"), attribute::scroll_reason, reason);
}

int uif_scrollbar_get_position(const char *window, const char *component, int *value) {
    return store_answer(find_scrollbar(window, component, "scrollbar get position"), attribute::scroll_value, value);
}

int uif_scrollbar_set_position(const char *window, const char *component, int value) {
    uif_component *scrollbar = find_scrollbar(window, component, "scrollbar set position");
    // The value goes on as given, without being compared with the scroll bar's minimum and maximum
    // here.
    return scrollbar ? set_attributes(scrollbar, {attr(attribute::scroll_value, value)}) : uif_refused;
}

int uif_scrollbar_set_parameters(const char *window, const char *component, int minimum, int maximum, int increment,
                                 int page_increment, int value) {
    uif_component *scrollbar = find_scrollbar(window, component, "scrollbar set parameters");
    if (!scrollbar) return uif_refused;
    // One call carries all five, so the value arrives together with the range it belongs to and
    // not in a step of its own.
    return set_attributes(scrollbar,
                          {attr(attribute::scroll_value, value), attr(attribute::scroll_minimum, minimum),
                           attr(attribute::scroll_maximum, maximum), attr(attribute::scroll_increment, increment),
                           attr(attribute::scroll_page_increment, page_increment)});
}

int uif_gauge_set_position(const char *window, const char *component, int percent) {
    uif_component *gauge = find(window, component, component_class::gauge, "gauge set position");
    // The percentage isn't limited to 0 to 100 here. The result is that of set_attributes, or
    // uif_refused when there is no such gauge.
    return gauge ? set_attributes(gauge, {attr(attribute::gauge_percent, percent)}) : uif_refused;
}
