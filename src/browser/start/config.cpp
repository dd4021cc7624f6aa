#include "browser/start/config.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/text_conversions.h"
#include "browser/documents/paths.h"
#include "browser/documents/products.h"
#include "browser/documents/search_directories.h"

#include <cstdlib>

namespace {

// Values are kept as wide texts, which every title and every name of a file passes through unharmed.
struct config_row {
    std::string_view key;
    std::wstring value;
    int (*set)(config_row &row, const std::wstring &value);
};

int set_config_value(config_row &row, const std::wstring &value) {
    row.value = value;
    return 1;
}

int set_config_run_mode(config_row &row, const std::wstring &value) {
    set_run_mode(std::atoi(to_narrow(value.c_str()).c_str()));
    return set_config_value(row, value);
}

template <class... Arguments> void tell(const char *format, const Arguments &...arguments) {
    if (get_run_mode() != 0) kov_fprintf(stderr, format, arguments...);
}

// The product's directory in this root; empty when it has none.
std::string find_product_directory(const std::string &root, const std::string &product) {
    const std::string volumes = find_dir_in_dir(root, "VOLUMES");
    if (volumes.empty()) {
        tell("Cannot find the volumns directory in %s\n", root.c_str());
        return "";
    }
    const std::string directory = find_dir_in_dir(volumes, product);
    if (directory.empty()) tell("Cannot find product %s in search path %s\n", product.c_str(), volumes.c_str());
    return directory;
}

// Makes the product of the application current: "kov" for the directory "kov_v".
int set_config_app(config_row &row, const std::wstring &application) {
    if (!std::getenv("KOV_DOCS")) tell("Cannot getenv KOV_DOCS\n");
    const std::string product = to_narrow(application.c_str()) + "_v";
    for (const std::string &root : get_documentation_roots()) {
        const std::string directory = find_product_directory(root, product);
        if (directory.empty()) continue;
        set_current_product(get_path_tail(directory));
        return set_config_value(row, application);
    }
    tell("Have Not set the default application\n");
    return 0;
}

config_row lmx_config_table[] = {
    {"run_mode", L"0", set_config_run_mode}, {"lang", L"usascii", set_config_value},
    {"title", L"", set_config_value},        {"text", L"", set_config_value},
    {"page_id", L"", set_config_value},      {"menu", L"", set_config_value},
    {"alt_menu", L"", set_config_value},     {"pick", L"", set_config_value},
    {"alt_pick", L"", set_config_value},     {"start_mode", L"normal", set_config_value},
    {"app", L"kov_v", set_config_app},       {"edit", L"", set_config_value},
};

config_row *row_of(std::string_view key) {
    for (config_row &row : lmx_config_table)
        if (row.key == key) return &row;
    return nullptr;
}

} // namespace

int set_config_key_value(std::string_view key, const std::wstring &value) {
    if (config_row *row = row_of(key)) return row->set(*row, value);
    kov_printf("Invalid option - -%s %ws\n", std::string(key).c_str(), value.c_str());
    return 0;
}

int set_config_key_value(std::string_view key, const std::string &value) {
    return set_config_key_value(key, to_wide(value.c_str()));
}

int get_config_key_value(std::string_view key, std::wstring &value) {
    const config_row *row = row_of(key);
    if (row) value = row->value;
    return row != nullptr;
}

int get_config_key_value(std::string_view key, std::string &value) {
    const config_row *row = row_of(key);
    if (row) value = to_narrow(row->value.c_str());
    return row != nullptr;
}

template <class Text> static int get_and_reset(std::string_view key, Text &value) {
    if (!get_config_key_value(key, value)) return 0;
    row_of(key)->value.clear();
    return 1;
}

int get_reset_config_key_value(std::string_view key, std::string &value) {
    return get_and_reset(key, value);
}
int get_reset_config_key_value(std::string_view key, std::wstring &value) {
    return get_and_reset(key, value);
}

// "-start_mode text" or "tmptext", as modellers write it behind the application.
static bool begins_with_text_mode(int argc, char *const *argv) {
    return argc >= 2 && argv[0] == std::string_view("-start_mode") && std::string_view(argv[1]).ends_with("text");
}

int process_cl_args(int argc, char *const *argv) {
    int is_understood = 1;
    for (int i = 1; i < argc; i += 2) {
        if (argv[i][0] != '-' || i + 1 == argc) return 0;
        if (set_config_key_value(argv[i] + 1, std::string(argv[i + 1]))) continue;
        // An application without documentation can show texts. Pages would be those of another one.
        if (argv[i] != std::string_view("-app") || !begins_with_text_mode(argc - i - 2, argv + i + 2)) return 0;
        is_understood = 0;
    }
    return is_understood;
}

void show_config_values() {
    if (get_run_mode() == 0) return;
    kov_printf("\nConfig Table\n------------\n");
    for (const config_row &row : lmx_config_table)
        kov_printf("%s  - %ws\n", std::string(row.key).c_str(), row.value.empty() ? L"NULL" : row.value.c_str());
    kov_printf("\n");
}
