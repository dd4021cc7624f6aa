/*
 * Finds, checks and places the '&' that marks the mnemonic in a menu label. _uif_add_mnemonic is
 * the full path: for Japanese it may borrow the mnemonic of the English half, then it cuts the
 * label down to the half that is shown and hands it to _uif_validate_mnemonic. That one prefers a
 * mark in the label to a mnemonic given apart, and compares it with the labels of the siblings.
 * Labels change through the caller's pointer, since a new block can replace the old one.
 */
#include "uif/resources/mnemonics.h"

#include "base/language.h"
#include "base/memory_blocks.h"
#include "base/wide_strings.h"
#include "files/messages/bilingual_text.h"
#include "uif/attributes.h"
#include "uif/components.h"
#include "uif/text_files.h"
#include "uif/texts.h"
#include "uif/warning.h"

#include <cwctype>
#include <string>

namespace {

// "&&" is no mark, both characters belong to the label.
const wchar_t *find_mark(const wchar_t *text) {
    // In "A&&B&C" the pair is skipped and the '&' before C is found. A single '&' at the end is a
    // mark too, with nothing behind it.
    while ((text = std::wcschr(text, L'&')) && text[1] == L'&')
        text += 2;
    return text;
}

bool can_be_mnemonic(wchar_t character) {
    return std::iswalnum(character);
}

// All marks are counted, but only the first character is kept. "&Save &As" has two marks and is
// not valid; a mark at the end leaves the character 0, which can_be_mnemonic refuses.
struct inline_mnemonic {
    int marks = 0;
    wchar_t character = 0; // behind the first mark

    explicit inline_mnemonic(const wchar_t *label) {
        for (const wchar_t *mark = find_mark(label); mark; mark = find_mark(mark + 1))
            if (marks++ == 0) character = mark[1];
    }
    bool is_valid() const { return marks == 1 && can_be_mnemonic(character); }
};

// The label's character that is to be marked: as given, else in its other case. Null when it has neither.
const wchar_t *find_character(const wchar_t *label, wchar_t character) {
    if (const wchar_t *found = std::wcschr(label, character)) return found;
    const wchar_t upper = std::towupper(character);
    return std::wcschr(label, character == upper ? std::towlower(character) : upper);
}

template <class... Arguments> int refuse(const char *format, const Arguments &...arguments) {
    uif_warning(warning_type::error, format, arguments...);
    return 0;
}

// The old label is released before the copy is made, so text must hold characters of its own, and
// the label must be a block that rlsmem can release.
void replace_label(wchar_t **label, const std::wstring &text) {
    rlsmem(*label);
    *label = copy_of_ws(text.c_str());
}

// Japanese labels show the Latin letter behind the text: "Open(&O)...".
void append_mnemonic(wchar_t **label, const wchar_t *mnemonic) {
    std::wstring text = *label;
    // The dots stay last: "Open..." has 7 characters, so "(&O)" goes in at 4.
    const std::size_t end = text.ends_with(L"...") ? text.size() - 3 : text.size();
    replace_label(label, text.insert(end, std::wstring(L"(&") + mnemonic + L")"));
}

int place_mnemonic(wchar_t **label, const wchar_t *mnemonic, const wchar_t *name) {
    // "Open" with the mnemonic "p" becomes "O&pen".
    if (const wchar_t *place = find_character(*label, *mnemonic)) {
        replace_label(label, std::wstring(*label).insert(place - *label, L"&"));
        return 1;
    }
    if (get_language() != language_japanese)
        return refuse("Label: %ws, does not contain mnemonic: %ws, for component: %ws", *label, mnemonic, name);
    append_mnemonic(label, mnemonic);
    return 1;
}

// Case makes no difference, and siblings without a valid mark are passed over. A component whose
// marked label is already stored among the children would find itself.
bool is_in_use(const uif_component *parent, wchar_t mnemonic) {
    for (const uif_component *const sibling : children_of(parent)) {
        const auto *const label = word_as<const wchar_t *>(_uif_id_get_resource_last(sibling, attribute::label));
        if (!label) continue;
        const inline_mnemonic other(label);
        if (other.is_valid() && std::towupper(other.character) == std::towupper(mnemonic)) return true;
    }
    return false;
}

// The mnemonic of the English side, for a translation that has none of its own.
std::wstring mnemonic_of_english(const wchar_t *label) {
    // Both halves are released here. The inline_mnemonic keeps a count and a character, no
    // pointer, so it can outlive its text. An empty result means that there is nothing to borrow.
    wchar_t *const translation = kov_get_after_bar_low(label, only_after_bar);
    const bool has_own = translation && inline_mnemonic(translation).is_valid();
    rlsmem(translation);
    if (has_own) return {};
    wchar_t *const english = kov_get_after_bar_low(label, before_bar);
    const inline_mnemonic found(english);
    rlsmem(english);
    return found.is_valid() ? std::wstring(1, found.character) : std::wstring();
}

} // namespace

int _uif_can_have_mnemonic(const uif_component *parent, int class_id) {
    const int parent_class = _uif_id_type_component(parent);
    // The range relies on the order of the component_class values: whatever lies between these two
    // counts as a button.
    const bool is_button = (class_id >= component_class::push_button && class_id <= component_class::cascade_button) ||
                           class_id == component_class::popup_button || class_id == component_class::popup_defer;
    return is_button && (parent_class == component_class::menu || parent_class == component_class::menu_bar);
}

// Works in place, as the text can only get shorter. A pair is copied whole: "&Save && Quit"
// becomes "Save && Quit".
wchar_t *uif_remove_mnemonic(wchar_t *label) {
    wchar_t *out = label;
    for (const wchar_t *text = label; *text; text++) {
        if (text[0] == L'&' && text[1] == L'&')
            *out++ = *text++;
        else if (*text == L'&')
            continue;
        *out++ = *text;
    }
    *out = L'\0';
    return label;
}

// The mark is read before the label loses it. Without exactly one good mark the answer is 0 and
// *mnemonic stays untouched, but the marks are gone all the same.
int _uif_get_inline_mnemonic(wchar_t *label, wchar_t *mnemonic) {
    const inline_mnemonic found(label);
    uif_remove_mnemonic(label);
    if (!found.is_valid()) return 0;
    *mnemonic = found.character;
    return 1;
}

int _uif_validate_mnemonic(const uif_component *parent, int class_id, const wchar_t *name, wchar_t **label,
                           const wchar_t *mnemonic) {
    if (!*label) return 0;
    // Outside menus a missing mnemonic is right and gives 1; marks in the label are not looked at.
    if (!_uif_can_have_mnemonic(parent, class_id))
        return !mnemonic || refuse("Invalid mnemonic: %ws, for component: %ws (only valid in menus)", mnemonic, name);

    const inline_mnemonic found(*label);
    const wchar_t in_label[] = {found.character, L'\0'};
    // Taking out two marks leaves room for a mnemonic given apart. If the first mark stands before
    // an unusable character, the next check still refuses.
    if (!found.is_valid()) uif_remove_mnemonic(*label);
    if (found.marks > 0 && !can_be_mnemonic(found.character))
        return refuse("Invalid mnemonic: %ws, for component: %ws (must be letter or number)", in_label, name);
    if (found.marks > 1) uif_warning(warning_type::warning, "Multiple in-line mnemonic for component: %ws", name);
    if (found.is_valid() && mnemonic)
        uif_warning(warning_type::warning, "Mnemonic defined in-line and explicitly for component: %ws", name);

    // The mark in the label wins over the argument, and both kinds then pass the same test among
    // the siblings.
    if (found.is_valid()) mnemonic = in_label;
    if (!mnemonic) return refuse("No mnemonic for component: %ws (must have mnemonic in menu)", name);
    if (is_in_use(parent, *mnemonic)) {
        uif_remove_mnemonic(*label);
        return refuse("Mnemonic: %ws, for component: %ws, not unique in menu", mnemonic, name);
    }
    return found.is_valid() || place_mnemonic(label, mnemonic, name);
}

int _uif_add_mnemonic(const uif_component *parent, int class_id, const wchar_t *name, wchar_t **label,
                      const wchar_t *mnemonic) {
    if (kovuif_get_vbar_pref() == whole_text) return 1;
    // Declared out here because mnemonic may point into it until the return. It is filled before
    // the label is cut, while both halves are still there.
    std::wstring of_english;
    if (get_language() == language_japanese && !mnemonic) {
        of_english = mnemonic_of_english(*label);
        if (!of_english.empty()) mnemonic = of_english.c_str();
    }
    wchar_t *const shown = kovuif_get_after_bar(*label);
    rlsmem(*label);
    *label = shown;
    // The error before this one says what is wrong; this one adds the line.
    return _uif_validate_mnemonic(parent, class_id, name, label, mnemonic) ||
           refuse("Error in definition of mnemonic on line: %d", get_line_num());
}
