// The edit area has an editor for each kind of column, of which one shows. What the user does there changes the current
// cell at once. The edit is over, and reported, when the user leaves the text or has made a choice.
#include "uif/help.h"
#include "uif/warning.h"
#include "uif/xp/table/cells.h"
#include "uif/xp/table/check_toggle.h"
#include "uif/xp/table/editors.h"
#include "uif/xp/table/input.h"
#include "uif/xp/table/layout.h"
#include "uif/xp/table/reports.h"
#include "uif/xp/table/view.h"
#include "uif/xp/widgets/list_rows.h"
#include "uif/xp/widgets/option_menu.h"
#include "uif/xp/widgets/text_entry.h"
#include "uif/xp_app.h"

#include <Xm/DrawnB.h>
#include <Xm/Form.h>
#include <Xm/Separator.h>
#include <Xm/Text.h>
#include <Xm/ToggleB.h>

#include <algorithm>

// --- what can be edited ---

static int last_flag(const std::vector<number_pair> &flags, int column, int otherwise) {
    // The pairs count columns from 1, and the last one for a column wins: with (2,1) and then
    // (2,0), column 1 gets 0. Without a pair it is the value of otherwise.
    for (const auto &[from_one, flag] : flags)
        if (from_one == column + 1) otherwise = flag;
    return otherwise;
}

bool XpTableEditable(const xp_table &table, int column) {
    // A flag of 0 for the column overrules is_editable, but a column listed in editable_columns
    // can be edited whatever the flags say.
    return last_flag(table.editable_cells, column, table.is_editable) ||
           std::ranges::count(table.editable_columns, column + 1);
}

bool XpTableMulti(const xp_table &table, cell_place cell) {
    const auto height = table.row_heights.find(cell.row);
    // A row higher than one line is enough by itself. A row height of 1 doesn't switch off the
    // flag of the column.
    return (height != table.row_heights.end() && height->second > 1) ||
           last_flag(table.multi_line_columns, cell.column, 0);
}

// --- changes by the user ---

bool xp_change_choice(xp_table *table, cell_place cell, int choice) {
    // A cell that doesn't exist, or that has this choice already, counts as success and nothing is
    // reported. The order matters, as the cell is looked up only once it is known to exist.
    if (!has_cell(*table, cell) || table->rows[cell.row].cells[cell.column].choice == choice) return true;
    set_cell_choice(table, cell, choice);
    xp_table_update(table);
    XpTableShowEditCell(table, cell);
    // The change may come from a key typed in the cell rather than from the editor, so the editor
    // is brought up to date as well.
    XpTableSetText(table);
    // A choice is a whole edit, so the change and the end of the edit are both reported, the
    // latter only if the former wasn't refused. The new choice is already in the table by then.
    return XpTableProcessValidModify(table, cell) && XpTableProcessValidEdit(table, cell, true);
}

// Runs at each change of the text, so it reports the change but not the end of the edit, which
// comes with Enter or with a key that leads to another cell. The editor isn't set again, because
// the text comes from there.
bool xp_change_text(xp_table *table, cell_place cell, const std::wstring &text) {
    if (cell_value(*table, cell) == text) return true;
    set_cell_value(table, cell, text.c_str());
    xp_table_update(table);
    XpTableShowEditCell(table, cell);
    return XpTableProcessValidModify(table, cell);
}

// --- the keys that lead to other cells ---

// Whose editor it is.
static xp_table *table_of(Widget editor) {
    // The user data differs by editor: the table itself for the text, a check_toggle for the
    // toggle button and an xp_option_menu for everything else. These actions must therefore not be
    // bound to other kinds of widgets, whose data would be misread.
    if (XmIsText(editor)) return xp_user_data<xp_table>(editor);
    if (XtIsSubclass(editor, xmToggleButtonWidgetClass)) return xp_user_data<check_toggle>(editor)->table;
    const auto *const data = class_data_of<TableData>(xp_user_data<xp_option_menu>(editor)->component);
    return data ? data->xp_table : nullptr;
}

// The lines with Ctrl have to stand before those without: Xt takes the first that matches, and a
// line without modifiers matches with Ctrl too. The capital letter in the parameter tells the
// action that Ctrl was held.
static constexpr char navigation[] = "c<Key>osfUp: XpTableUpDownNavAction(Up)\n"
                                     "<Key>osfUp: XpTableUpDownNavAction(up)\n"
                                     "c<Key>osfDown: XpTableUpDownNavAction(Down)\n"
                                     "<Key>osfDown: XpTableUpDownNavAction(down)\n"
                                     "c<Key>osfLeft: XpTableLeftRightNavAction(Left)\n"
                                     "<Key>osfLeft: XpTableLeftRightNavAction(left)\n"
                                     "c<Key>osfRight: XpTableLeftRightNavAction(Right)\n"
                                     "<Key>osfRight: XpTableLeftRightNavAction(right)";

// With Num Lock the keypad's arrows are digits.
static constexpr char keypad[] = ":<Key>KP_8: self-insert()\n"
                                 ":<Key>KP_4: self-insert()\n"
                                 ":<Key>KP_6: self-insert()\n"
                                 ":<Key>KP_2: self-insert()";

void XpTableUpDownNavAction(Widget editor, XEvent *event, String *parameters, Cardinal *count) {
    xp_table *const table = table_of(editor);
    // The edit has to be accepted before the current cell changes; if it is refused, the key does
    // nothing more. The action then runs for the scrolling view instead of the editor.
    if (table && table->data && XpTableProcessValidEdit(table, xp_current_cell(*table), table->is_changed))
        XpTableTraversalAction(table->scrolling.view, event, parameters, count);
}

// After a click into the text they stay in it.
void XpTableLeftRightNavAction(Widget editor, XEvent *event, String *parameters, Cardinal *count) {
    const xp_table *const table = table_of(editor);
    if (!table || !table->data || *count != 1) return;
    // Until keys_stay_in_text is set, left and right lead to other cells in the same way as up and
    // down.
    if (!table->keys_stay_in_text) return XpTableUpDownNavAction(editor, event, parameters, count);

    // Only the direction is taken from the parameter, in either case of the letter; Ctrl and Shift
    // are read from the event.
    const bool is_left = parameters[0][0] == 'l' || parameters[0][0] == 'L';
    const unsigned modifiers = event->xkey.state;
    char left[] = "left", right[] = "right", extend[] = "extend";
    String argument = is_left ? left : right;
    Cardinal arguments = 0;
    const char *action = is_left ? "backward-character" : "forward-character";
    // Ctrl moves by words and Shift selects: Ctrl+Shift+Left becomes backward-word(extend), and
    // Shift+Left becomes key-select(left). Without Shift the count stays 0, so the argument
    // prepared above isn't passed.
    if (modifiers & ControlMask) {
        action = is_left ? "backward-word" : "forward-word";
        argument = extend;
        arguments = modifiers & ShiftMask ? 1 : 0;
    } else if (modifiers & ShiftMask) {
        action = "key-select";
        arguments = 1;
    }
    XtCallActionProc(editor, action, event, &argument, arguments);
}

// --- the text editor ---

std::wstring xp_text_in(Widget text) {
    char *const value = XmTextGetString(text);
    const std::wstring wide = xp_wide(value);
    // Motif hands out a copy of the text that belongs to the caller, so it is freed once it has
    // been converted.
    XtFree(value);
    return wide;
}

static void text_changed(Widget text, XtPointer data, XtPointer) {
    auto *const table = static_cast<xp_table *>(data);
    // Motif also calls this when the program sets the text. While XpTableSetText fills the editor,
    // its xp_text_change keeps that from being taken for an edit by the user. The text set by
    // type_text isn't held back, and so reaches the cell through here.
    const cell_place cell = table->data && !xp_text_change::is_under_way() ? xp_current_cell(*table) : cell_place{};
    if (cell.row < 0) return;
    table->is_changed = true;
    xp_change_text(table, cell, xp_text_in(text));
}

static void finish_edit(xp_table *table) {
    if (table->data) XpTableProcessValidEdit(table, xp_current_cell(*table), table->is_changed);
}

static void focus_changed(Widget, XtPointer data, XtPointer call_data) {
    // The same callback serves both gaining and losing the focus, and the reason tells them apart.
    const bool has_focus = static_cast<XmAnyCallbackStruct *>(call_data)->reason == XmCR_FOCUS;
    const auto *const table = static_cast<xp_table *>(data);
    if (table->data) _uif_display_help_text(table->component, has_focus ? help_display::enter : help_display::leave);
}

static void create_text_editor(xp_table *table) {
    Widget text = xp_arguments({{XmNfontList, table->cell_font}, {XmNuserData, table}})
                      .add_input_colors(table->component)
                      .create(XmCreateText, table->edit_area, "Ttext");
    table->text_editor = text;
    xp_prepare_text(text);
    // Enter on the keypad ends the edit like the main one, but only without Shift, Ctrl, Meta and
    // Alt.
    XtOverrideTranslations(text, xp_translations("~s ~c ~m ~a <Key>KP_Enter: activate()"));
    if (table->keys_change_cells) {
        // The later override wins, so the keypad's digits have to be installed after the arrows.
        XtOverrideTranslations(text, xp_translations(navigation));
        XtOverrideTranslations(text, xp_translations(keypad));
    }
    // An event handler leaves the text's own reaction to the click as it is. From then on left and
    // right move the cursor, see XpTableLeftRightNavAction.
    const auto clicked = [](Widget, XtPointer table, XEvent *event, Boolean *) {
        if (event->xbutton.button == Button1) static_cast<xp_table *>(table)->keys_stay_in_text = true;
    };
    XtAddEventHandler(text, ButtonPressMask, False, clicked, table);
    XtAddCallback(text, XmNvalueChangedCallback, text_changed, table);
    XtAddCallback(
        text, XmNactivateCallback,
        [](Widget, XtPointer table, XtPointer) { finish_edit(static_cast<xp_table *>(table)); }, table);
    XtAddCallback(text, XmNfocusCallback, focus_changed, table);
    XtAddCallback(text, XmNlosingFocusCallback, focus_changed, table);
}

static void show_text(xp_table *table, cell_place cell) {
    // Without a current cell the row is negative, and the column must not be looked up. The editor
    // is then empty and insensitive.
    const bool is_there = cell.row >= 0, can_edit = is_there && XpTableEditable(*table, cell.column);
    const std::wstring text = is_there ? cell_value(*table, cell) : L"";
    xp_set(table->text_editor,
           {{XmNeditMode, is_there && XpTableMulti(*table, cell) ? XmMULTI_LINE_EDIT : XmSINGLE_LINE_EDIT},
            {XmNeditable, can_edit},
            {XmNcursorPositionVisible, can_edit},
            {XmNmaxLength, table->max_length}});
    XtSetSensitive(table->text_editor, can_edit);
    // Setting the same text again would also throw the cursor back to the beginning. That matters
    // while the user types, as the cell then already has the text of the editor.
    if (xp_text_in(table->text_editor) == text) return; // the user may be in it
    XmTextSetString(table->text_editor, xp_narrow(text.c_str()).data());
    XmTextSetInsertionPosition(table->text_editor, 0);
}

// --- the editors of options ---

static void create_check_editor(xp_table *table) {
    // Choosing what the cell already has changes nothing, so the focus just goes back to the
    // cells. The function needs a current cell, and it keeps the pointer to the table, which has
    // to live as long as the editor.
    const auto choose = [=](int choice) {
        const cell_place cell = xp_current_cell(*table);
        if (choice == table->rows[cell.row].cells[cell.column].choice)
            XmProcessTraversal(table->focus_gadget, XmTRAVERSE_CURRENT);
        else
            xp_change_choice(table, cell, choice);
    };
    const auto leave = [=](bool) { XmProcessTraversal(table->focus_gadget, XmTRAVERSE_CURRENT); };
    table->check_editor = new check_toggle{.table = table, .chosen = choose, .left = leave};
    xp_create_check_toggle(table->check_editor, table->edit_area);
}

// The options of the current cell, with its choice selected.
static OptionButtonData *current_options(xp_table *table) {
    const cell_place cell = table->data ? xp_current_cell(*table) : cell_place{};
    if (cell.row < 0 || !has_options(table->columns[cell.column])) return nullptr;
    OptionButtonData &options = table->columns[cell.column].options;
    // The options belong to the column but the choice to the row, so the selection is set anew at
    // each call. The result points into the table's columns and shouldn't be kept when these
    // change.
    options.selection = table->rows[cell.row].cells[cell.column].choice;
    return &options;
}

xp_option_menu *xp_create_option_editor(xp_table *table, Widget parent, std::function<void()> closed) {
    // The menu gets a function instead of a list and asks for the options when it needs them. So
    // one menu can serve all the option columns.
    auto *const menu =
        new xp_option_menu{table->component, [=] { return current_options(table); },
                           [=](int row) { xp_change_choice(table, xp_current_cell(*table), row); }, closed};
    XpOptUtilCreateMenu(menu, parent, table->cell_font, table->visible_options);
    XtOverrideTranslations(menu->button, xp_translations("~s ~m ~a <Key>Return: XpTableOptionBtnCancel()\n"
                                                         ":<Key>osfActivate: XpTableOptionBtnCancel()\n"
                                                         "<Key>osfCancel: XpTableOptionBtnCancel()"));
    return menu;
}

void XpTableOptionBtnCancel(Widget button, XEvent *, String *, Cardinal *) {
    const auto *const data = class_data_of<TableData>(xp_user_data<xp_option_menu>(button)->component);
    if (data) XmProcessTraversal(data->xp_table->focus_gadget, XmTRAVERSE_CURRENT);
}

// --- the area ---

static void editor_used(Widget, XtPointer data, XEvent *, Boolean *) {
    // Called for buttons and keys in the check and option editors. The text editor needs no such
    // handler for typing, because xp_change_text shows the cell.
    auto *const table = static_cast<xp_table *>(data);
    if (table->data) XpTableShowEditCell(table, xp_current_cell(*table));
}

static void create_editors(xp_table *table) {
    // The area doesn't follow the size of its children, so it keeps its height when one editor
    // takes the place of another.
    table->edit_area = xp_arguments({{XmNleftAttachment, XmATTACH_FORM},
                                     {XmNrightAttachment, XmATTACH_FORM},
                                     {XmNtopAttachment, XmATTACH_FORM},
                                     {XmNresizePolicy, XmRESIZE_NONE}})
                           .add_input_colors(table->component)
                           .create(XmCreateForm, table->form, "Tcheck");
    create_text_editor(table);
    create_check_editor(table);
    table->option_editor = xp_create_option_editor(table, table->edit_area, nullptr);
    for (Widget editor : {table->check_editor->widget, table->option_editor->button}) {
        XtOverrideTranslations(editor, xp_translations(navigation));
        XtAddEventHandler(editor, ButtonPressMask | KeyPressMask, False, editor_used, table);
    }
    // Installed after the navigation keys, so that the menu's own keys win where both lists have
    // the same one.
    XtOverrideTranslations(table->option_editor->button, xp_translations(xp_option_menu_keys));
    // All three fill the same place, which works because show_editor leaves only one of them
    // managed.
    for (Widget editor : {table->text_editor, table->check_editor->widget, table->option_editor->form})
        xp_set(editor, {{XmNleftAttachment, XmATTACH_FORM},
                        {XmNrightAttachment, XmATTACH_FORM},
                        {XmNtopAttachment, XmATTACH_FORM},
                        {XmNbottomAttachment, XmATTACH_FORM}});
    // Has to come after the text editor is made, as its height becomes that of the whole area.
    xp_set(table->edit_area, {{XmNheight, xp_get<Dimension>(table->text_editor, XmNheight)}});
}

void XpTableInvokeEditArea(xp_table *table) {
    // One editable column is enough for the area to be needed, even if the table as a whole isn't
    // editable.
    bool can_edit = table->is_editable;
    for (int column = 0; !can_edit && column < static_cast<int>(table->columns.size()); column++)
        can_edit = XpTableEditable(*table, column);
    // A height above 0 also serves as the sign that the area is in use. Other functions test it
    // before they touch the editors, which don't exist until the area is first needed.
    if (can_edit == (table->edit_height > 0)) return;

    if (!table->is_editable)
        uif_warning(warning_type::message, "Table: (%s,%s): %s edit area", table->component->top_window->name,
                    table->component->name, can_edit ? "Adding" : "Removing");
    // The editors are made once. When the area is no longer needed it is only unmanaged, and it
    // can be managed again later.
    if (can_edit && !table->edit_area) create_editors(table);
    table->edit_height = can_edit ? xp_get<Dimension>(table->edit_area, XmNheight) + 2 : 0;
    table->is_placed = false;
    if (can_edit)
        XtManageChild(table->edit_area);
    else
        XtUnmanageChild(table->edit_area);
}

static void show_editor(const xp_table &table, Widget shown) {
    // The new editor comes before the others go, so the area isn't empty in between.
    XtManageChild(shown);
    for (Widget editor : {table.text_editor, table.check_editor->widget, table.option_editor->form})
        if (editor != shown) XtUnmanageChild(editor);
}

void XpTableSetText(xp_table *table) {
    if (table->edit_height == 0 || !table->has_size) return;
    // Lives until the end of the function, so that text_changed ignores the text set below.
    // Without it, moving to another cell would look like an edit.
    xp_text_change change;
    // An insensitive table is treated like one without a current cell: it gets the text editor,
    // empty and insensitive.
    const cell_place cell = XtIsSensitive(table->scrolling.view) ? xp_current_cell(*table) : cell_place{};
    const int kind = cell.row < 0 ? column_kind::text : table->columns[cell.column].kind;
    if (kind == column_kind::check) {
        xp_show_check(table->check_editor, table->rows[cell.row].cells[cell.column].choice);
        XtSetSensitive(table->check_editor->widget, XpTableEditable(*table, cell.column));
        show_editor(*table, table->check_editor->widget);
    } else if (kind == column_kind::option) {
        XpOptUtilUpdateOptions(table->option_editor);
        XtSetSensitive(table->option_editor->button, XpTableEditable(*table, cell.column));
        show_editor(*table, table->option_editor->form);
    } else {
        show_text(table, cell);
        show_editor(*table, table->text_editor);
    }
}

// --- keys in the cells that go to the editors ---

void xp_enter_editor(xp_table *table, cell_place cell) {
    if (table->edit_height == 0) return;
    const int kind = table->columns[cell.column].kind;
    // The choice has to match that of XpTableSetText, since Motif doesn't give the focus to an
    // unmanaged editor. Of the option editor it is the button that takes the focus, not the form
    // around it.
    Widget editor = kind == column_kind::check    ? table->check_editor->widget
                    : kind == column_kind::option ? table->option_editor->button
                                                  : table->text_editor;
    XmProcessTraversal(editor, XmTRAVERSE_CURRENT);
}

static void type_text(xp_table *table, const std::wstring &text) {
    XmProcessTraversal(table->text_editor, XmTRAVERSE_CURRENT);
    // Replaces the whole text, and through text_changed that of the current cell too. The cursor
    // goes behind the text, so that what the user types next is added to it.
    XmTextSetString(table->text_editor, xp_narrow(text.c_str()).data());
    XmTextSetInsertionPosition(table->text_editor, static_cast<XmTextPosition>(text.size()));
}

void xp_type_in_editor(xp_table *table, cell_place cell, const XEvent &event) {
    const wchar_t typed = xp_typed_character(event);
    // Keys that give no character, such as Shift alone, are ignored without a beep.
    if (!typed || table->edit_height == 0) return;
    if (!XpTableEditable(*table, cell.column)) {
        XpBeep();
        return;
    }
    const int kind = table->columns[cell.column].kind;
    // The first character takes the place of the old text: typing x in a cell with "abc" leaves
    // "x", and the editor has the focus for the rest.
    if (kind == column_kind::text) return type_text(table, {typed});

    XpTableShowEditCell(table, cell);
    const int option = xp_option_of_key(table, cell, event);
    // In a check column a key that stands for an option changes the cell at once, and the focus
    // stays in the cells. If it stands for none, the editor gets the focus. An option column gets
    // both the focus and its open menu, whether or not the key stands for an option.
    if (kind == column_kind::option || option < 0) xp_enter_editor(table, cell);
    if (kind == column_kind::option)
        XpOptUtilPostMenu(table->option_editor, &event, option);
    else if (option >= 0)
        xp_change_choice(table, cell, option);
}

void xp_paste_in_editor(xp_table *table, cell_place cell) {
    if (table->edit_height == 0 || table->columns[cell.column].kind != column_kind::text) return;
    if (!XpTableEditable(*table, cell.column)) {
        XpBeep();
        return;
    }
    // The old text goes first, so that the paste replaces it instead of being inserted. The focus
    // is then in the editor as well.
    type_text(table, L"");
    XmTextPaste(table->text_editor);
}
