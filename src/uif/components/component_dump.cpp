/*
 * Prints a component and everything below it as text for debugging. dump_entity starts with an
 * empty path, and dump_below prints one component's type, visibility, resources and direct
 * children before it descends, adding the name and a dot to the path at each level. Nothing in the
 * tree is changed.
 */
#include "base/formatter.h"
#include "uif/attributes.h"
#include "uif/components.h"
#include "uif/vocabulary.h"

#include <string>

namespace {

std::string shown_name(const uif_component &component) {
    return component.name && *component.name ? component.name : "[nul]";
}

const char *shown_visibility(int visibility) {
    if (visibility == 0) return "[NON-visible]\n";
    return visibility == 1 ? "[visible]\n" : "[Default Area]\n";
}

// The resource id decides how the stored value is read: as a pointer to text, a pair or a list, or
// as a plain number. Null text prints as an empty line and a null list as 0 elements.
void print_value(const uif_attr &attribute) {
    void *const value = attr_value<void *>(attribute);
    switch (kovuif_res_val_type_from_res_type(attribute.id)) {
    case value_type::flag:
        kov_printf("(none)\n");
        break;
    case value_type::string:
        kov_printf("%ws\n", value ? static_cast<const wchar_t *>(value) : L"");
        break;
    case value_type::keyword:
        kov_printf("->0x%lx\n", attribute.value);
        break;
    case value_type::pair:
        if (const auto *const pair = static_cast<const number_pair *>(value))
            kov_printf(" (%d , %d )\n", pair->first, pair->second);
        break;
    case value_type::list:
        kov_printf(" (%d elements)\n", value ? xar_count_func(&value) : 0);
        break;
    default:
        kov_printf("%ld\n", attribute.value);
    }
}

void print_attributes(const uif_attr *attributes) {
    kov_printf("Resource List:\n");
    if (xar_elements(attributes).empty()) kov_printf("\t\tnil\n");
    for (const uif_attr &attribute : xar_elements(attributes)) {
        // The inherited mark is a bit within the id. It is masked out of the printed number and
        // shown as a star instead.
        const bool is_inherited = attribute.id & inherited_attribute;
        kov_printf("\t\t[%d%s] ", attribute.id & ~inherited_attribute, is_inherited ? "*" : "");
        print_value(attribute);
    }
}

void dump_below(const std::string &path, const uif_component &component) {
    const std::string name = shown_name(component);
    kov_printf("NAME: %s%s\nType: %d  %s", path.c_str(), name.c_str(), component.class_id,
               shown_visibility(component.visibility));
    print_attributes(component.resources);
    kov_printf("Contents:\n");
    // Two passes over the children keep each component's block in one piece: first the names, then
    // the full dumps.
    for (const uif_component *const child : children_of(&component))
        kov_printf("\t\t%s\n", shown_name(*child).c_str());
    for (const uif_component *const child : children_of(&component))
        dump_below(path + name + ".", *child);
}

} // namespace

void dump_entity(const uif_component *component) {
    if (component) dump_below("", *component);
}
