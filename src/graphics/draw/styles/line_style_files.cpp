/*
 * Moves line styles between files and the style table, by way of a Linestyle record that holds
 * enumerated values as words. Loading finds a free slot, reads the file into a record, checks and
 * translates it with build_linestyle_info, and hands the result to load_linestyle. Storing goes
 * the other way: the table's style is turned back into words and written through the same
 * descriptor that reading uses. The dashes of a record read from a file belong to its reader until
 * load_linestyle takes them over; those of a record made from a table style are borrowed.
 */
#include "graphics/draw/styles/line_style_files.h"

#include "base/memory_blocks.h"
#include "base/text_conversions.h"
#include "datafile/data_file_input.h"
#include "datafile/data_file_output.h"
#include "datafile/header/data_types.h"
#include "datafile/history_lines.h"
#include "datafile/line_input.h"
#include "datafile/record_reader.h"
#include "datafile/record_writer.h"
#include "files/by_name/full_names.h"
#include "files/search/installation.h"
#include "graphics/draw/styles/line_styles.h"
#include "graphics/messages.h"
#include "graphics/window_calls.h"

#include <algorithm>
#include <cstddef>
#include <cwchar>
#include <string>

namespace {

// Ties the names in the file to the members of Linestyle by their offsets. The length 32 must
// match the arrays in the struct, and dash_list finds its count through the name
// "len_of_dash_list", so a renamed count has to change in both entries.
dd_entry *linestyle_descriptor() {
    const auto text = [](const char *name, std::size_t offset, const char *standard) {
        return dd_entry{.name = name,
                        .flags = dd_wide_string,
                        .default_text = standard,
                        .dimensions = {32},
                        .offset = static_cast<int>(offset)};
    };
    // Static, since the returned record points to these entries after the call has ended.
    static dd_entry fields[] = {
        text("line_style_name", offsetof(Linestyle, line_style_name), "NULL"),
        text("line_definition", offsetof(Linestyle, line_definition), "SOLIDFONT"),
        text("cap_style", offsetof(Linestyle, cap_style), "CAP BUTT"),
        text("join_style", offsetof(Linestyle, join_style), "JOIN ROUND"),
        {.name = "dash_offset", .flags = dd_double, .default_text = "0.0", .offset = offsetof(Linestyle, dash_offset)},
        {.name = "len_of_dash_list",
         .flags = dd_integer,
         .default_text = "0",
         .offset = offsetof(Linestyle, len_of_dash_list)},
        {.name = "dash_list",
         .flags = dd_double | dd_counted,
         .count_field = "len_of_dash_list",
         .offset = offsetof(Linestyle, dash_list)},
        text("fill_style", offsetof(Linestyle, fill_style), "FILLSOLID"),
        text("fill_rule", offsetof(Linestyle, fill_rule), "WINDINGRULE"),
        text("apply_scale", offsetof(Linestyle, apply_scale), "TRUE"),
        {.name = "adaptive_mask",
         .flags = dd_integer,
         .default_text = "0",
         .offset = offsetof(Linestyle, adaptive_mask)},
        {.name = "dash_end_offset",
         .flags = dd_double,
         .default_text = "0.0",
         .offset = offsetof(Linestyle, dash_end_offset)},
    };
    static dd_entry record = {
        .name = "Linestyle", .size = sizeof(Linestyle), .sub_table = fields, .sub_count = std::size(fields)};
    return &record;
}

// Ignores case, so "cap butt" passes for "CAP BUTT".
bool is_word(const wchar_t *text, const wchar_t *word) {
    return ::wcscasecmp(text, word) == 0;
}

int definition_of(const wchar_t *text) {
    for (int definition = solid_line; definition <= alternating_dashes; ++definition)
        if (is_word(text, line_definition_text(definition))) return definition;
    return -1;
}

// Trailing slashes go first, so that "styles//" and "a.lsl" give "styles/a.lsl". A null or empty
// directory leaves the file name alone.
std::wstring in_directory(const wchar_t *directory, const std::wstring &file) {
    std::wstring path = directory ? directory : L"";
    while (!path.empty() && path.back() == L'/')
        path.pop_back();
    return path.empty() ? file : path + L"/" + file;
}

// The bare file name comes first, which means the current directory. After that a given directory
// is the last place tried; the installation's is used when none is given.
int find_and_load(const wchar_t *directory, const wchar_t *name, Linestyle *record) {
    const std::wstring file = std::wstring(name) + L".lsl";
    if (ugc_load_line_style(file.c_str(), record) == 0) return 0;
    if (directory) return ugc_load_line_style(in_directory(directory, file).c_str(), record);
    wchar_t path[FILENAME_MAX];
    make_filepath(name, system_dir(), L"%text%linestyle", path);
    return ugc_load_line_style(path, record);
}

// wcsncpy sets no terminator when the text fills its 31 characters, hence the zero at the end.
// Longer texts are cut.
void copy_word(const wchar_t *text, wchar_t (&out)[32]) {
    std::wcsncpy(out, text, 31);
    out[31] = 0;
}

} // namespace

// The record is cleared before the file is opened, so after -333 its dash_list is null and there
// is nothing to free. Dashes it held before would be lost.
int ugc_load_line_style(const wchar_t *path, Linestyle *record) {
    *record = {};
    ugc_file *const file = ugc_open_input(path, ugc_linestyle);
    if (!file) return -333;
    ugc_line line;
    ugc_gets(file, line, 0); // the record's own
    ugc_readstruct(file, 1, linestyle_descriptor(), record);
    ugc_close_input(file);
    return 0;
}

int build_linestyle_info(const Linestyle *record, linestyle *style) {
    if (!record || !record->line_style_name[0]) return 28;
    if (linestyle_is_loaded(record->line_style_name, nullptr)) return 105;
    const int definition = definition_of(record->line_definition), count = record->len_of_dash_list;
    if (definition < 0) return 52;
    if (!is_word(record->cap_style, L"CAP BUTT") || !is_word(record->join_style, L"JOIN ROUND")) return 99;
    // Written as a negation so that NaN is refused too.
    if (!(record->dash_offset >= 0 && record->dash_end_offset >= 0)) return 92;
    if (count > most_dashes) {
        msg_put("line style list too long");
        return 99;
    }
    // A solid line must have no dashes and the other definitions at least one: "SOLID LINE" with a
    // count of 2 gives 99, and so does "ON/OFF DASHES" with 0. The next check relies on this when
    // it walks through the list.
    if (count < 0 || (count > 0) != (definition != solid_line) || (count > 0 && !record->dash_list)) return 99;
    if (!std::all_of(record->dash_list, record->dash_list + count, [](double dash) { return dash > 1e-9; })) return 3;
    const bool is_scaled = is_word(record->apply_scale, L"TRUE");
    if (!is_word(record->fill_style, L"FILLSOLID") || !is_word(record->fill_rule, L"WINDINGRULE") ||
        (!is_scaled && !is_word(record->apply_scale, L"FALSE")))
        return 99;
    *style = {};
    // The style is written to after the checks have passed, so an error code leaves it as it was.
    std::wcscpy(style->name, record->line_style_name);
    style->definition = definition;
    // These numbers stand for the words demanded above; get_line_style_info turns them back into
    // the same words. fill_style stays 0, for FILLSOLID.
    style->cap_style = 1;
    style->join_style = 2;
    style->fill_rule = 1;
    style->dash_count = count;
    // The pointer is shared, not copied: from here on just one of record and style may free the
    // dashes.
    style->dashes = record->dash_list;
    style->dash_offset = record->dash_offset;
    style->dash_end_offset = record->dash_end_offset;
    style->adaptive_mask = record->adaptive_mask;
    style->apply_scale = is_scaled;
    return 0;
}

const wchar_t *kov_load_linestyle(const wchar_t *directory, const wchar_t *name) {
    int slot;
    // Looks for the name of the file, which may differ from the style's name inside it. A second
    // call with the same name thus reads nothing.
    if (is_linestyle_file_loaded(name, &slot)) return get_linestyle_in_slot(slot)->name;
    // Sought before the file is read, so a full table leaves no dashes to free.
    slot = get_next_linestyle_table_slot();
    if (slot < 0) return nullptr;
    Linestyle record;
    if (find_and_load(directory, name, &record) != 0) {
        msg_put("unable to load line style file %ws", name);
        return nullptr;
    }
    linestyle style;
    if (build_linestyle_info(&record, &style) != 0) {
        // The style never reached the table, so the dashes still belong to the record.
        relmem(&record.dash_list);
        msg_put("invalid values in line style file %s", to_narrow(name).c_str());
        return nullptr;
    }
    if (graph_window *const window = get_current_window_address())
        window->functions.check_line_style_support(window, &style);
    load_linestyle(&style, slot); // which owns the dashes now
    // Follows load_linestyle, so that a file that failed to load is not taken for a loaded one.
    set_linestyle_file_name(slot, name);
    return get_linestyle_in_slot(slot)->name;
}

// The reverse of build_linestyle_info. Its dashes must not be released through the record, for the
// table still uses them.
int kovgr_get_line_style_def(int reference, Linestyle *record) {
    line_style_info info;
    if (!get_line_style_info(reference, &info)) return 0;
    *record = {};
    copy_word(info.name, record->line_style_name);
    copy_word(info.definition, record->line_definition);
    copy_word(info.cap_style, record->cap_style);
    copy_word(info.join_style, record->join_style);
    copy_word(info.fill_style, record->fill_style);
    copy_word(info.fill_rule, record->fill_rule);
    copy_word(info.apply_scale, record->apply_scale);
    record->dash_offset = info.dash_offset;
    record->dash_end_offset = info.dash_end_offset;
    record->len_of_dash_list = info.dash_count;
    record->dash_list = const_cast<double *>(info.dashes); // only read
    record->adaptive_mask = info.adaptive_mask;
    return 1;
}

int kov_store_line_style(int reference, const wchar_t *directory, const wchar_t *file_name) {
    Linestyle record;
    if (!kovgr_get_line_style_def(reference, &record)) {
        msg_put("Line style info is invalid or does not exist");
        return 4;
    }
    // Either name comes without the extension, which is added below.
    const std::wstring name = file_name && *file_name ? file_name : record.line_style_name;
    ugc_store_line_style(&record, in_directory(directory, name + L".lsl").c_str());
    return 0;
}

void ugc_store_line_style(const Linestyle *record, const wchar_t *path) {
    ugc_file *const file = ugc_open_output(path, ugc_linestyle, get_linestyle_ver());
    if (!file) {
        msg_put("%s could not be stored", to_narrow(path).c_str());
        return;
    }
    // A flat copy, since the record is const and the writer takes a pointer it could write
    // through. The dashes are still those of the caller.
    Linestyle written = *record;
    ugc_writestruct(file, 0, linestyle_descriptor(), &written);
    // Closing can fail although opening went well, so its result decides whether the file counts
    // as stored.
    if (ugc_close_output(file) != 0) msg_put("%s could not be stored; Check disk space", to_narrow(path).c_str());
}
