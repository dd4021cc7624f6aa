// A file decides which fields are read, in which order, and how long arrays are; the descriptors decide where
// everything goes. So nothing that a line says is used as a place or a size before it has been held against the
// descriptor: elements that the record has no room for are read and dropped, and a file can't claim memory out of all
// proportion.
#include "datafile/record_reader.h"

#include "base/chunked_array.h"
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/memory_blocks.h"
#include "base/zones.h"
#include "datafile/data_file_settings.h"
#include "datafile/field_extent.h"
#include "datafile/line_input.h"
#include "datafile/row_input.h"
#include "datafile/value_text.h"
#include "files/vzo/file_management.h"

#include <algorithm>
#include <climits>
#include <cstring>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace {

int read_id; // raised for each record at level 1; tells whether the defaults of a descriptor are still good

bool is_damaged() {
    return get_ugc_file_read_status() != 0;
}
void refuse() {
    set_ugc_file_read_status(ugc_damaged);
}

// Null for "NULL", which is no value.
const char *given_value(const char *text) {
    return std::strcmp(text, "NULL") == 0 ? nullptr : text;
}

// Whether a line begins a record whose list may follow. The field is null where this program doesn't know it; lists
// that it knows are read with their first record.
bool may_begin_list(dd_entry *field, const char *value) {
    if (*value && std::strcmp(value, "->") != 0) return false;
    return !field || (kind_of(resolved_entry(field)) == dd_record && !list_field(resolved_entry(field)));
}

// Making records

void *new_record(const dd_entry *descriptor) {
    if (descriptor->flags & dd_pooled) return ugc_displistalloc(descriptor);
    return descriptor->allocator_hook ? descriptor->allocator_hook(descriptor->size) : getmem(descriptor->size);
}

// A count may have a default, but its array has no elements until a line brings them. Older files rely on that default:
// they don't tell the dimensions.
void set_defaults(dd_entry *descriptor, void *record, int data_version) {
    ugc_set_defaults(descriptor, record);
    for (int i = 0; i < descriptor->sub_count && data_version >= first_version_with_dimensions; i++) {
        const dd_entry *field = resolved_entry(&descriptor->sub_table[i]);
        if (field->flags & dd_counted_arrays)
            ugc_upd_arrl_dd(descriptor, field, record, field_extent(descriptor, field, record).lengths[0]);
    }
}

// Most records of a type begin as a copy of the same defaults. A record that the caller has made may hold more than its
// descriptor knows, so it only gets what that says.
void fill_defaults(dd_entry *descriptor, void *record, bool is_new, int data_version) {
    if (!is_new || descriptor->size == 0) return set_defaults(descriptor, record, data_version);
    if (!descriptor->defaults_image || descriptor->defaults_read_id != read_id) {
        relmem(&descriptor->defaults_image);
        descriptor->defaults_image = getmem(descriptor->size);
        set_defaults(descriptor, descriptor->defaults_image, data_version);
        descriptor->defaults_read_id = read_id;
    }
    std::memcpy(record, descriptor->defaults_image, static_cast<std::size_t>(descriptor->size));
}

// The records being read, for the memory debugger

constexpr int most_named_records = 128;
const char *named_records[most_named_records];
int named_record_count;

class named_record {
public:
    explicit named_record(const char *name) {
        if (get_run_mode() != list_records_being_read) return;
        const int last = named_record_count - 1;
        is_listed = last < 0 || last >= most_named_records || std::strcmp(named_records[last], name) != 0;
        if (is_listed && named_record_count < most_named_records) named_records[named_record_count] = name;
        named_record_count += is_listed;
    }
    ~named_record() { named_record_count -= is_listed; }
    named_record(const named_record &) = delete;
    named_record &operator=(const named_record &) = delete;

private:
    bool is_listed = false;
};

// Dimensions

field_dimensions flat_extent(std::ptrdiff_t count) {
    return {1, {static_cast<int>(count)}};
}

// The number of an element in other dimensions than it was written in. -1 when they have no place for it.
std::ptrdiff_t place_of(std::ptrdiff_t number, const field_dimensions &written, const field_dimensions &held) {
    std::ptrdiff_t place = 0, stride = 1;
    if (written.rank != held.rank) return number < held.count() ? number : -1;
    for (int i = held.rank - 1; i >= 0; i--) {
        const std::ptrdiff_t index = number % written.lengths[i];
        if (index >= held.lengths[i]) return -1;
        place += index * stride;
        number /= written.lengths[i];
        stride *= held.lengths[i];
    }
    return place;
}

void read_list(ugc_file *file, int level, dd_entry *descriptor, void *destination, bool is_new);

// One record while its lines are read.
class record_input {
public:
    record_input(ugc_file *input, int field_level, dd_entry *type, void *place, bool is_new_record)
        : file(input), level(field_level), descriptor(type), record(place), is_new(is_new_record) {}

    void read_fields();
    bool holds_next() const { return has_next; }

private:
    void read_field(char *text);
    bool is_our_next(const char *text, const char *value) const;
    void read_value(dd_entry *entry, dd_entry *selector, char *text);
    void read_record(dd_entry *type, dd_entry *selector, const char *text, void *place, int record_level);

    void read_array(dd_entry *entry, char *text);
    field_dimensions untold_extent(const dd_entry *field, const char *text);
    bool store_count(const dd_entry *field, int count);
    bool make_room(const dd_entry *field, const field_dimensions &written, bool is_told);
    void read_rows(const dd_entry *field, const field_dimensions &written);
    void read_lines(dd_entry *field, const field_dimensions &written);
    void read_lines_to_their_end(dd_entry *field);
    char *take_element(const dd_entry *field, bool is_first, line_field *line);
    void read_element(const dd_entry *field, const line_field &line, char *text, void *element);
    field_dimensions room_for(const dd_entry *field, const field_dimensions &written) const;
    void limit_counts();

    ugc_file *file;
    int level;
    dd_entry *descriptor;
    void *record;
    bool is_new;
    int next_length = -1;          // of the next growable array, when an old file has told it
    bool has_next = false;         // a line for the next record of the list lies in this one
    bool may_be_foreign = false;   // the next line: in a list of the record before, which the program doesn't know
    std::string first_name;        // in this record
    std::string first_name_before; // in the record before, when the next line may be foreign

    struct counted_array {
        const dd_entry *field;
        int room, written; // elements in the record, and in the file
    };
    counted_array last_lines_of(const dd_entry *field) const;
    std::vector<counted_array> counted_arrays;
};

bool is_at_line_of(ugc_file *file, const dd_entry *field) {
    accept_names(file);
    return file->text_start > 0 && ugc_is_name_in_str(file, file->line + file->text_start, field->name);
}

// The name that the next line begins with; "" when it isn't of that level.
std::string name_ahead(const ugc_file *file, int level) {
    const bool is_there = file->pending_level == level && file->text_start > 0;
    return std::string(is_there ? name_of_line(file->line + file->text_start) : "");
}

void record_input::read_fields() {
    if (list_field(descriptor)) first_name = name_ahead(file, level);
    const dd_entry *next = descriptor->same_level_chain ? list_field(descriptor) : nullptr;
    while (!is_damaged() && !(next && file->pending_level == level && is_at_line_of(file, next))) {
        char *text = ugc_take_line(file, level);
        if (!text) break;
        read_field(text);
    }
    limit_counts();
}

// Behind a record, a line named like our list may belong to that record's list, which the program doesn't know. Such a
// list goes on at this level, ours in its next record. Where null pointers are not written, a list of two doesn't show
// that, so our next record has to show two of three signs:
// - It begins like this one.
// - It is the last in this one, and begins unlike the record before.
// - A null pointer ends a list in it.
// All lists of a type are written alike, so the answer is kept: each look may go through all further records.
bool record_input::is_our_next(const char *text, const char *value) const {
    const auto known = file->inner_lists.find(descriptor->sub_table);
    if (known != file->inner_lists.end()) return known->second;
    if (!given_value(value)) return false;
    const std::string name(name_of_line(text)), end_of_list = name + " NULL";
    const std::string first_inside = name_ahead(file, level + 1);
    bool is_last = true, is_followed = false, has_end = false;
    look_ahead(file, [&](int line_level, const char *line) {
        is_last = line_level != level;
        is_followed = !is_last && name_of_line(line) == name;
        has_end |= line_level > level && std::string_view(line).starts_with(end_of_list);
        return line_level > level;
    });
    const bool begins_alike = first_inside == first_name;
    const bool is_last_and_unlike = is_last && first_inside != first_name_before;
    const bool is_ours = !is_followed && begins_alike + is_last_and_unlike + has_end >= 2;
    if (is_ours || is_followed) file->inner_lists[descriptor->sub_table] = is_ours;
    return is_ours;
}

void record_input::read_field(char *text) {
    const int version = file->data_version;
    if ((version < 20 || version == 25) && ugc_is_name_in_str(file, text, "ugc_xar_len")) {
        next_length = leading_number(value_of_line(text));
        return;
    }
    const auto [name, field, selector] = ugc_lookup_line_name(file, text, descriptor);
    char *value = value_of_line(text);

    // The next record of our list begins one level higher. Older programs put it here: it was a plain pointer for them.
    const bool is_next = !selector && field && continues_list(descriptor, resolved_entry(field));
    const bool is_foreign = is_next && may_be_foreign && !is_our_next(text, value);
    may_be_foreign = may_begin_list(is_foreign ? nullptr : field, value);
    if (may_be_foreign) first_name_before = name_ahead(file, level + 1);
    if (is_foreign) return;
    has_next |= is_next;

    if (!selector && field && resolved_entry(field)->flags & dd_arrays)
        read_array(field, value);
    else if (!field && selector && resolved_entry(selector)->flags & dd_arrays)
        read_array(selector, value);
    else if (field)
        read_value(field, selector, value);
    else if (name && !user_run_mode())
        ugc_error(file, name, "-does not exist");
}

void record_input::read_value(dd_entry *entry, dd_entry *selector, char *text) {
    dd_entry *field = resolved_entry(entry);
    void *place = ugc_get_field_address(selector ? resolved_entry(selector) : field, record);
    if (kind_of(field) == dd_record) return read_record(field, selector, text, place, level + 1);
    ugc_assign(given_value(text), field->flags, place, string_room(field));
    if (field->flags & dd_hooked && entry->value_hook) entry->value_hook(place, record, field, descriptor, file, level);
}

void record_input::read_record(dd_entry *type, dd_entry *selector, const char *text, void *place, int record_level) {
    const bool is_pointer = type->flags & dd_pointer;
    if (is_pointer && !given_value(text)) return;
    read_list(file, record_level, type, place, is_new || is_pointer);
    if (is_damaged() || !selector || !selector->read_hook) return;
    selector->read_hook(is_pointer ? *static_cast<void **>(place) : place, type, file, level);
}

// Arrays

constexpr int unknown_length = INT_MAX;

void record_input::read_array(dd_entry *entry, char *text) {
    dd_entry *field = resolved_entry(entry);
    field_dimensions written;
    written.rank = ugc_get_dim_read(text, written.lengths);
    const bool is_told = written.rank != 0;
    if (written.rank < 0) return refuse();
    if (!is_told) written = untold_extent(field, text);
    if (written.lengths[0] == 0) {
        if (is_told) store_count(field, 0);
        return;
    }

    if (written.lengths[0] == unknown_length) {
        read_lines_to_their_end(field);
    } else {
        if (declared_extent(field).rank == 1) written = flat_extent(written.count());
        if (!make_room(field, written, is_told)) return refuse();
        if (is_written_in_rows(field, written, file->data_version))
            read_rows(field, written);
        else
            read_lines(field, written);
    }
    if (field->flags & dd_hooked && entry->value_hook && !is_damaged())
        entry->value_hook(ugc_get_field_address(field, record), record, field, descriptor, file, level);
}

// Old files don't tell the dimensions, and the oldest ones not even the length of growable arrays.
field_dimensions record_input::untold_extent(const dd_entry *field, const char *text) {
    constexpr int first_version_with_lengths = 10;
    field_dimensions extent = declared_extent(field);
    if (field->flags & dd_counted_arrays) extent.lengths[0] = std::max(ugc_get_count(descriptor, field, record), 0);
    if (!(field->flags & (dd_growable | dd_chunked))) return extent;

    const int told_length = std::exchange(next_length, -1);
    if (!given_value(text))
        extent.lengths[0] = 0;
    else if (told_length >= 0)
        extent.lengths[0] = told_length;
    else
        extent.lengths[0] = file->data_version < first_version_with_lengths ? unknown_length : 0;
    return extent;
}

// Since data version 28, the dimensions of an array tell what its count field holds. False when that can't hold it.
bool record_input::store_count(const dd_entry *field, int count) {
    const bool has_count = field->flags & dd_counted_arrays && file->data_version >= first_version_with_dimensions;
    return !has_count || ugc_upd_arrl_dd(descriptor, field, record, count);
}

// Most of what a file asks for must stand in it, but runs of equal values take no room. So arrays may claim some memory
// in any file, and more in a longer one.
bool claim(ugc_file *file, std::ptrdiff_t size) {
    constexpr std::int64_t free_bytes = 256 << 20, bytes_for_each = 256;
    if (!file->claimable_bytes) {
        std::int64_t length = 0;
        vzo_get_file_size(file->file, &length);
        file->claimable_bytes = free_bytes + bytes_for_each * length;
    }
    return (*file->claimable_bytes -= size) >= 0;
}

// Makes the storage of the array and sets its count. False when what the file tells makes no sense.
bool record_input::make_room(const dd_entry *field, const field_dimensions &written, bool is_told) {
    const bool has_capacity = field->flags & (dd_allocated | dd_counted_capacity | dd_counted_inline);
    const int count = has_capacity ? field->dimensions[0] : written.lengths[0];
    const std::ptrdiff_t size = field->flags & dd_own_storage ? ugc_row_size(field) * count : 0;
    const std::ptrdiff_t most = field->flags & dd_growable ? xar_largest_bytes : INT_MAX;
    if (size > most && !(field->flags & dd_chunked)) return false;

    constexpr std::ptrdiff_t least_size = 8;
    if (!claim(file, std::max(size, written.count() * std::max(element_size(field), least_size)))) return false;

    if (field->flags & dd_own_storage) ugc_vxhfalloc(field, count, record);
    const bool is_cut = field->flags & dd_counted_arrays && written.lengths[0] > count;
    if (field->flags & dd_counted || is_cut) counted_arrays.push_back({field, count, written.lengths[0]});
    return !is_told || store_count(field, std::min(count, written.lengths[0]));
}

// The count of an array may still be unknown: in old files it has a line of its own, which may follow.
field_dimensions record_input::room_for(const dd_entry *field, const field_dimensions &written) const {
    if (field->flags & dd_counted_arrays) return flat_extent(std::min(last_lines_of(field).room, written.lengths[0]));
    return field_extent(descriptor, field, record);
}

void record_input::read_rows(const dd_entry *field, const field_dimensions &written) {
    const field_elements elements(field, record);
    const field_dimensions held = room_for(field, written);
    const std::ptrdiff_t count = written.count();
    row_input row(file, level + 1, !is_string(field) || is_inline_string(field));
    std::ptrdiff_t number = 0;
    while (number < count) {
        const row_value value = row.next();
        if (!value.text) break;
        const void *first = nullptr; // of a run: the others are copies
        for (const std::ptrdiff_t end = std::min(count, number + value.count); number < end; number++) {
            const std::ptrdiff_t place = written == held ? number : place_of(number, written, held);
            if (place < 0) continue;
            void *element = elements[place];
            if (first)
                std::memcpy(element, first, static_cast<std::size_t>(element_size(field)));
            else if (ugc_assign(given_value(value.text), field->flags, element, string_room(field)))
                first = element;
        }
    }
    if (number < count && !user_run_mode()) ugc_error(file, " array element - does not match ");
}

void record_input::read_lines(dd_entry *field, const field_dimensions &written) {
    const field_elements elements(field, record);
    const field_dimensions held = room_for(field, written);
    const std::ptrdiff_t count = written.count();
    for (std::ptrdiff_t number = 0; number < count && !is_damaged(); number++) {
        line_field line;
        char *text = take_element(field, number == 0, &line);
        if (!text) break;
        const std::ptrdiff_t place = place_of(number, written, held);
        if (place >= 0) read_element(field, line, text, elements[place]);
    }
}

void record_input::read_lines_to_their_end(dd_entry *field) {
    constexpr std::ptrdiff_t most = 999;
    const std::ptrdiff_t count = std::min(most, xar_largest_bytes / std::max<std::ptrdiff_t>(ugc_row_size(field), 1));
    ugc_vxhfalloc(field, 0, record);
    for (std::ptrdiff_t number = 0; number < count && !is_damaged(); number++) {
        line_field line;
        char *text = take_element(field, number == 0, &line);
        if (!text) break;
        read_element(field, line, text, ugc_add_element(field, record));
    }
}

// The line of the next element; null behind the last one. Each record may be followed by others, of a list that this
// program doesn't know. The first line is never one of them, and another field's records might be larger.
char *record_input::take_element(const dd_entry *field, bool is_first, line_field *line) {
    while (char *text = ugc_take_line(file, level + 1)) {
        if (kind_of(field) != dd_record) return text;
        *line = ugc_lookup_line_name(file, text, descriptor);
        dd_entry *owner = line->selector ? line->selector : line->field;
        if (owner && resolved_entry(owner) == field) return text;
        if (is_first) refuse();
        if (is_damaged()) break;
    }
    return nullptr;
}

void record_input::read_element(const dd_entry *field, const line_field &line, char *text, void *element) {
    if (kind_of(field) != dd_record)
        ugc_assign(given_value(value_of_line(text)), field->flags, element, string_room(field));
    else if (line.field)
        read_record(resolved_entry(line.field), line.selector, value_of_line(text), element, level + 2);
}

record_input::counted_array record_input::last_lines_of(const dd_entry *field) const {
    const auto is_field = [=](const counted_array &array) { return array.field == field; };
    const auto array = std::find_if(counted_arrays.rbegin(), counted_arrays.rend(), is_field);
    if (array != counted_arrays.rend()) return *array;
    return {field, field->flags & dd_counted ? INT_MAX : field->dimensions[0], 0};
}

// A line of its own, or another array that shares the count, may have promised more elements than the record has room
// for. That is damage only when the file doesn't hold them either.
void record_input::limit_counts() {
    for (int i = 0; i < descriptor->sub_count; i++) {
        const dd_entry *field = resolved_entry(&descriptor->sub_table[i]);
        if (!(field->flags & dd_counted_arrays)) continue;
        const counted_array array = last_lines_of(field);
        const int count = ugc_get_count(descriptor, field, record);
        if (count <= array.room) continue;
        ugc_upd_arrl_dd(descriptor, field, record, array.room);
        if (count > array.written) refuse();
    }
}

// Lists

// The next record of a list follows this one, behind a line that names the field for it. Stores that field, and the
// level of the record's lines.
void *next_of_list(ugc_file *file, int *level, dd_entry **descriptor, void *record) {
    const bool may_be_level = (*descriptor)->same_level_chain;
    const int line_level = file->pending_level;
    if (line_level >= 0 && file->text_start == 0) ugc_error(file, "W Can not find ' ' ");
    if (line_level < 0 || (line_level != *level - 1 && !(may_be_level && line_level == *level))) return nullptr;
    dd_entry *field = list_field(*descriptor);
    if (!field || !is_at_line_of(file, field)) return nullptr;
    char *text = ugc_take_line(file, line_level);
    if (!text || !given_value(value_of_line(text))) return nullptr;
    *descriptor = resolved_entry(field);
    *level = may_be_level && file->pending_level == line_level ? line_level : line_level + 1;
    return ugc_get_field_address(*descriptor, record);
}

void read_list(ugc_file *file, int level, dd_entry *descriptor, void *destination, bool is_new) {
    while (destination) {
        if (level > ugc_deepest_level) return refuse();
        const named_record name(descriptor->name);
        ugc_initialize(descriptor, file, read_id, 0);
        void *record = destination;
        if (descriptor->flags & dd_pointer) {
            record = *static_cast<void **>(destination) = new_record(descriptor);
            if (!record) return refuse();
            is_new = true;
        }
        fill_defaults(descriptor, record, is_new, file->data_version);
        if (descriptor->defaulted_hook) descriptor->defaulted_hook(record, descriptor, file, level);
        record_input input(file, level, descriptor, record, is_new);
        input.read_fields();
        if (is_damaged()) return;
        if (descriptor->read_hook) descriptor->read_hook(record, descriptor, file, level);
        destination = input.holds_next() ? nullptr : next_of_list(file, &level, &descriptor, record);
    }
}

} // namespace

int ugc_get_dim_read(const char *text, int (&dimensions)[4]) {
    std::ptrdiff_t count = 1;
    int rank = 0;
    while (*text == '[') {
        const char *end;
        const int length = leading_number(text + 1, &end);
        if (rank == 4 || length < 0 || *end != ']') return -1;
        dimensions[rank++] = length;
        count *= length;
        if (count > INT_MAX) return -1;
        text = end + 1;
    }
    return rank;
}

int ugc_readstruct(ugc_file *file, int level, dd_entry *descriptor, void *destination, void *) {
    ugc_set_floating_format(file->float_form); // another file may have been opened meanwhile
    if (level == 1) {
        read_id++;
        file->inner_lists.clear();
    }
    read_list(file, level, descriptor, destination, false);
    return get_ugc_file_read_status();
}

// Block pools

static int forced_size;

int ugc_set_force_allocation_size(int size) {
    return std::exchange(forced_size, size);
}

void *ugc_displistalloc(const dd_entry *descriptor) {
    const int forced = std::exchange(forced_size, 0), size = forced ? forced : descriptor->size;
    if (size % 2 && !user_run_mode()) {
        kov_printf("odd block size requested %d\n", size);
        crash();
    }
    constexpr int alignment = sizeof(void *), usual_block_size = 0, reserve = 12;
    const int aligned_size = (size + alignment - 1) / alignment * alignment;
    return block_getmem(static_cast<block_list **>(descriptor->outside_address), aligned_size, usual_block_size,
                        reserve);
}

void debug_memory_ugc_struct_dump(memory_loop_record *, void *, std::intptr_t, std::intptr_t) {
    constexpr int most_blanks = 32;
    for (int i = 0; i < std::min(named_record_count, most_named_records); i++)
        kov_printf("%s%s\n", std::string(std::min(i, most_blanks), ' ').c_str(), named_records[i]);
}
