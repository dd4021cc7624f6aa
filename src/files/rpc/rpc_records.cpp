/*
 * Codes requests and replies in XDR; the same functions encode, decode and free, as x_op says. The
 * procedure word goes ahead of the record, because code_record uses it to pick the channel's
 * coder. When decoding, the word already in the structure is the expected one, and a message with
 * a different one is refused.
 */
#include "files/rpc/rpc_channels.h"

namespace {

constexpr unsigned longest_host_name = 256;

// What the record holds already says how much room it has. Replies without a result say so with procedure 0.
bool code_word(XDR *xdrs, int *word, bool has_record = true) {
    // Decoding goes into a copy, so a refused message leaves the expected word as it was. When
    // encoding, the two can't differ.
    int coded = *word;
    if (!xdr_func(xdrs, &coded)) return false;
    if (coded != *word && (has_record || coded != rpc_word(rpc_channel_of(*word), 0))) return false;
    *word = coded;
    return true;
}

bool_t code_record(XDR *xdrs, int word, rpc_record_kind kind, void *record) {
    // Nothing to free is a success, even for a channel without a coder.
    if (xdrs->x_op == XDR_FREE && !record) return true;
    const rpc_channel *channel = get_rpc_table_entry(rpc_channel_of(word));
    const rpc_record_coder coder = channel ? channel->settings.coders[kind] : nullptr;
    // An unknown channel or a missing coder makes the whole message fail, as the length of the
    // record would be unknown.
    return coder && coder(xdrs, record, rpc_procedure_of(word));
}

// XDR's own type for truth values knows no failed calls.
bool code_status(XDR *xdrs, int *status) {
    // The range is checked in both directions, so a wrong status is neither sent nor accepted.
    return xdr_int(xdrs, status) && *status >= rpc_result_follows && *status <= rpc_failed;
}

} // namespace

bool_t xdr_func(XDR *xdrs, int *word) {
    return xdr_enum(xdrs, word);
}

bool_t xdr_rpc_input_callback(XDR *xdrs, rpc_input_callback *header) {
    return xdr_string(xdrs, &header->host, longest_host_name) && xdr_u_int(xdrs, &header->program) &&
           xdr_u_int(xdrs, &header->version) && xdr_u_int(xdrs, &header->procedure) && xdr_u_int(xdrs, &header->flags);
}

bool_t xdr_client_to_server_in(XDR *xdrs, rpc_request *request) {
    return xdr_rpc_input_callback(xdrs, &request->callback) && code_word(xdrs, &request->procedure) &&
           xdr_u_int(xdrs, &request->function) &&
           code_record(xdrs, request->procedure, client_to_server_arguments, request->arguments);
}

bool_t xdr_server_to_client_in(XDR *xdrs, rpc_request *request) {
    return xdr_rpc_input_callback(xdrs, &request->callback) && code_word(xdrs, &request->procedure) &&
           code_record(xdrs, request->procedure, server_to_client_arguments, request->arguments);
}

bool_t xdr_client_to_server_out(XDR *xdrs, rpc_reply *reply) {
    // The status goes first, since it decides whether a word with procedure 0 is acceptable.
    return code_status(xdrs, &reply->status) &&
           code_word(xdrs, &reply->procedure, reply->status == rpc_result_follows) &&
           code_record(xdrs, reply->procedure, client_to_server_results, reply->result);
}

bool_t xdr_server_to_client_out(XDR *xdrs, rpc_reply *reply) {
    if (!code_status(xdrs, &reply->status)) return false;
    // In this direction a reply without a result ends after its status.
    if (reply->status != rpc_result_follows) return true;
    if (!code_word(xdrs, &reply->procedure) ||
        !code_record(xdrs, reply->procedure, server_to_client_results, reply->result))
        return false;
    // Whoever decodes gets the bare procedure number. Encoding leaves the whole word in place.
    if (xdrs->x_op == XDR_DECODE) reply->procedure = rpc_procedure_of(reply->procedure);
    return true;
}
