#include "uif/screen/widgets/component_window.h"

#include "uif/classes/component_access.h"
#include "uif/xp/app/replaceable_text.h"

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
    modify(name, {attr(attribute::return_widget, widget_of(button))});
    modify(secret, {attr(attribute::secret, 1)});
    window.add("info", component_class::display_panel,
               {attr(attribute::no_label, 0), attr(attribute::value, L"fixed"), attr(attribute::place_below, L"ok")});
    window.run();
}

int offer_full_panel() {
    component_window window;
    uif_component *name = window.add("name", component_class::input_panel,
                                     {attr(attribute::no_label, 0), attr(attribute::max_length, 5)});
    modify(name, {attr(attribute::value, L"abcde")});
    window.show();
    Widget field = nullptr;
    get_attribute(name, attribute::focus_component, &field);
    XmProcessTraversal(field, XmTRAVERSE_CURRENT);
    xp_offer_replacement(field);
    window.run();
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

TEST(Panels, AreNeverTooFullForWhatReplacesTheirText) {
    used_window window(offer_full_panel);
    window.type("123456");
    window.press("Return");
    window.expect("name entered: 12345\n");
}

TEST(Panels, KeepSecrets) {
    used_window window(show_panels);
    window.click(20, 45);
    window.type("abc");
    window.press("ctrl+slash"); // selects it all
    window.press("ctrl+Insert");
    window.click(20, 15);
    window.press("shift+Insert");
    window.type("x");
    window.press("Return");
    window.expect("name entered: x\nok activated\n");
}
