/*
 * Writes macro definitions to a file, has the library read them, and checks what running them
 * calls and reports. The fixture points Save and Close at note, so the shared list called shows
 * which commands ran and in what order. read parses a text and run starts a macro from inside the
 * main loop; both put their messages in reported, so each call replaces the text of the one
 * before.
 */
#include "uif/commands/macro_file.h"
#include "uif/commands/macros.h"
#include "uif/core/noted_calls.h"
#include "uif/core/running_application.h"

using testing::ElementsAre;
using testing::HasSubstr;

class Macros : public running_application {
protected:
    Macros() {
        // The list is one variable for the whole test program, so entries of earlier tests would
        // otherwise count here.
        called.clear();
        uif_set_callback("commands", "Save", note, "save");
        uif_set_callback("commands", "Close", note, "close");
    }

    int read(const std::string &text) {
        write_file("more.mac", text);
        int defined = 0;
        reported = reported_by([&] { defined = kovuif_get_macros("more", ".mac"); });
        return defined;
    }

    void run(const char *macro) {
        // Queued instead of called directly, so that the macro runs as an event of the main loop,
        // which ends once nothing is left to do. The lambda copies only the pointer, so the name
        // has to outlive the loop, as a literal does.
        null_widgets::later([=] { _uif_start_macro(macro); });
        reported = reported_by(null_widgets::run_main_loop);
    }
};

TEST_F(Macros, RunCommandsAndOtherMacrosInTheirOrder) {
    ASSERT_TRUE(
        read("Macro Inner\nClose; Close\nEnd Macro\n"
             "Macro Outer\nHelpText \"Does it all\"\nShortCut F7\nSave; Inner;   ! and then\nSave;\nEnd Macro\n"));
    EXPECT_EQ(reported, "UIF MESSAGE: Parsing macros file: more.\n");
    EXPECT_STREQ(_uif_get_indirect_by_shortcut("F7")->help_text, L"Does it all");
    null_widgets::later([] { null_widgets::press("macros", "Outer"); }); // as its short-cut does
    null_widgets::run_main_loop();
    // Save comes first, then the two Close of Inner, the second without a semi-colon at its end,
    // and then the Save behind Inner.
    EXPECT_THAT(called, ElementsAre("save", "close", "close", "save"));
}

TEST_F(Macros, GoOnBehindAnOperationThatCantBeDone) {
    read("Macro Stubborn\nNothing; Stubborn; Save;\nEnd Macro\n");
    run("Stubborn");
    EXPECT_THAT(reported, HasSubstr("Invalid macro operation Stubborn line 0 - Nothing"));
    EXPECT_THAT(reported, HasSubstr("Recursive macro call to Stubborn - not supported"));
    EXPECT_THAT(called, ElementsAre("save"));
    run("Stubborn"); // it knows now
    EXPECT_THAT(reported, testing::Not(HasSubstr("Nothing")));
    EXPECT_THAT(called, ElementsAre("save", "save"));
}

TEST_F(Macros, WaitForABlockingPopup) {
    read("Macro Patient\nSave; Close;\nEnd Macro\n");
    uif_set_callback("commands", "Save", [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        return uif_popup_window("macroasks", "macroasks");
    });
    read_entity("macroasks", "Popup OkButton Title \"Sure?\"\n");
    null_widgets::later([] { _uif_start_macro("Patient"); });
    // Queued behind the macro, yet noted before "close": events go on while the popup is open, but
    // the macro stays at its Save until "ok" is pressed. This Save opens the popup instead of
    // calling note, so "save" is not in the list.
    null_widgets::later([] { called.push_back("user"); });
    null_widgets::later([] { null_widgets::press("macroasks", "ok"); });
    null_widgets::run_main_loop();
    EXPECT_THAT(called, ElementsAre("user", "close"));
}

TEST_F(Macros, OfDamagedFilesAreReadAsFarAsTheyMakeSense) {
    const struct {
        const char *text, *message;
    } files[] = {
        {"Save;\n", "Start of macro definition expected at line: 1."},
        {"Macro\nSave;\nEnd Macro\n", "Macro name missing, on line: 1"},
        {"Macro Save\nSave;\nEnd Macro\n", "Cannot create macro with name of command Save - ignored"},
        {"Macro SaveClose\nSave;\nEnd Macro\n", "Invalid macro name: SaveClose, on line: 1."},
        {"Macro M2\nSave; Save Close\nEnd Macro\n", "Semi-colon missing after command name Save."},
        {"Macro M3\n;Save\nEnd Macro\n", "Bad definition for macro: M3, stopped at line 2."},
        {"Macro M4\nHelpText\nShortCut\nSave;\nEnd Macro\n", "Shortcut key missing for macro: M4, on line: 3"},
        {"Macro M5\nEnd Macro\n", "No commands defined for macro: M5, at line: 2."},
        {"Macro M6\nSave;\n", "Bad definition for macro: M6, stopped at line 3."}, // which takes the next one with it
        {"Macro M7\n\"Save;\nEnd Macro\n", "Bad definition for macro: M7, stopped at line 2."},
    };
    int number = 0;
    for (const auto &file : files) {
        const std::string last = "Last" + std::to_string(++number);
        // A sound macro follows each damaged text, to show that reading picks up again behind the
        // damage. The exception is the ninth text: M6 has no End Macro, so the line "Macro Last9"
        // is read as part of it.
        read(file.text + ("Macro " + last + "\nSave;\nEnd Macro\n"));
        EXPECT_THAT(reported, HasSubstr(file.message));
        EXPECT_EQ(_uif_get_macro_by_name(last.c_str()) != nullptr, number != 9) << file.text;
    }
    read("Macro M8\nSave;\n");
    EXPECT_THAT(reported, HasSubstr("End of file found at line 2, before end of macro: M8."));
}
