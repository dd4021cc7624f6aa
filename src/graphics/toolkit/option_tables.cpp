/*
 * Keeps up to ten tables of options as growable arrays, whose rows are added one at a time. A
 * table exists while its pointer is not null: set_config_table makes it with the first row and
 * free_config_table gives it up. Keywords and values are stored in capitals, which the searches in
 * the rows can count on.
 */
#include "graphics/toolkit/option_tables.h"

#include "base/growable_array.h"
#include "base/text_codec.h"
#include "base/wide_strings.h"

#include <algorithm>
#include <cwchar>
#include <iterator>

namespace {

constexpr int most_tables = 10;
config_table *tables[most_tables];

bool is_table_number(int table) {
    return table >= 0 && table < most_tables;
}

template <std::size_t N> void store_capitals(wchar_t (&out)[N], const char *text) {
    strtows(out, text);
    wcnvrt_to_upper(out, out);
}

} // namespace

bool takes_any_value(const config_table &row) {
    // The first character spares most rows the comparisons. The capitals made in set_config_table
    // leave both markers as they are, and a row that only carries help does not count.
    return row.value[0] == L'#' && (!wstrcmp_s(row.value, free_value) || !wstrcmp_s(row.value, free_value_with_words));
}

config_table *get_config_table(int table) {
    return is_table_number(table) ? tables[table] : nullptr;
}

int allocate_new_config_table() {
    // Begins at 1, as table 0 is the toolkit's own. Nothing is reserved: two calls without a new
    // row between them give the same number.
    const auto found = std::find(std::next(tables), std::end(tables), nullptr);
    return found == std::end(tables) ? -1 : static_cast<int>(found - tables);
}

int free_config_table(int table) {
    if (table < 1 || !is_table_number(table)) return -1;
    xar_free(&tables[table]);
    return 0;
}

int set_config_table(int table, const option_row &row) {
    if (!is_table_number(table)) return -1;
    if (!*row.keyword || !*row.value) return 3;
    // The array may move when it grows, so pointers from get_config_table should not be kept
    // across this call.
    config_table *const added = xar_alloc_or_extend(&tables[table], 1, 10);
    store_capitals(added->keyword, row.keyword);
    store_capitals(added->value, row.value);
    added->code = row.code;
    added->handler = row.handler;
    added->reader = row.reader;
    added->listed = row.listed;
    added->resettable = 1;
    // Only the pointer is stored, so the help text has to outlive the table.
    added->help = row.help;
    return 0;
}

int set_config_table_array(int table, const option_row *rows) {
    int count = 0;
    // Rows that set_config_table refuses are counted too.
    for (; *rows[count].keyword; count++)
        set_config_table(table, rows[count]);
    return count;
}

int modify_cfg_option_load_state(int table, const char *const *keywords, int count, int listed) {
    // Goes through all rows, since a keyword has one for each of its values.
    for (config_table &row : xar_elements(get_config_table(table)))
        for (int i = 0; i < count; i++)
            if (wu_strcmp_s(row.keyword, keywords[i]) == 0) row.listed = listed;
    return table;
}
