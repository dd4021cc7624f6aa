// Client windows used without the mouse.
#include "uif/screen/windows/used_application.h"

#include "uif/components.h"
#include "uif/screen/print.h"
#include "uif/uif.h"
#include "uif/xp/app/strings.h"

namespace {

void open_name() {
    uif_application_window("asked", "asked");
    const auto print_name = [](uif_word, uif_word, uif_callback_info *info) -> uif_word {
        print("entered " + xp_narrow(static_cast<const wchar_t *>(info->call_data)));
        return 0;
    };
    uif_set_callback("asked", "name", print_name);
}

void open_toggle() {
    uif_application_window("choice", "choice");
    const auto print_state = [](uif_word, uif_word, uif_callback_info *info) -> uif_word {
        print("toggled " + std::to_string(*static_cast<const int *>(info->call_data)));
        return 0;
    };
    uif_set_callback("choice", "loud", print_state);
}

} // namespace

TEST(ClientWindows, LeaveTheKeysOfTextsToThem) {
    used_application demo({{"demo.res", "Main"}, {"asked.res", "Layout\nname \"\" InputPanel Value \"Ann\""}},
                          open_name);
    demo.window("asked");
    demo.display.press("End");
    demo.display.type("a");
    demo.display.press("Return");
    demo.expect_output("entered Anna");
}

TEST(ClientWindows, TakeAClickIntoATextForWhatItIs) {
    used_application demo({{"demo.res", "Main"},
                           {"asked.res", "Layout Title \"Asked\"\nname \"\" InputPanel Value \"Ann\""},
                           {"choice.res", "Layout Title \"Choice\"\nloud \"Loud\" ToggleButton"}},
                          [] {
                              open_name();
                              open_toggle();
                          });
    demo.window("choice");
    const shown_window asked = demo.window("asked");
    demo.click({asked.x + asked.width - 20, asked.y + asked.height - 20});
    demo.display.type("a"); // behind the text, which is not replaced
    demo.display.press("Return");
    demo.expect_output("entered Anna");
}

TEST(ClientWindows, GiveTheFocusToWhateverTheyHold) {
    used_application demo({{"demo.res", "Main"}, {"choice.res", "Layout\nloud \"Loud\" ToggleButton"}}, open_toggle);
    demo.window("choice");
    demo.display.press("space");
    demo.expect_output("toggled 1");
}
