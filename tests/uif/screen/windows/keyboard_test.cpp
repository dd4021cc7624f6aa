// Client windows used without the mouse.
#include "uif/screen/windows/used_application.h"

#include "uif/components.h"
#include "uif/screen/print.h"
#include "uif/uif.h"
#include "uif/xp/app/strings.h"

namespace {

// Prints what was in the field at Return. The tests type a text and wait for this line, which
// shows that the keys reached the field.
void open_name() {
    uif_application_window("asked", "asked");
    const auto print_name = [](uif_word, uif_word, uif_callback_info *info) -> uif_word {
        print("entered " + xp_narrow(static_cast<const wchar_t *>(info->call_data)));
        return 0;
    };
    uif_set_callback("asked", "name", print_name);
}

void open_name_that_asks() {
    open_name();
    const auto ask = [](uif_word, uif_word, uif_callback_info *info) -> uif_word {
        // Printed before the popup opens, because the test waits for this line first and answers
        // the question afterwards.
        print("entered " + xp_narrow(static_cast<const wchar_t *>(info->call_data)));
        return uif_popup_window("question", "question");
    };
    uif_set_callback("asked", "name", ask);
}

void open_toggle() {
    uif_application_window("choice", "choice");
    const auto print_state = [](uif_word, uif_word, uif_callback_info *info) -> uif_word {
        // For a toggle button the data is an int, 1 when it is on, and not a text as for a field.
        print("toggled " + std::to_string(*static_cast<const int *>(info->call_data)));
        return 0;
    };
    uif_set_callback("choice", "loud", print_state);
}

void open_vanishing_field() {
    open_name();
    const auto hide_on_demand = [](void *) {
        // The test writes the file "hide" when it is ready, and removing it tells the timer so.
        // Until then the 1 keeps the timer going, and the 0 below ends it.
        if (!std::filesystem::remove("hide")) return 1;
        uif_set_visible("asked", "once", 0);
        print("hidden");
        return 0;
    };
    uif_add_timeout(hide_on_demand, nullptr, 30, 0);
}

// Each scroll bar does what it is named after.
void open_scroll_bars() {
    // Asked is opened first, so that bars stands above it and the test has to click its way back
    // to the field.
    open_name();
    uif_application_window("bars", "bars");
    for (const char *name : {"lock", "hide", "ask", "close"})
        uif_scrollbar_set_parameters("bars", name, 0, 100, 1, 10, 50);
    const auto print_places = [](void *) { // as soon as they have one
        for (const char *name : {"lock", "hide", "ask", "close"})
            print_place("bars", name);
        return 0;
    };
    uif_add_timeout(print_places, nullptr, 300, 0);
    uif_set_callback("bars", "lock", [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        // Each of these callbacks runs while the mouse button is still down on the scroll bar that
        // it locks, hides, covers or removes.
        return uif_set_active("bars", "lock", 0);
    });
    uif_set_callback("bars", "hide", [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        return uif_set_visible("bars", "hide", 0);
    });
    uif_set_callback("bars", "ask", [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        // Dragging may call this more than once. If the question is already there, the left side
        // is true and no second one is opened.
        return uif_is_component("question", "question") || uif_popup_window("question", "question");
    });
    uif_set_callback("bars", "close",
                     [](uif_word, uif_word, uif_callback_info *) -> uif_word { return uif_remove_window("bars"); });
}

void open_options_and_ask_on_demand() {
    open_name();
    uif_application_window("choice", "choice");
    const auto ask = [](void *) {
        // Printed at each turn, since the test asks for the place of the option button again in a
        // later round.
        print_place("choice", "size");
        if (std::filesystem::remove("ask")) uif_popup_window("question", "question");
        // Goes on for good, because the test asks for the question twice, each time with a new
        // file.
        return 1;
    };
    uif_add_timeout(ask, nullptr, 30, 0);
}

} // namespace

TEST(ClientWindows, LeaveTheKeysOfTextsToThem) {
    used_application demo({{"demo.res", "Main"}, {"asked.res", "Layout\nname \"\" InputPanel Value \"Ann\""}},
                          open_name);
    // The result is not used. The call comes first because the keys need the window to be there.
    demo.window("asked");
    demo.display.press("End");
    demo.display.press("Down"); // leads back to the only field
    demo.display.type("a");
    demo.display.press("Return");
    // Had the Down key selected the text on its way back into the field, the typed letter would
    // have replaced it and left a single "a".
    demo.expect_output("entered Anna");
}

TEST(ClientWindows, GoOnWithATextAfterMenusAndQuestions) {
    used_application demo({{"demo.res", "Main\nbar \"\" MenuBar demobar\n"},
                           {"demobar.res", "MenuBar NoHelp\n"},
                           {"asked.res", "Layout\nonce \"\" InputPanel\nname \"\" InputPanel Value \"Ben\""},
                           {"question.res", "Popup OkButton Blocking 1 Title \"Question\"\ntext \"Sure?\" Label"}},
                          open_name_that_asks);
    demo.window("asked");
    // Moves from once to name, where arriving selects the text: the next letters replace "Ben".
    demo.display.press("Down");
    demo.display.type("An");
    // Each pair opens a menu and closes it again. The field must get the keyboard back with its
    // cursor where it was, as selecting the text again would leave just "na".
    for (const char *const key : {"F10", "Escape", "alt+w", "Escape"})
        demo.display.press(key);
    demo.display.type("na");
    demo.display.press("Return");
    demo.expect_output("entered Anna");
    demo.display.wait_for_window("^Question$");
    demo.display.press("Return");
    // The same holds after the question: the letter is added to "Anna".
    demo.display.type("s");
    demo.display.press("Return");
    demo.expect_output("entered Annas");
}

TEST(ClientWindows, TakeAClickIntoATextForWhatItIs) {
    used_application demo({{"demo.res", "Main"},
                           {"asked.res", "Layout Title \"Asked\"\nname \"\" InputPanel Value \"Ann\""},
                           {"choice.res", "Layout Title \"Choice\"\nloud \"Loud\" ToggleButton"}},
                          [] {
                              open_name();
                              open_toggle();
                          });
    // Choice is opened last, so once it is there both windows are, and asked is not the current
    // one.
    demo.window("choice");
    const shown_window asked = demo.window("asked");
    // A single click has to do two things: make the window current and put the cursor behind
    // "Ann".
    demo.click({asked.x + asked.width - 20, asked.y + asked.height - 20});
    demo.display.type("a"); // behind the text, which is not replaced
    demo.display.press("Return");
    demo.expect_output("entered Anna");
}

TEST(ClientWindows, GiveTheFocusToWhateverTheyHold) {
    used_application demo({{"demo.res", "Main"}, {"choice.res", "Layout\nloud \"Loud\" ToggleButton"}}, open_toggle);
    demo.window("choice");
    // Nothing was clicked, so the toggle button must have got the focus when its window opened.
    demo.display.press("space");
    demo.expect_output("toggled 1");
}

TEST(ClientWindows, GiveTheKeyboardToTheNextFieldWhenOneIsHidden) {
    for (const std::string field : {"InputPanel", "TextArea Rows 2"}) {
        // The window string is declared before the application, which takes a pointer into it.
        const std::string window = "Client Title \"Asked\"\nonce \"\" " + field + "\nname \"\" InputPanel";
        used_application demo({{"demo.res", "Main"}, {"asked.res", window.c_str()}}, open_vanishing_field);
        demo.window("asked");
        // Shows that once holds the focus when it is hidden. The letter must not turn up in the
        // text entered later.
        demo.display.type("x");
        write_file("hide", "");
        demo.expect_output("hidden");
        demo.display.type("Ann");
        demo.display.press("Return");
        // The keys were typed without a click, so the focus had to move on from the hidden field
        // by itself.
        demo.expect_output("entered Ann");
    }
}

TEST(ClientWindows, HaveTheKeyboardWhateverScrollBarsDoWhileTheMouseHoldsThem) {
    constexpr char bars[] = "Client Title \"Bars\"\nlock \"\" Scrollbar Orientation horizontal\n"
                            "hide \"\" Scrollbar Orientation horizontal\nask \"\" Scrollbar Orientation horizontal\n"
                            "close \"\" Scrollbar Orientation horizontal\nwide \"\" InputPanel Columns 50\n";
    used_application demo({{"demo.res", "Main"},
                           {"asked.res", "Client Title \"Asked\"\nname \"\" InputPanel Columns 10"},
                           {"bars.res", bars},
                           {"question.res", "Popup OkButton Blocking 1 Title \"Question\"\ntext \"Sure?\" Label"}},
                          open_scroll_bars);
    demo.expect_order("asked bars");
    // Close comes last, as the window with all the scroll bars is gone after it.
    for (const char *name : {"lock", "hide", "ask", "close"}) {
        // The places are printed by the application, since the scroll bars have no window name to
        // ask for.
        const place slider = demo.place_of(name);
        // Brings the window with the scroll bars back to the top, because each round ends with a
        // click on asked.
        demo.click(demo.window("bars").title());
        demo.drag(slider, {slider.x + 15, slider.y});
        // The question blocks the other windows, so it has to be answered before asked can be
        // clicked.
        if (std::string_view(name) == "ask") {
            demo.display.wait_for_window("^Question$");
            demo.display.press("Return");
        }
        demo.click(demo.window("asked").title());
        demo.display.type(name);
        demo.display.press("Return");
        // Each round has to find the earlier text replaced: with "lock" still in front of it,
        // "hide" would not be entered as such.
        demo.expect_output("entered " + std::string(name));
    }
}

TEST(ClientWindows, GetTheMouseBackFromQuestionsAndMenus) {
    used_application demo({{"demo.res", "Main\nbar \"\" MenuBar demobar\n"},
                           {"demobar.res", "MenuBar NoHelp\n"},
                           {"asked.res", "Client Title \"Asked\"\nname \"\" InputPanel Columns 10"},
                           {"choice.res", "Client Title \"Choice\"\nwide \"\" InputPanel Columns 50\n"
                                          "size \"\" OptionButton items ( Small Large )\n"},
                           {"question.res", "Popup OkButton Blocking 1 Title \"Question\"\ntext \"Sure?\" Label"}},
                          open_options_and_ask_on_demand);
    demo.expect_order("asked choice");
    // Leaves the button down, so whatever it grabbed still holds the mouse when the next thing
    // happens. Each use needs a mouseup of its own afterwards.
    const auto press_and_move = [&](place at) {
        demo.display.xdotool({"mousemove", "--window", std::to_string(demo.application), std::to_string(at.x),
                              std::to_string(at.y), "mousedown", "1", "sleep", "0.1", "mousemove_relative", "20", "0"});
    };
    // A click, some typing and Return must all reach the field again, which would fail if a grab
    // of the mouse or the keyboard were left behind.
    const auto expect_all_as_before = [&](const std::string &text) {
        demo.click(demo.window("asked").title());
        demo.display.type(text);
        demo.display.press("Return");
        demo.expect_output("entered " + text);
    };
    // Either an open option menu or a window being moved has the mouse when the question comes up.
    for (const std::string held : {"options", "title"}) {
        press_and_move(held == "title" ? demo.window("choice").title() : demo.place_of("size"));
        write_file("ask", "");
        demo.display.wait_for_window("^Question$");
        // The button is let go while the question is up, so the release may not reach what was
        // held.
        demo.display.xdotool({"mouseup", "1"});
        demo.click(demo.window("asked").title()); // which is blocked
        demo.display.type("x");
        // Answers the question, which has the keyboard, so the name field must not report
        // anything.
        demo.display.press("Return");
        EXPECT_EQ(demo.display.programs().back().output().find("entered x"), std::string::npos);
        expect_all_as_before(held);
    }
    // The third case has no question: a menu is opened from the keyboard in the middle of a move,
    // and is closed after the button was let go.
    press_and_move(demo.window("choice").title());
    demo.display.press("alt+w");
    demo.display.xdotool({"mouseup", "1"});
    demo.display.press("Escape");
    expect_all_as_before("menu");
}
