/*
 * Converts texts marked as file names between the two forms and passes others on by their own
 * pointer.
 */
#include "uif/classes/table/table_texts.h"

#include "files/search/path_forms.h"

#include <algorithm>

const wchar_t *table_text(const std::vector<int> &marked, int number, const wchar_t *text, int direction) {
    if (!text || std::ranges::find(marked, number) == marked.end()) return text;
    return direction == file_text::to_generic ? sys_filename_to_generic(text) : sys_generic_to_filename(text);
}

void table_texts::add(const std::vector<int> &marked, int number, const wchar_t *text) {
    const wchar_t *const shown = table_text(marked, number, text, file_text::to_system);
    // The converted text lasts only until the next conversion, hence the copy; a growing deque
    // leaves its strings in place.
    texts.push_back(shown && shown != text ? copies.emplace_back(shown).c_str() : shown);
}
