// Servers and clients do the same with records of their own kind: what differs between the two sides stands in one
// record, and what they share is written once, in terms of it.
#pragma once
#include "files/rpc/rpc_channels.h"

struct rpc_side {
    const char *dispatcher;                        // in messages
    bool_t (*request_coder)(XDR *, rpc_request *); // of what this side is asked
    bool_t (*reply_coder)(XDR *, rpc_reply *);     // and of what it answers
    rpc_record_kind arguments, results;
    rpc_callback_stack rpc_channel::*waits; // for results of the other side
    void (*dispatch)(int word, rpc_request *request, rpc_stream_link *link);
};
extern const rpc_side rpc_server_side, rpc_client_side;

// Pings and the disconnect consist of the procedure word alone.
constexpr bool rpc_has_record(int word) {
    return rpc_procedure_of(word) != rpc_ping && word != rpc_word(0, rpc_disconnect);
}

// What the channel's application offers under the word; null when it is nothing.
const rpc_procedure *rpc_find_procedure(int word);

// A zeroed record of one kind, with room for what any procedure of the channel sends.
void *rpc_new_record(const rpc_channel *channel, rpc_record_kind kind);
rpc_request rpc_new_request(const rpc_side &side, int word);

// Releases what was decoded into a request; 0 when the application's coder can't. Does nothing the second time.
int rpc_release_request(rpc_request *request, xdrproc_t coder);

// False, with a message, when too many calls wait already.
bool rpc_can_wait(const rpc_side &side, int channel);

// The result of the innermost call that waits is here, on a link or in a call of the library. False when nobody waits
// or it is damaged.
bool rpc_take_result(const rpc_side &side, int word, rpc_stream_link *link, SVCXPRT *transport);
