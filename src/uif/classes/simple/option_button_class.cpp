// Option buttons: a button that shows the selected one of a list of options, and the list when it is pressed.
#include "base/growable_array.h"
#include "uif/attribute_values.h"
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/classes/class_record.h"
#include "uif/classes/component_access.h"
#include "uif/classes/file_texts.h"
#include "uif/classes/item_texts.h"
#include "uif/classes/simple/option_selection.h"
#include "uif/xp_controls.h"
#include "uif/xp_drawing.h"

#include <optional>

// Inherited attributes count as well.
static int plain_id(const uif_attr &attribute) {
    return attribute.id & ~inherited_attribute;
}

namespace {

// What an attribute list says about the options and the selected one. The options come first, wherever they stand in
// the list.
struct option_change {
    std::optional<wchar_t **> labelled_names, items; // growable arrays
    wchar_t **lines = nullptr, **line_labels = nullptr;
    int line_count = -1;
    option_request selection;
    bool selects = false;
    bool creating = false; // then the value is a name from a resource file, else an option_choice

    bool take(const uif_attr &given);
    bool change_options(const uif_component *component, OptionButtonData *options) const;
};

bool option_change::take(const uif_attr &given) {
    const int id = plain_id(given);
    switch (id) {
    case attribute::items:
        items = attr_value<wchar_t **>(given);
        return true;
    case attribute::item_list:
        labelled_names = attr_value<wchar_t **>(given);
        return true;
    case attribute::lines:
        lines = attr_value<wchar_t **>(given);
        return true;
    case attribute::line_count:
        line_count = attr_value<int>(given);
        return true;
    case attribute::item_labels:
        line_labels = attr_value<wchar_t **>(given);
        return true;
    case attribute::value:
        if (creating) {
            selection.name = attr_value<wchar_t *>(given);
            break;
        }
        [[fallthrough]];
    case attribute::replayed_selection:
        selection.choice = attr_value<option_choice *>(given);
        selection.replayed = id == attribute::replayed_selection;
        break;
    case attribute::selected_item:
        selection.name = attr_value<wchar_t *>(given);
        break;
    case attribute::default_option:
        if (const int *index = attr_value<int *>(given)) selection.index = *index;
        break;
    default:
        return false;
    }
    return selects = true;
}

bool option_change::change_options(const uif_component *component, OptionButtonData *options) const {
    if (labelled_names) {
        const labelled_items pairs = split_labelled_items(xar_elements(*labelled_names), "option_menu");
        set_options(component, options, pairs.items, pairs.labels.data());
    } else if (items) {
        set_options(component, options, xar_elements(*items), nullptr);
    } else if (lines || line_count >= 0) {
        if (line_count > 0 && !lines)
            uif_warning(warning_type::warning, "Warning: Option Menu (%s,%s): count with no names",
                        window_name_of(component), component->name);
        set_options(component, options, std::span(lines, lines && line_count > 0 ? line_count : 0), line_labels);
    } else {
        return false;
    }
    return true;
}

} // namespace

static void take_count(int *field, const uif_attr &given, int least, const char *complaint,
                       const uif_component *component) {
    const int value = attr_value<int>(given);
    if (value < least)
        uif_warning(warning_type::warning, complaint, window_name_of(component), component->name, value);
    else
        *field = value;
}

Widget _uifOptionButtonCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    auto *options = new_class_data<OptionButtonData>(component);
    const wchar_t *label = L"";
    int label_position = attribute::label_to_left;
    option_change change;
    change.creating = true;
    std::vector<uif_attr> rest;
    for (const uif_attr &given : std::span(attributes, n)) {
        const int id = plain_id(given);
        switch (id) {
        case attribute::label:
            label = attr_value<wchar_t *>(given);
            break;
        case attribute::visible_item_count:
            take_count(&options->visible_items, given, 1,
                       "Warning: OptionButton (%s,%s) given %d visible items (must be > 0)", component);
            break;
        case attribute::columns:
            take_count(&options->columns, given, 0, "Warning: OptionButton (%s,%s) given Columns=%d (must be >= 0)",
                       component);
            break;
        case attribute::label_above:
        case attribute::label_to_left:
        case attribute::label_to_right:
        case attribute::label_below:
        case attribute::no_label:
            label_position = id;
            break;
        case attribute::label_font:
        case attribute::user_font:
        case attribute::menu_font:
            break;
        default:
            if (!change.take(given)) rest.push_back(given);
        }
    }
    change.change_options(component, options);
    select_option(options, change.selection);
    return XpCreateOptionMenu(parent, name, component, XpExtractFontList(attribute::user_font, attributes, n),
                              XpExtractFontList(attribute::label_font, attributes, n), label_position, label,
                              rest.data(), rest.size());
}

int _uifOptionButtonModify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    auto *options = class_data_of<OptionButtonData>(component);
    if (!options) return 0;
    int result = 1;
    option_change change;
    std::vector<uif_attr> rest;
    for (const uif_attr &given : std::span(attributes, n)) {
        switch (plain_id(given)) {
        case attribute::label:
            result &= XpOptionButtonSetLabel(widget, attr_value<wchar_t *>(given));
            break;
        case attribute::sensitive:
            result &= XpOptionButtonSetSensitive(widget, attr_value<int>(given));
            break;
        default:
            if (!change.take(given)) rest.push_back(given);
        }
    }
    if (change.change_options(component, options) || change.selects) {
        select_option(options, change.selection);
        result &= XpOptionButtonUpdateOptions(options, widget);
    }
    return result & XpOptionMenuModify(component, widget, rest.data(), rest.size());
}

// A reader of the value gets the selection as a callback would.
static uif_callback_info *selection_info(uif_component *component, OptionButtonData *options) {
    static option_choice choice;
    static uif_callback_info info;
    choice = {options->selection, options->selection < 0 ? nullptr : options->names[options->selection].data()};
    info = {component, -1, &choice};
    return &info;
}

static number_pair *selection_list(const OptionButtonData &options) {
    static number_pair *list = nullptr;
    if (options.selection < 0) return nullptr;
    xar_alloc_or_resize(&list, 1, 1);
    list[0] = {0, options.selection};
    return list;
}

// The label belongs to who asks.
static void answer_label(uif_component *component, OptionButtonData *options, item_query *query) {
    answer_item(options->labels, query);
    if (query->result)
        query->result = _uif_convert_file_resource(component, query->result, file_text::value, file_text::to_generic);
}

int _uifOptionButtonInquire(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    auto *options = class_data_of<OptionButtonData>(component);
    if (!options) return 0;
    int result = 1;
    for (uif_attr &asked : std::span(attributes, n)) {
        if (!asked.value) {
            uif_warning(warning_type::error, "Error: option_menu (%s,%s): inquire with NULL pointer",
                        window_name_of(component), component->name);
            result = 0;
            continue;
        }
        switch (plain_id(asked)) {
        case attribute::value:
            attr_answer<uif_callback_info *>(asked, selection_info(component, options));
            break;
        case attribute::selected_cells:
            attr_answer<number_pair *>(asked, selection_list(*options));
            break;
        case attribute::item_at:
            answer_item(options->names, attr_value<item_query *>(asked));
            break;
        case attribute::line_count:
            attr_answer<int>(asked, options->names.size());
            break;
        case attribute::option_label:
            answer_label(component, options, attr_value<item_query *>(asked));
            break;
        default:
            result &= XpOptionMenuInquire(component, widget, &asked, 1);
        }
    }
    return result;
}

int _uifOptionButtonManage(Widget widget, uif_component *) {
    return XpManageOptionmenu(widget);
}

int _uifOptionButtonUnmanage(Widget widget, uif_component *) {
    return XpUnmanageOptionmenu(widget);
}

int _uifOptionButtonDestroy(Widget widget, uif_component *component) {
    const int result = XpDestroyOptionMenu(widget);
    delete_class_data<OptionButtonData>(component);
    return result;
}

void _uifOptionButtonSelectCB(uif_component *component, int index) {
    auto *options = class_data_of<OptionButtonData>(component);
    if (!options || index < 0 || index >= static_cast<int>(options->names.size())) return;
    options->selection = options->highlighted = index;
    // The callbacks may replace the options.
    std::wstring name = options->names[index];
    option_choice choice{index, name.data()};
    uif_id_callback(component, reason::option_pick, &choice);
}

void _uifOptionButtonMapCB(uif_component *component) {
    uif_id_callback(component, reason::activate, nullptr);
}
