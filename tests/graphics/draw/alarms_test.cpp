#include "graphics/alarms.h"

#include <gmock/gmock.h>

#include <vector>

static std::vector<int> rung;

static int ring(int value) {
    rung.push_back(value);
    return 0;
}
static int ring_again(int value) {
    kov_set_alarm(0, ring, value + 1);
    kov_check_alarm();
    return ring(value);
}

TEST(Alarms, RingOnceWhenTheyAreDue) {
    rung.clear();
    kov_set_alarm(0, ring, 1);
    kov_set_alarm(1000, ring, 2);
    kov_set_alarm(0, ring, 3);
    kov_check_alarm();
    kov_check_alarm();
    EXPECT_THAT(rung, testing::ElementsAre(3, 1));
}

TEST(Alarms, MaySetOthersAndLookForThem) {
    rung.clear();
    kov_set_alarm(0, ring_again, 10);
    kov_check_alarm();
    EXPECT_THAT(rung, testing::ElementsAre(11, 10));
}
