// The main program of every subsystem's tests. The memory switches of the environment make arrays and blocks move at
// nearly every growth, so that stale pointers show.
#include "base/slot_pools.h"

#include <gmock/gmock.h>

int main(int argc, char **argv) {
    testing::InitGoogleMock(&argc, argv);
    init_clump_params();
    return RUN_ALL_TESTS();
}
