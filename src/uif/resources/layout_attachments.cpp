// A component of a form is attached to its sides or to other components. Each of its four sides can be attached once,
// and what the file leaves open follows from the order of the lines: components stand below each other, and those that
// are placed beside others stand in their row.
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "uif/attributes.h"
#include "uif/resources/entity_builder.h"
#include "uif/texts.h"
#include "uif/vocabulary.h"
#include "uif/warning.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <string>

namespace {

enum side { top, bottom, left, right, no_side };

struct attachment {
    int id;
    side first, second;
    const char *first_taken, *second_taken;
};

constexpr const char *second_top = "%s%s has more than one top attachment";
constexpr const char *second_bottom = "%s%s has more than one bottom attachment";
constexpr const char *second_left = "%s%s has more than one left attachment";
constexpr const char *second_right = "%s%s has more than one right attachment";

constexpr attachment attachments[] = {
    {attribute::place_below, top, no_side, second_top, nullptr},
    {attribute::place_above, bottom, no_side, second_bottom, nullptr},
    {attribute::place_to_right_of, left, no_side, second_left, nullptr},
    {attribute::place_to_left_of, right, no_side, "%s%s has more than on right-hand attachment", nullptr},
    {attribute::attach_top_to_form, top, no_side, second_top, nullptr},
    {attribute::attach_bottom_to_form, bottom, no_side, second_bottom, nullptr},
    {attribute::attach_left_to_form, left, no_side, second_left, nullptr},
    {attribute::attach_right_to_form, right, no_side, "%s%s has more than one right-hand attachment", nullptr},
    {attribute::center_horiz_in_form, left, right, second_left, second_right},
    {attribute::center_vert_in_form, top, bottom, second_top, second_bottom},
    {attribute::vert_percent_pos_of, top, bottom, second_top, second_bottom},
    {attribute::horiz_percent_pos_of, left, right, second_left, second_right},
};

// Which attribute attaches each side, 0 for none.
using attached_sides = std::array<int, 4>;

class layout_check {
public:
    explicit layout_check(const char *file_name) {
        if (file_name) prefix = "file " + std::string(file_name) + ".res: ";
    }
    void check(uif_component *component);

private:
    attached_sides collect_sides(uif_component *component) const;
    bool is_taken(const attached_sides &sides, side wanted, const char *message, const char *name) const;
    void warn_of_stretched_button(const uif_component &component, const attached_sides &sides) const;
    void warn_of_missing_neighbours(const uif_component &component) const;
    void attach_vertically(uif_component *component, const attached_sides &sides);

    std::string prefix;
    const char *previous = nullptr;  // the name of the component before
    const char *row_above = nullptr; // that of one in the row above this one
};

bool layout_check::is_taken(const attached_sides &sides, side wanted, const char *message, const char *name) const {
    if (wanted == no_side || !sides[wanted]) return false;
    uif_warning(warning_type::warning, message, prefix.c_str(), name);
    return true;
}

attached_sides layout_check::collect_sides(uif_component *component) const {
    attached_sides sides{};
    for (uif_attr &attribute : xar_elements(component->resources)) {
        const auto known = std::ranges::find(attachments, attribute.id, &attachment::id);
        if (known == std::end(attachments)) continue;
        const bool first_taken = is_taken(sides, known->first, known->first_taken, component->name);
        const bool second_taken = is_taken(sides, known->second, known->second_taken, component->name);
        if (first_taken || second_taken) {
            free_resource_item(&attribute);
            attribute = {attribute::item_count, 0, 0}; // means nothing here
            continue;
        }
        sides[known->first] = known->id;
        if (known->second != no_side) sides[known->second] = known->id;
    }
    return sides;
}

// Are both sides attached, and not by one attribute that only places the component between them?
bool is_stretched(const attached_sides &sides, side one, side other) {
    return sides[one] && sides[other] && sides[one] != sides[other];
}

void layout_check::warn_of_stretched_button(const uif_component &component, const attached_sides &sides) const {
    const bool is_button = component.class_id == component_class::push_button;
    if ((is_button || component.class_id == component_class::option_button) && is_stretched(sides, top, bottom))
        uif_warning(warning_type::warning, "%sError: Button %s %s%s", prefix.c_str(), component.name,
                    "has both a top and bottom attachment. ", "This will not be supported in future.");
    if (is_button && is_stretched(sides, left, right))
        uif_warning(warning_type::warning, "%sError: PushButton %s %s%s", prefix.c_str(), component.name,
                    "has both a left and right attachment. ", "This will not be supported in future.");
}

// A popup makes and places these itself.
bool is_standard_button(const char *name) {
    constexpr const char *names[] = {"ok", "cancel", "help", "apply"};
    return std::ranges::any_of(names, [&](const char *button) { return std::strcmp(name, button) == 0; });
}

bool is_placed_beside(const uif_attr &attribute) {
    return attribute.id >= attribute::place_below && attribute.id <= attribute::place_to_left_of;
}

// Widgets hang on those that are there already, in the form or in a layout of it. Without its neighbour, a component
// stands at the edge of the form, where others may hide it. Layouts get their standard buttons when they become popups.
void layout_check::warn_of_missing_neighbours(const uif_component &component) const {
    for (const uif_attr &attribute : xar_elements(component.resources)) {
        if (!is_placed_beside(attribute)) continue;
        const std::string neighbour = to_narrow(attr_value<const wchar_t *>(attribute));
        const auto is_there = [&](uif_component *other) { return uif_id_get_component(other, neighbour.c_str()); };
        const std::span siblings = children_of(component.parent);
        const auto itself = std::ranges::find(siblings, &component);
        if (is_standard_button(neighbour.c_str()) || std::any_of(siblings.begin(), itself, is_there)) continue;
        uif_warning(warning_type::warning, "%s%s is placed beside %s, which %s", prefix.c_str(), component.name,
                    neighbour.c_str(),
                    std::any_of(itself, siblings.end(), is_there) ? "comes later" : "does not exist");
    }
}

// A component that nothing places beside another one begins a row.
bool begins_row(const attached_sides &sides) {
    const bool is_left_free = !sides[left] || sides[left] == attribute::attach_left_to_form;
    const bool is_right_free = !sides[right] || sides[right] == attribute::attach_right_to_form;
    return is_left_free && is_right_free;
}

void layout_check::attach_vertically(uif_component *component, const attached_sides &sides) {
    const bool is_attached = sides[top] || sides[bottom];
    if (previous && (is_attached || begins_row(sides))) row_above = previous;
    if (is_attached) return;
    if (row_above)
        uif_add_xar_arg(&component->resources, attribute::place_below, wide_copy(row_above));
    else
        uif_add_xar_arg(&component->resources, attribute::attach_top_to_form, 0);
}

void attach_separator(uif_component *separator, int form_side, int beside) {
    if (!has_resource(separator, beside) && !has_resource(separator, form_side))
        uif_add_xar_arg(&separator->resources, form_side, 0);
}

// Separators reach from one side of the form to the other.
void uif_add_separator_attachs(uif_component *separator) {
    if (_uif_id_get_resource(separator, attribute::orientation) == orientation::vertical) {
        attach_separator(separator, attribute::attach_top_to_form, attribute::place_below);
        attach_separator(separator, attribute::attach_bottom_to_form, attribute::place_above);
    } else {
        attach_separator(separator, attribute::attach_left_to_form, attribute::place_to_right_of);
        attach_separator(separator, attribute::attach_right_to_form, attribute::place_to_left_of);
    }
}

// What stands below it has to call it by a name, which is like no other.
void give_name(uif_component *component) {
    static int count;
    rlsmem(component->name);
    component->name = mkstring("%s %d", _uif_comp_class_name_from_type(component->class_id), ++count);
}

void layout_check::check(uif_component *component) {
    if (!*component->name) give_name(component);
    if (component->class_id == component_class::separator) uif_add_separator_attachs(component);
    const attached_sides sides = collect_sides(component);
    warn_of_stretched_button(*component, sides);
    warn_of_missing_neighbours(*component);
    attach_vertically(component, sides);
    if (!sides[left] && !sides[right]) uif_add_xar_arg(&component->resources, attribute::attach_left_to_form, 0);
    previous = component->name;
}

} // namespace

void _uif_check_layout_attachments(uif_component *entity, const char *file_name) {
    const bool is_popup =
        entity->class_id == component_class::popup ||
        (entity->class_id == component_class::layout && uif_get_creation_type() == component_class::popup);
    layout_check layout(file_name);
    for (uif_component *const component : children_of(entity))
        if (!is_popup || !is_standard_button(component->name)) layout.check(component);
}
