/*
 * Lists the files that fit a pattern, one to a line, in a text file, and gives the order in which
 * they stand there. A pattern is split into directory, mask and version, the directory is scanned
 * with comp_d_name as its order, and the names found are written out. dir_list makes up a
 * temporary file for this and list_dir takes the caller's; both go through write_dir_listing.
 */
#include "graphics/menus/selection/directory_lists.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/by_name/directories.h"
#include "files/by_name/name_parts.h"
#include "files/by_name/versioned_files.h"
#include "files/search/listing_filters.h"
#include "files/vzo/file_io.h"
#include "files/vzo/name_writer.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <string>
#include <sys/stat.h>
#include <vector>

namespace {

constexpr int traces_comparisons = 253; // a run mode

struct versioned_name {
    std::wstring name;
    int version = 0;
};

// Digits behind the last point are a version, and 0 is none.
versioned_name split(const kov_dirent *entry) {
    const std::wstring whole = to_wide(entry->name);
    const std::size_t point = whole.rfind(L'.');
    if (point == std::wstring::npos || whole[point + 1] < L'0' || whole[point + 1] > L'9') return {whole};
    const int version = static_cast<int>(std::min(std::wcstol(whole.c_str() + point + 1, nullptr, 10), 0x7fffffffL));
    return version ? versioned_name{whole.substr(0, point), version} : versioned_name{whole};
}

// Hands the order through unchanged, so that the comparison can return it directly.
int trace(const versioned_name &a, const versioned_name &b, int order) {
    if (get_run_mode() == traces_comparisons)
        kov_printf("comp_d_name:%ws %s %ws.\n", a.name.c_str(),
                   order < 0   ? "is before"
                   : order > 0 ? "is after"
                               : "equals",
                   b.name.c_str());
    return order;
}

struct listing_request {
    std::wstring directory, mask;
    int version = 0; // 0 for every one that the mask finds
};

bool read_pattern(const wchar_t *pattern, listing_request *request) {
    const wchar_t *directory, *base, *extension, *version;
    if (!pattern || !*pattern || parse_filename(pattern, &directory, &base, &extension, &version)) return false;
    if (version) request->version = static_cast<int>(std::wcstol(version, nullptr, 10));
    if (directory) {
        request->directory = directory;
    } else {
        wchar_t current[256] = L"";
        dir_get(current);
        request->directory = current;
    }
    if (!request->directory.ends_with(L'/')) request->directory += L'/';
    const std::wstring_view whole = pattern;
    request->mask = whole.substr(whole.rfind(L'/') + 1);
    const std::size_t last = request->mask.rfind(L'.');
    if (last != std::wstring::npos && request->mask.find(L'.') != last) request->mask.resize(last);
    return true;
}

// Whether it is the one that a version below 0 means.
bool is_relative_version(const listing_request &request, const kov_dirent *entry) {
    const versioned_name file = split(entry);
    const std::wstring asked = request.directory + file.name + L"." + std::to_wstring(request.version);
    return kov_get_version(asked.c_str()) == std::max(file.version, 1);
}

// A version below 0 is handled in two ways. For a single name it is turned into the real number
// first, and the scan looks for that. With a wildcard each file has a highest version of its own,
// so the scan takes all versions and every entry is checked by itself. The request is a copy, so
// the caller's version stays as it was.
bool find_names(listing_request request, std::vector<std::string> *names) {
    if (request.version < 0 && request.mask.find(L'*') == std::wstring::npos) {
        const std::wstring asked = request.directory + request.mask + L"." + std::to_wstring(request.version);
        if (const int found = kov_get_version(asked.c_str()); found > 0) request.version = found;
    }
    kov_dirent **entries = nullptr;
    const int count = kov_scandir(request.directory.c_str(), &entries, include_files_matchmask, comp_d_name,
                                  request.mask.c_str(), std::max(request.version, 0));
    for (int k = 0; k < count; k++)
        if (request.version >= 0 || is_relative_version(request, entries[k])) names->push_back(entries[k]->name);
    return count >= 0;
}

// Names are filled up to 20 characters, so one of 8 gets 12 blanks and then the two that part it
// from the time. ctime ends its text with a line break, so one is added only where there is no
// time.
std::string line_of(const std::string &directory, const std::string &name, bool with_details) {
    if (!with_details) return name + "\n";
    struct stat status;
    const bool is_there = stat((directory + name).c_str(), &status) == 0;
    const char *const time = is_there ? std::ctime(&status.st_mtime) : nullptr;
    return name + std::string(name.size() < 20 ? 20 - name.size() : 0, ' ') + "  " + (time ? time : "\n");
}

// The names are collected before the file is opened: a bad pattern leaves an existing file
// untouched, and a new listing doesn't contain itself.
int write_dir_listing(const wchar_t *file, const wchar_t *pattern, bool with_details) {
    listing_request request;
    std::vector<std::string> names;
    if (!file || !*file || !read_pattern(pattern, &request) || !find_names(request, &names)) return 0;
    std::FILE *const out = qel_fopen(file, "w");
    if (!out) {
        kov_printf("dir_list: Can not create file %s\n", to_narrow(file).c_str());
        return 0;
    }
    const std::string directory = to_narrow(request.directory.c_str());
    for (const std::string &name : names)
        std::fputs(line_of(directory, name, with_details).c_str(), out);
    // The error state has to be read before fclose, which ends the stream. Closing can fail too,
    // when buffered text is written only then. In both cases the incomplete file is removed.
    const bool is_whole = !std::ferror(out);
    if (std::fclose(out) == 0 && is_whole) return 1;
    std::remove(to_narrow(file).c_str());
    return 0;
}

} // namespace

// Names are compared without their versions, and only equal ones by number. The two comparisons
// give -1, 0 or 1 without a subtraction that could overflow.
int comp_d_name(const kov_dirent *a, const kov_dirent *b) {
    const versioned_name first = split(a), second = split(b);
    const int order = first.name.compare(second.name);
    return trace(first, second, order ? order : (first.version > second.version) - (first.version < second.version));
}

// The name is static because the caller gets a pointer into it; the next call overwrites it. Each
// vzo call answers 0 when it has worked, and the first failure ends the chain.
const wchar_t *dir_list(const wchar_t *pattern, int with_details) {
    static std::wstring name;
    KovFile file;
    char text[vzo_name_room];
    if (vzo_make_temp_file(&file, vzo_plain_file) || vzo_put_extension(&file, "tmp") || vzo_get_full_name(&file, text))
        return nullptr;
    name = to_wide(text);
    // Only the file's own name is put in lower case, as the directories before it must keep their
    // spelling to be found.
    const std::size_t begin = name.rfind(L'/') + 1;
    wcnvrt_to_lower(name.c_str() + begin, name.data() + begin);
    return write_dir_listing(name.c_str(), pattern, with_details) ? name.c_str() : nullptr;
}

int list_dir(const wchar_t *file, const wchar_t *pattern) {
    return write_dir_listing(file, pattern, false);
}

const wchar_t *kov_get_current_directory(wide_destination out) {
    return dir_get(out) && *out.text ? out.text : nullptr;
}
