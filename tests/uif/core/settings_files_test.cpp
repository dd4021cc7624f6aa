#include "base/memory_blocks.h"
#include "uif/appearance.h"
#include "uif/attributes.h"
#include "uif/core/framework_files.h"
#include "uif/defaults.h"
#include "uif/resources/colors.h"
#include "uif/resources/settings_files.h"
#include "uif/text_files.h"
#include "uif/texts.h"

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class SettingsFiles : public framework_files {
protected:
    SettingsFiles() {
        uifInitDfltsDatabase();
        _uif_initialize_colors();
    }

    void read(void (*reader)(uif_text_file *), const std::string &text) {
        write_file("settings", text);
        uif_text_file file(std::fopen("settings", "r"));
        reported = reported_by([&] { reader(&file); });
    }
};

std::wstring default_text(int class_id, int id) {
    for (const uif_default &value : uifGetDefaultsFor(class_id))
        if (value.id == id) return attr_value<wchar_t *>(value);
    return L"(none)";
}

std::vector<int> default_ids(int class_id) {
    std::vector<int> ids;
    for (const uif_default &value : uifGetDefaultsFor(class_id))
        ids.push_back(value.id);
    return ids;
}

} // namespace

TEST_F(SettingsFiles, DefaultsForThisServerGoBeforeOthers) {
    const struct {
        const char *lines;
        const wchar_t *font;
        const char *message;
    } files[] = {
        {"DefaultFont fixed\n", L"fixed", ""},
        {"DefaultFont one\nDefaultFont two\n", L"one", "Duplicate Default Definition"},
        {"DefaultFont one\nDefaultFont.X two\n", L"two", ""},
        {"DefaultFont.X one\nDefaultFont two\n", L"one", ""},
        {"DefaultFont.X one\nDefaultFont.x.SUN two\n", L"two", ""},
        {"DefaultFont.X.other one\n", L"(none)", ""},
        {"DefaultFont.News one\n", L"(none)", ""},
        {"DefaultFont \"a font\"\n", L"a font", ""},
        {"DefaultFont -adobe-helvetica medium\n", L"-adobe-helvetica medium", ""},
    };
    for (const auto &file : files) {
        uifInitDfltsDatabase();
        read(uif_df_parse_dflt_file_state, file.lines);
        EXPECT_EQ(default_text(all_classes, attribute::default_font), file.font) << file.lines;
        EXPECT_THAT(reported, HasSubstr(file.message));
    }
}

TEST_F(SettingsFiles, DefaultsHoldForAClassOrForAll) {
    const expected_leaks of_the_texts_in_lists;
    read(uif_df_parse_dflt_file_state, "InputPanel MaxLength 80\nPrompt MaxLength 0\nAccelDisabled\n"
                                       "ConflictAccel Ctrl+C Nonsense Ctrl+V\nInputPanel Columns 3\nInputPanel\n");
    EXPECT_THAT(default_ids(component_class::input_panel), ElementsAre(attribute::max_length));
    EXPECT_THAT(default_ids(component_class::prompt), ElementsAre());
    EXPECT_THAT(default_ids(all_classes), ElementsAre(attribute::accel_disabled, attribute::conflict_accel));
    EXPECT_THAT(reported, HasSubstr("Invalid keyboard key: Nonsense, line 4 ignored."));
    EXPECT_THAT(reported, HasSubstr("Invalid resource type Columns on line 5 of defaults file."));
    EXPECT_THAT(reported, HasSubstr("on line 6 of defaults file."));
    uif_attr *attributes = _uifGetDefaultResources(component_class::input_panel);
    EXPECT_EQ(xar_elements(attributes).size(), 3u);
    _uif_free_resource_list(&attributes);
}

TEST_F(SettingsFiles, ColoursHaveNamesOrPercents) {
    read(uif_df_parse_dflt_file_state, "DefaultColor foreground black background #100050000\n"
                                       "ToolBarColor background #101000000 foreground BLACK\n"
                                       "InputColor foreground #12 background gray\nMenuColor foregruond red\n");
    int foreground, background;
    _uif_color_res_type(attribute::tool_bar_color, &foreground, &background);
    EXPECT_EQ(foreground, _uif_color_id(L"Black"));
    EXPECT_EQ(background, _uif_color_id(L"#101000000")); // the server may know it by this name
    EXPECT_THAT(reported, HasSubstr("Invalid RGB (101,0,0) for color #101000000"));
    EXPECT_THAT(reported, HasSubstr("Invalid rgb specification #12"));
    EXPECT_THAT(reported, HasSubstr("Invalid color definition on line 4"));
    _uif_color_res_type(attribute::window_color, &foreground, &background);
    EXPECT_EQ(background, _uif_color_id(L"#100050000"));

    uif_component *bar = kept(kovuif_resource_create("bar", component_class::tool_bar));
    _uif_setup_component_colors(bar);
    EXPECT_EQ(bar->input_foreground, _uif_color_id(L"black"));
    _uif_color_allocate();
    EXPECT_EQ(_uif_color_add(color_kind::name, L"late", {}), -1);
}

TEST_F(SettingsFiles, ComponentsGetTheFontsOfTheDefaults) {
    read(uif_df_parse_dflt_file_state, "DefaultFont plain\nMenuFont bold\n");
    const uif_attr own_font = attr(attribute::label_font, L"own");
    uif_component *menu = kovuif_resource_create("menu", component_class::menu, &own_font, 1), *entry = nullptr;
    kept(menu);
    kovuif_component_add(menu, "entry", component_class::push_button, nullptr, 0, nullptr, &entry);
    const std::string messages = reported_by([&] { _uif_setup_component_fonts(menu); });
    EXPECT_THAT(messages, HasSubstr("Font 0x51 set in resource file for menu over-riding own by default plain"));
    _uif_setup_component_fonts(entry);
    EXPECT_STREQ(resource_as<wchar_t *>(menu, attribute::label_font), L"plain");
    EXPECT_STREQ(resource_as<wchar_t *>(menu, attribute::menu_font), L"bold");
    EXPECT_STREQ(resource_as<wchar_t *>(entry, attribute::user_font), L"bold");
}

TEST_F(SettingsFiles, TranslationsInLatinTextGetTheirLetters) {
    read(uif_dflts_parse_gen_state, "%translations\nBody \"K&\xF6rper\"\n%end_translations\n");
    EXPECT_STREQ(uif_xlate_wstr(L"Body"), L"K&\u00F6rper");
}

TEST_F(SettingsFiles, TheSystemFileHasSections) {
    read(uif_dflts_parse_gen_state, R"(%translations
Working "Please wait"
"Stop it|Anhalten"
working again
Alone
%default_values
%endtranslations
%end_default_values
%system_values
trail_dir .
TRAIL_DIR /no/such/directory
colour red
%end_system_values and more
nonsense
)");
    EXPECT_STREQ(uif_xlate_wstr(L"WORKING"), L"Please wait");
    EXPECT_STREQ(uif_xlate_wstr(L"Stop it"), L"Anhalten");
    EXPECT_STREQ(uif_xlate_wstr(L"Unknown"), L"Unknown");
    const wchar_t *value;
    EXPECT_EQ(_uifQueryParam("Trail_dir", &value), 1);
    EXPECT_EQ(fs::path(value), fs::current_path() / "");
    for (const char *message : {
             "String working has two translations in the system file.",
             "Bad translation string on line 5. in defaults file",
             "Unexpected % directive found on line 6 in middle of values section of system file.",
             " %end_default_values found on line 8 in system file without a preceding %default_values",
             "Failed to parse system parameter from line \"TRAIL_DIR /no/such/directory\"",
             "Unrecognised system parameter on line 12: colour",
             "Defaults file has token(s) following the %end_system_values keyword on line 13.",
             "Ignoring line 14 - \"nonsense\".",
         })
        EXPECT_THAT(reported, HasSubstr(message));
}

TEST_F(SettingsFiles, AreLookedForUnderSeveralNames) {
    write_file("defaults.def", "DefaultFont usual\n");
    EXPECT_EQ(uif_get_system_defaults(), 1);
    EXPECT_EQ(default_text(all_classes, attribute::default_font), L"usual");
    uifInitDfltsDatabase();
    write_file("mine.def", "DefaultFont mine\n");
    uif_defaults_file_set_path(L"mine");
    EXPECT_EQ(uif_get_system_defaults(), 1);
    EXPECT_EQ(default_text(all_classes, attribute::default_font), L"mine");
    uif_defaults_file_set_path(L"");
}
