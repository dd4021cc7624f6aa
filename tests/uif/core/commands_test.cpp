#include "uif/commands.h"

#include "uif/attributes.h"
#include "uif/core/menu_application.h"
#include "uif/defaults.h"
#include "uif/resources/defaults_database.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

int active = 1, on = 0;

uif_word is_active(uif_word, uif_word, uif_callback_info *) {
    return active;
}

uif_word is_on(uif_word, uif_word, uif_callback_info *) {
    return on;
}

class Commands : public menu_application {
protected:
    Commands() {
        const uif_attr query = attr(attribute::query_active, is_active);
        uif_set_callback("commands", "Save", note, "save", 0, &query, 1);
        active = 1;
    }
};

} // namespace

TEST_F(Commands, AreRunByTheEntriesThatStandForThem) {
    const uif_component *const menu = open_menu("standfor", "Menu\nSave \"&Save it\"\nExit \"E&xit\" PushButton\n");
    EXPECT_STREQ(menu->children[0]->help_text, L"Saves the volume");
    null_widgets::press("standfor", "Save");
    EXPECT_THAT(called, ElementsAre("save"));
}

TEST_F(Commands, RunOnlyWhileTheyAreActive) {
    const uif_component *const save = open_menu("whileactive", "Menu\nSave \"&Save\"\n")->children[0];
    EXPECT_TRUE(save->sensitive);
    active = 0; // since the menu has opened
    EXPECT_THAT(reported_by([] { null_widgets::press("whileactive", "Save"); }),
                HasSubstr("Command is not sensitive Save"));
    null_widgets::press("whileactivebar", "menu");
    EXPECT_FALSE(save->sensitive);

    active = 1;
    EXPECT_TRUE(_uif_set_command_active("Sa*", 0));
    EXPECT_FALSE(_uif_set_command_active("Nothing", 0));
    null_widgets::press("whileactivebar", "menu");
    EXPECT_FALSE(save->sensitive);
    _uif_set_command_active("save", 1);
    EXPECT_THAT(called, ElementsAre());
}

TEST_F(Commands, ShowInTheirEntriesWhetherTheyAreOn) {
    uif_component *const grid = open_menu("whetheron", "Menu\nGrid \"&Grid\"\n")->children[0];
    EXPECT_THAT(reported, HasSubstr("No function to get the state for command Grid"));
    const uif_attr query = attr(attribute::query_state, is_on);
    uif_set_callback("commands", "Grid", note, "grid", 0, &query, 1);
    for (const int state : {1, 0}) {
        on = state;
        null_widgets::press("whetheronbar", "menu");
        EXPECT_EQ(uif_toggle_get_state("whetheron", "Grid"), state);
    }
    EXPECT_EQ(grid->class_id, component_class::check_button);
}

TEST_F(Commands, HaveShortCutsThatNoOtherHas) {
    write_file("keys.res", "Ctrl+S Close\nF9 Save\nF9 Nothing\nCtrl+D\nF8 Close\n");
    EXPECT_THAT(reported_by([] { EXPECT_TRUE(kovuif_get_shortcut_keys("keys")); }),
                testing::AllOf(HasSubstr("Duplicate shortcut string CTRL+S for Close (previous Save)"),
                               HasSubstr("Cannot load shortcut key - command Save is already loaded"),
                               HasSubstr("Non-existent command: NOTHING, line 3 ignored"),
                               HasSubstr("Too few fields in ShortCut key, line 4 ignored")));
    EXPECT_EQ(_uif_get_indirect_by_shortcut("f8"), live("commands", "Close"));
}

TEST_F(Commands, GiveTheirShortCutsToATextThatNeedsThem) {
    uifInitDfltsDatabase();
    char keys[] = "Ctrl+S", *key = keys;
    char **list = nullptr;
    xar_alloc_or_append(&list, 1, 1, &key);
    uifAddDfltToDatabase(all_classes, attr(attribute::conflict_accel, list), 0);
    EXPECT_THAT(null_widgets::calls_of([] { _uif_conflicting_shortcuts(0); }),
                ElementsAre("short-cut Save Ctrl Shift A"));
    EXPECT_THAT(null_widgets::calls_of([] { _uif_conflicting_shortcuts(1); }), ElementsAre("short-cut Save Ctrl S"));

    const uif_component *const save = open_menu("shortcuts", "Menu\nSave \"&Save\"\n")->children[0];
    EXPECT_STREQ(_uif_get_shortcut(save)->text, "CTRL+S");
    uifAddDfltToDatabase(all_classes, attr(attribute::accel_disabled, 0), 0);
    EXPECT_FALSE(_uif_get_shortcut(save));
    uifInitDfltsDatabase();
}
