// Shows what the browser finds in a documentation: its products, their volumes, and the pages and references of each.
// Volumes that can't be read are reported with the reason.
#include "base/formatter.h"
#include "browser/documents/doc_file.h"
#include "browser/documents/products.h"
#include "browser/documents/references.h"
#include "browser/documents/volume.h"
#include "browser/documents/volume_list.h"

#include <cstdlib>
#include <set>

static constexpr char usage[] = "Usage: list_documentation [ROOT]\n"
                                "Lists the products, volumes, pages and references of a documentation root, or of "
                                "those that KOV_DOCS names.\n"
                                "The exit status is 0, 1 when a volume can't be read, and 2 without any product.\n";

// The calls name no volume: they speak of the one loaded last, so load_new_volume_data must have
// succeeded before.
static void list_pages() {
    for (int page = 0; page < get_volume_max_page(); page++)
        kov_printf("    page %ws  %s\n", get_volume_page_id(page).c_str(), get_volume_page_name(page).c_str());
}

static void list_references(int volume) {
    const std::string path = get_vols_reference(volume);
    const doc_file_holder list = path.empty() ? nullptr : doc_file_open(path, doc_file_references);
    volume_reference reference;
    // A volume without a path for its references has a null list, and the loop ends at once. Lines
    // that parse_reference refuses are passed over.
    while (const wchar_t *line = list ? doc_next_line(*list) : nullptr)
        if (parse_reference(line, reference))
            kov_printf("    reference %ws  %ws\n", reference.key.c_str(), reference.page_id.c_str());
}

// False when the volume can't be read.
static bool list_volume(int volume) {
    // Printed before loading, so that a volume that can't be read is listed too.
    kov_printf("  volume %ws  %s\n", get_vols_title(volume).c_str(), get_vols_file_name(volume).c_str());
    if (!load_new_volume_data(get_vols_file_name(volume))) {
        kov_fprintf(stderr, "%s\n", get_volume_error().c_str());
        return false;
    }
    list_pages();
    list_references(volume);
    return true;
}

static bool list_product(const product_entry &product) {
    kov_printf("product %s  %ws\n", product.name.c_str(), product.title.c_str());
    // make_volume_list gets no product as an argument, so the current one must be set before the
    // volumes are counted.
    set_current_product(product.name);
    bool is_sound = true;
    // The &= below calls list_volume whatever came before, so one bad volume doesn't hide those
    // after it.
    for (int volume = 0; volume < make_volume_list(); volume++)
        is_sound &= list_volume(volume);
    return is_sound;
}

int main(int argc, char **argv) {
    if (argc > 2 || (argc == 2 && argv[1][0] == '-')) {
        std::fputs(usage, stderr);
        return 2;
    }
    // Must come before the first request for products. The 1 replaces a value that the environment
    // already has, so the argument wins.
    if (argc == 2) setenv("KOV_DOCS", argv[1], 1);
    set_cur_lang();
    if (get_product_list().empty()) {
        std::fputs("There is no product in this documentation.\n", stderr);
        return 2;
    }
    bool is_sound = true;
    std::set<std::string> listed; // several roots may hold the same product
    // insert reports false in second for a name that is already in the set, so the first entry
    // with a name is listed and later ones are skipped.
    for (const product_entry &product : get_product_list())
        if (listed.insert(product.name).second) is_sound &= list_product(product);
    return is_sound ? 0 : 1;
}
