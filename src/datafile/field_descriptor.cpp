#include "datafile/field_descriptor.h"

#include "base/memory_blocks.h"
#include "datafile/field_extent.h"
#include "datafile/value_text.h"

#include <cstring>
#include <utility>

dd_entry *resolved_entry(dd_entry *entry) {
    while (entry->flags & dd_indirect)
        entry = entry->sub_table;
    return entry;
}

dd_entry *list_field(const dd_entry *descriptor) {
    constexpr int both = dd_chain | dd_pointer;
    for (int i = descriptor->sub_count - 1; i >= 0; i--)
        if ((resolved_entry(&descriptor->sub_table[i])->flags & both) == both) return &descriptor->sub_table[i];
    return nullptr;
}

// Files name the fields in the order of their table, so the search begins behind the last match.
dd_entry *ugc_find_dd_entry(dd_entry *descriptor, const char *name) {
    static const dd_entry *last_table;
    static int next;

    const int count = descriptor->sub_count;
    if (last_table != descriptor->sub_table || next >= count) next = 0;
    last_table = descriptor->sub_table;
    for (int tried = 0; tried < count; tried++) {
        dd_entry *entry = &descriptor->sub_table[next];
        if (++next == count) next = 0;
        if (std::strcmp(entry->name, name) == 0) return entry;
    }
    return nullptr;
}

void ugc_set_defaults(dd_entry *descriptor, void *record) {
    for (int i = 0; i < descriptor->sub_count; i++) {
        const dd_entry *field = resolved_entry(&descriptor->sub_table[i]);
        const bool is_pointer = field->flags & dd_pointer;
        if (field->flags & dd_own_storage || (kind_of(field) == dd_record && !is_pointer)) continue;
        const char *text = is_pointer || std::strcmp(field->default_text, "NULL") == 0 ? nullptr : field->default_text;
        const field_elements elements(field, record);
        const std::ptrdiff_t count = field->flags & dd_fixed ? field_extent(descriptor, field, record).count() : 1;
        for (std::ptrdiff_t k = 0; k < count; k++) {
            if (is_pointer)
                *static_cast<void **>(elements[k]) = nullptr;
            else
                ugc_assign(text, field->flags | dd_decimal, elements[k], string_room(field));
        }
    }
}

void ugc_initialize(dd_entry *descriptor, ugc_file *file, int id, int mode) {
    if (descriptor->initialise_hook) descriptor->initialise_hook(descriptor, file, id, mode);
}

// Changing tables

dd_entry *ugc_replace_entry(dd_entry *descriptor, const char *name, const dd_entry *replacement, const char *new_name) {
    return ugc_replace_entry_and_offset(descriptor, name, replacement, new_name, -1);
}

dd_entry *ugc_replace_entry_and_offset(dd_entry *descriptor, const char *name, const dd_entry *replacement,
                                       const char *new_name, int offset) {
    dd_entry *entry = ugc_find_dd_entry(descriptor, name);
    if (!entry) return nullptr;
    const dd_entry old = std::exchange(*entry, *replacement);
    entry->offset = offset >= 0 ? offset : old.offset;
    if (new_name && *new_name) {
        entry->name = new_name;
        entry->name_id = 0;
    }
    if (std::strcmp(entry->name, old.name) == 0) {
        entry->name_id = old.name_id;
        entry->name_write_id = old.name_write_id;
    }
    entry->defaults_image = old.defaults_image;
    entry->defaults_read_id = 0;
    if (entry->size != old.size) relmem(&entry->defaults_image);
    return entry;
}

dd_entry *ugc_load_entry(dd_entry *descriptor, const char *name, dd_entry *target) {
    dd_entry *entry = ugc_find_dd_entry(descriptor, name);
    if (!entry) return nullptr;
    entry->sub_table = target;
    entry->size = 1;
    entry->flags |= dd_indirect;
    return entry;
}
