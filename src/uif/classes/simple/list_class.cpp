// Lists: items that the application works with, and the labels under which the user sees them.
#include "base/growable_array.h"
#include "uif/attribute_values.h"
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/classes/class_record.h"
#include "uif/classes/file_texts.h"
#include "uif/classes/item_texts.h"
#include "uif/classes/simple/list_selections.h"
#include "uif/texts.h"
#include "uif/warning.h"
#include "uif/xp_controls.h"
#include "uif/xp_drawing.h"

#include <algorithm>
#include <optional>

constexpr int longest_item = 1024; // with its terminator

// The checked copy is freed here and the text goes on in a string of its own. If there is no copy,
// the item becomes empty but keeps its place, so the positions of the items after it don't shift.
static std::wstring checked_item(const wchar_t *text) {
    wchar_t *copy = _uif_alloc_check_wstr(text, longest_item, 0);
    std::wstring item = copy ? copy : L"";
    relmem(&copy);
    return item;
}

// Labels may be null, as may each of them: then the item itself shows.
static void set_items(ListData *list, std::span<wchar_t *const> items, wchar_t *const *labels, bool append) {
    // The new texts may be those of the old items.
    std::vector<std::wstring> new_items, new_labels;
    for (std::size_t i = 0; i < items.size(); i++) {
        new_items.push_back(checked_item(items[i]));
        // Without a label of its own an item shows its checked text, not the raw one. Only the
        // label is passed through text_to_show, so item and label may differ even then.
        const std::wstring label = labels && labels[i] ? checked_item(labels[i]) : new_items.back();
        new_labels.push_back(text_to_show(list->component, label.c_str(), file_text::value));
    }
    if (!append) {
        list->items.clear();
        list->labels.clear();
    }
    // Items and labels are always added in equal numbers. Other code uses one index for both, so
    // neither may be changed alone.
    std::ranges::move(new_items, std::back_inserter(list->items));
    std::ranges::move(new_labels, std::back_inserter(list->labels));
}

static void set_labelled_items(ListData *list, std::span<wchar_t *const> texts, bool append) {
    // The pairs must stay alive during the call below, which reads the items and labels straight
    // from them.
    const labelled_items pairs = split_labelled_items(texts, "List");
    set_items(list, pairs.items, pairs.labels.data(), append);
}

static void set_label(ListData *list, const wchar_t *label) {
    list->label = label ? label : L"";
}

static void select_default(ListData *list, const wchar_t *name) {
    // The name is compared with the items, not with the labels the user sees. A name that isn't
    // found gives a warning and leaves the selection as it is.
    const int position = item_of_name(*list, name);
    if (position < 0)
        uif_warning(warning_type::warning, "List: Invalid default selection %ws", name);
    else
        XpListSetSelections(list, &position, 1);
}

// Takes the attributes that say how the list looks.
static bool take_layout(ListData *list, const uif_attr &given) {
    switch (given.id) {
    case attribute::visible_item_count:
        list->visible_items = attr_value<int>(given);
        return true;
    case attribute::columns:
        list->columns = attr_value<int>(given);
        return true;
    case attribute::label_above:
    case attribute::label_to_left:
    case attribute::label_to_right:
    case attribute::label_below:
    case attribute::no_label:
        // The attribute's id is itself the stored position, so with several of them in one list
        // the last counts.
        list->label_position = given.id;
        return true;
    // The fonts are only kept out of the remaining attributes here. The label and user fonts were
    // read from the whole list before the loop.
    case attribute::label_font:
    case attribute::user_font:
    case attribute::menu_font:
        return true;
    }
    return false;
}

Widget _uifListCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    auto *list = new_class_data<ListData>(component);
    // Must be set before the loop, because set_items uses it to work out the labels.
    list->component = component;
    list->label_font = XpExtractFontList(attribute::label_font, attributes, n);
    list->user_font = XpExtractFontList(attribute::user_font, attributes, n);
    // Only noted in the loop, as the items may come later in the list. It is looked up once they
    // are all known and shown.
    const wchar_t *selected = nullptr;
    std::vector<uif_attr> rest;
    for (const uif_attr &given : std::span(attributes, n)) {
        if (take_layout(list, given)) continue;
        switch (given.id) {
        case attribute::label:
            set_label(list, attr_value<wchar_t *>(given));
            break;
        case attribute::items:
            set_items(list, xar_elements(attr_value<wchar_t **>(given)), nullptr, false);
            break;
        case attribute::item_list:
            set_labelled_items(list, xar_elements(attr_value<wchar_t **>(given)), false);
            break;
        case attribute::selected_item:
            selected = attr_value<wchar_t *>(given);
            break;
        default:
            rest.push_back(given);
        }
    }
    const Widget widget = XpListCreate(parent, name, component, rest.data(), rest.size());
    if (!widget) return nullptr;
    // The widget has to have the items before one of them can be selected.
    XpListUpdateContents(widget, list);
    if (selected) select_default(list, selected);
    return widget;
}

// An unknown policy is refused with 0, and the list keeps the one it had.
static int set_mode(ListData *list, Widget widget, int policy) {
    if (policy != selection_policy::single && policy != selection_policy::extended &&
        policy != selection_policy::browse) {
        uif_warning(warning_type::warning, "list: invalid selection policy %d", policy);
        return 0;
    }
    list->selection_policy = policy;
    return XpListSetMode(widget, list, policy);
}

namespace {

// What an attribute list says about the items and the selection. The items come first, wherever they stand in the list.
struct list_change {
    // Being optional, these tell an attribute that wasn't given from one given with a null array.
    std::optional<wchar_t **> items, labelled_items; // growable arrays
    wchar_t **lines = nullptr, **line_labels = nullptr;
    // -1 means that no count was given. A count of 0 is a real request, which empties the list
    // unless it appends.
    int line_count = -1;
    bool append = false;
    list_selection *selection = nullptr;
    bool replayed = false;
    const wchar_t *selected_item = nullptr;

    bool take(const uif_attr &given);
    bool change_items(ListData *list) const;
};

// Only notes what was asked and changes nothing yet. If an attribute comes twice, the later one
// counts.
bool list_change::take(const uif_attr &given) {
    switch (given.id) {
    case attribute::items:
        items = attr_value<wchar_t **>(given);
        return true;
    case attribute::item_list:
        labelled_items = attr_value<wchar_t **>(given);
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
    case attribute::append:
        append = attr_value<int>(given);
        return true;
    case attribute::selected_item:
        selected_item = attr_value<wchar_t *>(given);
        return true;
    // Both forms share one place, so the later one in the list wins and sets replayed to match.
    case attribute::value:
    case attribute::replayed_selection:
        selection = attr_value<list_selection *>(given);
        replayed = given.id == attribute::replayed_selection;
        return true;
    }
    return false;
}

// At most one source is used: items before labelled items, and those before lines, which need a
// line count to be looked at. Null lines count as none, so a count of 5 without lines also empties
// a list that isn't appending. The result tells whether the items were set, even to the same
// texts.
bool list_change::change_items(ListData *list) const {
    if (items)
        set_items(list, xar_elements(*items), nullptr, append);
    else if (labelled_items)
        set_labelled_items(list, xar_elements(*labelled_items), append);
    else if (line_count >= 0)
        set_items(list, std::span(lines, lines ? line_count : 0), line_labels, append);
    else
        return false;
    return true;
}

} // namespace

int _uifListModify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    auto *list = class_data_of<ListData>(component);
    if (!list) return 0;
    int result = 1;
    list_change change;
    std::vector<uif_attr> rest;
    for (const uif_attr &given : std::span(attributes, n)) {
        if (change.take(given)) continue;
        if (given.id == attribute::set_selection_policy) {
            // Applied at once, while selections wait until after the loop. A list that sets the
            // extended policy and several selections therefore has the selections judged by the
            // new policy, whatever their order.
            result &= set_mode(list, widget, attr_value<int>(given));
            continue;
        }
        // The label is recorded and also passed on with the rest, so that the widget learns of it
        // too.
        if (given.id == attribute::label) set_label(list, attr_value<wchar_t *>(given));
        rest.push_back(given);
    }
    // The order matters from here on: first the items, then the widget's contents, then the
    // selection, which is looked up among the new items.
    const bool changed = change.change_items(list);
    if (!rest.empty()) XpListModify(component, widget, list, rest.data(), rest.size());
    if (changed || change.selected_item) XpListUpdateContents(widget, list);
    // A selection given this way wins, and selected_item is then not looked at.
    if (change.selection) return ListSetSelections(list, change.selection, change.replayed);
    if (change.selected_item) select_default(list, change.selected_item);
    return result;
}

int _uifListInquire(uif_component *component, Widget, uif_attr *attributes, int n) {
    auto *list = class_data_of<ListData>(component);
    if (!list) return 0;
    // The answer is a pointer to this one record, shared by all lists. It holds until the next
    // inquiry for a value, so callers who need it longer must copy it.
    static list_selection selection;
    for (const uif_attr &asked : std::span(attributes, n)) {
        switch (asked.id) {
        case attribute::value:
            selection.count = XpListGetSelections(list, &selection);
            attr_answer<list_selection *>(asked, &selection);
            break;
        case attribute::item_at:
            answer_item(list->items, attr_value<item_query *>(asked));
            break;
        case attribute::line_count:
            // Counts the items that the list holds, not the rows that are visible.
            attr_answer<int>(asked, list->items.size());
            break;
        case attribute::focus_component:
            attr_answer<Widget>(asked, XpListGetId(list));
            break;
        }
    }
    return 1;
}

int _uifListManage(Widget widget, uif_component *component) {
    auto *list = class_data_of<ListData>(component);
    if (!list) return 0;
    const int result = XpListManage(widget, list);
    // Set whatever the Xp call returned, and only after it, so that the call still sees the former
    // state.
    list->managed = true;
    return result;
}

int _uifListUnmanage(Widget widget, uif_component *component) {
    auto *list = class_data_of<ListData>(component);
    if (!list) return 0;
    const int result = XpListUnmanage(widget, list);
    list->managed = false;
    return result;
}

int _uifListDestroy(Widget widget, uif_component *component) {
    // The Xp layer still needs the record to take the widget down, so it is deleted afterwards.
    const int result = XpListDestroy(widget, class_data_of<ListData>(component));
    delete_class_data<ListData>(component);
    return result;
}

void _uifListSelect_CB(uif_component *list, list_selection *selection) {
    uif_id_callback(list, reason::select, selection);
}

void _uifListActivate_CB(uif_component *list, list_selection *selection) {
    uif_id_callback(list, reason::activate, selection);
}

// Trails name an item by what the application calls it and by what the user sees.
void _uif_get_list_item_and_label(uif_component *component, int index, wchar_t **item, wchar_t **label) {
    *item = *label = nullptr;
    auto *list = class_data_of<ListData>(component);
    // For a bad index both answers stay null, as set above.
    if (!list || index < 0 || index >= static_cast<int>(list->items.size())) return;
    // Static so that the label outlives the call, but only until the next one. The item points
    // into the list itself and holds until the items change.
    static std::wstring given_label;
    given_label = value_to_give(component, list->labels[index].c_str());
    *item = list->items[index].data();
    *label = given_label.data();
}
