#include "base/formatter.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "uif/appearance.h"
#include "uif/attributes.h"
#include "uif/components.h"
#include "uif/defaults.h"
#include "uif/texts.h"
#include "uif/warning.h"
#include "uif/xp_drawing.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

namespace {

const wchar_t *default_of_all_classes(int font) {
    const auto defaults = uifGetDefaultsFor(all_classes);
    const auto found = std::ranges::find(defaults, font, &uif_attr::id);
    return found == defaults.end() ? nullptr : attr_value<const wchar_t *>(*found);
}

struct font_use {
    int id;
    const char *undefined, *not_found;
};
constexpr font_use label_font = {
    attribute::label_font,
    "No Label Font Defined",
    "Failed to find label font for component %s",
};
constexpr font_use user_font = {
    attribute::user_font,
    "No User Font Defined",
    "Failed to find user font for component %s",
};
constexpr font_use menu_font = {
    attribute::menu_font,
    "No Menu Font Defined",
    "Failed to find menu font for component %s",
};

void report_undefined(const font_use &font) {
    static bool is_reported[attribute::user_font + 1];
    if (!std::exchange(is_reported[font.id], true)) uif_warning(warning_type::error, font.undefined);
}

// Gives the component a default font as its font for a use.
void set_font(uif_component *component, int use, const font_use &font) {
    const wchar_t *const name = _uifGetDefFontFromDatabase(font.id);
    if (!name) {
        report_undefined(font);
        uif_warning(warning_type::warning, font.not_found, component->name);
        return;
    }
    uif_attr *const present = _uif_id_find_resource(component, use);
    if (!present) {
        uif_add_xar_arg(&component->resources, use, copy_of_ws(name));
        return;
    }
    uif_warning(warning_type::warning, "Font 0x%X set in resource file for %s over-riding %ws by default %ws", use,
                component->name, attr_value<wchar_t *>(*present), name);
    free_resource_item(present);
    present->value = to_word(copy_of_ws(name));
}

bool is_in_menus(const uif_component *parent) {
    const int class_id = _uif_id_type_component(parent);
    return class_id == component_class::main || class_id == component_class::menu_bar ||
           class_id == component_class::menu;
}

} // namespace

const wchar_t *_uifGetDefFontFromDatabase(int font) {
    if (font < attribute::label_font || font > attribute::user_font) return nullptr;
    const wchar_t *const name = default_of_all_classes(font);
    return name ? name : default_of_all_classes(attribute::default_font);
}

void _uif_setup_component_fonts(uif_component *component) {
    set_font(component, attribute::label_font, label_font);
    set_font(component, attribute::user_font, is_in_menus(component->parent) ? menu_font : user_font);
    if (component->class_id == component_class::main || component->class_id == component_class::menu)
        set_font(component, attribute::menu_font, menu_font);
}

XmFontList _uif_get_font_by_name(const wchar_t *name) {
    static std::unordered_map<std::string, XmFontList> loaded; // by the name in lower case
    const std::string narrow = to_narrow(name);
    std::string key = narrow;
    convert_to_lower(narrow.c_str(), key.data());
    const auto found = loaded.find(key);
    if (found != loaded.end()) return found->second;
    const XmFontList fonts = XpGetFontByNameStr(narrow.c_str());
    if (fonts) loaded.emplace(key, fonts);
    return fonts;
}

XmFontList _uif_extract_font_list(int font, const uif_attr *attributes, int n) {
    const wchar_t *name = nullptr;
    for (const uif_attr &attribute : std::span(attributes, n))
        if ((attribute.id & ~inherited_attribute) == font) name = attr_value<const wchar_t *>(attribute);
    if (!name || wu_strcmp_s(name, "System") == 0) return nullptr;
    const XmFontList fonts = _uif_get_font_by_name(name);
    if (!fonts) uif_warning(warning_type::error, "Could not load font %ws", name);
    return fonts;
}

void PrintBestFonts() {
    kov_printf("\nBest Fonts from Database\n");
    if (auto name = _uifGetDefFontFromDatabase(attribute::user_font)) kov_printf("Best User Font: %ws\n", name);
    if (auto name = _uifGetDefFontFromDatabase(attribute::menu_font)) kov_printf("Best Menu Font: %ws\n", name);
    if (auto name = _uifGetDefFontFromDatabase(attribute::label_font)) kov_printf("Best Label Font: %ws\n", name);
}
