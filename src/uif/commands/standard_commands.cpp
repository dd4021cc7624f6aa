#include "uif/commands/standard_commands.h"

#include "base/narrow_strings.h"
#include "base/text_conversions.h"
#include "uif/attributes.h"
#include "uif/entities.h"
#include "uif/xp_windows.h"

namespace {

uif_word cascade_windows(uif_word, uif_word, uif_callback_info *) {
    XpWmCascadeClients();
    return 1;
}

uif_word tile_windows(uif_word, uif_word, uif_callback_info *) {
    XpWmTileClients();
    return 1;
}

uif_word arrange_icons(uif_word, uif_word, uif_callback_info *) {
    XpWmArrangeIcons();
    return 1;
}

constexpr struct {
    const char *name;
    uif_callback_fn function;
} standard_commands[] = {
    {"WindowCascade", cascade_windows},
    {"WindowTile", tile_windows},
    {"WindowArrange", arrange_icons},
};

} // namespace

uif_callback_fn standard_command_function(const char *name) {
    for (const auto &command : standard_commands)
        if (u_strcmp(command.name, name) == 0) return command.function;
    return nullptr;
}

int _uif_is_std_command(const char *name) {
    return standard_command_function(name) != nullptr;
}

void _uif_add_std_commands(uif_component *entity) {
    for (const auto &command : standard_commands) {
        const std::wstring label = to_wide(command.name);
        const uif_attr attributes[] = {attr(attribute::label, label.c_str())};
        kovuif_component_add(entity, command.name, component_class::push_button, attributes, 1);
    }
}

void _uif_add_std_cmd_callbacks() {
    for (const auto &command : standard_commands)
        uif_set_callback("commands", command.name, command.function);
}
