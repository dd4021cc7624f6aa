/*
 * Plays the widget layer in memory. Creating makes a record that hangs under its parent, modifying
 * stores attributes in the record's two maps, and inquiring reads them back. Nearly all Xp
 * functions hand over to create, modify, manage, unmanage and destroy, which also write down their
 * calls while calls_of runs a piece of work. The functions that act as the user go the other way:
 * they find a live component, change what its widget or list holds, and only then call back into
 * the layer above, so that a callback which asks sees the new state.
 */
#include "uif/core/null_widgets.h"

#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "uif/attributes.h"
#include "uif/callbacks.h"
#include "uif/class_operations.h"
#include "uif/components.h"
#include "uif/core/null_widget.h"
#include "uif/vocabulary.h"
#include "uif/xp.h"

#include <algorithm>
#include <cstring>

using namespace null_widgets;

// The selection of one list, as positions in the items of its ListData. XpListCreate makes it and
// XpListDestroy deletes it, so the other list functions and select work only between these two.
struct xp_list {
    std::vector<int> selected;
};

namespace {

// Points to the local vector of calls_of, and only while its work runs.
std::vector<std::string> *record; // null when nobody looks

// Decides by the id alone which map of the widget an attribute lives in: texts for strings,
// numbers for the rest. A null string therefore still counts as text.
bool is_text(const uif_attr &attribute) {
    return kovuif_res_val_type_from_res_type(attribute.id) == value_type::string;
}

// Gives the part of a modify record after the widget's name, such as "Columns 20". Texts come in
// quotes, and a null text reads "null", which keeps it apart from an empty one.
std::string described(const uif_attr &attribute) {
    char name[64] = "";
    kovuif_res_name_from_res_type(name, attribute.id);
    // A name of nothing but blanks counts as no name: strspn then stops at the terminating zero,
    // and the id is written as a number.
    const std::string what = name[std::strspn(name, " ")] ? name : std::to_string(attribute.id);
    // The value is a pointer here. The widget's name is written because an address would differ
    // from run to run and could not be compared.
    if (attribute.id == attribute::return_widget) return what + " " + attr_value<Widget>(attribute)->name;
    if (!is_text(attribute)) return what + " " + std::to_string(attribute.value);
    const auto *const text = attr_value<const wchar_t *>(attribute);
    return what + (text ? " \"" + to_narrow(text) + "\"" : " null");
}

// Texts are copied, so the caller may free its own afterwards. Other values are kept as bare
// words, and what a pointer among them points to is not copied. A null text removes the entry, and
// an id given twice keeps the last value.
void set(Widget widget, std::span<const uif_attr> attributes) {
    for (const uif_attr &given : attributes) {
        if (!is_text(given))
            widget->numbers[given.id] = given.value;
        else if (const auto *const text = attr_value<const wchar_t *>(given))
            widget->texts[given.id] = text;
        else
            widget->texts.erase(given.id);
    }
}

// Frees the widget and all below it, without recording anything. The parent's list of children is
// left alone, so whoever frees the top of a tree has to unlink it first, as destroy does.
void free_tree(Widget widget) {
    for (Widget child : widget->children)
        free_tree(child);
    // Comes after the loop because it also destroys the vector the loop walks over.
    delete widget;
}

// Searches the instances, so the window must have been created before a test can act on it.
uif_component *live(const char *window, const char *component) {
    return uif_get_component_of_entity(window, component, component_db::instances);
}

// Of panels and text areas.
void set_lines(Widget widget, const uif_attr *attributes, int n) {
    // The attributes may come in any order, so all are gathered before the text is touched.
    wchar_t **lines = nullptr;
    // Stays -1 when no count is given, which differs from a count of 0.
    int count = -1;
    bool append = false;
    for (const uif_attr &given : std::span(attributes, n)) {
        if (given.id == attribute::lines) lines = attr_value<wchar_t **>(given);
        if (given.id == attribute::line_count) count = attr_value<int>(given);
        if (given.id == attribute::append) append = given.value;
    }
    // An ordinary modify, without a count, must not wipe the text. A count of 0 does go on and
    // empties it, unless append is set.
    if (count < 0) return;
    std::wstring &text = widget->texts[attribute::value];
    if (!append) text.clear();
    // The newline goes before a line and not after it, so the text never gets a newline just for
    // ending. With "a" in the text, appending "b" and a null line gives "a\nb\n", whose last line
    // is empty. Without an array no lines are added, whatever the count.
    for (const wchar_t *line : std::span(lines, lines ? count : 0))
        text += (text.empty() ? L"" : L"\n") + std::wstring(line ? line : L"");
}

// Splits the text that set_lines put together. It starts with one line, so an empty text has one
// empty line and "a\n" has two lines, "a" and "".
std::vector<std::wstring> lines_of(Widget widget) {
    std::vector<std::wstring> lines(1);
    for (const wchar_t character : widget->texts[attribute::value]) {
        if (character == L'\n')
            lines.emplace_back();
        else
            lines.back() += character;
    }
    return lines;
}

} // namespace

// With an empty second part there is no trailing blank: creating a widget without a name is
// recorded as just "create".
void null_widgets::note(const std::string &call, const std::string &of) {
    if (record) record->push_back(of.empty() ? call : call + " " + of);
}

// The attributes go straight to set and not through modify, so a creation leaves one record,
// "create" with the name, and none for its attributes. The name goes into a std::string and must
// not be null.
Widget null_widgets::create(Widget parent, const char *name, uif_component *component, const uif_attr *attributes,
                            int n) {
    note("create", name);
    // The values follow the order of the fields in _WidgetRec, so a field added there in the
    // middle needs its value here too. The widget starts unmanaged.
    auto *const widget = new _WidgetRec{name, component, parent, {}, false, {}, {}};
    // The parent's destroy frees the widget through this list. A widget without a parent is the
    // top of its own tree and has to be destroyed itself.
    if (parent) parent->children.push_back(widget);
    set(widget, std::span(attributes, n));
    return widget;
}

// Makes one record for each attribute, so a call with no attributes leaves none. Null is accepted
// because XpCreateDummy gives components no widget.
int null_widgets::modify(Widget widget, const uif_attr *attributes, int n) {
    if (!widget) return 1;
    // Asked here as well as in note, so that no descriptions are put together when nobody looks.
    if (record)
        for (const uif_attr &given : std::span(attributes, n))
            note("modify " + widget->name, described(given));
    set(widget, std::span(attributes, n));
    return 1;
}

int null_widgets::manage(Widget widget) {
    if (!widget) return 1;
    note("manage", widget->name);
    widget->managed = true;
    return 1;
}

int null_widgets::unmanage(Widget widget) {
    if (!widget) return 1;
    note("unmanage", widget->name);
    widget->managed = false;
    return 1;
}

// Only the widget it is called for is recorded; those below it vanish silently in free_tree.
int null_widgets::destroy(Widget widget) {
    if (!widget) return 1;
    note("destroy", widget->name);
    // Must come before the freeing. Otherwise the parent would keep a dangling pointer and free
    // the widget a second time when it is destroyed itself.
    if (widget->parent) std::erase(widget->parent->children, widget);
    free_tree(widget);
    return 1;
}

// --- for tests ---

std::vector<std::string> null_widgets::calls_of(const std::function<void()> &work,
                                                std::initializer_list<std::string_view> verbs) {
    std::vector<std::string> calls;
    // There is one record at a time: calls_of inside the work of another would end the outer
    // recording too, since it leaves null behind.
    record = &calls;
    work();
    record = nullptr;
    // Verbs are compared with the start of the whole record. "manage" thus leaves out "unmanage
    // who", and "modify name" narrows the result to widgets whose names begin with "name". Without
    // verbs everything stays.
    std::erase_if(calls, [&](const std::string &call) {
        return verbs.size() &&
               std::ranges::none_of(verbs, [&](std::string_view verb) { return call.starts_with(verb); });
    });
    return calls;
}

bool null_widgets::is_managed(const uif_component *component) {
    return widget_of(component) && widget_of(component)->managed;
}

// Looking up a text that was never set adds an empty entry to the widget, which reads the same as
// none.
std::wstring null_widgets::text_of(const uif_component *component, int attribute) {
    return widget_of(component) ? widget_of(component)->texts[attribute] : L"";
}

// The menu was stored as a plain word in numbers and becomes a component pointer again here. A
// cascade without one reads as 0.
uif_component *null_widgets::menu_of(const uif_component *cascade) {
    return widget_of(cascade) ? word_as<uif_component *>(widget_of(cascade)->numbers[attribute::reference_entity])
                              : nullptr;
}

// Acts on the class of the button. A component that is not found is passed over without a
// callback.
void null_widgets::press(const char *window, const char *component) {
    uif_component *const button = live(window, component);
    if (!button) return;
    int on = 1;
    switch (button->class_id) {
    case component_class::toggle_button:
    case component_class::check_button:
        // A state never set counts as 0, so the first press turns the button on and the second
        // turns it off.
        on = !widget_of(button)->numbers[attribute::toggle_state];
        [[fallthrough]];
    // A radio button keeps the 1 from above, so pressing it again leaves it on. The other buttons
    // of its group are not changed here.
    case component_class::radio_button:
        widget_of(button)->numbers[attribute::toggle_state] = on;
        // The callback gets the address of a local variable, which is good only until the callback
        // returns.
        uif_id_callback(button, reason::activate, &on);
        return;
    }
    uif_id_callback(button, reason::activate);
}

void null_widgets::type(const char *window, const char *component, const wchar_t *text) {
    uif_component *const field = live(window, component);
    // Replaces the whole text instead of adding to it. It is written directly, so what the user
    // types does not show up as a "modify" among the recorded calls.
    widget_of(field)->texts[attribute::value] = text;
    uif_id_callback(field, reason::modify);
}

void null_widgets::press_return(const char *window, const char *panel) {
    uif_component *const field = live(window, panel);
    // A copy, because the callback takes writable text and may itself change the text of the panel
    // while it still reads this one.
    std::wstring text = text_of(field, attribute::value);
    uif_id_InputPanelcallback(field, reason::input, text.data());
}

void null_widgets::select(const char *window, const char *component, std::vector<int> positions) {
    uif_component *const found = live(window, component);
    // An option button takes one choice, so positions after the first are ignored. An empty vector
    // makes at throw.
    if (found->class_id == component_class::option_button) return _uifOptionButtonSelectCB(found, positions.at(0));
    auto *const list = class_data_of<ListData>(found);
    // Stored before the callback, so that a callback which asks for the selection gets the same
    // one as it is handed.
    list->xp_list->selected = std::move(positions);
    list_selection selection{};
    XpListGetSelections(list, &selection);
    _uifListSelect_CB(found, &selection);
    // The two arrays were made for this call only. The names in them point into the items of the
    // list and are not freed, so a callback has to copy what it wants to keep.
    xar_free(&selection.names);
    xar_free(&selection.positions);
}

// --- uif/xp_controls.h ---

Window XpGetWindow(Widget widget) {
    // The address of the widget serves as its window number: it is unique among living widgets and
    // never 0, which stands for no window.
    return widget ? reinterpret_cast<Window>(widget) : 0;
}
Widget XpCreateButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n, Pixmap) {
    return create(parent, name, component, attributes, n);
}
int XpDestroyButton(Widget) {
    return 1; // it goes with its window
}
Widget XpCreateRadioButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}
int XpSetNoDefaultBorder(Widget) {
    return 1;
}

Widget XpListCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    // Has to exist before anything selects in the list or asks for its selection.
    class_data_of<ListData>(component)->xp_list = new xp_list;
    return create(parent, name, component, attributes, n);
}
void XpListModify(uif_component *, Widget list, ListData *, uif_attr *attributes, int n) {
    modify(list, attributes, n);
}
int XpListManage(Widget list, ListData *) {
    return manage(list);
}
int XpListUnmanage(Widget list, ListData *) {
    return unmanage(list);
}
// Deletes the selection only. The widget stays in its tree and no "destroy" is recorded.
int XpListDestroy(Widget, ListData *data) {
    if (data) delete data->xp_list;
    return 1;
}
int XpListUpdateContents(Widget, ListData *data) {
    // Old positions may lie beyond the end of the new items, where XpListGetSelections would
    // throw.
    data->xp_list->selected.clear();
    return 1;
}
// Keeps the order in which the positions were selected: 2 and 0 give the names of item 2 and then
// item 0. The arrays belong to the caller, who frees them, while the names stay in the items of
// the list.
int XpListGetSelections(ListData *data, list_selection *selection) {
    const std::vector<int> &selected = data->xp_list->selected;
    selection->count = static_cast<int>(selected.size());
    xar_alloc_or_resize(&selection->names, selection->count, 1);
    xar_alloc_or_resize(&selection->positions, selection->count, 1);
    for (int i = 0; i < selection->count; i++) {
        selection->positions[i] = selected[i];
        selection->names[i] = data->items.at(selected[i]).data();
    }
    return selection->count;
}
// Copies the positions, and n of 0 clears the selection. Unlike select, it calls nothing back.
int XpListSetSelections(ListData *data, const int *positions, int n) {
    data->xp_list->selected.assign(positions, positions + n);
    return 1;
}
int XpListSetMode(Widget, ListData *, int) {
    return 1;
}
Widget XpListGetId(ListData *data) {
    return widget_of(data->component);
}

Widget XpCreateInputPanel(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}
Widget XpCreateInfoPanel(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}
int XpInputPanelModify(uif_component *, Widget panel, uif_attr *attributes, int n) {
    // Turns the array of lines into the one text that text_of and the inquiries read; modify alone
    // would only store the attributes as they come.
    set_lines(panel, attributes, n);
    return modify(panel, attributes, n);
}
int XpInfoPanelModify(uif_component *component, Widget panel, uif_attr *attributes, int n) {
    return XpInputPanelModify(component, panel, attributes, n);
}
int XpInputPanelInquire(uif_component *component, Widget panel, uif_attr *attributes, int n) {
    return Xp_standard_inquire(component, panel, attributes, n);
}
int XpPanelManage(Widget panel) {
    return manage(panel);
}
// Changes and records nothing, so is_managed goes on answering as before.
int XpPanelUnmanage(Widget) {
    return 1;
}
int XpInputPanelDestroy(Widget panel) {
    return destroy(panel);
}

Widget XpCreateOptionMenu(Widget parent, const char *name, uif_component *component, XmFontList, XmFontList, int,
                          const wchar_t *label, uif_attr *attributes, int n) {
    Widget button = create(parent, name, component, attributes, n);
    // The label comes apart from the attributes, and set after them it wins over a label among
    // them. Null leaves that one in place.
    if (label) button->texts[attribute::label] = label;
    return button;
}
int XpManageOptionmenu(Widget button) {
    return manage(button);
}
int XpUnmanageOptionmenu(Widget button) {
    return unmanage(button);
}
int XpOptionMenuModify(uif_component *, Widget button, uif_attr *attributes, int n) {
    return modify(button, attributes, n);
}
int XpOptionMenuInquire(uif_component *component, Widget button, uif_attr *attributes, int n) {
    return Xp_standard_inquire(component, button, attributes, n);
}
int XpDestroyOptionMenu(Widget button) {
    return destroy(button);
}
int XpOptionButtonUpdateOptions(OptionButtonData *, Widget) {
    return 1;
}
int XpOptionButtonSetLabel(Widget button, const wchar_t *label) {
    // Written directly, so text_of shows the new label but calls_of gets no record of it.
    button->texts[attribute::label] = label;
    return 1;
}
int XpOptionButtonSetSensitive(Widget, int) {
    return 1;
}

Widget XpGaugeCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}
int XpGaugeModify(uif_component *, Widget gauge, uif_attr *attributes, int n) {
    return modify(gauge, attributes, n);
}
int XpGaugeDestroy(Widget gauge) {
    return destroy(gauge);
}

Widget XpScrollbarCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}
int XpScrollbarModify(uif_component *, Widget scrollbar, uif_attr *attributes, int n) {
    return modify(scrollbar, attributes, n);
}
int XpScrollbarDestroy(Widget scrollbar) {
    return destroy(scrollbar);
}
Widget XpScrollbarSetParams(Widget scrollbar, int, int, int) {
    return scrollbar;
}
Widget XpScrollbarSetIncrement(Widget scrollbar, int) {
    return scrollbar;
}
Widget XpScrollbarSetPageIncrement(Widget scrollbar, int) {
    return scrollbar;
}

Widget XpCreateGWindow(Widget parent, const char *name, uif_component *component, int, int) {
    return create(parent, name, component);
}
int XpGWindowModify(uif_component *, Widget area, uif_attr *attributes, int n) {
    return modify(area, attributes, n);
}
int XpGWindowManage(Widget area) {
    return manage(area);
}
int XpGWindowUnmanage(Widget area) {
    return unmanage(area);
}
int XpGWindowDestroy(Widget area) {
    return destroy(area);
}
Widget XpGWindowSetSize(Widget area, Widget, int width, int height) {
    // The size goes where Xp_standard_inquire looks for it, so a later question for width or
    // height gets these numbers instead of the defaults.
    area->numbers[attribute::width] = width;
    area->numbers[attribute::height] = height;
    return area;
}
int XpCheckIfPressed(Widget) {
    return 0;
}

// --- uif/xp_classes.h ---

int Xp_standard_modify(uif_component *, Widget widget, uif_attr *attributes, int n) {
    return modify(widget, attributes, n);
}
// Answers from what the widget holds. Attributes without a case, and all of them for a null
// widget, are left as the caller passed them, although the result is 1 either way.
int Xp_standard_inquire(uif_component *, Widget widget, uif_attr *attributes, int n) {
    if (!widget) return 1;
    for (const uif_attr &asked : std::span(attributes, n)) {
        switch (asked.id) {
        case attribute::toggle_state:
            attr_answer<int>(asked, widget->numbers[asked.id] != 0);
            break;
        case attribute::sensitive:
            // A widget that was never told otherwise is sensitive; only a stored 0 makes it
            // insensitive.
            attr_answer<int>(asked, !widget->numbers.contains(asked.id) || widget->numbers[asked.id]);
            break;
        case attribute::value:
            // Points into the widget's own text, so it is good only until that text changes or the
            // widget is destroyed. A widget without a text answers an empty one, not null.
            attr_answer<const wchar_t *>(asked, widget->texts[asked.id].c_str());
            break;
        case attribute::width:
            // Without a size, ten for each character of the label: "Close" gives 50. The result is
            // stored, so a longer label set later does not widen it.
            if (!widget->numbers[asked.id]) widget->numbers[asked.id] = 10 * widget->texts[attribute::label].size();
            attr_answer<int>(asked, widget->numbers[asked.id]);
            break;
        case attribute::height:
            if (!widget->numbers[asked.id]) widget->numbers[asked.id] = 20;
            attr_answer<int>(asked, widget->numbers[asked.id]);
            break;
        case attribute::focus_component:
            attr_answer<Widget>(asked, widget);
            break;
        case attribute::shell_window:
            attr_answer<Window>(asked, XpGetWindow(widget));
            break;
        }
    }
    return 1;
}
int Xp_standard_manage(Widget widget, uif_component *) {
    return manage(widget);
}
int Xp_standard_unmanage(Widget widget, uif_component *) {
    return unmanage(widget);
}
int Xp_standard_destroy(Widget widget, uif_component *) {
    return destroy(widget);
}
// The one creation that gives no widget, and a reason why the shared calls have to accept null.
Widget XpCreateDummy(Widget, const char *, uif_component *, uif_attr *, int) {
    return nullptr;
}
Widget XpCreateSeparator(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}
Widget XpCreateLabel(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}
Widget XpCreateCheckButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}
int XpBtnModify(uif_component *component, Widget widget, uif_attr *attributes, int n) {
    modify(widget, attributes, n);
    // The attributes are stored before this loop, so the callback already sees them. A component
    // without a widget is not activated.
    for (const uif_attr &given : std::span(attributes, n))
        if (given.id == attribute::activate_now && widget) uif_id_callback(component, reason::activate);
    return 1;
}
Widget XpCreatePopupButton(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}

Widget XpCreateTextArea(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}
int XpTextAreaModify(uif_component *, Widget area, uif_attr *attributes, int n) {
    set_lines(area, attributes, n);
    return modify(area, attributes, n);
}
int XpTextAreaInquire(uif_component *component, Widget area, uif_attr *attributes, int n) {
    // Outlives the call because the answer to item_at points into it, while the vector of lines is
    // gone on return. The next line found overwrites it, so a caller must use or copy one line
    // before asking for another.
    static std::wstring line;
    const std::vector<std::wstring> lines = lines_of(area);
    for (uif_attr &asked : std::span(attributes, n)) {
        if (asked.id == attribute::line_count) {
            attr_answer<int>(asked, static_cast<int>(lines.size()));
        } else if (asked.id == attribute::item_at) {
            // The attribute carries a query that is both question and answer. Positions start at
            // 0: for "a\nb", index 1 answers "b", while 2 and -1 answer null.
            auto *const query = attr_value<item_query *>(asked);
            const bool is_there = query->index >= 0 && query->index < static_cast<int>(lines.size());
            if (is_there) line = lines[query->index];
            query->result = is_there ? line.data() : nullptr;
        } else {
            // Passed on one at a time, so that line counts and lines can be mixed with ordinary
            // attributes in one inquiry.
            Xp_standard_inquire(component, area, &asked, 1);
        }
    }
    return 1;
}
int XpTextAreaDestroy(Widget area, uif_component *) {
    return destroy(area);
}

Widget XpCreateMessageDialog(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}
Widget XpCreateErrorDialog(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}
Widget XpCreateWarningDialog(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}
int XpModifyDialog(uif_component *, Widget box, uif_attr *attributes, int n) {
    return modify(box, attributes, n);
}
int XpDialogManage(Widget box, uif_component *) {
    return manage(box);
}
int XpDialogUnmanage(Widget box, uif_component *) {
    return unmanage(box);
}
Widget XpCreateForm(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    return create(parent, name, component, attributes, n);
}
