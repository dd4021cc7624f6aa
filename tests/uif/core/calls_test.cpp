// What the calls of an application answer when something is wrong with them: the component, its class or the value.
#include "uif/core/running_application.h"

#include <climits>

namespace {

constexpr char components[] = R"(Popup
push "Push" PushButton
red "Red" RadioButton
fruits "Fruits" List items ( apple fig )
size "Size" OptionButton items ( small large )
name "Name" InputPanel
bar "" Scrollbar
level "" Gauge
)";

wchar_t apple[] = L"apple", fig[] = L"fig", kiwi[] = L"kiwi";
wchar_t *two[] = {apple, fig}, *unknown[] = {kiwi};
int *positions;

struct refusal {
    int (*call)();
    int answer;
    const char *message;
};

const refusal refusals[] = {
    {[] { return uif_set_value("called", "none", L"x"); }, 0,
     "UIF WARNING: uif_set_value: Component (called,none) does not exist\n"},
    {[] { return uif_set_value("called", "bar", L"x"); }, 0,
     "UIF WARNING: Error: Calling uif_set_value on wrong type (called,bar).\n"},
    {[] { return uif_set_value("called", "name", 5); }, 0,
     "UIF WARNING: Error: Calling uif_set_value on wrong type (called,name).\n"},
    {[] { return uif_query_value("called", "push", &positions); }, -1, ""},
    {[] { return uif_toggle_set_state("called", "none", 1); }, 4,
     "UIF WARNING: uif_toggle_set_state: Invalid component none@called\n"},
    {[] { return uif_toggle_set_state("called", "push", 1); }, 4,
     "UIF WARNING: uif_toggle_set_state: Invalid component type push@called\n"},
    {[] { return uif_toggle_set_state("called", "red", 0); }, 4,
     "UIF WARNING: uif_toggle_set_state: Cannot set radio button to false red@called\n"},
    {[] { return uif_set_active("called", "none", 1); }, 2,
     "UIF *ERROR*: uif_set_active: Invalid component none@called\n"},
    {[] { return uif_set_active("called", "push", 1); }, 2, ""},
    {[] { return uif_set_visible("called", "push", 1); }, 4,
     "UIF MESSAGE: uif_set_wind_comp_visible: set to same state push@called\n"},
    {[] { return uif_set_help_text("called", "push", L"x"); }, 4,
     "UIF *ERROR*: uif_set_help_text: (push@called) invalid component\n"},
    {[] { return uif_list_set_entries("called", "size", 2, two); }, 4,
     "UIF *ERROR*: uif_list_set_entries: tried to set entries on wrong component type\n"},
    {[] { return uif_list_set_selections("called", "fruits", two, -1); }, 4,
     "UIF *ERROR*: List Set Selections: No items to set in fruits@called\n"},
    {[] { return uif_list_set_selections("called", "fruits", unknown, 1); }, 0,
     "UIF *ERROR*: List selections: Invalid selection (kiwi)\n"},
    {[] { return uif_list_get_selections("called", "push", &positions); }, -1,
     "UIF *ERROR*: uif_list_get_selections: tried to get selections from wrong component type\n"},
    {[] { return uif_get_option_selection("called", "fruits", nullptr, nullptr); }, 4,
     "UIF *ERROR*: Tried to get option list information on component which wasn't option list - called:fruits .\n"},
    {[] { return uif_set_selection_policy("called", "fruits", 3); }, 4,
     "UIF WARNING: Warning: uif_set_selection_policy: Invalid selection policy 3 requested for (called,fruits)\n"},
    {[] { return uif_set_selection_policy("called", "fruits", 2); }, 0,
     "UIF WARNING: list: invalid selection policy 2\n"},
    {[] { return uif_manage_text("called", "bar", 1, 2, two, nullptr, 0); }, 4,
     "UIF WARNING: uif_manage_text: component type not supported on (called,bar)\n"},
    {[] { return uif_scrollbar_set_position("called", "push", 5); }, 4,
     "UIF *ERROR*: Error: scrollbar set position on wrong/missing component (called,push)\n"},
    {[] { return uif_scrollbar_set_position("called", "bar", 100); }, 0,
     "UIF *ERROR*: Error: Invalid  parameters (0,99,100) for scrollbar (called,bar)\n"},
    {[] { return uif_scrollbar_set_parameters("called", "bar", 0, INT_MAX, 1, 1, 0); }, 0,
     "UIF *ERROR*: Error: Invalid  parameters (0,2147483647,0) for scrollbar (called,bar)\n"},
    {[] { return uif_gauge_set_position("called", "level", -5); }, 0,
     "UIF WARNING: Invalid position (value = -5) specified for gauge\n"},
    {[] { return uif_standard_dialog("told", 4); }, -1, "UIF *ERROR*: Dialog: invalid type (4)\n"},
    {[] { return uif_remove_working(nullptr); }, 4,
     "UIF *ERROR*: uif_check_working - invalid working window - (null)\n"},
    {[] { return uif_remove_window("none"); }, 4, "UIF WARNING: uif_remove_window: Invalid device type none\n"},
};

class ApplicationCalls : public running_application {};

} // namespace

TEST_F(ApplicationCalls, SayWhatIsWrong) {
    open_popup("called", components);
    for (const refusal &wrong : refusals) {
        int answer;
        EXPECT_EQ(reported_by([&] { answer = wrong.call(); }), wrong.message);
        EXPECT_EQ(answer, wrong.answer) << wrong.message;
    }
    int value = -1;
    EXPECT_EQ(uif_scrollbar_get_position("called", "bar", &value), 0);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(uif_list_get_selections("called", "fruits", &positions), 0);
    EXPECT_EQ(uif_line_count("called", "fruits"), 2);
}

TEST_F(ApplicationCalls, ShowTheNewestWorkingDialog) {
    const auto shown = [] {
        std::string names;
        for (const char *const name : {"outer", "middle", "inner"})
            if (const uif_component *const dialog = live(name, name); dialog && null_widgets::is_managed(dialog))
                names += name;
        return names;
    };
    for (const char *const name : {"outer", "middle", "inner"}) {
        EXPECT_EQ(uif_working_dialog(name), 0);
        EXPECT_EQ(shown(), name);
    }
    uif_remove_working("middle");
    EXPECT_EQ(shown(), "inner");
    uif_remove_working("inner");
    EXPECT_EQ(shown(), "outer");
    uif_remove_working("outer");
    EXPECT_EQ(shown(), "");
}
