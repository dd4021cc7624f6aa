#include "base/growable_array.h"
#include "uif/attributes.h"
#include "uif/components.h"
#include "uif/texts.h"
#include "uif/vocabulary.h"

#include <algorithm>

namespace {

int plain_id(int id) {
    return id & ~inherited_attribute;
}

int value_type_of(const uif_attr &attribute) {
    return kovuif_res_val_type_from_res_type(attribute.id);
}

number_pair *copy_of_pair(const number_pair *pair) {
    if (!pair) return nullptr;
    number_pair *copy = getmem_records<number_pair>();
    *copy = *pair;
    return copy;
}

// Whatever its elements are, the array knows their size.
void *copy_of_list(void *list) {
    return list ? xar_cpy(&list, nullptr) : nullptr;
}

uif_word copy_of_value(const uif_attr &attribute) {
    switch (value_type_of(attribute)) {
    case value_type::string:
        return to_word(uif_alloc_copy_wstr(attr_value<wchar_t *>(attribute)));
    case value_type::pair:
        return to_word(copy_of_pair(attr_value<number_pair *>(attribute)));
    case value_type::list:
        return to_word(copy_of_list(attr_value<void *>(attribute)));
    default:
        return attribute.value;
    }
}

uif_attr copy_of(const uif_attr &attribute) {
    return {attribute.id, copy_of_value(attribute), attribute.extra};
}

uif_attr *new_list(int capacity) {
    uif_attr *list = xar_alloc<uif_attr>(capacity, 4);
    xar_resize(&list, 0);
    return list;
}

// The marks for texts that are names of files stand in the component itself, once it is live.
const int *file_mark(const uif_component *component, int id) {
    if (id == attribute::file_data) return &component->value_is_file;
    if (id == attribute::label_from_file) return &component->label_is_file;
    return nullptr;
}

} // namespace

uif_attr *_uif_id_find_resource(const uif_component *component, int id) {
    if (!component) return nullptr;
    for (uif_attr &attribute : xar_elements(component->resources))
        if (attribute.id == id) return &attribute;
    return nullptr;
}

uif_word _uif_id_get_resource(const uif_component *component, int id) {
    if (!component) return 0;
    if (const int *mark = file_mark(component, id)) return *mark;
    const uif_attr *found = _uif_id_find_resource(component, id);
    return found ? found->value : 0;
}

uif_word _uif_id_get_resource_last(const uif_component *component, int id) {
    if (!component) return 0;
    if (const int *mark = file_mark(component, id)) return *mark;
    const std::span attributes = xar_elements(component->resources);
    const auto last =
        std::find_if(attributes.rbegin(), attributes.rend(), [&](const uif_attr &a) { return a.id == id; });
    return last == attributes.rend() ? 0 : last->value;
}

int _uif_id_free_resource(uif_component *component, int id) {
    if (!component) return 0;
    int freed = 0;
    for (int i = xar_count_func(&component->resources); i-- > 0;) {
        if (component->resources[i].id != id) continue;
        free_resource_item(&component->resources[i]);
        xar_remove(&component->resources, i, 1);
        freed = 1;
    }
    return freed;
}

int _uif_id_deactivate_resource(uif_component *component, int id) {
    if (!component) return 0;
    int found = 0;
    for (uif_attr &attribute : xar_elements(component->resources)) {
        if (attribute.id != id) continue;
        attribute.extra = 2;
        found = 1;
    }
    return found;
}

void uif_add_xar_arg(uif_attr **list, int id, uif_data value) {
    const uif_attr added{id, value, 0};
    xar_alloc_or_append(list, 1, 8, &added);
}

int _uif_merge_resources(const uif_attr *attributes, int n, uif_attr **list) {
    if (!*list) *list = new_list(n);
    int all_known = 1;
    for (const uif_attr &incoming : std::span(attributes, n)) {
        if (value_type_of(incoming) < 0) {
            kovuif_datab_set_error(db_error::illegal_type, incoming.id);
            all_known = 0;
            continue;
        }
        const uif_attr copy = copy_of(incoming);
        const std::span present = xar_elements(*list);
        const auto same =
            std::ranges::find_if(present, [&](const uif_attr &a) { return plain_id(a.id) == plain_id(incoming.id); });
        if (same == present.end()) {
            xar_append(list, 1, &copy);
        } else {
            free_resource_item(&*same);
            *same = copy;
        }
    }
    return all_known;
}

uif_attr *_uif_copy_resource_list(const uif_attr *list) {
    uif_attr *copy = nullptr;
    for (const uif_attr &attribute : xar_elements(list)) {
        const uif_attr added = copy_of(attribute);
        xar_alloc_or_append(&copy, 1, 4, &added);
    }
    return copy;
}

uif_attr *_uif_inherited_resources(const uif_attr *list) {
    uif_attr *copy = nullptr;
    for (const uif_attr &attribute : xar_elements(list)) {
        if (!(attribute.id & inherited_attribute)) continue;
        const uif_attr added = copy_of(attribute);
        xar_alloc_or_append(&copy, 1, 4, &added);
    }
    return copy;
}

void _uif_clear_inherited_marks(uif_attr *list) {
    for (uif_attr &attribute : xar_elements(list))
        attribute.id = plain_id(attribute.id);
}

void _uif_free_resource_list(uif_attr **list) {
    for (uif_attr &attribute : xar_elements(*list))
        free_resource_item(&attribute);
    xar_free(list);
}

void copy_resource_item(const uif_attr *from, uif_attr *to) {
    *to = copy_of(*from);
}

void free_resource_item(uif_attr *attribute) {
    void *value = attr_value<void *>(*attribute);
    switch (value_type_of(*attribute)) {
    case value_type::string:
    case value_type::pair:
        rlsmem(value);
        break;
    case value_type::list:
        if (value) xar_free(&value);
        break;
    default:
        return;
    }
    attribute->value = 0;
}
