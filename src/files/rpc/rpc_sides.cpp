/*
 * Holds the two tables of what servers and clients do differently, and the steps that both share.
 * A procedure word carries the channel, the procedure and the level of the waiting call, and the
 * functions here take it apart to find their data. A call that passes rpc_can_wait gets an entry
 * on the side's stack of waits, and rpc_take_result later decodes the partner's answer into that
 * entry.
 */
#include "files/rpc/rpc_sides.h"

#include "base/debug_log.h"
#include "base/formatter.h"
#include "base/memory_blocks.h"
#include "files/rpc/rpc_dispatch.h"

#include <algorithm>

const rpc_side rpc_server_side = {
    .dispatcher = "userprog",
    .request_coder = xdr_client_to_server_in,
    .reply_coder = xdr_client_to_server_out,
    .arguments = client_to_server_arguments,
    .results = client_to_server_results,
    .waits = &rpc_channel::server_callbacks,
    .dispatch = serverside_dispatch,
};

const rpc_side rpc_client_side = {
    .dispatcher = "kovdevprog",
    .request_coder = xdr_server_to_client_in,
    .reply_coder = xdr_server_to_client_out,
    .arguments = server_to_client_arguments,
    .results = server_to_client_results,
    .waits = &rpc_channel::client_callbacks,
    .dispatch = clientside_dispatch,
};

const rpc_procedure *rpc_find_procedure(int word) {
    const rpc_channel *channel = rpc_ready_channel(rpc_channel_of(word));
    const int index = rpc_procedure_of(word);
    // Both bounds matter: with a procedure_count of 5, index 4 is the last one found, and 5 gives
    // null.
    const bool is_there =
        channel && rpc_has_record(word) && index > rpc_callback_return && index < channel->settings.procedure_count;
    return is_there ? &channel->settings.procedures[index] : nullptr;
}

void *rpc_new_record(const rpc_channel *channel, rpc_record_kind kind) {
    return getmem(std::max(channel->settings.sizes[kind], 1));
}

rpc_request rpc_new_request(const rpc_side &side, int word) {
    const rpc_channel *channel = rpc_ready_channel(rpc_channel_of(word));
    rpc_request request = {};
    request.procedure = word;
    // Without a ready channel, or for a word that has no record, the arguments stay null.
    if (channel && rpc_has_record(word)) request.arguments = rpc_new_record(channel, side.arguments);
    return request;
}

int rpc_release_request(rpc_request *request, xdrproc_t coder) {
    XDR release = {};
    // With XDR_FREE the coder frees what decoding had allocated inside the record. The record
    // itself is a separate block, released below even when the coder fails.
    release.x_op = XDR_FREE;
    const bool is_released = coder(&release, request);
    if (!is_released) kov_printf("unable to free arguments");
    relmem(&request->arguments);
    return is_released;
}

bool rpc_can_wait(const rpc_side &side, int channel) {
    // The next wait takes level + 1. If the limit were 8, level 6 could still go on to 7, and
    // level 7 would be refused.
    if ((get_rpc_table_entry(channel)->*side.waits).level < rpc_most_nested_waits - 1) return true;
    if (&side == &rpc_client_side)
        kov_printf("kovdevprog: callback nesting too deep !\n");
    else
        dummy_kov_debug_log_t("error: callback nesting too deep!");
    return false;
}

bool rpc_take_result(const rpc_side &side, int word, rpc_stream_link *link, SVCXPRT *transport) {
    rpc_channel *channel = rpc_ready_channel(rpc_channel_of(word));
    if (!channel) return false;
    rpc_callback_stack &stack = channel->*side.waits;
    const int level = link ? stack.level : rpc_level_of(word); // a link has one partner, who answers in turn
    // An answer for a level that has ended, or that was answered before, must not write into a
    // reply again.
    if (level < 0 || level > stack.level || stack.waits[level].has_arrived) return false;
    // These are references into the stack: setting has_arrived here is what ends the loop of the
    // call that waits.
    auto &[coder, reply, has_arrived] = stack.waits[level];
    has_arrived = link ? coder(&link->decoder, reply) : svc_getargs(transport, coder, reply);
    if (!has_arrived && &side == &rpc_server_side) kov_printf("server_xdr_callback from client: data mismatch\n");
    return has_arrived;
}
