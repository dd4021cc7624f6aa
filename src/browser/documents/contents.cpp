#include "browser/documents/contents.h"

#include "base/formatter.h"
#include "browser/documents/doc_file.h"
#include "browser/documents/line_fields.h"
#include "browser/documents/paths.h"
#include "browser/documents/volume.h"
#include "browser/documents/volume_list.h"
#include "browser/text/text_case.h"

#include <cstdint>

namespace {

void reset_hot_lines(hot_lines &lines) {
    hash_reset(lines.table);
    lines.entries.clear();
    lines.path.clear();
    lines.is_cut = false;
}

void reset_all_lines() {
    reset_hot_lines(volume_contents());
    reset_hot_lines(volume_index());
}
const volume_reset_hook when_volume_goes(reset_all_lines);

// A line of the file: "P 1 68 124 420 18 Getting started" is a heading, "T 1 86 148 420 18 1-1" a line under it.
struct hot_line {
    bool is_heading;
    int page, x, y, w, h;
    std::wstring text;
};

enum line_result { entry_line, other_line, bad_line };

line_result parse_hot_line(std::wstring_view line, hot_line &entry) {
    if (!line.starts_with(L'P') && !line.starts_with(L'T')) return other_line;
    entry.is_heading = line.starts_with(L'P');
    take_word(line);
    if (!take_numbers(line, entry.page, entry.x, entry.y, entry.w, entry.h)) return bad_line;
    for (int *const number : {&entry.x, &entry.y, &entry.w, &entry.h})
        *number = within_reach(*number);
    if (line.size() < 2) return other_line; // nothing to show or to jump to
    entry.text = readable_text(line.substr(1));
    return entry_line;
}

} // namespace

hot_lines &volume_contents() {
    static hot_lines lines{5000, get_volume_contents};
    return lines;
}

hot_lines &volume_index() {
    static hot_lines lines{10000, get_volume_index};
    return lines;
}

static int global_y(const hot_line &line) {
    const std::int64_t page = std::int64_t{line.page} - 1;
    return within_reach(line.y + page * get_volume_height());
}

int read_hot_lines(hot_lines &lines, const std::string &path) {
    reset_hot_lines(lines);
    const doc_file_holder file = doc_file_open(path, doc_file_contents);
    const hit_entry *heading = nullptr;
    hot_line line;
    while (const wchar_t *text = file ? doc_next_line(*file) : nullptr) {
        const line_result result = parse_hot_line(text, line);
        if (result == other_line || (result == entry_line && !line.is_heading && !heading)) continue;
        lines.is_cut = result == bad_line || static_cast<int>(lines.entries.size()) == lines.most;
        if (lines.is_cut) break;
        const std::wstring entry_text = in_lower_case(line.text.substr(0, most_hit_text));
        lines.entries.push_back({entry_text, line.x, global_y(line), line.w, line.h});
        if (line.is_heading) heading = &lines.entries.back();
        hash_install(lines.table, *heading, lines.entries.back());
    }
    if (!lines.entries.empty()) lines.path = path;
    return static_cast<int>(lines.entries.size());
}

static int check_load(hot_lines &lines) {
    const std::string &name = lines.file_name();
    if (!lines.path.empty() || name.empty()) return static_cast<int>(lines.entries.size());
    const std::string path = find_file_in_dir(get_volume_directory(), name);
    if (!path.empty()) return read_hot_lines(lines, path);
    kov_printf("can't find file %s in %s\n", name.c_str(), get_volume_directory().c_str());
    return 0;
}

int check_load_contents() {
    return check_load(volume_contents());
}
int check_load_index() {
    return check_load(volume_index());
}

static int get_pages(int entries, volume_page_kind kind, int *first, int *last) {
    const page_range range = get_volume_page_range(kind);
    if (entries == 0 || range.first < 0) return 0;
    *first = range.first;
    *last = range.last;
    return 1;
}

int get_volume_contents_pages(int *first, int *last) {
    return get_pages(check_load_contents(), contents_page, first, last);
}
int get_volume_index_pages(int *first, int *last) {
    return get_pages(check_load_index(), index_page, first, last);
}

static constexpr int lines_between_questions = 41;

static int search_headings(const std::string &path, const heading_search &search) {
    const doc_file_holder file = doc_fopen(path);
    std::wstring heading;
    bool is_match = false;
    hot_line line;
    for (int count = 1; const wchar_t *text = file ? doc_next_line(*file) : nullptr; count++) {
        if (parse_hot_line(text, line) == entry_line) {
            if (line.is_heading) {
                heading = line.text;
                is_match = search.matches(heading);
            } else if (is_match && !search.found(heading, line.text)) {
                return 0;
            }
        }
        if (count % lines_between_questions == 0 && !search.go_on()) return 0;
    }
    return 1;
}

int search_contents(const std::wstring &volume_title, const heading_search &search) {
    const int volume = get_vols_num(volume_title);
    return search_headings(find_file_in_dir(get_vols_directory(volume), get_vols_contents(volume)), search);
}

int search_index(const std::wstring &volume_title, const heading_search &search) {
    const int volume = get_vols_num(volume_title);
    return search_headings(find_file_in_dir(get_vols_directory(volume), get_vols_index(volume)), search);
}
