/*
 * Builds a table component by hand inside a test window and turns its callbacks into printed
 * lines. The constructor links component, record and widget, and then registers report for each
 * reason that the tests look at. From then on what the user does arrives in report, which prints
 * one line for it. Tests change the table through modify.
 */
#include "uif/screen/table/table_window.h"

#include "uif/callbacks.h"
#include "uif/xp/app/strings.h"

// As people count them.
static std::string cells_of(const table_cells &cells) {
    if (cells.size() > 10) return " " + std::to_string(cells.size()) + " cells";
    std::string text;
    for (const auto &[row, column] : cells)
        text += " " + std::to_string(column + 1) + "," + std::to_string(row + 1);
    return text;
}

static uif_word report(uif_word, uif_word, uif_callback_info *info) {
    switch (info->reason) {
    case reason::select:
        print("selected" + cells_of(*static_cast<const table_cells *>(info->call_data)));
        break;
    case reason::activate:
        print("activated" + cells_of(*static_cast<const table_cells *>(info->call_data)));
        break;
    case reason::modify:
    case reason::edit:
    case reason::begin_edit: {
        const cell_place cell = *static_cast<const cell_place *>(info->call_data);
        const wchar_t *text = nullptr;
        // The table is asked for the text of this cell and stores a pointer to it in text.
        uif_attr asked[] = {attr(attribute::cell, &cell), attr(attribute::value, &text)};
        XpTableInquire(info->component, nullptr, asked, 2);
        print((info->reason == reason::modify ? "modified"
               : info->reason == reason::edit ? "edited"
                                              : "begins") +
              cells_of({cell}) + ": " + xp_narrow(text));
        break;
    }
    case reason::navigate:
        print("at" + cells_of({static_cast<const table_navigation *>(info->call_data)->cell}));
    }
    return 0;
}

table_window::table_window(const TableData &wanted, const std::vector<uif_attr> &attributes) {
    static_cast<TableData &>(data) = wanted;
    table = _uif_new_component("table", component_class::input_table, nullptr, window, window, 1);
    _uif_add_children_to_component(window, &table, 1);
    table->gdata = uif_gdata_initialise(component_class::input_table);
    // Converted to the base first, since class_data is read back as a TableData pointer.
    table->class_data = static_cast<TableData *>(&data);
    data.component = table;
    std::vector<uif_attr> all = attributes;
    table->gdata->widget = XpTableCreate(widget_of(window), "table", table, all.data(), static_cast<int>(all.size()));
    XpTableManage(widget_of(table));
    // Registered after the widget is created, so report prints nothing from its creation.
    for (const int reason :
         {reason::select, reason::activate, reason::modify, reason::edit, reason::begin_edit, reason::navigate})
        uif_id_add_callback(table, reason, report);
}

int table_window::modify(std::vector<uif_attr> attributes) {
    return XpTableModify(table, widget_of(table), attributes.data(), static_cast<int>(attributes.size()));
}
