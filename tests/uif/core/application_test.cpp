#include "uif/commands.h"
#include "uif/core/noted_calls.h"
#include "uif/core/running_application.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class Application : public running_application {
protected:
    Application() { called.clear(); }
};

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
}

TEST_F(Application, TheMainLoopServesMacrosBeforeTheUser) {
    uif_set_callback("commands", "Save", note, "save");
    uif_set_callback("commands", "Close", note, "close");
    null_widgets::later([] { _uif_start_macro("SaveClose"); });
    null_widgets::later([] { called.push_back("user"); });
    null_widgets::run_main_loop();
    EXPECT_THAT(called, ElementsAre("save", "close", "user"));
}

TEST_F(Application, MessagesOfOtherProgramsRunTheirCallbacks) {
    uif_set_callback("volumes changed", nullptr, note, "changed");
    uif_notify("volumes changed");
    uif_notify("File");
    uif_notify("nobody waits");
    EXPECT_THAT(reported_by(null_widgets::run_main_loop),
                testing::AllOf(HasSubstr("uif_notify event received for wrong component type File"),
                               HasSubstr("uif_notify event received with no callback loaded nobody waits")));
    EXPECT_THAT(called, ElementsAre("changed"));
}

TEST_F(Application, DuringAReplayMessagesWaitForTheTrail) {
    uif_set_callback("first", nullptr, note, "first");
    uif_set_callback("second", nullptr, note, "second");
    uif_set_trail_mode(1);
    uif_notify("first");
    uif_notify("second");
    EXPECT_EQ(uif_play_trail_file(L"another_trl.txt"), 4);
    EXPECT_EQ(_uif_play_notify_event("second"), 1);
    EXPECT_EQ(_uif_play_notify_event("first"), 1);
    EXPECT_EQ(_uif_play_notify_event("third"), 0);
    uif_set_trail_mode(0);
    EXPECT_THAT(called, ElementsAre("second", "first"));
}

TEST_F(Application, TheShellShowsWhenItShall) {
    EXPECT_THAT(null_widgets::calls_of([] {
                    EXPECT_EQ(uif_map_application(0), 1);
                    EXPECT_EQ(uif_map_application(0), 0);
                    EXPECT_EQ(uif_map_application(1), 0);
                    _uif_handle_shell_mapped(1);
                }),
                ElementsAre("unmap shell", "map shell", "map popups", "map popups"));
}

// A trail that isn't there is asked for again, until there is one or no answer.
TEST(ApplicationStart, AsksForTheTrailAgain) {
    temporary_directory directory;
    write_file("start.res", "Main\n");
    write_file("good.txt", "! Trail file version No. 3 7 start\n! Start\n");
    const struct {
        const char *answers, *result;
    } starts[] = {
        {"worse.txt\ngood.txt now\n", "start 0 1"}, {"worse.txt\n", "start 0 0"}, {"\ngood.txt\n", "start 0 0"}};
    for (const auto &start : starts) {
        const auto run = [&] {
            write_file("answers", start.answers);
            if (!std::freopen("answers", "r", stdin)) std::_Exit(1);
            char name[] = "start", option[] = "-uiftrail", file[] = "bad.txt";
            char *arguments[] = {name, option, file, nullptr};
            int argc = 3;
            Initialize_Toolkit_File_Man("start", "/tmp");
            const uif_attr quiet = attr(attribute::no_trail, 1);
            const int result = uif_initialize(&argc, arguments, "start", "Start", 1, &quiet, 1);
            std::cerr << arguments[argc - 1] << " " << result << " " << uif_trail_mode() << "\n";
            std::_Exit(0);
        };
        EXPECT_EXIT(run(), testing::ExitedWithCode(0), start.result) << start.answers;
    }
}

// Each start needs a program of its own. What is left of the arguments is printed, then the result.
TEST(ApplicationStart, TakesItsOwnOptionsOutOfTheArguments) {
    temporary_directory directory;
    write_file("start.res", "Main\n");
    const struct {
        std::vector<const char *> arguments;
        const char *result;
    } starts[] = {
        {{"start", "-UIFNOLOG", "-uifdirname", "/there", "volume", "-uiflogscrolldrag"}, "start volume 0 /there"},
        {{"start", "-uifnolog", "-uifdirname"}, "start -uifdirname 0 none"},
        {{"a_name_of_thirty_six_characters_or_more"}, "a_name_of_thirty_six_characters_or_more 4 none"},
        {{"unknown"}, "unknown 4 none"},
    };
    for (const auto &start : starts) {
        const auto run = [&] {
            std::vector<char *> arguments;
            for (const char *argument : start.arguments)
                arguments.push_back(const_cast<char *>(argument));
            arguments.push_back(nullptr);
            int argc = static_cast<int>(start.arguments.size());
            Initialize_Toolkit_File_Man("start", "/tmp");
            uif_set_application_name("start");
            set_trail_directory("start");
            const int result = uif_initialize(&argc, arguments.data(), arguments[0], "Start", 1);
            std::string left;
            for (int i = 0; i < argc; i++)
                left += std::string(arguments[i]) + " ";
            const char *const directory = std::getenv("UIF_USER_DIR");
            std::cerr << left << result << " " << (directory ? directory : "none") << "\n";
            std::_Exit(0);
        };
        EXPECT_EXIT(run(), testing::ExitedWithCode(0), start.result);
    }
}
