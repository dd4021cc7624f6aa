#include "browser/bookmarks/bookmarks.h"

#include "base/formatter.h"
#include "browser/bookmarks/bookmark_file.h"
#include "browser/documents/volume.h"

#include <span>

namespace {

std::vector<bookmark> bookmarks;
bool is_last_new = false; // made by bookmark_add, and not filled yet: it is no bookmark before that
bool is_changed = false, is_asked = false;

std::span<const bookmark> filled_bookmarks() {
    return {bookmarks.data(), bookmarks.size() - is_last_new};
}

bool has_bookmark(int index) {
    return index >= 0 && index < static_cast<int>(bookmarks.size());
}

bool is_last(int index) {
    return index + 1 == static_cast<int>(bookmarks.size());
}

void note_change() {
    is_changed = true;
    is_asked = false;
}

} // namespace

int bookmark_add(int view_top) {
    if (!is_last_new) bookmarks.emplace_back();
    is_last_new = true;
    bookmark &added = bookmarks.back();
    added = {get_volume_title(), L"", {}, get_volume_language(), get_volume_product()};
    added.entry.x = get_volume_width() / 2;
    added.entry.y = view_top;
    return static_cast<int>(bookmarks.size()) - 1;
}

int bookmark_mod(int index, const bookmark &record) {
    if (!has_bookmark(index)) return 0;
    const bookmark wanted = within_limits(record);
    if (bookmarks[index] == wanted) return 0;
    bookmarks[index] = wanted;
    if (is_last(index)) is_last_new = false;
    note_change();
    return 1;
}

int bookmark_del(int index) {
    if (!has_bookmark(index)) return 0;
    const bool was_filled = !is_last(index) || !is_last_new;
    if (is_last(index)) is_last_new = false;
    bookmarks.erase(bookmarks.begin() + index);
    if (was_filled) note_change();
    return 1;
}

int bookmark_get_data(int index, bookmark &record) {
    if (!has_bookmark(index)) return 0;
    record = bookmarks[index];
    return 1;
}

int bookmark_get_data_from_title(std::wstring_view title, bookmark &record) {
    const std::span<const bookmark> filled = filled_bookmarks();
    int index = static_cast<int>(filled.size()) - 1;
    while (index >= 0 && filled[index].entry.text != title)
        index--;
    bookmark_get_data(index, record);
    return index;
}

std::vector<const wchar_t *> bookmark_get_title_list() {
    std::vector<const wchar_t *> titles;
    for (const bookmark &row : filled_bookmarks())
        titles.push_back(row.entry.text.c_str());
    titles.push_back(nullptr);
    return titles;
}

int bookmark_changed() {
    const bool is_news = is_changed && !is_asked;
    is_asked = true;
    return is_news;
}

void bookmark_ask_again() {
    is_asked = false;
}

int bookmark_load_file(const std::string &path) {
    bookmark_ask_again();
    std::vector<bookmark> read;
    const bool is_complete = read_bookmarks(path, read);
    if (!is_complete && !filled_bookmarks().empty()) return 0;
    bookmarks = std::move(read);
    is_last_new = is_changed = false;
    return is_complete;
}

int bookmark_save_file(const std::string &path) {
    bookmark_ask_again();
    if (filled_bookmarks().empty() || !write_bookmarks(path, filled_bookmarks())) return 0;
    is_changed = false;
    return 1;
}

void bookmark_show() {
    kov_printf("%d bookmarks \n", filled_bookmarks().size());
    for (const bookmark &row : filled_bookmarks()) {
        const hit_entry &entry = row.entry;
        kov_printf("%ws %d %d %d %d -  %ws - %ws", entry.text.c_str(), entry.x, entry.y, entry.w, entry.h,
                   row.volume_title.c_str(), row.text.c_str());
        kov_printf(" - %s %s\n", row.language.c_str(), row.product.c_str());
    }
}
