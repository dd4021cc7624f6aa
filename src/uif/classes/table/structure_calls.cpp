// The calls that fill tables, and change how many rows and columns they have. Whatever changes the structure ends an
// edit that is being reported: the widget then knows that the cell is no longer where it was.
#include "uif/calls.h"
#include "uif/classes/table/find_table.h"
#include "uif/classes/table/table_texts.h"

#include <algorithm>
#include <span>

// Fills tables with headers, labels and items, reads headers and labels back, and adds or removes
// rows and columns by handing attributes to set_attributes. The calls that add or set rows and
// columns work out how many items they need, state the place as attributes and go through
// uif_table_set_items to uif_manage_text. uif_table_set_items_low takes the place out of such
// attributes again and writes either rows or columns. Headers, labels and deletions go to the
// table directly, after _uif_table_update_lock. Positions given by callers count from 0, with -1
// for the end, while table_texts is given numbers from 1.
static const uif_attr no_selection = attr(attribute::selected_cells, nullptr);
// Goes along with no_selection wherever the number of rows or columns is set here, since a mark
// kept from before would name a place that may now hold another cell.
static const uif_attr nothing_modified = attr(attribute::modified_cells, nullptr);

// --- headers and labels ---

int uif_table_set_headers(const char *window, const char *component, int count, const wchar_t *const *headers,
                          uif_attr *attributes, int n) {
    uif_component *const found =
        find_table(window, component, warning_type::warning, "table set headers: component (%s,%s) not found");
    if (!found) return uif_refused;
    _uif_table_update_lock(found);
    // A negative count gives an empty list and no turn of the loop, but it still goes into
    // actual_columns as it is, so set_attributes decides about it.
    table_texts texts(std::max(count, 0));
    for (int column = 0; column < count; column++)
        texts.add(table_of(found)->file_headers, column + 1, headers ? headers[column] : nullptr);
    // The table starts anew: with row_count 0 the old rows go, as their items were laid out for
    // the old columns. The attribute holds the address of the texts, so they have to live until
    // this call is back.
    const int result = set_attributes(
        found, {attr(table_attribute::editable_cells, nullptr), attr(table_attribute::multi_line_columns, nullptr),
                no_selection, nothing_modified, attr(attribute::row_count, 0), attr(attribute::actual_columns, count),
                attr(table_attribute::header_texts, texts.data()), attr(table_attribute::relayout, 0)});
    // The attributes of the application come last, and only if the new structure took, so that
    // they meet the new number of columns. Failure of either step leads to the warning.
    if (result == uif_done && set_own_attributes(found, attributes, n) == uif_done) return uif_done;
    uif_warning(warning_type::warning, "table set headers: unable to modify component (%s,%s)", window, component);
    return uif_refused;
}

// Without a list of labels the count is still set and a null list goes with it. A null label
// inside a list is passed on as null.
int uif_table_set_row_labels(const char *window, const char *component, int count, const wchar_t *const *labels) {
    uif_component *const found =
        find_table(window, component, warning_type::warning, "table set row labels: component (%s,%s) not found");
    if (!found) return uif_refused;
    _uif_table_update_lock(found);
    table_texts texts(std::max(count, 0));
    // The marks in file_row_labels count from 1, so row 0 is looked up as 1.
    for (int row = 0; labels && row < count; row++)
        texts.add(table_of(found)->file_row_labels, row + 1, labels[row]);
    const int result = set_attributes(found, {attr(table_setting::row_label_count, count),
                                              attr(table_setting::row_label_texts, labels ? texts.data() : nullptr),
                                              attr(table_attribute::relayout, 0)});
    if (result != uif_done)
        uif_warning(warning_type::warning, "table set row labels: unable to modify component (%s,%s)", window,
                    component);
    return result;
}

namespace {
// Texts that an application gets, until the next call.
struct given_texts {
    // Owns the characters that addresses points to, so the two are always filled together.
    std::vector<std::wstring> texts;
    std::vector<const wchar_t *> addresses;

    int take(const std::vector<std::wstring> &shown, const std::vector<int> &marked, const wchar_t *const **result);
};

// Passes each shown text through table_text with its number from 1 and keeps the outcome. The
// result points into this object and stays good until the next take on it, which clears both
// vectors.
int given_texts::take(const std::vector<std::wstring> &shown, const std::vector<int> &marked,
                      const wchar_t *const **result) {
    texts.clear();
    addresses.clear();
    for (const std::wstring &text : shown)
        texts.emplace_back(table_text(marked, static_cast<int>(texts.size()) + 1, text.c_str(), file_text::to_generic));
    // This needs a loop of its own: texts can move its strings while it grows, and a short string
    // may keep its characters inside itself, so addresses taken during the first loop could be
    // stale.
    for (const std::wstring &text : texts)
        addresses.push_back(text.c_str());
    *result = addresses.data();
    return static_cast<int>(texts.size());
}
} // namespace

int uif_table_get_headers(const char *window, const char *component, const wchar_t *const **headers) {
    // One object serves all tables, so the headers got for one table are gone once those of
    // another are asked for. Row labels have their own object, and the two calls do not disturb
    // each other.
    static given_texts given;
    uif_component *const found =
        find_table(window, component, warning_type::error, "uif table get headers: Component %s@%s not found");
    const std::vector<std::wstring> *shown = nullptr;
    // -1 tells a failure apart from a table with 0 headers. The pointer of the caller is left as
    // it was then.
    if (!found || !get_attribute(found, table_attribute::all_headers, &shown)) return -1;
    return given.take(*shown, table_of(found)->file_headers, headers);
}

int uif_table_get_row_labels(const char *window, const char *component, const wchar_t *const **labels) {
    static given_texts given;
    const table_record *const table = table_of(
        find_table(window, component, warning_type::warning, "uif table get row labels: Component %s@%s not found"));
    return table ? given.take(table->row_labels, table->file_row_labels, labels) : -1;
}

// --- items ---

namespace {
// What the attributes of the application say about the place of the items.
struct item_place {
    // New rows go behind the last one, unless a cell is given too, which then decides.
    bool appends = false;
    // Points to the cell that the attribute refers to, so an item_place must not outlive it.
    const cell_place *cell = nullptr;
    // A column of -1 means that rows are wanted. A column_count of -1 has the number of new
    // columns worked out from the items.
    int column = -1, column_count = 0; // new columns
    std::vector<uif_attr> rest;
};

// Where one kind of attribute comes twice, the later one counts. What says nothing about the place
// keeps its order in rest and is applied after the items.
item_place place_of(std::span<const uif_attr> attributes) {
    item_place place;
    for (const uif_attr &given : attributes) {
        switch (given.id) {
        case attribute::append:
            place.appends = attr_value<int>(given);
            break;
        case attribute::cell:
            place.cell = attr_value<const cell_place *>(given);
            break;
        case table_attribute::column_position:
            place.column = attr_value<int>(given);
            break;
        case table_setting::new_column_count:
            place.column_count = attr_value<int>(given);
            break;
        case attribute::text_editable:
            break; // says something about text areas
        default:
            place.rest.push_back(given);
        }
    }
    return place;
}

int rounded_up(int count, int divisor) {
    // 7 items in 3 columns take (7 + 3 - 1) / 3 = 3 rows. A divisor of 0, as with a table that has
    // no rows yet, gives 0 instead of a division by zero.
    return divisor > 0 ? (count + divisor - 1) / divisor : 0;
}
} // namespace

// New rows at the place, or all rows anew. Then cells without an item are empty, whatever they were before.
static void set_row_items(uif_component *component, const item_place &place, std::span<const wchar_t *const> items) {
    // The caller has made sure of at least one column, which the remainder in the loop depends on.
    const table_record &table = *table_of(component);
    const int given = static_cast<int>(items.size()), new_rows = rounded_up(given, table.columns);
    const bool adds = place.appends || place.cell;
    // A cell wins over append. Append alone starts at row table.rows, just behind the last one,
    // and without either the items start at row 0 and replace what is there.
    const cell_place start = place.cell ? *place.cell : cell_place{adds ? table.rows : 0, 0};
    // From column 0 the last row is filled up: 5 items in 3 columns make 2 rows and 6 texts, the
    // sixth of them null. From any other column only the given items are sent.
    const int count = start.column == 0 ? new_rows * table.columns : given;
    table_texts texts(count);
    // The column wraps at the end of a row: with 3 columns and a start in column 1, item 2 gives
    // (1 + 2) % 3 + 1 = 1, the first column of the next row.
    for (int i = 0; i < count; i++)
        texts.add(table.file_columns, (start.column + i) % table.columns + 1, i < given ? items[i] : nullptr);
    // Both start and texts are passed by address and have to outlive the call. Added rows count on
    // top of the old ones, while rows set anew are the whole count, so a longer table shrinks.
    set_attributes(component,
                   {no_selection, attr(attribute::cell, &start),
                    attr(attribute::row_count, (adds ? table.rows : 0) + new_rows), attr(attribute::line_count, count),
                    attr(attribute::lines, texts.data()), nothing_modified, attr(table_attribute::relayout, 1)});
}

// New columns, with their cells row by row.
static void set_column_items(uif_component *component, const item_place &place, std::span<const wchar_t *const> items) {
    const table_record &table = *table_of(component);
    const int item_count = static_cast<int>(items.size());
    // -1 asks for as many columns as the items fill: 7 items in a table of 3 rows give 3 columns,
    // and the last two of the 9 cells get null texts.
    const int new_columns = place.column_count == -1 ? rounded_up(item_count, table.rows) : place.column_count;
    // With no new columns the count is 0, so the loop never takes a remainder by 0.
    const int count = std::max(new_columns, 0) * table.rows;
    // Only columns put behind the last one are looked up among the given file columns. Those put
    // in front of others get an empty list, so none of them counts as marked.
    const std::vector<int> marked = place.column == table.columns ? table.given.file_columns : std::vector<int>();
    table_texts texts(count);
    // The items run row by row: with 2 new columns at position 4, item 3 belongs to the second of
    // them, which is 4 + 1 + 1 = 6 counted from 1.
    for (int i = 0; i < count; i++)
        texts.add(marked, place.column + i % new_columns + 1, i < item_count ? items[i] : nullptr);
    set_attributes(component, {no_selection, attr(table_attribute::inserted_texts, texts.data()),
                               attr(table_attribute::column_position, place.column),
                               attr(attribute::actual_columns, table.columns + new_columns), nothing_modified,
                               attr(table_attribute::relayout, 1)});
}

int uif_table_set_items_low(const char *window, const char *component, int count, const wchar_t *const *items,
                            const uif_attr *attributes, int n) {
    uif_component *const found =
        find_table(window, component, warning_type::warning, "table set items low : component (%s,%s) not found");
    // Without a column there is no place for an item, so such a table is refused before the lock.
    if (!found || table_of(found)->columns < 1) return uif_refused;
    _uif_table_update_lock(found);
    const item_place place = place_of(std::span(attributes, n));
    const std::span<const wchar_t *const> texts(items, count);
    // A column position decides for columns, even if append or a cell is given as well.
    if (place.column >= 0)
        set_column_items(found, place, texts);
    else
        set_row_items(found, place, texts);
    // These follow the items, so that they apply to the table in its new size.
    set_own_attributes(found, place.rest.data(), static_cast<int>(place.rest.size()));
    return uif_done;
}

int uif_table_set_items(const char *window, const char *component, int count, table_items items, uif_attr *attributes,
                        int n) {
    // A negative items.count switches this check off. Otherwise too few texts are refused before
    // anything changes.
    if (items.count >= 0 && count > items.count) {
        uif_warning(warning_type::error, "Table: %d texts are needed, only %d are given, component (%s,%s)", count,
                    items.count, window, component);
        return uif_refused;
    }
    return uif_manage_text(window, component, 1, count, items.texts, attributes, n);
}

// --- rows ---

// How many items rows have; a count below 1 stays, since it means a file, or nothing.
static int items_of_rows(int rows, int columns) {
    // 3 rows of 4 columns take 12 items, and -1 stays -1. Inserting columns uses this the other
    // way round, with new columns times the rows of the table.
    return rows > 0 ? rows * columns : rows;
}

int uif_table_set_rows(const char *window, const char *component, int rows, table_items items, uif_attr *attributes,
                       int n) {
    const int columns = uif_table_column_count(window, component);
    if (columns < 0) return uif_refused;
    return uif_table_set_items(window, component, items_of_rows(rows, columns), items, attributes, n);
}

int uif_table_append_rows(const char *window, const char *component, int rows, table_items items, uif_attr *attributes,
                          int n) {
    const int columns = uif_table_column_count(window, component);
    if (columns < 0) return uif_refused;
    std::vector<uif_attr> all(attributes, attributes + n);
    // An append given by the application could say 0, so it is taken out and the one added below
    // is the only one. This works on a copy, and the array of the application stays as it was.
    std::erase_if(all, [](const uif_attr &given) { return given.id == attribute::append; });
    all.push_back(attr(attribute::append, 1));
    return uif_table_set_items(window, component, items_of_rows(rows, columns), items, all.data(),
                               static_cast<int>(all.size()));
}

int uif_table_insert_rows(const char *window, const char *component, int row, int rows, table_items items,
                          uif_attr *attributes, int n) {
    const uif_component *const found =
        find_table(window, component, warning_type::warning, "table insert rows: component (%s,%s) not found");
    if (!found) return uif_refused;
    const table_record &table = *table_of(found);
    // A row equal to table.rows is allowed and means the place behind the last row. -1 passes here
    // because it is turned into an append below.
    if (row < -1 || row > table.rows) {
        uif_warning(warning_type::warning, "Table: cannot insert at row %d (of %d), component (%s,%s)", row, table.rows,
                    window, component);
        return uif_refused;
    }
    if (row == -1) return uif_table_append_rows(window, component, rows, items, attributes, n);
    // The attribute holds the address of this cell, so it has to live until uif_table_set_items is
    // back. Column 0 makes the items fill whole rows.
    const cell_place cell{row, 0};
    std::vector<uif_attr> all(attributes, attributes + n);
    all.push_back(attr(attribute::cell, &cell));
    return uif_table_set_items(window, component, items_of_rows(rows, table.columns), items, all.data(),
                               static_cast<int>(all.size()));
}

int uif_table_delete_rows(const char *window, const char *component, int row, int count) {
    uif_component *const found =
        find_table(window, component, warning_type::warning, "table delete rows: component (%s,%s) not found");
    if (!found) return uif_refused;
    _uif_table_update_lock(found);
    // -1 deletes at the end: of 10 rows, the last 3 start at row 7. A negative count is taken as 0
    // here and refused in the next step.
    const int rows = table_of(found)->rows, first = row == -1 ? rows - std::max(count, 0) : row;
    // The comparison subtracts, so that a large first and count cannot overflow in a sum. Deleting
    // no rows, or all of them, is allowed.
    if (count < 0 || first < 0 || first > rows - count) {
        uif_warning(warning_type::error, "Table: Invalid number of rows to delete: %d from %d (currently %d)", count,
                    row == -1 ? 0 : row, rows);
        return uif_refused;
    }
    // The cell says where rows go, and the lower row_count says how many.
    const cell_place cell{first, 0};
    set_attributes(found, {attr(attribute::cell, &cell), no_selection, attr(attribute::row_count, rows - count),
                           nothing_modified, attr(table_attribute::relayout, 1)});
    return uif_done;
}

int uif_table_row_count(const char *window, const char *component) {
    const table_record *const table = table_of(live_component(window, component));
    // -1 tells a missing table apart from one with 0 rows.
    return table ? table->rows : -1;
}

// --- columns ---

int uif_table_insert_columns(const char *window, const char *component, int column, int columns, table_items items,
                             uif_attr *attributes, int n) {
    uif_component *const found =
        find_table(window, component, warning_type::warning, "table insert columns: component (%s,%s) not found");
    if (!found) return uif_refused;
    const table_record &table = *table_of(found);
    // Appending is turned into a plain position first, so it meets the same checks as any other
    // place.
    const int position = column == -1 ? table.columns : column;
    if (position < 0 || position > table.columns) {
        uif_warning(warning_type::warning, "Table: cannot insert at column %d (of %d), component (%s,%s)", column,
                    table.columns, window, component);
        return uif_refused;
    }
    // With 2 locked columns the positions 0 and 1 are refused, and 2 is the first one allowed.
    if (position < inquire_attribute<int>(found, attribute::locked_columns)) {
        uif_warning(warning_type::warning, "Table: cannot insert at column %d (Locked Column)", column);
        return uif_refused;
    }
    std::vector<uif_attr> all(attributes, attributes + n);
    // The position makes uif_table_set_items_low write columns instead of rows, and the count
    // below spares it from working out their number, unless that is -1.
    all.push_back(attr(table_attribute::column_position, position));
    all.push_back(attr(table_setting::new_column_count, columns));
    return uif_table_set_items(window, component, items_of_rows(columns, table.rows), items, all.data(),
                               static_cast<int>(all.size()));
}

int uif_table_append_columns(const char *window, const char *component, int columns, table_items items,
                             uif_attr *attributes, int n) {
    return uif_table_insert_columns(window, component, -1, columns, items, attributes, n);
}

int uif_table_delete_columns(const char *window, const char *component, int column, int count) {
    uif_component *const found = find_table(window, component, warning_type::warning,
                                            "uif_table_delete_columns : component (%s,%s) not found or not table");
    if (!found) return uif_refused;
    _uif_table_update_lock(found);
    const int columns = table_of(found)->columns, first = column == -1 ? columns - std::max(count, 0) : column;
    // At least one column has to stay, unlike rows, which can all go. Of 5 columns, deleting 2 at
    // -1 starts at column 3.
    if (count < 0 || count >= columns || first < 0 || first > columns - count) {
        uif_warning(warning_type::error, "Table: Invalid number of columns to delete: %d from %d (currently %d)", count,
                    column == -1 ? 0 : column, columns);
        return uif_refused;
    }
    // Looking at the first column is enough, since the others to be deleted lie to its right.
    if (first < inquire_attribute<int>(found, attribute::locked_columns)) {
        uif_warning(warning_type::error, "Table: Locked column %d  not to be deleted", first);
        return uif_refused;
    }
    set_attributes(found, {attr(table_attribute::column_position, first), no_selection, nothing_modified,
                           attr(attribute::actual_columns, columns - count), attr(table_attribute::relayout, 1)});
    // The record is looked up again and its count compared with the one wanted, so the result
    // tells whether the change really took place. The old number is still in columns.
    return table_of(found) && table_of(found)->columns == columns - count ? uif_done : uif_refused;
}

int uif_table_column_count(const char *window, const char *component) {
    const table_record *const table = table_of(live_component(window, component));
    return table ? table->columns : -1;
}
