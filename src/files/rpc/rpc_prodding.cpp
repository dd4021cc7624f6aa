/*
 * Lets one side of a channel knock at the other with a connection that carries nothing but a
 * channel number. prod_client saves a call, prods, and serves incoming calls until one of them
 * runs make_reversed_call, which makes the saved call and ends the wait. On the prodded side a
 * notice posts an event, and prod_callback accepts the connections, collects their bytes and
 * passes the channel on. The saved call, the completion flag and the request count exist once per
 * process.
 */
#include "files/rpc/rpc_prodding.h"

#include "base/debug_log.h"
#include "base/signal_items.h"
#include "base/text_conversions.h"
#include "files/rpc/rpc_calls.h"
#include "files/rpc/rpc_events.h"
#include "files/rpc/rpc_partners.h"
#include "files/rpc/rpc_waits.h"
#include "files/system/io.h"

#include <algorithm>
#include <cerrno>
#include <list>
#include <poll.h>
#include <string>
#include <utility>

namespace {

constexpr rpc_notice_messages notice_messages = {"could not set pid, errno = %d\n",
                                                 "could not set FASYNC, errno = %d \n"};

int is_prod_completed, is_prodded_call_done, async_request_count;

// The call that the prodded partner is to fetch.
struct saved_call {
    // False while there is nothing to fetch; make_reversed_call then does nothing.
    bool is_waiting;
    int channel, function;
    rpc_request *request;
    rpc_reply *reply;
    int allocates_result;
};
saved_call prodded;

int listen_as(rpc_stream_link *link) {
    link->kind = rpc_socket_link;
    return listen_to_async_connection(link);
}

// Connects, says for which channel, and leaves.
bool prod(rpc_stream_link *link, int channel) {
    link->kind = rpc_socket_link;
    const bool is_told = make_async_connection(link) && xdr_int(&link->encoder, &channel) &&
                         flush_rpc_connection(link, link->write_stream);
    // The link is closed in any case, also when the message failed. Closing can fail as well, as
    // it writes what is left.
    return close_rpc_connection(link) && is_told;
}

} // namespace

// The sockets on which a side is prodded

int setup_prod_socket(int channel) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    return entry && listen_as(&entry->prod_link);
}

int set_heylisten_port(int channel) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    return entry && listen_as(&entry->hey_listen_link);
}

int listen_to_async_connection(rpc_stream_link *link) {
    if (link->kind != rpc_socket_link) return 1;
    // Registered before the socket listens, so that the first notice already finds its callback.
    rpc_register_event(rpc_prod_event, prod_callback);
    link->listening_socket = rpc_listen_with_notice(&link->port, notice_messages);
    store_text<char>(link->host, rpc_host_name());
    return link->listening_socket >= 0;
}

int close_async_connections(int channel) {
    rpc_channel *entry = rpc_ready_channel(channel);
    if (!entry) return 1;
    sigset_t input_signal, usual_mask;
    sigemptyset(&input_signal);
    sigaddset(&input_signal, SIGIO);
    // No notice may interrupt while the links are partly closed. The former mask is restored, not
    // just SIGIO unblocked, because the caller may have blocked it already.
    sigprocmask(SIG_BLOCK, &input_signal, &usual_mask);
    for (rpc_stream_link *link : {&entry->hey_listen_link, &entry->prod_link, &entry->reverse_link})
        rpc_end_link(link);
    ctsu_restore_signal_mask(&usual_mask);
    return 1;
}

// Prodding

int heylisten_server(int channel) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry || !prod(&entry->hey_listen_link, channel)) dummy_kov_debug_log_t("Can't prod client");
    return 1;
}

int prod_client(int channel, int function, rpc_request *request, rpc_reply *reply, int allocate_result) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry) return 0;
    if (!need_prodding(channel)) {
        dummy_kov_debug_log_t("no prodding needed");
        return call_client(channel, function, request, reply, allocate_result);
    }
    const bool is_registered = entry->comm_type == rpc_onc_tcp;
    // On an rpc_onc_tcp channel this is skipped while the prod link has no stream. The loop below
    // then just waits for the client to call in.
    if (!is_registered || entry->prod_link.write_stream) {
        prod(&entry->prod_link, channel);
        dummy_kov_debug_log_t("sent %d, func = %d", channel, function);
    }
    constexpr int patience = 1000;
    // A call served during the wait may prod in its turn, so the outer call is kept and put back
    // afterwards.
    const saved_call outer = std::exchange(prodded, {true, channel, function, request, reply, allocate_result});
    set_prod_completed(0);
    // A registered channel without a service can't be called, so waiting would be in vain.
    bool is_reached = !is_registered || entry->service;
    // The call that was served may have been another one, so only the flag ends the wait. The
    // limit applies to each round, not to the whole.
    while (is_reached && !get_prod_completed())
        is_reached = wait_for_one_call(channel, patience);
    prodded = outer; // its records are gone, whoever calls in next
    return is_reached && is_prodded_call_done;
}

int make_reversed_call() {
    if (!prodded.is_waiting) return 0;
    // A copy, since call_client may lead to another prod_client, which replaces the saved call.
    const saved_call call = prodded;
    is_prodded_call_done = call_client(call.channel, call.function, call.request, call.reply, call.allocates_result);
    // Set after a failure too, or prod_client would go on waiting. Whether the call worked is kept
    // in is_prodded_call_done.
    set_prod_completed(1);
    return is_prodded_call_done;
}

namespace {

// Somebody who has connected. Partners say at once for which channel they come, and nobody waits for those who don't.
struct prodding_caller {
    descriptor socket;
    std::string said;
};
std::list<prodding_caller> callers;
// The size of an int in XDR, whatever the machine.
constexpr std::size_t said_by_partners = 4; // bytes

// False when nobody stands at the door.
bool let_in_next() {
    constexpr std::size_t most_callers = 20;
    pollfd doors[2 * rpc_channel_count];
    int count = 0;
    for (int i = 0; rpc_channel *channel = get_rpc_table_entry(i); i++)
        if (channel->is_reversed)
            for (const rpc_stream_link *link : {&channel->prod_link, &channel->hey_listen_link})
                doors[count++] = {link->listening_socket, POLLIN, 0};
    // Half a millisecond.
    constexpr timespec patience = {0, 500'000};
    if (ppoll(doors, count, &patience, nullptr) <= 0) {
        dummy_kov_debug_log_t("Nothing doing");
        return false;
    }
    const pollfd *ready = doors;
    // ppoll has counted at least one ready entry, so this stops within the array.
    while (!ready->revents)
        ready++;
    // Whoever prods leaves right after the message, and may be gone by now.
    const int socket = rpc_accept_partner(ready->fd, true);
    // One who was turned away isn't the last in the queue, so the caller should look again.
    if (socket < 0) return true;
    // What this caller says later then raises a notice of its own.
    rpc_ask_for_notice(socket, notice_messages);
    callers.push_back({descriptor(socket), ""});
    // The 21st caller pushes out the oldest, so silent ones can't pile up.
    if (callers.size() > most_callers) callers.pop_front();
    return true;
}

// Takes what there is by now. False when more may come.
bool has_heard_out(prodding_caller &caller) {
    char bytes[said_by_partners];
    // Asks only for what is missing: after 1 byte, for 3 more. A number that arrives in pieces is
    // thus put together over several rounds.
    const ssize_t count = recv(caller.socket, bytes, sizeof bytes - caller.said.size(), MSG_DONTWAIT);
    if (count > 0) caller.said.append(bytes, count);
    // Complete, closed by the other end, or broken. With EAGAIN or EINTR the caller stays in the
    // list.
    return caller.said.size() == sizeof bytes || count == 0 || (count < 0 && errno != EAGAIN && errno != EINTR);
}

void answer_prod(std::string said) {
    int channel = -1;
    XDR decoder;
    xdrmem_create(&decoder, said.data(), static_cast<u_int>(said.size()), XDR_DECODE);
    // The number comes with its highest byte first: 0, 0, 0, 3 is channel 3. Fewer than four bytes
    // fail to decode, and those and unknown channels are ignored.
    if (!xdr_int(&decoder, &channel) || !get_rpc_table_entry(channel)) return;
    dummy_kov_debug_log_t("heard from %d", channel);
    // Off while the function is told, as the partner has just been heard from; the old setting is
    // put back below.
    const int needed_prodding = set_need_prodding(channel, 0);
    if (const rpc_foreign_program tell = call_prod_prod_frnpgm_func())
        tell(needed_prodding, 0, "prod_callback", "heard from %d", channel);
    set_need_prodding(channel, needed_prodding);
}

// False when nobody has said anything. The answer may lead back here.
bool serve_next_caller() {
    const auto caller = std::ranges::find_if(callers, has_heard_out);
    if (caller == callers.end()) return false;
    // Copied and removed before the answer, which may come back here and change the list.
    const std::string said = caller->said;
    callers.erase(caller);
    answer_prod(said);
    return true;
}

} // namespace

// One signal may stand for several connections.
int prod_callback() {
    // Takes in everybody at the door before it serves one who has spoken, and ends when neither is
    // left.
    while (let_in_next() || serve_next_caller())
        ;
    return 1;
}

void prod_signal_handler(int) {
    // Only posts the event; connections are not touched inside the signal handler.
    rpc_post_event(rpc_prod_event);
}

void win32_catch_sigio(rpc_stream_link *link) {
    pollfd input = {link->listening_socket, POLLIN, 0};
    // Waits without a limit for a connection, then does what the signal handler would do.
    rpc_poll({&input, 1}, -1);
    rpc_post_event(rpc_prod_event);
}

// What is still to be fetched

int set_prod_completed(int is_completed) {
    return std::exchange(is_prod_completed, is_completed);
}
int get_prod_completed() {
    return is_prod_completed;
}
int increment_async_request_count() {
    return ++async_request_count;
}
int decrement_async_request_count() {
    return --async_request_count;
}
int clear_async_request_count() {
    return async_request_count = 0;
}
int get_async_request_count() {
    return async_request_count;
}
