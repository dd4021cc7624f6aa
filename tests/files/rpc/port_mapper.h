// A port mapper for tests. Where the test may make a network of its own, it runs there, unseen by others; elsewhere the
// one of this machine serves, if it has one.
#pragma once
#include "files/system/spawn.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstring>
#include <net/if.h>
#include <netinet/in.h>
#include <rpc/pmap_clnt.h>
#include <sched.h>
#include <sys/ioctl.h>
#include <sys/mount.h>
#include <sys/wait.h>
#include <unistd.h>

inline bool port_mapper_answers() {
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return pmap_getport(&address, PMAPPROG, PMAPVERS, IPPROTO_TCP) != 0;
}

inline bool enter_own_network() {
    if (unshare(CLONE_NEWNET | CLONE_NEWNS) != 0) return false;
    if (mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0) return false;
    if (mount("none", "/run", "tmpfs", 0, nullptr) != 0) return false;
    ifreq loopback = {};
    std::strcpy(loopback.ifr_name, "lo");
    loopback.ifr_flags = IFF_UP;
    const int control = socket(AF_INET, SOCK_DGRAM, 0);
    const bool is_up = ioctl(control, SIOCSIFFLAGS, &loopback) == 0;
    close(control);
    return is_up;
}

// Runs work in a process that has a port mapper. False when there is none to be had.
template <class Work> bool with_port_mapper(Work work) {
    constexpr int nothing_done = 77;
    const pid_t child = spawn([&] {
        pid_t mapper = 0;
        if (enter_own_network()) {
            // It changes its user, so it would not die with this process if that should crash.
            const char *const arguments[] = {"timeout", "100", "rpcbind", "-f", nullptr};
            mapper =
                spawn([&] { return exec_program({.path = "timeout", .arguments = arguments, .searches_path = true}); });
            for (int tries = 0; tries < 100 && !port_mapper_answers(); tries++)
                usleep(10'000);
        }
        if (!port_mapper_answers()) return nothing_done;
        work();
        if (mapper) kill(mapper, SIGTERM);
        return int{testing::Test::HasFailure()};
    });
    int status;
    EXPECT_EQ(waitpid(child, &status, 0), child);
    if (status == W_EXITCODE(nothing_done, 0)) return false;
    EXPECT_EQ(status, 0);
    return true;
}
