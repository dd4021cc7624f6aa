/*
 * Exercises doubly linked entity lists: joining, inserting, removing, replacing, searching and
 * reversing. A small owner builds a list with ascending ids and releases it at the end, and a
 * helper reads the ids along the next links while it checks the prev links, so one comparison
 * covers both order and linkage. Entities taken out of a list are released by the test itself. The
 * last tests deal with point types and with the orientation of lines.
 */
#include "geometry/records/entity_lists.h"

#include "base/growable_array.h"
#include "geometry/records/entity_life.h"

#include <gmock/gmock.h>

#include <utility>

using namespace testing;

namespace {

// Entities of some types, with the ids 0, 1, 2 and so on.
struct list {
    entity *first = nullptr, *last = nullptr;

    explicit list(std::initializer_list<enttype> types) {
        for (enttype type : types)
            link_entity(&first, &last, make_entity<entity>(type), 0);
        assign_ent_ids(first);
    }
    list(const list &) = delete;
    list &operator=(const list &) = delete;
    // Releases whatever first leads to at this moment, so a test that gives the list away sets
    // first to null with std::exchange.
    ~list() { release_entity_list(first); }
};

// The ids along the next links. The prev links must tell the same.
std::vector<int> ids(const entity *first) {
    std::vector<int> found;
    const entity *before = nullptr;
    for (const entity *e = first; e; before = e, e = e->next) {
        EXPECT_EQ(e->prev, before) << "before " << e->id;
        found.push_back(e->id);
    }
    return found;
}

} // namespace

TEST(EntityLists, JoinInFrontAndBehind) {
    for (int at_end : {0, 1}) {
        list a{2, 2}, b{3, 3};
        assign_ent_ids_from(b.first, 5);
        link_entity_lists(&a.first, &a.last, std::exchange(b.first, nullptr), b.last, at_end);
        EXPECT_EQ(ids(a.first), at_end ? (std::vector{0, 1, 5, 6}) : (std::vector{5, 6, 0, 1}));
        EXPECT_EQ(a.last->id, at_end ? 6 : 1);
    }
}

TEST(EntityLists, TakeChainsIn) {
    list a{2, 2}, chain{3, 3}, end{3, 3};
    assign_ent_ids_from(chain.first, 5);
    assign_ent_ids_from(end.first, 7);
    link_entity_insert(a.first, std::exchange(chain.first, nullptr), 1);
    EXPECT_THAT(ids(a.first), ElementsAre(0, 5, 6, 1));
    // The 1 takes in a whole chain, so last has to move to the chain's end, id 8, and not to its
    // first entity, id 7.
    link_entity(&a.first, &a.last, std::exchange(end.first, nullptr), 1);
    EXPECT_THAT(ids(a.first), ElementsAre(0, 5, 6, 1, 7, 8));
    EXPECT_EQ(a.last->id, 8);
}

TEST(EntityLists, GoOnBehindWhatIsLeft) {
    list a{2, 2, 2};
    entity *const removed = a.last;
    EXPECT_EQ(unlink_entity(&a.first, &a.last, removed), 0);
    link_entity(&a.first, &a.last, make_entity<entity>(ent_line), 0);
    EXPECT_EQ(ids(a.first).size(), 3);
    release_sec_entity(removed);
}

TEST(EntityLists, ArraysAndListsBecomeEachOther) {
    list a{2, 2};
    entity **array = nullptr, *first, *last;
    ent_list_to_arr(a.first, &array);
    ASSERT_EQ(xar_count_func(&array), 2);
    // Cuts the links, so that the conversion must rebuild them from the order of the array.
    array[0]->next = array[1]->prev = nullptr; // two lists
    ent_list_arr_to_list(array, &first, &last);
    EXPECT_THAT(ids(first), ElementsAre(0, 1));
    EXPECT_EQ(last, a.last);
    xar_resize(&array, 0);
    ent_list_arr_to_list(array, &first, nullptr);
    EXPECT_EQ(first, nullptr);
    xar_free(&array);
}

TEST(EntityLists, GiveEntitiesAway) {
    // Covers the first, middle and last place. A second removal of the same entity must be refused
    // and leave the list as it is.
    for (int id : {0, 1, 2}) {
        list a{2, 2, 2};
        entity *removed, *before;
        EXPECT_EQ(sel_ent_byid(a.first, id, &removed, &before), 0);
        EXPECT_EQ(unlink_entity(&a.first, &a.last, removed), 0);
        EXPECT_EQ(ids(a.first).size(), 2);
        EXPECT_EQ(a.last->next, nullptr);
        EXPECT_EQ(unlink_entity(&a.first, &a.last, removed), ent_not_found);
        EXPECT_EQ(ids(a.first).size(), 2);
        release_sec_entity(removed);
    }
    list a{2, 3, 0x8002, 3};
    entity *lines, *none;
    // Flags in the type word don't matter: 0x8002 is a line too, so the ids 0 and 2 move to the
    // new list.
    remove_ent_by_type(&a.first, ent_line, &lines);
    EXPECT_THAT(ids(lines), ElementsAre(0, 2));
    EXPECT_THAT(ids(a.first), ElementsAre(1, 3));
    remove_ent_by_type(&a.first, ent_line, &none);
    EXPECT_EQ(none, nullptr);
    EXPECT_THAT(ids(a.first), ElementsAre(1, 3));
    release_entity_list(lines);
}

TEST(EntityLists, ReplaceEntities) {
    list a{2, 2, 2};
    entity *old = a.first->next;
    replace_ent(old, make_entity<entity>(ent_circle));
    EXPECT_THAT(ids(a.first), ElementsAre(0, 1, 2));
    EXPECT_EQ(a.first->next->type, ent_circle);
    EXPECT_EQ(old->id, -1);
    release_sec_entity(old);

    old = a.first;
    // EXPECT_EQ takes a.first by reference, so the result is compared with the head that the call
    // has just set.
    EXPECT_EQ(replace_entity_with_dummy(&a.first, &a.last, old), a.first);
    EXPECT_EQ(a.first->type, ent_dummy);
    EXPECT_THAT(ids(a.first), ElementsAre(0, 1, 2));
    release_sec_entity(old);

    old = a.first;
    entity *replacement = make_entity<entity>(ent_line), *elsewhere = nullptr;
    replacement->next = old->next;
    // With a null head the call answers ent_invalid, but the neighbour's prev link leads to the
    // replacement all the same, as ids checks. The test sets the head itself, and the replacement
    // keeps its id of -1.
    EXPECT_EQ(replace_entity(&elsewhere, &a.last, old, replacement), ent_invalid);
    a.first = replacement;
    EXPECT_THAT(ids(a.first), ElementsAre(-1, 1, 2));
    release_sec_entity(old);
}

TEST(EntityLists, GoRound) {
    list a{2, 2, 2}, single{2};
    entity *found;
    get_next_ent(a.last, &found);
    EXPECT_EQ(found, a.first);
    get_prev_ent(a.first, &found);
    EXPECT_EQ(found, a.last);
    get_next_ent(single.first, &found);
    EXPECT_EQ(found, single.first);
    get_last_entity(nullptr, &found);
    EXPECT_EQ(found, nullptr);
}

TEST(EntityLists, FindEntities) {
    list a{2, 6, 3, 2}, b{2, 3, 2};
    entity *found;
    EXPECT_EQ(search_entity_list(a.first, 1), nullptr) << "texts have no id";
    EXPECT_EQ(search_entity_list(a.first, 3), a.last);
    get_nth_ent(a.first, 4, &found);
    EXPECT_EQ(found, a.last);
    get_nth_ent(a.first, 5, &found);
    EXPECT_EQ(found, nullptr);
    // Type doesn't decide here: the third entity of a has type 3, its counterpart in b type 2. The
    // fourth has no counterpart in a list of three.
    get_equivalent_entity(a.first, a.first->next->next, b.first, &found);
    EXPECT_EQ(found, b.last);
    get_equivalent_entity(a.first, a.last, b.first, &found);
    EXPECT_EQ(found, nullptr);
    get_equiv_entity_mask(1, a.first, a.first->next->next, b.first, &found); // the first type word with bit 1
    EXPECT_EQ(found, b.first->next);
    // The types 2, 6 and 3 all contain bit 2, so the last entity of a is the fourth match, and b
    // has three.
    get_equiv_entity_mask(2, a.first, a.last, b.first, &found);
    EXPECT_EQ(found, nullptr) << "there is one less before the end";
}

TEST(EntityLists, TurnRoundWithTheirCurvesAlone) {
    list a{ent_line, ent_layout_datum, ent_arc};
    auto *datum = entity_as<datum_ent>(a.first->next);
    datum->attached = make_entity<entity>(ent_line);
    datum->flip = 1;
    reverse_ent_list(&a.first, &a.last);
    EXPECT_THAT(ids(a.first), ElementsAre(2, 1, 0));
    EXPECT_EQ(a.last->type, ent_line);
    EXPECT_EQ(a.first->flip, -1);
    EXPECT_EQ(datum->flip, 1);
}

TEST(PointTypes, NameParametersAndPointsOfSplines) {
    for (auto [type, parameter] : {std::pair{1, 0.0}, {5, 0.5}, {2, 1.0}}) {
        EXPECT_EQ(point_type_to_param(type), parameter);
        EXPECT_EQ(param_to_point_type(parameter), type);
    }
    EXPECT_EQ(param_to_point_type(0.4999999), other_point);
    int type, index;
    // An index above 32767 shows that it isn't squeezed into 16 signed bits on the way through the
    // type.
    get_pnt_idx_mask(40000, &type);
    get_pnt_idx_from_pnt_type(type | start_point, &index);
    EXPECT_EQ(index, 40000);
    EXPECT_TRUE(is_interp_spline_pnt(type | start_point));
    EXPECT_FALSE(is_interp_spline_pnt(type | end_point));
    EXPECT_FALSE(is_interp_spline_pnt(start_point));
}

TEST(LineOrientation, ComesFromTheAngleOfShortLinesAndTheOffsetOfLongOnes) {
    // 0.01 against 0.3 is about 1/30 and passes for vertical, while 0.05 against 0.3 is 1/6 and
    // doesn't, although 0.05 is below the 0.1 that is passed in.
    const struct {
        double dx, dy;
        int orientation;
    } cases[] = {{1, 0, horizontal_line},      {0.01, 0.3, vertical_line}, {0.05, 0.3, inclined_line},
                 {1, 1, inclined_line},        {0.05, 9, vertical_line},   {9, 0.05, horizontal_line},
                 {0.3, 0.01, horizontal_line}, {0, 0, horizontal_line}};
    for (const auto &[dx, dy, orientation] : cases)
        EXPECT_EQ(line_orient_low(dx, dy, 0.1), orientation) << dx << ", " << dy;
}

TEST(LineOrientation, OfEntitiesWithoutAnExtentIsTrouble) {
    list a{ent_line, ent_circle, ent_line};
    double dx, dy;
    const vector left = {1, 2, 0}, right = {4, 2.001, 0};
    a.first->flip = -1;
    set_line_end(a.first, 1, right); // where the flipped line starts
    set_line_end(a.first, 2, left);
    EXPECT_EQ(entity_as<line_ent>(a.first)->end1[0], 1);
    EXPECT_EQ(get_ent_dx_dy(a.first, &dx, &dy), 0);
    EXPECT_EQ(dx, 3);
    EXPECT_TRUE(is_line_horiz(a.first));
    EXPECT_EQ(get_ent_dx_dy(a.first->next, &dx, &dy), ent_trouble);
    EXPECT_EQ(get_ent_dx_dy(a.last, &dx, &dy), ent_trouble);
    // line_orient_low calls an extent of 0, 0 horizontal, but a line without extent isn't
    // horizontal here, because get_ent_dx_dy fails first.
    EXPECT_FALSE(is_line_horiz(a.last));
}
