#include "uif/vocabulary.h"

#include "base/formatter.h"
#include "uif/attributes.h"
#include "uif/resources/vocabulary_table.h"
#include "uif/resources/word_order.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

namespace {

using row_index = std::vector<const uif_resource_row *>;

bool can_be_named(const uif_resource_row &row) {
    return *row.name && *row.name != ' ';
}

// Where rows have a name or an id in common, the first one stands first.
const row_index &rows_by_name() {
    static const row_index index = [] {
        row_index rows;
        for (const uif_resource_row &row : uif_resource_table())
            if (can_be_named(row)) rows.push_back(&row);
        std::ranges::stable_sort(rows, [](auto *a, auto *b) { return u_strcmp(a->name, b->name) < 0; });
        return rows;
    }();
    return index;
}

constexpr int highest_id = attribute::start_mapped;

// For each id the place of its first row, counted from 1; 0 for none.
using row_numbers = std::array<std::uint8_t, highest_id + 1>;

const row_numbers &rows_by_id() {
    static const row_numbers index = [] {
        row_numbers places{};
        const auto rows = uif_resource_table();
        for (std::size_t place = rows.size(); place > 0; place--)
            places[rows[place - 1].id] = static_cast<std::uint8_t>(place);
        return places;
    }();
    return index;
}

} // namespace

const uif_resource_row *uif_resource_row_of(int id) {
    id &= ~inherited_attribute;
    if (id < 0 || id > highest_id) return nullptr;
    const int place = rows_by_id()[id];
    return place ? &uif_resource_table()[place - 1] : nullptr;
}

int kovuif_res_type_from_ws(const wchar_t *name, int *value_type) {
    std::wstring_view word = name;
    const bool is_inherited = word.ends_with(L'*');
    if (is_inherited) word.remove_suffix(1);
    const uif_resource_row *const row = find_word(rows_by_name(), word);
    if (!row) return -1;
    if (value_type) *value_type = row->value_type;
    return row->id | (is_inherited ? inherited_attribute : 0);
}

uif_text_converter kovuif_res_ws_cvtr_of(int id) {
    const uif_resource_row *const row = uif_resource_row_of(id);
    return row ? row->converter : nullptr;
}

int kovuif_res_val_type_from_res_type(int id) {
    const uif_resource_row *const row = uif_resource_row_of(id);
    return row ? row->value_type : -1;
}

int kovuif_res_name_from_res_type(narrow_destination name, int id) {
    const uif_resource_row *const row = uif_resource_row_of(id);
    if (!row) return 0;
    kov_sprintf(name, "%s", row->id == attribute::mnemonic ? "Accelerator" : row->name);
    return 1;
}
