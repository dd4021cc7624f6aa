#include "base/memory_blocks.h"
#include "support/leaks.h"
#include "uif/attributes.h"
#include "uif/core/framework_files.h"
#include "uif/texts.h"

using testing::HasSubstr;

namespace {

uif_component *new_component(const char *name, uif_component *parent = nullptr) {
    uif_component *component = _uif_new_component(name, component_class::layout, nullptr, parent, nullptr, 1);
    kept(component);
    if (parent) _uif_add_children_to_component(parent, &component, 1);
    return component;
}

} // namespace

TEST(ComponentDatabases, KnowEachNameOnceWhateverItsCase) {
    uif_component *first = new_component("Volume"), *second = new_component("VOLUME");
    EXPECT_EQ(DbAddComponent(component_db::instances, first), 1);
    const std::string reported = reported_by([&] {
        EXPECT_EQ(DbAddComponent(component_db::instances, second), 0);
        EXPECT_EQ(DbAddComponent(component_db::instances, nullptr), 0);
        EXPECT_EQ(DbAddComponent(component_db::instances, new_component("")), 0);
    });
    EXPECT_THAT(reported, HasSubstr("Database: Component name <VOLUME> has already been used"));
    EXPECT_EQ(DbAddComponent(component_db::hidden, second), 1);
    EXPECT_EQ(DbFindComponent(component_db::instances, "volume"), first);
    EXPECT_EQ(DbFindComponent(component_db::entities, "volume"), nullptr);
    EXPECT_EQ(DbFindComponent(3, "volume"), nullptr);
    EXPECT_EQ(DbDeleteComponent(component_db::instances, "vOLUME"), 1);
    EXPECT_EQ(DbDeleteComponent(component_db::instances, "Volume"), 0);
    EXPECT_EQ(DbDeleteComponent(component_db::hidden, "Volume"), 1);
}

TEST(ComponentTrees, AreSearchedFromTheirRootOn) {
    uif_component *root = new_component("root"), *left = new_component("left", root);
    uif_component *deep = new_component("Same", left);
    new_component("same", root);
    EXPECT_EQ(uif_id_get_component(root, "SAME"), deep);
    EXPECT_EQ(uif_id_get_component(root, ""), nullptr);
    DbAddComponent(component_db::instances, root);
    EXPECT_EQ(uif_get_component_of_entity("root", "left", component_db::instances), left);
    EXPECT_EQ(uif_get_component_of_entity("root", "right", component_db::instances), nullptr);
    int window_is_there;
    EXPECT_EQ(kovuif_resource_error_arg(&window_is_there, nullptr), db_error::not_found);
    EXPECT_EQ(window_is_there, 1);
    EXPECT_EQ(_uif_remove_child_from_component(root, deep), 0);
    EXPECT_EQ(_uif_remove_child_from_component(left, deep), 1);
    DbDeleteComponent(component_db::instances, "root");
}

TEST(ComponentTrees, OnlySomeClassesMayContainOthers) {
    namespace c = component_class;
    const struct {
        int parent, child, error;
    } pairs[] = {
        {c::menu, c::radio_button, db_error::none},
        {c::menu, c::menu, db_error::illegal_child},
        {c::popup, c::label, db_error::none},
        {c::popup, c::client, db_error::illegal_child},
        {c::label, c::label, db_error::no_children_allowed},
        {c::layout, c::layout, db_error::none},
    };
    for (const auto &pair : pairs) {
        EXPECT_EQ(_uif_is_legal_child(pair.parent, pair.child), pair.error == db_error::none);
        EXPECT_EQ(kovuif_resource_error_arg(nullptr, nullptr), pair.error);
    }
}

TEST(AttributeLists, TheLaterAttributeTakesThePlaceOfTheEarlierOne) {
    uif_attr *list = nullptr;
    uif_add_xar_arg(&list, attribute::title, copy_of_ws(L"B"));
    wchar_t given[] = L"A";
    const uif_attr more[] = {attr(attribute::title | inherited_attribute, given), attr(attribute::columns, 3)};
    EXPECT_EQ(_uif_merge_resources(more, 2, &list), 1);
    given[0] = L'x'; // the list has copies
    ASSERT_EQ(xar_elements(list).size(), 2u);
    EXPECT_EQ(list[0].id, attribute::title | inherited_attribute);
    EXPECT_STREQ(attr_value<wchar_t *>(list[0]), L"A");

    uif_attr *inherited = _uif_inherited_resources(list);
    ASSERT_EQ(xar_elements(inherited).size(), 1u);
    _uif_clear_inherited_marks(inherited);
    EXPECT_EQ(inherited[0].id, attribute::title);
    _uif_free_resource_list(&inherited);

    const uif_attr unknown = {99999, 1, 0};
    EXPECT_EQ(_uif_merge_resources(&unknown, 1, &list), 0);
    EXPECT_EQ(xar_elements(list).size(), 2u);
    _uif_free_resource_list(&list);
    EXPECT_EQ(list, nullptr);
}

TEST(AttributeLists, CopiesOutliveTheOriginal) {
    const expected_leaks of_the_text; // entities keep it
    uif_attr *list = nullptr;
    wchar_t **items = nullptr, *item = copy_of_ws(L"One");
    xar_alloc_or_append(&items, 1, 1, &item);
    auto *cell = getmem_records<number_pair>();
    *cell = {3, 4};
    uif_add_xar_arg(&list, attribute::items, items);
    uif_add_xar_arg(&list, attribute::default_cell, cell);
    uif_attr *copy = _uif_copy_resource_list(list);
    _uif_free_resource_list(&list);
    EXPECT_STREQ(attr_value<wchar_t **>(copy[0])[0], L"One");
    EXPECT_EQ(attr_value<number_pair *>(copy[1])->second, 4);
    _uif_free_resource_list(&copy);
}

TEST(AttributeLists, FlagsAreFoundThoughTheirValueIsNull) {
    uif_component *popup = new_component("popup");
    uif_add_xar_arg(&popup->resources, attribute::ok_button, 0);
    uif_add_xar_arg(&popup->resources, attribute::columns, 1);
    uif_add_xar_arg(&popup->resources, attribute::columns, 2);
    EXPECT_TRUE(has_resource(popup, attribute::ok_button));
    EXPECT_EQ(_uif_id_get_resource(popup, attribute::columns), 1);
    EXPECT_EQ(_uif_id_get_resource_last(popup, attribute::columns), 2);
    popup->value_is_file = 1;
    EXPECT_EQ(_uif_id_get_resource(popup, attribute::file_data), 1);
    EXPECT_EQ(_uif_id_free_resource(popup, attribute::columns), 1);
    EXPECT_EQ(_uif_id_free_resource(popup, attribute::columns), 0);
}
