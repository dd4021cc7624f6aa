// The names of rows and columns, by which trails call the cells: what was recorded in one table can be replayed in one
// whose rows stand in another order.
#include "base/growable_array.h"
#include "base/wide_strings.h"
#include "uif/classes/table/find_table.h"

// Frees the old names together with their array and then keeps copies of the new ones, so the
// caller's strings may go after the call. A count of 0 or less just removes the names.
static int set_names(wchar_t ***kept, int count, const wchar_t *const *names, const char *complaint) {
    for (wchar_t *&name : xar_elements(*kept))
        relmem(&name);
    xar_free(kept);
    if (count <= 0) return uif_done;
    *kept = xar_alloc<wchar_t *>(count, 1);
    bool are_complete = true;
    for (int i = 0; i < count; i++) {
        // A missing name is kept as an empty text, so that the others stay at their numbers. Of A,
        // null and C all three places are filled, but the call answers uif_refused.
        const wchar_t *const name = names ? names[i] : nullptr;
        (*kept)[i] = mknewwstr(name ? name : L"");
        are_complete &= name != nullptr;
    }
    if (are_complete) return uif_done;
    // The complaint is itself the format, so it must not contain a percent sign.
    uif_warning(warning_type::error, complaint);
    return uif_refused;
}

int _uif_id_table_set_row_names(uif_component *component, int count, const wchar_t *const *names) {
    table_record *const table = table_of(component);
    return table ? set_names(&table->row_names, count, names, "uif_table_set_row_names: invalid name") : uif_refused;
}
int _uif_id_table_set_col_names(uif_component *component, int count, const wchar_t *const *names) {
    table_record *const table = table_of(component);
    return table ? set_names(&table->column_names, count, names, "uif_table_set_col_names: invalid name") : uif_refused;
}

// The array still belongs to the table and is freed when names are set again.
wchar_t **_uif_id_table_row_names(uif_component *component) {
    const table_record *const table = table_of(component);
    return table ? table->row_names : nullptr;
}
wchar_t **_uif_id_table_col_names(uif_component *component) {
    const table_record *const table = table_of(component);
    return table ? table->column_names : nullptr;
}

int uif_table_set_row_names(const char *window, const char *component, int count, const wchar_t *const *names) {
    uif_component *const table = find_table(window, component, warning_type::error,
                                            "uif_table_set_row_names: (%s,%s) not found or not InputTable");
    // The message for a missing table has been given by find_table, so the call only refuses.
    return table ? _uif_id_table_set_row_names(table, count, names) : uif_refused;
}
int uif_table_set_col_names(const char *window, const char *component, int count, const wchar_t *const *names) {
    uif_component *const table = find_table(window, component, warning_type::error,
                                            "uif_table_set_col_names: (%s,%s) not found or not InputTable");
    return table ? _uif_id_table_set_col_names(table, count, names) : uif_refused;
}
