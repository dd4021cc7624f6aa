// Popups above the main window, used with the mouse and with the keyboard.
#include "uif/screen/windows/used_application.h"

#include "uif/component_life.h"
#include "uif/uif.h"

namespace {

constexpr std::initializer_list<used_application::file> two_popups = {
    {"demo.res", "Main\nbar \"\" MenuBar demobar\n"},
    {"demobar.res", "MenuBar NoHelp\nFile \"&File\" CascadeButton demofile\n"},
    {"demofile.res", "Menu\nsave \"&Save\" PushButton\n"},
    {"lower.res", "Popup OkButton CancelButton Title \"Lower\"\nname \"Name:\" InputPanel Columns 70\n"
                  "more \"More\" PushButton\n"},
    {"upper.res", "Popup OkButton CancelButton Title \"Upper\"\nname \"Name:\" InputPanel Columns 10\n"},
};

uif_word tell(uif_word, uif_word, uif_callback_info *info) {
    print(std::string(info->component->top_window->name) + ' ' + info->component->name);
    return 0;
}

uif_word open_upper(uif_word, uif_word, uif_callback_info *) {
    print("more");
    uif_popup_window("upper", "upper");
    uif_set_callback("upper", "cancel", tell);
    uif_process_create_list();
    print_place("upper", "cancel");
    return 0;
}

void open_lower() {
    uif_popup_window("lower", "lower");
    uif_set_callback("lower", "more", open_upper);
    uif_set_callback("lower", "cancel", tell);
    uif_set_callback("demofile", "save", tell);
    uif_process_create_list();
    print_place("lower", "more");
    print_place("lower", "cancel");
}

} // namespace

TEST(Popups, TheUppermostTakesAllInput) {
    used_application demo(two_popups, open_lower);
    const window_id lower = demo.display.wait_for_window("^Lower$");
    const place more = demo.place_of("more"), lower_cancel = demo.place_of("cancel");
    demo.display.click(lower, more.x, more.y);
    const window_id upper = demo.display.wait_for_window("^Upper$");
    demo.display.click(lower, more.x, more.y);
    demo.click({500, 100});
    demo.display.press("alt+f");
    demo.display.press("s");

    const place cancel = demo.place_of("cancel");
    demo.display.click(upper, cancel.x, cancel.y);
    demo.expect_output("more\nplace-of-cancel " + std::to_string(cancel.x) + ' ' + std::to_string(cancel.y) +
                       "\nupper cancel\n");
    demo.display.click(lower, lower_cancel.x, lower_cancel.y);
    demo.expect_output("upper cancel\nlower cancel\n");
    demo.click({500, 100});
    demo.display.press("alt+f");
    demo.display.press("s");
    demo.expect_output("lower cancel\ndemofile save\n");
}
