#include "datafile/header/data_types.h"

#include "datafile/header/long_term_numbers.h"
#include "datafile/header/version_stamp.h"

#include <gtest/gtest.h>

TEST(DataTypes, AreFoundByNameCodeAndObject) {
    EXPECT_EQ(find_dtype("LINESTYLE"), 15);
    EXPECT_EQ(find_dtype("PART/BULK"), 1);
    EXPECT_EQ(find_dtype("DRFT_TABLE"), 28);
    EXPECT_STREQ(find_dname(28), "DRAW_TABLE");
    EXPECT_EQ(find_dname(29), nullptr);
    EXPECT_EQ(find_b_obj_type("UNKNOWN"), -3);
    EXPECT_STREQ(find_b_obj_name(162), "DRFT_TABLE");
    EXPECT_EQ(find_b_obj_name(-2), nullptr);
    EXPECT_EQ(find_ugc_type_from_db_type(341), 44);
    EXPECT_EQ(find_ugc_type_from_db_type(-2), -1);
    EXPECT_EQ(find_sub_class("DIEFACE"), 11);
    EXPECT_EQ(find_sub_class(""), -1);
    EXPECT_STREQ(find_sub_class_name(12), "");
}

TEST(DataTypes, HaveLongTermNumbers) {
    EXPECT_EQ(get_long_term_comp_num_out(15), 360);
    EXPECT_EQ(get_long_term_comp_num_in(35), 1);
    EXPECT_EQ(get_long_term_comp_num_in(39), 260);
    for (const int type : {0, 29, 48, 53})
        EXPECT_FALSE(has_long_term_comp_num(type));
}

TEST(VersionStamps, AreReadWrittenAndCompared) {
    struct {
        const char *first, *second;
        int order;
    } const cases[] = {
        {"release!3.7", "release!5.6", 1}, // one name: only the minor versions count
        {"release!3.7", "other!5.6", -1},  {"3.7", "5.6", -1}, {"3.7", "3.7", 0}, {"a!b!2.1", "1.9", 1},
    };
    for (const auto &c : cases) {
        vers_stamp first, second;
        char text[100];
        EXPECT_EQ(parse_vers_stamp_str(c.first, &first), 1) << c.first;
        EXPECT_EQ(parse_vers_stamp_str(c.second, &second), 1) << c.second;
        EXPECT_STREQ(write_vers_stamp_str(text, &first), c.first);
        EXPECT_EQ(compare_vers_stamp(&first, &second), c.order) << c.first << " " << c.second;
    }
    vers_stamp stamp;
    EXPECT_EQ(parse_vers_stamp_str("7", &stamp), 0);
    EXPECT_EQ(is_null_vers_stamp(&stamp), 1);
}
