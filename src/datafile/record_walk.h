// The walk over a record, field by field and down into the records that it holds. The writer walks one record, the
// comparer two of them side by side; what each does on the way stands in its overrides.
#pragma once
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "datafile/field_extent.h"

#include <array>

template <std::size_t n> class record_walk {
public:
    using records = std::array<void *, n>;

protected:
    explicit record_walk(const char *name, int version = first_version_with_dimensions)
        : caller(name), data_version(version) {}
    ~record_walk() = default;

    void walk(dd_entry *descriptor, records here, records parents, int level);

    // Begins a record, for which it may choose another descriptor. False passes over it. is_next tells the further
    // records of a list.
    virtual bool enter(dd_entry *&descriptor, const records &here, const records &parents, int level, bool is_next) = 0;
    virtual void call_hook(dd_record_hook *hook, const records &here, dd_entry *descriptor, int level) = 0;

    // Begins a field of the table and finds its extent. False passes over it.
    virtual bool begin_field(dd_entry *descriptor, int index, const records &here, int level,
                             field_dimensions *extent) = 0;
    virtual void visit_rows(dd_entry *field, const records &here, const field_dimensions &extent, int level) = 0;
    virtual void visit_value(dd_entry *field, const records &values, int level) = 0;
    virtual void visit_record(dd_entry *field, const records &here, const records &parents, int level) {
        walk(field, here, parents, level);
    }
    virtual void meet_null(dd_entry *field, const records &pointers, int level) = 0; // conditional, at least the first

    bool is_over = false; // ends the walk

private:
    struct next_of_list {
        dd_entry *field = nullptr;
        records here;
        int level;
    };
    int walk_fields(dd_entry *descriptor, const records &here, int level, next_of_list *next);
    void walk_elements(dd_entry *descriptor, dd_entry *field, const records &here, std::ptrdiff_t count, int level,
                       next_of_list *next);

    const char *const caller;
    const int data_version; // whose rules for arrays hold
};

// A list is walked without going deeper, however long it is.
template <std::size_t n> void record_walk<n>::walk(dd_entry *descriptor, records here, records parents, int level) {
    for (bool is_next = false;; is_next = true) {
        descriptor = resolved_entry(descriptor);
        if (!enter(descriptor, here, parents, level, is_next)) return;
        if (descriptor->before_children_hook) call_hook(descriptor->before_children_hook, here, descriptor, level + 1);
        next_of_list next;
        const int last_level = walk_fields(descriptor, here, level + 1, &next);
        if (descriptor->after_children_hook) call_hook(descriptor->after_children_hook, here, descriptor, last_level);
        if (is_over || !next.field) return;
        descriptor = next.field;
        parents = here;
        here = next.here;
        level = next.level;
    }
}

// Returns the level of the last field's elements: those of arrays lie one deeper.
template <std::size_t n>
int record_walk<n>::walk_fields(dd_entry *descriptor, const records &here, int level, next_of_list *next) {
    int last_level = level;
    for (int i = 0; i < descriptor->sub_count && !is_over; i++) {
        if (next->field && !user_run_mode()) {
            kov_printf("%s(): LINKLIST PROCESSING ERROR\n", caller);
            crash();
        }
        field_dimensions extent;
        if (!begin_field(descriptor, i, here, level, &extent)) continue;
        dd_entry *field = resolved_entry(&descriptor->sub_table[i]);
        last_level = extent.rank ? level + 1 : level;
        if (is_written_in_rows(field, extent, data_version))
            visit_rows(field, here, extent, last_level);
        else
            walk_elements(descriptor, field, here, extent.count(), last_level, next);
    }
    return last_level;
}

template <std::size_t n>
void record_walk<n>::walk_elements(dd_entry *descriptor, dd_entry *field, const records &here, std::ptrdiff_t count,
                                   int level, next_of_list *next) {
    const bool is_pointer = field->flags & dd_pointer;
    const bool is_list = continues_list(descriptor, field);
    std::array<field_elements, n> elements;
    for (std::size_t i = 0; i < n; i++)
        elements[i] = field_elements(field, here[i]);
    for (std::ptrdiff_t number = 0; number < count && !is_over; number++) {
        records element, target;
        for (std::size_t i = 0; i < n; i++) {
            element[i] = elements[i][number];
            target[i] = is_pointer ? *static_cast<void **>(element[i]) : element[i];
        }
        if (is_pointer && !target[0] && field->flags & dd_conditional)
            meet_null(field, target, level);
        else if (kind_of(field) != dd_record)
            visit_value(field, element, level);
        else if (is_list)
            *next = {field, target, level - 1};
        else
            visit_record(field, target, here, level);
    }
}
