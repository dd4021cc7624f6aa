#include "uif/component_values.h"

#include "uif/core/running_application.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
class ComponentValues : public running_application {};
} // namespace

TEST_F(ComponentValues, PanelsShowNumbersInTheirFormatAndKeepAllDigits) {
    open_popup("formats", R"(Popup OkButton
whole "W" InputPanel DataType Integer OutputFormat "%04d"
real "R" InputPanel DataType Float
short "S" InputPanel DataType Float OutputFormat "%.2f mm"
wrong "X" InputPanel DataType Integer OutputFormat "%s"
two "T" InputPanel DataType Integer OutputFormat "%d%d"
none "N" InputPanel DataType Integer OutputFormat "100%%"
)");
    const struct {
        const char *panel;
        double number;
        const wchar_t *shown;
    } cases[] = {
        {"whole", 42, L"0042"},     {"real", 1.0 / 3, L"0.333333"},
        {"short", 2.5, L"2.50 mm"}, {"wrong", 7, L"7"},
        {"two", 7, L"7"},           {"none", 7, L"7"},
    };
    for (const auto &expected : cases) {
        uif_set_value("formats", expected.panel, expected.number);
        EXPECT_EQ(null_widgets::text_of(live("formats", expected.panel), attribute::value), expected.shown);
    }
    double real;
    EXPECT_EQ(uif_input_panel_get_value("formats", "real", &real), 1);
    EXPECT_EQ(real, 1.0 / 3);
    null_widgets::type("formats", "real", L"0.25");
    EXPECT_EQ(uif_input_panel_get_value("formats", "real", &real), 1);
    EXPECT_EQ(real, 0.25);
}

TEST_F(ComponentValues, PanelsAnswerWhatTheirTextMeans) {
    open_popup("numbers", "Popup OkButton\nwhole \"W\" InputPanel DataType Integer\ntext \"T\" InputPanel\n");
    const struct {
        const wchar_t *typed;
        int result, value;
    } cases[] = {{L"12", 1, 12}, {L"-3", 1, -3}, {L"12a", -1, 0}, {L"99999999999", -1, 0}, {L"", 0, 0}};
    for (const auto &expected : cases) {
        null_widgets::type("numbers", "whole", expected.typed);
        int value = 0;
        const int result = uif_input_panel_get_value("numbers", "whole", &value);
        EXPECT_EQ(result, expected.result) << expected.typed;
        EXPECT_EQ(result == 1 ? value : 0, expected.value) << expected.typed;
    }
    null_widgets::type("numbers", "text", L"Ann");
    wchar_t *text = nullptr;
    EXPECT_EQ(uif_input_panel_get_value("numbers", "text", &text), 1);
    EXPECT_STREQ(text, L"Ann");
    EXPECT_EQ(uif_input_panel_get_value("numbers", "none", &text), 0);
    EXPECT_EQ(uif_get_input_type("numbers", "whole"), panel_type::integer);
    EXPECT_EQ(uif_get_input_type("numbers", "ok"), 0);
}

TEST_F(ComponentValues, ARadioButtonTellsItsWholeGroup) {
    open_popup("group", "Popup OkButton\na \"A\" RadioButton\nb \"B\" RadioButton\nc \"C\" RadioButton\n");
    static std::vector<std::string> told;
    for (const char *button : {"a", "b", "c"})
        uif_id_add_callback(live("group", button), reason::radio_change,
                            [](uif_word, uif_word, uif_callback_info *info) -> uif_word {
                                told.push_back(info->component->name);
                                return 0;
                            });
    null_widgets::press("group", "b");
    EXPECT_THAT(told, ElementsAre("b", "a", "c"));
    EXPECT_EQ(uif_toggle_get_state("group", "a"), 0);
}

TEST_F(ComponentValues, ARadioButtonMayFreeItsWindow) {
    uif_component *const window = open_popup("freed", "Popup OkButton\na \"A\" RadioButton\nb \"B\" RadioButton\n");
    const auto free_window = [](uif_word freed, uif_word, uif_callback_info *) -> uif_word {
        return uif_id_destroy_instance(word_as<uif_component *>(freed), component_db::instances);
    };
    uif_id_add_callback(live("freed", "b"), reason::radio_change, free_window, window);
    null_widgets::press("freed", "b");
    EXPECT_EQ(live("freed", "freed"), nullptr);
}

TEST_F(ComponentValues, WhatIsSwitchedOffOrHiddenDoesNothing) {
    open_popup("off", "Popup OkButton\na \"A\" PushButton\n");
    for (const int id : {attribute::sensitive, attribute::visible}) {
        for (const int on : {0, 1}) {
            uif_attr state = attr(id, on);
            uif_modify_component("off", "a", component_db::instances, &state, 1);
            EXPECT_EQ(uif_callback("off", "a", reason::activate), on) << id;
        }
    }
}

TEST_F(ComponentValues, WhatTheFrameworkMadeIsNotChangedByName) {
    open_popup("own", "Popup OkButton\na \"A\" PushButton\n");
    uif_attr label[] = {attr(attribute::label, L"B")};
    EXPECT_EQ(uif_modify_component("own", "a", component_db::instances, label, 1), 1);
    _uif_id_set_uif_defined(live("own", "a"), 1);
    EXPECT_THAT(reported_by([&] {
                    EXPECT_EQ(uif_modify_component("own", "a", component_db::instances, label, 1), 0);
                    EXPECT_EQ(uif_modify_component("own", "b", component_db::instances, label, 1), 0);
                    EXPECT_EQ(uif_modify_component(nullptr, "b", component_db::instances, label, 1), 0);
                }),
                HasSubstr("Modify: (own,a) uif_defined\nUIF WARNING: Modify: (own,b) not found\n"
                          "UIF WARNING: Modify: null device"));
    int width = 0;
    uif_attr inquiry[] = {attr(attribute::width, &width)};
    EXPECT_EQ(uif_inquire_component("own", "a", component_db::instances, inquiry, 1), 1);
    EXPECT_GT(width, 0);
}
