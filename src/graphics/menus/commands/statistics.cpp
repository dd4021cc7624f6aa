#include "graphics/menus/commands/statistics.h"

#include "base/formatter.h"
#include "base/text_conversions.h"
#include "files/search/search_components.h"
#include "files/vzo/file_io.h"
#include "files/vzo/name_parser.h"
#include "graphics/menus.h"
#include "graphics/menus/access.h"

namespace {

constexpr wchar_t file_component[] = L"menumgr_statistic_filename";

void write_menu(KovFile *file, int menu) {
    for (int i = 0; i < items_count_of_menu(menu); i++)
        if (const int count = statistics_of_menu_item(menu, i))
            vzo_fprintf(file, " %-20ws%-20ws%d\n", key_text_of_menu(menu), key_text_of_menu_item(menu, i), count);
}

} // namespace

int incr_statistics_of_menu_item(int menu, int item) {
    if (item_access_type_of_menu(menu) == no_access_menu) return menu; // whose values have no state of their own
    if (menu >= 0 && item >= 0) set_statistics_of_menu_item(menu, item, statistics_of_menu_item(menu, item) + 1);
    return menu;
}

int set_menu_statistics_filename(const wchar_t *file) {
    return kov_search_component_set(file_component, file) != nullptr;
}

int write_statistics(int value) {
    const wchar_t *name = kov_search_get_path(file_component);
    if (!name || !*name) return value;
    KovFile file;
    if (vzo_parse_to_kov_file(&file, to_narrow(name).c_str()) || vzo_fopen(&file, vzo_own_version, "w")) {
        kov_printf("Cannot open output file.");
        return value;
    }
    vzo_fputs(&file, "    PICKED BUTTONS\n");
    for (int menu = 0; menu < number_of_menus(); menu++)
        write_menu(&file, menu);
    if (vzo_close(&file)) kov_printf("Cannot write the menu statistics to %ws.\n", name);
    return value;
}
