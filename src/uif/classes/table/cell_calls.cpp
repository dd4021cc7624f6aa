// The calls about single cells: their texts, the selection, and where the user is.
#include "uif/callbacks.h"
#include "uif/calls.h"
#include "uif/classes/table/find_table.h"
#include "uif/classes/table/table_texts.h"

#include <algorithm>
#include <span>

// Measures the cell against the row and column counts that the record holds now, so the answer is
// good only until rows or columns come or go.
static bool has_cell(const table_record &table, int row, int column) {
    return _uifTableIsValidCoord(table.rows, table.columns, row, column, selection_type::cell);
}

// --- texts ---

static std::wstring text_to_show(const table_record &table, const cell_place &cell, const wchar_t *text) {
    // Cells count their columns from 0 and file_columns from 1, hence the + 1: the cell in column
    // 0 is looked up as column 1.
    const wchar_t *const shown = table_text(table.file_columns, cell.column + 1, text, file_text::to_system);
    // A std::wstring cannot be made from a null pointer, so a missing text turns into an empty
    // one. A caller that has to tell the two apart must look at the text it passed in, as
    // uif_table_set_value does.
    return shown ? shown : L"";
}

// Keeps what an application gets until the next call. False where there is no text.
static bool keep_text_to_give(const table_record &table, int column, const wchar_t *text, std::wstring *kept) {
    // The way back from text_to_show: to_generic here, to_system there, with the same step from a
    // 0-based to a 1-based column.
    const wchar_t *const given = table_text(table.file_columns, column + 1, text, file_text::to_generic);
    *kept = given ? given : L"";
    // A missing text and an empty one both leave kept empty, so only this result tells them apart.
    return given != nullptr;
}

// Writes one cell and, in the same step, drops the lists of modified and selected cells and asks
// for a new layout. A caller that wants to keep those lists needs uif_table_modify_cell instead.
// The result uif_done says that the table was found.
int uif_table_set_value(const char *window, const char *component, int row, int column, const wchar_t *text) {
    uif_component *const found =
        find_table(window, component, warning_type::warning, "table set value: component (%s,%s) not found");
    if (!found) return uif_refused;
    const cell_place cell{row, column};
    const std::wstring shown = text_to_show(*table_of(found), cell, text);
    // The test is on text, not on shown: a null text reaches the table as null, although shown is
    // an empty string by then. Both cell and shown are passed by address and must live until
    // set_attributes is back.
    set_attributes(found, {attr(attribute::cell, &cell), attr(attribute::value, text ? shown.c_str() : nullptr),
                           attr(attribute::modified_cells, nullptr), attr(attribute::selected_cells, nullptr),
                           attr(table_attribute::relayout, 1)});
    return uif_done;
}

// The text handed out lives in kept and is replaced by the next call, whatever table that one is
// for. The text argument may be null when only the result matters: uif_done for a cell with a
// text, an empty one included, and uif_refused without.
int uif_table_query_value(const char *window, const char *component, int row, int column, const wchar_t **text) {
    static std::wstring kept;
    // Only negative numbers are stopped here. The upper bounds are not tested, so a row past the
    // end goes on to the inquiry.
    if (row < 0 || column < 0) {
        uif_warning(warning_type::error, "Table query invalid cell %d %d", row, column);
        return uif_refused;
    }
    uif_component *const found =
        find_table(window, component, warning_type::warning, "table query value: component (%s,%s) not found");
    if (!found) return uif_refused;
    const cell_place cell{row, column};
    // Starts as null, so that an inquiry which leaves it alone ends as a cell without text.
    const wchar_t *value = nullptr;
    uif_attr inquiries[] = {attr(attribute::cell, &cell), attr(attribute::value, &value)};
    uif_id_inquire_component(found, inquiries, 2);
    const bool is_there = keep_text_to_give(*table_of(found), column, value, &kept);
    if (text) *text = is_there ? kept.c_str() : nullptr;
    return is_there ? uif_done : uif_refused;
}

// Gives one line of a cell's text. The characters may be written to, but they are a copy in a
// buffer of this call alone: changes do not reach the table, and the next call replaces them.
wchar_t *uif_table_get_line_(const char *window, const char *component, int row, int column, int line) {
    static std::wstring kept;
    if (line < 0) return nullptr;
    uif_component *const found =
        find_table(window, component, warning_type::warning, "table get line: component (%s,%s) not found");
    // A missing table has been complained about by find_table, while a cell outside the table
    // gives null without a word. The test for found must stay first, because has_cell gets the
    // record by reference.
    if (!found || !has_cell(*table_of(found), row, column)) return nullptr;
    const cell_place cell{row, column};
    // Question and answer share this one record: the line number goes in, found and text come
    // back. It starts as not found, with no text.
    line_query query{0, line, nullptr};
    uif_attr inquiries[] = {attr(attribute::cell, &cell), attr(attribute::cell_line, &query)};
    uif_id_inquire_component(found, inquiries, 2);
    // For a line that is not found the right-hand side does not run, so kept still has the text of
    // an earlier call.
    if (!query.found || !keep_text_to_give(*table_of(found), column, query.text, &kept)) return nullptr;
    return kept.data();
}

// --- what a cell can hold ---

static uif_component *find_table_with_cell(const char *call, const char *window, const char *component, int row,
                                           int column) {
    // Looked up without naming a class, unlike in find_table, so that a component of another class
    // is still found and gets a complaint of its own.
    uif_component *const found = live_component(window, component);
    const table_record *const table = table_of(found);
    if (!table) {
        // Both formats take the same three arguments in the same order, and have to go on doing so
        // when one is changed.
        uif_warning(warning_type::warning,
                    found ? "%s component (%s,%s) is not an InputTable" : "%s component (%s,%s) not found", call,
                    window, component);
        return nullptr;
    }
    // Callers rely on this check: uif_table_query_cell uses the column as an index right after it.
    if (has_cell(*table, row, column)) return found;
    uif_warning(warning_type::error, "%s component (%s,%s) invalid cell: (%d,%d)", call, window, component, row,
                column);
    return nullptr;
}

// Only the array of addresses is new; the characters still belong to the strings in texts. What is
// handed out therefore holds no longer than the column's type stays unchanged, and the array
// itself only until it is next filled.
static const wchar_t *const *addresses_of(const std::vector<std::wstring> &texts,
                                          std::vector<const wchar_t *> *addresses) {
    addresses->clear();
    for (const std::wstring &text : texts)
        addresses->push_back(text.c_str());
    // An empty list is answered with null, so the application should go by option_count before it
    // reads names or labels.
    return texts.empty() ? nullptr : addresses->data();
}

int uif_table_query_cell(const char *window, const char *component, int row, int column, const uif_attr *attributes,
                         int n) {
    // Two arrays, so that one call can ask for names and labels together without the second answer
    // overwriting the first.
    static std::vector<const wchar_t *> names, labels;
    constexpr char call[] = "uif_table_query_cell:";
    const uif_component *const found = find_table_with_cell(call, window, component, row, column);
    if (!found) return uif_refused;
    // The type belongs to the whole column: two cells in different rows of it get the same
    // answers, and the row only has to exist.
    const table_column_type &type = table_of(found)->column_types[column];
    for (const uif_attr &asked : std::span(attributes, n)) {
        switch (asked.id) {
        case table_cell_attribute::option_count:
            attr_answer<int>(asked, type.names.size());
            break;
        case table_cell_attribute::option_names:
            attr_answer<const wchar_t *const *>(asked, addresses_of(type.names, &names));
            break;
        case table_cell_attribute::option_labels:
            attr_answer<const wchar_t *const *>(asked, addresses_of(type.labels, &labels));
            break;
        case table_cell_attribute::kind:
            attr_answer<int>(asked, type.kind);
            break;
        default:
            // An unknown attribute costs a warning and nothing more: the others are still answered
            // and the result stays uif_done.
            uif_warning(warning_type::warning, "%s component (%s,%s) invalid attribute: %d", call, window, component,
                        asked.id);
        }
    }
    return uif_done;
}

int uif_table_modify_cell(const char *window, const char *component, int row, int column, const uif_attr *attributes,
                          int n) {
    constexpr char call[] = "uif_table_modify_cell:";
    uif_component *const found = find_table_with_cell(call, window, component, row, column);
    if (!found) return uif_refused;
    const wchar_t *text = nullptr;
    // Reads the whole list before anything is set, so when a text is given twice the last one
    // counts.
    for (const uif_attr &given : std::span(attributes, n)) {
        if (given.id == table_cell_attribute::text)
            text = attr_value<const wchar_t *>(given);
        else
            uif_warning(warning_type::warning, "%s component (%s,%s) invalid attribute: %d", call, window, component,
                        given.id);
    }
    // No text, or a last one that is null, leaves the cell as it is. To pass a null text on to the
    // table, use uif_table_set_value.
    if (!text) return uif_done;
    const cell_place cell{row, column};
    const std::wstring shown = text_to_show(*table_of(found), cell, text);
    return set_attributes(found, {attr(attribute::cell, &cell), attr(attribute::value, shown.c_str())});
}

// --- selected and modified cells ---

int uif_table_set_selections(const char *window, const char *component, const cell_place *cells, int count) {
    uif_component *const found = find_table(window, component, warning_type::error,
                                            "uif_table_set_selections: component (%s,%s) not found or not table");
    if (!found) return uif_refused;
    // A negative count is taken as 0. With 0 the cells are not read, so the pointer may then be
    // null.
    const table_cells selected(cells, cells + std::max(count, 0));
    // An empty list is passed as null, the same value with which uif_table_set_value drops the
    // selection.
    set_attributes(found, {attr(attribute::selected_cells, selected.empty() ? nullptr : &selected)});
    return uif_done;
}

// The result is -1 without a table or a list, 0 for an empty list, and otherwise the number of
// cells. The address is set to null first, so it is non-null only when there is something to read.
// The cells are copied into the caller's kept, which makes them independent of later changes in
// the table.
static int give_cells(const char *window, const char *component, int which, table_cells *kept,
                      const cell_place **cells) {
    *cells = nullptr;
    uif_component *const found = live_component(window, component, {component_class::input_table});
    const auto *const selected = table_of(found) ? inquire_attribute<const table_cells *>(found, which) : nullptr;
    if (!selected) return -1;
    *kept = *selected;
    if (!kept->empty()) *cells = kept->data();
    return static_cast<int>(kept->size());
}

int uif_table_get_selections(const char *window, const char *component, const cell_place **cells) {
    // Each getter has its own list, so asking for the modified cells leaves an earlier answer
    // about the selection intact.
    static table_cells kept;
    return give_cells(window, component, attribute::selected_pairs, &kept, cells);
}
int uif_table_get_mod_cells(const char *window, const char *component, const cell_place **cells) {
    static table_cells kept;
    return give_cells(window, component, attribute::modified_cells, &kept, cells);
}

int uif_table_reset_mod_cells(const char *window, const char *component) {
    // A null list stands for no modified cells, as it does in uif_table_set_value.
    uif_attr attributes[] = {attr(attribute::modified_cells, nullptr)};
    uif_modify_component(window, component, component_db::instances, attributes, 1);
    return uif_done;
}

// --- where the user is ---

int uif_table_get_current_cell(const char *window, const char *component, int *row, int *column) {
    const uif_component *const found =
        find_table(window, component, warning_type::warning,
                   "uif_table_get_current_cell: component (%s,%s) not found or not InputTable");
    if (!found) return uif_refused;
    const table_record &table = *table_of(found);
    // A cell needs both numbers, so half a place is reported as none: after _uifTableUnmanage the
    // record has row -1 and column 0, and the caller gets -1 and -1.
    const bool is_there = table.current_row >= 0 && table.current_column >= 0;
    *row = is_there ? table.current_row : -1;
    *column = is_there ? table.current_column : -1;
    return uif_done;
}

int uif_table_set_current_cell(const char *window, const char *component, int row, int column) {
    uif_component *const found =
        find_table(window, component, warning_type::warning,
                   "uif_table_set_current_cell: component (%s,%s) not found or not InputTable");
    if (!found) return uif_refused;
    _uif_id_table_set_current_cell(found, row, column, table_navigation::by_application, 0);
    return uif_done;
}

int _uif_id_table_set_current_cell(uif_component *table, int row, int column, int kind, int from_trail) {
    table_navigation target{{row, column}, kind};
    // A move that comes from a trail goes by an attribute of its own, so the class can tell it
    // from one made by the application or the user.
    return modify_attribute(table, from_trail ? attribute::replayed_current_cell : attribute::current_cell, &target);
}

int uif_table_get_active_cell(const char *window, const char *component, int *row, int *column) {
    uif_component *const found = live_component(window, component, {component_class::input_table});
    // The active cell is asked of the table by attribute, whereas the current cell is read
    // straight from the record. Without a table or an answer, row and column stay untouched and no
    // warning is given.
    const auto *const cell =
        table_of(found) ? inquire_attribute<const cell_place *>(found, table_attribute::active_cell) : nullptr;
    if (!cell) return uif_refused;
    *row = cell->row;
    *column = cell->column;
    return uif_done;
}

int _uif_table_set_active_cell(const char *window, const char *component, int row, int column) {
    uif_component *const found = live_component(window, component, {component_class::input_table});
    const cell_place cell{row, column};
    return table_of(found) ? set_attributes(found, {attr(table_attribute::active_cell, &cell)}) : uif_refused;
}

// --- editing ---

int _uif_table_get_edited_cell(const char *window, const char *component, int *row, int *column, const wchar_t **text) {
    static std::wstring kept;
    uif_component *const found =
        find_table(window, component, warning_type::warning, "table get edited cells: component (%s,%s) not found");
    table_edit edit{{}, nullptr};
    // A negative row means that no cell is being edited. The order matters, since edit says
    // something only after the inquiry has succeeded.
    if (!found || !get_attribute(found, table_attribute::edited_cell, &edit) || edit.cell.row < 0) return uif_refused;
    // The result is not needed: an edited cell without text gives an empty string, so after
    // uif_done the text is not null.
    keep_text_to_give(*table_of(found), edit.cell.column, edit.text, &kept);
    *row = edit.cell.row;
    *column = edit.cell.column;
    *text = kept.c_str();
    return uif_done;
}

int uif_table_get_edited_cell(uif_callback_info *info, int *row, int *column, const wchar_t **text) {
    char *window, *component;
    int reason;
    // Takes the window and the component from the callback itself, so an application can ask from
    // inside a callback without knowing which table it came from.
    if (uif_query_callback(info, &window, &component, &reason) != uif_done) return uif_refused;
    return _uif_table_get_edited_cell(window, component, row, column, text);
}

int uif_table_set_editor_navigation(const char *window, const char *component, int mode) {
    uif_component *const found =
        find_table(window, component, warning_type::error,
                   "uif_table_set_editor_navigation: component (%s,%s) not found or not InputTable");
    if (!found) return uif_refused;
    // Only 0 and 1 get through; another mode leaves the present setting as it was.
    if (mode == 0 || mode == 1) return set_attributes(found, {attr(table_setting::editor_navigation, mode)});
    uif_warning(warning_type::warning, "uif_table_set_editor_navigation: component (%s,%s) set to invalid mode (%d)",
                window, component, mode);
    return uif_refused;
}

// --- trails ---

int _uif_table_update_mods(uif_component *component, const cell_place *cell, const wchar_t *text) {
    // Puts a modified text from a trail back into its cell and marks the cell as modified. The
    // cell is dereferenced for its column, so it must not be null.
    const table_record *const table = table_of(component);
    if (!table) return uif_refused;
    const std::wstring shown = text_to_show(*table, *cell, text);
    uif_attr attributes[] = {attr(attribute::cell, cell), attr(attribute::replayed_selection, shown.c_str()),
                             attr(attribute::cell_modified, 1)};
    // The 3 has to match the length of the array above.
    return uif_id_modify_component(component, attributes, 3);
}

int _uif_table_set_edited_cell(uif_component *table, const cell_place *cell) {
    // Only the table is tested for null; the cell is passed on as it comes.
    return table ? modify_attribute(table, attribute::edited_cell, cell) : uif_refused;
}
int _uif_table_set_begin_edit_cell(uif_component *table, const cell_place *cell) {
    return table ? modify_attribute(table, attribute::begin_edit_cell, cell) : 0;
}
