// The languages and products of the documentation. A product is a directory "NAME_v" in the directory VOLUMES of a
// documentation root; it has a directory for each language.
#pragma once
#include <string>
#include <string_view>
#include <vector>

// Languages are the names of their directories.
void set_cur_lang(); // to that of the process
const std::string &get_cur_lang();
const std::string &get_default_lang();
std::vector<std::string> get_language_array(); // the current language, and the default one when that is another

struct product_entry {
    std::string path;
    std::string name; // in lower case
    std::wstring title;
};

// All products of all roots, found once for each value of KOV_DOCS. Several roots may hold the same product, each with
// volumes of its own.
const std::vector<product_entry> &get_product_list();
bool is_in_product_list(std::string_view name);
std::string lmx_find_product(std::string_view name);         // as it is in the list; empty when unknown
std::string get_product_from_title(std::wstring_view title); // empty when unknown
void print_product_list();

// The current product. After a change, make_volume_list finds its volumes.
void set_current_product(const std::string &name);
const std::string &get_current_product();
std::wstring get_current_product_title(); // empty when the product is in no list
void init_default_product();              // the first one, unless the current product is there
