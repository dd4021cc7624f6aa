/*
 * Sends the answers to a request, over a stream link or through the RPC library. A caller may
 * first be told to wait, and the flag is_accepted then decides how the result travels: over a link
 * it gets a result word in front, and in the RPC library it goes out as a call to the address in
 * the request's callback. For one job, rpc_accept_request therefore comes before rpc_run_function
 * and rpc_answer_request.
 */
#include "files/rpc/rpc_jobs.h"

#include "base/formatter.h"
#include "base/memory_blocks.h"
#include "base/memory_checks.h"
#include "base/trap_stack.h"
#include "files/rpc/rpc_calls.h"
#include "files/rpc/rpc_dispatch.h"
#include "files/rpc/rpc_services.h"
#include "files/rpc/rpc_sides.h"

#include <algorithm>

namespace {

bool is_encodable(const rpc_job &job, rpc_reply *reply) {
    return xdr_sizeof(job.reply_coder, reply) > 0;
}

bool send_over_link(const rpc_job &job, rpc_reply *reply) {
    int result_word = rpc_result_word(rpc_channel_of(job.request->procedure), 0);
    XDR *encoder = &job.link->encoder;
    // The order on the stream is result word, reply, flush. The first step that fails ends the
    // rest and makes the result false.
    return (!job.request->is_accepted || xdr_int(encoder, &result_word)) && job.reply_coder(encoder, reply) &&
           flush_rpc_connection(job.link, job.link->write_stream);
}

bool call_back(const rpc_job &job, rpc_reply *reply, int tries, timeval timeout) {
    CLIENT *caller = create_client_callback_handle(&job.request->callback, tries);
    if (!caller) {
        clnt_pcreateerror(job.request->callback.host);
        return false;
    }
    const int result_word = static_cast<int>(job.request->callback.procedure);
    // The reply travels as the argument of this call, and no record is expected back.
    const clnt_stat status =
        rpc_call_service(caller, result_word, job.reply_coder, reply, rpc_no_record, nullptr, timeout);
    rpc_client_destroy(caller);
    if (status != RPC_SUCCESS) clnt_perrno(status);
    return status == RPC_SUCCESS;
}

bool send(const rpc_job &job, rpc_reply *reply, int tries, timeval timeout) {
    if (job.link) return send_over_link(job, reply);
    return job.request->is_accepted ? call_back(job, reply, tries, timeout)
                                    : rpc_send_reply(job.transport, job.reply_coder, reply);
}

rpc_reply reply_without_result(const rpc_job &job, rpc_reply_status status) {
    return {status, rpc_word(rpc_channel_of(job.request->procedure), 0), nullptr};
}

void call_cleanup(const trap_word (&words)[trap_cleanup_words]) {
    reinterpret_cast<memory_cleanup_function>(words[0])();
}

rpc_reply *run_with_trap(rpc_function function, rpc_request *request) {
    rpc_reply *reply = nullptr;
    const bool has_failed = trp_run(trap_memory_error, [&] {
        // Registered inside the trap, so that it belongs to this run only. The function pointer
        // arrives in call_cleanup as words[0].
        if (const auto cleanup = sd_get_trap_mem_cleanup()) trp_add_cleanup(call_cleanup, cleanup);
        reply = function(request);
    });
    if (!has_failed) return reply;
    trp_rm_trap();
    kov_printf("Serverside_dispatch: the client request exhausted available system memory.\n"
               "Server recovery appears to be successful.\n"
               "Sending the error status to the client.\n");
    return nullptr;
}

} // namespace

bool rpc_accept_request(const rpc_job &job) {
    if (job.request->callback.flags & rpc_reply_directly) return true;
    rpc_reply reply = reply_without_result(job, rpc_accepted);
    // The flag is set after send has returned, so the acceptance itself still goes out as a plain
    // reply.
    return job.request->is_accepted = send(job, &reply, 1, rpc_timeout());
}

rpc_reply *rpc_run_function(const rpc_job &job, rpc_function function) {
    if (!function) return nullptr;
    return sd_trap_mem_errors() ? run_with_trap(function, job.request) : function(job.request);
}

bool rpc_answer_request(const rpc_job &job, rpc_reply *reply, int tries, timeval timeout) {
    if (is_kov_term_killing_kovr()) return true; // nobody waits any more
    rpc_reply failure = reply_without_result(job, rpc_failed);
    // The coders find the channel and the kind of record by this word, so it must be right before
    // the size is measured.
    if (reply) reply->procedure = job.request->procedure;
    // A reply that can't be encoded has size 0. Finding that out beforehand keeps half a message
    // off the stream, and the caller still hears of the failure.
    if (!reply || !is_encodable(job, reply)) reply = &failure;
    return send(job, reply, tries, timeout);
}
