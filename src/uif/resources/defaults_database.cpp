#include "uif/resources/defaults_database.h"

#include "base/growable_array.h"
#include "base/wide_strings.h"
#include "uif/attributes.h"
#include "uif/warning.h"
#include "uif/xp_drawing.h"

#include <algorithm>
#include <map>
#include <vector>

namespace {

std::map<int, std::vector<uif_default>> defaults_of_classes;

bool has_id(std::span<const uif_attr> attributes, int id) {
    return std::ranges::find(attributes, id, &uif_attr::id) != attributes.end();
}

// Fonts and colours come to components in another way (appearance.h).
bool belongs_to_appearance(int id) {
    return (id >= attribute::default_font && id <= attribute::user_font) ||
           (id >= attribute::default_color && id <= attribute::window_color);
}

void append_default(uif_attr **list, const uif_default &value) {
    if (has_id(xar_elements(*list), value.id)) return;
    uif_attr copy;
    copy_resource_item(&value, &copy);
    copy.extra = 0;
    xar_alloc_or_append(list, 1, 4, &copy);
}

} // namespace

int uifInitDfltsDatabase() {
    for (auto &[class_id, defaults] : defaults_of_classes)
        for (uif_default &value : defaults)
            free_resource_item(&value);
    defaults_of_classes.clear();
    return 1;
}

int uifSetDfltPriority(const wchar_t *window_system, const wchar_t *vendor) {
    if (!window_system) return 0;
    if (wu_strcmp_s(window_system, "X") != 0) return -1;
    if (!vendor) return 1;
    const char *const this_vendor = XpServerVendor();
    return this_vendor && wu_strcmp_s(vendor, this_vendor) == 0 ? 2 : -1;
}

void uifAddDfltToDatabase(int class_id, uif_attr attribute, int priority) {
    std::vector<uif_default> &defaults = defaults_of_classes[class_id];
    const auto present = std::ranges::find(defaults, attribute.id, &uif_attr::id);
    if (present == defaults.end()) {
        defaults.push_back({attribute, priority});
        return;
    }
    if (present->priority == priority) uif_warning(warning_type::warning, "Duplicate Default Definition");
    if (present->priority >= priority) {
        free_resource_item(&attribute);
        return;
    }
    free_resource_item(&*present);
    *present = {attribute, priority};
}

std::span<const uif_default> uifGetDefaultsFor(int class_id) {
    const auto found = defaults_of_classes.find(class_id);
    if (found == defaults_of_classes.end()) return {};
    return found->second;
}

void uifDefaultsResMergeOntoHigh(uif_attr **list, std::span<const uif_default> defaults) {
    for (const uif_default &value : defaults)
        append_default(list, value);
}

uif_attr *_uifGetDefaultResources(int class_id) {
    uif_attr *list = nullptr;
    uifDefaultsResMergeOntoHigh(&list, uifGetDefaultsFor(class_id));
    for (const uif_default &value : uifGetDefaultsFor(all_classes))
        if (!belongs_to_appearance(value.id)) append_default(&list, value);
    return list;
}
