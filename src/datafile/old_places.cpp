#include "datafile/old_places.h"

#include "datafile/line_input.h"
#include "datafile/line_output.h"
#include "files/vzo/file_io.h"

#include <algorithm>
#include <cstring>
#include <string_view>
#include <unordered_map>
#include <utility>

namespace {

// Calls see(line, end) with the lines from that position on, until it answers false; the file's own position stays.
// Answers whether these were all lines.
template <class See> bool look_at_lines(ugc_file *file, std::int64_t start, See see) {
    std::int64_t position, end;
    ugc_line line;
    vzo_get_file_position(file->file, &position);
    vzo_set_file_position(file->file, start); // also where it is: a stream goes from writing to reading only like this
    int code;
    while ((code = vzo_fgets(file->file, sizeof line, nullptr, line)) == 0) {
        if (vzo_get_file_position(file->file, &end) != 0 || !see(line, end)) break;
    }
    vzo_set_file_position(file->file, position);
    if (code && code != VZO_E_QUIT) ugc_fail(file);
    return code != 0;
}

std::int64_t position_of(ugc_file *file) {
    std::int64_t position = 0;
    vzo_get_file_position(file->file, &position);
    return position;
}

bool is_value(const char *line) {
    return *line != '#' && *line != '@';
}

// Room that a shorter record has left.
bool is_empty_comment(const char *line) {
    return *line == '#' && line[1 + std::strspn(line + 1, " ")] == '\n';
}

// A row lies below the line before it, and has no name.
struct value_line {
    explicit value_line(const char *line) {
        if (*line == '$') return;
        const char *end;
        level = leading_number(line, &end);
        if (const char *blank = std::strchr(end, ' ')) text = blank + 1;
    }
    bool is_null() const {
        const std::string_view value = text + std::strcspn(text, " ");
        return value.substr(0, value.find_last_not_of("\r\n") + 1) == " NULL";
    }
    int level = ugc_deepest_level + 1; // below 0 without one
    const char *text = "";
};

// The fields that may hold the next record: a descriptor with dd_selected stands for several ones.
std::vector<const dd_entry *> list_fields_of(const dd_entry *descriptor) {
    if (!(descriptor->flags & dd_selected)) return {list_field(descriptor)};
    std::vector<const dd_entry *> fields;
    for (int i = 0; i < descriptor->sub_count; i++)
        fields.push_back(list_field(resolved_entry(&descriptor->sub_table[i])));
    return fields;
}

// Tells which lines belong to the next record, or list of records, as its readers see it.
class record_lines {
public:
    record_lines(ugc_file *edited, int record_level, dd_entry *descriptor)
        : file(edited), level(record_level), list_fields(list_fields_of(resolved_entry(descriptor))) {}

    bool take(const value_line &line) {
        const bool is_first = !std::exchange(has_begun, true);
        if (line.level > level) return !is_first;
        if (line.level < level || !(is_first || (goes_on && is_next_of_list(line)))) return false;
        goes_on = !line.is_null();
        return true;
    }

private:
    bool is_next_of_list(const value_line &line) const {
        return std::ranges::any_of(list_fields, [&](const dd_entry *field) {
            return field && ugc_is_name_in_str(file, line.text, field->name);
        });
    }

    ugc_file *file;
    int level;
    std::vector<const dd_entry *> list_fields;
    bool has_begun = false, goes_on = true;
};

// Sees the lines of the record, and the one behind it.
class record_search {
public:
    record_search(ugc_file *edited, int level, dd_entry *descriptor, std::int64_t position)
        : start(position), file(edited), record(edited, level, descriptor), last_end(position) {
        place.end = position;
    }

    bool see(const char *line, std::int64_t end) {
        if (ends_body(line) || (is_value(line) && !record.take(value_line(line)))) return false;
        if (*line == '@') ugc_process_field_name(file, line + 1);
        has_begun |= *line != '#';
        if (!has_begun) {
            start = end;
            place.is_within_line = !std::strchr(line, '\n'); // of a file that was cut off
        }
        if (!has_begun || is_value(line) || (is_empty_comment(line) && place.end == last_end)) place.end = end;
        last_end = end;
        return true;
    }

    old_place found(bool is_all) {
        place.is_last = is_all && place.end == last_end;
        return place;
    }

    std::int64_t start;

private:
    ugc_file *file;
    record_lines record;
    old_place place;
    std::int64_t last_end;
    bool has_begun = false;
};

// Files that older programs have edited may give a number to several names. It isn't free then.
void free_numbers(ugc_file *file, std::int64_t start, std::int64_t end) {
    file->free_name_ids.clear();
    file->used_names.clear();
    auto name = std::ranges::lower_bound(file->declarations, start, {}, &ugc_declaration::place);
    for (; name != file->declarations.end() && name->place < end; ++name) {
        if (name->last_use >= end)
            file->used_names.push_back(*name);
        else if (name->has_own_number)
            file->free_name_ids.push_back(name->id);
    }
}

} // namespace

old_place find_record(ugc_file *file, int level, dd_entry *descriptor) {
    const std::int64_t position = position_of(file);
    record_search search(file, level, descriptor, position);
    bool is_behind_line = false;
    const bool is_all = look_at_lines(file, position - 1, [&](const char *line, std::int64_t end) {
        if (is_behind_line) return search.see(line, end);
        is_behind_line = *line == '\n';
        return is_behind_line;
    });
    vzo_set_file_position(file->file, search.start);
    old_place place = search.found(is_all);
    place.is_within_line |= !is_behind_line;
    free_numbers(file, search.start, place.end);
    return place;
}

old_place find_line(ugc_file *file) {
    const std::int64_t start = position_of(file), text_end = start + file->fill;
    old_place place;
    look_at_lines(file, start, [&](const char *line, std::int64_t end) {
        place = {end, false, *line == '#'};
        return end < text_end;
    });
    place.is_last = place.end < text_end;
    return place;
}

int number_written_over(ugc_file *file, const std::string &name) {
    int number = 0;
    look_at_lines(file, position_of(file) + file->fill, [&](const char *line, std::int64_t) {
        const bool is_same = *line == '@' && std::string_view(line + 1).starts_with(name + ' ');
        if (is_same) number = declared_number(line + 1);
        return false;
    });
    return number;
}

void note_declarations(ugc_file *file) {
    std::vector<ugc_declaration> &names = file->declarations;
    std::unordered_map<int, std::size_t> latest; // of the names with that number
    std::int64_t place = position_of(file);
    look_at_lines(file, place, [&](const char *line, std::int64_t end) {
        if (const int id = *line == '@' ? declared_number(line + 1) : 0) {
            const auto [same, is_new] = latest.try_emplace(id);
            if (!is_new) names[same->second].has_own_number = false;
            same->second = names.size();
            names.push_back({std::string(line + 1, std::strcspn(line + 1, " ")), id, place, place, is_new});
            file->name_id = std::max(file->name_id, id);
        } else if (is_value(line)) {
            const auto used = latest.find(leading_number(value_line(line).text));
            if (used != latest.end()) names[used->second].last_use = place;
        }
        place = end;
        return !ends_body(line);
    });
}
