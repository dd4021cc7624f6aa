#include "browser/documents/volume_reader.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "browser/documents/doc_file.h"
#include "browser/documents/hits.h"
#include "browser/documents/line_fields.h"
#include "browser/documents/paths.h"
#include "browser/text/text_case.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr int usual_length = 100;
constexpr int most_pages = farthest_place / largest_page_size; // all pages stand below each other

struct volume_reading {
    volume_data &volume;
    std::string &error;
    std::string directory;
    int line = 0;
    int length = 0; // how many pages there may be; 0 until that is known
};

// In which run modes a message is printed. The first one becomes the error text in any case.
using run_mode_test = bool (*)(int mode);
bool not_zero(int mode) {
    return mode != 0;
}
bool negative(int mode) {
    return mode < 0;
}
bool not_positive(int mode) {
    return mode <= 0;
}

template <class... Arguments>
bool fail(volume_reading &reading, run_mode_test is_printed, const char *format, const Arguments &...arguments) {
    const std::string message = kov_sprintf(nullptr, format, arguments...);
    if (is_printed(get_run_mode())) kov_fprintf(stderr, "%s\n", message.c_str());
    if (reading.error.empty()) reading.error = message;
    return false;
}

// The same with the file and the line before it.
template <class... Arguments>
bool fail_line(volume_reading &reading, run_mode_test is_printed, const char *what, const Arguments &...arguments) {
    const std::string format = std::string("%s - line %d - ") + what;
    return fail(reading, is_printed, format.c_str(), reading.volume.path.c_str(), reading.line, arguments...);
}

bool read_size(volume_reading &reading, std::wstring_view value, const char *name, int &size) {
    int given = 0;
    take_number(value, given);
    if (given < smallest_page_size || given > largest_page_size)
        return fail_line(reading, not_zero, "Invalid volume %s %d", name, given);
    size = given;
    return true;
}

bool read_width(volume_reading &reading, std::wstring_view value) {
    return read_size(reading, value, "width", reading.volume.width);
}
bool read_height(volume_reading &reading, std::wstring_view value) {
    return read_size(reading, value, "height", reading.volume.height);
}

// Only a limit: a damaged file can't make the program take memory for pages that never come.
bool read_length(volume_reading &reading, std::wstring_view value) {
    int length = 0;
    take_number(value, length);
    if (length < 1) return fail_line(reading, not_zero, "Invalid volume length %d", length);
    if (reading.length > 0) return fail_line(reading, not_zero, "Volume length already set");
    reading.length = std::min(length, most_pages);
    return true;
}

bool read_title(volume_reading &reading, std::wstring_view value) {
    if (value.empty()) return fail_line(reading, not_zero, "Invalid volume title");
    reading.volume.title = readable_text(value);
    return true;
}

std::wstring page_id_text(std::wstring_view text) {
    return in_lower_case(readable_text(text));
}

bool read_page(volume_reading &reading, std::wstring_view value) {
    std::vector<volume_page> &pages = reading.volume.pages;
    const std::wstring whole(value);
    if (reading.length == 0) reading.length = usual_length;
    const int number = static_cast<int>(pages.size());
    if (number >= reading.length) return fail_line(reading, not_zero, "Volume max page exceeded %d", number);

    const std::wstring_view id = take_word(value);
    if (id.empty()) return fail_line(reading, not_zero, "No page identifier string %ws", whole.c_str());
    std::wstring_view offset_word = take_word(value);
    int offset;
    if (!take_number(offset_word, offset))
        return fail_line(reading, not_zero, "No page offset string %ws", whole.c_str());
    const std::string image = to_narrow(std::wstring(take_word(value)).c_str());
    if (image.empty()) return fail_line(reading, not_zero, "No page image file %ws", whole.c_str());
    if (get_run_mode() == check_images && find_file_in_dir(reading.directory, image).empty())
        return fail_line(reading, not_zero, "Image file does not exist - %s %s", reading.directory.c_str(),
                         image.c_str());

    offset = std::clamp(offset, -largest_page_size, largest_page_size); // farther off, nothing shows
    pages.push_back({id == L"none" ? std::to_wstring(number) : page_id_text(id), image, offset});
    return true;
}

bool read_prefix(std::wstring_view value, std::wstring &prefix) {
    prefix = page_id_text(value);
    return !prefix.empty();
}

bool read_index_prefix(volume_reading &reading, std::wstring_view value) {
    return read_prefix(value, reading.volume.index_prefix);
}
bool read_contents_prefix(volume_reading &reading, std::wstring_view value) {
    return read_prefix(value, reading.volume.contents_prefix);
}

bool read_ps_page(volume_reading &reading, std::wstring_view value) {
    auto &page = reading.volume.ps_page;
    return take_numbers(value, page.width, page.height, page.x_offset, page.y_offset);
}

bool read_first_offset(volume_reading &reading, std::wstring_view value) {
    take_number(value, reading.volume.first_offset);
    return true;
}

constexpr struct {
    std::string_view keyword;
    bool (*read)(volume_reading &reading, std::wstring_view value);
} keywords[] = {
    {"page", read_page},
    {"width", read_width},
    {"height", read_height},
    {"length", read_length},
    {"title", read_title},
    {"index_d", read_index_prefix},
    {"content_d", read_contents_prefix},
    {"pspage", read_ps_page},
    {"f_offset", read_first_offset},
};

// These name a file, which must lie in the volume's directory.
constexpr struct linked_file {
    std::string_view keyword;
    std::string volume_data::*name;
    const char *when_empty;
    run_mode_test empty_is_printed;
    const char *when_missing; // no message of its own when null
} linked_files[] = {
    {"psfile", &volume_data::psfile, "Invalid postscript file", negative, "Unable to find file %s in directory %s"},
    {"index", &volume_data::index, "Invalid index file", not_positive, "Unable to locate file %s in directory %s"},
    {"content", &volume_data::contents, "Invalid content file", negative, "Unable to locate file %s in directory %s"},
    {"hyper", &volume_data::hyper, "Invalid hypertext file", not_zero, nullptr},
};

bool read_linked_file(volume_reading &reading, const linked_file &kind, const std::wstring &value) {
    if (value.empty()) return fail_line(reading, kind.empty_is_printed, kind.when_empty);
    const std::string name = to_narrow(value.c_str());
    if (find_file_in_dir(reading.directory, name).empty())
        return kind.when_missing && fail(reading, negative, kind.when_missing, name.c_str(), reading.directory.c_str());
    reading.volume.*kind.name = name;
    return true;
}

bool read_line(volume_reading &reading, const std::string &keyword, const std::wstring &value) {
    for (const auto &known : keywords)
        if (known.keyword == keyword) return known.read(reading, value);
    for (const linked_file &known : linked_files)
        if (known.keyword == keyword) return read_linked_file(reading, known, value);
    if (get_run_mode() != 0)
        kov_fprintf(stderr, "%s - line %d - invalid key word %s\n", reading.volume.path.c_str(), reading.line,
                    keyword.c_str());
    return true;
}

} // namespace

bool read_volume_file(const std::string &path, volume_data &volume, std::string &error) {
    volume = {};
    volume.path = path;
    error.clear();
    const doc_file_holder file = doc_file_open(path, doc_file_volume);
    if (!file) {
        error = path + " - Cannot open volume file";
        return false;
    }
    volume_reading reading{volume, error, get_path_directory(path)};
    std::string keyword;
    std::wstring value;
    bool is_sound = true;
    while (is_sound && get_next_keyword(*file, keyword, value)) {
        reading.line++;
        is_sound = read_line(reading, keyword, value);
    }
    if (!is_sound || file->is_damaged) return fail_line(reading, not_zero, "Cannot read volume file");
    volume.pages.shrink_to_fit();
    return true;
}
