#include "browser/documents/volume.h"

#include "browser/documents/files_as_read.h"
#include "browser/documents/line_fields.h"
#include "browser/documents/paths.h"
#include "browser/documents/products.h"
#include "browser/documents/volume_list.h"
#include "browser/documents/volume_reader.h"
#include "browser/text/text_case.h"

#include <cstdint>
#include <utility>

namespace {

struct current_volume {
    volume_data data;
    bool is_valid = false;
    std::string language, product;
    files_as_read files;
    int page = 0;
    page_range index_pages, contents_pages;
};
current_volume current;
std::string latest_error;

constinit volume_reset_hook *first_hook = nullptr;

template <class Text> const Text &nothing() {
    static const Text text;
    return text;
}

template <class Text> const Text &text_of_volume(const Text &text) {
    return current.is_valid ? text : nothing<Text>();
}

int number_of_volume(int number) {
    return current.is_valid ? number : -1;
}

const volume_page *page_at(int page) {
    return page >= 0 && page < get_volume_max_page() ? &current.data.pages[page] : nullptr;
}

template <class Matches> int find_page(Matches matches) {
    const auto &pages = current.data.pages;
    const auto found = std::ranges::find_if(pages, [&](const volume_page &page) { return matches(page.id); });
    return found == pages.end() ? -1 : static_cast<int>(found - pages.begin());
}

page_range range_of(volume_page_kind kind) {
    page_range range;
    for (int page = 0; page < get_volume_max_page(); page++) {
        if (get_page_type(current.data.pages[page].id) != kind) continue;
        if (range.first < 0) range.first = page;
        range.last = page;
    }
    return range;
}

} // namespace

volume_reset_hook::volume_reset_hook(void (*when_gone)(), void (*when_read)())
    : forget(when_gone), renew(when_read), next(first_hook) {
    first_hook = this;
}

void reset_current_volume() {
    current = {};
    for (const volume_reset_hook *hook = first_hook; hook; hook = hook->next)
        hook->forget();
}

// Lines and pages are read when they show. Whoever makes a volume may write them after its file, the last page last.
static void add_parts(files_as_read &files, const volume_data &volume) {
    const std::string directory = get_path_directory(volume.path);
    const std::string last_page = volume.pages.empty() ? "" : volume.pages.back().image;
    for (const std::string &name : {volume.contents, volume.index, last_page}) {
        if (name.empty()) continue;
        const std::string found = find_file_in_dir(directory, name);
        files.add(found.empty() ? dir_append_file(directory, name) : found);
    }
}

// Takes a copy of the texts, which may belong to the volume that goes now.
static int make_current(volume_source source) {
    volume_data data;
    files_as_read files;
    files.add(source.path);
    if (!read_volume_file(source.path, data, latest_error)) {
        if (source.path != current.data.path) return 0;
        add_parts(files, current.data); // once is enough: the volume stays as it was until they change again
        current.files = std::move(files);
        return 0;
    }
    add_parts(files, data);
    reset_current_volume();
    current.data = std::move(data);
    current.is_valid = true;
    current.files = std::move(files);
    current.language = std::move(source.language);
    current.product = std::move(source.product);
    current.index_pages = range_of(index_page);
    current.contents_pages = range_of(contents_page);
    for (const volume_reset_hook *hook = first_hook; hook; hook = hook->next)
        if (hook->renew) hook->renew();
    return 1;
}

int read_volume_data(const std::string &path, const std::string &language) {
    if (make_current({path, language, get_current_product()})) return 1;
    reset_current_volume();
    return 0;
}

bool has_volume_changed() {
    return current.is_valid && current.files.have_changed();
}

int load_new_volume_data(const std::string &path) {
    if (is_volume_current() && path == current.data.path && !has_volume_changed()) return 1;
    return make_current({path, get_vols_lang(get_vols_num_path(path)), get_current_product()});
}

volume_source get_volume_source() {
    return {get_volume_file_name(), get_volume_language(), get_volume_product()};
}

int read_volume_again(const volume_source &source) {
    return make_current(source);
}

const std::string &get_volume_error() {
    return latest_error;
}

bool is_volume_current() {
    return current.is_valid;
}

const std::string &get_volume_file_name() {
    return text_of_volume(current.data.path);
}
std::string get_volume_directory() {
    return current.is_valid ? get_path_directory(current.data.path) : "";
}
const std::wstring &get_volume_title() {
    return text_of_volume(current.data.title);
}
const std::string &get_volume_language() {
    return text_of_volume(current.language);
}
const std::string &get_volume_product() {
    return text_of_volume(current.product);
}

const std::string &get_volume_psfile() {
    return text_of_volume(current.data.psfile);
}
const std::string &get_volume_hyper() {
    return text_of_volume(current.data.hyper);
}
const std::string &get_volume_index() {
    return text_of_volume(current.data.index);
}
const std::string &get_volume_contents() {
    return text_of_volume(current.data.contents);
}

int get_volume_max_page() {
    return number_of_volume(static_cast<int>(current.data.pages.size()));
}
int get_volume_width() {
    return number_of_volume(current.data.width);
}
int get_volume_height() {
    return number_of_volume(current.data.height);
}
int get_volume_first_offset() {
    return number_of_volume(current.data.first_offset);
}
int get_volume_cur_page() {
    return number_of_volume(current.page);
}

int set_volume_cur_page(int page) {
    return page_at(page) ? std::exchange(current.page, page) : -1;
}

const std::wstring &get_volume_page_id(int page) {
    const volume_page *found = page_at(page);
    return found ? found->id : nothing<std::wstring>();
}
const std::string &get_volume_page_name(int page) {
    const volume_page *found = page_at(page);
    return found ? found->image : nothing<std::string>();
}
int get_volume_x_offset(int page) {
    const volume_page *found = page_at(page);
    return found ? found->x_offset : -1;
}

static bool may_be_roman_number(std::wstring_view name) {
    return name.find_first_of(L"ivxIVX") != name.npos && name.find(L'-') == name.npos;
}

int get_volume_page_num(std::wstring_view name) {
    if (!current.is_valid || name.empty()) return -1;
    int page = find_page([&](std::wstring_view id) { return is_same_name(id, name); });
    if (page < 0 && may_be_roman_number(name))
        page = find_page([&](std::wstring_view id) {
            const std::size_t dash = id.find(L'-');
            return dash != id.npos && is_same_name(id.substr(dash + 1), name);
        });
    if (page >= 0 || name.find(L'-') != name.npos) return page;
    return take_number(name, page) && page_at(page) ? page : -1;
}

volume_page_kind get_page_type(std::wstring_view page_id) {
    const std::wstring id = in_lower_case(std::wstring(page_id));
    if (id.starts_with(current.data.index_prefix)) return index_page;
    return id.starts_with(current.data.contents_prefix) ? contents_page : text_page;
}

page_range get_volume_page_range(volume_page_kind kind) {
    return kind == index_page ? current.index_pages : kind == contents_page ? current.contents_pages : page_range{};
}

// Pages are drawn from the right and the bottom edge. Products may be larger than an int.
static int to_pixels(int coordinate, int pixels, int box, int offset) {
    if (!current.is_valid || box == 0) return coordinate;
    return static_cast<int>(pixels - 1 - std::int64_t{offset} - std::int64_t{coordinate} * pixels / box);
}

int volume_transform_x(int x) {
    return to_pixels(x, current.data.width, current.data.ps_page.width, current.data.ps_page.x_offset);
}
int volume_transform_y(int y) {
    return to_pixels(y, current.data.height, current.data.ps_page.height, current.data.ps_page.y_offset);
}
