// What becomes of a component's attributes before a widget gets them. No display is needed for that.
#include <gtest/gtest.h> // X's headers break it, so it goes first

#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "uif/attribute_values.h"
#include "uif/texts.h"
#include "uif/xp/app/arguments.h"
#include "uif/xp/app/short_cuts.h"
#include "uif/xp_drawing.h"

#include <map>

namespace {

std::string plain(XmString string) {
    char *text = nullptr;
    XmStringGetLtoR(string, const_cast<char *>(XmFONTLIST_DEFAULT_TAG), &text);
    const std::string copy = text ? text : "";
    XtFree(text);
    return copy;
}

// The resources by their names, in the way a widget would take them.
std::map<std::string, XtArgVal> values_of(xp_arguments &arguments) {
    std::map<std::string, XtArgVal> values;
    for (Cardinal i = 0; i < arguments.count(); i++)
        values[arguments.list()[i].name] = arguments.list()[i].value;
    return values;
}

std::vector<std::string> items_of(xp_arguments &arguments) {
    const auto values = values_of(arguments);
    if (!values.contains(XmNitems)) return {};
    auto *strings = reinterpret_cast<XmString *>(values.at(XmNitems));
    std::vector<std::string> items;
    for (XtArgVal i = 0; i < values.at(XmNitemCount); i++)
        items.push_back(plain(strings[i]));
    return items;
}

struct button_in {
    uif_component menu{}, button{};
    button_in(int parent_class) {
        menu.class_id = parent_class;
        button.class_id = component_class::push_button;
        button.parent = &menu;
    }
};

} // namespace

TEST(Attributes, BecomeResources) {
    uif_component component{};
    const uif_attr attributes[] = {
        attr(attribute::orientation, 1),
        attr(attribute::width, 300),
        attr(attribute::attach_left_to_form, 0),
        attr(attribute::vert_percent_pos_of, 40),
        attr(attribute::value, L"text"),
        {attribute::height, 200, 2}, // out of use
        attr(attribute::help_text, L"no widget knows it"),
    };
    xp_arguments arguments = uif_xlate_attrs_to_args(&component, attributes, std::size(attributes));
    auto values = values_of(arguments);
    EXPECT_STREQ(reinterpret_cast<char *>(values[XmNvalue]), "text");
    values.erase(XmNvalue);
    const std::map<std::string, XtArgVal> expected = {{XmNorientation, XmVERTICAL},
                                                      {XmNwidth, 300},
                                                      {XmNleftAttachment, XmATTACH_FORM},
                                                      {XmNtopAttachment, XmATTACH_POSITION},
                                                      {XmNtopPosition, 40}};
    EXPECT_EQ(values, expected);
}

// Which resource files and applications may have written before UTF-8.
TEST(Attributes, FindNeighboursByTheBytesOfTheirNames) {
    char name[] = "k\xF6rper";
    const auto widget = reinterpret_cast<Widget>(name); // any that isn't null
    uif_gdata shown{widget, {}, nullptr};
    button_in place(component_class::layout);
    place.menu.name = name;
    place.menu.gdata = &shown;
    const std::wstring neighbour = to_wide(name);
    const uif_attr below = attr(attribute::place_below, neighbour.c_str());
    xp_arguments arguments = uif_xlate_attrs_to_args(&place.button, &below, 1);
    EXPECT_EQ(values_of(arguments)[XmNtopWidget], reinterpret_cast<XtArgVal>(widget));
}

TEST(Attributes, ItemsAndTheirNumberComeInEitherOrder) {
    uif_component list{};
    const wchar_t *texts[] = {L"one", L"two", nullptr};
    const uif_attr items = attr(attribute::string_list, texts), count = attr(attribute::string_count, 3);
    for (const auto &order : {std::array{items, count}, std::array{count, items}}) {
        xp_arguments arguments = uif_xlate_attrs_to_args(&list, order.data(), 2);
        EXPECT_EQ(items_of(arguments), (std::vector<std::string>{"one", "two", ""}));
    }
    xp_arguments only_count = uif_xlate_attrs_to_args(&list, &count, 1);
    EXPECT_EQ(only_count.count(), 0u);
}

TEST(Attributes, LabelsOfMenuEntriesCarryTheirMnemonic) {
    const struct {
        int parent_class;
        const wchar_t *label;
        const char *shown;
        char mnemonic;
    } cases[] = {
        {component_class::menu, L"&Open", "Open", 'O'},
        {component_class::menu_bar, L"E&xit", "Exit", 'x'},
        {component_class::menu, L"Cut && paste", "Cut & paste", 0},
        {component_class::menu, L"&Cut && paste", "Cut & paste", 'C'},
        {component_class::menu, L"Open", "Open", 0},
        {component_class::layout, L"&Open &&", "&Open &&", 0},
    };
    for (const auto &tried : cases) {
        button_in place(tried.parent_class);
        char mnemonic = 0;
        EXPECT_EQ(plain(XpGetMnemonic(&place.button, tried.label, &mnemonic).get()), tried.shown);
        EXPECT_EQ(mnemonic, tried.mnemonic) << tried.shown;
    }
}

TEST(ShortCuts, AreWrittenForMotif) {
    EXPECT_EQ(xp_accelerator_text("s", false, true, false, true), "Ctrl <Key>s");
    EXPECT_EQ(xp_accelerator_text("DELETE", true, true, false, true), "Ctrl Shift <Key>Delete");
    EXPECT_EQ(xp_accelerator_text("ins", false, false, true, true), "Alt <Key>Insert");
    EXPECT_EQ(xp_accelerator_text("F1", false, false, false, false), "<Key>Help");
    EXPECT_EQ(xp_accelerator_text("F1", false, false, false, true), "<Key>F1");
}

TEST(Numbers, AreWholeTexts) {
    int number = -1;
    EXPECT_TRUE(watoi_chk(L"12", &number));
    EXPECT_EQ(number, 12);
    EXPECT_FALSE(watoi_chk(L"34x", &number));
    EXPECT_EQ(number, 34) << "the number at the begin is there all the same";
    EXPECT_TRUE(watoi_chk(L"", &number));
    EXPECT_EQ(number, 0);
    double real = 0;
    EXPECT_TRUE(watof_chk(L"1.5e3", &real));
    EXPECT_EQ(real, 1500);
    for (const wchar_t *text : {L"1e400", L"-1e400", L"inf", L"nan"})
        EXPECT_FALSE(watof_chk(text, &real)) << "no number is " << real;
}
