#include "files/rpc/rpc_prodding.h"

#include "base/debug_log.h"
#include "base/signal_items.h"
#include "base/text_conversions.h"
#include "files/rpc/rpc_calls.h"
#include "files/rpc/rpc_events.h"
#include "files/rpc/rpc_partners.h"
#include "files/rpc/rpc_waits.h"

#include <cerrno>
#include <poll.h>
#include <utility>

namespace {

int is_prod_completed, is_prodded_call_done, async_request_count;

// The call that the prodded partner is to fetch.
struct saved_call {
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
    rpc_register_event(rpc_prod_event, prod_callback);
    link->listening_socket =
        rpc_listen_with_notice(&link->port, {"could not set pid, errno = %d\n", "could not set FASYNC, errno = %d \n"});
    store_text<char>(link->host, rpc_host_name());
    return link->listening_socket >= 0;
}

int close_async_connections(int channel) {
    rpc_channel *entry = rpc_ready_channel(channel);
    if (!entry) return 1;
    sigset_t input_signal, usual_mask;
    sigemptyset(&input_signal);
    sigaddset(&input_signal, SIGIO);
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
    if (!is_registered || entry->prod_link.write_stream) {
        prod(&entry->prod_link, channel);
        dummy_kov_debug_log_t("sent %d, func = %d", channel, function);
    }
    constexpr int patience = 1000;
    const saved_call outer = std::exchange(prodded, {true, channel, function, request, reply, allocate_result});
    set_prod_completed(0);
    bool is_reached = !is_registered || entry->service;
    while (is_reached && !get_prod_completed())
        is_reached = wait_for_one_call(channel, patience);
    prodded = outer; // its records are gone, whoever calls in next
    return is_reached && is_prodded_call_done;
}

int make_reversed_call() {
    if (!prodded.is_waiting) return 0;
    const saved_call call = prodded;
    is_prodded_call_done = call_client(call.channel, call.function, call.request, call.reply, call.allocates_result);
    set_prod_completed(1);
    return is_prodded_call_done;
}

// Serves the first partner that has prodded us; false when there is none.
static bool serve_prod() {
    pollfd sockets[2 * rpc_channel_count];
    int count = 0;
    for (int i = 0; rpc_channel *channel = get_rpc_table_entry(i); i++)
        if (channel->is_reversed)
            for (const rpc_stream_link *link : {&channel->prod_link, &channel->hey_listen_link})
                sockets[count++] = {link->listening_socket, POLLIN, 0};
    constexpr timespec patience = {0, 500'000};
    if (ppoll(sockets, count, &patience, nullptr) <= 0) {
        dummy_kov_debug_log_t("Nothing doing");
        return false;
    }
    const pollfd *ready = sockets;
    while (!ready->revents)
        ready++;

    rpc_stream_link link = {};
    link.kind = rpc_socket_link;
    int channel = -1;
    const bool is_heard =
        rpc_use_socket(&link, rpc_accept_partner(ready->fd, true)) && xdr_int(&link.decoder, &channel);
    rpc_end_link(&link);
    if (!is_heard || !get_rpc_table_entry(channel)) return true;
    dummy_kov_debug_log_t("heard from %d", channel);
    const int needed_prodding = set_need_prodding(channel, 0);
    if (const rpc_foreign_program tell = call_prod_prod_frnpgm_func())
        tell(needed_prodding, 0, "prod_callback", "heard from %d", channel);
    set_need_prodding(channel, needed_prodding);
    return true;
}

// One signal may stand for several connections.
int prod_callback() {
    while (serve_prod())
        ;
    return 1;
}

void prod_signal_handler(int) {
    rpc_post_event(rpc_prod_event);
}

void win32_catch_sigio(rpc_stream_link *link) {
    pollfd input = {link->listening_socket, POLLIN, 0};
    while (poll(&input, 1, -1) < 0 && errno == EINTR)
        ;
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
