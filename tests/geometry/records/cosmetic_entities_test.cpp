#include "geometry/records/cosmetic_entities.h"

#include "geometry/records/entity_life.h"
#include "geometry/records/entity_lists.h"

#include <gmock/gmock.h>

using namespace testing;

TEST(CosmeticEntities, HaveALocalSystemForAnEntityListAlone) {
    const struct {
        int owner, has_system;
    } cases[] = {{cosmetic_plane, 0}, {cosmetic_entity_list, 1}, {cosmetic_no_owner, 0}};
    for (const auto &[owner, has_system] : cases) {
        entity *e = nullptr, *copy = nullptr;
        const matrix system = {1, 0, 0, 0, 1, 0, 0, 0, 1, 7, 8, 9};
        ASSERT_EQ(
            alloc_cosmetic_ent(owner, 12, make_entity<entity>(ent_text), make_entity<entity>(ent_line), system, 6, &e),
            ent_ok);
        EXPECT_EQ(e->id, -1);
        e->id = 4;
        copy_cosmetic_ent(e, &copy);
        release_sec_entity(e);
        EXPECT_EQ(copy->id, 4);
        EXPECT_EQ(get_cosm_ent_owner_type(copy), owner);
        EXPECT_EQ(get_cosm_ent_owner_id(copy), 12);
        EXPECT_EQ(is_2d_cosmetic_ent(copy), has_system);
        EXPECT_EQ(is_3d_cosmetic_ent(copy), !has_system);
        EXPECT_EQ(has_system ? get_cosm_ent_local_sys(copy)[11] : 9, 9);
        EXPECT_EQ(get_cosm_ent_text_low(copy) != nullptr, owner == cosmetic_plane);
        EXPECT_EQ(get_entity_id(get_cosm_ent_entity_low(copy)), -1);
        release_sec_entity(copy);
    }
}

TEST(CosmeticEntities, AttributesAreBits) {
    entity *e = nullptr, *line = make_entity<entity>(ent_line);
    alloc_cosmetic_ent(cosmetic_plane, 1, nullptr, nullptr, nullptr, 6, &e);
    EXPECT_TRUE(is_cosm_ent_attr_low(e, 3));
    EXPECT_EQ(clr_cosm_ent_attr_low(e, 2), ent_ok);
    EXPECT_FALSE(is_cosm_ent_attr_low(e, 3));
    EXPECT_EQ(set_cosm_ent_attr_low(line, 1), ent_impossible);
    EXPECT_EQ(set_cosm_ent_owner_id(line, 1), ent_impossible);
    EXPECT_EQ(get_cosm_ent_owner_id(nullptr), -1);
    release_sec_entity(e);
    release_sec_entity(line);
}

TEST(SketchedTexts, AreCopiedWithTheirTextAndFont) {
    auto *original = make_entity<sketched_text>(ent_sketched_text);
    sketched_text *copy = nullptr;
    original->position[2] = 5;
    original->label->text[0] = L'x';
    copy_sketched_text_entity(original, &copy);
    release_sec_entity(original);
    EXPECT_EQ(copy->position[2], 5);
    EXPECT_EQ(copy->label->text[0], L'x');
    EXPECT_EQ(copy->label->id, 82);
    EXPECT_STREQ(copy->font_name, L"font3d");
    release_sec_entity(copy);
}
