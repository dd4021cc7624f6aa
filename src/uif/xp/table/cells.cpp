/*
 * Reads and changes what cells hold: a text in a plain column, the index of an option in the
 * others, which text_of turns into a value or a label. Changes to cells and rows widen the range
 * from first_changed_row to last_changed_row. Where sizes may change, is_measured, measured_rows
 * and a row's lines of 0 say what to measure again. With auto_size a column also counts how many
 * of its cells have a text of a given width, so a width has to be taken out before its cell is
 * overwritten or removed.
 */
#include "uif/xp/table/cells.h"

#include "uif/classes/item_texts.h"
#include "uif/warning.h"
#include "uif/xp/table/text_lines.h"

#include <span>

// --- one cell ---

static table_cell &cell_at(xp_table *table, cell_place place) {
    return table->rows[place.row].cells[place.column];
}

static const std::wstring &text_of(const xp_table &table, cell_place place, const std::vector<std::wstring> &options) {
    // The empty text is static since a reference to it leaves the function. A choice beyond the
    // list, such as 0 when there are no options, reads as this text.
    static const std::wstring none;
    const table_cell &cell = table.rows[place.row].cells[place.column];
    if (!has_options(table.columns[place.column])) return cell.text;
    return cell.choice < static_cast<int>(options.size()) ? options[cell.choice] : none;
}

const std::wstring &cell_value(const xp_table &table, cell_place place) {
    return text_of(table, place, table.columns[place.column].options.names);
}
const std::wstring &cell_label(const xp_table &table, cell_place place) {
    return text_of(table, place, table.columns[place.column].options.labels);
}

const wchar_t *shown_text(const xp_table &table, cell_place place, int *kind) {
    return _uif_table_display_string(table.component, cell_label(table, place).c_str(), kind);
}

// --- sizes, where columns and rows follow their texts ---

static void count_width(table_column *column, int width, int change) {
    if (width == 0) return;
    // A count that is there is kept, a new one starts at 0. Widths 40, 40 and 55 are held as two
    // of 40 and one of 55; when the 55 goes, its entry goes too, so the keys are just the widths
    // in use.
    const auto counted = column->text_widths.try_emplace(width).first;
    counted->second += change;
    if (counted->second == 0) column->text_widths.erase(counted);
}

static int least_lines(const xp_table &table, int row) {
    const auto given = table.row_heights.find(row);
    return given == table.row_heights.end() ? table.default_cell.second : given->second;
}

int count_lines(const xp_table &table, int row) {
    int lines = least_lines(table, row), kind;
    for (int column = 0; table.data->auto_size && column < static_cast<int>(table.columns.size()); column++)
        lines = std::max(lines, line_count(shown_text(table, {row, column}, &kind)));
    return lines;
}

static void measure_text(xp_table *table, cell_place place) {
    table_cell &cell = cell_at(table, place);
    int kind;
    // This text is good only until the next call of shown_text, so its width and its lines are
    // both taken before another cell is asked.
    const std::wstring_view text = shown_text(*table, place, &kind);
    count_width(&table->columns[place.column], cell.width, -1);
    cell.width = table->cell_texts.of_text(text);
    count_width(&table->columns[place.column], cell.width, 1);

    table->is_measured = false;
    const int usual = least_lines(*table, place.row);
    int &lines = table->rows[place.row].lines;
    // When the tallest text in a row of 3 lines shrinks to 1, another cell may still need the 3,
    // so the row is marked for a new count rather than given the new number. If old and new stay
    // within the usual height, there is nothing to count.
    if (lines > usual || line_count(text) > usual) {
        lines = 0;
        table->measured_rows = std::min(table->measured_rows, place.row);
    }
}

void measure_texts(xp_table *table) {
    if (!table->data->auto_size) return;
    for (int row = 0; row < static_cast<int>(table->rows.size()); row++)
        for (int column = 0; column < static_cast<int>(table->columns.size()); column++)
            if (!has_options(table->columns[column])) measure_text(table, {row, column});
}

// --- changes ---

static void note_change(xp_table *table, cell_place place) {
    table->first_changed_row = std::min(table->first_changed_row, place.row);
    table->last_changed_row = std::max(table->last_changed_row, place.row);
}

void set_cell_choice(xp_table *table, cell_place place, int choice) {
    cell_at(table, place).choice = choice;
    note_change(table, place);
}

void set_cell_value(xp_table *table, cell_place place, const wchar_t *text) {
    const table_column &column = table->columns[place.column];
    if (!has_options(column)) {
        cell_at(table, place).text = text ? text : L"";
        if (table->data->auto_size) measure_text(table, place);
        note_change(table, place);
    } else if (const int choice = option_of_name(column.options, text); choice >= 0) {
        set_cell_choice(table, place, choice);
    } else if (text) {
        uif_warning(warning_type::error, "Table: Invalid option selection %ws for cell %d", text,
                    place.row * static_cast<int>(table->columns.size()) + place.column);
    }
}

// --- rows and columns ---

// Given heights belong to places: they stay there when the rows from one on have moved.
static void forget_moved_heights(xp_table *table, int first, int by) {
    const int count = static_cast<int>(table->rows.size());
    // With a height given for row 5 and 2 rows inserted at 3, the row that had it is now row 7 and
    // must lose it, while the one now at 5 must take it; so both are reset. Rows before the first
    // moved one or past the end are skipped.
    for (const auto &[place, lines] : table->row_heights)
        for (const int row : {place, place + by})
            if (row >= first && row < count) table->rows[row].lines = 0;
}

void set_row_count(xp_table *table, int count, int at) {
    const int before = static_cast<int>(table->rows.size()), added = count - before;
    if (added == 0) return;
    // When rows go, the place can be at most count, so that the removed ones lie within the table:
    // going from 10 to 7 with 9 as the place removes rows 7 to 9.
    if (at < 0 || at > std::min(before, count)) at = std::min(before, count);
    if (added > 0) {
        table_row row;
        row.cells.resize(table->columns.size());
        table->rows.insert(table->rows.begin() + at, added, row);
    } else {
        const auto first = table->rows.begin() + at, last = first - added;
        for (auto row = first; row != last; ++row)
            for (std::size_t i = 0; i < row->cells.size(); i++)
                count_width(&table->columns[i], row->cells[i].width, -1);
        table->rows.erase(first, last);
    }
    forget_moved_heights(table, at, added);
    table->selected.rows_changed(at, added);
    table->modified.rows_changed(at, added);
    table->range.end();
    table->is_measured = table->is_changed = false;
    table->measured_rows = std::min(table->measured_rows, at);
    // The rows from this place on have moved, so the changed range is stretched over them; count
    // is the place just behind the last row.
    note_change(table, {at, 0});
    note_change(table, {count, 0});
}

void set_column_count(xp_table *table, int count, int at, const wchar_t *const *texts) {
    const int before = static_cast<int>(table->columns.size()), added = count - before;
    if (added == 0) return;
    if (at < 0 || at > std::min(before, count)) at = std::min(before, count);
    if (added > 0)
        table->columns.insert(table->columns.begin() + at, added, {});
    else
        table->columns.erase(table->columns.begin() + at, table->columns.begin() + at - added);
    for (table_row &row : table->rows) {
        if (added > 0)
            row.cells.insert(row.cells.begin() + at, added, {});
        else
            row.cells.erase(row.cells.begin() + at, row.cells.begin() + at - added);
        // A column that goes may have held the tallest text of the row, and one that comes may
        // bring it.
        row.lines = 0;
    }
    table->selected.columns_changed(at, added);
    table->modified.columns_changed(at, added);
    table->range.end();
    table->is_measured = table->is_changed = table->is_placed = false;
    table->measured_rows = 0;
    // For 2 rows and 3 new columns, texts 0 to 2 belong to the first row and 3 to 5 to the second.
    // When columns were removed, the inner loop has nothing to do.
    for (int row = 0; texts && row < static_cast<int>(table->rows.size()); row++)
        for (int column = at; column < at + added; column++)
            set_cell_value(table, {row, column}, *texts++);
}

static std::wstring option_line(const std::wstring &text, const std::wstring &name) {
    const std::size_t end = text.find(L'\n');
    if (end != text.npos)
        uif_warning(warning_type::warning, "Table Column Option: illegal embedded <CR>: %ws", name.c_str());
    return text.substr(0, end);
}

static void set_column_type(xp_table *table, int index, const table_column_type &type) {
    // The copies are made before set_options, as the value of an option cell is read from the very
    // list that is replaced there.
    std::vector<std::wstring> values; // which the cells keep where they can
    for (int row = 0; row < static_cast<int>(table->rows.size()); row++)
        values.push_back(cell_value(*table, {row, index}));

    std::vector<std::wstring> lines; // the names, and behind them the labels
    for (const std::wstring &name : type.names)
        lines.push_back(option_line(name, name));
    for (std::size_t i = 0; !type.labels.empty() && i < type.names.size(); i++)
        lines.push_back(i < type.labels.size() ? option_line(type.labels[i], type.names[i]) : L"");
    // Pointers are taken only when the lines are complete: a growing vector moves its strings, and
    // short ones carry their characters along.
    std::vector<wchar_t *> texts;
    for (std::wstring &line : lines)
        texts.push_back(line.data());
    const std::span names(texts.data(), type.names.size());
    table_column &column = table->columns[index];
    column.kind = type.kind;
    table->is_measured = false;
    set_options(table->component, &column.options, names, type.labels.empty() ? nullptr : texts.data() + names.size());

    for (int row = 0; row < static_cast<int>(values.size()); row++) {
        // A cell with the value Red gets choice 1 when the new names are Blue and Red; a value
        // that isn't among them falls back to 0.
        const int choice = option_of_name(column.options, values[row].c_str());
        if (has_options(column))
            set_cell_choice(table, {row, index}, std::max(choice, 0));
        else
            set_cell_value(table, {row, index}, values[row].c_str());
    }
}

void set_column_types(xp_table *table, const std::vector<table_column_type> &types) {
    for (int i = 0; i < static_cast<int>(std::min(types.size(), table->columns.size())); i++)
        set_column_type(table, i, types[i]);
}
