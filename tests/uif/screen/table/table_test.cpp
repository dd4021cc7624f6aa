/*
 * Runs real tables on a display and works them with keys and mouse. Each test gives used_window a
 * function that builds and runs a table_window; the test then sends input and compares the lines
 * that the table's callbacks print. Those lines name cells as column,row counted from 1. Pointer
 * positions are fixed pixels, so they depend on the sizes set in table_of and on whether an edit
 * area stands above the cells.
 */
#include "uif/screen/table/table_window.h"

#include "uif/callbacks.h"
#include "uif/xp/table/table.h"
#include "uif/xp/widgets/option_menu.h"
#include "uif/xp_app.h"
#include "uif/xp_table.h"

namespace {

// Cells "1,1", "2,1" and so on, as wide as their columns need at most. Above them are the headers.
void fill(table_window &window, int rows) {
    // The texts go row by row. Their pointers are taken in a second loop, since a growing vector
    // moves its strings, and short strings keep their characters inside themselves. With 10
    // columns and 100 rows there are 1000 texts.
    std::vector<std::wstring> texts;
    std::vector<const wchar_t *> pointers;
    for (int row = 1; row <= rows; row++)
        for (int column = 1; column <= window.data.columns; column++)
            texts.push_back(std::to_wstring(column) + L"," + std::to_wstring(row));
    for (const std::wstring &text : texts)
        pointers.push_back(text.c_str());
    window.data.rows = rows;
    window.modify({attr(attribute::row_count, rows), attr(attribute::line_count, static_cast<int>(texts.size())),
                   attr(attribute::lines, pointers.data())});
}

TableData table_of(int columns) {
    TableData data;
    data.columns = columns;
    data.visible_rows = 10;
    data.visible_columns = 30;
    return data;
}

int show_cells() {
    table_window window(table_of(10), {});
    fill(window, 100);
    window.run();
}

int show_empty_table() {
    table_window window(table_of(10), {});
    window.run();
}

// The middle of a cell that shows, counted from 1.
used_window::place at(int column, int row) {
    return {32 + 34 * (column - 1), 35 + 17 * (row - 1)};
}

void click(used_window &window, used_window::place place, int button = 1) {
    window.click(place.x, place.y, button);
}

void click_with(used_window &window, const std::string &key, used_window::place place) {
    // The key has to be down during the whole click for the table to see it as a modifier.
    window.display.xdotool({"keydown", key});
    click(window, place);
    window.display.xdotool({"keyup", key});
}

} // namespace

TEST(Tables, AreReadWithTheKeyboard) {
    used_window window(show_cells);
    // The first click prints its cell twice, the later moves once.
    click(window, at(2, 3));
    window.press("Down");
    window.press("Left");
    window.press("Left"); // there is no further column
    // Goes from row 4 to row 13, and ctrl+Up goes back to 4.
    window.press("ctrl+Down");
    window.press("ctrl+Up");
    // Moves the current cell to 1,1 without selecting it, so Return activates the cell that is
    // still selected, 1,4.
    window.press("ctrl+Home");
    window.press("Return");
    window.expect("at 2,3\nat 2,3\nselected 2,3\n"
                  "at 2,4\nselected 2,4\n"
                  "at 1,4\nselected 1,4\n"
                  "at 1,13\nselected 1,13\n"
                  "at 1,4\nselected 1,4\n"
                  "at 1,1\n"
                  "activated 1,4\n");
}

TEST(Tables, OpenWhereTheCurrentCellIs) {
    used_window window([]() -> int {
        table_window window(table_of(3), {});
        fill(window, 100);
        // Row and column count from 0 here: {49, 1} is printed as 2,50. The move itself prints
        // nothing.
        const table_navigation current{{49, 1}, table_navigation::by_application};
        window.modify({attr(attribute::current_cell, &current)});
        window.run();
    });
    // The table has scrolled just far enough to show row 50 as the last of its ten rows, so the
    // tenth row in sight is that one.
    click(window, at(2, 10));
    window.expect("at 2,50\nat 2,50\nselected 2,50\n");
}

TEST(Tables, TakeNoKeysWithoutCells) {
    used_window window(show_empty_table);
    click(window, at(1, 1));
    // Neither the click nor these keys may report anything, as there is no cell to move to, select
    // or edit.
    for (const char *key : {"Down", "ctrl+Down", "ctrl+Right", "ctrl+Up", "Return", "space", "a"})
        window.press(key);
    window.expect("");
}

TEST(Tables, SelectRanges) {
    used_window window(show_cells);
    click(window, at(2, 2));
    click_with(window, "shift", at(3, 3));
    click_with(window, "ctrl", at(1, 1));
    click_with(window, "ctrl", at(2, 2)); // takes it back
    // The anchor 2,2 has just been deselected, so the range from it deselects too, and 3,2 goes.
    window.press("shift+Right");          // and another one
    // The drag starts a new selection. On the way to 4,6 it takes 4,5 and 4,6, then gives 4,6 back
    // and adds 3,4 and 3,5, which explains the order in the report. Only the end of the drag is
    // reported.
    window.drag({at(4, 4), at(4, 6), at(3, 5)});
    // Selects all 10 × 100 cells. The later ctrl+backslash leaves just the current cell.
    window.press("ctrl+slash");
    window.press("shift+Up"); // all are still selected
    window.press("ctrl+backslash");
    window.expect("at 2,2\nat 2,2\nselected 2,2\n"
                  "at 3,3\nselected 2,2 3,2 2,3 3,3\n"
                  "at 1,1\nselected 2,2 3,2 2,3 3,3 1,1\n"
                  "at 2,2\nselected 3,2 2,3 3,3 1,1\n"
                  "at 3,2\nselected 2,3 3,3 1,1\n"
                  "at 3,5\nselected 4,4 4,5 3,4 3,5\n"
                  "selected 1000 cells\n"
                  "at 3,4\nselected 1000 cells\n"
                  "selected 3,4\n");
}

TEST(Tables, SelectCellsOneByOneInAddMode) {
    used_window window(show_cells);
    click(window, at(2, 2));
    // In this mode arrows only move the current cell and space switches it, so 2,3 stays selected
    // while 2,5 is added, removed and added again. The second shift+F8 ends the mode, and Up
    // selects what it reaches.
    window.press("shift+F8"); // nothing is selected at first
    window.press("Down");
    window.press("space");
    window.press("Down");
    window.press("Down");
    window.press("space");
    window.press("space");
    window.press("space");
    window.press("shift+F8");
    window.press("Up");
    window.expect("at 2,2\nat 2,2\nselected 2,2\nselected\n"
                  "at 2,3\nselected 2,3\nat 2,4\nat 2,5\n"
                  "selected 2,3 2,5\nselected 2,3\nselected 2,3 2,5\n"
                  "at 2,4\nselected 2,4\n");
}

TEST(Tables, ScrollWhileARangeIsDraggedOutOfThem) {
    used_window window([]() -> int {
        table_window window(table_of(3), {});
        fill(window, 14);
        window.run();
    });
    // The pointer stays in column 2, whose middle is at 66, while the tenth row is at 188, far
    // above 400. The table has to scroll by itself until the range reaches the last row, 14.
    std::vector<used_window::place> places = {at(2, 9)};
    places.resize(20, {66, 400}); // below the table, for two seconds
    window.drag(places);
    // After scrolling by four rows the tenth row in sight is row 14.
    click(window, at(1, 10));
    window.expect("at 2,9\nat 2,14\nselected 2,9 2,10 2,11 2,12 2,13 2,14\n"
                  "at 1,14\nselected 1,14\n");
}

namespace {

// Runs inside the report of a move, while the button of the drag is still down. The record and the
// attribute get the same row count in one statement, so they can't differ.
uif_word delete_rows(uif_word, uif_word, uif_callback_info *info) {
    auto *const data = static_cast<TableData *>(info->component->class_data);
    uif_attr rows = attr(attribute::row_count, data->rows = 1);
    XpTableModify(info->component, nullptr, &rows, 1);
    return 0;
}

} // namespace

TEST(Tables, EndADragWhenItsRowsAreDeleted) {
    used_window window([]() -> int {
        table_window window(table_of(3), {});
        fill(window, 14);
        uif_id_add_callback(window.table, reason::navigate, delete_rows);
        window.run();
    });
    // The press on 2,5 leaves one row, so the anchor of the drag is gone. The moves to 2,7 and 2,3
    // then print nothing, and a new click on the remaining row works as usual.
    window.drag({at(2, 5), at(2, 7), at(2, 3)});
    window.press("Escape");
    click(window, at(1, 1));
    window.expect("at 2,5\nat 1,1\nat 1,1\nselected 1,1\n");
}

TEST(Tables, AreActivatedByADoubleClick) {
    used_window window(show_cells);
    // The first click moves and selects; the second prints the cell once more and activates it.
    window.double_click(at(3, 4).x, at(3, 4).y);
    window.expect("at 3,4\nat 3,4\nselected 3,4\nat 3,4\nactivated 3,4\n");
}

namespace {

// Called once directly and then by timeout every 10 ms until the list of options is on the
// display. The menu may not exist yet, hence the check for null. The state is printed right after
// the lock, so the list must be closed by the time XpTableSetSensitive returns.
void lock_when_options_open(void *data, unsigned long *) {
    auto *const window = static_cast<table_window *>(data);
    const xp_option_menu *const options = window->data.xp_table->option_popup;
    if (!options || !options->posted) return static_cast<void>(XpAddTimeout(lock_when_options_open, window, 10));
    XpTableSetSensitive(window->table, 0);
    print(options->posted ? "still open" : "closed");
}

// A column of texts, one of checks and one of options. The edit area stands above them.
int show_editors(bool is_locked_meanwhile) {
    TableData data = table_of(3);
    // Checks and options have values and labels: the table holds and reports "1" while it shows
    // "yes". Column 0 keeps the default type. The types live until the end of this function, as
    // the table is given their address.
    std::vector<table_column_type> types(3);
    types[1] = {1, column_kind::check, {L"0", L"1"}, {L"no", L"yes"}};
    types[2] = {2, column_kind::option, {L"r", L"g", L"b"}, {L"red", L"green", L"blue"}};
    table_window window(data, {attr(attribute::editable, 0), attr(table_attribute::column_types, &types)});
    const wchar_t *texts[] = {L"one", L"0", L"r", L"two", L"1", L"g", L"three", L"0", L"b"};
    window.data.rows = 3;
    window.modify({attr(attribute::row_count, 3), attr(attribute::line_count, 9), attr(attribute::lines, texts)});
    if (is_locked_meanwhile) lock_when_options_open(&window, nullptr);
    window.run();
}

// Lets a test name the function directly, as used_window calls it without an argument.
int show_editors() {
    return show_editors(false);
}

// The edit area moves the cells down. Text, check and option are in row 1; below is 34 pixels
// lower, which is row 3 of the first column.
constexpr used_window::place editor = {60, 18}, text = {30, 68}, check = {65, 68}, option = {95, 68}, below = {30, 102};

} // namespace

TEST(TableEditors, TakeWhatIsTypedInACell) {
    used_window window(show_editors);
    click(window, text);
    // Typing on a selected cell replaces its text: the result is "uno", not "oneuno".
    window.type("uno");
    window.press("Return");
    window.press("Down");
    window.type("due");
    click(window, below); // is enough
    window.expect("at 1,1\nat 1,1\nselected 1,1\n"
                  "edited 1,1: uno\nat 1,2\nselected 1,2\n"
                  "edited 1,2: due\nat 1,3\nselected 1,3\n");
}

TEST(TableEditors, TakeEveryLetterThatALocaleHas) {
    // In the C locale the letter comes out as one Latin-1 byte, in UTF-8 as several bytes. Each
    // case needs a window of its own, since the locale is set through its environment.
    const struct {
        const char *locale, *key, *text;
    } cases[] = {{"C", "Udiaeresis", "\xDC"}, {"C.UTF-8", "ssharp", "\u00DF"}, {"C.UTF-8", "EuroSign", "\u20AC"}};
    for (const auto &[locale, key, letter] : cases) {
        used_window window(show_editors, {{"LC_ALL", locale}});
        // The German layout has keys for all three letters. It must be in place before the first
        // key is sent.
        window.display.start({"setxkbmap", "de"}).wait_for_end();
        click(window, text);
        window.press(key);
        window.type("ber");
        window.press("Return");
        window.expect("at 1,1\nat 1,1\nselected 1,1\nedited 1,1: " + std::string(letter) + "ber\n");
    }
}

TEST(TableEditors, TakeTheDigitsOfTheKeypad) {
    used_window window(show_editors);
    click(window, text);
    // The same key of the keypad is an arrow or a digit: KP_Down moves to 1,2, and KP_8 types
    // there.
    window.press("KP_Down");
    window.press("KP_8"); // with Num Lock
    window.press("Return");
    window.expect("at 1,1\nat 1,1\nselected 1,1\n"
                  "at 1,2\nselected 1,2\nedited 1,2: 8\n");
}

TEST(TableEditors, TakeThemAlsoWhereArrowsLeadToOtherCells) {
    used_window window([]() -> int {
        table_window window(table_of(3), {attr(attribute::editable, 0), attr(attribute::cell_navigate, 0)});
        fill(window, 3);
        window.run();
    });
    click(window, text);
    window.type("1");
    // Without Num Lock these two would be Up and Left and would leave the cell. As digits they
    // give 184, and only the real Down ends the edit and moves on.
    window.press("KP_8");
    window.press("KP_4");
    window.press("Down");
    window.expect("at 1,1\nat 1,1\nselected 1,1\n"
                  "edited 1,1: 184\nat 1,2\nselected 1,2\n");
}

TEST(TableEditors, ChangeChecksAndOptionsByTheirFirstLetters) {
    used_window window(show_editors);
    click(window, check);
    // Letters are compared with the labels, so y means "yes" and stores 1. The second y changes
    // nothing and reports nothing.
    window.press("y");
    window.press("y"); // it is
    window.press("n");
    click(window, option);
    window.press("b"); // opens the list there
    window.press("Return");
    window.press("Down");
    window.expect("at 2,1\nat 2,1\nselected 2,1\n"
                  "edited 2,1: 1\nedited 2,1: 0\n"
                  "at 3,1\nselected 3,1\nedited 3,1: b\n"
                  "at 3,2\nselected 3,2\n");
}

TEST(TableEditors, AreUsedWithTheMouse) {
    used_window window(show_editors);
    click(window, check);
    // A click in the edit area switches the check from 0 to 1.
    click(window, editor);
    click(window, option);
    click(window, {20, 18}); // opens the list
    // This is the second entry, "green", with the value g.
    click(window, {20, 48});
    window.expect("at 2,1\nat 2,1\nselected 2,1\nedited 2,1: 1\n"
                  "at 3,1\nselected 3,1\nedited 3,1: g\n");
}

TEST(TableEditors, OpenOverTextsWithTheThirdButton) {
    used_window window(show_editors);
    // Unlike typing on a selected cell, this keeps the old text and puts the cursor before it, so
    // End is needed to append, and a typed x gives "xthree". The cell becomes current but is not
    // selected.
    click(window, text, 3);
    window.press("End");
    window.type(" more");
    window.press("Return");
    click(window, text, 3);
    window.type("never");
    window.press("Escape");
    click(window, text, 3);
    // The editor of 1,1 closes without a change, so no edit is reported for it.
    click(window, below, 3); // opens that one instead
    window.type("x");
    click(window, below, 3); // is as good as Return
    window.press("Up");
    window.expect("at 1,1\nbegins 1,1: one\nedited 1,1: one more\n"
                  "at 1,1\nbegins 1,1: one more\n"
                  "at 1,1\nbegins 1,1: one more\n"
                  "at 1,3\nbegins 1,3: three\nedited 1,3: xthree\n"
                  "at 1,2\nselected 1,2\n");
}

TEST(TableEditors, AreAsWideAsTheTextThatTheyOpenWith) {
    used_window window(show_editors);
    click(window, text, 3);
    window.type("number ");
    window.press("Return");
    click(window, text, 3);
    window.type("a ");
    // The editor was opened with "number one" and so reaches this point. The click lands in it and
    // ends the edit; a narrower editor would leave the click to another cell.
    click(window, {125, 68}, 3); // beyond the width that the first text had
    window.expect("at 1,1\nbegins 1,1: one\nedited 1,1: number one\n"
                  "at 1,1\nbegins 1,1: number one\nedited 1,1: a number one\n");
}

TEST(TableEditors, SwitchChecksWithTheThirdButton) {
    used_window window(show_editors);
    click(window, check, 3);
    window.display.xdotool({"mousedown", "3", "sleep", "0.5", "mouseup", "3"});
    // The button is let go 50 pixels below the check, so the edit begins but nothing is changed.
    window.display.xdotool({"mousedown", "3", "sleep", "0.5", "mousemove_relative", "0", "50", "mouseup", "3"});
    // Opens the editor from the keyboard; the y then waits for Return before it is reported.
    window.press("Menu");
    window.press("y");
    window.press("Return");
    window.expect("at 2,1\nbegins 2,1: 0\nedited 2,1: 1\n"
                  "at 2,1\nbegins 2,1: 1\nedited 2,1: 0\n"
                  "at 2,1\nbegins 2,1: 0\n"
                  "at 2,1\nbegins 2,1: 0\nedited 2,1: 1\n");
}

TEST(TableEditors, OpenOptionsWithTheThirdButton) {
    used_window window(show_editors);
    click(window, option, 3);
    window.press("Down");
    window.press("Return");
    // Here the list is used with the button held: it opens on the press, and letting go 24 pixels
    // lower picks "red".
    window.display.xdotool({"mousedown", "3", "sleep", "0.5", "mousemove_relative", "0", "20", "sleep", "0.1",
                            "mousemove_relative", "0", "4", "sleep", "0.1", "mouseup", "3"});
    window.press("Down");
    window.expect("at 3,1\nbegins 3,1: r\nedited 3,1: g\n"
                  "at 3,1\nbegins 3,1: g\nedited 3,1: r\n"
                  "at 3,2\nselected 3,2\n");
}

TEST(TableEditors, CloseWhenTheirTableIsLocked) {
    // The table is locked as soon as the list opens. "closed" follows without a line for an edit,
    // so the option keeps its value.
    used_window window([] { return show_editors(true); });
    click(window, option, 3);
    window.expect("at 3,1\nbegins 3,1: r\nclosed\n");
}

TEST(TableEditors, LetTheArrowsLeadFromOptionsToOtherCells) {
    used_window window(show_editors);
    click(window, option);
    // From the edit area of an option a plain Down still leads to the next cell. Only alt+Down
    // opens the list, where Down goes from "green" to "blue".
    window.press("Insert"); // into the edit area
    window.press("Down");
    window.press("Insert");
    window.press("alt+Down"); // opens the list
    window.press("Down");
    window.press("Return");
    window.expect("at 3,1\nat 3,1\nselected 3,1\nat 3,2\nselected 3,2\nedited 3,2: b\n");
}
