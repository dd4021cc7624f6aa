#include "browser/documents/volume_list.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "browser/documents/doc_file.h"
#include "browser/documents/files_as_read.h"
#include "browser/documents/paths.h"
#include "browser/documents/products.h"
#include "browser/documents/search_directories.h"
#include "browser/text/text_case.h"
#include "files/system/io.h"

#include <algorithm>
#include <map>
#include <set>

namespace {

struct volume_file {
    std::string path;
    std::wstring title;
    std::string language;
    std::map<std::string_view, std::string> names; // of other files, by their keywords, as far as they were asked for
};

std::vector<volume_file> volumes;
bool needs_making = true, is_cut = false;
std::string made_for; // the product
int edition = 0;
files_as_read sources; // directories, all volume files in them, and reference lists

void append_roots(const std::string &language) {
    for (const std::string &root : get_documentation_roots())
        if (std::ranges::find(get_dir_list(language), root) == get_dir_list(language).end())
            append_to_dir_list(language, root);
}

// The same file may lie in several directories; the first one counts.
std::vector<volume_file> find_volume_files() {
    std::vector<volume_file> files;
    std::set<std::string> names;
    for (const std::string &language : get_language_array())
        for (const std::string &directory : get_dir_list(language)) {
            sources.add(directory);
            for (std::string &path : list_files_in_dir(directory, ".VOL"))
                if (is_volume_name(path) && is_regular(path.c_str()) && names.insert(plain_file_name(path)).second)
                    files.push_back({std::move(path), L"", language, {}});
        }
    return files;
}

void take_volumes(std::vector<volume_file> files) {
    std::set<std::wstring> titles;
    for (volume_file &file : files) {
        std::wstring title;
        sources.add(file.path);
        if (!get_keyword_string(file.path, "title", title)) continue;
        file.title = readable_text(title);
        if (file.title.empty() || titles.contains(file.title)) continue;
        if (volumes.size() == most_volumes) {
            is_cut = true;
            if (get_run_mode() < 0) kov_fprintf(stderr, "Truncating volumes\n");
            return;
        }
        titles.insert(file.title);
        volumes.push_back(std::move(file));
    }
}

void print_volumes() {
    int number = 0;
    for (const volume_file &volume : volumes)
        kov_printf("%d %s %ws %s\n", number++, volume.path.c_str(), volume.title.c_str(), volume.language.c_str());
}

template <class Text> const Text &nothing() {
    static const Text text;
    return text;
}

const volume_file *volume_at(int number) {
    return number >= 0 && number < get_vols_max() ? &volumes[number] : nullptr;
}

template <class Same> int number_of(Same same) {
    const auto found = std::ranges::find_if(volumes, same);
    return found == volumes.end() ? -1 : static_cast<int>(found - volumes.begin());
}

// Volume files may be long, so what one says is read only when it is asked for, and then kept.
const std::string &file_named_by(std::string_view keyword, int number) {
    if (!volume_at(number)) return nothing<std::string>();
    volume_file &volume = volumes[number];
    const auto [name, is_new] = volume.names.try_emplace(keyword);
    std::wstring value;
    if (is_new && get_keyword_string(volume.path, keyword, value)) name->second = to_narrow(value.c_str());
    return name->second;
}

} // namespace

int make_volume_list() {
    const bool is_other_product = made_for != get_current_product(), is_wanted = needs_making || is_other_product;
    if (!is_wanted && !sources.have_changed()) return get_vols_max();
    if (is_other_product) destroy_dir_list();
    made_for = get_current_product();

    for (const std::string &language : get_language_array())
        append_roots(language);
    sources = {};
    std::vector<volume_file> files = find_volume_files();
    if (files.empty() && !is_wanted) return get_vols_max(); // they have vanished, and messages can still name them
    volumes.clear();
    is_cut = false;
    edition++;
    take_volumes(std::move(files));
    std::ranges::sort(volumes, {}, &volume_file::title);
    for (int volume = 0; volume < get_vols_max(); volume++)
        sources.add(get_vols_reference(volume));
    if (get_run_mode() < 0) print_volumes();
    needs_making = volumes.empty();
    return get_vols_max();
}

void regenerate_volume_list() {
    needs_making = true;
}

int get_volume_list_edition() {
    return edition;
}

int get_vols_max() {
    return static_cast<int>(volumes.size());
}

bool is_volume_list_cut() {
    return is_cut;
}

std::vector<const wchar_t *> get_volume_list() {
    std::vector<const wchar_t *> titles;
    for (const volume_file &volume : volumes)
        titles.push_back(volume.title.c_str());
    titles.push_back(nullptr);
    return titles;
}

int get_vols_num(std::wstring_view title) {
    return number_of([&](const volume_file &volume) { return volume.title == title; });
}

int get_vols_num_path(std::string_view path) {
    return number_of([&](const volume_file &volume) { return volume.path == path; });
}

bool is_volume_name(std::string_view path) {
    const std::string_view before = path.substr(0, path.find_last_not_of("0123456789") + 1);
    const bool has_version = before.size() < path.size() && (before.ends_with(';') || before.ends_with('.'));
    if (has_version) path = before.substr(0, before.size() - 1);
    constexpr std::string_view ending = ".vol";
    return path.size() >= ending.size() && is_same_name(path.substr(path.size() - ending.size()), ending);
}

const std::string &get_vols_file_name(int number) {
    const volume_file *volume = volume_at(number);
    return volume ? volume->path : nothing<std::string>();
}

const std::wstring &get_vols_title(int number) {
    const volume_file *volume = volume_at(number);
    return volume ? volume->title : nothing<std::wstring>();
}

const std::string &get_vols_lang(int number) {
    const volume_file *volume = volume_at(number);
    return volume ? volume->language : nothing<std::string>();
}

std::string get_vols_directory(int number) {
    const volume_file *volume = volume_at(number);
    return volume ? get_path_directory(volume->path) : "";
}

std::string get_vols_reference(int number) {
    const std::string name = get_path_tail(get_vols_file_name(number));
    return find_file_in_dir(get_vols_directory(number), name.substr(0, name.find('.')) + ".REF");
}

const std::string &get_vols_index(int number) {
    return file_named_by("index", number);
}

const std::string &get_vols_contents(int number) {
    return file_named_by("content", number);
}

const std::string &get_vols_psfile(int number) {
    return file_named_by("psfile", number);
}
