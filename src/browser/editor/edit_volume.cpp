#include "browser/editor/edit_volume.h"

#include "base/text_conversions.h"
#include "browser/documents/doc_file.h"
#include "browser/documents/line_fields.h"
#include "browser/documents/products.h"
#include "browser/documents/search_directories.h"
#include "browser/documents/volume_list.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr struct {
    std::string_view keyword;
    std::string edit_volume::*text;
} texts[] = {
    {"title", &edit_volume::title},   {"index_d", &edit_volume::index_d}, {"content_d", &edit_volume::content_d},
    {"psfile", &edit_volume::psfile}, {"content", &edit_volume::content}, {"index", &edit_volume::index},
};

constexpr struct {
    std::string_view keyword;
    int edit_volume::*number;
} numbers[] = {
    {"width", &edit_volume::width},
    {"height", &edit_volume::height},
    {"f_offset", &edit_volume::f_offset},
};

std::string narrow_word(std::wstring_view &line) {
    return to_narrow(std::wstring(take_word(line)).c_str());
}

bool read_page(std::wstring_view value, std::vector<edit_page> &pages) {
    edit_page page;
    page.id = narrow_word(value);
    if (!take_number(value, page.offset)) return false;
    page.file = narrow_word(value);
    pages.push_back(page);
    return !page.file.empty();
}

// Only a page that can't be read stops the reading: it would be missing when the volume is written again.
bool read_line(edit_volume &volume, std::string_view keyword, const std::wstring &value) {
    std::wstring_view rest = value;
    if (keyword == "page") return read_page(rest, volume.pages);
    if (keyword == "pspage") {
        int(&box)[4] = volume.pspage;
        take_numbers(rest, box[0], box[1], box[2], box[3]);
    }
    for (const auto &known : texts)
        if (known.keyword == keyword) volume.*known.text = to_narrow(value.c_str());
    for (const auto &known : numbers)
        if (known.keyword == keyword) take_number(rest, volume.*known.number);
    return true;
}

std::string text_line(std::string_view keyword, const std::string &text) {
    return std::string(keyword) + " " + text + "\n";
}

std::string optional_line(std::string_view keyword, const std::string &text) {
    return text.empty() ? "" : text_line(keyword, text);
}

std::string number_line(std::string_view keyword, std::initializer_list<int> values) {
    std::string line(keyword);
    for (const int value : values)
        line += " " + std::to_string(value);
    return line + "\n";
}

} // namespace

int edit_volume_read(edit_volume &volume, const std::string &path) {
    const doc_file_holder file = doc_fopen(path);
    if (!file) return 0;
    std::string keyword;
    std::wstring value;
    while (get_next_keyword(*file, keyword, value))
        if (!read_line(volume, keyword, value)) return 0;
    return !file->is_damaged;
}

int edit_volume_write(const std::string &path, const edit_volume &volume) {
    std::string lines = text_line("title", volume.title);
    lines += number_line("length", {static_cast<int>(volume.pages.size())});
    lines += number_line("width", {volume.width});
    lines += number_line("height", {volume.height});
    lines += optional_line("index_d", volume.index_d);
    lines += optional_line("content_d", volume.content_d);
    lines += optional_line("psfile", volume.psfile);
    if (!volume.psfile.empty())
        lines += number_line("pspage", {volume.width, volume.height, volume.pspage[2], volume.pspage[3]});
    lines += optional_line("content", volume.content);
    lines += optional_line("index", volume.index);
    lines += number_line("f_offset", {volume.f_offset});
    for (const edit_page &page : volume.pages)
        lines += "page " + page.id + " " + std::to_string(page.offset) + " " + page.file + "\n";
    return save_doc_file(path, lines);
}

void add_volume_directory(const std::string &directory) {
    for (const std::string &language : get_language_array())
        append_to_dir_list(language, directory);
    regenerate_volume_list();
    make_volume_list();
}
