#include "browser/documents/search_directories.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "browser/documents/paths.h"
#include "browser/documents/products.h"
#include "browser/text/text_case.h"
#include "files/system/io.h"
#include "files/system/system_info.h"

#include <cstdlib>
#include <map>

std::vector<std::string> get_documentation_roots() {
    const char *text = std::getenv("KOV_DOCS");
    if (!text) return {};
    if (kov_is_directory(text)) return {text};
    std::vector<std::string> roots;
    constexpr std::string_view separators = " ;,:";
    for (std::string_view rest = text; !rest.empty();) {
        const std::size_t end = std::min(rest.find_first_of(separators), rest.size());
        if (end > 0) roots.emplace_back(rest.substr(0, end));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return roots;
}

namespace {

using directory_list = std::vector<std::string>;

std::map<std::string, directory_list> &known_lists() {
    static std::map<std::string, directory_list> lists;
    return lists;
}

directory_list product_directories(const std::string &language) {
    directory_list directories = {"."};
    for (const product_entry &product : get_product_list()) {
        if (!is_same_name(product.name, get_current_product())) continue;
        const std::string of_language = find_dir_in_dir(product.path, language);
        if (!of_language.empty()) directories.push_back(of_language);
        if (language == get_default_lang()) directories.push_back(product.path);
    }
    return directories;
}

void report_list(const std::string &language, const directory_list &directories) {
    if (get_run_mode() >= 0) return;
    kov_fprintf(stderr, "Search directory list for lang %s\n", language.c_str());
    for (const std::string &directory : directories)
        kov_fprintf(stderr, "    %s\n", directory.c_str());
}

directory_list &list_of(const std::string &language) {
    const auto [entry, is_new] = known_lists().try_emplace(language);
    if (is_new) {
        entry->second = product_directories(language);
        report_list(language, entry->second);
    }
    return entry->second;
}

} // namespace

const std::vector<std::string> &get_dir_list(const std::string &language) {
    return list_of(language);
}

void append_to_dir_list(const std::string &language, const std::string &directory) {
    list_of(language).push_back(directory);
}

void destroy_dir_list() {
    known_lists().clear();
}

// A full path may have the version suffix ";1" where it was asked for with ".1".
static std::string find_full_path(const std::string &path) {
    if (doc_fexists_(path)) return path;
    std::string with_version = path;
    const std::size_t dot = path.rfind('.');
    if (dot != path.npos) with_version[dot] = ';';
    return doc_fexists_(with_version) ? with_version : "";
}

std::string doc_find_path(const std::string &name) {
    if (is_full_path(name)) return find_full_path(name);
    if (name.empty()) return "";
    const std::string lower = in_lower_case(name), upper = in_upper_case(name);
    for (const std::string &language : get_language_array())
        for (const std::string &directory : get_dir_list(language))
            for (const std::string &spelling : {name, name + ";1", lower, lower + ";1", upper, upper + ";1"}) {
                std::string path = dir_append_file(directory, spelling);
                if (is_regular(path.c_str())) return path; // in the current directory, others may leave anything
            }
    return "";
}

bool doc_fexists(const std::string &name) {
    return !doc_find_path(name).empty();
}
