/*
 * Builds the widgets of a table and takes them down. XpTableCreate ties the record to the
 * component's data and to the top form, and nests a frame and an inner form in that. The inner
 * form holds the scrolled window with the moving cells, and beside it headers, locked columns, row
 * labels and lines. create_scrolled_window has to run before the other parts, as it makes the
 * parent of the cells and sets bar_space. XpTableModify comes near the end, when the widgets are
 * there to take the attributes. XpTableDestroy cuts both links between record and data.
 */
#include "base/growable_array.h"
#include "uif/attribute_values.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/placed_label.h"
#include "uif/xp/app/widget_calls.h"
#include "uif/xp/table/drawing.h"
#include "uif/xp/table/editors.h"
#include "uif/xp/table/input.h"
#include "uif/xp/table/labels.h"
#include "uif/xp/table/layout.h"
#include "uif/xp/table/view.h"
#include "uif/xp_app.h"
#include "uif/xp_classes.h"
#include "uif/xp_drawing.h"

#include <Xm/BulletinB.h>
#include <Xm/Form.h>
#include <Xm/Frame.h>
#include <Xm/LabelG.h>
#include <Xm/ScrollBar.h>
#include <Xm/ScrolledW.h>
#include <Xm/Separator.h>

#include <span>

// --- parts ---

// All parts hang on the upper left corner of the form, where layout.cpp places them. Some also end with it.
static void end_at_right(Widget part, int offset) {
    xp_set(part, {{XmNrightAttachment, XmATTACH_FORM}, {XmNrightOffset, offset}});
}
static void end_at_bottom(Widget part, int offset) {
    xp_set(part, {{XmNbottomAttachment, XmATTACH_FORM}, {XmNbottomOffset, offset}});
}

static Widget create_line(const xp_table &table, const char *name, unsigned char orientation) {
    Widget line = xp_arguments({{XmNleftAttachment, XmATTACH_FORM},
                                {XmNtopAttachment, XmATTACH_FORM},
                                {XmNorientation, orientation},
                                {XmNshadowThickness, 2}})
                      .add_window_colors(table.component)
                      .create(XmCreateSeparator, table.form, name);
    // A separator is stretched along its own direction only; where it lies across that is left to
    // the layout. It isn't managed here, so it stays hidden until that is done.
    if (orientation == XmHORIZONTAL)
        end_at_right(line, 0);
    else
        end_at_bottom(line, 0);
    return line;
}

enum class holds { cells, labels };

// A widget with nothing around what it holds.
static Widget create_plain(const xp_table &table, Widget (*function)(Widget, String, ArgList, Cardinal), Widget parent,
                           const char *name, holds contents) {
    // XmRESIZE_NONE keeps a view from growing with the board in it, which may be far larger than
    // what is to be seen; the view then clips it. The attachments matter where the parent is a
    // form, and mean nothing to the scrolled window or a bulletin board.
    xp_arguments arguments{{XmNleftAttachment, XmATTACH_FORM},
                           {XmNtopAttachment, XmATTACH_FORM},
                           {XmNmarginWidth, 0},
                           {XmNmarginHeight, 0},
                           {XmNshadowThickness, 0},
                           {XmNresizePolicy, XmRESIZE_NONE},
                           {XmNnavigationType, XmNONE}};
    if (contents == holds::cells)
        arguments.add_input_colors(table.component);
    else
        arguments.add_window_colors(table.component);
    return arguments.create(function, parent, name);
}

static Widget create_board(const xp_table &table, Widget view, const char *name, holds contents) {
    Widget board = create_plain(table, XmCreateBulletinBoard, view, name, contents);
    XtManageChild(board);
    return board;
}

static Widget create_cell_view(xp_table *table, Widget parent, const char *name) {
    Widget view = create_plain(*table, XmCreateForm, parent, name, holds::cells);
    xp_set(view, {{XmNborderWidth, 2}, {XmNuserData, table}});
    return view;
}

static void create_scrolled_window(xp_table *table) {
    // With XmAPPLICATION_DEFINED Motif doesn't scroll by itself: the bars report what the user
    // does, and moving the cells is left to the table.
    table->scrolled_window = xp_arguments({{XmNleftAttachment, XmATTACH_FORM},
                                           {XmNtopAttachment, XmATTACH_FORM},
                                           {XmNscrollingPolicy, XmAPPLICATION_DEFINED},
                                           {XmNscrollBarDisplayPolicy, XmSTATIC},
                                           {XmNshadowThickness, 0},
                                           {XmNspacing, 0}})
                                 .add_window_colors(table->component)
                                 .create(XmCreateScrolledWindow, table->form, "Tscroll");
    end_at_right(table->scrolled_window, 0);
    end_at_bottom(table->scrolled_window, 0);
    const auto create_bar = [&](const char *name, unsigned char orientation) {
        Widget bar = xp_arguments({{XmNorientation, orientation}, {XmNhighlightThickness, 2}, {XmNtraversalOn, True}})
                         .add_input_colors(table->component)
                         .create(XmCreateScrollBar, table->scrolled_window, name);
        // A modifier with ~ must be up. So plain clicks, and control with the first button, call
        // GrabClientFocus() before the bar's usual action; other events keep the translations that
        // the bar has.
        XtOverrideTranslations(bar, xp_translations("~s ~c ~m ~a <Btn1Down>: GrabClientFocus() Select()\n"
                                                    "~s ~c ~m ~a <Btn2Down>: GrabClientFocus() Select()\n"
                                                    "~s c ~m ~a <Btn1Down>: GrabClientFocus() TopOrBottom()"));
        XtManageChild(bar);
        return bar;
    };
    table->horizontal_bar = create_bar("Thsb", XmHORIZONTAL);
    table->vertical_bar = create_bar("Tvsb", XmVERTICAL);
    // A bar 15 wide gives 23. The width of the vertical bar also stands for the height of the
    // horizontal one: row labels and locked cells end above that by a distance taken from this
    // number.
    table->bar_space = xp_get<Dimension>(table->vertical_bar, XmNwidth) + 8; // with borders and highlights
}

static void create_panes(xp_table *table) {
    table_pane &scrolling = table->scrolling, &locked = table->locked;
    scrolling.view = create_cell_view(table, table->scrolled_window, "Tclip");
    scrolling.board = create_board(*table, scrolling.view, "Trowcol", holds::cells);
    // The headers hang in the form and not in the scrolled window, so they can stay above the
    // cells while the rows scroll, and follow sideways with a board of their own.
    scrolling.header_view = create_plain(*table, XmCreateForm, table->form, "TheaderClipWin", holds::labels);
    scrolling.header_board = create_board(*table, scrolling.header_view, "Theader", holds::labels);
    end_at_right(scrolling.header_view, table->bar_space);
    // The views of the locked pane are left unmanaged here, as a table need not have locked
    // columns.
    XtManageChild(scrolling.view);
    XtManageChild(scrolling.header_view);

    locked.view = create_cell_view(table, table->form, "TfixedColsClip");
    locked.board = create_board(*table, locked.view, "Tfixedcols", holds::cells);
    locked.header_view = create_plain(*table, XmCreateForm, table->form, "TlockHdrClipWin", holds::labels);
    locked.header_board = create_board(*table, locked.header_view, "TlockHdr", holds::labels);
    // This view has a border of 2, which row_label_view lacks, and its offset is smaller by just
    // that.
    end_at_bottom(locked.view, table->bar_space - 2);

    for (table_pane *pane : {&scrolling, &locked}) {
        // No cell or header is made here: the functions are kept for when one is wanted. They
        // capture the pointers by value, since the loop variable is gone by then, while the pane
        // it points to lives in the table.
        pane->cells.make = [=] { return xp_create_cell(table, pane->board); };
        pane->headers.make = [=] { return xp_create_table_label(table, pane->header_board); };
    }
}

static void create_row_labels(xp_table *table) {
    table->row_label_view = create_plain(*table, XmCreateForm, table->form, "TrowlabelClipWin", holds::labels);
    table->row_label_board = create_board(*table, table->row_label_view, "Trowlabel", holds::labels);
    table->row_labels.make = [=] { return xp_create_table_label(table, table->row_label_board); };
    end_at_bottom(table->row_label_view, table->bar_space);
}

// --- the whole ---

static void choose_fonts(xp_table *table, uif_attr *attributes, int n) {
    table->cell_font = XpExtractFontList(attribute::user_font, attributes, n);
    table->label_font = XpExtractFontList(attribute::label_font, attributes, n);
    // Without a font among the attributes the form's own one serves, so the form has to exist by
    // now. The text widths below depend on the fonts chosen here and must be set up after them.
    if (!table->cell_font) table->cell_font = xp_get<XmFontList>(table->form, XmNbuttonFontList);
    if (!table->label_font) table->label_font = xp_get<XmFontList>(table->form, XmNlabelFontList);
    table->cell_texts = text_widths(table->cell_font);
    table->label_texts = text_widths(table->label_font);
    unsigned short width, height;
    XpGetFontDims(table->cell_font, &width, &height);
    table->character_width = width;
    table->character_height = height;
    // The height of one line in a cell: with a font height of 14, a grid of 1 and a margin of 2,
    // it would be 14 + 1 + 4 = 19.
    table->line_height = height + table->grid + 2 * cell_margin;
}

static void read_attributes(xp_table *table, std::span<const uif_attr> attributes) {
    for (const uif_attr &given : attributes) {
        // The mark of an inherited attribute is masked out, so that it matches like one given
        // directly. editable and cell_navigate count by being there; their values aren't looked
        // at.
        switch (given.id & ~inherited_attribute) {
        case attribute::visible_item_count:
            table->visible_options = attr_value<int>(given);
            break;
        case attribute::editable:
            table->is_editable = true;
            break;
        case attribute::editable_columns:
            for (const int column : xar_elements(attr_value<int *>(given)))
                table->editable_columns.push_back(column);
            break;
        case attribute::cell_navigate:
            table->keys_change_cells = true;
            break;
        }
    }
}

static void create_label(xp_table *table, Widget frame, uif_attr *attributes, int n) {
    const wchar_t *text = L" ";
    int placement = attribute::label_to_left;
    for (const uif_attr &given : std::span(attributes, n)) {
        if (given.id == attribute::label) text = attr_value<const wchar_t *>(given);
        // This takes the ids from label_above to no_label as one unbroken run of placements. When
        // several are given, the last one wins, and so it is with the text.
        if (given.id >= attribute::label_above && given.id <= attribute::no_label) placement = given.id;
    }
    table->label = XpCreatePlacedLabel(table->top, frame, wstrtoXpString(text).get(), placement,
                                       XpExtractFontList(attribute::label_font, attributes, n), 2, 2, 0,
                                       table->component->foreground, table->component->background);
}

static void create_parts(xp_table *table) {
    create_scrolled_window(table);
    create_panes(table);
    create_row_labels(table);
    table->edit_line = create_line(*table, "Tseparator", XmHORIZONTAL);
    table->header_line = create_line(*table, "Tseparator", XmHORIZONTAL);
    table->locked_line = create_line(*table, "TlockSep", XmVERTICAL);
    table->row_label_line = create_line(*table, "Tseparator", XmVERTICAL);
    xp_set(table->scrolled_window, {{XmNhorizontalScrollBar, table->horizontal_bar},
                                    {XmNverticalScrollBar, table->vertical_bar},
                                    {XmNworkWindow, table->scrolling.view}});
    // The other lines stay unmanaged for now, as do the locked cells and the row labels, which not
    // each table has.
    XtManageChild(table->header_line);
    XtManageChild(table->scrolled_window);
}

static void register_actions() {
    static XtActionsRec actions[] = {
        {const_cast<char *>("XpTableTraversalAction"), XpTableTraversalAction},
        {const_cast<char *>("XpTableKeypressAction"), XpTableKeypressAction},
        {const_cast<char *>("XpTableFocusInOut"), XpTableFocusInOut},
        {const_cast<char *>("XpTablePopupPress"), XpTablePopupPress},
        {const_cast<char *>("XpTablePopupRelease"), XpTablePopupRelease},
        {const_cast<char *>("XpTableUpDownNavAction"), XpTableUpDownNavAction},
        {const_cast<char *>("XpTableLeftRightNavAction"), XpTableLeftRightNavAction},
        {const_cast<char *>("XpTableToggleLeft"), XpTableToggleLeft},
        {const_cast<char *>("XpTableOptionBtnCancel"), XpTableOptionBtnCancel},
        {const_cast<char *>("XpTableTextPopupCancel"), XpTableTextPopupCancel},
        {const_cast<char *>("dummy_tab"), dummy_tab},
    };
    static const bool registered = [] {
        XtAppAddActions(XpgetAppContext(), actions, XtNumber(actions));
        return true;
    }();
    (void)registered;
}

// The gadget fills the view behind the cells, which pass the keyboard on to it.
static void create_input(xp_table *table) {
    Widget view = table->scrolling.view;
    // One gadget stands for the cells in keyboard traversal. Its text is empty and it has neither
    // highlight nor shadow, so it can have the focus without showing it.
    table->focus_gadget = xp_arguments({{XmNtraversalOn, True}, {XmNhighlightThickness, 0}, {XmNshadowThickness, 0}})
                              .add_string(XmNlabelString, L"")
                              .create(XmCreateLabelGadget, view, "Tmanager");
    end_at_right(table->focus_gadget, 0);
    end_at_bottom(table->focus_gadget, 0);
    XtManageChild(table->focus_gadget);
    // With XmEXPLICIT the focus stays where a click or a key has put it; otherwise it follows the
    // pointer.
    table->marks_current = XpKeyboardFocusPolicy(table->form) == XmEXPLICIT;
    table->highlight = xp_get<Pixel>(view, XmNhighlightColor);
    table->background = xp_get<Pixel>(table->form, XmNbackground);
    register_actions();
    xp_add_table_keys(table);
    // Both views get the mouse handling, since locked cells can be clicked too; keys and scrolling
    // are set up once for the table.
    for (const table_pane *pane : {&table->scrolling, &table->locked}) {
        xp_set(pane->view, {{XmNborderColor, table->background}});
        xp_add_table_mouse(table, pane->view);
    }
    xp_add_table_scrolling(table);
}

Widget XpTableCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    auto *const data = class_data_of<TableData>(component);
    auto *const table = new xp_table(component, data);
    // Data and record point to each other from here until XpTableDestroy.
    data->xp_table = table;
    table->columns.resize(data->columns);
    read_attributes(table, std::span(attributes, n));

    table->top = uif_xlate_attrs_to_args(component, attributes, n)
                     .add(XmNnavigationType, XmNONE)
                     .add_window_colors(component)
                     .create(XmCreateForm, parent, name);
    // The top widget carries the record, and XpTableDestroy and XpTableWidgetToID get to it from
    // there.
    xp_keep_record(table->top, table);
    Widget frame = xp_arguments({{XmNnavigationType, XmNONE}})
                       .add_window_colors(component)
                       .create(XmCreateFrame, table->top, name);
    table->form = xp_arguments({{XmNresizePolicy, XmRESIZE_NONE}, {XmNnavigationType, XmNONE}, {XmNuserData, table}})
                      .add_window_colors(component)
                      .create(XmCreateForm, frame, name);
    create_label(table, frame, attributes, n);
    choose_fonts(table, attributes, n);
    create_parts(table);
    create_input(table);
    xp_make_table_pens(table);
    XtManageChild(table->form);
    XtManageChild(frame);

    // The settings are a copy, as the value of the grid is changed below and the attributes belong
    // to the caller.
    std::vector<uif_attr> settings(attributes, attributes + n);
    for (uif_attr &setting : settings)
        if ((setting.id & ~inherited_attribute) == attribute::grid)
            setting.value = 1; // resource files give flags no value
    XpTableModify(component, nullptr, settings.data(), n);
    // This looks at the headers as XpTableModify has left them, so it can't come earlier.
    for (table_column &column : table->columns)
        column.header_stays = !column.header.empty();
    XpTableUpdateRowLabels(data);
    return table->top;
}

int XpTableDestroy(Widget widget) {
    // A second call finds data null and goes straight on to the standard destroy.
    if (auto *const table = xp_user_data<xp_table>(widget); table && table->data) {
        // Editor, clicks and pens are given up while data is still set. Callbacks that come later
        // find it null and can stay away, as those of the check toggle do.
        xp_close_editor(table);
        xp_forget_clicks(table);
        xp_free_table_pens(table);
        table->data->xp_table = nullptr;
        table->data = nullptr;
    }
    return Xp_standard_destroy(widget);
}

uif_component *XpTableWidgetToID(Widget widget) {
    const auto *const table = xp_user_data<xp_table>(widget);
    return table && table->data ? table->component : nullptr;
}
