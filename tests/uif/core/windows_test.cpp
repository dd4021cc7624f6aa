#include "uif/windows.h"

#include "uif/class_operations.h"
#include "uif/core/running_application.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

int pressed;

uif_word count_press(uif_word, uif_word, uif_callback_info *) {
    return ++pressed;
}

class Windows : public running_application {
protected:
    Windows() { pressed = 0; }
};

} // namespace

TEST_F(Windows, AreOfTheirKind) {
    read_entity("isclient", "Client Title \"C\"\n");
    read_entity("ispopup", "Popup OkButton\n");
    read_entity("islayout", "Layout\n");
    EXPECT_THAT(reported_by([] {
                    EXPECT_EQ(uif_popup_window("", "ispopup"), 4);
                    EXPECT_EQ(uif_popup_window("w1", "isclient"), 4);
                    EXPECT_EQ(uif_application_window("w1", "ispopup"), -1);
                    EXPECT_EQ(uif_application_window("w1", "isnothing"), -1);
                    EXPECT_EQ(uif_add_toolbar("w1", "islayout"), -1);
                }),
                HasSubstr("cannot create window: isclient is the wrong type of component"));
    // The name is free for a window that works.
    EXPECT_EQ(uif_application_window("w1", "islayout"), 0);
    EXPECT_EQ(uif_secondary_window("w2", "islayout"), 0);
    EXPECT_EQ(uif_popup_window("w3", "ispopup"), 0);
    uif_process_create_list();
    EXPECT_FALSE(_uif_is_blocking_popup(live("w2", "w2")));
    EXPECT_TRUE(_uif_is_blocking_popup(live("w3", "w3")));
    for (const char *name : {"w1", "w2", "w3"})
        uif_remove_window(name);
    uif_process_destroy_list();
}

TEST_F(Windows, HaveNamesAndSizesForOthers) {
    read_entity("namedwin", "Client Title \"C\"\n");
    const int hint[] = {1, 2, 3};
    const uif_attr attributes[] = {attr(attribute::trail_name, "volume"), attr(attribute::size_hint, hint)};
    uif_application_window("namedwin", "namedwin", attributes, 2);
    EXPECT_STREQ(live("namedwin", "namedwin")->window_name, "volume");
    EXPECT_EQ(get_sizehint_for_create(), hint);
    uif_application_window("namedwin2", "namedwin");
    EXPECT_EQ(get_sizehint_for_create(), nullptr);
}

TEST_F(Windows, APopupThatIsUsedAgainForgetsTheCallbacksOfItsLastUse) {
    read_entity("reused", "Popup OkButton CancelButton ApplyButton\n");
    const uif_attr anew[] = {attr(attribute::reset_ok, 1)};
    for (int use = 1; use <= 2; use++) {
        uif_popup_window("reused", "reused", anew, 1);
        uif_process_create_list();
        if (use == 1)
            for (const char *button : {"ok", "apply"})
                uif_set_callback("reused", button, count_press);
        null_widgets::press("reused", "apply");
        null_widgets::press("reused", "ok");
    }
    EXPECT_EQ(pressed, 2);
}

TEST_F(Windows, APopupButtonOpensItsDialogOnce) {
    write_file("detail.res", "Layout\nfield \"F\" InputPanel\n");
    open_popup("opener", "Popup OkButton\nmore \"More\" PopupButton detail\n");
    const auto calls = null_widgets::calls_of(
        [] {
            null_widgets::press("opener", "more");
            null_widgets::press("opener", "more");
        },
        {"create detail", "manage detail"});
    EXPECT_THAT(calls, ElementsAre("create detail", "manage detail"));
    EXPECT_EQ(live("detail", "field")->top_window->class_id, component_class::popup);
}

TEST_F(Windows, CascadeButtonsOpenTheirMenuOrAnother) {
    read_entity("othermenu", "Menu\nPrint \"&Print\" PushButton\n");
    const auto opened = [] {
        null_widgets::press("demo", "File");
        const uif_component *const menu = null_widgets::menu_of(live("demo", "File"));
        return std::string(menu ? menu->name : "none");
    };
    EXPECT_EQ(opened(), "demofile");
    EXPECT_EQ(_uif_set_cascade_menu("File", "othermenu"), 1);
    EXPECT_EQ(opened(), "othermenu");
    EXPECT_EQ(_uif_set_cascade_menu("File", nullptr), 1);
    EXPECT_EQ(opened(), "demofile");
    EXPECT_EQ(_uif_set_cascade_menu(nullptr, "othermenu"), 0);
}
