// InputTable: the life of a table, and what it answers.
#include "base/growable_array.h"
#include "base/wide_strings.h"
#include "uif/attributes.h"
#include "uif/class_operations.h"
#include "uif/classes/component_access.h"
#include "uif/classes/table/table_record.h"
#include "uif/classes/table/table_texts.h"

#include <algorithm>
#include <span>

// Copies the elements but not what they point to: in a list of texts the pointers still lead to
// the texts of the resource file.
template <class T> static std::vector<T> list_of(const uif_attr &given) {
    const std::span<T> elements = xar_elements(attr_value<T *>(given));
    return {elements.begin(), elements.end()};
}

static table_column_type check_column(const uif_column_texts &column) {
    const std::span<wchar_t *> labels = xar_elements(column.texts);
    // A check column has just two values, named 0 and 1, and the texts that were given are their
    // labels.
    return {column.column, column_kind::check, {L"0", L"1"}, {labels.begin(), labels.end()}};
}

// Names and labels by turns.
static table_column_type option_column(const uif_column_texts &column) {
    table_column_type type{column.column, column_kind::option, {}, {}};
    const std::span<wchar_t *> texts = xar_elements(column.texts);
    // Takes two texts at a time; a last name without a label is left out, so five texts make two
    // options.
    for (std::size_t i = 0; i + 1 < texts.size(); i += 2) {
        type.names.emplace_back(texts[i]);
        type.labels.emplace_back(texts[i + 1]);
    }
    return type;
}

// --- what the resource file says ---

namespace {
// Sorts the attributes a table is created with. Some go to table->given, which apply_given later
// turns into the present settings, some wait here because they need others first, and the rest is
// forwarded. Attributes are forwarded with their pointers as they are, so whatever those point to
// must live until XpTableCreate is back.
struct creation {
    table_record *table;
    int visible_options = 8;
    std::vector<const wchar_t *> headers{}, row_labels{};
    std::vector<uif_attr> forwarded{}; // to the widget

    void take(const uif_attr &given);
    void set_columns(const uif_attr &given);
    void set_size(int value, int *size, const char *complaint);
    void set_locked_columns(const uif_attr &given);
};

void creation::set_size(int value, int *size, const char *complaint) {
    // A size that is too small is reported and leaves the earlier one in force.
    if (value < 1)
        uif_warning(warning_type::error, complaint, value);
    else
        *size = value;
}

void creation::set_columns(const uif_attr &given) {
    const int count = attr_value<int>(given);
    if (count < 1) {
        uif_warning(warning_type::error, "Table (%s,%s): cannot create with %d columns",
                    window_name_of(table->component), table->component->name, count);
        return;
    }
    // The present count is set here along with the given one, because apply_given does not set it
    // but needs it to size the lists for each column.
    table->given.columns = table->columns = count;
    forwarded.push_back(given);
}

void creation::set_locked_columns(const uif_attr &given) {
    const int count = attr_value<int>(given);
    if (count < 0) {
        uif_warning(warning_type::error, "InputTable: Locked Columns cannot be negative (%d)", count);
        return;
    }
    // Here 0 is a valid count, unlike for the columns.
    table->given.locked_columns = count;
    forwarded.push_back(given);
}

// Attributes may come in any order. When one is repeated the last usually counts, but check and
// option columns add up in one list, and for help texts the first stays.
void creation::take(const uif_attr &given) {
    auto &kept = table->given;
    switch (given.id) {
    case attribute::sensitive:
        table->is_sensitive = attr_value<int>(given);
        break;
    case attribute::visible_item_count:
        // A count below 1 is passed over without a warning, and the default of 8 stays.
        if (const int count = attr_value<int>(given); count > 0) visible_options = count;
        break;
    case attribute::visible_columns:
        set_size(attr_value<int>(given), &kept.visible_columns, "InputTable: visible columns too small (%d)");
        break;
    case attribute::visible_rows:
        set_size(attr_value<int>(given), &kept.visible_rows, "InputTable: visible rows too small (%d)");
        break;
    case attribute::actual_columns:
        set_columns(given);
        break;
    case attribute::column_widths:
        kept.column_widths = list_of<number_pair>(given);
        break;
    case attribute::selection_type:
        table->selection_type = attr_value<int>(given);
        break;
    case attribute::headers:
        headers = list_of<const wchar_t *>(given);
        break;
    case attribute::row_labels:
        row_labels = list_of<const wchar_t *>(given);
        break;
    case attribute::help_text:
        // A help text that the component already has is not replaced.
        if (!table->component->help_text) table->component->help_text = mknewwstr(attr_value<const wchar_t *>(given));
        break;
    case attribute::column_justify:
        kept.column_just = list_of<number_pair>(given);
        break;
    case attribute::column_header_justify:
        kept.header_just = list_of<number_pair>(given);
        break;
    case attribute::no_auto_size:
        // Being there is enough; the value is not looked at.
        table->auto_size = false;
        break;
    case attribute::locked_columns:
        set_locked_columns(given);
        break;
    case attribute::check_columns:
        // Check and option columns share this list, and merge_types lets the later entry win when
        // two name the same column.
        for (const uif_column_texts &column : list_of<uif_column_texts>(given))
            kept.column_types.push_back(check_column(column));
        break;
    case attribute::option_columns:
        for (const uif_column_texts &column : list_of<uif_column_texts>(given))
            kept.column_types.push_back(option_column(column));
        break;
    case attribute::file_data_columns:
        kept.file_columns = list_of<int>(given);
        break;
    case attribute::file_data_headers:
        kept.file_headers = list_of<int>(given);
        break;
    case attribute::file_data_row_labels:
        kept.file_row_labels = list_of<int>(given);
        break;
    default:
        // What is not known here is left for the widget to judge.
        forwarded.push_back(given);
    }
}
} // namespace

// Until the application sets something, a table is as it was given.
static void apply_given(table_record *table) {
    // Runs once the attributes are all taken, since the column count must be final: justifications
    // and types for columns beyond it are dropped. The empty first lists say that nothing has been
    // set yet, so columns that are not mentioned are left-justified.
    const auto &given = table->given;
    table->visible_columns = given.visible_columns;
    table->visible_rows = given.visible_rows;
    table->column_widths = given.column_widths;
    table->column_just = justify_columns(table->columns, {}, given.column_just);
    table->header_just = justify_columns(table->columns, {}, given.header_just);
    table->column_types = merge_types(table->columns, {}, given.column_types);
    table->file_columns = given.file_columns;
    table->file_headers = given.file_headers;
    table->file_row_labels = given.file_row_labels;
    table->row_labels = given.row_labels;
    // Row labels are shown from the start only when some were given.
    table->labels_shown = !given.row_labels.empty();
}

Widget _uifTableCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    auto *const table = new table_record;
    // The record belongs to the component from here until _uifTableDestroy deletes it. It has to
    // be in place, with its own link to the component, before the attributes are taken, as their
    // warnings and the help text use that link.
    component->class_data = static_cast<TableData *>(table);
    table->component = component;

    creation wanted{table};
    for (const uif_attr &given : std::span(attributes, n))
        wanted.take(given);
    // Labels wait until now because file_row_labels, which says how to treat them, may come after
    // them in the attributes. The first label has number 1.
    for (std::size_t row = 0; row < wanted.row_labels.size(); row++) {
        const int number = static_cast<int>(row) + 1;
        const wchar_t *const label =
            table_text(table->given.file_row_labels, number, wanted.row_labels[row], file_text::to_system);
        table->given.row_labels.emplace_back(label ? label : L"");
    }
    apply_given(table);

    // Makes one entry for each column: with three columns and two headers the third is null, and
    // headers beyond the last column are ignored.
    table_texts headers(table->columns);
    for (int column = 0; column < table->columns; column++)
        headers.add(table->file_headers, column + 1,
                    column < static_cast<int>(wanted.headers.size()) ? wanted.headers[column] : nullptr);
    std::vector<uif_attr> &forwarded = wanted.forwarded;
    // The address leads into headers, so that object must outlive the call of XpTableCreate.
    if (!wanted.headers.empty()) forwarded.push_back(attr(table_attribute::header_texts, headers.data()));
    // Points at the record's own list, not at a copy.
    forwarded.push_back(attr(table_attribute::column_types, &table->column_types));
    forwarded.push_back(attr(attribute::visible_item_count, wanted.visible_options));
    forwarded.push_back(attr(attribute::selection_type, table->selection_type));
    const Widget widget = XpTableCreate(parent, name, component, forwarded.data(), static_cast<int>(forwarded.size()));
    // Sensitivity was held back from the forwarded attributes, so it is set once the widget
    // exists.
    if (!table->is_sensitive) XpTableSetSensitive(component, 0);
    return widget;
}

int _uifTableManage(Widget widget, uif_component *) {
    return XpTableManage(widget);
}

int _uifTableUnmanage(Widget widget, uif_component *component) {
    if (table_record *const table = table_of(component)) {
        // Row -1 is what makes uif_table_get_current_cell report no cell, even though the column
        // is 0.
        table->current_column = 0;
        table->current_row = -1;
    }
    return XpTableUnmanage(widget);
}

int _uifTableDestroy(Widget widget, uif_component *component) {
    _uif_table_update_lock(component);
    // The widget goes before the record, because at creation it was given the address of the
    // record's column_types.
    const int result = XpTableDestroy(widget);
    if (table_record *const table = table_of(component)) {
        // Drops the row and column names while the record is still attached to the component.
        _uif_id_table_set_row_names(component, 0, nullptr);
        _uif_id_table_set_col_names(component, 0, nullptr);
        // Detached before it is deleted, so that the component does not keep a pointer to a dead
        // record.
        component->class_data = nullptr;
        delete table;
    }
    return result;
}

// --- what it answers ---

static bool answer(const table_record &table, const uif_attr &asked) {
    // Answers what the record itself knows. The current cell is given as it stands, so row -1 may
    // come with column 0, unlike in uif_table_get_current_cell.
    switch (asked.id) {
    case attribute::visible_columns:
        attr_answer<int>(asked, table.visible_columns);
        return true;
    case attribute::visible_rows:
        attr_answer<int>(asked, table.visible_rows);
        return true;
    case attribute::actual_columns:
        attr_answer<int>(asked, table.columns);
        return true;
    case attribute::row_count:
        attr_answer<int>(asked, table.rows);
        return true;
    case attribute::current_cell:
        attr_answer<table_navigation>(asked, {{table.current_row, table.current_column}, 0});
        return true;
    }
    return false;
}

int _uifTableInquire(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    const table_record *const table = table_of(component);
    if (!table) return 0;
    std::vector<uif_attr> forwarded;
    // What the record cannot answer goes to the widget in its old order, which keeps a cell ahead
    // of the value asked for it.
    for (const uif_attr &asked : std::span(attributes, n))
        if (!answer(*table, asked)) forwarded.push_back(asked);
    // When the record has answered everything the widget is not asked and the result is 1.
    // Otherwise the widget's result comes back as 0 or 1, whatever other number it was.
    return forwarded.empty() || XpTableInquire(component, widget, forwarded.data(), static_cast<int>(forwarded.size()));
}
