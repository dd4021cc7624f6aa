#include "files/rpc/rpc_crash.h"

#include "files/system/spawn.h"
#include "support/captured_output.h"

#include <cstdio>
#include <sys/wait.h>

namespace {

// How a process ends that gets the signal.
template <class Work> int end_of_process(Work work) {
    int status;
    waitpid(spawn([&]() -> int {
                work();
                return 99;
            }),
            &status, 0);
    return status;
}

} // namespace

TEST(RpcCrash, CleansUpInTheServerAndNotInItsChildren) {
    const std::string output = printed_by([] {
        EXPECT_EQ(end_of_process([] {
                      setup_crash_cleanup_function([](int sig) { std::printf("first %d", sig); });
                      setup_crash_cleanup_function([](int) { std::printf("second, "); });
                      rpc_arm_crash_handler();
                      EXPECT_EQ(end_of_process([] { raise(SIGTERM); }), SIGTERM);
                      raise(SIGTERM);
                  }),
                  0);
    });
    EXPECT_EQ(output, "second, first 15");
}
