// What the widget of a table consists of; the sources of this room share it.
#pragma once
#include "uif/xp/app/strings.h"
#include "uif/xp/table/axis.h"
#include "uif/xp/table/selection.h"
#include "uif/xp/table/text_widths.h"
#include "uif/xp/table/widget_pool.h"
#include "uif/xp_table.h"

#include <climits>

struct xp_option_menu;
struct check_toggle;

// How much can be selected: the values of attribute::set_selection_policy, of which 1 is extended as well.
namespace table_policy {
enum : int { single = 0, none = 2, extended = 3 };
}

struct table_cell {
    std::wstring text; // not in columns with options
    int choice = 0;    // which option
    int width = 0;     // of the text in pixels, when columns are as wide as their texts need
};

struct table_row {
    std::vector<table_cell> cells;
    int lines = 0; // 0 when they have to be counted
};

struct table_column {
    std::wstring header;
    bool header_stays = false; // it was given with the table
    int kind = column_kind::text;
    OptionButtonData options;
    std::map<int, int> text_widths; // of its cells, and how many have each; when it is as wide as they need
};

// The columns that scroll, or those that stay in place, with their headers above. The boards are larger than the views
// through which they are seen, and move in them.
struct table_pane {
    Widget view = nullptr, board = nullptr;
    Widget header_view = nullptr, header_board = nullptr;
    widget_pool cells, headers;
};

struct xp_table {
    xp_table(uif_component *its_component, TableData *its_data) : component(its_component), data(its_data) {}

    uif_component *const component;
    TableData *data; // null when the component is gone

    // The widgets: a label, and a form with all the rest.
    Widget top = nullptr, label = nullptr, form = nullptr;
    Widget scrolled_window = nullptr, horizontal_bar = nullptr, vertical_bar = nullptr;
    Widget focus_gadget = nullptr; // has the keyboard focus while the user is in the cells
    table_pane scrolling, locked;
    Widget row_label_view = nullptr, row_label_board = nullptr;
    widget_pool row_labels;
    Widget edit_line = nullptr, header_line = nullptr, locked_line = nullptr, row_label_line = nullptr; // beside them
    GC ink = nullptr, paper = nullptr;   // exchanged for what is selected
    Pixel highlight = 0, background = 0; // around the cells, with the keyboard focus and without

    // The editors: above the cells, and those that open over a cell. They are made when they are needed first.
    Widget edit_area = nullptr, text_editor = nullptr, text_popup = nullptr;
    check_toggle *check_editor = nullptr, *check_popup = nullptr;
    xp_option_menu *option_editor = nullptr, *option_popup = nullptr;

    // What it shows.
    std::vector<table_column> columns;
    std::vector<table_row> rows;
    int locked_columns = 0; // may be more than there are
    table_selection selected, modified;
    range_selection range;
    int selection_type = selection_type::cell, selection_policy = table_policy::extended;
    bool adds_to_selection = false; // the user picks cells one by one, and the arrow keys leave the selection alone
    bool marks_current = false;     // can the user see which cell is the current one
    Widget return_button = nullptr; // is pressed when a cell is activated; null for none

    // Editing.
    bool is_editable = false;                                    // all of it, unless the following say otherwise
    std::vector<number_pair> editable_cells, multi_line_columns; // {column from 1, flag}; the last one counts
    std::vector<int> editable_columns;                           // from 1
    int max_length = 256, visible_options = 8;
    bool keys_change_cells = false; // do the arrow keys lead from the edit area's text to other cells
    bool keys_stay_in_text = false; // left and right don't, since the user has clicked into the text
    bool is_changed = false;        // the current cell, and the edit has not been reported

    // Sizes, in pixels but for the first two.
    number_pair default_cell{4, 1}; // characters and lines
    std::map<int, int> row_heights; // lines, of rows from 0
    int grid = 0;                   // the border of each cell
    XmFontList cell_font = nullptr, label_font = nullptr;
    text_widths cell_texts, label_texts;
    int character_width = 0, character_height = 0, line_height = 0;
    int header_height = 0, row_label_width = 0;
    int edit_height = 0; // 0 while the edit area isn't there
    int bar_space = 0;   // what the scroll bars take from the cells

    // Where columns and rows are, and what has changed since they were shown.
    table_axis column_axis, row_axis;
    bool is_measured = false, is_placed = false; // else the sizes, or the parts around the cells, may have changed
    int measured_rows = 0;                       // the first rows, which are where they belong
    int first_changed_row = INT_MAX, last_changed_row = -1;

    // What of them can be seen.
    bool has_size = false;               // was it shown before
    int view_x = 0, view_y = 0;          // in the columns that scroll, and in the rows
    int view_width = 0, view_height = 0; // 0 until they are on the screen
    axis_window board_columns, board_rows;
    cell_area visible; // without the columns that stay in place
};

inline int locked_count(const xp_table &table) {
    return std::min(table.locked_columns, static_cast<int>(table.columns.size()));
}
inline int locked_width(const xp_table &table) {
    return table.column_axis.start(locked_count(table));
}
