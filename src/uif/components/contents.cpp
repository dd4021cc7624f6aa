/*
 * Puts a component and those below it back to the contents their resources describe. It goes
 * through the tree children first and resets tables, lists and text areas that have a widget.
 */
#include "uif/components/contents.h"

#include "uif/attributes.h"
#include "uif/calls.h"
#include "uif/component_values.h"
#include "uif/components.h"
#include "uif/table_calls.h"

#include <vector>

namespace {

void reset_list(uif_component *list) {
    std::vector<uif_attr> attributes;
    for (const int id : {attribute::items, attribute::item_list, attribute::selected_item})
        if (const uif_attr *const given = _uif_id_find_resource(list, id)) attributes.push_back(*given);
    // A list with none of these resources is emptied by setting no lines and a line count of 0.
    if (attributes.empty()) attributes = {attr(attribute::lines, nullptr), attr(attribute::line_count, 0)};
    uif_id_modify_component(list, attributes.data(), static_cast<int>(attributes.size()));
}

void reset_text(const uif_component *area) {
    const char *const window = area->top_window->name;
    // The text is cleared first, so an area without a value resource ends up empty.
    uif_set_value(window, area->name, L"");
    for (const uif_attr &given : xar_elements(area->resources))
        if (given.id == attribute::value) uif_set_value(window, area->name, attr_value<const wchar_t *>(given));
}

} // namespace

void uif_reset_comp_contents_to_dflt(uif_component *component) {
    // The check comes before the descent, so save_contents on a component also protects everything
    // below it.
    if (has_resource(component, attribute::save_contents)) return;
    for (uif_component *const child : children_of(component))
        uif_reset_comp_contents_to_dflt(child);
    if (!widget_of(component)) return;
    switch (component->class_id) {
    case component_class::input_table:
        // Tables are cleared to no items; no resources are consulted for them.
        uif_table_set_items(component->top_window->name, component->name, 0, nullptr, nullptr, 0);
        break;
    case component_class::list:
        reset_list(component);
        break;
    case component_class::text_area:
        reset_text(component);
    }
}
