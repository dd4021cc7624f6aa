#include "browser/search/volume_search.h"

#include "browser/documents/contents.h"
#include "browser/documents/paths.h"
#include "browser/documents/volume_list.h"
#include "browser/search/match_store.h"
#include "browser/search/ps_text.h"
#include "browser/text/search_pattern.h"

#include <chrono>
#include <utility>

namespace {

std::vector<std::wstring> search_list;

// The search of one volume. Its parts answer false when the search is to end.
class volume_search {
public:
    volume_search(const std::wstring &title, const search_pattern &pattern, const search_progress &progress)
        : title(title), pattern(pattern), progress(progress) {}

    bool start() { return report(); }
    bool search_title();
    bool search_headings(int (*search)(const std::wstring &volume_title, const heading_search &search));
    bool search_text();

    int matches() const { return count; }

private:
    void add(const match_ref &match) {
        add_match_ref(title, match);
        count++;
    }
    bool go_on() { return clock::now() < next_report || report(); }
    bool report() {
        next_report = clock::now() + std::chrono::milliseconds(100);
        return progress.report(title, count);
    }

    using clock = std::chrono::steady_clock;

    const std::wstring &title;
    const search_pattern &pattern;
    const search_progress &progress;
    clock::time_point next_report;
    int count = 0;
};

bool volume_search::search_title() {
    if (pattern.find(title)) add({match_kind::title, title, {}});
    return go_on();
}

bool volume_search::search_headings(int (*search)(const std::wstring &volume_title, const heading_search &search)) {
    heading_search headings;
    headings.matches = [this](const std::wstring &heading) { return bool(pattern.find(heading)); };
    headings.found = [this](const std::wstring &heading, const std::wstring &line) {
        add({match_kind::heading, heading, line});
        return go_on();
    };
    headings.go_on = [this] { return go_on(); };
    return search(title, headings);
}

// The text of a volume: what was taken out for the search, if somebody has done so, and its pages otherwise.
std::string find_text_file(const std::wstring &title) {
    const int volume = get_vols_num(title);
    const std::string &name = get_vols_psfile(volume);
    const std::string pages = name.empty() ? "" : find_file_in_dir(get_vols_directory(volume), name);
    if (pages.empty()) return "";
    const std::string text = find_file_in_dir(get_path_directory(pages), "search.txt");
    return text.empty() ? pages : text;
}

bool volume_search::search_text() {
    const std::string path = find_text_file(title);
    if (path.empty()) return true;
    bool is_stopped = false;
    ps_text text(path.c_str(), pattern.needed_text(), [&] { return !(is_stopped = !go_on()); });
    for (ps_line line; text.read(line) && !is_stopped;) {
        const bool is_ascii = line.text.wide.empty();
        if (const text_match found = is_ascii ? pattern.find(line.text.ascii) : pattern.find(line.text.wide)) {
            const std::wstring characters = line.text.characters(found.first, found.last - found.first + 1);
            const int x = static_cast<int>(line.x), y = static_cast<int>(line.y);
            add({match_kind::text, characters, {}, line.page, x, y});
        }
    }
    return !is_stopped;
}

} // namespace

int set_search_list(std::vector<std::wstring> titles) {
    search_list = std::move(titles);
    return static_cast<int>(search_list.size());
}

const std::vector<std::wstring> &get_search_list() {
    return search_list;
}

void reset_search_list() {
    search_list.clear();
}

int search_volumes(const std::wstring &pattern, bool is_case_exact, search_kinds kinds,
                   const search_progress &progress) {
    constexpr std::size_t most_in_no_time = 3;
    reset_match_list();
    const search_pattern wanted(pattern, is_case_exact);
    if (wanted.is_bad()) return -1;

    const std::vector<std::wstring> titles = search_list; // whoever hears of the progress may change it
    const bool takes_time = !titles.empty() && (kinds.text || titles.size() > most_in_no_time);
    if (takes_time) progress.begin();
    int total = 0;
    bool go_on = true;
    for (std::size_t k = 0; k < titles.size() && go_on; k++) {
        volume_search volume(titles[k], wanted, progress);
        go_on = volume.start() && (!kinds.titles || volume.search_title()) &&
                (!kinds.index || volume.search_headings(search_index)) &&
                (!kinds.contents || volume.search_headings(search_contents)) && (!kinds.text || volume.search_text());
        total += volume.matches();
    }
    if (takes_time) progress.end();
    return total;
}
