#include "uif/instances.h"

#include "uif/attributes.h"
#include "uif/core/running_application.h"
#include "uif/defaults.h"

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

class Instances : public running_application {
protected:
    uif_component *make_instance(const char *name, const std::string &text) {
        read_entity(name, text);
        uif_component *instance = nullptr;
        reported = reported_by([&] { instance = uif_create_instance(name, name, component_db::instances); });
        return instance;
    }
};

std::vector<std::string> names_of(const uif_component *parent) {
    std::vector<std::string> names;
    for (const uif_component *child : children_of(parent))
        names.push_back(child->name);
    return names;
}

int number_of(uif_component *window, const char *component, int id) {
    return resource_as<int>(uif_id_get_component(window, component), id);
}

} // namespace

TEST_F(Instances, OwnAttributesOverrideInheritedOnesWhichOverrideDefaults) {
    write_file("demo.def", "InputPanel MaxLength 80\n");
    uifInitDfltsDatabase();
    uif_get_system_defaults();
    uif_component *form = make_instance("inherit", R"(Layout MaxLength* 40 Sensitive* 0
plain "P" InputPanel
own "O" InputPanel MaxLength 20
inner "I" LayoutBegin Columns* 7 Sensitive 1
deep "D" InputPanel
EndDefinition
)");
    EXPECT_EQ(number_of(form, "plain", attribute::max_length), 40);
    EXPECT_EQ(number_of(form, "own", attribute::max_length), 20);
    EXPECT_EQ(number_of(form, "deep", attribute::max_length), 40);
    EXPECT_EQ(number_of(form, "deep", attribute::columns), 7);
    EXPECT_EQ(uif_id_get_component(form, "plain")->sensitive, 0);
    // The inner form's value holds for itself alone, and ends the inheritance.
    EXPECT_EQ(uif_id_get_component(form, "inner")->sensitive, 1);
    EXPECT_EQ(uif_id_get_component(form, "deep")->sensitive, 1);

    uif_component *alone = make_instance("alone", "Layout\nplain \"P\" InputPanel\n");
    EXPECT_EQ(number_of(alone, "plain", attribute::max_length), 80);
}

TEST_F(Instances, AnEntityStandsWhereItIsNamed) {
    write_file("shared.res", "Layout\nfield \"F\" InputPanel\nbutton \"B\" PushButton\n");
    uif_component *form = make_instance("outerform", R"(Layout
button "Mine" PushButton
box "" Layout shared
again "" Layout shared
)");
    EXPECT_THAT(names_of(form), ElementsAre("button", "box", "again"));
    // Names are unique in a window: the first component keeps its name, later ones are left out.
    EXPECT_THAT(names_of(uif_id_get_component(form, "box")), ElementsAre("field"));
    EXPECT_THAT(names_of(uif_id_get_component(form, "again")), ElementsAre());
    EXPECT_EQ(uif_id_get_component(form, "field")->top_window, form);
}

TEST_F(Instances, WhatMayNotStandInAWindowIsLeftOut) {
    uif_component *menu = make_instance("wrongmenu", "Menu\na \"&A\" PushButton\nb \"&B\" InputPanel\n");
    EXPECT_THAT(names_of(menu), ElementsAre("a"));
    EXPECT_THAT(reported, HasSubstr("Component wrongmenu@wrongmenu cannot contain component b@wrongmenu"));
}

TEST_F(Instances, HiddenWindowsComeBackAsTheyWere) {
    uif_component *form = make_instance("hider", "Layout\na \"A\" PushButton\n");
    EXPECT_EQ(uif_hide_instance("hider", component_db::instances), 1);
    EXPECT_FALSE(live("hider", "a"));
    EXPECT_EQ(uif_create_instance("another", "HIDER", component_db::instances), form);
    EXPECT_TRUE(live("hider", "a"));

    EXPECT_THAT(reported_by([] { uif_create_instance("hider", "hider", component_db::instances); }),
                HasSubstr("UIF *ERROR*: Resource name not unique."));
    EXPECT_EQ(uif_id_destroy_instance(form, component_db::instances), 1);
    EXPECT_FALSE(DbFindComponent(component_db::instances, "hider"));
    EXPECT_THAT(reported_by([] { uif_hide_instance("hider", component_db::instances); }),
                HasSubstr("Failed to hide component hider (not found)"));
}

TEST_F(Instances, LayoutsBecomeWindows) {
    uif_component *popup = make_instance("topopup", "Layout OkButton\na \"A\" PushButton\n");
    uif_change_component_type(popup, component_class::popup);
    EXPECT_THAT(names_of(popup), ElementsAre("a", "ok", "cancel"));
    EXPECT_TRUE(uif_id_get_component(popup, "ok")->gdata);

    uif_component *client = make_instance("toclient", "Layout\n");
    uif_change_component_type(client, component_class::client);
    EXPECT_THAT(names_of(client), ElementsAre("cancel"));
    EXPECT_THAT(reported_by([&] { uif_change_component_type(client, component_class::popup); }),
                HasSubstr("Bad attempted conversion from type 41 to type 40"));
}
