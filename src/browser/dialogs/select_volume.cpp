#include "browser/dialogs/select_volume.h"

#include "browser/dialogs/selection_dialog.h"
#include "browser/documents/products.h"
#include "browser/documents/search_directories.h"
#include "browser/documents/volume.h"
#include "browser/documents/volume_list.h"
#include "browser/search/volume_search.h"
#include "browser/text/text_case.h"
#include "browser/view/document_window.h"
#include "browser/view/help_volume.h"

#include <algorithm>

static constexpr char volume_dialog[] = "select_volumes_window";
static constexpr char product_dialog[] = "product_window";

int change_product(const std::string &name) {
    set_current_product(name);
    destroy_dir_list();
    return make_volume_list() > 0;
}

product_visit::product_visit(const std::string &product)
    : before(get_current_product()), is_new(!is_same_name(product, before)),
      has_volumes(is_new ? change_product(product) : make_volume_list() > 0) {}

product_visit::~product_visit() {
    if (is_new && !stays) change_product(before);
}

int product_visit::keep() {
    stays = true;
    return 1;
}

std::vector<std::wstring> readable_volume_titles() {
    std::vector<std::wstring> titles;
    for (int volume = 0; volume < get_vols_max(); volume++)
        if (volume != get_help_volume_no() && volume != get_quorsel_help_volume_no())
            titles.push_back(get_vols_title(volume));
    return titles;
}

static bool is_shown(int volume) {
    return volume >= 0 && has_document_window() && get_vols_file_name(volume) == get_volume_file_name();
}

static void select_volume_ok() {
    const std::wstring title = field_text(volume_dialog, "sel");
    if (title.empty()) return show_error(message::no_volume_chosen);
    const int volume = get_vols_num(title);
    if (volume < 0) set_list(volume_dialog, "vols", readable_volume_titles()); // titles may have changed since
    if (is_shown(volume)) {
        raise_document_window();
        renew_document();
    } else if (load_listed_volume(volume)) {
        open_document();
    }
}

void lmx_select() {
    show_dialog(volume_dialog, "lmxselct", selection_bindings<volume_dialog, select_volume_ok>);
    if (make_volume_list() == 0) show_error(message::no_volumes);
    if (is_volume_list_cut()) show_note(message::volume_list_cut);
    set_list(volume_dialog, "vols", readable_volume_titles());
    set_field(volume_dialog, "sel", L"");
}

static void select_product_ok() {
    const std::wstring title = field_text(product_dialog, "sel");
    if (title.empty()) return show_error(message::no_product_chosen);
    const std::string product = get_product_from_title(title);
    if (product.empty()) return show_error(message::unknown_product);
    if (!change_product(product)) return show_error(message::no_volumes);
    reset_search_list();
    lmx_select();
}

// A product may lie in several documentation roots.
static std::vector<std::wstring> product_titles() {
    std::vector<std::wstring> titles;
    std::vector<std::string> names;
    for (const product_entry &product : get_product_list()) {
        if (std::ranges::count(names, product.name)) continue;
        names.push_back(product.name);
        titles.push_back(product.title);
    }
    return titles;
}

void lmx_product() {
    show_dialog(product_dialog, "lmxprdct", selection_bindings<product_dialog, select_product_ok>);
    const std::vector<std::wstring> titles = product_titles();
    if (titles.empty()) show_error(message::no_products);
    set_list(product_dialog, "vols", titles);
    set_field(product_dialog, "sel", get_current_product_title());
}
