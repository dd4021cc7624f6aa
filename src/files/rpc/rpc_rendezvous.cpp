#include "files/rpc/rpc_rendezvous.h"

#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "files/rpc/rpc_links.h"
#include "files/rpc/rpc_partners.h"
#include "files/rpc/rpc_sides.h"

#include <algorithm>
#include <cerrno>
#include <poll.h>
#include <unistd.h>
#include <vector>

namespace {

struct rendezvous {
    int socket; // -1 until its port is open
    int key;
    std::intptr_t words[3];
};
rendezvous *expected;

rendezvous *newest_without_socket(int key) {
    for (int i = xar_count_func(&expected); i > 0; i--)
        if (expected[i - 1].socket < 0 && expected[i - 1].key == key) return &expected[i - 1];
    return nullptr;
}

// The place of the first one at whose port somebody waits, or -1.
int find_visited() {
    std::vector<pollfd> ports;
    for (const rendezvous &next : xar_elements(expected))
        ports.push_back({next.socket, POLLIN, 0});
    constexpr timespec patience = {0, 500'000};
    if (ppoll(ports.data(), ports.size(), &patience, nullptr) <= 0) return -1;
    std::size_t place = 0;
    while (!ports[place].revents)
        place++;
    return static_cast<int>(place);
}

// Each rendezvous is for one request: it is over when a whole one has come.
void serve_request(int place, rpc_stream_link &link) {
    int word;
    if (!xdr_int(&link.decoder, &word)) return;
    const rpc_procedure *called = rpc_find_procedure(word);
    if (!called || !called->function) return;

    const auto &coders = get_rpc_table_entry(rpc_channel_of(word))->settings.coders;
    const int procedure = rpc_procedure_of(word);
    rpc_request request = rpc_new_request(rpc_client_side, word);
    if (coders[server_to_client_arguments](&link.decoder, request.arguments, procedure)) {
        const rendezvous met = expected[place];
        xar_remove(&expected, place, 1);
        close(met.socket);
        std::copy(std::begin(met.words), std::end(met.words), request.words);
        const rpc_reply *reply = called->function(&request);
        if (reply) coders[server_to_client_results](&link.encoder, reply->result, procedure);
    }
    rpc_release_request(&request, rpc_library_coder(xdr_server_to_client_in));
}

bool meet_next() {
    const int place = find_visited();
    if (place < 0) return false;
    rpc_stream_link link = {};
    link.kind = rpc_socket_link;
    if (rpc_use_socket(&link, rpc_accept_partner(expected[place].socket)))
        serve_request(place, link);
    else if (errno != ECONNREFUSED)
        kov_printf("Error: accepting connection\n");
    rpc_end_link(&link);
    return true;
}

} // namespace

int async_set_callback(int key, std::intptr_t a, std::intptr_t b, std::intptr_t c) {
    const rendezvous next = {-1, key, {a, b, c}};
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
    while (meet_next())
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
    const bool is_served = rpc_use_socket(&link, rpc_connect(address->host, address->port)) &&
                           xdr_int(&link.encoder, &word) &&
                           coders[server_to_client_arguments](&link.encoder, request->arguments, procedure) &&
                           flush_rpc_connection(&link, link.write_stream) &&
                           coders[server_to_client_results](&link.decoder, reply->result, procedure);
    // Whoever has left before he is let in is taken for a stranger, and not every procedure has a result to wait for.
    if (is_served) std::fgetc(link.read_stream);
    rpc_end_link(&link);
    return is_served;
}
