// Connections that an event loop serves. The one here runs what is posted, as the application's would.
#include "files/rpc/rpc_events.h"

#include "calculator.h"
#include "files/rpc/rpc_partners.h"
#include "files/rpc/rpc_prodding.h"
#include "files/rpc/rpc_rendezvous.h"
#include "files/rpc/rpc_servers.h"
#include "files/rpc/rpc_waits.h"
#include "files/system/io.h"
#include "program_role.h"
#include "support/expect_in_child.h"

#include <gmock/gmock.h>

#include <arpa/inet.h>
#include <ctime>
#include <map>
#include <string_view>
#include <sys/wait.h>
#include <unistd.h>

namespace {

std::map<std::string_view, rpc_event_callback> callbacks;
volatile std::sig_atomic_t is_port_posted, is_prod_posted;

void register_event(const char *name, rpc_event_callback callback) {
    callbacks[name] = callback;
}
void post_event(const char *name) {
    (std::string_view(name) == "__PORT" ? is_port_posted : is_prod_posted) = 1;
}

// Serves events until the child ends, and returns its status.
int run_events_until(pid_t child) {
    int status;
    while (waitpid(child, &status, WNOHANG) == 0) {
        if (std::exchange(is_port_posted, 0)) callbacks.at("__PORT")();
        if (std::exchange(is_prod_posted, 0)) callbacks.at("__PROD")();
        usleep(1000);
    }
    return status;
}

template <class Work> pid_t start_partner(Work work) {
    return spawn([=] {
        close_range(STDERR_FILENO + 1, ~0u, 0); // the ports are not its own
        work();
        return int{testing::Test::HasFailure()};
    });
}

rpc_reply *add_words(rpc_request *request) {
    const auto &[a, b, c] = request->words;
    return reply_with(static_cast<int>(arguments_of(request).number + a + b + c), arguments_of(request).text);
}

// Its procedure 2 adds the words that were given for the rendezvous, unless it is another one.
void set_up_meeting_place(rpc_function function = add_words, rpc_record_coder result_coder = code_message) {
    static rpc_procedure procedures[3];
    procedures[2].function = function;
    rpc_settings settings = calculator<call_the_server>();
    settings.procedures = procedures;
    settings.procedure_count = 3;
    settings.coders[server_to_client_results] = result_coder;
    setup_clientside_rpc(4, settings);
}

int greet(const rpc_rendezvous_address &address, int number, rpc_reply *reply, int procedure = 2) {
    char text[] = "hello";
    message sent = {number, text};
    rpc_request request = {};
    request.procedure = procedure;
    request.arguments = &sent;
    return call_rendez(4, 0, &request, reply, 0, &address);
}

void meet(const rpc_rendezvous_address &address, int expected_sum) {
    rpc_reply reply;
    EXPECT_EQ(greet(address, 1, &reply), expected_sum > 0);
    const auto received = static_cast<message *>(reply.result);
    EXPECT_EQ(received->number, expected_sum);
    std::free(received->text);
    relmem(&reply.result);
}

int connect_to(const char *host, int port) {
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    inet_aton(host, &address.sin_addr);
    const int connection = socket(AF_INET, SOCK_STREAM, 0);
    if (connect(connection, reinterpret_cast<sockaddr *>(&address), sizeof address) == 0) return connection;
    close(connection);
    return -1;
}

} // namespace

TEST(RpcRendezvous, DeliversOneRequestToEachPort) {
    set_up_meeting_place();
    setup_async_rpc(register_event, post_event);
    rpc_rendezvous_address first, second;
    async_set_callback(7, 10, 20, 30);
    async_set_callback(7, 100, 200, 300);
    ASSERT_EQ(init_async_info(&first, 7), 1); // the newest entry
    ASSERT_EQ(init_async_info(&second, 7), 1);
    EXPECT_EQ(init_async_info(&second, 7), 0);
    EXPECT_NE(first.port, second.port);

    const pid_t partner = start_partner([=] {
        // Who sends nonsense leaves the port to others.
        for (const std::string &nonsense : {std::string("nonsense"), words({0x40000}), words({0x40001}),
                                            words({0x40003}), words({0xFF040002}), words({0x40002, 1, ~0u})}) {
            const int stranger = connect_to("127.0.0.1", second.port);
            EXPECT_TRUE(write_all(stranger, nonsense.data(), nonsense.size()));
            close(stranger);
        }
        meet(second, 61);
        meet(first, 601);
        meet(first, 0); // it is over
    });
    EXPECT_EQ(run_events_until(partner), 0);
}

// The caller stays until it has been let in.
TEST(RpcRendezvous, TakesRequestsThatHaveNoResult) {
    static int noted = 0;
    const auto note = [](rpc_request *request) -> rpc_reply * {
        noted = arguments_of(request).number;
        return nullptr;
    };
    set_up_meeting_place(note, [](XDR *, void *, int) -> bool_t { return true; });
    setup_async_rpc(register_event, post_event);
    rpc_rendezvous_address address;
    async_set_callback(7, 0, 0, 0);
    ASSERT_EQ(init_async_info(&address, 7), 1);
    const pid_t partner = start_partner([=] {
        rpc_reply reply;
        EXPECT_EQ(greet(address, 5, &reply), 1);
        relmem(&reply.result);
    });
    EXPECT_EQ(run_events_until(partner), 0);
    EXPECT_EQ(noted, 5);
}

// Neither waits until the other one's function has ended, nor until he has time for the next request.
TEST(RpcRendezvous, LetsTwoProgramsSendToEachOtherAtOnce) {
    static int served;
    served = 0;
    static const auto send = [](int port, int answering_port) {
        rpc_reply reply;
        EXPECT_EQ(greet({"", port, {}}, answering_port, &reply), 1);
        relmem(&reply.result);
    };
    const auto answer = [](rpc_request *request) -> rpc_reply * {
        if (const int port = arguments_of(request).number) send(port, 0);
        served++;
        return nullptr;
    };
    const auto open_port = [] {
        rpc_rendezvous_address address;
        async_set_callback(7, 0, 0, 0);
        EXPECT_EQ(init_async_info(&address, 7), 1);
        return address.port;
    };
    set_up_meeting_place(answer, [](XDR *, void *, int) -> bool_t { return true; });
    setup_async_rpc(register_event, post_event);
    const int first = open_port(), second = open_port();
    const pid_t partner = start_partner([=] {
        alarm(5);
        send(first, open_port());
        send(second, 0);
        while (!served)
            async_port_event_handler();
    });
    EXPECT_EQ(run_events_until(partner), 0);
    EXPECT_EQ(served, 2);
}

// Older partners don't say that they have read a request, but end the connection when they have served it.
TEST(RpcRendezvous, ReadsRequestsWhileAnOlderPartnerIsBusy) {
    static int served;
    served = 0;
    set_up_meeting_place([](rpc_request *) -> rpc_reply * { return served++, nullptr; },
                         [](XDR *, void *, int) -> bool_t { return true; });
    setup_async_rpc(register_event, post_event);
    rpc_rendezvous_address own, older;
    async_set_callback(7, 0, 0, 0);
    ASSERT_EQ(init_async_info(&own, 7), 1);
    const auto send_to = [](const rpc_rendezvous_address &address) {
        rpc_reply reply;
        EXPECT_EQ(greet(address, 0, &reply), 1);
        relmem(&reply.result);
    };
    older = {"", rpc_any_port, {}};
    const descriptor port(rpc_listen(&older.port));
    const pid_t partner = spawn([&] {
        const descriptor connection(accept(port, nullptr, nullptr));
        char request[100];
        EXPECT_GT(read_some(connection, request, sizeof request), 0);
        int status;
        waitpid(start_partner([=] { send_to(own); }), &status, 0);
        return WEXITSTATUS(status);
    });
    send_to(older);
    int status;
    waitpid(partner, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(served, 0);
    waitpid(spawn([] { return async_port_event_handler(), served; }), &status, 0);
    EXPECT_EQ(status, 0); // what was read before a process forks is for the parent
    async_port_event_handler();
    EXPECT_EQ(served, 1);
}

// One calls what we don't have, and two come at once.
TEST(RpcRendezvous, TellsEverySenderWhetherHisRequestWasTaken) {
    static int served;
    served = 0;
    set_up_meeting_place([](rpc_request *) -> rpc_reply * { return served++, nullptr; },
                         [](XDR *, void *, int) -> bool_t { return true; });
    setup_async_rpc(register_event, post_event);
    rpc_rendezvous_address address;
    async_set_callback(7, 0, 0, 0);
    ASSERT_EQ(init_async_info(&address, 7), 1);
    const auto start_sender = [&](int procedure) {
        return spawn([&] {
            close_range(STDERR_FILENO + 1, ~0u, 0);
            rpc_reply reply;
            return greet(address, 0, &reply, procedure);
        });
    };
    EXPECT_EQ(run_events_until(start_sender(1)), 0);
    const pid_t senders[] = {start_sender(2), start_sender(2)};
    usleep(50'000); // so that both wait at the port
    int taken = 0;
    for (const pid_t sender : senders)
        taken += WEXITSTATUS(run_events_until(sender));
    EXPECT_EQ(taken, 1);
    EXPECT_EQ(served, 1);
}

TEST(RpcRendezvous, IsOpenToThisMachineOnlyWithoutOtherPartners) {
    set_up_meeting_place();
    rpc_rendezvous_address address;
    async_set_callback(1, 0, 0, 0);
    ASSERT_EQ(init_async_info(&address, 1), 1);
    const int connection = connect_to("127.0.0.1", address.port);
    EXPECT_GE(connection, 0);
    close(connection);
    EXPECT_EQ(connect_to("127.0.0.2", address.port), -1);
}

// Prodding

namespace {

rpc_reply *make_saved_call(rpc_request *) {
    return reply_with(make_reversed_call(), "");
}

// The client is told that the server has a call for it, and comes to fetch it.
int fetch_call(int needed_prodding, int, const char *caller, const char *format, int channel) {
    EXPECT_EQ(needed_prodding, 0);
    EXPECT_STREQ(caller, "prod_callback");
    EXPECT_STREQ(format, "heard from %d");
    EXPECT_EQ(channel, 0);
    EXPECT_EQ(ask<call_the_server>(double_it, 0).number, 1);
    return 1;
}

int prod_the_client(int function, rpc_request *request, rpc_reply *reply) {
    return prod_client(0, function, request, reply, 1);
}

} // namespace

// Has one call for its client, who listens for prods at the port that the extra text names.
TEST(DISABLED_RpcRole, Prodder) {
    static const rpc_procedure procedures[] = {{}, {}, {make_saved_call, {}}};
    rpc_settings settings = calculator<call_the_client>();
    settings.procedures = procedures;
    settings.procedure_count = 3;
    const int port = std::stoi(set_up_started_server(settings));
    set_prod_port_info(0, "", port);
    set_need_prodding(0, 1);
    const outcome result = ask<prod_the_client>(double_it, 21, "x");
    EXPECT_EQ(result.success, 1);
    EXPECT_EQ(result.number, 42);
    EXPECT_EQ(make_reversed_call(), 0); // nothing is left to fetch
}

TEST(RpcProdding, MakesAPartnerFetchItsCalls) {
    setup_clientside_rpc(0, calculator<call_the_server>());
    setup_prod_funcs(register_event, post_event, fetch_call);
    set_reversed_flag(0, 1);
    ASSERT_EQ(setup_prod_socket(0), 1);
    int port;
    char host[256];
    real_get_prod_port_info(0, host, &port);
    EXPECT_STREQ(host, rpc_host_name());

    const program_role role("Prodder");
    add_rpc_server(0, "", 0, rpc_generic_pipes, this_program, std::to_string(port).c_str());
    EXPECT_EQ(run_events_until(get_rpc_table_entry(0)->servers[0].process), 0);
    close_async_connections(0);
    reset_client_handles(0);
}

// Any user of the machine can connect, and say half a word.
TEST(RpcProdding, NobodyWaitsForSilentCallers) {
    setup_clientside_rpc(0, calculator<call_the_server>());
    static int heard;
    heard = 0;
    setup_prod_funcs(register_event, post_event, [](int, int, const char *, const char *, int) { return ++heard; });
    set_reversed_flag(0, 1);
    ASSERT_EQ(setup_prod_socket(0), 1);
    const int port = get_rpc_table_entry(0)->prod_link.port;
    const int silent = connect_to("127.0.0.1", port), halting = connect_to("127.0.0.1", port);
    const std::string channel = words({0});
    EXPECT_TRUE(write_all(halting, channel.data(), 2));
    const std::time_t start = std::time(nullptr);
    prod_callback();
    EXPECT_EQ(heard, 0);
    is_prod_posted = 0;
    EXPECT_TRUE(write_all(halting, channel.data(), 2));
    EXPECT_TRUE(is_prod_posted);
    prod_callback();
    EXPECT_EQ(heard, 1);
    EXPECT_LE(std::time(nullptr), start + 2);
    close(silent);
    close(halting);
    close_async_connections(0);
}

TEST(RpcProdding, TakesTheReverseModeFromItsText) {
    expect_in_child([] { // the mode lasts as long as the process
        setup_clientside_rpc(0, calculator<call_the_server>());
        EXPECT_EQ(set_reverse_mode_rpc(0, "first:6001:second:6002"), 1);
        wchar_t host[20], second_host[20];
        int port;
        EXPECT_EQ(get_reverse_mode_params(0, host, &port, second_host), 1);
        EXPECT_STREQ(host, L"first");
        EXPECT_EQ(port, 6001);
        EXPECT_STREQ(second_host, L"second");
        EXPECT_EQ(are_we_reversed(0), 1);
        const rpc_stream_link &listener = get_rpc_table_entry(0)->hey_listen_link;
        EXPECT_STREQ(listener.host, "first");
        EXPECT_EQ(listener.port, 6002);
    });
}
