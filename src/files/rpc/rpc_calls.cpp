#include "files/rpc/rpc_calls.h"

#include "base/formatter.h"
#include "base/memory_blocks.h"
#include "files/rpc/rpc_dispatch.h"
#include "files/rpc/rpc_prodding.h"
#include "files/rpc/rpc_servers.h"
#include "files/rpc/rpc_services.h"
#include "files/rpc/rpc_sides.h"
#include "files/rpc/rpc_waits.h"

#include <cstdio>

namespace {

bool is_client_told_to_end;

// What one side asks of the other, with records of its own: the caller's request stays as it is, and the reply is read
// also when nobody wants it.
class outgoing_call {
public:
    outgoing_call(const rpc_side &called_side, int channel, int function, const rpc_request *wanted_request,
                  rpc_reply *wanted_reply, bool allocates_result)
        : callee(called_side), table(get_rpc_table_entry(channel)), reply(wanted_reply ? wanted_reply : &unwanted) {
        if (wanted_request) {
            request = *wanted_request;
            word = rpc_word(channel, request.procedure);
        } else {
            word = rpc_word(function == rpc_disconnect ? 0 : channel, function);
        }
        request.procedure = reply->procedure = word;
        request.function = function;
        if (!wanted_reply || allocates_result) *reply = {0, word, rpc_new_record(table, callee.results)};
        is_complete = wanted_request || !rpc_has_record(word);
    }
    ~outgoing_call() {
        if (!unwanted.result) return;
        XDR release = {};
        release.x_op = XDR_FREE;
        table->settings.coders[callee.results](&release, unwanted.result, rpc_procedure_of(unwanted.procedure));
        rlsmem(unwanted.result);
    }
    outgoing_call(const outgoing_call &) = delete;
    outgoing_call &operator=(const outgoing_call &) = delete;

    bool is_encodable() { return !rpc_has_record(word) || xdr_sizeof(request_coder(), &request) > 0; }

    clnt_stat send_to_service(CLIENT *client) {
        return rpc_call_service(client, word, request_coder(), &request, reply_coder(), reply);
    }

    bool send_over(rpc_stream_link &link) {
        return link.write_stream && xdr_int(&link.encoder, &word) && request_coder()(&link.encoder, &request) &&
               flush_rpc_connection(&link, link.write_stream);
    }

    // The disconnect gets no reply on a link.
    bool read_reply(rpc_stream_link &link) {
        return word == rpc_word(0, rpc_disconnect) || callee.reply_coder(&link.decoder, reply);
    }

    const rpc_side &callee;
    const rpc_channel *const table;
    rpc_request request = {};
    rpc_reply *const reply;
    int word;
    bool is_complete; // the procedure takes no arguments, or they are there

private:
    // The library answers for procedures without records.
    xdrproc_t request_coder() const {
        return rpc_has_record(word) ? rpc_library_coder(callee.request_coder) : rpc_no_record;
    }
    xdrproc_t reply_coder() const {
        return rpc_has_record(word) ? rpc_library_coder(callee.reply_coder) : rpc_no_record;
    }

    rpc_reply unwanted = {};
};

int fail(int error) {
    rpc_seterr(error);
    return 0;
}

// Waits for the result where the reply was only that the request is accepted.
int take_outcome(outgoing_call &call, int channel, int (*wait)(int, xdrproc_t, rpc_reply *)) {
    if (call.reply->status == rpc_accepted) {
        call.reply->procedure = call.word;
        if (!wait(channel, rpc_library_coder(call.callee.reply_coder), call.reply)) return 0;
    }
    return call.reply->status == rpc_failed ? fail(rpc_no_answer) : 1;
}

// Calls

rpc_server_row *find_server(rpc_channel *channel, int program) {
    if (program == get_server_progid()) return &channel->servers[channel->selected_server];
    for (int row = 0; row < channel->server_count; row++)
        if (channel->servers[row].program == program) return &channel->servers[row];
    return nullptr;
}

bool can_be_tried_again(clnt_stat status) {
    return status == RPC_CANTSEND || status == RPC_CANTRECV || status == RPC_FAILED;
}

bool call_registered_server(int channel, rpc_server_row *row, outgoing_call &call) {
    constexpr int most_failures = 3;
    for (int failures = 0; failures < most_failures; failures++) {
        if (!row->client && !reattach_to_server(channel, row)) continue;
        const clnt_stat status = call.send_to_service(row->client);
        if (status == RPC_SUCCESS) return true;
        rpc_err error;
        clnt_geterr(row->client, &error);
        if (status == RPC_AUTHERROR && error.re_why == AUTH_OK) return fail(rpc_call_refused);
        if (status == RPC_TIMEDOUT) return fail(rpc_no_answer);
        kov_printf("server_clnt_call()  CALL Failed %s\n", clnt_sperrno(status));
        if (status == RPC_SYSTEMERROR)
            kov_printf("server_clnt_call()  Application Error: Unable to process request \n");
        if (!can_be_tried_again(status)) return false;
        rpc_client_destroy(row->client);
        row->client = nullptr;
    }
    return fail(rpc_no_answer);
}

bool call_linked_server(rpc_server_row *row, outgoing_call &call) {
    if (!call.is_encodable()) {
        kov_printf("xdr_in client->server %ws: data mismatch, function %d\n", row->host, call.word);
        return false;
    }
    if (make_rpc_connection(row) && call.send_over(row->link) && call.read_reply(row->link)) return true;
    row->program = 0;
    return fail(rpc_link_broken);
}

bool call_registered_client(outgoing_call &call) {
    const rpc_input_callback &caller = rpc_callee_info();
    CLIENT *client = create_client_callback_handle(&caller);
    if (!client) {
        clnt_pcreateerror(caller.host);
        return false;
    }
    const bool is_answered = call.send_to_service(client) == RPC_SUCCESS;
    if (!is_answered) clnt_perror(client, caller.host);
    rpc_client_destroy(client);
    return is_answered;
}

bool call_linked_client(rpc_stream_link &link, outgoing_call &call) {
    if (!call.is_encodable() || !call.send_over(link)) return false;
    if (call.read_reply(link)) return true;
    std::perror("call_client() xdr_out");
    return fail(rpc_link_broken);
}

} // namespace

int call_server(int channel, int program, int function, rpc_request *request, rpc_reply *reply, int allocate_result) {
    rpc_seterr(rpc_no_error);
    if (function == -1) return 1;
    rpc_channel *entry = rpc_ready_channel(channel);
    rpc_server_row *row = entry ? find_server(entry, program) : nullptr;
    if (!row || row->program == 0) return fail(rpc_no_answer);

    outgoing_call call(rpc_server_side, channel, function, request, reply, allocate_result);
    if (!call.is_complete) return fail(rpc_call_refused);
    const bool is_registered = row->comm_type == rpc_onc_tcp, is_nested = entry->client_callbacks.level >= 0;
    if (is_registered && !entry->service && !register_client_rpc(channel, 0)) return 0;
    clientside_init_callback(channel, &call.request.callback);
    if (is_registered) call.request.callback.procedure = rpc_result_word(channel, entry->client_callbacks.level + 1);
    unsigned &flags = call.request.callback.flags;
    if (lookup_callback_status_from_table(channel, function)) flags |= rpc_reply_directly;
    if (!(flags & rpc_reply_directly) && !rpc_can_wait(rpc_client_side, channel)) return 0;
    if (are_we_reversed(channel) && need_prodding(channel) && row == entry->servers) {
        flags |= rpc_follows_prod;
        heylisten_server(channel);
    }

    entry->called_server = static_cast<int>(row - entry->servers);
    const bool is_answered = is_registered ? call_registered_server(channel, row, call) : call_linked_server(row, call);
    const int success = is_answered && take_outcome(call, channel, clientside_wait_for_callback);
    if (!is_registered && !is_nested) close_rpc_connection(&row->link);
    return success;
}

int call_client(int channel, int function, rpc_request *request, rpc_reply *reply, int allocate_result) {
    rpc_seterr(rpc_no_error);
    if (function == -1) return 1;
    rpc_channel *entry = rpc_ready_channel(channel);
    if (!entry) return fail(rpc_no_answer);
    if (function == rpc_disconnect && channel == 0 && are_we_reversed(channel)) is_client_told_to_end = true;

    outgoing_call call(rpc_client_side, channel, function, request, reply, allocate_result);
    if (!call.is_complete) return fail(rpc_call_refused);
    if (!rpc_can_wait(rpc_server_side, channel)) return 0;
    serverside_init_callback(channel, &call.request.callback);
    const bool is_registered = entry->comm_type == rpc_onc_tcp;
    if (is_registered) call.request.callback.procedure = rpc_result_word(channel, entry->server_callbacks.level + 1);
    const bool is_answered = is_registered ? call_registered_client(call) : call_linked_client(entry->main_link, call);
    if (!is_answered || is_client_told_to_end) return is_answered;
    return take_outcome(call, channel, serverside_wait_for_callback);
}

namespace {

int fill_header(int channel, int program, rpc_input_callback *header) {
    *header = {.host = const_cast<char *>(rpc_host_name()), // coders take texts that they could change
               .program = static_cast<unsigned>(program),
               .version = rpc_service_version,
               .procedure = static_cast<unsigned>(rpc_result_word(channel, 0)),
               .flags = 0};
    return 1;
}

} // namespace

int clientside_init_callback(int channel, rpc_input_callback *header) {
    return fill_header(channel, get_rpc_table_entry(channel)->client_program, header);
}

int serverside_init_callback(int channel, rpc_input_callback *header) {
    return fill_header(channel, get_rpc_table_entry(channel)->program, header);
}

int is_kov_term_killing_kovr() {
    return is_client_told_to_end;
}
