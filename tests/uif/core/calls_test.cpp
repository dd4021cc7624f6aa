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
    {[] { return uif_set_value("window", "none", L"x"); }, 0,
     "UIF WARNING: uif_set_value: Component (window,none) does not exist\n"},
    {[] { return uif_set_value("window", "bar", L"x"); }, 0,
     "UIF WARNING: Error: Calling uif_set_value on wrong type (window,bar).\n"},
    {[] { return uif_set_value("window", "name", 5); }, 0,
     "UIF WARNING: Error: Calling uif_set_value on wrong type (window,name).\n"},
    {[] { return uif_query_value("window", "push", &positions); }, -1, ""},
    {[] { return uif_toggle_set_state("window", "none", 1); }, 4,
     "UIF WARNING: uif_toggle_set_state: Invalid component none@window\n"},
    {[] { return uif_toggle_set_state("window", "push", 1); }, 4,
     "UIF WARNING: uif_toggle_set_state: Invalid component type push@window\n"},
    {[] { return uif_toggle_set_state("window", "red", 0); }, 4,
     "UIF WARNING: uif_toggle_set_state: Cannot set radio button to false red@window\n"},
    {[] { return uif_set_active("window", "none", 1); }, 2,
     "UIF *ERROR*: uif_set_active: Invalid component none@window\n"},
    {[] { return uif_set_active("window", "push", 1); }, 2, ""},
    {[] { return uif_set_visible("window", "push", 1); }, 4,
     "UIF MESSAGE: uif_set_wind_comp_visible: set to same state push@window\n"},
    {[] { return uif_set_help_text("window", "push", L"x"); }, 4,
     "UIF *ERROR*: uif_set_help_text: (push@window) invalid component\n"},
    {[] { return uif_list_set_entries("window", "size", 2, two); }, 4,
     "UIF *ERROR*: uif_list_set_entries: tried to set entries on wrong component type\n"},
    {[] { return uif_list_set_selections("window", "fruits", two, -1); }, 4,
     "UIF *ERROR*: List Set Selections: No items to set in fruits@window\n"},
    {[] { return uif_list_set_selections("window", "fruits", unknown, 1); }, 0,
     "UIF *ERROR*: List selections: Invalid selection (kiwi)\n"},
    {[] { return uif_list_get_selections("window", "push", &positions); }, -1,
     "UIF *ERROR*: uif_list_get_selections: tried to get selections from wrong component type\n"},
    {[] { return uif_get_option_selection("window", "fruits", nullptr, nullptr); }, 4,
     "UIF *ERROR*: Tried to get option list information on component which wasn't option list - window:fruits .\n"},
    {[] { return uif_set_selection_policy("window", "fruits", 3); }, 4,
     "UIF WARNING: Warning: uif_set_selection_policy: Invalid selection policy 3 requested for (window,fruits)\n"},
    {[] { return uif_set_selection_policy("window", "fruits", 2); }, 0,
     "UIF WARNING: list: invalid selection policy 2\n"},
    {[] { return uif_manage_text("window", "bar", 1, 2, two, nullptr, 0); }, 4,
     "UIF WARNING: uif_manage_text: component type not supported on (window,bar)\n"},
    {[] { return uif_scrollbar_set_position("window", "push", 5); }, 4,
     "UIF *ERROR*: Error: scrollbar set position on wrong/missing component (window,push)\n"},
    {[] { return uif_scrollbar_set_position("window", "bar", 100); }, 0,
     "UIF *ERROR*: Error: Invalid  parameters (0,99,100) for scrollbar (window,bar)\n"},
    {[] { return uif_scrollbar_set_parameters("window", "bar", 0, INT_MAX, 1, 1, 0); }, 0,
     "UIF *ERROR*: Error: Invalid  parameters (0,2147483647,0) for scrollbar (window,bar)\n"},
    {[] { return uif_gauge_set_position("window", "level", -5); }, 0,
     "UIF WARNING: Invalid position (value = -5) specified for gauge\n"},
    {[] { return uif_standard_dialog("told", 4); }, -1, "UIF *ERROR*: Dialog: invalid type (4)\n"},
    {[] { return uif_remove_working(nullptr); }, 4,
     "UIF *ERROR*: uif_check_working - invalid working window - (null)\n"},
    {[] { return uif_remove_window("none"); }, 4, "UIF WARNING: uif_remove_window: Invalid device type none\n"},
};

class ApplicationCalls : public running_application {};

} // namespace

TEST_F(ApplicationCalls, SayWhatIsWrong) {
    open_popup("window", components);
    for (const refusal &wrong : refusals) {
        int answer;
        EXPECT_EQ(reported_by([&] { answer = wrong.call(); }), wrong.message);
        EXPECT_EQ(answer, wrong.answer) << wrong.message;
    }
    int value = -1;
    EXPECT_EQ(uif_scrollbar_get_position("window", "bar", &value), 0);
    EXPECT_EQ(value, 0);
    EXPECT_EQ(uif_list_get_selections("window", "fruits", &positions), 0);
    EXPECT_EQ(uif_line_count("window", "fruits"), 2);
}
