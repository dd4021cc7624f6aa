// How an application changes a table: the class checks the attributes, keeps its part, and hands on the rest.
#include "base/growable_array.h"
#include "uif/class_operations.h"
#include "uif/classes/component_access.h"
#include "uif/classes/table/table_record.h"
#include "uif/components/component_watch.h"

#include <algorithm>
#include <optional>
#include <span>

namespace {
// One call, whose attributes are taken in order.
struct table_change {
    uif_component *component;
    Widget widget;
    table_record *table;
    // These initialisers read table, so it has to be declared before them. They keep the size from
    // before the first attribute, from which the shift of the current cell is reckoned and to
    // which a refused call returns the rows.
    int rows_before = table->rows, columns_before = table->columns;
    // Handlers may replace it, but as soon as anything is forwarded the answer of XpTableModify
    // takes its place.
    int result = 1;

    std::vector<uif_attr> forwarded{}; // to the widget
    // Several attributes may ask for it; one single relayout is then forwarded behind all the
    // others.
    bool needs_relayout = false;
    bool shows_otherwise = false;       // the texts, though they are the same
    bool resizes_rows = false;          // a number of rows has come
    bool is_refused = false;            // all of it
    std::optional<cell_place> chosen{}; // what the attributes behind it mean
    int column_position = -1;           // where columns come or go; -1 for the end
    // Stays -1 until a number of items comes, so that a call without one isn't taken for new
    // contents of the whole table.
    int item_count = -1;
    // Without a count the row labels stay as they are, even if texts have come.
    std::optional<int> label_count{};
    const wchar_t *const *labels = nullptr;
    table_navigation current{}; // lives as long as what is forwarded

    const char *window() const { return window_name_of(component); }
    // Judged by the size that the attributes so far have left in the record. A cell in a row that
    // this very call adds is valid only if the number of rows stands before it.
    bool has_cell(cell_place place) const {
        return _uifTableIsValidCoord(table->rows, table->columns, place.row, place.column, selection_type::cell);
    }
    // A pointer is kept as a pointer, so what it points to has to live until XpTableModify has run
    // at the end of the call.
    void forward(int id, uif_data value) { forwarded.push_back({id, value, 0}); }
};
} // namespace

// --- rows, columns and their sizes ---

static void set_visible(int *size, int count, const char *what) {
    // Zero is accepted. A negative number leaves the old size and gives a message, and the call
    // goes on with its other attributes.
    if (count < 0)
        uif_warning(warning_type::error, "InputTable: visible %s too small (%d)", what, count);
    else
        *size = count;
}
// Both visible sizes stay in the record; nothing is forwarded for them.
static void set_visible_columns(table_change &change, const uif_attr &given) {
    set_visible(&change.table->visible_columns, attr_value<int>(given), "columns");
}
static void set_visible_rows(table_change &change, const uif_attr &given) {
    set_visible(&change.table->visible_rows, attr_value<int>(given), "rows");
}

// The settings of columns go with them.
static void move_columns(table_record *table, int change, int position) {
    // Called only for a position inside the columns that stay, and before table->columns is set. A
    // negative change means that columns go.
    shift_columns(&table->column_just, change, position, +justification::left);
    shift_columns(&table->header_just, change, position, +justification::left);
    shift_columns(&table->column_types, change, position, table_column_type{});
    // Each type carries the number of its column, which no longer fits its place after the shift,
    // so all are numbered again from 0.
    for (std::size_t column = 0; column < table->column_types.size(); column++)
        table->column_types[column].column = static_cast<int>(column);
    // These lists name columns by number instead of holding one entry for each, so here the
    // numbers have to move.
    shift_column_numbers(&table->column_widths, change, position);
    shift_column_numbers(&table->file_columns, change, position);
    shift_column_numbers(&table->file_headers, change, position);
}

// Used when columns come or go at the end. Those at the front keep what the application has set,
// the others get what was given with the table: growing from 3 to 5 columns passes count 5 and
// kept 3, so the last two are renewed.
static void renew_last_columns(table_record *table, int count, int kept) {
    const auto &given = table->given;
    renew_columns(&table->column_just, kept, justify_columns(count, {}, given.column_just));
    renew_columns(&table->header_just, kept, justify_columns(count, {}, given.header_just));
    renew_columns(&table->column_types, kept, merge_types(count, {}, given.column_types));
    renew_column_numbers(&table->column_widths, kept, given.column_widths);
    renew_column_numbers(&table->file_columns, kept, given.file_columns);
    renew_column_numbers(&table->file_headers, kept, given.file_headers);
}

// Only a table without rows can be without columns.
static bool can_have_columns(const table_change &change, int count) {
    const int fixed = change.table->given.columns;
    // Rows are looked at as they are by now: to empty a table in one call, a row count of 0 has to
    // stand before the column count of 0.
    if (count < 1) return count == 0 && change.table->rows == 0;
    // A number of columns given with the table is binding unless a number of rows has come earlier
    // in the same call. With 4 given, a lone 5 is refused, but a 5 behind a row count passes.
    return change.resizes_rows || fixed == 0 || count == fixed;
}

static void set_columns(table_change &change, const uif_attr &given) {
    table_record *const table = change.table;
    const int count = attr_value<int>(given);
    if (!can_have_columns(change, count)) {
        uif_warning(warning_type::error, "Table (%s,%s): cannot change #columns (%d to %d)", change.window(),
                    change.component->name, table->columns, count);
        // A row count earlier in this call has changed the record, but it is still waiting in
        // forwarded, which is dropped now. The old number goes back so that record and widget
        // agree.
        table->rows = change.rows_before;
        change.is_refused = true;
        return;
    }
    // The columns that exist both before and after. Going from 5 to 3 makes end 3: position 1
    // takes columns out of the middle, while position 3 or more, or -1, means the end.
    const int end = std::min(count, table->columns);
    const bool is_at_end = change.column_position < 0 || change.column_position >= end;
    if (is_at_end)
        renew_last_columns(table, count, end);
    else
        move_columns(table, count - table->columns, change.column_position);
    // Set only now, because move_columns needs the difference from the old number: 2 for 3 to 5,
    // -2 for 5 to 3.
    table->columns = count;
    change.forwarded.push_back(given);
    // Columns added at the end may bring types given with the table, and the widget is told as
    // soon as one of them is more than plain text. Columns put in between start with an empty type
    // instead.
    const auto has_options = [](const table_column_type &type) { return type.kind != column_kind::text; };
    if (is_at_end && std::any_of(table->column_types.begin() + end, table->column_types.end(), has_options))
        change.forward(table_attribute::column_types, &table->column_types);
}

// Has to stand before the number of columns in the call, since set_columns reads the position when
// its own turn comes.
static void set_column_position(table_change &change, const uif_attr &given) {
    change.column_position = attr_value<int>(given);
    change.forwarded.push_back(given);
}

static void set_rows(table_change &change, const uif_attr &given) {
    // A negative number counts as 0 in the record.
    change.table->rows = std::max(attr_value<int>(given), 0);
    // Frees the column counts behind it from the number given with the table; see
    // can_have_columns.
    change.resizes_rows = true;
    change.forwarded.push_back(given);
}

static void set_widths(table_change &change, const uif_attr &given) {
    const auto pairs = xar_elements(attr_value<number_pair *>(given));
    // The widths themselves aren't forwarded. They go into the record, and the relayout puts them
    // to use.
    change.table->column_widths = merge_widths({pairs.begin(), pairs.end()}, change.table->given.column_widths);
    change.needs_relayout = true;
}

static void ask_for_relayout(table_change &change, const uif_attr &) {
    // A table that doesn't size itself ignores the request, but a relayout that another attribute
    // has asked for stays asked for.
    change.needs_relayout |= change.table->auto_size;
}

// The number must lie between what was given with the table and the present number of columns,
// both included: with 2 given and 6 columns, 2 to 6 pass. Where nothing was given the lower end is
// 0, which keeps out negative numbers.
static void set_locked_columns(table_change &change, const uif_attr &given) {
    const int count = attr_value<int>(given);
    if (count > change.table->columns)
        uif_warning(warning_type::error, "InputTable: Locked Columns too large (%d)", count);
    else if (count < change.table->given.locked_columns)
        uif_warning(warning_type::error, "InputTable: Locked Columns too small (%d)", count);
    else
        change.forwarded.push_back(given);
}

static void set_types(table_change &change, const uif_attr &given) {
    table_record *const table = change.table;
    const auto *const types = attr_value<const std::vector<table_column_type> *>(given);
    // Null is taken as an empty list, which leaves the types that were given with the table.
    table->column_types =
        merge_types(table->columns, types ? *types : std::vector<table_column_type>(), table->given.column_types);
    // This is the address of the vector in the record, not of its elements. It stays good if a
    // later attribute changes the columns, and the widget then reads the final types.
    change.forward(table_attribute::column_types, &table->column_types);
}

// --- labels, headers and how they stand ---

static std::vector<int> justified(const table_change &change, const uif_attr &given,
                                  const std::vector<number_pair> &with_the_table) {
    const auto pairs = xar_elements(attr_value<number_pair *>(given));
    return justify_columns(change.table->columns, {pairs.begin(), pairs.end()}, with_the_table);
}
static void set_column_justification(table_change &change, const uif_attr &given) {
    change.table->column_just = justified(change, given, change.table->given.column_just);
    // The strings are the same, so there is nothing to forward; XpTableUpdateTexts shows them
    // again at the end.
    change.shows_otherwise = true;
}
static void set_header_justification(table_change &change, const uif_attr &given) {
    change.table->header_just = justified(change, given, change.table->given.header_just);
    change.shows_otherwise = true;
}

static void set_some_headers(table_change &change, const uif_attr &given) {
    change.forwarded.push_back(given);
    change.needs_relayout = true;
}

static void set_label_count(table_change &change, const uif_attr &given) {
    // Count and texts are separate attributes that may come in either order, so both are only
    // noted here and brought together in update_row_labels.
    change.label_count = attr_value<int>(given);
}
static void set_labels(table_change &change, const uif_attr &given) {
    change.labels = attr_value<const wchar_t *const *>(given);
    change.needs_relayout = true;
}
static void set_label_list(table_change &change, const uif_attr &given) {
    wchar_t **const labels = attr_value<wchar_t **>(given);
    change.labels = labels;
    // A growable array knows its length, so this one attribute stands for both the count and the
    // texts.
    change.label_count = static_cast<int>(xar_elements(labels).size());
}

// --- cells ---

static void choose_cell(table_change &change, const uif_attr &given) {
    const auto *const cell = attr_value<const cell_place *>(given);
    // Null takes the choice back. The cell serves twice later: a replayed value is checked against
    // it, and its row tells move_current_cell where rows come or go.
    change.chosen = cell ? std::optional(*cell) : std::nullopt;
    change.forwarded.push_back(given);
}

static void set_item_count(table_change &change, const uif_attr &given) {
    change.item_count = attr_value<int>(given);
    change.forwarded.push_back(given);
}

static void set_current_cell(table_change &change, const uif_attr &given) {
    const auto *const target = attr_value<const table_navigation *>(given);
    if (!target) return;
    // The replayed form is forwarded under the ordinary id too; the two differ only in the kind of
    // message for an invalid cell.
    if (change.has_cell(target->cell)) return change.forward(attribute::current_cell, target);
    const bool is_replayed = given.id == attribute::replayed_current_cell;
    uif_warning(is_replayed ? warning_type::trail_error : warning_type::error,
                "InputTable (%s,%s): set invalid current cell at (%d,%d)", change.window(), change.component->name,
                target->cell.row, target->cell.column);
}

static void set_replayed_value(table_change &change, const uif_attr &given) {
    const cell_place place = change.chosen.value_or(cell_place{});
    // The chosen cell was forwarded when it came, so the widget gets the cell first and then its
    // value.
    if (change.has_cell(place))
        change.forward(attribute::value, attr_value<const wchar_t *>(given));
    else
        uif_warning(warning_type::trail_error, "Modify Invalid cell in table %d %d", place.row, place.column);
}

static void set_replayed_selection(table_change &change, const uif_attr &given) {
    const table_record &table = *change.table;
    const auto *const cells = attr_value<const table_cells *>(given);
    // One invalid place keeps the whole selection from the widget, but the loop goes on so that
    // each of them is reported.
    bool is_valid = true;
    for (const auto &[row, column] : cells ? *cells : table_cells()) {
        // Besides cells, whatever the table's selection type allows will pass. Where rows are
        // selected and there are 5 of them, {4,-1} is valid and {5,-1} isn't.
        if (change.has_cell({row, column}) ||
            _uifTableIsValidCoord(table.rows, table.columns, row, column, table.selection_type))
            continue;
        uif_warning(warning_type::trail_error, "Table Modify: invalid selection: %d %d", row, column);
        is_valid = false;
    }
    if (is_valid) change.forward(attribute::selected_cells, cells);
    change.result = is_valid;
}

static void begin_replayed_edit(table_change &change, const uif_attr &given) {
    // The cell must not be null. The place is only checked: nothing is forwarded, and an invalid
    // one doesn't stop the call.
    const cell_place place = *attr_value<const cell_place *>(given);
    if (!change.has_cell(place))
        uif_warning(warning_type::trail_error, "Table (%s,%s): invalid edit cell at (%d,%d)", change.window(),
                    change.component->name, place.row, place.column);
}

static void end_replayed_edit(table_change &change, const uif_attr &given) {
    const auto *const cell = attr_value<const cell_place *>(given);
    if (change.has_cell(*cell))
        change.forward(table_attribute::edited_cell, cell);
    else
        uif_warning(warning_type::trail_error, "Edit Invalid cell in table %d %d\n", cell->row, cell->column);
}

// --- the rest ---

static void set_sensitive(table_change &change, const uif_attr &given) {
    change.table->is_sensitive = attr_value<int>(given);
    // Takes effect at once, ahead of all that is forwarded. The record is set first because
    // _uifTableNavigateCB reads it before it calls the application.
    change.result = XpTableSetSensitive(change.component, change.table->is_sensitive);
}

static void set_editor_navigation(table_change &change, const uif_attr &given) {
    change.result = XpTableSetEditorNavigationMode(change.component, attr_value<int>(given));
}

static void set_display_function(table_change &change, const uif_attr &given) {
    const auto *const hook = attr_value<const table_display_hook *>(given);
    // The hook is copied, so the application's own structure may go after the call.
    // _uif_table_display_string reads the copy for the texts it is asked about.
    change.table->display = hook ? *hook : table_display_hook{};
    change.shows_otherwise = true;
}

// What _uifTableModify looks up for each attribute; an id that isn't listed goes to the widget
// unchanged. Go by the functions here: replayed_selection brings a text for the chosen cell,
// replayed_cells brings the selected cells.
static constexpr struct {
    int id;
    void (*apply)(table_change &, const uif_attr &);
} rules[] = {
    {attribute::sensitive, set_sensitive},
    {attribute::visible_columns, set_visible_columns},
    {attribute::visible_rows, set_visible_rows},
    {attribute::actual_columns, set_columns},
    {attribute::column_widths, set_widths},
    {attribute::row_count, set_rows},
    {attribute::cell, choose_cell},
    {attribute::line_count, set_item_count},
    {table_attribute::relayout, ask_for_relayout},
    {table_setting::row_label_count, set_label_count},
    {table_setting::row_label_texts, set_labels},
    {attribute::row_labels, set_label_list},
    {attribute::column_justify, set_column_justification},
    {attribute::column_header_justify, set_header_justification},
    {attribute::current_cell, set_current_cell},
    {attribute::replayed_current_cell, set_current_cell},
    {table_attribute::column_position, set_column_position},
    {table_attribute::some_headers, set_some_headers},
    {table_setting::editor_navigation, set_editor_navigation},
    {table_setting::display_function, set_display_function},
    {attribute::locked_columns, set_locked_columns},
    {table_attribute::column_types, set_types},
    {attribute::begin_edit_cell, begin_replayed_edit},
    {attribute::replayed_selection, set_replayed_value},
    {attribute::replayed_cells, set_replayed_selection},
    {attribute::edited_cell, end_replayed_edit},
};

// --- what follows from all of them ---

static void update_row_labels(const table_change &change) {
    if (!change.label_count) return;
    table_record *const table = change.table;
    const std::vector<std::wstring> &given = table->given.row_labels;
    const int count = *change.label_count;
    // Rows beyond the labels given with the table need texts from the application. Without them
    // the old labels stay.
    if (count > static_cast<int>(given.size()) && !change.labels) {
        uif_warning(warning_type::error, "Error: NULL row labels supplied to InputTable (%s:%s)", change.window(),
                    change.component->name);
        return;
    }
    std::vector<std::wstring> labels;
    bool are_shown = false;
    for (int row = 0; row < count; row++) {
        // Labels given with the table win over the application's. With 2 given and a count of 4,
        // rows 0 and 1 show the given ones and rows 2 and 3 take labels[2] and labels[3]: the
        // application's array counts from the first row, too.
        const bool is_given = row < static_cast<int>(given.size());
        const wchar_t *const label = is_given ? given[row].c_str() : change.labels[row];
        // A null label becomes an empty text, and if there is nothing but nulls the labels aren't
        // shown at all. A count of 0 also ends here, with no labels.
        labels.emplace_back(label ? label : L"");
        are_shown |= label != nullptr;
    }
    table->row_labels = std::move(labels);
    table->labels_shown = are_shown;
    XpTableUpdateRowLabels(table);
}

// The current cell stays with its text when rows or columns come or go before it.
static void move_current_cell(table_change &change) {
    table_record *const table = change.table;
    // As many items as the table has cells mean that all contents are new, so there is no old text
    // for the current cell to follow: a table that is now 3 by 4 and gets 12 items shifts nothing.
    const bool is_all_new = change.item_count == table->rows * table->columns;
    const int more_rows = is_all_new ? 0 : table->rows - change.rows_before;
    const int more_columns = is_all_new ? 0 : table->columns - change.columns_before;
    const bool has_moved = more_rows != 0 || more_columns != 0;
    change.needs_relayout |= has_moved;
    change.current = {{table->current_row, table->current_column}, table_navigation::by_application};
    // Nothing to do if nothing has shifted and the cell is either unset or still inside. With all
    // contents new, a cell outside the smaller table gets past this line and is unset below.
    if (!has_moved && (table->current_row < 0 || change.has_cell({table->current_row, table->current_column}))) return;
    if (more_columns != 0) {
        // The place where columns came or went: the given position, or else the end of those that
        // stayed. With 2 columns put in at position 1, a current column 2 becomes 4.
        const int end = std::min(table->columns, change.columns_before);
        change.current.cell.column =
            shift_index(change.current.cell.column, more_columns,
                        change.column_position < 0 ? end : change.column_position, table->columns);
    }
    if (more_rows != 0) {
        const int end = std::min(table->rows, change.rows_before);
        // Rows have no position attribute of their own, so the chosen cell names the row; without
        // one the change is at the end.
        change.current.cell.row =
            shift_index(change.current.cell.row, more_rows, change.chosen ? change.chosen->row : end, table->rows);
    }
    // Row -1 stands for no current cell, which is what remains when its row or column has gone.
    if (!change.has_cell(change.current.cell)) change.current = {{-1, 0}, table_navigation::by_application};
    change.forward(attribute::current_cell, &change.current);
}

// Takes the attributes in order, each by its rule, so that later ones build on what earlier ones
// left in the record. What depends on several of them follows after the loop, then the widget gets
// the collected list in one call. Answers 0 if there is no table or the number of columns is
// refused.
int _uifTableModify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    table_record *const table = table_of(component);
    if (!table) return 0;
    table_change change{component, widget, table};
    for (const uif_attr &given : std::span(attributes, n)) {
        const auto rule = std::ranges::find(rules, given.id, [](const auto &known) { return known.id; });
        if (rule == std::end(rules))
            change.forwarded.push_back(given);
        else
            rule->apply(change, given);
        // Leaves before the collected attributes reach the widget.
        if (change.is_refused) return 0;
    }
    update_row_labels(change);
    move_current_cell(change);
    // Comes last, so that the layout is made with the new sizes, labels and current cell.
    if (change.needs_relayout) change.forward(table_attribute::relayout, 1);
    const component_watch watch(component); // callbacks may close the window
    const int count = static_cast<int>(change.forwarded.size());
    // With nothing to forward, the result of the handlers stands.
    if (count > 0) change.result = XpTableModify(component, widget, change.forwarded.data(), count);
    // The record may have gone with the window, so it is touched only while the component still
    // exists.
    if (watch && change.shows_otherwise) XpTableUpdateTexts(table);
    return change.result;
}
