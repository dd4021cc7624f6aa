/*
 * Walks a path level by level from an absolute directory, where a level is a name, a pattern, "."
 * or "..". Each step returns a count, and the walk goes on only as long as that is 1; the first
 * other count is the answer. The caller's text is written only at the end of a complete walk.
 */
#include "files/search/path_patterns.h"

#include "base/text_conversions.h"
#include "files/by_name/directories.h"
#include "files/search/listing_filters.h"
#include "files/search/search_components.h"
#include "files/search/search_directories.h"
#include "files/search/wide_texts.h"
#include "files/system/system_info.h"

namespace {

// Each of these steps from one directory, with '/' at its end, to the next. It answers how many there are to choose
// from, and takes the step when there is one.
int go_up(std::wstring *directory) {
    if (*directory == L"/") return 0;
    // "/usr/lib/" has 9 characters: the search starts at index 7, before the last '/', finds the
    // one at 4 and keeps "/usr/".
    directory->resize(directory->rfind(L'/', directory->size() - 2) + 1);
    return 1;
}

int go_down(const std::wstring &level, std::wstring *directory) {
    if (!kov_is_directory((*directory + level).c_str())) return 0;
    *directory += level + L"/";
    return 1;
}

int go_to_match(const std::wstring &pattern, std::wstring *directory) {
    const auto names = names_in_directory(directory->c_str());
    int count = 0;
    std::wstring only;
    if (names)
        for (const std::string_view entry : names->all())
            if (std::wstring name = to_wide(entry.data());
                include_directories(directory->c_str(), name.c_str(), pattern.c_str()) && ++count == 1)
                only = name;
    // With the directories "project" and "programs" in /usr, "pro*" gives 2 and the text stays at
    // "/usr/".
    return count == 1 ? go_down(only, directory) : count;
}

int go_to_level(const std::wstring &level, std::wstring *directory) {
    if (level == L".") return 1;
    if (level == L"..") return go_up(directory);
    return level.find_first_of(L"*?") == level.npos ? go_down(level, directory) : go_to_match(level, directory);
}

} // namespace

int find_subdir_in_dir(const wchar_t *base, const wchar_t *rest, wide_destination result) {
    std::wstring directory = base;
    if (!directory.ends_with(L'/')) directory += L'/';
    for (const std::wstring &level : split_text(rest, L'/'))
        if (const int count = go_to_level(level, &directory); count != 1) return count;
    return store_text(result, directory);
}

int match_path(wide_destination path) {
    wide_path base = L"/", found;
    // A relative path starts at the current directory.
    if (*path.text != L'/') dir_get(base);
    const int count = find_subdir_in_dir(base, path.text, found);
    return count == 1 ? store_text(path, found) : count;
}
