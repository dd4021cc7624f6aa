#include "uif/attributes.h"
#include "uif/commands/command_file.h"
#include "uif/core/framework_files.h"

using testing::HasSubstr;

class CommandFile : public framework_files {
protected:
    ~CommandFile() override { DbDeleteComponent(component_db::entities, "commands"); }

    // Reads the text as demo.cmd.
    const uif_component *read(const std::string &text) {
        DbDeleteComponent(component_db::entities, "commands"); // of a text before
        write_file("demo.cmd", text);
        const uif_component *commands = nullptr;
        reported = reported_by([&] { commands = kovuif_get_commands("demo", ".cmd"); });
        return kept(commands);
    }
};

TEST_F(CommandFile, NamesLabelsHelpAndKeysOfCommands) {
    const uif_component *const commands = read("! What the program can do\n"
                                               "Save|Sichern Toggle HelpText \"Saves the volume\" ShortCut Ctrl+S\n"
                                               "Open Defer\n");
    EXPECT_EQ(reported, "UIF MESSAGE: Parsing commands file: demo.\n");
    ASSERT_EQ(children_of(commands).size(), 2u);
    const uif_component *const save = commands->children[0], *const open = commands->children[1];
    EXPECT_STREQ(save->name, "Save");
    EXPECT_EQ(save->class_id, component_class::check_button);
    EXPECT_STREQ(resource_as<const wchar_t *>(save, attribute::label), L"Sichern");
    EXPECT_STREQ(resource_as<const wchar_t *>(save, attribute::short_cut), L"Ctrl+S");
    EXPECT_STREQ(save->help_text, L"Saves the volume");
    EXPECT_EQ(open->declared_class, component_class::popup_defer);
}

TEST_F(CommandFile, ReportsDamagedLinesAndReadsTheOthers) {
    const struct {
        const char *line, *message;
        std::size_t commands; // that the line gives
    } lines[] = {
        {"WindowTile", "Reserved command name WindowTile in line number 1.", 0},
        {"\"Save", "Completely invalid line, number: 1.", 0},
        {"Save HelpText", "HelpText missing for command on line: 1", 1},
        {"Save ShortCut", "Shortcut key missing for command on line: 1", 1},
        {"Save ShortCut S", "No modifier for letter or number, line 1 ignored", 1},
        {"Save ShortCut F5 HelpText Saves", "Error in definition of command on line: 1", 1},
        {"Save Twice", "Error in definition of command on line: 1", 1},
        {"Last", "Resource name not unique.", 1}, // there is another one behind it
    };
    for (const auto &damaged : lines) {
        const uif_component *const commands = read(std::string(damaged.line) + "\nLast\n");
        EXPECT_THAT(reported, HasSubstr(damaged.message));
        EXPECT_EQ(children_of(commands).size(), damaged.commands + (std::string("Last") != damaged.line));
    }
}

TEST_F(CommandFile, MayBeMissingOrEmpty) {
    EXPECT_EQ(reported_by([] { EXPECT_FALSE(kovuif_get_commands("demo", ".cmd")); }),
              "UIF WARNING: Failed to find commands file demo.cmd .\n");
    EXPECT_TRUE(read("! nothing yet\n"));
    EXPECT_THAT(reported, HasSubstr("No commands created from file : commands"));
}
