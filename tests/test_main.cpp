// The main program of every subsystem's tests.
#include "base/slot_pools.h"
#include "support/environment_setting.h"
#include "support/leaks.h"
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

// Processes that tests start are not checked: they may end anywhere.
static bool tests_have_ended = false;
extern "C" int __lsan_is_turned_off() {
    return !tests_have_ended;
}

// The memory switches of the environment make arrays and blocks move at nearly every growth, so that stale pointers
// show.
int main(int argc, char **argv) {
    testing::InitGoogleMock(&argc, argv);
    set_usual_environment();
    init_clump_params();
    const int result = RUN_ALL_TESTS();
    tests_have_ended = true;
    __lsan_do_leak_check(); // while everything that holds blocks is still there
    return result;
}
