// Runs expectations in a process of their own. What they change in this program's state is gone afterwards.
#pragma once
#include "files/system/spawn.h"

#include <gtest/gtest.h>

#include <sys/wait.h>

template <class Work> void expect_in_child(Work work) {
    const pid_t child = spawn([&] {
        work();
        return int{testing::Test::HasFailure()};
    });
    int status;
    EXPECT_EQ(waitpid(child, &status, 0), child);
    EXPECT_EQ(status, 0);
}

// For tests that start programs which end by themselves: none may be left for the next test to wait for.
inline void wait_for_children() {
    while (wait(nullptr) > 0) {
    }
}
