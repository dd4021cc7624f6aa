#include "uif/resources/colors.h"

#include "base/wide_strings.h"
#include "uif/appearance.h"
#include "uif/attributes.h"
#include "uif/defaults.h"
#include "uif/warning.h"
#include "uif/xp_drawing.h"

#include <algorithm>
#include <string>
#include <vector>

namespace {

struct uif_color_entry {
    int kind;
    std::wstring name;
    uif_rgb rgb;
    int *pixel; // null until it is allocated
};

struct {
    std::vector<uif_color_entry> colors; // a colour's number is its place
    bool is_locked;                      // pixels are allocated once
} table;

uif_color_entry *entry_of(int color) {
    return color >= 0 && color < static_cast<int>(table.colors.size()) ? &table.colors[color] : nullptr;
}

void allocate(int color) {
    uif_color_entry *const entry = entry_of(color);
    if (!entry)
        uif_warning(warning_type::warning, "Invalid color id %d\n", color);
    else if (!entry->pixel && !XpAllocColor(entry->kind, entry->name.c_str(), entry->rgb.data(), &entry->pixel))
        uif_warning(warning_type::warning, "Unable to allocate color %ws\n", entry->name.c_str());
}

int add_color(const wchar_t *value) {
    uif_rgb rgb{};
    if (*value == L'#' && _uif_color_process_rgb(value, &rgb)) {
        const int color = _uif_color_add(color_kind::rgb, value, rgb);
        if (color >= 0) return color;
    }
    return _uif_color_add(color_kind::name, value, rgb);
}

const number_pair *default_colors(int color_resource) {
    const auto defaults = uifGetDefaultsFor(all_classes);
    const auto found = std::ranges::find(defaults, color_resource, &uif_attr::id);
    return found == defaults.end() ? nullptr : attr_value<const number_pair *>(*found);
}

} // namespace

void _uif_initialize_colors() {
    table.colors.clear();
    table.is_locked = false;
}

int _uif_color_id(const wchar_t *name) {
    const auto found = std::ranges::find_if(
        table.colors, [&](const uif_color_entry &color) { return wu_strcmp(color.name.c_str(), name) == 0; });
    return found == table.colors.end() ? -1 : static_cast<int>(found - table.colors.begin());
}

int _uif_color_add(int kind, const wchar_t *name, const uif_rgb &rgb) {
    if (table.is_locked) {
        uif_warning(warning_type::warning, "Color database is locked\n");
        return -1;
    }
    if (kind == color_kind::rgb && std::ranges::max(rgb) > 100) {
        uif_warning(warning_type::warning, "Invalid RGB (%d,%d,%d) for color %ws\n", rgb[0], rgb[1], rgb[2], name);
        return -1;
    }
    if (const int known = _uif_color_id(name); known >= 0) return known;
    table.colors.push_back({kind, name, rgb, nullptr});
    return static_cast<int>(table.colors.size()) - 1;
}

int _uif_color_process_rgb(const wchar_t *text, uif_rgb *rgb) {
    const std::wstring_view digits = text;
    if (digits.size() != 10 || digits.find_first_not_of(L"0123456789", 1) != digits.npos) {
        uif_warning(warning_type::warning, "Invalid rgb specification %ws\n", text);
        return 0;
    }
    for (int i = 0; i < 3; i++)
        (*rgb)[i] = std::stoi(std::wstring(digits.substr(1 + 3 * i, 3)));
    return 1;
}

int _uif_process_color_definition(const wchar_t *keyword, const wchar_t *value, number_pair *colors) {
    const bool is_foreground = wu_strcmp_s(keyword, "foreground") == 0;
    if (!is_foreground && wu_strcmp_s(keyword, "background") != 0) {
        uif_warning(warning_type::warning, "Invalid resource value %ws\n", keyword);
        return 0;
    }
    const int color = add_color(value);
    if (color < 0) {
        uif_warning(warning_type::warning, "Invalid color value %ws\n", value);
        return 0;
    }
    (is_foreground ? colors->first : colors->second) = color;
    return 1;
}

void _uif_color_allocate() {
    for (const uif_default &value : uifGetDefaultsFor(all_classes)) {
        if (value.id < attribute::default_color || value.id > attribute::window_color) continue;
        const auto *const colors = attr_value<const number_pair *>(value);
        allocate(colors->first);
        allocate(colors->second);
    }
    table.is_locked = true;
}

int *_uif_color_get_dependent_data(int color) {
    const uif_color_entry *const entry = entry_of(color);
    return entry ? entry->pixel : nullptr;
}

void _uif_color_res_type(int color_resource, int *foreground, int *background) {
    const number_pair *colors = default_colors(color_resource);
    if (!colors) colors = default_colors(attribute::default_color);
    *foreground = colors ? colors->first : -1;
    *background = colors ? colors->second : -1;
}

void _uif_setup_component_colors(uif_component *component) {
    const uif_component *const window = component->top_window ? component->top_window : component;
    int of_window = attribute::window_color, of_input = attribute::input_color;
    switch (window->class_id) {
    case component_class::main:
    case component_class::menu_bar:
    case component_class::menu:
        of_window = of_input = attribute::menu_color;
        break;
    case component_class::tool_bar:
        of_window = of_input = attribute::tool_bar_color;
    }
    _uif_color_res_type(of_window, &component->foreground, &component->background);
    _uif_color_res_type(of_input, &component->input_foreground, &component->input_background);
}
