/*
 * Drives small windows of buttons and other widgets with clicks and keys, and compares what they
 * print. show_buttons and show_closing build a window in the program that used_window starts, and
 * end in the event loop of run, so neither returns a value. The components print through the
 * callbacks that add registers, except in show_closing, which puts one of its own in their place.
 */
#include "uif/screen/widgets/component_window.h"

#include "uif/callbacks.h"
#include "uif/instances.h"
#include "uif/xp.h"
#include "uif/xp/app/motif.h"

namespace {

int show_buttons() {
    component_window window;
    window.add("push", component_class::push_button, {attr(attribute::label, L"Push")});
    window.add("check", component_class::check_button,
               {attr(attribute::label, L"Check"), attr(attribute::place_below, L"push")});
    window.add("red", component_class::radio_button,
               {attr(attribute::label, L"Red"), attr(attribute::place_below, L"check")});
    window.add("green", component_class::radio_button,
               {attr(attribute::label, L"Green"), attr(attribute::place_below, L"red")});
    window.add("open", component_class::popup_button,
               {attr(attribute::label, L"Open"), attr(attribute::place_below, L"green")});
    window.run();
}

// Whatever is used closes the window, and frees all components with it, while it reports.
uif_word close_window(uif_word window, uif_word, uif_callback_info *) {
    // The first argument is the client data that show_closing registers, the window itself. The
    // component that is reporting goes with it, so nothing of it may be used after this line.
    uif_id_destroy_instance(word_as<uif_component *>(window), component_db::instances);
    print("closed");
    return 0;
}

int show_closing(int class_id, int reason) {
    component_window window;
    uif_component *closing = window.add("closing", class_id,
                                        {attr(attribute::no_label, 0), attr(attribute::visible_item_count, 5),
                                         attr(attribute::items, item_list({L"apple", L"banana", L"cherry"}))});
    uif_component *button =
        window.add("ok", component_class::push_button, {attr(attribute::place_to_right_of, L"closing")});
    // A list presses this button after it has reported an activation, as the list tests show. Here
    // the callback has by then destroyed the button too.
    modify(closing, {attr(attribute::return_widget, widget_of(button))});
    // add has already registered the printing callback for the reasons of this class. Without the
    // reset their lines would appear as well, and the test expects "closed" alone.
    uif_id_reset_callbacks(closing);
    uif_id_add_callback(closing, reason, close_window, window.window);
    window.run();
}

} // namespace

TEST(Buttons, ReportClicksAndTheirState) {
    used_window window(show_buttons);
    window.click(20, 15);
    window.click(20, 45);
    window.click(20, 45);
    // The focus is still on the check button after the clicks, so Return switches it once more:
    // on, off, on.
    window.press("Return");
    window.press("Up"); // to the first one, and on to the last one
    window.press("Up");
    window.press("Return");
    window.expect("push activated\n"
                  "check activated: on\n"
                  "check activated: off\n"
                  "check activated: on\n"
                  "open activated\n");
}

TEST(Buttons, TakeAClickWithControlForAClick) {
    used_window window(show_buttons);
    window.display.xdotool({"keydown", "ctrl"});
    for (const int y : {15, 45, 75, 125})
        window.click(20, y);
    window.display.xdotool({"keyup", "ctrl"});
    // "off" shows that the click with Control had really switched it on. The key has to be
    // released before, or it would count for this click too.
    window.click(20, 45);
    window.expect("push activated\ncheck activated: on\nred activated: on\nopen activated\n"
                  "check activated: off\n");
}

TEST(Buttons, OfAGroupGoOffOnlyByAnother) {
    used_window window(show_buttons);
    window.click(20, 75);
    // Red is on already, so this click prints nothing. The one on green prints a single line: that
    // red goes off is not reported.
    window.click(20, 75);
    window.click(20, 100);
    window.expect("red activated: on\n"
                  "green activated: on\n");
}

TEST(Widgets, MayBeClosedWhileTheyReport) {
    // Lambdas without captures convert to the plain function pointer that used_window takes, so
    // class and reason are fixed inside each of them.
    const struct {
        int (*show)();
        std::string keys;
    } cases[] = {
        {[] { return show_closing(component_class::push_button, reason::activate); }, "space"},
        {[] { return show_closing(component_class::check_button, reason::activate); }, "space"},
        {[] { return show_closing(component_class::list, reason::select); }, "b"},
        {[] { return show_closing(component_class::list, reason::activate); }, "Return"},
        {[] { return show_closing(component_class::input_panel, reason::input); }, "Return"},
        {[] { return show_closing(component_class::option_button, reason::activate); }, "Return"},
        {[] { return show_closing(component_class::scrollbar, reason::activate); }, "Down"},
    };
    for (const auto &[show, keys] : cases) {
        used_window window(show);
        // For some cases, such as the push button, this click is already enough for the report,
        // and the key then finds no window. "closed" has to appear exactly once either way.
        window.click(10, 15);
        window.press(keys);
        window.expect("closed\n");
    }
}
