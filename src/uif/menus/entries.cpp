#include "uif/menus/entries.h"

#include "base/text_conversions.h"
#include "uif/appearance.h"
#include "uif/attributes.h"
#include "uif/component_life.h"
#include "uif/entities.h"
#include "uif/texts.h"
#include "uif/vocabulary.h"
#include "uif/xp_menus.h"

#include <algorithm>

uif_component *_uif_add_btn_to_menu_low(uif_component *menu, const menu_entry &entry) {
    wchar_t *label = copy_of_ws(uif_xlate_wstr(entry.label));
    _uif_validate_mnemonic(menu, entry.class_id, to_wide(entry.name).c_str(), &label, nullptr);
    std::vector<uif_attr> attributes;
    if (label) attributes.push_back(attr(attribute::label, label));
    if (entry.help_text) attributes.push_back(attr(attribute::help_text, uif_xlate_wstr(entry.help_text)));
    uif_component *button = nullptr;
    kovuif_component_add(menu, entry.name, entry.class_id, attributes.data(), static_cast<int>(attributes.size()),
                         nullptr, &button);
    rlsmem(label);
    if (!button) return nullptr;
    _uif_setup_component_fonts(button);
    _uif_id_set_uif_defined(button, 1);
    if (entry.class_id == component_class::popup_defer) uif_add_elipses_to_label_of(button);
    return button;
}

void add_separator_once(uif_component *menu, const char *name) {
    uif_component *separator = nullptr;
    if (find_child(menu, name)) return;
    kovuif_component_add(menu, name, component_class::separator, nullptr, 0, nullptr, &separator);
    _uif_id_set_uif_defined(separator, 1);
    _uif_create_menu_subcomponent(separator, menu);
}

void show_menu_entry(uif_component *entry, bool shown) {
    if (!entry) return;
    if (shown) entry->visibility = 1;
    XpMenuElementVisible(entry, shown);
    if (!shown) entry->visibility = 0;
}

int _uif_menu_cont_vis_user_el(const uif_component *menu) {
    return std::ranges::any_of(children_of(menu), [](const uif_component *entry) { return !entry->uif_defined; });
}
