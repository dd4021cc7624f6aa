#include "uif/core/running_application.h"

using testing::ElementsAre;

namespace {
class Application : public running_application {};
} // namespace

TEST_F(Application, AFileDescribesAWindowAndTheWindowStandsThere) {
    const auto calls = null_widgets::calls_of(
        [&] {
            open_popup("who", R"(Popup OkButton CancelButton Title "Who"
name "Name:" InputPanel Columns 20 AttachleftToForm AttachRightToForm
kind "Kind" List items ( One "Two words" )
opts "" LayoutBegin
on "On" RadioButton SetOn
off "Off" RadioButton PlaceToRightOf on
EndDefinition
)");
        },
        {"create", "manage", "modify who"});
    EXPECT_THAT(calls, ElementsAre("create who", "create ok", "create cancel", "create name", "create kind",
                                   "create opts", "create on", "create off", "modify who 262 name", "manage name",
                                   "manage kind", "manage on", "manage off", "manage opts", "manage who"));
    EXPECT_EQ(reported, "UIF MESSAGE: Parsing file who.res .\n");
}
