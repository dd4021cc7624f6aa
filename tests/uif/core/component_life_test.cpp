#include "uif/component_life.h"

#include "uif/core/running_application.h"
#include "uif/instances.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class ComponentLife : public running_application {
protected:
    // What gets the focus, and what Return presses, when the popup shows.
    std::string focus_of(const char *name, const std::string &text) {
        const uif_component *const popup = open_popup(name, text);
        const uif_component *const focus = popup->focus_component, *const button = popup->default_cr_button;
        return std::string(focus ? focus->name : "none") + " " + (button ? button->name : "none");
    }
};

} // namespace

TEST_F(ComponentLife, TextsTakeTheFocusBeforeButtons) {
    const struct {
        const char *text, *expected;
        const char *message = "";
    } popups[] = {
        {"Popup OkButton\ngo \"Go\" PushButton\nname \"N\" InputPanel\n", "name ok"},
        {"Popup OkButton\ngo \"Go\" PushButton\nlist \"L\" List\n", "ok ok"},
        {"Popup CancelButton\ngo \"Go\" PushButton\n", "cancel cancel"},
        {"Popup OkButton\na \"A\" InputPanel\nb \"B\" InputPanel FocusComponent\n", "b ok"},
        {"Popup OkButton\na \"A\" InputPanel Sensitive 0\nb \"B\" InputPanel\n", "b ok"},
        {"Popup OkButton\ngo \"Go\" PushButton DefaultCrButton\n", "go go"},
        {"Popup OkButton\na \"A\" Label FocusComponent\n", "ok ok", "Invalid component for FocusComponent ignored"},
        {"Popup OkButton\na \"A\" InputPanel FocusComponent\nb \"B\" InputPanel FocusComponent\n", "a ok",
         "Duplicate FocusComponent ignored (focus"},
        {"Popup OkButton\na \"A\" InputPanel DefaultCrButton\n", "a ok", "DefaultCrButton must be PushButton"},
    };
    int count = 0;
    for (const auto &popup : popups) {
        reported.clear();
        EXPECT_EQ(focus_of(("focus" + std::to_string(count++)).c_str(), popup.text), popup.expected) << popup.text;
        EXPECT_THAT(reported, HasSubstr(popup.message));
    }
}

TEST_F(ComponentLife, ReturnInATextPressesAButton) {
    const auto calls = null_widgets::calls_of(
        [&] {
            open_popup("returns", R"(Popup OkButton Title "R"
usual "U" InputPanel
named "N" InputPanel CrButton go
none "O" InputPanel NoCrButton
items "I" List
wrong "W" InputPanel CrButton nothing
go "Go" PushButton
)");
        },
        {"modify"});
    EXPECT_THAT(calls, ElementsAre("modify returns 262 usual", "modify usual 262 ok", "modify named 262 go"));
    EXPECT_THAT(reported, HasSubstr("CR_Button does not exist \"nothing\"@\"returns\""));
}

TEST_F(ComponentLife, ButtonsOfOneParentAreOfOneSize) {
    const auto calls = null_widgets::calls_of(
        [&] {
            open_popup("sizes", "Popup OkButton\na \"A\" PushButton\nb \"Beta\" PushButton\nc \"Longest\" Label\n");
        },
        {"modify a", "modify b"});
    EXPECT_THAT(calls, ElementsAre("modify a 65 40", "modify a 66 20", "modify b 65 40", "modify b 66 20"));
}

TEST_F(ComponentLife, OneRadioButtonIsOn) {
    open_popup("radiogroup", R"(Popup OkButton
a "A" RadioButton
b "B" RadioButton SetOn
c "C" RadioButton SetOn
box "" LayoutBegin
d "D" RadioButton
e "E" RadioButton
EndDefinition
)");
    EXPECT_THAT(reported, HasSubstr("Multiple RadioButtons have SetOn in radiogroup@radiogroup reset c"));
    EXPECT_STREQ(uif_radio_get_selection("radiogroup", "radiogroup"), "b");
    EXPECT_STREQ(uif_radio_get_selection("radiogroup", "box"), "d");
}

TEST_F(ComponentLife, APopupForgetsWhatTheUserDidUnlessItSavesIt) {
    const std::string components = "list \"L\" List items ( One Two )\ntext \"T\" TextArea Value \"Once\"\n";
    for (const bool saves : {false, true}) {
        const char *const name = saves ? "saving" : "forgetting";
        open_popup(name, (saves ? "Popup OkButton SaveContents\n" : "Popup OkButton\n") + components);
        const wchar_t *items[] = {L"Three"};
        uif_list_set_entries(name, "list", 1, items);
        null_widgets::type(name, "text", L"typed");
        null_widgets::press(name, "ok");
        uif_popup_window(name, name);
        uif_process_create_list();
        EXPECT_EQ(uif_line_count(name, "list"), saves ? 1 : 2);
        EXPECT_EQ(null_widgets::text_of(live(name, "text"), attribute::value), saves ? L"typed" : L"Once");
    }
}

TEST_F(ComponentLife, TitlesAreOneLine) {
    read_entity("titles", "Popup OkButton\n");
    const uif_attr title = attr(attribute::title, L"One\nTwo");
    kovuif_attribute_add(kovuif_resource_find_entity("titles"), &title, 1);
    EXPECT_THAT(reported_by([] {
                    uif_popup_window("titles", "titles");
                    uif_process_create_list();
                }),
                HasSubstr("<CR> in window title for titles (truncated)"));
    EXPECT_EQ(null_widgets::text_of(live("titles", "titles"), attribute::title), L"One");
    open_popup("untitled", "Popup OkButton\n");
    EXPECT_THAT(reported, HasSubstr("Device has no title: untitled"));
}

TEST_F(ComponentLife, WindowsThatAreClosedBeforeTheyShowNeverShow) {
    read_entity("brief", "Popup OkButton\n");
    uif_popup_window("brief", "brief");
    uif_component *const popup = live("brief", "brief");
    uif_remove_window("brief");
    uif_process_create_list();
    EXPECT_FALSE(null_widgets::is_managed(popup));

    read_entity("client", "Client Title \"C\"\n");
    uif_application_window("client", "client");
    EXPECT_THAT(reported_by([] { uif_remove_window("client"); }), HasSubstr("has yet to be created"));
    EXPECT_EQ(uif_process_create_list(), 0);
    EXPECT_EQ(uif_process_destroy_list(), 0);
    EXPECT_FALSE(live("client", "client"));
}

TEST_F(ComponentLife, AWindowIsDestroyedOnce) {
    read_entity("once", "Client Title \"O\"\n");
    uif_application_window("once", "once");
    uif_process_create_list();
    uif_id_add_to_destroy_list(live("once", "once"));
    uif_add_to_destroy_list("once");
    const auto calls = null_widgets::calls_of(uif_process_destroy_list, {"destroy once"});
    EXPECT_EQ(calls.size(), 1u);
    EXPECT_THAT(reported_by([] { uif_add_to_destroy_list("once"); }), HasSubstr("Device once not found in destroy."));
}
