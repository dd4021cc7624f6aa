/*
 * Prepares the texts of items and options and finds them again by name or index. Incoming texts
 * are cut to one line, turned into the label to show and given a key, and then replace the old
 * options in one go. Names, labels and keys are parallel: the same index means the same option in
 * all three.
 */
#include "uif/classes/item_texts.h"

#include "base/wide_strings.h"
#include "uif/classes/file_texts.h"
#include "uif/texts.h"
#include "uif/trail.h"
#include "uif/warning.h"

#include <algorithm>
#include <cwctype>

labelled_items split_labelled_items(std::span<wchar_t *const> texts, const char *class_word) {
    if (texts.size() % 2) uif_warning(warning_type::error, "%s: Not enough labels for items", class_word);
    labelled_items result;
    // Stops before an item without a label, so three texts give one pair. The pointers are copied,
    // not the texts.
    for (std::size_t i = 0; i + 1 < texts.size(); i += 2) {
        result.items.push_back(texts[i]);
        result.labels.push_back(texts[i + 1]);
    }
    return result;
}

// Returns 0 for a text of one line, 1 for null, which becomes an empty line, and 2 for a text that
// was cut. A cut line lies in a static buffer that the next cut overwrites, so callers must copy
// it first.
int uif_check_1line_ws(const wchar_t *text, const wchar_t **line) {
    static std::wstring first_line;
    *line = text ? text : L"";
    if (!text) return 1;
    const wchar_t *end = std::wcschr(text, L'\n');
    if (!end) return 0;
    first_line.assign(text, end);
    *line = first_line.c_str();
    return 2;
}

static std::wstring one_line(const wchar_t *text) {
    const wchar_t *line;
    const int result = uif_check_1line_ws(text, &line);
    if (result == 1) uif_warning(warning_type::warning, "option_menu: NULL string");
    if (result == 2) uif_warning(warning_type::warning, "option_menu: illegal embedded <CR>: %ws", text);
    return line;
}

static wchar_t key_of(const std::wstring &label) {
    const auto first = std::ranges::find_if_not(label, [](wchar_t ch) { return std::iswspace(ch); });
    // A blank label has no key and gives a null character.
    return first == label.end() ? L'\0' : wlowercase(*first);
}

void set_options(const uif_component *component, OptionButtonData *options, std::span<wchar_t *const> names,
                 wchar_t *const *labels) {
    // The new texts may be texts of the old options.
    std::vector<std::wstring> new_names, new_labels;
    std::vector<wchar_t> keys;
    for (std::size_t i = 0; i < names.size(); i++) {
        new_names.push_back(one_line(names[i]));
        // Labels, when given, must have as many entries as there are names.
        const std::wstring label = labels ? one_line(labels[i]) : new_names.back();
        new_labels.push_back(text_to_show(component, label.c_str(), file_text::value));
        keys.push_back(key_of(new_labels.back()));
    }
    options->names = std::move(new_names);
    options->labels = std::move(new_labels);
    options->keys = std::move(keys);
    options->selection = options->highlighted = names.empty() ? -1 : 0;
}

int place_of_name(const std::vector<std::wstring> &texts, const wchar_t *name) {
    return find_by_name(name, [&](const std::wstring &wanted) {
        const auto found = std::ranges::find(texts, wanted);
        return found == texts.end() ? -1 : static_cast<int>(found - texts.begin());
    });
}

// Null is answered here and isn't passed on to the search.
int option_of_name(const OptionButtonData &options, const wchar_t *name) {
    return name ? place_of_name(options.names, name) : -1;
}

int replayed_trail_version() {
    int version, number;
    uif_trl_input_versions(&version, &number);
    return version;
}

void answer_item(std::vector<std::wstring> &texts, item_query *query) {
    if (!query) return;
    const bool there = query->selector == 0 && query->index >= 0 && query->index < static_cast<int>(texts.size());
    // Points into the vector's own string, so it holds until that text is changed or removed.
    query->result = there ? texts[query->index].data() : nullptr;
}
