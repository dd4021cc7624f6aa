#include "uif/help.h"

#include "uif/core/running_application.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
class Help : public running_application {};
} // namespace

TEST_F(Help, TheMainWindowShowsTheTextOfWhatThePointerIsOn) {
    open_popup("helped", "Popup OkButton\na \"A\" PushButton HelpText \"Does A\"\nb \"B\" PushButton\n");
    uif_component *const a = live("helped", "a"), *const b = live("helped", "b");
    const auto calls = null_widgets::calls_of(
        [&] {
            _uif_display_help_text(a, help_display::enter);
            _uif_display_help_text(a, help_display::again);
            _uif_display_help_text(a, help_display::leave);
            _uif_display_help_text(b, help_display::enter);
            _uif_display_help_text(a, help_display::again);
            _uif_display_help_text(b, help_display::leave);
            uif_id_callback(a, reason::arm);
            uif_id_callback(a, reason::disarm);
        },
        {"modify demo"});
    EXPECT_THAT(calls, ElementsAre("modify demo HelpText \"Does A\"", "modify demo HelpText \"Does A\"",
                                   "modify demo HelpText null", "modify demo HelpText \"Does A\"",
                                   "modify demo HelpText \" \""));
}

TEST_F(Help, TheHelpButtonSaysWhenThereIsNoHelp) {
    write_file("hlperr.res", "Popup OkButton Title \"Help\"\ntext \"There is no help.\" Label\n");
    open_popup("helpless", "Popup OkButton HelpButton HelpKey \"menu@pick\"\n");
    null_widgets::press("helpless", "help");
    EXPECT_TRUE(null_widgets::is_managed(live("helperror2", "text")));
    kept(DbFindComponent(component_db::entities, "hlperr"));
    DbDeleteComponent(component_db::entities, "hlperr");
}
