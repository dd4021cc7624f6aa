// What the application changes in a table that is on the screen.
#include "uif/screen/table/table_window.h"

#include "base/growable_array.h"
#include "uif/callbacks.h"
#include "uif/calls.h"
#include "uif/xp/app/strings.h"
#include "uif/xp/table/table.h"

#include <Xm/Text.h>

namespace {

TableData table_of(int columns) {
    TableData data;
    data.columns = columns;
    return data;
}

// Runs the work in a program with its own display and answers what it printed. A plain function
// pointer is taken, so the lambdas can't capture anything and create all they need themselves.
std::string output_of(int (*work)()) {
    test_screen display;
    program &shown = display.start(work);
    EXPECT_EQ(shown.wait_for_end(), 0);
    return shown.output();
}

void print_headers(const table_window &window) {
    std::string line = "headers";
    // A blank goes before every header, so an empty one still shows as a blank of its own.
    for (const table_column &column : window.data.xp_table->columns)
        line += " " + xp_narrow(column.header.c_str());
    print(line);
}

} // namespace

TEST(TableChanges, GiveHeadersToTheColumnsThatComeAlong) {
    EXPECT_EQ(output_of([] {
                  table_window window(table_of(2), {attr(attribute::headers, item_list({L"", L"fixed"}))});
                  wchar_t **const headers = item_list({L"a", L"b", L"c", L"d"});
                  // The new number of columns goes into the data first and is then named among the
                  // attributes as well.
                  window.data.columns = 4;
                  // Column 1 was created as "fixed" and keeps that. The empty first header takes
                  // a, and the two new columns take c and d.
                  window.modify({attr(attribute::headers, headers), attr(attribute::actual_columns, 4)});
                  print_headers(window);
                  // A shorter list empties the headers it doesn't reach: x replaces a, "fixed"
                  // stays once more, and the last two become empty, hence the two blanks at the
                  // end of the line.
                  window.modify({attr(attribute::headers, item_list({L"x"}))});
                  print_headers(window);
                  return 0;
              }),
              "headers a fixed c d\nheaders x fixed  \n");
}

TEST(TableChanges, ShowUmlautsAsOneLetterEach) {
    test_screen display;
    const auto measure = [] {
        const table_window window(table_of(1), {});
        const xp_table &table = *window.data.xp_table;
        // In UTF-8 the three umlauts take six bytes, so a width measured byte by byte would be
        // larger than that of "aou". Cells and row labels are measured separately and both must be
        // right.
        for (text_widths texts : {table.cell_texts, table.label_texts})
            if (texts.of_text(L"äöü") != texts.of_text(L"aou")) return 1;
        return 0;
    };
    // The text needs a locale that can encode umlauts, whatever the one of the test run is.
    EXPECT_EQ(display.start(measure, {{"LC_ALL", "C.UTF-8"}}).wait_for_end(), 0);
}

TEST(TableChanges, TellTheHeadersAsTheyAreNow) {
    EXPECT_EQ(output_of([] {
                  component_window window;
                  window.add("table", component_class::input_table, {attr(attribute::actual_columns, 1)});
                  // The table begins with one column, so the rounds let it grow, keep its size and
                  // shrink. The last header is printed each time, which would show one left over
                  // from a longer list.
                  for (const int count : {2, 2, 1}) {
                      const wchar_t *const given[] = {L"a", L"b"}, *const *headers = nullptr;
                      uif_table_set_headers("window", "table", count, given);
                      const int found = uif_table_get_headers("window", "table", &headers);
                      print(std::to_string(found) + " " + xp_narrow(headers[found - 1]));
                  }
                  return 0;
              }),
              "2 b\n2 b\n1 a\n");
}

TEST(TableChanges, SelectWhatIsThere) {
    EXPECT_EQ(output_of([] {
                  table_window window(table_of(2), {});
                  window.data.rows = 3;
                  window.modify({attr(attribute::row_count, 3)});
                  // The table has 2 columns and 3 rows. Of {0, 0} and {9, 9} only the first
                  // exists, so one cell is selected and the call succeeds. With {9, 9} alone it
                  // fails, yet the earlier selection is gone. An empty list succeeds, as it asks
                  // for no selection, and a negative index fails like one too large.
                  for (const table_cells &cells :
                       {table_cells{{0, 0}, {9, 9}}, table_cells{{9, 9}}, table_cells{}, table_cells{{1, -1}}}) {
                      const int result = window.modify({attr(attribute::selected_cells, &cells)});
                      print(std::to_string(result) + " " +
                            std::to_string(window.data.xp_table->selected.cells().size()));
                  }
                  return 0;
              }),
              "1 1\n0 0\n1 0\n0 0\n");
}

TEST(TableChanges, ShowNewRowLabelsWhole) {
    EXPECT_EQ(output_of([] {
                  component_window window;
                  uif_component *table =
                      window.add("table", component_class::input_table, {attr(attribute::actual_columns, 1)});
                  const wchar_t *const texts[] = {L"a", L"b"}, *const labels[] = {L"first row", L"second row"};
                  uif_table_set_items("window", "table", 2, texts, nullptr, 0);
                  window.show();
                  // The labels come only when the table is already on the screen, so the view
                  // beside the cells has to widen now. It is compared with the width the table
                  // worked out for the labels.
                  uif_table_set_row_labels("window", "table", 2, labels);
                  const xp_table &shown = *class_data_of<TableData>(table)->xp_table;
                  print(xp_get<Dimension>(shown.row_label_view, XmNwidth) == shown.row_label_width ? "whole" : "cut");
                  return 0;
              }),
              "whole\n");
}

TEST(TableChanges, LeaveGivenHeightsInTheirPlaces) {
    EXPECT_EQ(output_of([] {
                  component_window window;
                  number_pair *heights = nullptr;
                  *xar_alloc_or_extend(&heights, 1, 1) = {2, 3}; // the second row has three lines
                  uif_component *table =
                      window.add("table", component_class::input_table,
                                 {attr(attribute::actual_columns, 1), attr(attribute::row_heights, heights)});
                  const wchar_t *const texts[] = {L"a", L"b", L"c"};
                  const auto print_lines = [table] {
                      // Looked up anew at each call, so nothing is kept from before rows were
                      // added or removed.
                      const xp_table &shown = *class_data_of<TableData>(table)->xp_table;
                      std::string lines;
                      for (int row = 0; row < shown.row_axis.count(); row++)
                          lines += std::to_string((shown.row_axis.size(row) + shown.grid) / shown.line_height);
                      print(lines);
                  };
                  uif_table_set_rows("window", "table", 3, texts);
                  window.show();
                  print_lines();
                  // Heights belong to positions and not to the texts in them: after two rows are
                  // put in front, the tall one is still the second, as in 13111.
                  uif_table_insert_rows("window", "table", 0, 2, texts);
                  print_lines();
                  uif_table_delete_rows("window", "table", 1, 2);
                  print_lines();
                  // Takes away rows 1 and 2 and leaves one. The height for the second row is kept
                  // all the same, and the rows appended below get it again.
                  uif_table_delete_rows("window", "table", 1, 2);
                  print_lines();
                  uif_table_append_rows("window", "table", 2, texts);
                  print_lines();
                  return 0;
              }),
              "131\n13111\n131\n1\n131\n");
}

TEST(TableChanges, DrawTheGridThatAResourceFileAsksFor) {
    EXPECT_EQ(output_of([] {
                  constexpr int flag = 0; // which has no value there
                  // Naming the attribute is enough to switch the grid on; its value of 0 doesn't
                  // switch it off.
                  const table_window window(table_of(1), {attr(attribute::grid, flag)});
                  print("grid " + std::to_string(window.data.xp_table->grid));
                  return 0;
              }),
              "grid 1\n");
}

TEST(TableChanges, ReportAnEditBeforeTheTableIsGreyedOut) {
    EXPECT_EQ(output_of([] {
                  component_window window;
                  uif_component *table = window.add("table", component_class::input_table,
                                                    {attr(attribute::editable, 0), attr(attribute::actual_columns, 1)});
                  const wchar_t *const text = L"before";
                  uif_table_set_items("window", "table", 1, &text, nullptr, 0);
                  uif_id_add_callback(table, reason::edit, [](uif_word, uif_word, uif_callback_info *) -> uif_word {
                      print("edited");
                      return 0;
                  });
                  window.show();
                  uif_table_set_current_cell("window", "table", 0, 0);
                  // Changes the text in the cell's editor without leaving the cell, so the edit is
                  // still open when the table is greyed out.
                  XmTextSetString(class_data_of<TableData>(table)->xp_table->text_editor, const_cast<char *>("after"));
                  // This must close the edit and report it. Switching the table on again must not
                  // report it a second time, so "edited" is expected once.
                  modify(table, {attr(attribute::sensitive, 0)});
                  modify(table, {attr(attribute::sensitive, 1)});
                  return 0;
              }),
              "edited\n");
}
