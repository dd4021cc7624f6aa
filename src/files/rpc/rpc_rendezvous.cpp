#include "files/rpc/rpc_rendezvous.h"

#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "files/rpc/rpc_links.h"
#include "files/rpc/rpc_partners.h"
#include "files/rpc/rpc_sides.h"
#include "files/rpc/rpc_waits.h"

#include <algorithm>
#include <cerrno>
#include <list>
#include <poll.h>
#include <unistd.h>
#include <vector>

namespace {

struct rendezvous {
    int socket;  // -1 until its port is open
    pid_t owner; // a forked child must not take what is for its parent
    int key;
    std::intptr_t words[3];
};
rendezvous *expected;

rendezvous *newest_without_socket(int key) {
    for (int i = xar_count_func(&expected); i > 0; i--)
        if (expected[i - 1].socket < 0 && expected[i - 1].key == key) return &expected[i - 1];
    return nullptr;
}

std::vector<pollfd> open_ports() {
    std::vector<pollfd> ports;
    for (const rendezvous &next : xar_elements(expected))
        ports.push_back({next.owner == getpid() ? next.socket : -1, POLLIN, 0});
    return ports;
}

// A request that has been read, and the link for its result.
struct met_sender {
    pid_t owner = getpid();
    rpc_stream_link link = {};
    rpc_request request = {};
};
std::list<met_sender> met_senders;

// Whoever leaves before he is let in is taken for a stranger, and not every procedure has a result to wait for. So the
// sender stays until an urgent byte tells him that his request has been read. No stream sees that byte.
void let_go(const met_sender &sender) {
    send(sender.link.write_fd, "", 1, MSG_OOB | MSG_NOSIGNAL);
}

bool read_request(met_sender &sender) {
    int word;
    if (!xdr_int(&sender.link.decoder, &word)) return false;
    const rpc_procedure *called = rpc_find_procedure(word);
    if (!called || !called->function) return false;
    const auto &coders = get_rpc_table_entry(rpc_channel_of(word))->settings.coders;
    sender.request = rpc_new_request(rpc_client_side, word);
    if (coders[server_to_client_arguments](&sender.link.decoder, sender.request.arguments, rpc_procedure_of(word)))
        return true;
    rpc_release_request(&sender.request, rpc_library_coder(xdr_server_to_client_in));
    return false;
}

// Resets the connection: whoever sees it end in the usual way believes that his request was served.
void refuse(rpc_stream_link *link) {
    constexpr linger without_farewell = {1, 0};
    setsockopt(link->read_fd, SOL_SOCKET, SO_LINGER, &without_farewell, sizeof without_farewell);
    rpc_end_link(link);
}

// Each rendezvous is for one request: it is over when a whole one has come.
void meet(int place) {
    met_sender &sender = met_senders.emplace_back();
    sender.link.kind = rpc_socket_link;
    const bool is_connected = rpc_use_socket(&sender.link, rpc_accept_partner(expected[place].socket));
    if (!is_connected && errno != ECONNREFUSED) kov_printf("Error: accepting connection\n");
    if (!is_connected || !read_request(sender)) {
        refuse(&sender.link);
        met_senders.pop_back();
        return;
    }
    const rendezvous met = expected[place];
    xar_remove(&expected, place, 1);
    close(met.socket);
    std::copy(std::begin(met.words), std::end(met.words), sender.request.words);
    let_go(sender);
}

bool meet_next() {
    std::vector<pollfd> ports = open_ports();
    constexpr timespec patience = {0, 500'000};
    if (ppoll(ports.data(), ports.size(), &patience, nullptr) <= 0) return false;
    const auto visited = std::ranges::find_if(ports, &pollfd::revents);
    meet(static_cast<int>(visited - ports.begin()));
    return true;
}

// The function may take long, and lead back here.
bool serve_next() {
    const auto next = std::ranges::find(met_senders, getpid(), &met_sender::owner);
    if (next == met_senders.end()) return false;
    std::list<met_sender> served;
    served.splice(served.begin(), met_senders, next);
    auto &[owner, link, request] = served.front();
    const int word = request.procedure;
    const rpc_reply *reply = rpc_find_procedure(word)->function(&request);
    const auto &coders = get_rpc_table_entry(rpc_channel_of(word))->settings.coders;
    if (reply) coders[server_to_client_results](&link.encoder, reply->result, rpc_procedure_of(word));
    rpc_release_request(&request, rpc_library_coder(xdr_server_to_client_in));
    rpc_end_link(&link);
    return true;
}

// The receiver may be waiting for us in the same way, so his request is read meanwhile. It is served by the event loop.
// Older partners send no urgent byte, but end the connection when they have served. One that is reset was not read.
bool wait_until_read(const rpc_stream_link &link) {
    const int patience = static_cast<int>(rpc_timeout().tv_sec);
    short answer = 0;
    while (!answer) {
        std::vector<pollfd> sockets = open_ports();
        sockets.push_back({link.read_fd, POLLPRI | POLLRDHUP, 0});
        if (rpc_poll(sockets, patience) <= 0) break;
        answer = sockets.back().revents;
        if (!answer) meet_next();
    }
    if (!met_senders.empty()) rpc_post_event(rpc_port_event);
    return answer && !(answer & POLLERR);
}

} // namespace

int async_set_callback(int key, std::intptr_t a, std::intptr_t b, std::intptr_t c) {
    const rendezvous next = {-1, getpid(), key, {a, b, c}};
    xar_alloc_or_append(&expected, 1, 5, &next);
    return 1;
}

int init_async_info(rpc_rendezvous_address *address, int key) {
    rendezvous *next = newest_without_socket(key);
    if (!next) return 0;
    rpc_register_event(rpc_port_event, async_port_event_handler);
    *address = {};
    next->socket = rpc_listen_with_notice(&address->port, {"could not set pid\n", "could not set FASYNC\n"});
    store_text<char>(address->host, rpc_host_name());
    return next->socket >= 0;
}

// One signal may stand for several connections.
int async_port_event_handler() {
    while (serve_next() || meet_next())
        ;
    rpc_expect_notices();
    return 1;
}

int call_rendez(int channel, std::intptr_t, rpc_request *request, rpc_reply *reply, std::intptr_t,
                const rpc_rendezvous_address *address) {
    const rpc_channel *entry = rpc_ready_channel(channel);
    if (!entry) return 0;
    const int procedure = rpc_procedure_of(request->procedure);
    int word = request->procedure = rpc_word(channel, procedure);
    *reply = {0, word, rpc_new_record(entry, server_to_client_results)};

    rpc_stream_link link = {};
    link.kind = rpc_socket_link;
    const auto &coders = entry->settings.coders;
    const bool is_served =
        rpc_use_socket(&link, rpc_connect(address->host, address->port)) && xdr_int(&link.encoder, &word) &&
        coders[server_to_client_arguments](&link.encoder, request->arguments, procedure) &&
        flush_rpc_connection(&link, link.write_stream) &&
        coders[server_to_client_results](&link.decoder, reply->result, procedure) && wait_until_read(link);
    rpc_end_link(&link);
    return is_served;
}
