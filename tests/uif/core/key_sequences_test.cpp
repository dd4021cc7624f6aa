#include "base/memory_blocks.h"
#include "uif/commands.h"
#include "uif/core/framework_files.h"

using testing::HasSubstr;

TEST(KeySequences, LettersNeedKeysThatDontDisturbTyping) {
    const struct {
        const char *text, *key; // null when it is refused
        const char *message;
    } sequences[] = {
        {"Ctrl+S", "S", ""},
        {"CTRL+s", "s", ""},
        {"Alt+Shift+7", "7", ""},
        {"F12", "F12", ""},
        {"Shift+Del", "Del", ""},
        {"S", nullptr, "No modifier for letter or number"},
        {"Shift+S", nullptr, "Shift only, with letter or number"},
        {"Alt+S", nullptr, "Alt without Shift for letter or number"},
        {"F0", nullptr, "Invalid function key number: 0"},
        {"F13", nullptr, "Invalid function key number: 13"},
        {"F5x", nullptr, "Invalid keyboard key: F5x"},
        {"Ctrl+Alt+Del", nullptr, "Both Ctrl & Alt"},
        {"Ctrl++A", nullptr, "Modifier missing"},
        {"Ctrl+", nullptr, "Missing keyboard key"},
        {"Ctrl+Ctrl+A", nullptr, "Multiply defined modifier"},
        {"Strg+A", nullptr, "Invalid modifier: Strg"},
        {"Ctrl+Home", nullptr, "Invalid keyboard key: Home"},
        {"", nullptr, "Missing keyboard key"},
    };
    for (const auto &expected : sequences) {
        char *key = nullptr;
        int shift, control, alt, is_valid = 0;
        const std::string reported =
            reported_by([&] { is_valid = _uif_parse_key_sequence(expected.text, &key, &shift, &control, &alt); });
        EXPECT_EQ(is_valid, expected.key != nullptr) << expected.text;
        EXPECT_STREQ(key, expected.key);
        EXPECT_THAT(reported, HasSubstr(expected.message));
        rlsmem(key);
    }
}

TEST(KeySequences, ModifiersAreReportedOneByOne) {
    char *key;
    int shift, control, alt;
    ASSERT_TRUE(_uif_parse_key_sequence("Shift+Alt+N", &key, &shift, &control, &alt));
    EXPECT_TRUE(shift && alt && !control);
    rlsmem(key);
}
