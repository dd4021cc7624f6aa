// The records of remote procedure calls and their XDR coders. A server offers functions, its clients call them and
// offer call-backs of their own; requests and replies in the two directions differ a little on the wire.
#pragma once
#include <cstdint>
#include <rpc/xdr.h>

// A procedure word names a procedure of a channel: the channel's index stands in bits 16 to 23.
constexpr int rpc_channel_bits = 0xFF0000;

constexpr int rpc_channel_of(int word) {
    return (word & rpc_channel_bits) >> 16;
}
constexpr int rpc_procedure_of(int word) {
    return word & ~rpc_channel_bits;
}
constexpr int rpc_word(int channel, int procedure) {
    return rpc_procedure_of(procedure) | (channel << 16 & rpc_channel_bits);
}

enum rpc_own_procedures {
    rpc_ping = 0,            // of every channel
    rpc_callback_return = 1, // of every channel: the result of an accepted request
    rpc_disconnect = 3,      // of channel 0 only
};

// The word with which a result comes back. Where several callers can be answered in any order, bits 24 to 31 say which
// of the calls that wait it is for, the outermost being 0.
constexpr int rpc_result_word(int channel, int level) {
    return rpc_word(channel, rpc_callback_return | level << 24);
}
constexpr int rpc_level_of(int word) {
    return word >> 24;
}
constexpr bool rpc_is_result(int word) {
    return (word & 0xFFFF) == rpc_callback_return;
}

// Where the result of a request goes: the callback service of its sender. Heads every request.
struct rpc_input_callback {
    char *host; // at most 256 characters
    unsigned program, version, procedure;
    unsigned flags;
};
enum rpc_request_flags {
    rpc_reply_directly = 1, // the result is the reply; the function then can't call its caller back
    rpc_follows_prod = 2,
};

struct rpc_request {
    rpc_input_callback callback;
    int procedure;     // the procedure word
    unsigned function; // an index that goes with it, from clients to servers only
    void *arguments;

    // Never sent.
    std::intptr_t words[3]; // what async_set_callback gave for this request
    bool is_accepted;       // its sender has got a reply, and waits for the result to come by callback
};

enum rpc_reply_status {
    rpc_result_follows,
    rpc_accepted, // the result will come as a call of rpc_callback_return
    rpc_failed,
};
struct rpc_reply {
    int status;
    int procedure;
    void *result;
};

// Codes the record of one procedure, given without the channel's bits. Procedure 0 has no record: coders are called for
// it too, with any record or none, and code nothing then.
using rpc_record_coder = bool_t (*)(XDR *xdrs, void *record, int procedure);

// Records have room for what one procedure sends. So decoders expect the word of the call in the procedure field, and
// take no other one than that, or the bare channel in a reply without a result.
bool_t xdr_func(XDR *xdrs, int *word);
bool_t xdr_rpc_input_callback(XDR *xdrs, rpc_input_callback *header);
bool_t xdr_client_to_server_in(XDR *xdrs, rpc_request *request);
bool_t xdr_server_to_client_in(XDR *xdrs, rpc_request *request);
bool_t xdr_client_to_server_out(XDR *xdrs, rpc_reply *reply);
bool_t xdr_server_to_client_out(XDR *xdrs, rpc_reply *reply); // leaves the procedure without the channel's bits

// The form in which the RPC library takes coders.
template <class Record> xdrproc_t rpc_library_coder(bool_t (*coder)(XDR *, Record *)) {
    return reinterpret_cast<xdrproc_t>(coder);
}

// Where a call or its answer has no record.
inline const xdrproc_t rpc_no_record = rpc_library_coder<void>([](XDR *, void *) -> bool_t { return true; });
