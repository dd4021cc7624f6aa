/*
 * Waits until a partner calls, serves what comes, and lets a call that waits for its own result
 * serve others meanwhile. serve_next polls the descriptors of the RPC library together with the
 * partners' links, and hands one ready descriptor to the library or to serve_partner. The two
 * functions that wait for a callback push a result_wait on the channel's stack and repeat
 * serve_next until their entry is marked as arrived. A request served in this way may itself call
 * and wait, so these loops can nest. The loops of a server stand at the end.
 */
#include "files/rpc/rpc_waits.h"

#include "base/debug_log.h"
#include "base/diagnostics.h"
#include "base/formatter.h"
#include "files/rpc/rpc_calls.h"
#include "files/rpc/rpc_dispatch.h"
#include "files/rpc/rpc_servers.h"
#include "files/rpc/rpc_services.h"
#include "files/rpc/rpc_sides.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <unistd.h>
#include <utility>
#include <vector>

int rpc_poll(std::span<pollfd> descriptors, int seconds) {
    using namespace std::chrono;
    const auto end = steady_clock::now() + std::chrono::seconds(seconds);
    for (;;) {
        // The time left is worked out anew after a signal: of 5 seconds with a signal after 2,
        // poll gets 3000 milliseconds. When the time is over the limit becomes 0, and poll just
        // looks once more. The upper bound keeps the number within an int.
        const auto left = duration_cast<milliseconds>(end - steady_clock::now()).count();
        const int limit = seconds < 0 ? -1 : static_cast<int>(std::clamp<long>(left, 0, 1 << 30));
        const int ready = poll(descriptors.data(), descriptors.size(), limit);
        if (ready >= 0 || errno != EINTR) return ready;
    }
}

namespace {

// Who is watched besides the partners that call through the RPC library.
struct watched_partner {
    rpc_stream_link *link;
    rpc_server_row *server; // null when we are the server
};

// Callers of a registered server come through the library's own descriptors, so its main link is
// not watched. A client watches the rows that have a program and either a client handle or an open
// link.
std::vector<watched_partner> watched_partners(const rpc_side &side, rpc_channel *channel) {
    std::vector<watched_partner> partners;
    if (&side == &rpc_server_side) {
        if (channel->comm_type != rpc_onc_tcp) partners.push_back({&channel->main_link, nullptr});
        return partners;
    }
    for (rpc_server_row *row = channel->servers; row < channel->servers + channel->server_count; row++)
        if (row->program && (row->client || row->link.is_connected)) partners.push_back({&row->link, row});
    return partners;
}

// A link brings requests and results. On a connection to a service nothing comes unasked but its end.
pollfd input_of(const watched_partner &partner) {
    const rpc_stream_link &link = *partner.link;
    // A link that has no connection yet is watched at its listening socket, so that a partner who
    // connects ends the wait.
    if (link.kind != rpc_no_link) return {link.read_fd >= 0 ? link.read_fd : link.listening_socket, POLLIN, 0};
    // If the library can't tell the descriptor, -1 remains, which poll passes over.
    int connection = -1;
    clnt_control(partner.server->client, CLGET_FD, &connection);
    return {connection, POLLRDHUP, 0};
}

// Reads a message of the partner and serves it. False when there is none that makes sense: the link is of no use then.
bool serve_link(const rpc_side &side, const watched_partner &partner) {
    rpc_stream_link *link = partner.link;
    int word;
    if (!xdr_int(&link->decoder, &word)) return false;
    // One link carries both kinds of message, and the first word tells them apart. A result goes
    // to the call that waits and is not dispatched.
    if (rpc_is_result(word)) return rpc_take_result(side, word, link, nullptr);
    rpc_request request = rpc_new_request(side, word);
    if (rpc_has_record(word) && !side.request_coder(&link->decoder, &request)) {
        if (partner.server) kov_printf("xdr server %ws->client: data mismatch, func %d\n", partner.server->host, word);
        // Decoding may have stopped halfway, with a part of the arguments already allocated.
        rpc_release_request(&request, rpc_library_coder(side.request_coder));
        return false;
    }
    side.dispatch(word, &request, link);
    return true;
}

// What one round of waiting brought. nobody_called means that the time ran out, partner_gone that
// a link or connection is of no more use.
enum service_event { served_one, nobody_called, wait_failed, partner_gone };

bool serve_call(const rpc_side &side, const watched_partner &partner) {
    // A connection that was open before stays open for the next message; one that was made for
    // this message is closed after it.
    const bool was_connected = partner.link->is_connected;
    const bool is_served = wait_for_rpc_connection(partner.link) && serve_link(side, partner);
    if (!was_connected) close_rpc_connection(partner.link);
    return is_served;
}

service_event serve_partner(const rpc_side &side, const watched_partner &partner) {
    if (partner.link->kind == rpc_no_link) {
        // On a connection to a service the one event watched for is its end. The row loses its
        // handle here, so that watched_partners passes over it and is_lost reports it.
        rpc_client_destroy(std::exchange(partner.server->client, nullptr));
        return partner_gone;
    }
    if (serve_call(side, partner)) return served_one;
    // A row with program 0 is no longer watched, and a call that waits for this server finds it
    // lost.
    if (partner.server) partner.server->program = 0;
    return partner_gone;
}

// Without its connection a server does not know any more what it was asked.
bool is_lost(const rpc_server_row &server) {
    return server.program == 0 || (server.comm_type == rpc_onc_tcp && !server.client);
}

// Waits until a partner calls, and serves one of those that do.
service_event serve_next(const rpc_side &side, rpc_channel *channel, int seconds, int *last_served = nullptr) {
    const std::vector<watched_partner> partners = watched_partners(side, channel);
    // Input that a link has already taken in would not wake poll, so it is served before waiting.
    for (const watched_partner &partner : partners)
        if (rpc_has_input(*partner.link)) return serve_partner(side, partner);
    std::vector<pollfd> descriptors(svc_pollfd, svc_pollfd + svc_max_pollfd);
    for (const watched_partner &partner : partners)
        descriptors.push_back(input_of(partner));
    const int ready = rpc_poll(descriptors, seconds);
    if (ready == 0) return nobody_called;
    if (ready < 0) return wait_failed;
    // Without last_served the search starts from -1, which gives the lowest ready descriptor.
    pollfd *next = elevator_adjust_readfds(descriptors, last_served ? *last_served : -1);
    if (!next) return wait_failed;
    if (last_served) *last_served = next->fd;
    // The library's descriptors come first and the partners' behind them, in the order of
    // partners. With 4 of the library and 2 partners, links_begin is 4, and index 5 means
    // partners[1].
    const auto index = static_cast<std::size_t>(next - descriptors.data()),
               links_begin = descriptors.size() - partners.size();
    if (index >= links_begin) return serve_partner(side, partners[index - links_begin]);
    // The count of 1 makes the library stop after this descriptor, so that one round serves one.
    svc_getreq_poll(next, 1);
    return served_one;
}

// One more call that waits. Others may call meanwhile, but the request that is being served stays that of its caller.
class result_wait {
public:
    // Takes the next level of the stack without looking for room: rpc_can_wait must have agreed
    // before.
    result_wait(rpc_callback_stack *callbacks, xdrproc_t coder, rpc_reply *reply)
        : stack(callbacks), was_waiting(set_waiting_for_cb_reply(1)) {
        level = ++stack->level;
        stack->waits[level] = {coder, reply, 0};
    }
    // Waits end in the reverse order of their beginning. The flag gets its former value and not 0,
    // as an outer wait may still be going on.
    ~result_wait() {
        stack->level--;
        set_waiting_for_cb_reply(was_waiting);
    }
    result_wait(const result_wait &) = delete;
    result_wait &operator=(const result_wait &) = delete;

    bool has_ended() const { return stack->waits[level].has_arrived; }

    service_event serve_others(const rpc_side &side, rpc_channel *channel) const {
        // Serving another request may replace the callee's data, so they are kept here and put
        // back afterwards. The host's text is copied, because the pointer alone would not preserve
        // it.
        rpc_input_callback caller = rpc_callee_info();
        std::string host = caller.host ? caller.host : "";
        const service_event event = serve_next(side, channel, static_cast<int>(rpc_timeout().tv_sec));
        caller.host = host.data();
        set_callee_info(&caller);
        return event;
    }

private:
    rpc_callback_stack *const stack;
    const int was_waiting;
    int level;
};

} // namespace

int clientside_wait_for_callback(int channel, xdrproc_t coder, rpc_reply *reply) {
    if (!rpc_can_wait(rpc_client_side, channel)) return 0;
    rpc_channel *entry = get_rpc_table_entry(channel);
    // Bound before the loop: a request served meanwhile may call another server, and called_server
    // could then name a different row.
    const rpc_server_row &called = entry->servers[entry->called_server];
    const result_wait wait(&entry->client_callbacks, coder, reply);
    while (!wait.has_ended()) {
        const service_event event = wait.serve_others(rpc_client_side, entry);
        if (event == wait_failed && get_run_mode()) kov_printf("select() returned -1, readfds = %d\n", svc_max_pollfd);
        // A whole timeout without a call is the occasion to check on the servers. The answers are
        // not used here; is_lost looks at the called server's row afterwards.
        if (event == nobody_called)
            for (int row = 0; row < entry->server_count; row++)
                rpc_server_is_alive(&entry->servers[row]);
        // The loss of another server does not end this wait. The called one is lost when its
        // program is 0 or, for a registered server, when its client handle is gone.
        if (event != wait_failed && !is_lost(called)) continue;
        rpc_seterr(event == wait_failed ? rpc_wait_failed : rpc_link_broken);
        return 0;
    }
    return 1;
}

int serverside_wait_for_callback(int channel, xdrproc_t coder, rpc_reply *reply) {
    if (!rpc_can_wait(rpc_server_side, channel)) return 0;
    rpc_channel *entry = get_rpc_table_entry(channel);
    const bool is_registered = entry->comm_type == rpc_onc_tcp;
    const result_wait wait(&entry->server_callbacks, coder, reply);
    while (!wait.has_ended()) {
        // A registered server has no link whose end would show that the client left, so this is
        // asked before each round. Timeouts alone don't end the wait: after nobody_called the loop
        // comes back here.
        if (is_registered && (!entry->service || rpc_client_has_left() || is_kov_term_killing_kovr())) {
            kov_printf("aborting (client dead)");
            return 0;
        }
        const service_event event = wait.serve_others(rpc_server_side, entry);
        if (event == wait_failed) std::perror("select");
        // The main link is the one partner a server watches, so when it is gone the result can't
        // come.
        if (event == wait_failed || event == partner_gone) return 0;
    }
    return 1;
}

// The loops of a server

int wait_for_one_call(int channel, int seconds) {
    rpc_channel *entry = rpc_ready_channel(channel);
    if (!entry) return 0;
    // Dispatches are counted because served_one can also mean a new connection or something else
    // that is no request. After such an event the wait begins again with the full number of
    // seconds.
    const unsigned calls_before = rpc_dispatch_count();
    while (rpc_dispatch_count() == calls_before) {
        const service_event event = serve_next(rpc_server_side, entry, seconds);
        if (event == served_one) continue;
        rpc_seterr(event == nobody_called ? rpc_no_answer : rpc_wait_failed);
        return 0;
    }
    usleep(100);
    return 1;
}

void kov_svc_run(int channel) {
    const rpc_channel *entry = rpc_ready_channel(channel);
    if (entry && entry->comm_type == rpc_onc_tcp)
        wyb_svc_run(channel);
    else
        serverside_rpc_handler(channel);
    // Reached when either loop ends, and at once for a channel that isn't ready.
    std::exit(1);
}

// Reads the single client directly, without poll. After each message the connection is closed, and
// the loop goes on while close_rpc_connection returns nonzero. The result is 0 however the loop
// ends.
int serverside_rpc_handler(int channel) {
    rpc_channel *entry = rpc_ready_channel(channel);
    if (!entry) return 0;
    const watched_partner client = {&entry->main_link, nullptr};
    do
        if (!wait_for_rpc_connection(client.link) || !serve_link(rpc_server_side, client)) return 0;
    while (close_rpc_connection(client.link));
    return 0;
}

void wyb_svc_run(int channel) {
    rpc_channel *entry = rpc_ready_channel(channel);
    int last_served = -1;
    // last_served is kept from round to round, so that busy descriptors take turns. The wait has
    // no limit, and the first event other than served_one ends the loop.
    while (entry && serve_next(rpc_server_side, entry, -1, &last_served) == served_one)
        ;
    std::perror("wyb_svc_run: - select failed");
}

pollfd *elevator_adjust_readfds(std::span<pollfd> descriptors, int last_served) {
    // Up from the last one; those below come after all others.
    const auto distance = [=](const pollfd &ready) {
        // Adding 2^32 puts a descriptor behind those above last_served. With 5 served last and 3,
        // 5 and 8 ready, 8 comes next; after 8 it is the turn of 3, then of 5.
        return ready.fd > last_served ? static_cast<long>(ready.fd) : ready.fd + (1L << 32);
    };
    pollfd *next = nullptr;
    for (pollfd &descriptor : descriptors)
        if (descriptor.revents && (!next || distance(descriptor) < distance(*next))) next = &descriptor;
    if (!next) kov_printf("RED ALERT! elevator_adjust_readfds() - no set bits\n");
    return next;
}
