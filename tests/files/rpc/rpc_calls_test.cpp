// The partners are real processes: this program again, in the role below, or a few lines of shell.
#include "files/rpc/rpc_calls.h"

#include "base/memory_checks.h"
#include "calculator.h"
#include "files/rpc/rpc_servers.h"
#include "files/rpc/rpc_waits.h"
#include "files/system/io.h"
#include "files/system/spawn.h"
#include "program_role.h"
#include "support/captured_output.h"
#include "support/expect_in_child.h"
#include "support/temporary_directory.h"

#include <gmock/gmock.h>

#include <unistd.h>
#include <vector>

using testing::HasSubstr;

namespace {

// The one server of channel 0, as its client sees it.
class RpcCalls : public testing::Test {
protected:
    RpcCalls() { setup_clientside_rpc(0, calculator<call_the_server>()); }
    ~RpcCalls() override {
        reset_client_handles(0);
        wait_for_children();
    }

    static rpc_server_row *start(const char *program = "/proc/self/exe", const char *text = "extra text") {
        const program_role role("Calculator");
        const int row = add_rpc_server(0, "", 0, rpc_generic_pipes, program, text);
        select_server(0, row);
        return &get_rpc_table_entry(0)->servers[row];
    }
};

outcome ask_server(int function, int number, const std::string &text = "") {
    return ask<call_the_server>(function, number, text);
}

} // namespace

TEST(DISABLED_RpcRole, Calculator) {
    EXPECT_EQ(set_up_started_server(calculator<call_the_client>()), "extra text");
    set_sd_trap_mem_errors();
    kov_svc_run(0);
}

TEST_F(RpcCalls, GoThereAndBack) {
    start();
    for (int number = 1; number < 4; number++) {
        const outcome result = ask_server(double_it, number, "ab");
        EXPECT_EQ(result.success, 1);
        EXPECT_EQ(result.number, 2 * number);
        EXPECT_EQ(result.text, "abab");
    }
    EXPECT_EQ(call_server(0, get_server_progid(), rpc_ping, nullptr, nullptr, 0), 1);
    EXPECT_EQ(call_server(0, get_server_progid(), -1, nullptr, nullptr, 0), 1);
}

TEST_F(RpcCalls, ReachTheServerThatTheyName) {
    rpc_server_row *first = start(), *second = start();
    EXPECT_NE(first->program, second->program);
    kill(first->process, SIGKILL);
    EXPECT_EQ(ask_server(double_it, 1).success, 1);
    select_server(0, 0);
    EXPECT_EQ(ask_server(double_it, 1).success, 0);
    EXPECT_EQ(start(), first); // its row is free again
    EXPECT_EQ(ask_server(double_it, 1).success, 1);
}

TEST_F(RpcCalls, GetTheResultAtOnceWhereTheTableSaysSo) {
    const rpc_callback_status direct[] = {{double_it, 1}};
    rpc_settings settings = calculator<call_the_server>();
    settings.callback_statuses = direct;
    setup_clientside_rpc(0, settings);
    start();
    EXPECT_EQ(ask_server(double_it, 21).number, 42);
    EXPECT_EQ(ask_server(call_back, double_it).number, 1);
}

// Both sides wait in turn, a hundred times each. What goes deeper is refused before anything is sent, so that the link
// stays of use.
TEST_F(RpcCalls, NestToTheLimit) {
    start();
    EXPECT_EQ(ask_server(descend, 3, "").number, 3);
    const outcome deepest = ask_server(descend, 199);
    EXPECT_EQ(deepest.number, 199);
    EXPECT_EQ(deepest.text, "bottom");
    EXPECT_EQ(printed_by([] { EXPECT_EQ(ask_server(descend, 250).number, 199); }),
              "kovdevprog: callback nesting too deep !\n");
    EXPECT_EQ(ask_server(double_it, 1).number, 2);
}

TEST_F(RpcCalls, FailWhenTheServerDoes) {
    const struct {
        int function, number;
        const char *message;
        bool goes_on;
    } cases[] = {
        {answer_nothing, 0, "userprog action function not loaded\n", true},
        {procedure_count, 0, "userprog dispatcher: invalid function id 10\n", true},
        {run_out_of_memory, 0, "Server recovery appears to be successful.\n", true},
        {die, 0, "", false},
        {call_back, kill_caller, "", false},
    };
    for (const auto &[function, number, message, goes_on] : cases) {
        const std::string output = printed_by([&] {
            rpc_server_row *server = start();
            EXPECT_EQ(ask_server(function, number, std::to_string(server->process)).success, 0);
            EXPECT_EQ(rpc_geterr(), goes_on ? rpc_no_answer : rpc_link_broken);
            EXPECT_EQ(ask_server(double_it, 1).success, goes_on);
            rpc_end_link(&server->link);
            EXPECT_EQ(waitpid(server->process, nullptr, 0), server->process); // by then it has printed
        });
        EXPECT_THAT(output, HasSubstr(message));
    }
    start("/no/such/program");
    EXPECT_EQ(ask_server(double_it, 1).success, 0);
    EXPECT_EQ(rpc_geterr(), rpc_link_broken);
}

// A server that reads part of the request, writes what its extra text says, and ends.
TEST_F(RpcCalls, FailWhenTheServerSendsNonsense) {
    temporary_directory dir;
    write_file("server", "#!/bin/sh\nhead -c 20 </dev/fd/$3 >/dev/null\nprintf \"$2\" >/dev/fd/$4\n");
    std::filesystem::permissions("server", std::filesystem::perms::owner_all);
    const std::string accepted = words({rpc_accepted, 0});
    const std::string answers[] = {
        "",
        words({5}),
        words({rpc_result_follows, die, 1, 0}),                           // of another procedure
        accepted,                                                         // and no result
        accepted + words({rpc_callback_return, rpc_result_follows, die}), // the same by callback
        accepted + words({rpc_callback_return, 0, double_it, 1, ~0u}),    // a text without end
        accepted + words({0x80001, 0, double_it, 1, 0}),                  // on a channel that isn't there
        accepted + words({0x80002, 0, 0, 0, 0, 0, 0x80002}),              // a request there
        accepted + words({double_it, 300}),                               // a host name that is too long
        accepted + words({double_it, 0, 0, 0, 0, 0, descend, 7, 0}),      // two different procedures
        accepted + words({double_it, 0, 0, 0, 0, 0, double_it, 7, 2000}), // a text that is too long
    };
    for (const std::string &answer : answers) {
        std::string escaped;
        for (const unsigned char byte : answer)
            escaped += {'\\', static_cast<char>('0' + byte / 64), static_cast<char>('0' + byte / 8 % 8),
                        static_cast<char>('0' + byte % 8)};
        start((dir / "server").c_str(), escaped.c_str());
        EXPECT_EQ(ask_server(double_it, 1).success, 0) << escaped;
        EXPECT_EQ(rpc_geterr(), rpc_link_broken) << escaped;
    }
}

TEST_F(RpcCalls, EndAServerWhenTheClientSendsNonsense) {
    const std::string messages[] = {
        "",
        words({double_it, 300}),
        words({double_it, 0, 0, 0, 0, 0, descend, 0, 7, 0}),
        words({double_it, 0, 0, 0, 0, 0, double_it, 0, 7, ~0u}),
        words({rpc_callback_return, 0, double_it, 7, 0}), // a result that nobody waits for
        words({0x80002, 0, 0, 0, 0, 0, 0x80002, 0, 7, 0}),
    };
    for (const std::string &message : messages) {
        int to_server[2], from_server[2];
        ASSERT_TRUE(open_pipe(to_server) && open_pipe(from_server));
        const program_role role("Calculator");
        const pid_t server = kovdevelop_spawn_server("/proc/self/exe", "extra text", 1, to_server[0], from_server[1]);
        EXPECT_TRUE(write_all(to_server[1], message.data(), message.size()));
        if (message.empty()) close(to_server[1]);
        int status;
        EXPECT_EQ(waitpid(server, &status, 0), server);
        EXPECT_EQ(WEXITSTATUS(status), 1) << testing::PrintToString(message);
        if (!message.empty()) close(to_server[1]);
        close(from_server[0]);
    }
}

// The end of the pipe tells the test that nobody is left who could write to it.
TEST_F(RpcCalls, LeaveNoServerWithoutItsClient) {
    for (const int last_function : {double_it, die}) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        expect_in_child([&] {
            start();
            ask_server(last_function == die ? call_back : double_it, last_function);
        });
        close(ends[1]);
        char byte;
        EXPECT_EQ(read_all(ends[0], &byte, 1), 0);
        close(ends[0]);
    }
}
