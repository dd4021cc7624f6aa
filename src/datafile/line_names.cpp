/*
 * Finds the field that a line stands for. The start of its text leads to an entry: in plain files
 * the handle's single plain_name, filled anew each time, in compact ones the element of names with
 * that number, filled by ugc_process_field_name. ugc_lookup_line_name then searches the descriptor
 * and keeps the result in the entry, so later lines with the same number and descriptor need no
 * search.
 */
#include "datafile/line_names.h"

#include "base/diagnostics.h"
#include "datafile/data_file.h"
#include "datafile/data_file_settings.h"
#include "datafile/line_input.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>

namespace {

// Stores what there is room for. False when that was not all.
template <std::size_t room> bool store_part(std::string_view part, char (&destination)[room]) {
    const std::size_t length = std::min(part.size(), room - 1);
    std::memcpy(destination, part.data(), length);
    destination[length] = '\0';
    return length == part.size();
}

// A name that is too long is cut, a qualifier left out. False when one was.
bool store_parts(std::string_view word, ugc_name_entry *entry) {
    // "shape(line)" becomes the name "shape" and the qualifier "(line)"; without a parenthesis the
    // qualifier is empty.
    const std::size_t parenthesis = std::min(word.find('('), word.size());
    const bool is_name_whole = store_part(word.substr(0, parenthesis), entry->name);
    const bool is_qualifier_whole = store_part(word.substr(parenthesis), entry->qualifier);
    if (!is_qualifier_whole) entry->qualifier[0] = '\0';
    return is_name_whole && is_qualifier_whole;
}

void store_name(const ugc_file *file, std::string_view word, ugc_name_entry *entry) {
    if (!store_parts(word, entry)) ugc_error(file, std::string(word).c_str(), "E- name too long : ");
}

std::string_view first_word(const char *text) {
    // The newline ends a word too, because declarations come from raw lines that still have
    // theirs.
    return {text, std::strcspn(text, " \n")};
}

ugc_name_entry *plain_entry(ugc_file *file, const char *text) {
    file->plain_name = {};
    store_name(file, first_word(text), &file->plain_name);
    return &file->plain_name;
}

// Null for a number that no line has declared.
ugc_name_entry *declared_entry(ugc_file *file, int id) {
    // Numbers may have gaps: resizing leaves entries with an empty name there, which count as
    // undeclared.
    const bool is_declared = id >= 0 && id < static_cast<int>(file->names.size()) && *file->names[id].name;
    return is_declared ? &file->names[id] : nullptr;
}

ugc_name_entry *entry_of_line(ugc_file *file, const char *text) {
    if (!file->compact) return plain_entry(file, text);
    const int id = leading_number(text);
    if (id >= 0) return declared_entry(file, id);
    ugc_error(file, "W- did not find id line :", text);
    if (!user_run_mode() && get_run_mode() != plain_data_files) crash();
    return plain_entry(file, text);
}

void find_field(ugc_name_entry *entry, dd_entry *descriptor) {
    entry->table = descriptor;
    entry->field = ugc_find_dd_entry(descriptor, entry->name);
    entry->selector = entry->field && entry->field->flags & dd_selected ? entry->field : nullptr;
    // For a field with dd_selected the qualifier picks the actual field; an unknown one leaves
    // field null while selector stays set.
    if (entry->selector) entry->field = ugc_find_dd_entry(entry->selector, entry->qualifier);
}

} // namespace

bool has_room_for_name(std::string_view word) {
    ugc_name_entry entry;
    return store_parts(word, &entry);
}

int declared_number(const char *declaration) {
    const std::string_view word = first_word(declaration);
    // "dash_offset 3 2" gives 3; the 2 isn't looked at. As 0 means failure, a file can't declare
    // the number 0.
    const int id = declaration[word.size()] == ' ' ? leading_number(declaration + word.size() + 1) : -1;
    return word.empty() || id < 0 || id >= ugc_most_names ? 0 : id;
}

bool ugc_process_field_name(ugc_file *file, const char *declaration) {
    const int id = declared_number(declaration);
    if (id == 0) return false;
    // Growing may move the entries, so pointers to them, and to the names in a line_field, end
    // here.
    if (id >= static_cast<int>(file->names.size())) file->names.resize(id + 1);
    // Clearing also drops the field found for an earlier name of this number.
    file->names[id] = {};
    store_name(file, first_word(declaration), &file->names[id]);
    return true;
}

line_field ugc_lookup_line_name(ugc_file *file, const char *text, dd_entry *descriptor) {
    ugc_name_entry *entry = entry_of_line(file, text);
    if (!entry) {
        set_ugc_file_read_status(ugc_damaged);
        return {};
    }
    // Another descriptor forces a new search, and a name that was not found is searched again each
    // time.
    if (!entry->field || entry->table != descriptor) find_field(entry, descriptor);
    return {entry->name, entry->field, entry->selector};
}

int ugc_is_name_in_str(ugc_file *file, const char *text, const char *name) {
    const int id = file->compact ? leading_number(text) : 0;
    if (id < 0) ugc_error(file, "W- did not find id line :", text);
    // In a plain file this overwrites plain_name, and with it the name that the last line_field
    // points to.
    const ugc_name_entry *entry = file->compact ? declared_entry(file, id) : plain_entry(file, text);
    return entry && std::strcmp(entry->name, name) == 0;
}
