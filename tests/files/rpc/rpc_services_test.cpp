// Servers and clients that find each other through the port mapper.
#include "files/rpc/rpc_services.h"

#include "calculator.h"
#include "files/rpc/rpc_dispatch.h"
#include "files/rpc/rpc_forked_requests.h"
#include "files/rpc/rpc_servers.h"
#include "files/rpc/rpc_setup.h"
#include "files/rpc/rpc_waits.h"
#include "files/system/io.h"
#include "port_mapper.h"
#include "support/captured_output.h"

#include <vector>

namespace {

outcome ask_server(int function, int number, const std::string &text = "") {
    return ask<call_the_server>(function, number, text);
}

struct running_server {
    pid_t process;
    int program;
};

void do_nothing() {}

// A process that serves channel 0, after some preparation.
template <class Work = void (*)()>
running_server start_server(Work prepare = do_nothing, const rpc_settings &settings = calculator<call_the_client>()) {
    reset_clientside_rpc(0); // what this process has registered is not the server's to end
    int ends[2];
    open_pipe(ends);
    running_server server = {};
    server.process = spawn([&]() -> int {
        EXPECT_EQ(setup_serverside_rpc(0, settings, rpc_any_program, -1, -1, rpc_generic_tcp), 1);
        prepare();
        write_all(ends[1], &get_rpc_table_entry(0)->program, sizeof(int));
        kov_svc_run(0);
    });
    read_all(ends[0], &server.program, sizeof(int));
    return server;
}

void connect_to(const running_server &server) {
    setup_clientside_rpc(0, calculator<call_the_server>());
    EXPECT_EQ(add_rpc_server(0, "", server.program, rpc_generic_tcp, "", ""), 0);
}

int end_of(pid_t process) {
    int status;
    EXPECT_EQ(waitpid(process, &status, 0), process);
    return status;
}

} // namespace

#define SKIP_WITHOUT_PORT_MAPPER(is_tested)                                                                            \
    if (!(is_tested)) GTEST_SKIP() << "there is no port mapper"

TEST(RpcServices, CallEachOther) {
    const bool is_tested = with_port_mapper([] {
        const running_server server = start_server();
        EXPECT_GE(server.program, 0x40000000);
        connect_to(server);
        const outcome result = ask_server(double_it, 21, "ab");
        EXPECT_EQ(result.success, 1);
        EXPECT_EQ(result.number, 42);
        EXPECT_EQ(result.text, "abab");
        EXPECT_EQ(ask_server(descend, 20).number, 20);
        EXPECT_EQ(call_server(0, server.program, rpc_ping, nullptr, nullptr, 0), 1);
        kill(server.process, SIGKILL);
    });
    SKIP_WITHOUT_PORT_MAPPER(is_tested);
}

// While the server waits for one client it serves the others, and results come in any order.
TEST(RpcServices, KeepTheirClientsApart) {
    const bool is_tested = with_port_mapper([] {
        const running_server server = start_server();
        std::vector<pid_t> clients;
        for (const char *name : {"a", "b", "c", "d"})
            clients.push_back(spawn([&] {
                connect_to(server);
                for (int depth = 1; depth < 30; depth++) {
                    const outcome result = ask_server(call_back, double_it, name);
                    EXPECT_EQ(result.success, 1);
                    EXPECT_EQ(result.text, std::string(name) + name);
                }
                reset_clientside_rpc(0);
                return int{testing::Test::HasFailure()};
            }));
        for (const pid_t client : clients)
            EXPECT_EQ(end_of(client), 0);
        kill(server.process, SIGKILL);
    });
    SKIP_WITHOUT_PORT_MAPPER(is_tested);
}

TEST(RpcServices, TellWhenTheyDie) {
    const struct {
        int signal, status, error;
    } endings[] = {
        {SIGSEGV, SIGABRT, rpc_no_answer},
        {SIGTERM, W_EXITCODE(0, 0), rpc_no_answer},
        {SIGKILL, SIGKILL, rpc_link_broken},
    };
    const bool is_tested = with_port_mapper([&] {
        for (const auto &[signal, expected_status, error] : endings) {
            // What a request in the middle leaves behind is no leak to report.
            const running_server server = start_server([] { std::atexit([] { std::_Exit(0); }); });
            connect_to(server);
            EXPECT_EQ(ask_server(die, signal).success, 0);
            EXPECT_EQ(rpc_geterr(), error);
            EXPECT_EQ(end_of(server.process), expected_status);
        }
    });
    SKIP_WITHOUT_PORT_MAPPER(is_tested);
}

TEST(RpcServices, OutliveTheirClients) {
    const bool is_tested = with_port_mapper([] {
        const running_server server = start_server();
        const pid_t client = spawn([&] {
            connect_to(server);
            ask_server(call_back, die);
            return 1;
        });
        EXPECT_EQ(end_of(client), 0);
        connect_to(server);
        EXPECT_EQ(ask_server(double_it, 21).number, 42);
        kill(server.process, SIGKILL);
    });
    SKIP_WITHOUT_PORT_MAPPER(is_tested);
}

TEST(RpcServices, RefuseCallsWhileTheyWaitForTheirClientIfTheyAreToldTo) {
    const bool is_tested = with_port_mapper([] {
        const running_server server = start_server([] { rpc_set_block_in_calls(1); });
        connect_to(server);
        EXPECT_EQ(ask_server(descend, 5).number, 1); // the client's own call is refused
        EXPECT_EQ(rpc_geterr(), rpc_call_refused);
        kill(server.process, SIGKILL);
    });
    SKIP_WITHOUT_PORT_MAPPER(is_tested);
}

TEST(RpcServices, EndWhenTheirClientSaysSo) {
    const bool is_tested = with_port_mapper([] {
        const running_server server = start_server([] {
            set_user_terminate_func([](int, SVCXPRT *, int) {
                disconnect_forever();
                std::_Exit(7);
            });
        });
        connect_to(server);
        EXPECT_EQ(call_server(0, server.program, rpc_disconnect, nullptr, nullptr, 0), 1);
        EXPECT_EQ(end_of(server.process), W_EXITCODE(7, 0));
        EXPECT_EQ(rpc_client_create("", server.program, rpc_service_version), nullptr);
        EXPECT_EQ(rpc_createerr.cf_stat, RPC_PROGNOTREGISTERED);
    });
    SKIP_WITHOUT_PORT_MAPPER(is_tested);
}

// Null where the process can't play other machines.
static CLIENT *connect_from(const char *host, const running_server &server) {
    sockaddr_in own = address_of(host), other = address_of("10.1.2.1");
    int socket = ::socket(AF_INET, SOCK_STREAM, 0);
    if (bind(socket, reinterpret_cast<sockaddr *>(&own), sizeof own) != 0) return nullptr;
    other.sin_port = htons(pmap_getport(&other, server.program, rpc_service_version, IPPROTO_TCP));
    EXPECT_EQ(connect(socket, reinterpret_cast<sockaddr *>(&other), sizeof other), 0);
    return clnttcp_create(&other, server.program, rpc_service_version, &socket, 0, 0);
}

TEST(RpcServices, AreEndedByTheirClientsOnly) {
    const bool is_tested = with_port_mapper([] {
        const running_server server =
            start_server([] { set_user_terminate_func([](int, SVCXPRT *, int) { std::_Exit(7); }); });
        const auto disconnect = [](CLIENT *client) {
            return rpc_call_service(client, rpc_disconnect, rpc_no_record, nullptr, rpc_no_record, nullptr);
        };
        char host[] = "10.1.2.3", text[] = "ab";
        CLIENT *client = connect_from(host, server);
        if (!client) {
            kill(server.process, SIGKILL);
            return;
        }
        EXPECT_EQ(disconnect(client), RPC_AUTHERROR);

        message sent = {21, text};
        rpc_request request = {{host, 0, 0, 0, rpc_reply_directly}, double_it, double_it, &sent, {}, false};
        message received = {};
        rpc_reply reply = {0, double_it, &received};
        setup_clientside_rpc(0, calculator<call_the_server>());
        EXPECT_EQ(rpc_call_service(client, double_it, rpc_library_coder(xdr_client_to_server_in), &request,
                                   rpc_library_coder(xdr_client_to_server_out), &reply),
                  RPC_SUCCESS);
        EXPECT_EQ(received.number, 42);
        disconnect(client);
        EXPECT_EQ(end_of(server.process), W_EXITCODE(7, 0));
    });
    SKIP_WITHOUT_PORT_MAPPER(is_tested);
}

// Other users of the machine

namespace {

constexpr uid_t somebody = 12345;

// The server has another user try to answer in its place. Replies with 0 when he was refused.
rpc_reply *let_somebody_answer(rpc_request *request) {
    const pid_t stranger = spawn([request] {
        if (setuid(somebody) != 0) return 1;
        CLIENT *client = create_client_callback_handle(&request->callback);
        return int{rpc_call_service(client, static_cast<int>(request->callback.procedure), rpc_no_record, nullptr,
                                    rpc_no_record, nullptr) != RPC_AUTHERROR};
    });
    return reply_with(end_of(stranger), "");
}

} // namespace

TEST(RpcServices, ListenToNoOtherUserOfTheirMachine) {
    if (geteuid() != 0) GTEST_SKIP() << "only the superuser can be somebody else";
    static const rpc_procedure procedures[] = {{}, {}, {let_somebody_answer, {}}};
    rpc_settings settings = calculator<call_the_client>();
    settings.procedures = procedures;
    settings.procedure_count = 3;
    const bool is_tested = with_port_mapper([&] {
        const auto end = [](int, SVCXPRT *, int) {
            disconnect_forever();
            std::_Exit(7);
        };
        const running_server server = start_server([=] { set_user_terminate_func(end); }, settings);
        connect_to(server);
        const outcome result = ask_server(2, 0);
        EXPECT_EQ(result.success, 1);
        EXPECT_EQ(result.number, 0);

        const pid_t stranger = spawn([&] {
            if (setuid(somebody) != 0) return 1;
            CLIENT *client = rpc_client_create("", server.program, rpc_service_version);
            return int{rpc_call_service(client, rpc_disconnect, rpc_no_record, nullptr, rpc_no_record, nullptr) !=
                       RPC_AUTHERROR};
        });
        EXPECT_EQ(end_of(stranger), 0);
        EXPECT_EQ(call_server(0, server.program, rpc_disconnect, nullptr, nullptr, 0), 1);
        EXPECT_EQ(end_of(server.process), W_EXITCODE(7, 0));
    });
    SKIP_WITHOUT_PORT_MAPPER(is_tested);
}

TEST(RpcServices, AnswerWhoCalledThemWhoeverRunsThem) {
    if (geteuid() != 0) GTEST_SKIP() << "only the superuser can be somebody else";
    const bool is_tested = with_port_mapper([&] {
        const running_server server = start_server([] { EXPECT_EQ(setuid(somebody), 0); });
        const pid_t client = spawn([&] {
            if (setuid(somebody + 1) != 0) return 1;
            connect_to(server);
            return int{ask_server(descend, 20).number != 20};
        });
        EXPECT_EQ(end_of(client), 0);
        kill(server.process, SIGKILL);
    });
    SKIP_WITHOUT_PORT_MAPPER(is_tested);
}

TEST(RpcServices, TakeOverTheNumberOfADeadServerOnly) {
    const bool is_tested = with_port_mapper([] {
        const running_server server = start_server();
        const rpc_settings settings = calculator<call_the_client>();
        EXPECT_EQ(reported_by([&] {
                      EXPECT_EQ(setup_serverside_rpc(1, settings, server.program, -1, -1, rpc_generic_tcp), 105);
                  }),
                  "Unable to register RPC Service : RPC Communication not possible\n");
        EXPECT_EQ(get_rpc_table_entry(1)->magic, 0);
        kill(server.process, SIGKILL);
        end_of(server.process);
        EXPECT_EQ(setup_serverside_rpc(1, settings, server.program, -1, -1, rpc_generic_tcp), 1);
        reset_serverside_rpc(1);
    });
    SKIP_WITHOUT_PORT_MAPPER(is_tested);
}

// Requests in child processes

namespace {

int started[2], released[2];

// Tells the test that it runs, and goes on when the test says so.
rpc_reply *work_for_long(rpc_request *) {
    char byte = 0;
    EXPECT_TRUE(write_all(started[1], &byte, 1));
    EXPECT_EQ(read_all(released[0], &byte, 1), 1);
    return reply_with(getpid(), "");
}

} // namespace

TEST(RpcServices, RunAsManyRequestsInChildrenAsAllowed) {
    static const rpc_procedure procedures[] = {{}, {}, {work_for_long, {}}};
    static const rpc_forkable_function forkable[] = {
        {2, [](int function, int, int offset) -> int { return offset == 8 * function; }}};
    rpc_settings settings = calculator<call_the_client>();
    settings.procedures = procedures;
    settings.procedure_count = 3;
    settings.forkable_functions = forkable;

    const bool is_tested = with_port_mapper([&] {
        ASSERT_TRUE(open_pipe(started) && open_pipe(released));
        const running_server server = start_server([] { set_forkable_process_limit(2); }, settings);
        connect_to(server);
        pid_t clients[2];
        char byte = 0;
        for (pid_t &client : clients) {
            client = spawn([&] {
                connect_to(server);
                const outcome result = ask_server(2, 0);
                return !(result.success && result.number != server.process);
            });
            EXPECT_EQ(read_all(started[0], &byte, 1), 1);
        }
        EXPECT_EQ(ask_server(2, 0).success, 0);
        EXPECT_EQ(rpc_geterr(), rpc_call_refused);

        EXPECT_TRUE(write_all(released[1], "123", 3));
        for (const pid_t client : clients)
            EXPECT_EQ(end_of(client), 0);
        int tries = 1000; // for the children are still leaving
        while (!ask_server(2, 0).success && --tries)
            usleep(1000);
        EXPECT_GT(tries, 0);
        kill(server.process, SIGKILL);
    });
    SKIP_WITHOUT_PORT_MAPPER(is_tested);
}
