/*
 * Tests single-line text panels by running small programs on a test screen and working them with
 * mouse and keys. The int functions in the unnamed namespace are those programs: they build a
 * component_window, and used_window or test_screen starts them by function pointer. Programs that
 * run their window print lines such as "name entered: abcde", which the test expects in order.
 * Programs that check themselves answer 0 for success. Clicks go by pixel positions, so a new
 * layout in a program needs new positions in its tests.
 */
#include "uif/screen/widgets/component_window.h"

#include "uif/classes/component_access.h"
#include "uif/screen/widgets/drawing_check.h"
#include "uif/xp/app/replaceable_text.h"
#include "uif/xp_app.h"

#include <Xm/TextF.h>

namespace {

int show_panels() {
    component_window window;
    uif_component *name =
        window.add("name", component_class::input_panel,
                   {attr(attribute::no_label, 0), attr(attribute::max_length, 5), attr(attribute::columns, 20)});
    uif_component *secret =
        window.add("secret", component_class::input_panel,
                   {attr(attribute::no_label, 0), attr(attribute::columns, 20), attr(attribute::place_below, L"name")});
    const uif_component *button = window.add("ok", component_class::push_button,
                                             {attr(attribute::label, L"Ok"), attr(attribute::place_below, L"secret")});
    // Set only now because the attribute takes the button's widget, and the button is created
    // after the panel. Return in this panel then gives two lines, "name entered: ..." and "ok
    // activated".
    modify(name, {attr(attribute::return_widget, widget_of(button))});
    modify(secret, {attr(attribute::secret, 1)});
    window.add("info", component_class::display_panel,
               {attr(attribute::no_label, 0), attr(attribute::value, L"fixed"), attr(attribute::place_below, L"ok")});
    window.run();
}

int show_two_panels() {
    component_window window;
    window.add("first", component_class::input_panel, {attr(attribute::no_label, 0), attr(attribute::value, L"one")});
    window.add("second", component_class::input_panel,
               {attr(attribute::no_label, 0), attr(attribute::value, L"two"), attr(attribute::place_below, L"first")});
    window.run();
}

Widget field_of(uif_component *panel) {
    Widget field = nullptr;
    get_attribute(panel, attribute::focus_component, &field);
    return field;
}

// The field takes the focus before its text is offered for replacement. Motif gives the focus only
// to a widget that can be seen, so callers show the window first.
void offer(uif_component *panel) {
    XmProcessTraversal(field_of(panel), XmTRAVERSE_CURRENT);
    xp_offer_replacement(field_of(panel));
}

// A window whose panel holds as much as it may, 5 characters of 5, and offers them for
// replacement. The member is initialised by add once the base class is ready and before the
// constructor's body runs, which uses it.
class full_panel : public component_window {
public:
    full_panel() {
        modify(name, {attr(attribute::value, L"abcde")});
        show();
        offer(name);
    }
    uif_component *const name =
        add("name", component_class::input_panel, {attr(attribute::no_label, 0), attr(attribute::max_length, 5)});
};

int offer_full_panel() {
    full_panel().run();
}

// Tells what the widget holds and whether the screen agrees: "shows" means that the picture equals
// a fresh drawing, "holds" that it does not. The parameters are those of an Xt timer procedure.
void print_shown_text(void *panel, unsigned long *) {
    auto *name = static_cast<uif_component *>(panel);
    print((looks_as_drawn_anew(name) ? "shows " : "holds ") + std::string(xp_get<char *>(field_of(name), XmNvalue)));
}

// The cursor position is a template argument because the tests start a program through a plain int
// (*)(), which can carry no data.
template <int cursor> int watch_full_panel() {
    full_panel window;
    Widget field = field_of(window.name);
    XmTextFieldSetInsertionPosition(field, cursor);
    xp_set(field, {{XmNcursorPositionVisible, False}}); // it blinks
    // Offered once more now that the cursor has been moved, so that the key under test meets an
    // offered text.
    offer(window.name);
    // The timeout of 0 puts the printing off until the event loop runs again, so the picture is
    // not compared in the midst of a change. The callback is added last, and thus the setting of
    // abcde is not reported.
    const auto changed = [](Widget, XtPointer panel, XtPointer) { XpAddTimeout(print_shown_text, panel, 0); };
    XtAddCallback(field, XmNvalueChangedCallback, changed, window.name);
    window.run();
}

int check_text_of_program() {
    component_window window;
    uif_component *name = window.add("name", component_class::input_panel, {attr(attribute::no_label, 0)});
    // Static, since an Xt callback is a plain function and its lambda can capture nothing. It
    // stays empty if the callback is not called, and the program then answers 1.
    static std::string checked;
    const auto note_text = [](Widget, XtPointer, XtPointer data) {
        const XmTextBlock text = static_cast<XmTextVerifyCallbackStruct *>(data)->text;
        // The block states its length, so the text is not taken to end with a null character.
        checked.assign(text->ptr, static_cast<std::size_t>(text->length));
    };
    XtAddCallback(field_of(name), XmNmodifyVerifyCallback, note_text, nullptr);
    modify(name, {attr(attribute::value, L"Bremen")});
    return checked != "Bremen";
}

// The offered one has lost the focus when its text changes; the other one has never had it.
int change_offered_panel() {
    component_window window;
    uif_component *offered = window.add("offered", component_class::input_panel, {attr(attribute::no_label, 0)});
    uif_component *usual = window.add("usual", component_class::input_panel,
                                      {attr(attribute::no_label, 0), attr(attribute::place_below, L"offered")});
    uif_component *focused = window.add("focused", component_class::input_panel,
                                        {attr(attribute::no_label, 0), attr(attribute::place_below, L"usual")});
    // A cursor seen in one field but not in the other would count as a difference.
    for (uif_component *panel : {offered, usual})
        xp_set(field_of(panel), {{XmNcursorPositionVisible, False}});
    modify(offered, {attr(attribute::value, L"/home/ann/name")});
    window.show();
    wait_until_drawn(focused);
    offer(offered);
    XmProcessTraversal(field_of(focused), XmTRAVERSE_CURRENT);
    // First shorter than the 14 characters before, then longer with 16, then none, so remains of a
    // former text would show beside the panel that gets the same texts.
    for (const wchar_t *text : {L"/tmp/x", L"/tmp/longer/name", L""}) {
        for (uif_component *panel : {offered, usual})
            modify(panel, {attr(attribute::value, text)});
        if (!looks_like(offered, usual)) return 1;
    }
    return 0;
}

} // namespace

TEST(Panels, ReportWhatIsTypedAndPressTheirButton) {
    used_window window(show_panels);
    window.click(20, 15);
    window.press("ctrl+b"); // types nothing
    window.type("abcdefg");
    window.press("Return");
    window.expect("name entered: abcde\nok activated\n");
}

// The first key removes the offered abcde, which leaves room for 12345; the 6 exceeds the limit of
// 5.
TEST(Panels, AreNeverTooFullForWhatReplacesTheirText) {
    used_window window(offer_full_panel);
    window.type("123456");
    window.press("Return");
    window.expect("name entered: 12345\n");
}

TEST(Panels, GiveTheirTextForTheFirstKeyThatChangesIt) {
    constexpr auto cursor_at_begin = watch_full_panel<0>, cursor_at_end = watch_full_panel<5>;
    const struct {
        int (*work)();
        // Delete at 5 has nothing after the cursor and BackSpace at 0 nothing before it. Both
        // still empty the panel, because they act on the whole offered text.
        const char *key, *text;
    } cases[] = {{cursor_at_begin, "x", "x"},       {cursor_at_end, "x", "x"},
                 {cursor_at_end, "Delete", ""},     {cursor_at_begin, "BackSpace", ""},
                 {cursor_at_end, "ctrl+x", ""},     {cursor_at_begin, "shift+Insert", "1 2 3"},
                 {cursor_at_end, "ctrl+v", "1 2 3"}};
    for (const auto &[work, key, text] : cases) {
        used_window window(work);
        // xclip stays in the background to serve the clipboard, with its output sent away so that
        // it does not hold that of the ended command open. The inner line break arrives as a space
        // and the last one is dropped, which gives "1 2 3", just the 5 characters allowed.
        window.display.start({"sh", "-c", "printf '1 2\\n3\\n' | xclip -selection clipboard >/dev/null"})
            .wait_for_end();
        window.press(key);
        window.expect("shows " + std::string(text) + "\n");
    }
}

// After a click the 1 is added to "one", but after Down the 22 replaces "two". Up from the first
// panel leads round to the second, where 2 replaces 22.
TEST(Panels, GiveTheirTextWhereKeysLeadToThemButNotClicks) {
    used_window window(show_two_panels);
    window.click(100, 15);
    window.type("1");
    window.press("Down");
    window.type("22");
    window.press("Return");
    window.click(100, 15);
    window.type("1");
    window.press("Return");
    window.press("Up");
    window.type("2");
    window.press("Return");
    window.expect("second entered: 22\nfirst entered: one11\nsecond entered: 2\n");
}

TEST(Panels, TakeLettersWithAltGrButNotWithAlt) {
    used_window window(show_two_panels, {{"LC_ALL", "C.UTF-8"}});
    window.display.start({"setxkbmap", "de"}).wait_for_end();
    window.click(100, 15);
    // On a German keyboard the at sign and the euro sign need AltGr, while alt+x must add nothing
    // to "one".
    for (const char *const key : {"alt+x", "at", "EuroSign", "ssharp", "Return"})
        window.press(key);
    window.expect("first entered: one@\u20AC\u00DF\n");
}

TEST(Panels, CheckTheTextThatTheProgramGivesThem) {
    test_screen display;
    EXPECT_EQ(display.start(check_text_of_program, {{"LC_ALL", "C.UTF-8"}}).wait_for_end(), 0);
}

TEST(Panels, ShowWhatTheyHold) {
    test_screen display;
    EXPECT_EQ(display.start(change_offered_panel).wait_for_end(), 0);
}

TEST(Panels, ExchangeTextsThroughTheClipboard) {
    used_window window(show_panels);
    window.click(20, 105); // which can only be read
    // Cutting and pasting here must neither change the panel nor spoil the clipboard, which still
    // has "fixed" for the next panel.
    for (const char *const key : {"ctrl+a", "ctrl+c", "ctrl+x", "ctrl+v"})
        window.press(key);
    window.click(20, 15);
    window.type("abc");
    window.press("ctrl+a");
    window.press("ctrl+v"); // fills it
    window.press("Return");
    window.press("ctrl+a");
    window.type("12");
    window.press("ctrl+a");
    window.press("ctrl+x");
    window.press("Return");
    window.press("ctrl+v");
    // Each round adds one 3 behind the pasted 12 instead of replacing the selection, so 12333 just
    // reaches the limit of 5.
    for (const char *const key : {"Right", "ctrl+Right", "End"}) { // lead to the end of what is selected
        window.press("ctrl+a");
        window.press(key);
        window.type("3");
    }
    window.press("Return");
    window.expect("name entered: fixed\nok activated\n"
                  "name entered: \nok activated\n"
                  "name entered: 12333\nok activated\n");
}

TEST(Panels, TakeTheDigitsOfTheKeypad) {
    used_window window(show_panels);
    window.click(20, 15);
    window.display.xdotool({"key", "Num_Lock"});
    for (const char *const key : {"KP_End", "KP_Right", "KP_Left"}) // which are 1, 6 and 4 then
        window.press(key);
    window.press("Return");
    window.expect("name entered: 164\nok activated\n");
}

TEST(Panels, KeepSecrets) {
    used_window window(show_panels);
    window.click(20, 45);
    window.type("abc");
    window.press("ctrl+slash"); // selects it all
    window.press("ctrl+Insert");
    window.click(20, 15);
    // Nothing of abc may arrive here, so the x typed next stands alone.
    window.press("shift+Insert");
    window.type("x");
    window.press("Return");
    window.expect("name entered: x\nok activated\n");
}
