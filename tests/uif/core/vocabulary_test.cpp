#include "uif/attributes.h"
#include "uif/core/framework_files.h"
#include "uif/defaults.h"
#include "uif/resources/vocabulary_table.h"

class Vocabulary : public framework_files {};

TEST_F(Vocabulary, AttributesAreKnownByNameAndByNumber) {
    const struct {
        const wchar_t *name;
        int id;
    } words[] = {
        {L"label", 1},   {L"LABEL", 1},      {L"Label*", 1 | inherited_attribute},
        {L"Exec", 4116}, {L"Execute", 4116}, {L"IconImage", 145},
        {L" ", -1},      {L"", -1},          {L"*", -1},
        {L"Labels", -1}, {L"Lab", -1},
    };
    for (const auto &word : words)
        EXPECT_EQ(kovuif_res_type_from_ws(word.name), word.id) << to_narrow(word.name);
    EXPECT_EQ(uif_resource_table().size(), 159u);
    for (const uif_resource_row &row : uif_resource_table()) {
        EXPECT_EQ(kovuif_res_val_type_from_res_type(row.id | inherited_attribute), row.value_type) << row.name;
        const bool can_be_named = *row.name > ' ';
        EXPECT_EQ(kovuif_res_type_from_ws(to_wide(row.name).c_str()), can_be_named ? row.id : -1);
    }
    char name[64];
    EXPECT_EQ(kovuif_res_name_from_res_type(name, attribute::mnemonic | inherited_attribute), 1);
    EXPECT_STREQ(name, "Accelerator");
    EXPECT_EQ(kovuif_res_name_from_res_type(name, 99999), 0);
}

TEST_F(Vocabulary, ClassesAreKnownByNameAndByNumber) {
    EXPECT_EQ(kovuif_get_num_classes(), 39);
    EXPECT_EQ(kovuif_comp_class_from_ws(L"menubar"), component_class::menu_bar);
    EXPECT_EQ(kovuif_comp_class_from_ws(L"File"), -1);
    EXPECT_STREQ(_uif_comp_class_name_from_type(component_class::tree), "Tree");
    EXPECT_EQ(class_operations_of(component_class::command).modify, nullptr);
    EXPECT_EQ(kovuif_is_primitive_q_from_class_t(component_class::popup), 0);
    EXPECT_EQ(kovuif_is_primitive_q_from_class_t(all_classes), 1);
    EXPECT_EQ(printed_by([] { class_operations_of(all_classes).manage(nullptr, nullptr); }),
              "****************\n**********************DUMMY DEP MANAGE FUNC CALLED\n");
}
