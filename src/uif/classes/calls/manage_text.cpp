// Fills text-like components: with the strings that an application has, or with those of a file.
#include "uif/calls.h"
#include "uif/classes/calls/text_file.h"
#include "uif/classes/component_access.h"
#include "uif/classes/file_texts.h"
#include "uif/classes/item_texts.h"
#include "uif/table_calls.h"

#include <list>

// Counted in characters without the closing null: a text of 8192 passes whole, one of 8193 loses
// its last character.
constexpr int longest_text = 8192;

// The application's strings; those that are too long are cut, and their beginnings stand in cut. Null stays null.
static std::vector<wchar_t *> checked_texts(std::span<wchar_t *const> strings, std::list<std::wstring> *cut) {
    std::vector<wchar_t *> texts(strings.begin(), strings.end());
    for (wchar_t *&text : texts) {
        // The search for the end stops after 8193 characters, which is enough to tell that a text
        // is too long without walking through all of it.
        if (!text || wcsnlen(text, longest_text + 1) <= longest_text) continue;
        // A list keeps its strings in place when more are added, so the addresses put into texts
        // stay good. In a vector a second long text could move the first.
        text = cut->emplace_back(text, longest_text).data();
        uif_warning(warning_type::warning, "uif_manage_text: String suspiciously long (len>%d); truncated:\n%ws",
                    longest_text, text);
    }
    return texts;
}

static std::vector<wchar_t *> addresses_of(std::vector<std::wstring> &texts) {
    // The addresses lead into the strings of texts, which must neither change nor go away while
    // they are in use.
    std::vector<wchar_t *> addresses;
    for (std::wstring &text : texts)
        addresses.push_back(text.data());
    return addresses;
}

// The attributes are a copy of the caller's, with the lines and their number added at the end. The
// lines themselves are only pointed to and must last until the component has been modified.
static int set_lines(uif_component *component, std::vector<uif_attr> attributes, const std::vector<wchar_t *> &lines) {
    attributes.push_back(attr(attribute::lines, lines.data()));
    attributes.push_back(attr(attribute::line_count, lines.size()));
    return uif_id_modify_component(component, attributes.data(), attributes.size()) ? uif_done : uif_refused;
}

static int set_shown_lines(uif_component *component, std::vector<uif_attr> attributes, std::vector<wchar_t *> lines) {
    // Owns the converted texts until set_lines is done. Null lines are skipped and stay null, so
    // the number of lines doesn't change.
    std::list<std::wstring> shown;
    for (wchar_t *&line : lines)
        if (line) line = shown.emplace_back(text_to_show(component, line, file_text::value)).data();
    return set_lines(component, std::move(attributes), lines);
}

// In a file each item is followed by its label.
static int set_file_items(uif_component *component, std::vector<uif_attr> attributes,
                          const std::vector<wchar_t *> &texts) {
    const bool is_list = component->class_id == component_class::list;
    // The attributes point into pairs, so it has to outlive set_lines.
    const labelled_items pairs = split_labelled_items(texts, is_list ? "List" : "option_menu");
    attributes.push_back(attr(attribute::item_labels, pairs.labels.data()));
    return set_lines(component, std::move(attributes), pairs.items);
}

int uif_manage_text(const char *window, const char *component, int editable, int count, const void *strings,
                    uif_attr *attributes, int n) {
    // With -1, strings is the name of a file as char; otherwise it is an array of count pointers
    // to wide texts.
    const bool from_file = count == -1;
    int mode = file_mode::lines;
    std::vector<uif_attr> rest;
    for (const uif_attr &given : std::span(attributes, n)) {
        // The file mode is meant for the reader of the file and is kept from the component. The
        // last one given counts, and without one the file is read by lines.
        if (given.id == attribute::file_mode)
            mode = attr_value<int>(given);
        else
            rest.push_back(given);
    }
    rest.push_back(attr(attribute::text_editable, editable));

    uif_component *found = live_component(window, component);
    if (!found) {
        uif_warning(warning_type::warning, "uif_manage_text: component (%s,%s) not found", window, component);
        return uif_refused;
    }
    if (count < -1) return uif_refused;

    // These own what texts points to: file_texts the contents of a file, cut the shortened texts.
    // They stand outside the branches because texts is still used in the switch below.
    std::vector<std::wstring> file_texts;
    std::list<std::wstring> cut;
    std::vector<wchar_t *> texts;
    if (from_file) {
        file_texts = _uif_read_text_file(static_cast<const char *>(strings), mode);
        texts = addresses_of(file_texts);
    } else if (strings) {
        // With null strings texts stays empty whatever count says, so a list is set to 0 lines;
        // only tables make use of count in that case.
        texts = checked_texts(std::span(static_cast<wchar_t *const *>(strings), count), &cut);
    }
    switch (found->class_id) {
    case component_class::option_button:
    case component_class::list:
        // Only a file has labels between its items; strings from the application are all items.
        return from_file ? set_file_items(found, rest, texts) : set_lines(found, rest, texts);
    case component_class::input_panel:
    case component_class::prompt:
    case component_class::display_panel:
    case component_class::text_area:
        return set_shown_lines(found, rest, texts);
    case component_class::input_table:
        if (!strings && !from_file) texts.resize(count); // new cells without texts
        // The number comes from texts and not from count, which is -1 for a file.
        return uif_table_set_items_low(window, component, static_cast<int>(texts.size()), texts.data(), rest.data(),
                                       static_cast<int>(rest.size()));
    }
    uif_warning(warning_type::warning, "uif_manage_text: component type not supported on (%s,%s)", window, component);
    return uif_refused;
}

static int reset_changed_lines(const char *window, const char *component) {
    uif_attr attributes[] = {attr(attribute::reset_changed_lines, 0)};
    return uif_modify_component(window, component, component_db::instances, attributes, 1) ? uif_done : uif_refused;
}

int uif_text_reset_line_info(const char *window, const char *component) {
    return reset_changed_lines(window, component);
}

int uif_text_reset_modified_lines(const char *window, const char *component) {
    return reset_changed_lines(window, component);
}
