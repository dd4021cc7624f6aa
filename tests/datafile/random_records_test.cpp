// Records of random types, in files of every form: what is read is what was written last, however often a file has been
// edited in place. Another program reads as much of it as it knows.
#include "data_files.h"

#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "datafile/field_extent.h"
#include "support/captured_output.h"
#include "support/environment_setting.h"
#include "support/file_records.h"

#include <cstring>
#include <deque>
#include <random>
#include <set>
#include <span>
#include <sstream>
#include <vector>

namespace {

constexpr int array_length = 3, text_room = 16;

int size_of(const dd_entry &field) {
    if (field.flags & dd_pointer) return sizeof(void *);
    switch (kind_of(&field)) {
    case dd_record:
        return field.size;
    case dd_string:
        return text_room;
    case dd_wide_string:
        return text_room * int{sizeof(wchar_t)};
    case dd_double:
        return sizeof(double);
    default:
        return sizeof(int);
    }
}

int count_of(const dd_entry &type, const dd_entry &field, const char *record) {
    if (field.flags & dd_fixed) return field.dimensions[0];
    if (field.flags & dd_growable) {
        void *array = *reinterpret_cast<void *const *>(record + field.offset);
        return array ? xar_count_func(&array) : 0;
    }
    if (!(field.flags & dd_counted_arrays)) return 1;
    const dd_entry *count = ugc_find_dd_entry(const_cast<dd_entry *>(&type), field.count_field);
    return *reinterpret_cast<const int *>(record + count->offset);
}

class random_types {
public:
    explicit random_types(unsigned seed) : random(seed) {}

    int below(int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); }
    bool is_one_of(int count) { return below(count) == 0; }

    dd_entry make_type(int depth = 0);
    dd_entry make_lesser_type(const dd_entry &type, int depth = 0);
    char *make_record(const dd_entry &type);

private:
    dd_entry make_field(int depth);
    void fill_value(const dd_entry &field, void *value);

    int some_length(int limit) { return below(is_one_of(2) ? 2 : limit); } // often none or one

    std::mt19937 random;
    std::deque<std::vector<dd_entry>> tables;
};

dd_entry random_types::make_type(int depth) {
    static const char *const names[] = {"a", "other", "next_to_it", "d"}, *const counts[] = {"n", "count", "o", "p"};
    std::vector<dd_entry> &fields = tables.emplace_back();
    for (int i = below(4); i >= 0; i--) {
        dd_entry field = make_field(depth);
        field.name = names[i];
        if (field.flags & dd_counted_arrays) {
            field.count_field = counts[i];
            fields.push_back({.name = counts[i], .flags = dd_integer, .default_text = is_one_of(2) ? "0" : "5"});
        }
        fields.push_back(field);
        if (field.flags & dd_counted_arrays && is_one_of(4)) std::swap(fields.back(), fields.end()[-2]);
    }
    if (is_one_of(2)) fields.push_back({.name = "next", .flags = dd_pointer | dd_chain});

    int size = 0;
    for (dd_entry &field : fields) {
        field.offset = size;
        const bool has_places = field.flags & (dd_fixed | dd_counted_inline);
        size += (std::max(size_of(field), 8) * (has_places ? array_length : 1) + 7) / 8 * 8;
    }
    const dd_entry type = {.name = "Record",
                           .flags = dd_pointer,
                           .size = size,
                           .sub_table = fields.data(),
                           .sub_count = static_cast<int>(fields.size())};
    if (dd_entry &last = fields.back(); last.flags & dd_chain) {
        last.size = type.size;
        last.sub_table = type.sub_table;
        last.sub_count = type.sub_count;
        if (is_one_of(3)) last.flags |= dd_conditional;
    }
    return type;
}

dd_entry random_types::make_field(int depth) {
    constexpr int kinds[] = {dd_integer, dd_double, dd_string, dd_wide_string, dd_record};
    constexpr int arrays[] = {0, 0, dd_fixed, dd_growable, dd_counted, dd_counted_capacity, dd_counted_inline};
    const int kind = kinds[below(depth < 2 ? 5 : 4)], array = arrays[below(std::size(arrays))];
    dd_entry field = kind == dd_record ? make_type(depth + 1) : dd_entry{};
    const bool may_point = kind != dd_integer && kind != dd_double;
    field.flags = kind | array | (may_point && is_one_of(2) ? dd_pointer : 0);
    if (field.flags & dd_pointer && is_one_of(2)) field.flags |= dd_conditional;
    if (kind != dd_record && is_one_of(3)) field.default_text = "7";
    int *dimension = field.dimensions;
    if (array) *dimension++ = array_length;
    if (is_inline_string(&field)) *dimension = text_room;
    return field;
}

// The same records, as a program sees them that knows only some of the fields and has less room.
dd_entry random_types::make_lesser_type(const dd_entry &type, int depth) {
    const std::span fields(type.sub_table, static_cast<std::size_t>(type.sub_count));
    std::set<std::string> unknown;
    for (const dd_entry &field : fields)
        if (is_one_of(4) && (depth > 0 || !(field.flags & dd_chain))) unknown.insert(field.name);
    for (const dd_entry &field : fields)
        if (field.flags & dd_counted_arrays && (unknown.contains(field.name) || unknown.contains(field.count_field)))
            unknown.insert({field.name, field.count_field});

    std::vector<dd_entry> &known = tables.emplace_back();
    for (const dd_entry &field : fields) {
        if (unknown.contains(field.name)) continue;
        const bool is_record = kind_of(&field) == dd_record && !(field.flags & dd_chain);
        dd_entry &lesser = known.emplace_back(is_record ? make_lesser_type(field, depth + 1) : field);
        if (field.flags & (dd_fixed | dd_counted_capacity | dd_counted_inline))
            lesser.dimensions[0] = 1 + below(field.dimensions[0]);
        else if (is_inline_string(&field) && !(field.flags & dd_arrays))
            lesser.dimensions[0] = 1 + below(text_room);
    }
    dd_entry lesser = type;
    lesser.defaults_image = nullptr;
    lesser.sub_table = known.data();
    lesser.sub_count = static_cast<int>(known.size());
    if (!known.empty() && known.back().flags & dd_chain) {
        known.back().defaults_image = nullptr;
        known.back().sub_table = lesser.sub_table;
        known.back().sub_count = lesser.sub_count;
    }
    return lesser;
}

// Small integers, of which some are counts, come first.
char *random_types::make_record(const dd_entry &type) {
    char *record = static_cast<char *>(getmem(type.size));
    const std::span fields(type.sub_table, static_cast<std::size_t>(type.sub_count));
    for (const dd_entry &field : fields)
        if (field.flags == dd_integer) *reinterpret_cast<int *>(record + field.offset) = below(array_length + 1);
    for (const dd_entry &field : fields) {
        if (field.flags == dd_integer) continue;
        const int size = size_of(field);
        char *place = record + field.offset;
        if (field.flags & dd_growable)
            place = *reinterpret_cast<char **>(place) = static_cast<char *>(xar_alloc(some_length(5), size, 1));
        else if (field.flags & dd_own_storage)
            place = *reinterpret_cast<char **>(place) = static_cast<char *>(getmem(size * array_length));
        for (int i = count_of(type, field, record); i > 0; i--, place += size)
            fill_value(field, place);
    }
    return record;
}

void random_types::fill_value(const dd_entry &field, void *value) {
    if (field.flags & dd_pointer && is_one_of(3)) return;
    char text[text_room] = "";
    for (int i = some_length(text_room); i > 0; i--)
        std::strncat(text, &"a b,*->#@$1[]"[below(13)], 1);
    switch (field.flags & (dd_kind_bits | dd_pointer)) {
    case dd_integer:
        *static_cast<int *>(value) = is_one_of(2) ? 7 * below(2) : below(1'000'000) - 1000;
        break;
    case dd_double:
        *static_cast<double *>(value) = is_one_of(2) ? 0.5 * below(2) : below(1'000'000) / 64.0;
        break;
    case dd_string:
        std::strcpy(static_cast<char *>(value), text);
        break;
    case dd_wide_string:
        std::wcscpy(static_cast<wchar_t *>(value), to_wide(text).c_str());
        break;
    case dd_string | dd_pointer:
        *static_cast<char **>(value) = mknewstr(text);
        break;
    case dd_wide_string | dd_pointer:
        *static_cast<wchar_t **>(value) = mknewwstr(to_wide(text).c_str());
        break;
    case dd_record:
        std::memcpy(value, make_record(field), static_cast<std::size_t>(field.size));
        break;
    case dd_record | dd_pointer:
        *static_cast<char **>(value) = make_record(field);
    }
}

template <class Use> void for_each_element(const dd_entry &type, const dd_entry &field, char *record, Use use) {
    char *place = record + field.offset;
    if (field.flags & dd_own_storage) place = *reinterpret_cast<char **>(place);
    for (int i = count_of(type, field, record); i > 0; i--, place += size_of(field))
        use(place);
}

// Takes away what a program has no room for.
void cut(const dd_entry &type, char *record) {
    for (int i = 0; i < type.sub_count; i++) {
        const dd_entry &field = type.sub_table[i];
        if (field.flags & (dd_counted_capacity | dd_counted_inline)) {
            const dd_entry *count_field = ugc_find_dd_entry(const_cast<dd_entry *>(&type), field.count_field);
            int &count = *reinterpret_cast<int *>(record + count_field->offset);
            count = std::min(count, field.dimensions[0]);
        }
        for_each_element(type, field, record, [&](char *element) {
            const int last = string_room(&field) - 1;
            if (is_inline_string(&field) && kind_of(&field) == dd_string) element[last] = '\0';
            if (is_inline_string(&field) && kind_of(&field) == dd_wide_string)
                reinterpret_cast<wchar_t *>(element)[last] = L'\0';
            if (field.flags & dd_pointer) element = *reinterpret_cast<char **>(element);
            if (kind_of(&field) == dd_record && element) cut(field, element);
        });
    }
}

// All that a record holds, and what it leads to.
void describe(const dd_entry &type, char *record, std::string &text);

void describe_value(const dd_entry &field, char *value, std::string &text) {
    if (field.flags & dd_pointer) value = *reinterpret_cast<char **>(value);
    if (!value) {
        text += "none ";
        return;
    }
    switch (kind_of(&field)) {
    case dd_integer:
        text += std::to_string(*reinterpret_cast<const int *>(value));
        break;
    case dd_double:
        text += std::to_string(*reinterpret_cast<const double *>(value));
        break;
    case dd_string:
        text += '"' + std::string(value) + '"';
        break;
    case dd_wide_string:
        text += '"' + to_narrow(reinterpret_cast<const wchar_t *>(value)) + '"';
        break;
    case dd_record:
        describe(field, value, text);
    }
    text += ' ';
}

void describe(const dd_entry &type, char *record, std::string &text) {
    text += "{ ";
    for (int i = 0; i < type.sub_count; i++) {
        const dd_entry &field = type.sub_table[i];
        text += field.name + std::string(": ");
        for_each_element(type, field, record, [&](char *element) { describe_value(field, element, text); });
    }
    text += "}";
}

struct stored_record {
    dd_entry *type;
    char *record;
};

std::vector<std::string> records_in(const wchar_t *name, const std::vector<stored_record> &stored) {
    std::vector<std::string> texts;
    ugc_file *file = ugc_open_input(name, ugc_linestyle);
    ugc_line line;
    for (std::size_t i = 0; file && ugc_gets(file, line, 0); i++) {
        if (i == stored.size()) return {"more records"};
        char *record = nullptr;
        texts.emplace_back();
        if (ugc_readstruct(file, 1, stored[i].type, &record) != 0) texts.back() = "damaged ";
        if (record) describe(*stored[i].type, record, texts.back());
    }
    ugc_close_input(file);
    return texts;
}

std::vector<std::string> texts_of(const std::vector<stored_record> &records) {
    std::vector<std::string> texts;
    for (const stored_record &stored : records)
        describe(*stored.type, stored.record, texts.emplace_back());
    return texts;
}

// Readers that look ahead would mix up names of the same number.
bool names_have_own_numbers(const std::string &text) {
    std::istringstream lines(text);
    std::set<std::string> numbers;
    for (std::string line, name, number; std::getline(lines, line);) {
        const bool is_declaration = line.starts_with('@') && std::istringstream(line) >> name >> number;
        if (is_declaration && !numbers.insert(number).second) return false;
    }
    return true;
}

// False when the file can't be written: old data versions have no sound form for some arrays.
bool write_records(random_types &random, const std::vector<stored_record> &records) {
    constexpr int versions[] = {9, 10, 19, 25, 27, 28, 887, 887, 887, 887};
    const int version = versions[random.below(std::size(versions))];
    ugc_set_type_default(random.below(2));
    ugc_set_floating_default(random.below(2));
    ugc_file *file = ugc_open_output(L"a.lsl.1", ugc_linestyle, version);
    for (const stored_record &stored : records) {
        ugc_writestruct(file, 0, stored.type, stored.record);
        if (random.is_one_of(4)) ugc_comment(file, std::string(200, 'x').c_str());
    }
    set_ugc_write_tail(random.below(2)); // without it, the last record may grow
    const bool is_written = ugc_close_output(file) == 0;
    set_ugc_write_tail(1);
    EXPECT_TRUE(is_written || version < 28);
    return is_written;
}

// Writes some records again, from the first one on, and new ones in the place of others.
int edit_records(random_types &random, std::vector<stored_record> &records, int *new_records) {
    const KovFile rec = file_record("a.lsl.1");
    ugc_file *file = ugc_vzo_open_edit(&rec, ugc_linestyle);
    const std::size_t count = 1 + static_cast<std::size_t>(random.below(static_cast<int>(records.size())));
    for (stored_record &stored : std::span(records).first(count)) {
        if (random.is_one_of(3)) {
            stored.record = random.make_record(*stored.type);
            ++*new_records;
        }
        ugc_writestruct(file, 0, stored.type, stored.record);
    }
    return ugc_close_edit(file);
}

} // namespace

TEST(RandomRecords, AreReadAsTheyWereWrittenLast) {
    const expected_leaks nobody_releases_them;
    const environment_setting no_disk("TMPDIR", "/dev/shm"); // storing a file waits for it
    temporary_directory dir;
    constexpr unsigned types = 150;
    constexpr int edits = 5;
    unsigned changes = 0;
    for (unsigned seed = 1; seed <= types && !HasFailure(); seed++) {
        SCOPED_TRACE(seed);
        random_types random(seed);
        dd_entry descriptors[] = {random.make_type(), random.make_type()};
        std::vector<stored_record> records;
        for (int i = 1 + random.below(4); i > 0; i--) {
            dd_entry *type = &descriptors[random.below(2)];
            records.push_back({type, random.make_record(*type)});
        }
        bool is_written = false;
        printed_by([&] { is_written = write_records(random, records); });
        if (!is_written) continue;
        EXPECT_EQ(records_in(L"a.lsl.1", records), texts_of(records));

        for (int edit = 0; edit < edits; edit++) {
            std::vector<stored_record> changed = records;
            const std::string before = read_file("a.lsl.1");
            int is_stored = 0, new_records = 0;
            printed_by([&] { is_stored = edit_records(random, changed, &new_records); });
            EXPECT_TRUE(is_stored || new_records > 0) << "what was there fits";
            EXPECT_TRUE(is_stored || read_file("a.lsl.1") == before);
            EXPECT_TRUE(names_have_own_numbers(read_file("a.lsl.1")));
            if (is_stored) records = changed;
            changes += is_stored && new_records > 0;
            EXPECT_EQ(records_in(L"a.lsl.1", records), texts_of(records)) << edit;
        }

        for (dd_entry &type : descriptors)
            type = random.make_lesser_type(type);
        for (const stored_record &stored : records)
            cut(*stored.type, stored.record);
        EXPECT_EQ(records_in(L"a.lsl.1", records), texts_of(records)) << "of which less is known";
    }
    EXPECT_GT(changes, types / 2);
}
