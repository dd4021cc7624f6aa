// Texts of several lines, with scroll bars and a label.
#include "base/growable_array.h"
#include "uif/callbacks.h"
#include "uif/class_data.h"
#include "uif/warning.h"
#include "uif/xp/widgets/text_changes.h"
#include "uif/xp/widgets/text_entry.h"
#include "uif/xp_classes.h"

#include <Xm/Form.h>
#include <Xm/Text.h>

#include <algorithm>
#include <cstdlib>

// The user data of the form.
struct xp_text_area {
    Widget text = nullptr;
    Widget label = nullptr; // null for none
    xp_text_changes changes;
};

static int line_breaks(std::string_view text) {
    return static_cast<int>(std::ranges::count(text, '\n'));
}

static std::string value_of(Widget text) {
    char *value = XmTextGetString(text);
    std::string copy = value;
    XtFree(value);
    return copy;
}

// --- what the user changes ---

// Motif counts characters, which may have several bytes.
static int line_breaks_between(Widget text, XmTextPosition start, XmTextPosition end) {
    std::string part(static_cast<std::size_t>(end - start) * MB_CUR_MAX + 1, '\0');
    XmTextGetSubstring(text, start, static_cast<int>(end - start), static_cast<int>(part.size()), part.data());
    return line_breaks(part.c_str());
}

static void note_change(xp_text_area *area, const XmTextVerifyCallbackStruct &change) {
    const int first = line_breaks_between(area->text, 0, change.startPos);
    if (change.endPos > change.startPos)
        area->changes.removed(first, first + line_breaks_between(area->text, change.startPos, change.endPos));
    if (change.text && change.text->length > 0)
        area->changes.inserted(first, line_breaks({change.text->ptr, static_cast<std::size_t>(change.text->length)}));
}

static void text_changes(Widget text, XtPointer component, XtPointer data) {
    const auto &change = *static_cast<XmTextVerifyCallbackStruct *>(data);
    if (!change.doit || xp_text_change::is_under_way() || xp_is_going(text)) return;
    uif_id_callback(static_cast<uif_component *>(component), reason::modify);
    if (!xp_is_going(text)) note_change(xp_user_data<xp_text_area>(text), change);
}

// --- creation ---

Widget XpCreateTextArea(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    xp_text_change change;
    const std::span given(attributes, n);
    xp_arguments arguments = uif_xlate_attrs_to_args(component, attributes, n);
    arguments.add(XmNnavigationType, XmNONE).add_window_colors(component);
    Widget form = arguments.create(XmCreateForm, parent, ("FRM-" + std::string(name)).c_str());

    auto *area = new xp_text_area;
    xp_keep_record(form, area);
    const bool scrolls = !std::ranges::count(given, attribute::no_scrollbars, &uif_attr::id);
    area->text = xp_text_arguments(component, given)
                     .add(XmNeditMode, XmMULTI_LINE_EDIT)
                     .add(XmNnavigationType, XmTAB_GROUP)
                     .add(XmNuserData, area)
                     .create(scrolls ? XmCreateScrolledText : XmCreateText, form, name);
    area->label = xp_label_text(form, area->text, component, given);
    XtManageChild(area->text);
    xp_prepare_text(area->text);
    XtAddCallback(area->text, XmNmodifyVerifyCallback, text_changes, component);
    return form;
}

int XpTextAreaDestroy(Widget form, uif_component *) {
    return Xp_standard_destroy(form);
}

// --- changes by the program ---

static void set_lines(Widget text, std::span<wchar_t *const> lines, bool append) {
    std::string value;
    for (std::size_t i = 0; i < lines.size(); i++)
        value += (i ? "\n" : "") + xp_narrow(lines[i]);
    if (!append) return XmTextSetString(text, value.data());

    // The user goes on reading where he was.
    const XmTextPosition end = XmTextGetLastPosition(text);
    if (end > 0 && !lines.empty()) value.insert(0, 1, '\n');
    XmTextInsert(text, end, value.data());
}

static int modify_text(uif_component *component, xp_text_area *area, std::span<uif_attr> attributes) {
    wchar_t **lines = nullptr;
    int line_count = -1;
    bool append = false, reset = false;
    std::vector<uif_attr> rest;
    for (const uif_attr &given : attributes) {
        switch (given.id) {
        case attribute::lines:
            lines = attr_value<wchar_t **>(given);
            break;
        case attribute::line_count:
            line_count = attr_value<int>(given);
            break;
        case attribute::append:
            append = given.value != 0;
            break;
        case attribute::reset_changed_lines:
            reset = true;
            break;
        default:
            rest.push_back(given);
        }
    }
    if (line_count == 0 || (line_count > 0 && lines))
        set_lines(area->text, std::span(lines, static_cast<std::size_t>(line_count)), append);
    if (reset || line_count >= 0) area->changes.reset();
    Xp_standard_modify(component, area->text, rest.data(), static_cast<int>(rest.size()));
    return 0;
}

int XpTextAreaModify(uif_component *component, Widget form, uif_attr *attributes, int n) {
    xp_text_change change;
    auto *area = xp_user_data<xp_text_area>(form);
    std::vector<uif_attr> of_text;
    for (uif_attr &given : std::span(attributes, n)) {
        if (given.id == attribute::visible)
            Xp_standard_modify(component, form, &given, 1);
        else if (given.id != attribute::label)
            of_text.push_back(given);
        else if (area->label)
            xp_set_string(area->label, XmNlabelString, attr_value<wchar_t *>(given));
    }
    return modify_text(component, area, of_text);
}

// --- questions of the program ---

// Answers whether there is such a line, which is handed out until the next call.
static bool find_line(Widget text, int line, wchar_t **out) {
    static std::wstring found;
    const std::string value = value_of(text);
    std::size_t begin = 0;
    for (int i = 0; i < line && begin != std::string::npos; i++) {
        begin = value.find('\n', begin);
        if (begin != std::string::npos) begin++;
    }
    if (line < 0 || begin == std::string::npos) {
        uif_warning(warning_type::error, "access of invalid line no: %d", line);
        return false;
    }
    found = xp_wide(value.substr(begin, value.find('\n', begin) - begin).c_str());
    *out = found.data();
    return true;
}

static number_pair *rows_of(const std::vector<int> &lines) {
    static number_pair *rows = nullptr;
    xar_alloc_or_resize(&rows, static_cast<int>(lines.size()), 1);
    for (std::size_t i = 0; i < lines.size(); i++)
        rows[i] = {0, lines[i]};
    return rows;
}

static int first_of(const std::vector<int> &lines) {
    return lines.empty() ? -1 : lines.front();
}
static int last_of(const std::vector<int> &lines) {
    return lines.empty() ? -1 : lines.back();
}

int XpTextAreaInquire(uif_component *component, Widget form, uif_attr *attributes, int n) {
    const auto *area = xp_user_data<xp_text_area>(form);
    const auto last_line = [&] { return line_breaks(value_of(area->text)); };
    const auto changed = [&] { return area->changes.lines(last_line()); };
    for (uif_attr &asked : std::span(attributes, n)) {
        switch (asked.id) {
        case attribute::cell_line: {
            auto *query = attr_value<line_query *>(asked);
            query->found = find_line(area->text, query->line, &query->text);
            break;
        }
        case attribute::item_at: {
            auto *query = attr_value<item_query *>(asked);
            if (query->selector || !find_line(area->text, query->index, &query->result)) query->result = nullptr;
            break;
        }
        case attribute::changed_lines:
            attr_answer<number_pair *>(asked, rows_of(changed()));
            break;
        case attribute::first_changed_line:
            attr_answer<int>(asked, first_of(changed()));
            break;
        case attribute::last_changed_line:
            attr_answer<int>(asked, last_of(changed()));
            break;
        case attribute::last_line:
            attr_answer<int>(asked, last_line());
            break;
        case attribute::line_count:
            attr_answer<int>(asked, last_line() + 1);
            break;
        case attribute::focus_component:
            attr_answer<Widget>(asked, area->text);
            break;
        default:
            Xp_standard_inquire(component, area->text, &asked, 1);
        }
    }
    return 1;
}
