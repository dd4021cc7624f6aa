#include "browser/documents/references.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "browser/documents/doc_file.h"
#include "browser/documents/installed_files.h"
#include "browser/documents/line_fields.h"
#include "browser/documents/paths.h"
#include "browser/documents/volume_list.h"
#include "browser/text/text_case.h"

#include <algorithm>
#include <unordered_map>

bool parse_reference(std::wstring_view line, volume_reference &reference) {
    const std::size_t first = line.find(L'!'), last = line.rfind(L'!');
    if (first == line.npos || std::ranges::count(line, L'!') > 2) return false;
    reference.key = readable_text(line.substr(0, first));
    reference.title = first == last ? L"" : readable_text(line.substr(first + 1, last - first - 1));
    reference.page_id = readable_text(line.substr(last + 1));
    return !reference.key.empty() && !reference.page_id.empty();
}

// Empty, which no line has, when a part is missing.
static std::wstring reference_key(std::wstring_view menu, std::wstring_view pick) {
    if (menu.empty() || pick.empty()) return L"";
    return std::wstring(menu) + L'@' + std::wstring(pick);
}

static bool find_in_list(doc_file &list, std::wstring_view key, volume_reference &reference) {
    while (const wchar_t *line = doc_next_line(list))
        if (parse_reference(line, reference) && is_same_name(reference.key, key) && get_vols_num(reference.title) >= 0)
            return true;
    return false;
}

bool find_volume_reference(std::wstring_view menu, std::wstring_view pick, std::wstring &title, std::wstring &page_id) {
    const std::wstring key = reference_key(menu, pick);
    for (int volume = 0; volume < get_vols_max() && !key.empty(); volume++) {
        const std::string path = get_vols_reference(volume);
        if (path.empty()) continue;
        const doc_file_holder list = doc_fopen(path);
        if (!list) {
            if (get_run_mode() != 0)
                kov_printf("Unable to find/open reference file for volume %s\n", get_vols_file_name(volume).c_str());
            continue;
        }
        volume_reference reference;
        if (!find_in_list(*list, key, reference)) continue;
        title = reference.title;
        page_id = reference.page_id;
        return true;
    }
    return false;
}

bool find_fullhelp_reference(std::wstring_view menu, std::wstring_view pick, std::string &path) {
    const std::wstring key = in_lower_case(reference_key(menu, pick));
    const doc_file_holder list = key.empty() ? nullptr : doc_fopen(get_fullhelp_list_file());
    if (!list) return false;
    while (const wchar_t *line = doc_next_line(*list)) {
        std::wstring_view words = line;
        if (take_word(words) != key) continue;
        const std::wstring name(take_word(words));
        path = dir_append_file(get_fullhelp_dir(), to_narrow(name.c_str()) + ".hlp");
        return !name.empty() && doc_fexists_(path);
    }
    return false;
}

namespace {

using reference_table = std::unordered_map<std::wstring, reference_target>; // by keys in lower case

void read_references(int volume, reference_table &table) {
    const std::string path = get_vols_reference(volume);
    const doc_file_holder list = path.empty() ? nullptr : doc_file_open(path, doc_file_references);
    if (!list) return;
    volume_reference reference;
    while (const wchar_t *line = doc_next_line(*list)) {
        if (parse_reference(line, reference))
            table.try_emplace(in_lower_case(reference.key), reference_target{volume, reference.page_id});
        else if (get_run_mode() != 0)
            kov_fprintf(stderr, "Invalid line >%ws<\n", line);
    }
}

} // namespace

const reference_target *find_reference(std::wstring_view key) {
    static reference_table table;
    static int read_for = -1; // which volume list
    if (read_for != get_volume_list_edition()) {
        table.clear();
        for (int volume = 0; volume < get_vols_max(); volume++)
            read_references(volume, table);
        read_for = get_volume_list_edition();
    }
    const auto found = table.find(in_lower_case(std::wstring(key)));
    return found == table.end() ? nullptr : &found->second;
}
