// A port mapper for tests. Where the test may make a network of its own, it runs there, unseen by others; elsewhere the
// one of this machine serves one test after the other, if it has one.
#pragma once
#include "files/system/spawn.h"

#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <net/if.h>
#include <netinet/in.h>
#include <optional>
#include <rpc/pmap_clnt.h>
#include <sched.h>
#include <sys/file.h>
#include <sys/ioctl.h>
#include <sys/mount.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

inline sockaddr_in address_of(const char *host) {
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = inet_addr(host);
    return address;
}

inline bool port_mapper_answers() {
    sockaddr_in address = address_of("127.0.0.1");
    return pmap_getport(&address, PMAPPROG, PMAPVERS, IPPROTO_TCP) != 0;
}

// There the process can play other machines, too: the loopback interface gets the address 10.1.2.1 besides its own, and
// then it takes and sends what has any address that begins with 10.1.2.
inline bool enter_own_network() {
    if (unshare(CLONE_NEWNET | CLONE_NEWNS) != 0) return false;
    if (mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0) return false;
    if (mount("none", "/run", "tmpfs", 0, nullptr) != 0) return false;
    const int control = socket(AF_INET, SOCK_DGRAM, 0);
    ifreq loopback = {};
    std::strcpy(loopback.ifr_name, "lo");
    loopback.ifr_flags = IFF_UP;
    bool is_up = ioctl(control, SIOCSIFFLAGS, &loopback) == 0;
    std::strcpy(loopback.ifr_name, "lo:1");
    for (const auto &[setting, value] : {std::pair{SIOCSIFADDR, "10.1.2.1"}, {SIOCSIFNETMASK, "255.255.255.0"}}) {
        const sockaddr_in address = address_of(value);
        std::memcpy(&loopback.ifr_addr, &address, sizeof address);
        is_up = is_up && ioctl(control, setting, &loopback) == 0;
    }
    close(control);
    return is_up;
}

// As long as this object lives, no other process of this program has one.
class turn {
public:
    turn() { flock(file, LOCK_EX); }
    turn(const turn &) = delete;
    turn &operator=(const turn &) = delete;
    ~turn() { flock(file, LOCK_UN); } // closing wouldn't do, for servers that live on have the file open too

private:
    const int file = open("/proc/self/exe", O_RDONLY | O_CLOEXEC);
};

// Runs work in a process that has a port mapper. False when there is none to be had.
template <class Work> bool with_port_mapper(Work work) {
    constexpr int nothing_done = 77;
    const pid_t child = spawn([&] {
        pid_t mapper = 0;
        std::optional<turn> at_shared_mapper;
        if (enter_own_network()) {
            // It changes its user, so it would not die with this process if that should crash.
            const char *const arguments[] = {"timeout", "100", "rpcbind", "-f", nullptr};
            mapper =
                spawn([&] { return exec_program({.path = "timeout", .arguments = arguments, .searches_path = true}); });
            for (int tries = 0; tries < 100 && !port_mapper_answers(); tries++)
                usleep(10'000);
        } else {
            at_shared_mapper.emplace();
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
