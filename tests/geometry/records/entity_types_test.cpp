/*
 * Tests the table that leads from a type word to the size, kind and functions of its entity, and
 * the accessors that use the type to find a field in the record. The low bits select the row,
 * while the flags above them matter to some questions and not to others. Types without a row are
 * reported as errors, which a helper captures as text. A function entered into the table stays
 * there, so the test that replaces one puts the old one back.
 */
#include "geometry/records/entity_types.h"

#include "base/diagnostics.h"
#include "base/slot_pools.h"
#include "geometry/records/entity_fields.h"
#include "geometry/records/entity_life.h"
#include "support/captured_output.h"

#include <gmock/gmock.h>

using namespace testing;

namespace {

template <class Work> std::string serious_errors(Work work) {
    // Afterwards verbose mode is 0 and the crash setting -1, whatever they were before.
    set_verbose_mode(1);
    const std::string printed = printed_by(work);
    set_verbose_mode(0);
    set_dbg_err_crash(-1);
    return printed;
}

// Sets nothing but the type and has no room for the fields of larger records, so it suits
// functions that get by with the type word.
entity of_type(enttype type) {
    entity e = {};
    e.type = type;
    return e;
}

} // namespace

TEST(EntityTypes, FlagsDontChangeTheRow) {
    EXPECT_EQ(get_ent_info_by_type(0x8002), get_ent_info_by_type(ent_line));
    EXPECT_EQ(get_ent_info_by_type(ent_line)->size, sizeof(line_ent));
    EXPECT_TRUE(get_ent_info_by_type(ent_compcrv)->kind & kind_segment_table);
    EXPECT_FALSE(get_ent_info_by_type(ent_polygon)->kind & kind_segment_table);
}

TEST(EntityTypes, UnknownTypeIsReportedAndHasNothing) {
    for (enttype type : {0, 7, 14, 0x10000 + 200}) {
        const std::string printed = serious_errors([=] { EXPECT_EQ(entity_size(type), -1); });
        // The report names the low byte: 0x10000 + 200 appears as 200.
        EXPECT_THAT(printed, HasSubstr("inadmissible entity type " + std::to_string(type & 0xff))) << type;
    }
    EXPECT_EQ(get_entity_rad(nullptr), 0);
}

TEST(EntityTypes, DisplayFormsHaveTheSizeOfWhatTheyStandFor) {
    EXPECT_EQ(entity_size(ent_disp_circle), sizeof(circle));
    EXPECT_EQ(entity_size(0x8000 | ent_disp_arc), sizeof(qel_arc));
    EXPECT_EQ(entity_size(ent_inner_arc_arrows), sizeof(arc_z));
    EXPECT_EQ(entity_size(ent_line_arrow), sizeof(line_ent));
    EXPECT_EQ(entity_size(ent_dummy), sizeof(entity));
    // A wire has a row but no record, hence 0 and not the -1 of an unknown type.
    EXPECT_EQ(entity_size(ent_wire), 0);
}

TEST(EntityTypes, FunctionsCanBeReplaced) {
    const auto before = get_ent_info_by_type(ent_point)->functions.point_count;
    const entity dot = of_type(0x8001);
    EXPECT_EQ(entity_point_count(&dot), -1);
    // The plus turns the lambda into a plain function pointer.
    EXPECT_EQ(init_entity_runtime_func(
                  ent_point, action_point_count, +[](const entity *) { return 1; }),
              ent_point);
    EXPECT_EQ(entity_point_count(&dot), 1);
    // Initialising the table again must not undo a replacement.
    init_entity_info_tab(0);
    EXPECT_EQ(entity_point_count(&dot), 1);
    init_entity_runtime_func(ent_point, action_point_count, before);

    const auto replace = [=](enttype type, int action) { init_entity_runtime_func(type, action, before); };
    EXPECT_THAT(serious_errors([=] { replace(ent_point, 9); }), HasSubstr("undefined action on entity"));
    EXPECT_THAT(serious_errors([=] { replace(200, action_clean); }), HasSubstr("inadmissible"));
    EXPECT_EQ(get_ent_info_by_type(200)->functions.clean, nullptr);
}

TEST(EntityTypes, TablesOfRowsReportWhatDoesntFit) {
    ent_info rows[3] = {};
    // With 4 slots the types 0 to 3 fit, so 4 is out of range. Type 1 comes twice, and its slot
    // keeps the first row.
    rows[0].type = rows[2].type = 1;
    rows[1].type = 4;
    ent_info *slots[4];
    const std::string printed = serious_errors([&] { fill_direct_ent_table(3, 4, rows, slots); });
    EXPECT_THAT(printed, AllOf(HasSubstr("type out of range"), HasSubstr("twice defined type")));
    EXPECT_THAT(slots, ElementsAre(nullptr, rows, nullptr, nullptr));
}

// Some questions regard the flags of a type word, others don't.
TEST(EntityTypes, AnswerQuestions) {
    // The two arc questions differ over the flag 0x8000: entity_arcz accepts 0x800f, entity_arc_z
    // doesn't. For construction entities 0x10002 passes, but 0x18002, which has this flag too,
    // fails.
    const struct {
        int (*ask)(const entity *);
        std::vector<enttype> yes, no;
    } cases[] = {
        {entity_arcz, {15, 0x800f}, {3}},
        {entity_arc_z, {15}, {0x800f}},
        {entity_line, {2, 5, 0x8002}, {11}},
        {analytic_ent, {2, 0x800c}, {12, 19}},
        {is_construction_entity, {0x10002, 0x10000}, {2, 0x18002}},
        {is_construction_line, {0x10002}, {0x1000a, 0x18002}},
        {entity_has_style, {1, 0x8002}, {0, 4, 6, 0x8006}},
        {entity_is_known, {0x8029}, {0x8028, 41}},
        {entity_has_geom, {2, 0x10002, 0x10000c, 52}, {5, 0x8002}},
    };
    for (const auto &[ask, yes, no] : cases) {
        EXPECT_EQ(ask(nullptr), 0);
        for (enttype type : yes) {
            const entity e = of_type(type);
            EXPECT_EQ(ask(&e), 1) << &ask - &cases[0].ask << " " << type;
        }
        for (enttype type : no) {
            const entity e = of_type(type);
            EXPECT_EQ(ask(&e), 0) << &ask - &cases[0].ask << " " << type;
        }
    }
}

TEST(EntityTypes, HaveNames) {
    EXPECT_STREQ(get_3d_ent_name(0x800f), "ARC Z");
    EXPECT_STREQ(get_3d_ent_name(7), "WITNESS LINE");
    EXPECT_STREQ(get_3d_ent_name(99), "UNKNOWN 3D ENTITY");
    const type_name edges[] = {{5, "seam"}, {256, "silhouette"}};
    // 270 isn't in the table but still gets the name of 256, while 300 is too far off and gets the
    // default.
    EXPECT_STREQ(gen_get_type_name(edges, 2, 270, nullptr), "silhouette");
    EXPECT_STREQ(gen_get_type_name(edges, 2, 300, nullptr), "UNKNOWN");
    EXPECT_EQ(gen_get_name_type(edges, 2, "seam", -1), 5);
    EXPECT_EQ(gen_get_name_type(edges, 2, "Seam", -1), -1);
}

TEST(EntityFields, AreFoundInTheRecordOfTheType) {
    auto *arc = make_entity<trf_arc>(ent_trf_arc);
    const vector center = {1, 2, 3};
    put_entity_cntr(arc, center);
    put_entity_rad(arc, 4);
    put_arc_end_angle(arc, 5);
    EXPECT_THAT(arc->center, ElementsAre(1, 2, 3));
    EXPECT_EQ(arc->radius, 4);
    EXPECT_EQ(get_arc_angle(arc), 5);
    release_sec_entity(arc);

    auto *ellipse = make_entity<conic>(ent_ellipse);
    put_entity_cntr(ellipse, center);
    // In an ellipse the centre is part of the system, with its z in element 11.
    EXPECT_EQ(ellipse->system[11], 3);
    release_sec_entity(ellipse);
}

TEST(EntityFields, ThatATypeLacksAreLeftAlone) {
    auto *axis = make_entity<line_ent>(ent_axis);
    vector buffer = {7, 7, 7};
    get_entity_cntr(axis, buffer);
    get_entity_z_vect(axis, buffer);
    // An axis has no centre to give, so the buffer stays as the caller filled it; a caller has to
    // set it beforehand to get a defined value.
    EXPECT_THAT(buffer, ElementsAre(7, 7, 7));
    EXPECT_EQ(get_entity_rad(axis), 0);

    EXPECT_EQ(axis->flip, -1); // which evaluation reads
    EXPECT_EQ(get_entity_flip(axis), 1);
    flip_entity(axis);
    put_entity_flip(axis, 5);
    EXPECT_EQ(axis->flip, -1);
    release_sec_entity(axis);

    auto *line = make_entity<line_ent>(ent_line);
    // A flip of 0 counts as 1; plain negation would leave it at 0.
    line->flip = 0;
    flip_entity(line);
    EXPECT_EQ(line->flip, -1);
    release_sec_entity(line);
}
