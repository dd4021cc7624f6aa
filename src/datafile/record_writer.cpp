#include "datafile/record_writer.h"

#include "datafile/data_file_edit.h"
#include "datafile/data_file_settings.h"
#include "datafile/field_extent.h"
#include "datafile/line_output.h"
#include "datafile/record_walk.h"
#include "datafile/row_output.h"
#include "datafile/value_text.h"

#include <cstdlib>
#include <cstring>
#include <map>
#include <string>
#include <string_view>

namespace {

// Names

std::string parent_name;

struct name_note {
    int id = 0, write_id = 0;
};
std::map<std::string, name_note, std::less<>> names_with_parent;

// Gives the name a number when it has none that is good for this file, and declares it.
int use_name(ugc_file *file, const dd_entry *field, int *id, int *id_write_id) {
    if (*id == 0 || *id_write_id != file->write_id) {
        *id = file->mode == ugc_edits ? next_name_id(file, parent_name + field->name) : ++file->name_id;
        *id_write_id = file->write_id;
        if (*id >= ugc_most_names) ugc_fail(file);
        put_line(file, {"@", parent_name, field->name, " ", std::to_string(*id), " ", std::to_string(kind_of(field))});
    }
    return *id;
}

int name_number(ugc_file *file, dd_entry *field) {
    if (parent_name.empty()) return use_name(file, field, &field->name_id, &field->name_write_id);
    name_note &note = names_with_parent[parent_name + '\n' + field->name];
    return use_name(file, field, &note.id, &note.write_id);
}

void refuse_text(ugc_file *file, const dd_entry *field) {
    ugc_fail(file);
    ugc_error(file, field->name, "-its text can't be stored");
}

// Readers find fields by their names. Which record begins at level 0, only the caller needs to know, unless it is the
// next one of a list.
void check_long_name(ugc_file *file, int level, const dd_entry *field) {
    if (level == 0 && kind_of(field) == dd_record && !(field->flags & dd_chain)) return;
    const std::string name = parent_name + field->name;
    if (has_room_for_name(name)) return;
    ugc_fail(file);
    ugc_error(file, name.c_str(), "-its name is too long");
}

int put_field_line(ugc_file *file, int level, dd_entry *field, const char *text) {
    const std::string_view name = field->name;
    if (parent_name.size() + name.size() >= sizeof(ugc_name_entry::name)) check_long_name(file, level, field);
    const int length = file->compact ? ugc_puts_simple(file, name_number(file, field), text, level)
                                     : put_line(file, {std::to_string(level), " ", parent_name, name, " ", text});
    parent_name.clear();
    return length;
}

std::string dimensions_text(const int *dimensions, int count) {
    std::string text;
    for (int i = 0; i < count; i++)
        text += '[' + std::to_string(dimensions[i]) + ']';
    return text;
}

// The name of a row: the field's, with all indexes but the last.
std::string row_name(const dd_entry *field, const field_dimensions &extent, std::ptrdiff_t row) {
    int indexes[4];
    for (int i = extent.rank - 2; i >= 0; i--) {
        indexes[i] = static_cast<int>(row % extent.lengths[i]);
        row /= extent.lengths[i];
    }
    return field->name + dimensions_text(indexes, extent.rank - 1);
}

// The dimension line of a counted array says what its count field holds. Without elements there is no such line, and
// readers take the count's default, which may be another one than 0.
bool is_told_by_next(dd_entry *descriptor, int index, void *record) {
    if (index + 1 == descriptor->sub_count) return false;
    const dd_entry *next = resolved_entry(&descriptor->sub_table[index + 1]);
    if (!(next->flags & dd_counted_arrays) || std::strcmp(next->count_field, descriptor->sub_table[index].name) != 0)
        return false;
    const char *usual_count = resolved_entry(&descriptor->sub_table[index])->default_text;
    return std::atoi(usual_count) == 0 || field_extent(descriptor, next, record).count() > 0;
}

class record_output final : record_walk<1> {
public:
    explicit record_output(ugc_file *output) : record_walk("ugc_writestruct", output->data_version), file(output) {}

    int write(int level, dd_entry *descriptor, void *record, void *parent) {
        walk(descriptor, {record}, {parent}, level);
        return result;
    }

private:
    bool enter(dd_entry *&descriptor, const records &here, const records &parents, int level, bool) override {
        result = 0;
        if (descriptor->flags & dd_end) return false;
        if (level > ugc_deepest_level) {
            ugc_fail(file);
            return false;
        }
        const void *value = nullptr;
        if (descriptor->flags & dd_selected) {
            dd_entry *chosen =
                here[0] && descriptor->select_hook ? descriptor->select_hook(here[0], parents[0]) : nullptr;
            if (!chosen) {
                put_gap(descriptor, level);
                return false;
            }
            ugc_put_parent_name(descriptor->name);
            descriptor = resolved_entry(chosen);
            value = here[0];
        }
        ugc_initialize(descriptor, file, file->write_id, 1);
        const bool is_pointer = kind_of(descriptor) == dd_record && descriptor->flags & dd_pointer;
        result = is_pointer ? ugc_putfield(file, level, descriptor, here[0], ugc_put_pointer)
                            : ugc_putfield(file, level, descriptor, value, ugc_put_value);
        return here[0] != nullptr;
    }

    void call_hook(dd_record_hook *hook, const records &here, dd_entry *descriptor, int level) override {
        hook(here[0], descriptor, file, level);
    }

    bool begin_field(dd_entry *descriptor, int index, const records &here, int level,
                     field_dimensions *extent) override {
        dd_entry *field = resolved_entry(&descriptor->sub_table[index]);
        if (field->flags & dd_skipped || !is_wanted(field, here[0])) return false;
        *extent = field_extent(descriptor, field, here[0]);
        if (extent->count() == 0) return false;
        if (extent->rank)
            result = put_field_line(file, level, field, dimensions_text(extent->lengths, extent->rank).c_str());
        const bool tells_count = file->data_version >= first_version_with_dimensions;
        return !(tells_count && is_told_by_next(descriptor, index, here[0])) && !(field->flags & dd_end);
    }

    void visit_rows(dd_entry *field, const records &here, const field_dimensions &extent, int level) override {
        if (is_string(field)) return refuse_text(file, field); // some old versions have no sound form for them
        const field_elements elements(field, here[0]);
        const int row_length = extent.lengths[extent.rank - 1];
        const std::ptrdiff_t count = extent.count();
        for (std::ptrdiff_t number = 0; number < count;) {
            row_output row(file, level, file->compact ? "" : row_name(field, extent, number / row_length));
            for (int i = 0; i < row_length; i++, number++) {
                char text[ugc_number_room];
                ugc_format(text, field->flags, elements[number]);
                if (breaks_row(text)) return refuse_text(file, field);
                row.add(text);
            }
            row.finish();
        }
    }

    void meet_null(dd_entry *field, const records &, int level) override { put_gap(field, level); }

    // In an array, what isn't written holds its place for the elements behind it.
    void put_gap(dd_entry *field, int level) {
        if (field->flags & dd_arrays) result = ugc_putfield(file, level, field, nullptr, ugc_put_null);
    }

    void visit_value(dd_entry *field, const records &values, int level) override {
        result = ugc_putfield(file, level, field, values[0], ugc_put_value);
    }

    ugc_file *file;
    int result = 0;
};

} // namespace

int ugc_increment_write_id() {
    static int write_id;
    return ++write_id;
}

void ugc_put_parent_name(const char *text) {
    parent_name = text;
}

int ugc_putfield(ugc_file *file, int level, dd_entry *field, const void *value, int put_type, const int *dimensions,
                 int last_dimension) {
    ugc_line text = "";
    switch (put_type) {
    case ugc_put_pointer:
        return put_field_line(file, level, field, value ? "->" : "NULL");
    case ugc_put_value: {
        if (value) ugc_format(text, field->flags, value);
        const int length = put_field_line(file, level, field, text);
        if (length >= 0 && !(value && reads_as_none(field->flags, value))) return length;
        refuse_text(file, field);
        return -1;
    }
    case ugc_put_null:
    case 6:
        return put_field_line(file, level, field, "NULL");
    case ugc_put_dimensions:
    case 5:
    case 7:
        return put_field_line(file, level, field, dimensions_text(dimensions, last_dimension + 1).c_str());
    default:
        kov_printf("ugc_putfield: error- unknown 'UGC_PUT_' type");
        return put_field_line(file, level, field, "");
    }
}

int ugc_writestruct(ugc_file *file, int level, dd_entry *descriptor, void *record, void *parent) {
    ugc_set_floating_format(file->float_form); // another file may have been opened meanwhile
    if (file->compact && level == 0) file->write_id = ugc_increment_write_id();
    const auto write = [&] { return record_output(file).write(level, descriptor, record, parent); };
    const int result = file->mode == ugc_edits ? replace_record(file, level, descriptor, write) : write();
    return file->has_failed ? -1 : result;
}
