// The partners are real processes: this program again, in a role below, or a few lines of shell.
#include "files/channel/partner_process.h"

#include "files/system/io.h"
#include "files/system/spawn.h"
#include "support/captured_output.h"
#include "support/expect_in_child.h"
#include "support/leaks.h"

#include <gmock/gmock.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <string>
#include <sys/wait.h>

using testing::AnyOf;

namespace {

constexpr int big = 1'000'000; // more than a pipe holds

// What the packet holds; nothing when there is none.
std::string next_packet(kov_process *partner) {
    std::string packet(big, '\0');
    int count = 0;
    kov_process_get(partner, packet.data(), big, 1, &count);
    packet.resize(count);
    return packet;
}

int send(kov_process *partner, const std::string &text) {
    return kov_process_put(partner, text.data(), static_cast<int>(text.size()), nullptr);
}

kov_process *start(std::initializer_list<const char *> arguments) {
    kov_process *partner;
    EXPECT_EQ(kov_process_spawn(&partner, static_cast<int>(arguments.size()), arguments.begin()), kov_process_ok);
    return partner;
}

kov_process *start_role(const char *name) {
    const std::string filter = std::string("--gtest_filter=DISABLED_PartnerRole.") + name;
    return start({"/proc/self/exe", filter.c_str(), "--gtest_also_run_disabled_tests", "--gtest_brief=1"});
}

// The script reads from $in and writes to $out.
kov_process *start_script(const std::string &script) {
    const std::string ends = "eval ends=\\$KovP_$(printf %08x $$)\n"
                             "in=/dev/fd/$((0x${ends%_*})) out=/dev/fd/$((0x${ends#*_}))\n";
    return start({"/bin/sh", "-c", (ends + script).c_str()});
}

// Waits for a status, and returns the last one that it saw.
int await_status(int wanted, kov_process *partner) {
    int status = kov_process_status(partner);
    for (int tries = 0; tries < 1000 && status != wanted; tries++, usleep(10'000))
        status = kov_process_status(partner);
    return status;
}

int open_descriptors() {
    const std::filesystem::directory_iterator all("/proc/self/fd");
    return static_cast<int>(std::distance(begin(all), end(all)));
}

class PartnerProcess : public testing::Test {
protected:
    // A partner may end long after its handle is freed. Other tests wait for any child of this process: they must not
    // meet it.
    void TearDown() override {
        while (wait(nullptr) > 0) {
        }
    }
};

} // namespace

// Sends every packet back until the parent leaves.
TEST(DISABLED_PartnerRole, Echo) {
    kov_process *parent;
    ASSERT_EQ(kov_process_init(&parent), kov_process_ok);
    for (std::string packet = next_packet(parent); !packet.empty(); packet = next_packet(parent))
        EXPECT_EQ(send(parent, packet), kov_process_ok);
    kept(parent); // it can't leave before its parent
}

// Tells what it sees when the parent is gone.
TEST(DISABLED_PartnerRole, Orphan) {
    kov_process *parent;
    ASSERT_EQ(kov_process_init(&parent), kov_process_ok);
    send(parent, "ready");
    char buffer[20];
    std::printf("status %d, ", await_status(kov_process_partner_gone, parent));
    std::printf("get %d, ", kov_process_get(parent, buffer, sizeof buffer, 1, nullptr));
    std::printf("free %d.", kov_process_free(parent));
}

TEST_F(PartnerProcess, PacketsGoThereAndBack) {
    kov_process *partner = start_role("Echo");
    std::string large(big, '\0');
    for (int i = 0; i < big; i++)
        large[i] = static_cast<char>(i % 251);
    for (const std::string &packet : {std::string("!app!a@b!!"), std::string("\0\n\xff", 3), large, std::string("x")}) {
        EXPECT_EQ(send(partner, packet), kov_process_ok);
        EXPECT_TRUE(next_packet(partner) == packet) << packet.size() << " bytes";
    }
    EXPECT_EQ(kov_process_free(partner), kov_process_ok);
}

TEST_F(PartnerProcess, AShellScriptCanBeThePartner) {
    kov_process *partner = start_script("exec cat <$in >$out");
    for (const char *packet : {"one", "two"})
        send(partner, packet);
    EXPECT_EQ(next_packet(partner), "one");
    EXPECT_EQ(next_packet(partner), "two");
    kov_process_free(partner);
}

TEST_F(PartnerProcess, AShellScriptCanBeTheParent) {
    const std::string command = "printf '\\005\\000\\000\\000hello' | sh -c '"
                                "export KovP_$(printf %08x $$)=00000007_00000008; exec \"" +
                                std::filesystem::read_symlink("/proc/self/exe").string() +
                                "\" --gtest_filter=*PartnerRole.Echo --gtest_also_run_disabled_tests"
                                "' 7<&0 8>&1 >/dev/null";
    std::FILE *output = popen(command.c_str(), "r");
    char packet[20];
    EXPECT_EQ(std::string(packet, std::fread(packet, 1, sizeof packet, output)), std::string("\5\0\0\0hello", 9));
    EXPECT_EQ(pclose(output), 0);
}

TEST_F(PartnerProcess, PacketsComeWholeHoweverManyAreWaiting) {
    kov_process *partner = start_script("exec cat <$in >$out");
    for (int length = 1; length <= 300; length++)
        send(partner, std::string(length, 'x'));
    for (int length = 1; length <= 300; length++)
        EXPECT_EQ(next_packet(partner).size(), length);
    kov_process_free(partner);
}

TEST_F(PartnerProcess, APacketLongerThanTheBufferComesInPieces) {
    kov_process *partner = start_script("exec cat <$in >$out");
    char buffer[256];
    int count = -7;
    EXPECT_EQ(kov_process_get(partner, buffer, sizeof buffer, 0, &count), kov_process_nothing_sent);
    EXPECT_EQ(count, 0);
    EXPECT_EQ(kov_process_status(partner), kov_process_nothing_sent);

    send(partner, std::string(300, 'x'));
    EXPECT_EQ(await_status(kov_process_data_waiting, partner), kov_process_data_waiting);
    EXPECT_EQ(kov_process_get(partner, buffer, sizeof buffer, 0, &count), kov_process_ok);
    EXPECT_EQ(count, 256);
    EXPECT_EQ(kov_process_status(partner), kov_process_data_waiting);
    EXPECT_EQ(kov_process_get(partner, buffer, sizeof buffer, 0, &count), kov_process_ok);
    EXPECT_EQ(count, 44);
    EXPECT_EQ(kov_process_status(partner), kov_process_nothing_sent);

    EXPECT_EQ(kov_process_put(partner, "", 0, nullptr), kov_process_ok);
    EXPECT_EQ(kov_process_get(partner, buffer, sizeof buffer, 1, &count), kov_process_ok);
    EXPECT_EQ(count, 0);
    kov_process_free(partner);
}

TEST_F(PartnerProcess, HalfAPacketHoldsUpNobodyWhoDoesNotWait) {
    kov_process *partner =
        start_script("printf '\\005\\000' >$out; head -c 5 <$in >/dev/null; printf '\\000\\000he' >$out;"
                     "head -c 5 <$in >/dev/null; printf 'llo' >$out; read end <$in");
    char buffer[20];
    int count;
    for (int half = 0; half < 2; half++) {
        EXPECT_EQ(await_status(kov_process_data_waiting, partner), kov_process_data_waiting);
        EXPECT_EQ(kov_process_get(partner, buffer, sizeof buffer, 0, &count), kov_process_nothing_sent);
        EXPECT_EQ(count, 0);
        send(partner, "x");
    }
    int code;
    while ((code = kov_process_get(partner, buffer, sizeof buffer, 0, &count)) == kov_process_nothing_sent)
        usleep(1000);
    EXPECT_EQ(code, kov_process_ok);
    EXPECT_EQ(std::string(buffer, count), "hello");
    EXPECT_EQ(kov_process_get(partner, buffer, sizeof buffer, 0, &count), kov_process_nothing_sent);
    kov_process_free(partner);
}

// What a partner writes before it dies, and how the reads of it end.
TEST_F(PartnerProcess, DamagedPacketsEndInAnError) {
    const auto broken = AnyOf(kov_process_no_channel, kov_process_partner_gone); // it may still be on its way out
    const struct {
        const char *bytes;
        int length;
        testing::Matcher<int> end;
    } cases[] = {
        {"", 0, kov_process_dependent_error},
        {"\\012\\000", 0, kov_process_dependent_error},
        {"\\012\\000\\000\\000", 0, broken},
        {"\\012\\000\\000\\000half", 4, broken},
        {"\\377\\377\\377\\177much", 4, broken},
        {"\\377\\377\\377\\377\\002\\000\\000\\000ok", 2, kov_process_dependent_error}, // a negative length is none
    };
    for (const auto &[bytes, length, end] : cases) {
        kov_process *partner = start_script(std::string("sleep 0.05; printf '") + bytes + "' >$out");
        char buffer[100];
        int total = 0, count = 0, code;
        while ((code = kov_process_get(partner, buffer, sizeof buffer, 1, &count)) == kov_process_ok)
            total += count;
        EXPECT_THAT(code, end) << bytes;
        EXPECT_EQ(total, length) << bytes;
        EXPECT_EQ(count, 0) << bytes;
        kov_process_free(partner);
    }
}

TEST_F(PartnerProcess, WritingToAPartnerThatHasGoneIsAnErrorAndNoSignal) {
    const auto usual = std::signal(SIGPIPE, SIG_DFL);
    kov_process *partner = start({"/bin/true"});
    EXPECT_EQ(await_status(kov_process_partner_gone, partner), kov_process_partner_gone);
    EXPECT_EQ(send(partner, "anybody there?"), kov_process_no_channel);
    kov_process_free(partner);

    partner = start({"/bin/true"});
    int code = kov_process_ok, count = -7;
    const std::string errors = reported_by([&] {
        while (code == kov_process_ok)
            code = kov_process_put(partner, "x", 1, &count);
    });
    EXPECT_THAT(code, AnyOf(kov_process_no_channel, kov_process_partner_gone));
    EXPECT_EQ(count, 0);
    EXPECT_EQ(errors, "Error: System error.\nBroken pipe\n");
    kov_process_free(partner);
    EXPECT_EQ(std::signal(SIGPIPE, usual), SIG_DFL);
}

TEST_F(PartnerProcess, AProgramThatCannotStartIsAPartnerThatHasGone) {
    kov_process *partner = nullptr;
    const std::string errors = reported_by([&] {
        partner = start({"/no/such/program"});
        EXPECT_EQ(next_packet(partner), "");
    });
    EXPECT_EQ(errors, "Cannot exec /no/such/program - No such file or directory\n");
    EXPECT_EQ(await_status(kov_process_partner_gone, partner), kov_process_partner_gone);
    kov_process_free(partner);
}

TEST_F(PartnerProcess, SignalsDoNotEndAWait) {
    static int alarms;
    struct sigaction count = {}, usual; // without SA_RESTART: system calls end
    count.sa_handler = [](int) { alarms++; };
    sigaction(SIGALRM, &count, &usual);
    kov_process *partner = start_script("sleep 0.3; printf '\\001\\000\\000\\000x' >$out");
    ualarm(20'000, 20'000);
    EXPECT_EQ(next_packet(partner), "x");
    ualarm(0, 0);
    EXPECT_GT(alarms, 3);
    sigaction(SIGALRM, &usual, nullptr);
    kov_process_free(partner);
}

TEST_F(PartnerProcess, OtherChildrenKeepTheirExitStatus) {
    kov_process *partner = start({"/bin/true"});
    const pid_t other = spawn([] { return 7; });
    siginfo_t ended;
    waitid(P_PID, other, &ended, WEXITED | WNOWAIT);
    EXPECT_EQ(await_status(kov_process_partner_gone, partner), kov_process_partner_gone);
    int status;
    EXPECT_EQ(waitpid(other, &status, 0), other);
    EXPECT_EQ(WEXITSTATUS(status), 7);
    kov_process_free(partner);
}

TEST_F(PartnerProcess, AnAbandonedPartnerEndsAndLeavesNothingBehind) {
    expect_in_child([] { // which has no other children
        const int descriptors = open_descriptors();
        kov_process_free(start_role("Echo"));
        siginfo_t ended;
        EXPECT_EQ(waitid(P_ALL, 0, &ended, WEXITED | WNOWAIT), 0);

        kov_process *next = start({"/bin/true"});
        EXPECT_EQ(await_status(kov_process_partner_gone, next), kov_process_partner_gone);
        kov_process_free(next);
        EXPECT_EQ(waitid(P_ALL, 0, &ended, WEXITED | WNOWAIT), -1) << "a child is left";
        EXPECT_EQ(open_descriptors(), descriptors);
    });
}

TEST_F(PartnerProcess, AChildNoticesThatItsParentHasGone) {
    int ends[2];
    ASSERT_TRUE(open_pipe(ends));
    const pid_t parent = spawn([&] {
        dup2(ends[1], STDOUT_FILENO);
        return next_packet(start_role("Orphan")) == "ready" ? 0 : 1;
    });
    int status;
    waitpid(parent, &status, 0);
    EXPECT_EQ(status, 0);
    close(ends[1]);
    char output[1000];
    const std::string seen(output, read_all(ends[0], output, sizeof output));
    close(ends[0]);
    EXPECT_THAT(seen, testing::HasSubstr("status 1002, get 1002, free 0."));
}

TEST_F(PartnerProcess, OnlyAProgramThatWasSpawnedCanAttach) {
    expect_in_child([] {
        kov_process *parent;
        EXPECT_EQ(kov_process_init(&parent), kov_process_not_spawned);
        EXPECT_EQ(parent, nullptr);
        EXPECT_EQ(kov_process_init(&parent), kov_process_second_init);
    });
}

TEST_F(PartnerProcess, AChildStaysAttachedWhileItsParentLives) {
    int to_child[2], to_parent[2];
    ASSERT_TRUE(open_pipe(to_child) && open_pipe(to_parent));
    expect_in_child([&] {
        char name[20], value[20];
        std::snprintf(name, sizeof name, "KovP_%08x", getpid());
        std::snprintf(value, sizeof value, "%08x_%08x", to_child[0], to_parent[1]);
        setenv(name, value, 1);
        kov_process *parent;
        EXPECT_EQ(kov_process_init(&parent), kov_process_ok);
        EXPECT_EQ(kov_process_free(parent), kov_process_parent_alive);
        EXPECT_EQ(send(parent, "still here"), kov_process_ok);
    });
    char packet[20];
    EXPECT_EQ(read(to_parent[0], packet, sizeof packet), 14);
    for (const int end : {to_child[0], to_child[1], to_parent[0], to_parent[1]})
        close(end);
}

TEST_F(PartnerProcess, DescriptorsThatAreNotOpenMakeNoChannel) {
    expect_in_child([] {
        char name[20];
        std::snprintf(name, sizeof name, "KovP_%08x", getpid());
        setenv(name, "0000fff0_0000fff1", 1);
        kov_process *parent;
        EXPECT_EQ(kov_process_init(&parent), kov_process_dependent_error);
        EXPECT_EQ(parent, nullptr);
    });
}

TEST_F(PartnerProcess, BadArgumentsAreRefused) {
    char buffer[4] = {};
    EXPECT_EQ(kov_process_put(nullptr, buffer, 4, nullptr), kov_process_bad_parameter);
    EXPECT_EQ(kov_process_get(nullptr, buffer, 4, 1, nullptr), kov_process_bad_parameter);
    EXPECT_EQ(kov_process_status(nullptr), kov_process_bad_parameter);
    EXPECT_EQ(kov_process_free(nullptr), kov_process_bad_parameter);

    kov_process *partner;
    EXPECT_EQ(kov_process_spawn(&partner, 0, nullptr), kov_process_bad_parameter);
    partner = start({"/bin/true"});
    EXPECT_EQ(kov_process_put(partner, nullptr, 4, nullptr), kov_process_bad_parameter);
    EXPECT_EQ(kov_process_put(partner, buffer, -4, nullptr), kov_process_bad_parameter);
    EXPECT_EQ(kov_process_get(partner, nullptr, 4, 1, nullptr), kov_process_bad_parameter);
    EXPECT_EQ(kov_process_get(partner, buffer, 0, 1, nullptr), kov_process_bad_parameter);
    kov_process_free(partner);
}

TEST_F(PartnerProcess, EveryCodeHasAText) {
    EXPECT_STREQ(kov_process_errstr(kov_process_partner_gone), "The communication partner has exited");
    EXPECT_STREQ(kov_process_errstr(77), "Unknown error code 77");
}
