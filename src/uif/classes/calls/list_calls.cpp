// Lists, option buttons and the lines of texts that an application names.
#include "uif/calls.h"
#include "uif/class_operations.h"
#include "uif/classes/component_access.h"
#include "uif/classes/file_texts.h"

#include <span>
#include <vector>

// Gives null after a warning when the component is missing or isn't a list. The complaint is a
// format that gets the component first and the window second, as in "%s@%s"; a complaint without
// places for them is printed as it stands.
static uif_component *find_list(const char *window, const char *component, const char *complaint) {
    uif_component *list = live_component(window, component, {component_class::list});
    if (!list) uif_warning(warning_type::error, complaint, component, window);
    return list;
}

// A negative count means a file of words.
static int set_texts(const char *window, const char *component, int count, const void *strings,
                     std::vector<uif_attr> attributes) {
    // Added behind the caller's attributes, because uif_manage_text goes by the last file_mode it
    // meets, so words win here over a mode that the caller gave. Of the negative counts only -1
    // gets through there; -2 and below are refused.
    if (count < 0) attributes.push_back(attr(attribute::file_mode, file_mode::words));
    return uif_manage_text(window, component, 1, count, strings, attributes.data(), attributes.size());
}

int uif_list_set_entries(const char *window, const char *component, int count, const void *strings,
                         uif_attr *attributes, int n) {
    if (!find_list(window, component, "uif_list_set_entries: tried to set entries on wrong component type"))
        return uif_refused;
    // The attributes are copied into a vector, so the caller's array stays as it was when
    // set_texts adds to it.
    return set_texts(window, component, count, strings, {attributes, attributes + n});
}

int uif_list_append_entries(const char *window, const char *component, int count, const void *strings,
                            uif_attr *attributes, int n) {
    if (!find_list(window, component, "uif_list_append_entries: tried to set entries on wrong component type"))
        return uif_refused;
    // Appending is what sets this call apart from uif_list_set_entries, so an append attribute
    // from the caller is dropped. With append 0 and one other attribute given, the list gets
    // append 1 and that other one.
    std::vector<uif_attr> appending = {attr(attribute::append, 1)};
    for (const uif_attr &given : std::span(attributes, n))
        if (given.id != attribute::append) appending.push_back(given);
    return set_texts(window, component, count, strings, std::move(appending));
}

int uif_set_option_list(const char *window, const char *component, int count, int selection, const void *strings,
                        uif_attr *attributes, int n) {
    std::vector<uif_attr> selecting(attributes, attributes + n);
    // The attribute carries the address of the parameter, not its value, which holds as long as
    // this call runs. There is no class check here: uif_manage_text looks the component up and
    // warns when it is missing.
    selecting.push_back(attr(attribute::default_option, &selection));
    return set_texts(window, component, count, strings, std::move(selecting));
}

int uif_list_set_selections(const char *window, const char *component, wchar_t **names, int count) {
    // A count of 0 isn't refused here; it goes on to _uif_set_list_selections with the names.
    if (count < 0) {
        uif_warning(warning_type::error, "List Set Selections: No items to set in %s@%s", component, window);
        return uif_refused;
    }
    uif_component *list = find_list(window, component, "List Set Selections: Invalid list %s@%s");
    return list ? _uif_set_list_selections(list, names, count) : uif_refused;
}

// Null when nothing can be asked.
static const list_selection *selection_of(uif_component *list) {
    // A null list is allowed, so that the result of find_list can be passed straight in. The
    // selection isn't copied here; the callers copy what they hand out.
    list_selection *selection = nullptr;
    return list && get_attribute(list, attribute::value, &selection) ? selection : nullptr;
}

static wchar_t *item_of(uif_component *component, int index) {
    // The attribute holds the address of query, so the inquiry leaves its answer in query.result.
    // That stays null when the inquiry stores nothing, and the callers have to check for it.
    item_query query{0, index, nullptr};
    uif_attr inquiry = attr(attribute::item_at, &query);
    uif_id_inquire_component(component, &inquiry, 1);
    return query.result;
}

int uif_list_get_selections(const char *window, const char *component, int **positions) {
    // The positions handed out live in this vector: they hold until the next call, for whatever
    // list, and the caller must not free them.
    static std::vector<int> selected;
    const list_selection *selection = selection_of(
        find_list(window, component, "uif_list_get_selections: tried to get selections from wrong component type"));
    // -1 tells that there was no list or no selection to ask, while 0 is a list in which nothing
    // is selected.
    if (!selection) return -1;
    selected.assign(selection->positions, selection->positions + selection->count);
    if (positions) *positions = selected.data();
    return selection->count;
}

int uif_list_get_selected_items(const char *window, const char *component, wchar_t ***items) {
    static std::vector<std::wstring> texts;
    static std::vector<wchar_t *> selected;
    uif_component *list =
        find_list(window, component, "uif_list_get_selected_items: tried to get selections from wrong component type");
    const list_selection *selection = selection_of(list);
    if (!selection) return -1;
    texts.clear();
    // All texts are gathered before the first address is taken. Adding to the vector can move its
    // strings, and a short string carries its characters along, so addresses taken in this loop
    // could go stale.
    for (int position : std::span(selection->positions, selection->count)) {
        const wchar_t *item = item_of(list, position);
        // An item without text becomes an empty one instead of being left out, so that entry i
        // here belongs to entry i of uif_list_get_selections.
        texts.emplace_back(item ? item : L"");
    }
    selected.clear();
    for (std::wstring &text : texts)
        selected.push_back(text.data());
    if (items) *items = selected.data();
    return selected.size();
}

int uif_get_option_selection(const char *window, const char *component, int *index, wchar_t **name) {
    uif_component *button = live_component(window, component, {component_class::option_button});
    if (!button) {
        uif_warning(warning_type::error,
                    "Tried to get option list information on component which wasn't option list - %s:%s .", window,
                    component);
        return uif_refused;
    }
    uif_callback_info *selection = nullptr;
    if (!get_attribute(button, attribute::value, &selection) || !selection) return uif_refused;
    const auto *choice = static_cast<option_choice *>(selection->call_data);
    // Both answers are stored before the index is judged. With an index of -1 the caller finds -1
    // in *index and still gets uif_refused, with a warning. The name is handed out as a pointer
    // and not copied.
    if (index) *index = choice->index;
    if (name) *name = choice->name;
    if (choice->index >= 0) return 0;
    uif_warning(warning_type::warning, "No selection in option menu %s:%s .", window, component);
    return uif_refused;
}

int uif_set_selection_policy(const char *window, const char *component, int policy) {
    uif_component *found = live_component(
        window, component,
        {component_class::list, component_class::input_table, component_class::tree, component_class::graph});
    if (!found) {
        uif_warning(warning_type::warning, "Warning: uif_set_selection_policy: Invalid component (%s,%s)", window,
                    component);
        return uif_refused;
    }
    // This lets through 0, 1, 2 and 4.
    if (policy < 0 || policy > 4 || policy == 3) {
        uif_warning(warning_type::warning,
                    "Warning: uif_set_selection_policy: Invalid selection policy %d requested for (%s,%s)", policy,
                    window, component);
        return uif_refused;
    }
    return set_attributes(found, {attr(attribute::set_selection_policy, policy)});
}

wchar_t *uif_get_line(const char *window, const char *component, int index) {
    // Holds the text handed out, until the next call overwrites it.
    static std::wstring line;
    uif_component *found = live_component(window, component);
    const wchar_t *text = found ? item_of(found, index) : nullptr;
    if (!text) return nullptr;
    // Items of lists and option buttons are given as they are; the text of other classes first
    // goes through value_to_give.
    const bool is_item = found->class_id == component_class::list || found->class_id == component_class::option_button;
    line = is_item ? text : value_to_give(found, text);
    return line.data();
}

int uif_line_count(const char *window, const char *component, uif_attr *attributes, int n) {
    int count = -1;
    std::vector<uif_attr> inquiry;
    for (const uif_attr &given : std::span(attributes, n))
        if (given.id == attribute::cell_reference)
            inquiry = {attr(attribute::cell, attr_value<const cell_place *>(given))};
    inquiry.push_back(attr(attribute::line_count, &count));
    uif_inquire_component(window, component, component_db::instances, inquiry.data(), inquiry.size());
    // Still -1 when the inquiry stored no count.
    return count;
}
