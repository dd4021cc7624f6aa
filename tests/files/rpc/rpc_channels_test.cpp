#include "files/rpc/rpc_channels.h"

#include "calculator.h"
#include "files/rpc/rpc_servers.h"
#include "files/rpc/rpc_setup.h"
#include "files/rpc/rpc_waits.h"
#include "program_role.h"
#include "support/captured_output.h"
#include "support/environment_setting.h"
#include "support/expect_in_child.h"

#include <string>
#include <sys/wait.h>

TEST(RpcChannels, AreNine) {
    EXPECT_NE(get_rpc_table_entry(8), nullptr);
    for (const int channel : {-1, 9})
        EXPECT_EQ(get_rpc_table_entry(channel), nullptr);
}

// The extra text says what the time-out is before and after it is set to 100 seconds.
TEST(DISABLED_RpcRole, Waiter) {
    const std::string seconds = set_up_started_server(calculator<call_the_client>());
    const auto before = rpc_timeout().tv_sec;
    rpc_set_timeout(100);
    EXPECT_EQ(std::to_string(before) + " " + std::to_string(rpc_timeout().tv_sec), seconds);
}

TEST(RpcChannels, TakeTheirTimeoutFromTheEnvironmentFirst) {
    const program_role role("Waiter");
    setup_clientside_rpc(0, calculator<call_the_server>());
    for (const auto &[environment, seconds] : {std::pair{"30", "30 30"}, {"", "2000 100"}, {"soon", "2000 100"}}) {
        const environment_setting setting("RPC_TIMEOUT", environment);
        const int row = add_rpc_server(0, "", 0, rpc_generic_pipes, this_program, seconds);
        int status;
        waitpid(get_rpc_table_entry(0)->servers[row].process, &status, 0);
        EXPECT_EQ(status, 0) << environment;
    }
    reset_client_handles(0);
}

TEST(RpcChannels, HaveRoomForTenServers) {
    setup_clientside_rpc(0, calculator<call_the_server>());
    const auto add = [](int generic_comm_type) { return add_rpc_server(0, "", 0, generic_comm_type, "/bin/true", ""); };
    for (int row = 0; row < rpc_most_servers; row++)
        EXPECT_EQ(add(rpc_generic_pipes), row);
    EXPECT_EQ(printed_by([&] { EXPECT_EQ(add(rpc_generic_pipes), -1); }),
              "an RPC channel has room for 10 servers only\n");

    remove_rpc_server(&get_rpc_table_entry(0)->servers[3]);
    EXPECT_EQ(printed_by([&] { EXPECT_EQ(add(rpc_generic_other), -1); }),
              "selected communication type not supported\n");
    EXPECT_EQ(add(rpc_generic_pipes), 3);
    reset_client_handles(0);
    wait_for_children();
}

TEST(RpcChannels, ServeDescriptorsInTurn) {
    pollfd descriptors[] = {{9, POLLIN, POLLIN}, {7, POLLIN, 0}, {5, POLLIN, POLLIN}};
    for (const auto &[last_served, next] : {std::pair{-1, 5}, {5, 9}, {7, 9}, {9, 5}})
        EXPECT_EQ(elevator_adjust_readfds(descriptors, last_served)->fd, next);
}
