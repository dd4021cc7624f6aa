// The main program of every subsystem's tests.
#include "base/slot_pools.h"
#include "support/environment_setting.h"
#include "support/source_path.h"

#include <gmock/gmock.h>

#include <sys/stat.h>

std::string source_path(const std::string &path) {
    return SOURCE_DIRECTORY "/" + path;
}

// The same for everybody who runs the tests. Those that need something else set it themselves.
static void set_usual_environment() {
    set_lang("C.UTF-8");
    umask(022);
}

// The memory switches of the environment make arrays and blocks move at nearly every growth, so that stale pointers
// show.
int main(int argc, char **argv) {
    testing::InitGoogleMock(&argc, argv);
    set_usual_environment();
    init_clump_params();
    return RUN_ALL_TESTS();
}
