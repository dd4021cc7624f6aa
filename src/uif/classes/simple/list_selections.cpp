/*
 * Turns a requested selection, given by names, positions or both, into the positions of items in a
 * list and passes these to the Xp layer. Each entry is resolved by name or by position, depending
 * on what the selection holds and on the age of a replayed trail. Entries that match nothing or
 * repeat an item are reported and dropped while the others still count. Choosing an item by its
 * first letter is separate and works on the labels instead.
 */
#include "uif/classes/simple/list_selections.h"

#include "base/text_codec.h"
#include "uif/class_operations.h"
#include "uif/classes/component_access.h"
#include "uif/classes/item_texts.h"
#include "uif/texts.h"
#include "uif/trail.h"
#include "uif/xp_controls.h"

#include <algorithm>
#include <cwctype>
#include <string_view>
#include <unordered_map>

int item_of_name(const ListData &list, const wchar_t *name) {
    return place_of_name(list.items, name);
}

// Old trails say the position of an item, newer ones its name.
static bool says_position(const list_selection &selection, bool replayed) {
    if (!selection.names) return true;
    return replayed && selection.positions && replayed_trail_version() <= 2;
}

namespace {
// Where each item stands; of several with one name the first. So selecting all of a long list takes no time. An index
// doesn't pay for a few.
class item_positions {
public:
    item_positions(const ListData &items_of, int wanted) : list(items_of) {
        // For 8 or fewer the index stays empty, which tells of() to search the list directly.
        if (wanted <= 8) return;
        // emplace doesn't replace an existing entry, which is why the first of equal names stays.
        // The keys are views of the list's own strings, so the items must not change while the
        // index is in use.
        for (std::size_t i = 0; i < list.items.size(); i++)
            positions.emplace(list.items[i], i);
    }
    int of(const wchar_t *name) const {
        if (positions.empty()) return item_of_name(list, name);
        return find_by_name(name, [&](const std::wstring &wanted) {
            const auto found = positions.find(wanted);
            return found == positions.end() ? -1 : found->second;
        });
    }

private:
    const ListData &list;
    std::unordered_map<std::wstring_view, int> positions;
};
} // namespace

// Trails tell items of one name apart by their positions.
static bool stands_at(const ListData &list, int position, const wchar_t *name) {
    return position >= 0 && position < static_cast<int>(list.items.size()) && list.items[position] == name;
}

// The item that entry i means, -1 for none; the other half of the entry is filled in.
static int resolve(ListData &list, const item_positions &known, const list_selection &selection, int i,
                   bool by_position, bool replayed) {
    if (by_position) {
        // The position comes from outside and is checked before it is used as an index.
        const int position = selection.positions[i];
        if (position < 0 || position >= static_cast<int>(list.items.size())) return -1;
        // The name points into the list's own string, so it holds only until the items change.
        // Though the selection is const, its arrays belong to the caller and are written to.
        if (selection.names) selection.names[i] = list.items[position].data();
        return position;
    }
    // With items a, b, a and a replayed entry of position 2 and name a, this gives 2, where the
    // search by name would give 0.
    if (replayed && selection.positions && stands_at(list, selection.positions[i], selection.names[i]))
        return selection.positions[i];
    const int position = known.of(selection.names[i]);
    if (position >= 0 && selection.positions) selection.positions[i] = position;
    return position;
}

// No value means that the request is refused as a whole. An empty vector is a valid answer that
// selects nothing.
std::optional<std::vector<int>> items_to_select(ListData &list, const list_selection &selection, bool replayed) {
    const int type = replayed ? warning_type::trail_error : warning_type::error;
    const int count = std::max(selection.count, 0);
    if (count > 0 && !selection.names && !selection.positions) {
        uif_warning(type, "List selections: NULL selection list");
        return std::nullopt;
    }
    int first = 0;
    if (count > 1 && list.selection_policy != selection_policy::extended) {
        uif_warning(type, "List selections: Too many selections");
        // Only the last entry is kept: of 3 entries the loop below starts at 2.
        first = count - 1;
    }
    const bool by_position = says_position(selection, replayed);
    const item_positions known(list, count);
    std::vector<bool> taken(list.items.size());
    std::vector<int> positions;
    for (int i = first; i < count; i++) {
        // A null name is skipped without a warning.
        if (!by_position && !selection.names[i]) continue;
        const int position = resolve(list, known, selection, i, by_position, replayed);
        // An item may be named twice, or once by each of two entries that lead to the same place.
        // It is selected once, and the second entry is reported as a duplicate.
        if (position >= 0 && !taken[position]) {
            taken[position] = true;
            positions.push_back(position);
            continue;
        }
        const wchar_t *name = by_position ? itowstr(selection.positions[i]) : selection.names[i];
        uif_warning(type,
                    position < 0 ? "List selections: Invalid selection (%ws)"
                                 : "List selections: Duplicate selection (%ws)",
                    name);
    }
    return positions;
}

int ListSetSelections(ListData *list, list_selection *selection, bool replayed) {
    const auto positions = items_to_select(*list, *selection, replayed);
    // A refused request gives 0 and leaves the present selection alone.
    return positions ? XpListSetSelections(list, positions->data(), positions->size()) : 0;
}

int _uif_set_list_selections(uif_component *component, wchar_t **names, int count) {
    if (count < 0) return uif_refused;
    // Without positions the entries are resolved by name, and no positions are written back.
    list_selection selection{count, names, nullptr};
    return set_attributes(component, {attr(attribute::value, &selection)});
}

int _uifListKeyToIndex(const ListData *list, int current, wchar_t character) {
    const int count = list ? list->labels.size() : 0;
    for (int step = 1; step <= count; step++) {
        // The search starts after the current item and wraps round, coming to the current one
        // last. With 4 labels and current 2 it tries 3, 0, 1 and 2. A negative current starts at
        // 0. An empty list never gets here, so the remainder is never taken by 0.
        const int index = (std::max(current, -1) + step) % count;
        const std::wstring &label = list->labels[index];
        if (!label.empty() && std::towlower(label[0]) == std::towlower(character)) return index;
    }
    return -1;
}
