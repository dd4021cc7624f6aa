#include "files/rpc/rpc_services.h"

#include "base/signal_items.h"
#include "files/rpc/rpc_dispatch.h"
#include "files/rpc/rpc_partners.h"
#include "files/rpc/rpc_setup.h"

#include <cstdio>
#include <rpc/pmap_clnt.h>
#include <unistd.h>

namespace {

constexpr int first_transient = 0x40000000, last_transient = 0x5fffffff;

using dispatcher = void (*)(svc_req *, SVCXPRT *);

// The port mapper that knows the services of this machine.
unsigned short registered_port(int program) {
    sockaddr_in address;
    rpc_find_host("", &address);
    return pmap_getport(&address, program, rpc_service_version, IPPROTO_TCP);
}

// Told to the port mapper first: the library would keep a service that is refused there, and withdraw it from its owner
// when it ends.
bool register_number(SVCXPRT *service, int program, dispatcher dispatch) {
    return pmap_set(program, rpc_service_version, IPPROTO_TCP, service->xp_port) &&
           svc_register(service, program, rpc_service_version, dispatch, 0);
}

// The first transient number that is free after the last one registered; 0 when there is none.
int register_transient_number(SVCXPRT *service, dispatcher dispatch, int *last_registered) {
    const auto after = [](int number) { return number == last_transient ? first_transient : number + 1; };
    const int first = *last_registered ? after(*last_registered) : first_transient;
    int number = first;
    do {
        if (register_number(service, number, dispatch)) return *last_registered = number;
        if (!registered_port(number)) return 0; // it is free, so the port mapper takes nothing or isn't there
        number = after(number);
    } while (number != first);
    return 0;
}

SVCXPRT *create_service(in_addr address) {
    const int socket = rpc_listen_on(address, 0);
    SVCXPRT *service = socket >= 0 ? svctcp_create(socket, 0, 0) : nullptr;
    if (!service && socket >= 0) close(socket);
    return service;
}

} // namespace

int register_server_rpc_num(int channel) {
    static int last_transient_number;
    rpc_channel *entry = get_rpc_table_entry(channel);
    entry->service = create_service({htonl(INADDR_ANY)}); // the port mapper tells clients on all hosts about it
    if (!entry->service) return 0;
    if (entry->program == rpc_any_program) {
        entry->program = register_transient_number(entry->service, serverside_dispatch, &last_transient_number);
    } else {
        if (another_server_is_dead(channel, entry->program)) pmap_unset(entry->program, rpc_service_version);
        if (!register_number(entry->service, entry->program, serverside_dispatch)) entry->program = 0;
    }
    if (entry->program) return 1;
    std::fputs("Unable to register RPC Service : RPC Communication not possible\n", stderr);
    rpc_end_service(entry);
    return 0;
}

int register_client_rpc(int channel, int wanted_program) {
    static int last_transient_number;
    rpc_channel *entry = get_rpc_table_entry(channel);
    entry->service = create_service(rpc_listening_address());
    if (!entry->service) {
        std::fputs("Can't create tcp service.", stderr);
        return 0;
    }
    int program = 0;
    if (wanted_program) {
        pmap_unset(wanted_program, rpc_service_version);
        if (register_number(entry->service, wanted_program, clientside_dispatch)) program = wanted_program;
        if (!program)
            std::fprintf(stderr,
                         "Can't register RPC service number %d ;\n"
                         "will use a transient RPC service number instead.\n",
                         wanted_program);
    }
    if (!program) program = register_transient_number(entry->service, clientside_dispatch, &last_transient_number);
    entry->client_program = program;
    if (program) return 1;
    std::fputs("Client Side Unable to register RPC Service : RPC Communication not possible\n", stderr);
    rpc_end_service(entry);
    return 0;
}

int another_server_is_dead(int channel, int program) {
    if (!registered_port(program)) return 0;
    CLIENT *client = rpc_client_create("", program, rpc_service_version);
    if (!client) return 1;
    const bool answers = rpc_call_service(client, rpc_word(channel, rpc_ping), rpc_no_record, nullptr, rpc_no_record,
                                          nullptr) == RPC_SUCCESS;
    rpc_client_destroy(client);
    return !answers;
}

void rpc_end_service(rpc_channel *channel) {
    if (!channel->service) return;
    const int program = channel->client_program ? channel->client_program : channel->program;
    if (program) svc_unregister(program, rpc_service_version);
    svc_destroy(channel->service);
    channel->service = nullptr;
}

CLIENT *rpc_client_create(const char *host, int program, int version) {
    sockaddr_in address;
    int socket = RPC_ANYSOCK;
    if (rpc_find_host(host, &address)) return clnttcp_create(&address, program, version, &socket, 0, 0);
    rpc_createerr.cf_stat = RPC_UNKNOWNHOST;
    return nullptr;
}

void rpc_client_destroy(CLIENT *client, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t) {
    if (client) clnt_destroy(client);
}

CLIENT *rpc_reach_service(const char *host, int program, int tries) {
    for (;;) {
        CLIENT *client = rpc_client_create(host, program, rpc_service_version);
        if (client || --tries <= 0) return client;
        sleep(1);
    }
}

CLIENT *create_client_callback_handle(const rpc_input_callback *header, int tries) {
    return header->host ? rpc_reach_service(header->host, header->program, tries) : nullptr;
}

// Traffic

namespace {

class broken_pipes_ignored {
public:
    broken_pipes_ignored() {
        sigitem ignore;
        ctsu_create_sigitem(&ignore, SIGPIPE, SIG_IGN, nullptr, nullptr, 0, nullptr);
        ctsu_install_signal_handler(&ignore, &usual);
    }
    ~broken_pipes_ignored() { ctsu_restore_signal_handler(&usual); }
    broken_pipes_ignored(const broken_pipes_ignored &) = delete;
    broken_pipes_ignored &operator=(const broken_pipes_ignored &) = delete;

private:
    sigitem usual;
};

} // namespace

clnt_stat rpc_call_service(CLIENT *client, int word, xdrproc_t coder, void *record, xdrproc_t result_coder,
                           void *result, timeval timeout) {
    const broken_pipes_ignored guard;
    return clnt_call(client, word, coder, record, result_coder, result, timeout);
}

bool rpc_send_reply(SVCXPRT *transport, xdrproc_t coder, void *record) {
    const broken_pipes_ignored guard;
    return svc_sendreply(transport, coder, record);
}

void rpc_send_error(SVCXPRT *transport, void (*error)(SVCXPRT *)) {
    const broken_pipes_ignored guard;
    error(transport);
}

void rpc_refuse_call(SVCXPRT *transport) {
    rpc_send_error(transport, [](SVCXPRT *caller) { svcerr_auth(caller, AUTH_OK); });
}
