#include "browser/start/startup_volume.h"

#include "../documentation.h"
#include "browser/start/config.h"

static int requests_wanted;
static std::wstring unknown_reference;

static int start_with(std::initializer_list<std::pair<const char *, const char *>> settings) {
    for (const char *key : {"title", "page_id", "text", "menu", "pick", "alt_menu", "alt_pick"})
        set_config_key_value(key, std::string());
    for (const auto &[key, value] : settings)
        set_config_key_value(key, std::string(value));
    requests_wanted = 0;
    return setup_startup_volume(
        {[] { return ++requests_wanted; }, [](const std::wstring &reference) { unknown_reference = reference; }});
}

static std::string value_of(std::string_view key) {
    std::string value;
    get_config_key_value(key, value);
    return value;
}

TEST(StartupVolume, IsWhatTheCommandLineAsksFor) {
    EXPECT_TRUE(start_with({{"start_mode", "normal"}}));
    EXPECT_FALSE(start_with({{"start_mode", "text"}}));
    EXPECT_TRUE(start_with({{"start_mode", "tmptext"}, {"text", "a.txt"}}));
    EXPECT_EQ(requests_wanted, 0);
    EXPECT_TRUE(start_with({{"start_mode", "help"}}));
    EXPECT_EQ(requests_wanted, 1);
}

TEST(StartupVolume, AReferenceLeadsToAPageElseToAText) {
    const documentation docs{{"a.vol", "title User Guide\n"},
                             {"a.ref", "file@open!User Guide!1-1\n"},
                             {"hlpfiles.txt", "file@save save\nfile@open save\n"},
                             {"fullhelp/usascii/save.hlp", ""}};
    const environment_setting installation("KOV_DIRECTORY", ".");
    make_volume_list();

    EXPECT_TRUE(start_with(
        {{"start_mode", "ref"}, {"menu", "file"}, {"pick", "save"}, {"alt_menu", "file"}, {"alt_pick", "open"}}));
    EXPECT_EQ(value_of("title"), "User Guide");
    EXPECT_EQ(value_of("page_id"), "1-1");
    EXPECT_EQ(value_of("start_mode"), "ref");
    EXPECT_EQ(value_of("menu"), "");

    EXPECT_TRUE(start_with({{"start_mode", "ref"}, {"menu", "file"}, {"pick", "save"}}));
    EXPECT_EQ(value_of("start_mode"), "text");
    EXPECT_EQ(value_of("text"), "./fullhelp/usascii/save.hlp");

    EXPECT_FALSE(start_with({{"start_mode", "ref"}, {"menu", "file"}, {"pick", "unknown"}}));
    EXPECT_EQ(unknown_reference, L"file@unknown");
    EXPECT_EQ(value_of("start_mode"), "");
}
