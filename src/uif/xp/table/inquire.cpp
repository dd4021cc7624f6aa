/*
 * Answers what the application asks about a table. The attributes of one call are taken in their
 * order, and each is looked up by its id among the rules, whose function writes the answer where
 * the attribute says. The functions share one inquiry, so a cell that one attribute names holds
 * for those behind it until another cell is named. What fails makes the result 0, but the
 * attributes after it are answered all the same.
 */
#include "uif/attribute_values.h"
#include "uif/warning.h"
#include "uif/xp/table/cells.h"
#include "uif/xp/table/reports.h"
#include "uif/xp/table/text_lines.h"

#include <algorithm>
#include <optional>
#include <span>

namespace {
// Lives as long as one call of XpTableInquire, so a cell that is named in one call doesn't carry
// over to the next.
struct inquiry {
    xp_table &table;
    std::optional<cell_place> cell; // which the attributes behind attribute::cell mean
    // False without a cell as well as for one outside the table; answer_line_count tells the two
    // apart.
    bool is_about_cell() const { return cell && has_cell(table, *cell); }
};

// The function answers whether there was an answer.
struct attribute_rule {
    int id;
    bool (*answer)(inquiry &, const uif_attr &asked);
};
} // namespace

// The place is taken over unchecked. The functions that use it check it, so a wrong cell fails
// there and not here.
static bool choose_cell(inquiry &about, const uif_attr &asked) {
    about.cell = *attr_value<const cell_place *>(asked);
    return true;
}

// Without a valid cell the caller gets a null pointer, besides the failure.
static bool answer_value(inquiry &about, const uif_attr &asked) {
    attr_answer<const wchar_t *>(asked, about.is_about_cell() ? cell_value(about.table, *about.cell).c_str() : nullptr);
    return about.is_about_cell();
}

static bool answer_line(inquiry &about, const uif_attr &asked) {
    static std::wstring line; // until the next inquiry
    auto *const query = attr_value<line_query *>(asked);
    query->found = 0;
    if (!about.is_about_cell()) return false;
    int number = 0;
    for_each_line(cell_value(about.table, *about.cell), [&](std::wstring_view text) {
        if (number++ != query->line) return;
        line = text;
        query->text = line.data();
        query->found = 1;
    });
    return true;
}

// Has two meanings: with a cell named before, the lines in its text; with none, the rows of the
// table. A cell that is named but isn't there gets a warning instead of the number of rows.
static bool answer_line_count(inquiry &about, const uif_attr &asked) {
    if (about.cell && !about.is_about_cell()) {
        uif_warning(warning_type::warning, "table: Invalid co-ordinate: (%d,%d)", about.cell->row, about.cell->column);
        return false;
    }
    attr_answer<int>(asked, about.cell ? line_count(cell_value(about.table, *about.cell)) : about.table.rows.size());
    return true;
}

static bool answer_headers(inquiry &about, const uif_attr &asked) {
    static std::vector<std::wstring> headers; // until the next inquiry
    headers.clear();
    for (const table_column &column : about.table.columns)
        headers.push_back(column.header);
    attr_answer<const std::vector<std::wstring> *>(asked, &headers);
    return true;
}

// Does not depend on attribute::cell. The place is checked against the table before its value is
// read.
static bool answer_edited_cell(inquiry &about, const uif_attr &asked) {
    const cell_place *const cell = xp_edited_cell(&about.table);
    if (!cell || !has_cell(about.table, *cell)) return false;
    *attr_value<table_edit *>(asked) = {*cell, cell_value(about.table, *cell).c_str()};
    return true;
}

static bool refuse_changed_lines(inquiry &, const uif_attr &) {
    uif_warning(warning_type::warning, "Table: UIF*ModLNumAttr not available");
    return false;
}

// Numbers and pointers that are just there.
template <class T, auto get> static bool answer(inquiry &about, const uif_attr &asked) {
    // As get is a template argument, the lambdas below need no captures and each use becomes a
    // plain function that fits attribute_rule.
    attr_answer<T>(asked, get(about.table));
    return true;
}

static int cell_count(const xp_table &table) {
    return static_cast<int>(table.rows.size() * table.columns.size());
}

static constexpr attribute_rule rules[] = {
    {attribute::cell, choose_cell},
    {attribute::value, answer_value},
    {attribute::cell_line, answer_line},
    {attribute::last_line, refuse_changed_lines},
    {attribute::first_changed_line, refuse_changed_lines},
    {attribute::last_changed_line, refuse_changed_lines},
    {attribute::line_count, answer_line_count},
    {table_attribute::all_headers, answer_headers},
    {table_attribute::edited_cell, answer_edited_cell},
    {attribute::string_count, answer<int, cell_count>},
    {attribute::actual_columns, answer<int, [](const xp_table &table) { return table.columns.size(); }>},
    {attribute::row_count, answer<int, [](const xp_table &table) { return table.rows.size(); }>},
    {attribute::locked_columns, answer<int, [](const xp_table &table) { return table.locked_columns; }>},
    {attribute::selected_pairs, answer<const table_cells *, [](xp_table &table) { return &table.selected.cells(); }>},
    {attribute::modified_cells, answer<const table_cells *, [](xp_table &table) { return &table.modified.cells(); }>},
    {table_attribute::active_cell, answer<const cell_place *, [](const xp_table &) { return xp_activated_cell(); }>},
    {attribute::focus_component, answer<Widget, [](const xp_table &table) { return table.focus_gadget; }>},
};

// Gives 1 when every attribute was answered. An empty list gives 0, and so does a component
// without a table, for which nothing is written.
int XpTableInquire(uif_component *component, Widget, uif_attr *attributes, int n) {
    const auto *const data = class_data_of<TableData>(component);
    if (!data || !data->xp_table) return 0;
    inquiry about{*data->xp_table, {}};
    int result = n > 0;
    for (const uif_attr &asked : std::span(attributes, n)) {
        const auto rule = std::ranges::find(rules, asked.id, &attribute_rule::id);
        if (rule == std::end(rules) || !rule->answer(about, asked)) result = 0;
    }
    return result;
}
