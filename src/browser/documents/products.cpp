#include "browser/documents/products.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/language.h"
#include "base/text_conversions.h"
#include "browser/documents/doc_file.h"
#include "browser/documents/paths.h"
#include "browser/documents/search_directories.h"
#include "browser/text/text_case.h"
#include "files/system/system_info.h"

#include <cstdlib>

namespace {

std::string current_language = "USASCII";
std::string current_product = "kov_v";

} // namespace

void set_cur_lang() {
    const int language = get_language();
    const char *name = lang_name_by_id(language);
    const bool is_told = get_run_mode() != 0;
    if (*name)
        current_language = name;
    else if (is_told)
        kov_fprintf(stderr, "Unknown language - number %d\n", language);
    if (is_told) kov_fprintf(stderr, "Using language directory name >%s<\n", current_language.c_str());
}

const std::string &get_cur_lang() {
    return current_language;
}

const std::string &get_default_lang() {
    static const std::string language = "USASCII";
    return language;
}

std::vector<std::string> get_language_array() {
    if (is_same_name(get_cur_lang(), get_default_lang())) return {get_cur_lang()};
    return {get_cur_lang(), get_default_lang()};
}

// The first line of the product's title file; its name when there is none.
static std::wstring product_title_of(const product_entry &product) {
    const doc_file_holder file = doc_fopen(find_file_in_dir(product.path, "PRODUCT.TXT"));
    const wchar_t *line = file ? doc_next_line(*file) : nullptr;
    return line && *line ? readable_text(line) : to_wide(product.name.c_str());
}

static std::vector<product_entry> find_products() {
    std::vector<product_entry> products;
    for (const std::string &root : get_documentation_roots())
        for (const std::string &path : list_files_in_dir(find_dir_in_dir(root, "VOLUMES"), "_v")) {
            if (!kov_is_directory(path.c_str())) continue;
            product_entry product{path, in_lower_case(get_path_tail(path)), L""};
            product.title = product_title_of(product);
            products.push_back(std::move(product));
        }
    return products;
}

const std::vector<product_entry> &get_product_list() {
    static std::string found_for;
    static std::vector<product_entry> products;
    const char *roots = std::getenv("KOV_DOCS");
    if (found_for != (roots ? roots : "")) {
        found_for = roots ? roots : "";
        products = find_products();
    }
    return products;
}

std::string lmx_find_product(std::string_view name) {
    for (const product_entry &product : get_product_list())
        if (is_same_name(product.name, name)) return product.name;
    return "";
}

bool is_in_product_list(std::string_view name) {
    return !lmx_find_product(name).empty();
}

std::string get_product_from_title(std::wstring_view title) {
    for (const product_entry &product : get_product_list())
        if (product.title == title) return product.name;
    return "";
}

void print_product_list() {
    for (const product_entry &product : get_product_list()) {
        kov_printf("Product :- %s \n", product.name.c_str());
        kov_printf("path    :- %s \n", product.path.c_str());
        kov_printf("title   :- %ws \n", product.title.c_str());
        kov_printf("...\n");
    }
}

void set_current_product(const std::string &name) {
    if (!is_same_name(name, current_product)) current_product = name;
}

const std::string &get_current_product() {
    return current_product;
}

std::wstring get_current_product_title() {
    for (const product_entry &product : get_product_list())
        if (is_same_name(product.name, current_product)) return product.title;
    return L"";
}

void init_default_product() {
    if (is_in_product_list(current_product)) return;
    const std::vector<product_entry> &products = get_product_list();
    set_current_product(products.empty() ? "" : products.front().name);
}
