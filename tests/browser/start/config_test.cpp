#include "browser/start/config.h"

#include "../documentation.h"
#include "base/diagnostics.h"
#include "support/captured_output.h"

static int read_arguments(std::vector<const char *> arguments) {
    arguments.insert(arguments.begin(), "lumidex");
    return process_cl_args(static_cast<int>(arguments.size()), const_cast<char *const *>(arguments.data()));
}

static std::string value_of(std::string_view key) {
    std::string value;
    EXPECT_TRUE(get_config_key_value(key, value));
    return value;
}

TEST(Config, TheCommandLineIsReadUpToWhatIsUnknown) {
    const std::string told = printed_by([] {
        EXPECT_FALSE(read_arguments({"-run_mode", "2", "-title", "A", "-bogus", "x", "-lang", "french"}));
    });
    EXPECT_EQ(told, "Invalid option - -bogus x\n");
    EXPECT_EQ(get_run_mode(), 2);
    EXPECT_EQ(value_of("title"), "A");
    EXPECT_EQ(value_of("lang"), "usascii");
    EXPECT_FALSE(read_arguments({"-run_mode", "0", "-title"}));
    EXPECT_FALSE(read_arguments({"title", "B"}));
    EXPECT_EQ(value_of("title"), "A");
    EXPECT_EQ(get_run_mode(), 0);
    EXPECT_TRUE(read_arguments({}));
}

TEST(Config, AValueThatIsTakenIsGone) {
    set_config_key_value("page_id", std::wstring(L"1-1"));
    std::wstring page_id;
    EXPECT_TRUE(get_reset_config_key_value("page_id", page_id));
    EXPECT_EQ(page_id, L"1-1");
    EXPECT_TRUE(get_reset_config_key_value("page_id", page_id));
    EXPECT_EQ(page_id, L"");
    EXPECT_FALSE(get_reset_config_key_value("unknown", page_id));
}

TEST(Config, TitlesKeepEveryLetter) {
    const std::wstring title = L"Gr\u00F6\u00DFe \u20AC";
    set_config_key_value("title", title);
    std::wstring value;
    get_reset_config_key_value("title", value);
    EXPECT_EQ(value, title);
}

TEST(Config, AnApplicationChoosesItsProduct) {
    const documentation docs{{"VOLUMES/abc_v/a.vol", ""}};
    EXPECT_TRUE(read_arguments({"-app", "ABC"}));
    EXPECT_EQ(get_current_product(), "abc_v");
    EXPECT_EQ(value_of("app"), "ABC");
    EXPECT_FALSE(read_arguments({"-app", "unknown"}));
    EXPECT_EQ(get_current_product(), "abc_v");
    EXPECT_EQ(value_of("app"), "ABC");
}

TEST(Config, AnApplicationWithoutDocumentationShowsTextsButNoPages) {
    const documentation docs{{"VOLUMES/abc_v/a.vol", ""}};
    EXPECT_FALSE(read_arguments({"-app", "unknown", "-start_mode", "tmptext", "-text", "help.txt"}));
    EXPECT_EQ(value_of("start_mode"), "tmptext");
    EXPECT_EQ(value_of("text"), "help.txt");
    EXPECT_FALSE(read_arguments({"-app", "unknown", "-start_mode", "ref", "-menu", "file", "-pick", "open"}));
    EXPECT_EQ(value_of("start_mode"), "tmptext");
    EXPECT_EQ(value_of("menu"), "");
}
