// The widget of tables without a screen: it keeps the cells, and does what it is told.
#include "uif/attribute_values.h"
#include "uif/core/null_widget.h"
#include "uif/xp_classes.h"
#include "uif/xp_table.h"

#include <algorithm>
#include <span>

// Every row has as many cells as there are headers; resize_columns and resize_rows keep it so. A
// cell set several times stands in modified several times.
struct xp_table {
    std::vector<std::vector<std::wstring>> rows;
    std::vector<std::wstring> headers;
    table_cells selected, modified;
    int locked_columns = 0;
    const cell_place *edited = nullptr; // while an edit is reported
    std::wstring line;
};

static xp_table *table_of(const uif_component *component) {
    return class_data_of<TableData>(component)->xp_table;
}

// Brings headers and rows to count columns. New columns go in at position, and surplus ones are
// taken out from there; a negative position means the end. From 3 columns to 5 at position 1, two
// empty ones appear before the former second. From 3 to 2 at -1, at becomes 2 and the last one
// goes.
static void resize_columns(xp_table *table, int count, int position, const wchar_t *const *texts) {
    const int before = static_cast<int>(table->headers.size()), more = count - before;
    const int at = position < 0 ? std::min(before, count) : position;
    const auto resize = [&](std::vector<std::wstring> &cells) {
        if (more > 0)
            cells.insert(cells.begin() + at, more, L"");
        else
            cells.erase(cells.begin() + at, cells.begin() + at - more);
    };
    resize(table->headers);
    for (std::vector<std::wstring> &row : table->rows) {
        resize(row);
        // The texts are one array for all rows: each row takes the next more of them, and a null
        // text leaves its cell empty.
        for (int i = 0; texts && i < more; i++)
            if (const wchar_t *text = *texts++) row[at + i] = text;
    }
}

static void resize_rows(xp_table *table, int count, int at) {
    const int before = static_cast<int>(table->rows.size());
    // An unusable place means the end. From 4 rows to 2 this gives at = 2, so rows 2 and 3 go;
    // with at = 1 and a count of 6, two empty rows come before the former row 1.
    if (at < 0 || at > before) at = std::min(before, count);
    if (count > before)
        table->rows.insert(table->rows.begin() + at, count - before, std::vector<std::wstring>(table->headers.size()));
    else
        table->rows.erase(table->rows.begin() + at, table->rows.begin() + at + before - count);
}

// Works through the attributes in the order given, and some only prepare others: cell must precede
// row_count, lines or value, column_position and inserted_texts must precede actual_columns, and
// line_count must precede lines.
int XpTableModify(uif_component *component, Widget, uif_attr *attributes, int n) {
    xp_table *const table = table_of(component);
    // Without a cell attribute this is the row behind the last, so writing a value there throws
    // from at().
    cell_place cell{static_cast<int>(table->rows.size()), 0};
    int row = -1, column = -1, count = 0;
    const wchar_t *const *inserted = nullptr;
    for (const uif_attr &given : std::span(attributes, n)) {
        const auto texts = [&] { return attr_value<const wchar_t *const *>(given); };
        switch (given.id) {
        case attribute::cell:
            cell = *attr_value<const cell_place *>(given);
            row = cell.row;
            break;
        case attribute::row_count:
            resize_rows(table, attr_value<int>(given), row);
            break;
        case table_attribute::column_position:
            column = attr_value<int>(given);
            break;
        case table_attribute::inserted_texts:
            inserted = texts();
            break;
        case attribute::actual_columns:
            resize_columns(table, attr_value<int>(given), column, inserted);
            break;
        case attribute::line_count:
            count = attr_value<int>(given);
            break;
        case attribute::lines:
            // The texts fill whole rows from cell.row on, whatever cell.column is. With 3 columns
            // and cell.row 2, text 4 goes to row 2 + 4 / 3 = 3, column 4 % 3 = 1. A null text
            // empties its cell.
            for (int i = 0, width = static_cast<int>(table->headers.size()); i < count; i++)
                table->rows.at(cell.row + i / width).at(i % width) = texts()[i] ? texts()[i] : L"";
            break;
        case attribute::value:
            table->rows.at(cell.row).at(cell.column) = attr_value<const wchar_t *>(given);
            // Only a single value counts as a modification; cells filled through lines don't.
            table->modified.push_back(cell);
            break;
        case table_attribute::header_texts:
            for (std::size_t i = 0; i < table->headers.size(); i++)
                table->headers[i] = texts()[i] ? texts()[i] : L"";
            break;
        case attribute::selected_cells:
            // A null pointer clears the selection.
            table->selected = attr_value<table_cells *>(given) ? *attr_value<table_cells *>(given) : table_cells();
            break;
        case attribute::modified_cells:
            table->modified.clear();
            break;
        case attribute::locked_columns:
            table->locked_columns = attr_value<int>(given);
            break;
        case attribute::current_cell: {
            const auto *const target = attr_value<const table_navigation *>(given);
            // The table keeps no current cell; the move is only reported, with whether the user
            // made it.
            _uifTableNavigateCB(component, target->cell.row, target->cell.column,
                                target->kind == table_navigation::by_user);
            break;
        }
        case table_attribute::edited_cell:
            // Set just for the time of the call, because XpTableInquire answers edited_cell from
            // it while the edit is being judged. It is reset before the result is looked at, so a
            // refusal leaves nothing behind.
            table->edited = attr_value<const cell_place *>(given);
            const bool is_accepted = _uif_table_process_edit_cell(component, attr_value<cell_place *>(given));
            table->edited = nullptr;
            // A refused edit ends the call: attributes before it have taken effect, those behind
            // it are skipped.
            if (!is_accepted) return 0;
        }
    }
    return 1;
}

Widget XpTableCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    auto *const data = class_data_of<TableData>(component);
    // The table has to be in the class data before XpTableModify looks for it there, and its
    // headers need their number first, as new rows take their width from them. XpTableDestroy
    // deletes it.
    data->xp_table = new xp_table;
    data->xp_table->headers.resize(data->columns);
    XpTableModify(component, nullptr, attributes, n);
    return XpCreateForm(parent, name, component, attributes, n);
}

int XpTableInquire(uif_component *component, Widget, uif_attr *attributes, int n) {
    xp_table *const table = table_of(component);
    // Has to be set by a cell or edited_cell attribute before value or cell_line is asked for,
    // since text() reads through it.
    const cell_place *cell = nullptr;
    for (const uif_attr &asked : std::span(attributes, n)) {
        const auto text = [&]() -> std::wstring * {
            // A cell behind the last row or column gives null, not an error.
            if (cell->row >= static_cast<int>(table->rows.size()) ||
                cell->column >= static_cast<int>(table->headers.size()))
                return nullptr;
            return &table->rows[cell->row][cell->column];
        };
        switch (asked.id) {
        case attribute::cell:
            cell = attr_value<const cell_place *>(asked);
            break;
        case attribute::value:
            // Answers point into the table itself, so they hold only until the next change to it.
            attr_answer<const wchar_t *>(asked, text() ? text()->c_str() : nullptr);
            break;
        case attribute::cell_line: {
            auto *const query = attr_value<line_query *>(asked);
            query->found = text() && query->line == 0;
            if (query->found) query->text = text()->data();
            break;
        }
        case table_attribute::all_headers:
            attr_answer<const std::vector<std::wstring> *>(asked, &table->headers);
            break;
        case attribute::selected_pairs:
            attr_answer<const table_cells *>(asked, &table->selected);
            break;
        case attribute::modified_cells:
            attr_answer<const table_cells *>(asked, &table->modified);
            break;
        case attribute::locked_columns:
            attr_answer<int>(asked, table->locked_columns);
            break;
        case table_attribute::edited_cell:
            // Outside an edit there is nothing to tell, and the inquiry stops with 0.
            if (!table->edited) return 0;
            cell = table->edited;
            *attr_value<table_edit *>(asked) = {*cell, text()->c_str()};
        }
    }
    return 1;
}

int XpTableManage(Widget widget) {
    return Xp_standard_manage(widget, nullptr);
}
int XpTableUnmanage(Widget widget) {
    return Xp_standard_unmanage(widget, nullptr);
}
int XpTableDestroy(Widget widget) {
    // The table is found through the widget's component, so it goes before the widget is
    // destroyed.
    delete table_of(widget->component);
    return Xp_standard_destroy(widget, nullptr);
}
int XpTableSetSensitive(uif_component *, int) {
    return 1;
}
int XpTableSetEditorNavigationMode(uif_component *, int) {
    return 1;
}
void XpTableUpdateTexts(TableData *) {}
void XpTableUpdateRowLabels(TableData *) {}
