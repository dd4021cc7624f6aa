#include "uif/xp/windows/position.h"

#include "base/scanner.h"
#include "uif/attribute_values.h"
#include "uif/warning.h"

#include <algorithm>
#include <span>

std::optional<std::string> xp_position_of_text(const wchar_t *text, int screen_width, int screen_height) {
    char across = 0, down = 0;
    int x = 0, y = 0;
    const auto is_sign = [](char c) { return c == '+' || c == '-'; };
    if (!text || kov_wsscanf(text, "%c%d%c%d", &across, &x, &down, &y) != 4) return {};
    if (!is_sign(across) || !is_sign(down)) return {};
    return across + std::to_string(std::clamp(x, 0, 100) * screen_width / 100) + down +
           std::to_string(std::clamp(y, 0, 100) * screen_height / 100);
}

void xp_read_position(const uif_attr &attribute, int screen_width, int screen_height, std::string *position) {
    const auto place = xp_position_of_text(attr_value<const wchar_t *>(attribute), screen_width, screen_height);
    if (place)
        *position = *place;
    else
        uif_warning(warning_type::warning, "Invalid position string");
}

std::string xp_shell_geometry(const uif_attr *attributes, int n, int screen_width, int screen_height) {
    int percent = 75, aspect = 100 * screen_height / screen_width;
    std::string position;
    for (const uif_attr &attribute : std::span(attributes, static_cast<std::size_t>(n))) {
        const int value = attr_value<int>(attribute);
        if (attribute.id == attribute::screen_size && value >= 1 && value <= 100) percent = value;
        if (attribute.id == attribute::aspect_ratio && value > 0) aspect = value;
        if (attribute.id == attribute::position) xp_read_position(attribute, screen_width, screen_height, &position);
    }
    const double width = screen_width * percent / 100.0, height = width * aspect / 100.0;
    return std::to_string(static_cast<int>(width)) + 'x' + std::to_string(static_cast<int>(height)) + position;
}
