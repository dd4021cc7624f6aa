/*
 * Applies a list of attributes to a table: for each one, in the order given, a rule is looked up
 * whose function changes the table or notes something for the rest of the call. An attribute that
 * chooses a cell, a column position or a count of texts therefore has to stand before those that
 * use it. New headers and the new current cell wait until the list is through, and attributes
 * without a rule are handed on together to Xp_standard_modify. Then the table is updated on the
 * screen, and the target cell is entered and shown. As callbacks can close the window on the way,
 * a watch is asked after each attribute and after entering the cell.
 */
#include "base/growable_array.h"
#include "uif/attribute_values.h"
#include "uif/components/component_watch.h"
#include "uif/warning.h"
#include "uif/xp/table/cells.h"
#include "uif/xp/table/drawing.h"
#include "uif/xp/table/editors.h"
#include "uif/xp/table/input.h"
#include "uif/xp/table/layout.h"
#include "uif/xp/table/reports.h"
#include "uif/xp/table/user_selection.h"
#include "uif/xp/table/view.h"
#include "uif/xp_classes.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <span>
#include <utility>

namespace {
// One call, whose attributes are taken in order.
struct modification {
    xp_table *table;
    // Counted before the first attribute is applied, so that texts without a chosen cell begin in
    // the first row that this call adds: with 3 rows before, that is row 3.
    int rows_before;
    cell_place cell; // which the attributes behind attribute::cell mean; row -1 for none
    // While this is 0, set_texts does nothing, so the count has to stand before the texts.
    int text_count = 0;
    int column = -1; // where columns come or go
    // Belongs to the caller and is read when the number of columns is set.
    const wchar_t *const *inserted = nullptr;
    // There is room for one: a later attribute with headers replaces what an earlier one has
    // noted.
    std::function<void()> set_headers{};      // these come last, since the columns may still change
    std::optional<table_navigation> target{}; // the new current cell; it's there when all is done
    // Once this is 0 it stays 0, but the attributes that follow are still applied.
    int result = 1;

    // Refuses one attribute.
    template <class... Arguments> void refuse(int type, const char *message, const Arguments &...arguments) {
        uif_warning(type, message, arguments...);
        result = 0;
    }
};
} // namespace

// A table without a label drops the text, and the call doesn't fail for it.
static void set_label(modification &change, const uif_attr &given) {
    if (change.table->label) xp_set_string(change.table->label, XmNlabelString, attr_value<const wchar_t *>(given));
}

// --- cells ---

static void choose_cell(modification &change, const uif_attr &given) {
    // A null takes the choice back, so that texts after it go to the new rows again.
    const auto *const cell = attr_value<const cell_place *>(given);
    change.cell = cell ? *cell : cell_place{};
}

// What the user has typed in the cell is gone then, and there is no edit to report.
static void replace_value(xp_table *table, cell_place cell, const wchar_t *text) {
    // The flag is about the current cell alone. When another cell gets a value, what the user is
    // typing must stay pending.
    if (cell == xp_current_cell(*table)) table->is_changed = false;
    set_cell_value(table, cell, text);
}

// Needs a cell chosen earlier in the list. A cell that isn't there is refused even if the text is
// null, while a null text for an existing cell changes nothing and marks nothing.
static void set_value(modification &change, const uif_attr &given) {
    const auto *const text = attr_value<const wchar_t *>(given);
    if (!has_cell(*change.table, change.cell))
        return change.refuse(warning_type::error, "Modify Invalid cell in table %d %d\n", change.cell.column,
                             change.cell.row);
    if (!text) return;
    replace_value(change.table, change.cell, text);
    // A single value counts as modified, unlike those that set_texts fills in.
    change.table->modified.add(change.cell);
}

static void set_text_count(modification &change, const uif_attr &given) {
    change.text_count = attr_value<int>(given);
}

// From the chosen cell on, or else those of new rows.
static void set_texts(modification &change, const uif_attr &given) {
    const auto *const texts = attr_value<const wchar_t *const *>(given);
    xp_table *const table = change.table;
    const int columns = static_cast<int>(table->columns.size());
    // Without a chosen cell the rows must have been added earlier in the list; otherwise the row
    // rows_before doesn't exist and the loop ends before its first text.
    cell_place cell = change.cell.row < 0 ? cell_place{change.rows_before, 0} : change.cell;
    // Ends at the first cell that isn't there, so texts beyond the last row are dropped without a
    // warning.
    for (int i = 0; texts && i < change.text_count && has_cell(*table, cell); i++) {
        replace_value(table, cell, texts[i]);
        // Fills row by row: with 3 columns, {4, 2} is followed by {5, 0}.
        cell = cell.column + 1 < columns ? cell_place{cell.row, cell.column + 1} : cell_place{cell.row + 1, 0};
    }
}

// As if the user had typed what is in the cell. The choice of an option is an edit of its own.
static void mark_modified(modification &change, const uif_attr &) {
    xp_table *const table = change.table;
    // A missing cell fails the call, but without a warning, unlike in set_value.
    if (!has_cell(*table, change.cell)) {
        change.result = 0;
        return;
    }
    table->modified.add(change.cell);
    // For the current cell this also settles whether typed text is pending: true in a text column,
    // false in one of another kind.
    if (change.cell == xp_current_cell(*table))
        table->is_changed = table->columns[change.cell.column].kind == column_kind::text;
}

// The attribute's value doesn't matter. Because the order counts, a value set later in the same
// call is marked again.
static void forget_modified(modification &change, const uif_attr &) {
    change.table->modified.clear();
}

// --- rows, columns and their sizes ---

// What the user does with the cells just now ends: they may be others afterwards, or gone.
static void interrupt_user(xp_table *table) {
    // The drag ends without the old selection coming back, which only xp_cancel_drag does. Drags
    // and editors of other tables go on, since both functions compare the table first.
    xp_end_drag(table);
    // Text in an open editor isn't taken over.
    xp_close_editor(table);
}

static void set_rows(modification &change, const uif_attr &given) {
    const int count = std::max(attr_value<int>(given), 0);
    // The same number of rows leaves a drag or an open editor alone.
    if (std::cmp_not_equal(count, change.table->rows.size())) interrupt_user(change.table);
    // The row of the chosen cell goes along, or -1 if none has been chosen before this attribute.
    set_row_count(change.table, count, change.cell.row);
}

static void set_columns(modification &change, const uif_attr &given) {
    const int count = attr_value<int>(given);
    // A negative number is ignored here, whereas set_rows takes it as 0.
    if (count < 0) return;
    if (std::cmp_not_equal(count, change.table->columns.size())) interrupt_user(change.table);
    // Position and texts must have been given earlier in the list; otherwise they are -1 and null.
    set_column_count(change.table, count, change.column, change.inserted);
}

static void set_column_position(modification &change, const uif_attr &given) {
    change.column = attr_value<int>(given);
}
static void set_inserted_texts(modification &change, const uif_attr &given) {
    change.inserted = attr_value<const wchar_t *const *>(given);
}

static void set_locked_columns(modification &change, const uif_attr &given) {
    // A negative number counts as 0.
    change.table->locked_columns = std::max(attr_value<int>(given), 0);
    // Only the placing has to be done again; the mark for measuring stays as it is.
    change.table->is_placed = false;
}

static void set_kinds(modification &change, const uif_attr &given) {
    if (const auto *const types = attr_value<const std::vector<table_column_type> *>(given))
        set_column_types(change.table, *types);
}

// Measures nothing itself. It resets the lines of the rows and their count, so that no row passes
// for measured any longer.
static void measure_all(xp_table *table) {
    for (table_row &row : table->rows)
        row.lines = 0;
    table->measured_rows = 0;
}

static void set_default_cell(modification &change, const uif_attr &given) {
    const auto *const size = attr_value<const number_pair *>(given);
    if (!size) return;
    // Neither number may fall below 1: {0, 5} becomes {1, 5}.
    change.table->default_cell = {std::max(size->first, 1), std::max(size->second, 1)};
    measure_all(change.table);
}

static void set_row_heights(modification &change, const uif_attr &given) {
    // A table with has_size set keeps its heights, and the call doesn't fail for it.
    if (change.table->has_size) return;
    // The new list replaces the old one, so rows that it doesn't name lose their heights. Its rows
    // count from 1 and those of the table from 0: {3, 0} gives row 2 a height of 1, the least
    // there is.
    change.table->row_heights.clear();
    for (const auto &[row, lines] : xar_elements(attr_value<number_pair *>(given)))
        change.table->row_heights[row - 1] = std::max(lines, 1);
    measure_all(change.table);
}

static void set_grid(modification &change, const uif_attr &given) {
    change.table->grid = given.value != 0;
    // The grid counts as 1 when it is on: characters 13 high give 13 + 1 + 2 * 2 = 18, and 17
    // without it.
    change.table->line_height = change.table->character_height + change.table->grid + 2 * cell_margin;
    measure_all(change.table);
}

// Only takes the mark away, whatever the value; the update at the end of the call follows later.
static void relayout(modification &change, const uif_attr &) {
    change.table->is_measured = false;
}

// --- headers ---

// Those that came with the table stay.
static void set_headers(xp_table *table, std::span<const wchar_t *const> texts, bool replaces_all) {
    for (std::size_t i = 0; i < table->columns.size(); i++) {
        table_column &column = table->columns[i];
        // With 2 texts for 4 columns, columns 2 and 3 are emptied if the texts replace all, and
        // else keep their headers. Texts beyond the last column are ignored.
        if (column.header_stays || (i >= texts.size() && !replaces_all)) continue;
        // A null among the texts empties its header in both cases.
        column.header = i < texts.size() && texts[i] ? texts[i] : L"";
    }
    // A new header can need more room or less, so both marks go.
    table->is_measured = table->is_placed = false;
}

static void set_header_texts(modification &change, const uif_attr &given) {
    if (const auto *const texts = attr_value<const wchar_t *const *>(given))
        change.set_headers = [table = change.table, texts] {
            // The columns are counted when this runs, so the caller's array needs a text for each
            // column that there is at the end of the list, not at this attribute. It has to last
            // until then.
            set_headers(table, {texts, table->columns.size()}, true);
        };
}

static void set_header_list(modification &change, const uif_attr &given) {
    if (wchar_t **const texts = attr_value<wchar_t **>(given))
        change.set_headers = [table = change.table, all = xar_elements(texts)] {
            // Here the array knows its own length, so it may be shorter than the columns; the
            // headers left over are emptied.
            set_headers(table, {all.data(), all.size()}, true);
        };
}

static void set_some_headers(modification &change, const uif_attr &given) {
    const auto *const headers = attr_value<const table_headers *>(given);
    // Without texts or with a count below 1, headers noted by an earlier attribute stay in force.
    if (headers && headers->texts && headers->count > 0)
        change.set_headers = [table = change.table, headers] {
            // Only the pointer has been kept, so the structure must last until the list is
            // through. Columns from count on keep their headers.
            set_headers(table, {headers->texts, static_cast<std::size_t>(headers->count)}, false);
        };
}

// --- selection and current cell ---

static bool can_select(const xp_table &table, cell_place cell) {
    // Row -1 stands for a whole column. {-1, 2} is valid only while columns are selected, and
    // needs at least one row, since cell {0, 2} is asked for in its place.
    if (cell.row == -1) return table.selection_type == selection_type::column && has_cell(table, {0, cell.column});
    // In the same way, {4, -1} stands for all of row 4 and needs at least one column.
    if (cell.column == -1) return table.selection_type == selection_type::row && has_cell(table, {cell.row, 0});
    return has_cell(table, cell);
}

static void set_selection(modification &change, const uif_attr &given) {
    // The old selection goes even if the new cells are null or all of them turn out invalid.
    xp_clear_selection(change.table);
    const auto *const cells = attr_value<const table_cells *>(given);
    if (!cells) return;
    // An empty list is a valid wish for no selection. Otherwise the call fails only if none of the
    // cells can be selected; some wrong ones among good ones just bring warnings.
    bool is_any_valid = cells->empty();
    for (const cell_place &cell : *cells) {
        // Judged by the selection type in force now, so a new type has to come before the cells.
        if (can_select(*change.table, cell)) {
            change.table->selected.add(cell);
            is_any_valid = true;
        } else {
            uif_warning(warning_type::error, "Table modify: invalid selection: %d %d", cell.row, cell.column);
        }
    }
    if (!is_any_valid) change.result = 0;
    xp_draw_selection(change.table);
}

static void set_selection_type(modification &change, const uif_attr &given) {
    change.table->selection_type = attr_value<int>(given);
}

static void set_selection_policy(modification &change, const uif_attr &given) {
    const int policy = attr_value<int>(given);
    // A policy out of range leaves the old one in place and, apart from the warning, doesn't fail
    // the call.
    if (policy < 0 || policy > 3) {
        uif_warning(warning_type::warning, "Table modify: invalid selection policy: %d", policy);
        return;
    }
    // 1 is stored as extended; 0, 2 and 3 are stored as given.
    change.table->selection_policy = policy == 1 ? table_policy::extended : policy;
    change.table->adds_to_selection = policy == table_policy::single;
    // A range begun under the old policy must not be extended under the new one.
    change.table->range.end();
    xp_draw_cell(change.table, xp_framed_cell(*change.table));
}

static void set_current_cell(modification &change, const uif_attr &given) {
    // The target is copied, so the caller's structure isn't needed later. A null leaves an earlier
    // target in force.
    if (const auto *const target = attr_value<const table_navigation *>(given)) change.target = *target;
}

// --- what the user would do ---

static const char *window_of(const xp_table &table) {
    return table.component->top_window->name;
}

static void activate_cell(modification &change, const uif_attr &given) {
    // The cell comes with this attribute and must be given; the one chosen with attribute::cell
    // plays no part.
    const cell_place cell = *attr_value<const cell_place *>(given);
    // A missing cell fails without a warning. While an activation is being reported, its callbacks
    // can get here again, and a second one is refused so that they don't nest.
    if (!has_cell(*change.table, cell))
        change.result = 0;
    else if (xp_activated_cell())
        change.refuse(warning_type::warning, "Table: (%s,%s): cannot update active cell due to lock",
                      window_of(*change.table), change.table->component->name);
    else
        xp_report_activation(change.table, cell);
}

static void edit_cell(modification &change, const uif_attr &given) {
    // Reports an edit of this cell with the value that it has; nothing is changed before.
    const cell_place cell = *attr_value<const cell_place *>(given);
    if (has_cell(*change.table, cell))
        XpTableProcessValidEdit(change.table, cell, true);
    else
        change.refuse(warning_type::warning, "Table: (%s,%s): cell (%d,%d) does not exist", window_of(*change.table),
                      change.table->component->name, cell.row, cell.column);
}

// --- editing ---

static std::vector<number_pair> pairs_of(const uif_attr &given) {
    // Copied, since the table keeps the pairs beyond the call.
    const auto pairs = xar_elements(attr_value<number_pair *>(given));
    return {pairs.begin(), pairs.end()};
}

static void set_editable_cells(modification &change, const uif_attr &given) {
    change.table->editable_cells = pairs_of(given);
}
static void set_multi_line_columns(modification &change, const uif_attr &given) {
    change.table->multi_line_columns = pairs_of(given);
}
// The editor over the cells gets this each time it opens, so one that is open now keeps its old
// limit.
static void set_max_length(modification &change, const uif_attr &given) {
    change.table->max_length = attr_value<int>(given);
}
static void set_return_button(modification &change, const uif_attr &given) {
    change.table->return_button = attr_value<Widget>(given);
}

// --- the call ---

namespace {
// Pairs an attribute, without the inherited flag, with the function that applies it. All have one
// signature, so those that don't need the value leave it unnamed.
struct attribute_rule {
    int id;
    void (*apply)(modification &, const uif_attr &);
};
} // namespace

// The order here has no effect on the order of the changes, which is the caller's. If an id stood
// here twice, only its first rule would be found.
static constexpr attribute_rule rules[] = {
    {attribute::label, set_label},
    {attribute::value, set_value},
    {attribute::selected_cells, set_selection},
    {attribute::actual_columns, set_columns},
    {attribute::default_cell, set_default_cell},
    {attribute::row_heights, set_row_heights},
    {attribute::selection_type, set_selection_type},
    {attribute::row_count, set_rows},
    {table_attribute::header_texts, set_header_texts},
    {attribute::cell, choose_cell},
    {attribute::modified_cells, forget_modified},
    {attribute::lines, set_texts},
    {attribute::line_count, set_text_count},
    {attribute::grid, set_grid},
    {table_attribute::editable_cells, set_editable_cells},
    {table_attribute::multi_line_columns, set_multi_line_columns},
    {attribute::cell_modified, mark_modified},
    {attribute::headers, set_header_list},
    {table_attribute::relayout, relayout},
    {table_attribute::active_cell, activate_cell},
    {attribute::return_widget, set_return_button},
    {attribute::current_cell, set_current_cell},
    {table_attribute::inserted_texts, set_inserted_texts},
    {table_attribute::column_position, set_column_position},
    {table_attribute::some_headers, set_some_headers},
    {attribute::locked_columns, set_locked_columns},
    {table_attribute::column_types, set_kinds},
    {table_attribute::edited_cell, edit_cell},
    {attribute::set_selection_policy, set_selection_policy},
    {attribute::max_length, set_max_length},
};

// Callbacks may run here, and close the window with the table.
int XpTableModify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    const auto *const data = class_data_of<TableData>(component);
    xp_table *const table = data ? data->xp_table : nullptr;
    if (!table) return 0;
    const component_watch watch(component);
    modification change{table, static_cast<int>(table->rows.size()), {}};
    std::vector<uif_attr> others;
    // Goes through a copy, so that callbacks can't disturb the loop by changing the caller's
    // array. What the values point to isn't copied.
    for (const uif_attr &given : std::vector(attributes, attributes + n)) {
        // The inherited flag is masked for the search only; attributes that are handed on keep it.
        const auto rule = std::ranges::find(rules, given.id & ~inherited_attribute, &attribute_rule::id);
        if (rule == std::end(rules))
            others.push_back(given);
        else
            rule->apply(change, given);
        // The table may be gone with its window now, so it must not be touched any more.
        if (!watch) return 0;
    }
    // From here on the number of columns is final.
    if (change.set_headers) change.set_headers();
    XpTableInvokeEditArea(table);
    Xp_standard_modify(component, widget, others.data(), static_cast<int>(others.size()));
    // Has to come before the target is entered, which may lie in rows or columns that this call
    // has added.
    xp_table_update(table);
    if (change.target) {
        const cell_place cell = change.target->cell;
        constexpr int by_user = 1;
        // A kind of 1 is treated as a move by the user, and others as one by the program.
        xp_go_to_cell(table, cell, change.target->kind == by_user);
        if (!watch) return 0;
        XpTableShowEditCell(table, cell);
    }
    XpTableSetText(table);
    return change.result;
}
