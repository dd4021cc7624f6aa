#include "uif/xp/widgets/text_entry.h"

#include "uif/attribute_values.h"
#include "uif/commands.h"
#include "uif/xp/app/actions.h"
#include "uif/xp/app/placed_label.h"
#include "uif/xp_app.h"
#include "uif/xp_drawing.h"

#include <Xm/Text.h>

#include <algorithm>
#include <cctype>
#include <cwchar>

xp_arguments xp_text_arguments(uif_component *component, std::span<uif_attr> attributes) {
    std::vector<uif_attr> own;
    for (const uif_attr &given : attributes) {
        const bool limits = given.id == attribute::max_length && given.value > 0;
        if (limits || given.id == attribute::value || given.id == attribute::rows || given.id == attribute::columns)
            own.push_back(given);
    }
    xp_arguments arguments = uif_xlate_attrs_to_args(component, own.data(), static_cast<int>(own.size()));
    arguments.add_font(XmNfontList, attribute::user_font, attributes.data(), static_cast<int>(attributes.size()));
    arguments.add_input_colors(component);
    return arguments;
}

Widget xp_label_text(Widget form, Widget text, const uif_component *component, std::span<uif_attr> attributes) {
    xp_string label;
    int position = attribute::label_to_left;
    for (const uif_attr &given : attributes) {
        if (given.id == attribute::label) label = wstrtoXpString(attr_value<wchar_t *>(given));
        if (given.id >= attribute::label_above && given.id <= attribute::no_label) position = given.id;
    }
    Widget field = XtParent(text) == form ? text : XtParent(text); // around it stand the scroll bars
    return XpCreatePlacedLabel(
        form, field, label.get(), position,
        XpExtractFontList(attribute::label_font, attributes.data(), static_cast<int>(attributes.size())), 2, 2,
        xp_get<Dimension>(text, XmNhighlightThickness), component->foreground, component->background);
}

static Widget focused_text; // null while no text has the keyboard focus

static void focus_taken(Widget text, XtPointer, XtPointer) {
    focused_text = text;
    _uif_conflicting_shortcuts(0);
}

// Motif doesn't tell when a text goes that has the focus.
static void focus_lost(Widget text, XtPointer, XtPointer) {
    if (text != focused_text) return;
    focused_text = nullptr;
    _uif_conflicting_shortcuts(1);
}

static bool has_several_lines(Widget text) {
    return XmIsText(text) && xp_get<int>(text, XmNeditMode) == XmMULTI_LINE_EDIT;
}

static bool is_control(char character) {
    return std::iscntrl(static_cast<unsigned char>(character));
}

// The letter of a menu that there isn't.
static bool is_typed_with_alt(const XEvent *event) {
    return event && event->type == KeyPress && event->xkey.state & static_cast<unsigned>(XpAltMask() | XpMetaMask());
}

// Motif would put the characters of Control and a letter into the text, and the end of a pasted line into a text that
// has only one, where nobody sees them.
static void drop_control_characters(Widget text, XtPointer, XtPointer data) {
    auto &change = *static_cast<XmTextVerifyCallbackStruct *>(data);
    if (xp_text_change::is_under_way() || !change.text || change.text->length == 0) return;
    char *const begin = change.text->ptr, *end = begin + change.text->length;
    end = std::remove_if(begin, end, [](char c) { return is_control(c) && c != '\n' && c != '\t'; });
    if (!has_several_lines(text)) {
        while (end > begin && is_control(end[-1]))
            end--;
        std::replace_if(begin, end, is_control, ' ');
    }
    change.text->length = static_cast<int>(end - begin);
    if (end == begin || is_typed_with_alt(change.event)) change.doit = False;
}

// Does a paragraph begin there? One does behind white space with an empty line in it.
static bool has_paragraph(std::wstring_view text, std::size_t begin, std::size_t end) {
    constexpr std::wstring_view white = L" \t\n\v\f\r"; // as Motif sees it
    int line_breaks = 0;
    for (std::size_t i = 0; i < end; i++) {
        if (white.find(text[i]) != white.npos) {
            if (text[i] == L'\n') line_breaks++;
        } else {
            if (line_breaks > 1 && i >= begin) return true;
            line_breaks = 0;
        }
    }
    return false;
}

// Motif finds each paragraph that there is. Where none follows, it may run off the text and crash.
void XpTextParagraph(Widget text, XEvent *event, String *parameters, Cardinal *count) {
    if (*count == 0 || !has_several_lines(text)) return;
    const bool up = parameters[0][0] == 'u';
    const auto place = static_cast<std::size_t>(XmTextGetInsertionPosition(text));
    wchar_t *const value = XmTextGetStringWcs(text);
    const bool is_found = up ? has_paragraph(value, 0, place) : has_paragraph(value, place + 1, std::wcslen(value));
    XtFree(reinterpret_cast<char *>(value));
    const char *const action =
        is_found ? (up ? "backward-paragraph" : "forward-paragraph") : (up ? "beginning-of-file" : "end-of-file");
    XtCallActionProc(text, action, event, parameters + 1, *count - 1);
}

// After Motif's own action, Shift and an arrow would select everything, too, until the next click. The view stays.
void XpTextSelectAll(Widget text, XEvent *event, String *, Cardinal *) {
    xp_set(text, {{XmNautoShowCursorPosition, False}});
    XmTextSetSelection(text, 0, XmTextGetLastPosition(text), event->xkey.time);
    xp_set(text, {{XmNautoShowCursorPosition, True}});
}

static constexpr char clipboard_keys[] = "~s c ~m ~a <Key>x: cut-clipboard()\n"
                                         "~s c ~m ~a <Key>c: copy-clipboard()\n"
                                         "~s c ~m ~a <Key>v: paste-clipboard()";

// With the cursor at the end of a field, Motif would leave what is selected to the next letter, which replaces it.
static constexpr char field_keys[] = "~s c ~m ~a <Key>a: select-all()\n"
                                     ":~s ~c ~m ~a <Key>osfRight: deselect-all() forward-character()\n"
                                     ":~s c ~m ~a <Key>osfRight: deselect-all() forward-word()\n"
                                     ":~s ~c ~m ~a <Key>osfEndLine: deselect-all() end-of-line()";

static constexpr char text_keys[] = "~s c ~m ~a <Key>a: XpTextSelectAll()\n"
                                    ":s c <Key>osfUp: XpTextParagraph(up, extend)\n"
                                    ":c <Key>osfUp: XpTextParagraph(up)\n"
                                    ":s c <Key>osfDown: XpTextParagraph(down, extend)\n"
                                    ":c <Key>osfDown: XpTextParagraph(down)";

void xp_prepare_typing(Widget text) {
    XtAddCallback(text, XmNmodifyVerifyCallback, drop_control_characters, nullptr);
    XtOverrideTranslations(text, xp_translations(clipboard_keys));
    XtOverrideTranslations(text, xp_translations(XmIsText(text) ? text_keys : field_keys));
    XtAddCallback(text, XmNfocusCallback, focus_taken, nullptr);
    XtAddCallback(text, XmNlosingFocusCallback, focus_lost, nullptr);
    XtAddCallback(text, XmNdestroyCallback, focus_lost, nullptr);
}

void xp_prepare_text(Widget text) {
    XtOverrideTranslations(text, xp_translations("~c ~s ~m ~a <Btn1Down>: GrabClientFocus() grab-focus()\n"
                                                 "~c s ~m ~a <Btn1Down>: GrabClientFocus() extend-start()\n"
                                                 "c ~s ~m ~a <Btn1Down>: GrabClientFocus() move-destination()"));
    xp_prepare_typing(text);
}

static int changes;

xp_text_change::xp_text_change() {
    changes++;
}
xp_text_change::~xp_text_change() {
    changes--;
}
bool xp_text_change::is_under_way() {
    return changes > 0;
}
