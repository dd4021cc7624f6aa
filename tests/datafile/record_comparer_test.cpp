#include "dash_style.h"
#include "menagerie.h"

#include <gtest/gtest.h>

#include <cfloat>
#include <cmath>
#include <iterator>

TEST(RecordComparisons, TellHowRecordsDiffer) {
    double dashes[] = {1, 2, 3}, others[] = {1, 2, 4};
    const dash_style usual = {L"a", L"b", 1, 2, dashes, 5, 0};
    const auto compare = [&](auto change) {
        dash_style first = usual, second = usual;
        change(second);
        return ugc_diffstruct(&dash_style_record, &first, &second, 1, 0);
    };
    EXPECT_EQ(compare([](dash_style &) {}), 0);
    EXPECT_EQ(compare([](dash_style &s) { s.offset = 1.0000000000000004; }), 0);
    EXPECT_EQ(compare([](dash_style &s) { s.offset = 2; }), -10);
    EXPECT_EQ(compare([](dash_style &s) { s.offset = 0; }), 10);
    EXPECT_EQ(compare([](dash_style &s) { s.offset = INFINITY; }), -10);
    EXPECT_EQ(compare([](dash_style &s) { s.offset = -INFINITY; }), 10);
    EXPECT_EQ(compare([](dash_style &s) { s.offset = NAN; }), -10);
    EXPECT_EQ(compare([](dash_style &s) { s.dash_count = 3; }), -1);
    EXPECT_EQ(compare([&](dash_style &s) { s.dashes = others; }), 0); // two are counted
    EXPECT_EQ(compare([](dash_style &s) { s.mask = 2; }), 3);
    EXPECT_LT(compare([](dash_style &s) { s.name[0] = L'b'; }), 0);

    const dd_entry number = {.name = "number", .flags = dd_double};
    const double most = DBL_MAX, least = -DBL_MAX, none = NAN, other_none = -NAN;
    EXPECT_EQ(ugc_diff_value(&number, &most, &least), 10);
    EXPECT_EQ(ugc_diff_value(&number, &none, &most), 10);
    EXPECT_EQ(ugc_diff_value(&number, &none, &other_none), 0);

    dash_style style = usual;
    EXPECT_EQ(ugc_diffstruct(&dash_style_record, nullptr, &style, 1, 0), -1);
    EXPECT_EQ(ugc_diffstruct(&dash_style_record, &style, nullptr, 1, 0), 1);
    EXPECT_EQ(ugc_diffstruct(&dash_style_record, nullptr, nullptr, 1, 0), 0);
}

TEST(RecordComparisons, LookIntoRecordsWhenAsked) {
    struct holder {
        dash_style inside;
        holder *next;
    };
    dd_entry fields[2] = {{.name = "inside",
                           .size = sizeof(dash_style),
                           .sub_table = dash_style_fields,
                           .sub_count = std::size(dash_style_fields)}};
    fields[1] = {.name = "next",
                 .flags = dd_pointer | dd_chain,
                 .size = sizeof(holder),
                 .sub_table = fields,
                 .sub_count = 2,
                 .offset = offsetof(holder, next)};
    holder first = {}, second = {}, next = {};
    second.inside.mask = 2;
    EXPECT_EQ(ugc_diffstruct(&fields[1], &first, &second, 0, 0), 0);
    EXPECT_EQ(ugc_diffstruct(&fields[1], &first, &second, 1, 0), -2);
    second.inside.mask = 0;
    second.next = &next;
    EXPECT_EQ(ugc_diffstruct(&fields[1], &first, &second, 1, 0), 1);
    EXPECT_EQ(ugc_diffstruct(&fields[1], &first, &second, 1, 1), 0);
}

// Seen as the other kind, both would hold nothing but zeros.
TEST(RecordComparisons, TellSelectedRecordsOfDifferentKindsApart) {
    cage dry = {1, 0}, other = {1, 0};
    pond wet = {2, 0, nullptr};
    menagerie first = {.home = &dry}, same = {.home = &other}, second = {.home = &wet};
    EXPECT_EQ(ugc_diffstruct(&menagerie_record, &first, &same, 1, 0), 0);
    EXPECT_EQ(ugc_diffstruct(&menagerie_record, &first, &second, 1, 0), 1);
    EXPECT_EQ(ugc_diffstruct(&menagerie_record, &second, &first, 1, 0), 1);
}
