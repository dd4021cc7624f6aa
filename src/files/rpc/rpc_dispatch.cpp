#include "files/rpc/rpc_dispatch.h"

#include "base/formatter.h"
#include "base/text_conversions.h"
#include "files/rpc/rpc_crash.h"
#include "files/rpc/rpc_forked_requests.h"
#include "files/rpc/rpc_jobs.h"
#include "files/rpc/rpc_partners.h"
#include "files/rpc/rpc_prodding.h"
#include "files/rpc/rpc_services.h"
#include "files/rpc/rpc_sides.h"

#include <cstdlib>
#include <rpc/pmap_clnt.h>
#include <unistd.h>
#include <utility>

namespace {

unsigned dispatch_count;
rpc_input_callback callee;
char callee_host[257] = "";
int waits_for_result, blocks_calls, shuts_down, exits_after_request;
rpc_terminate_function terminate_function;

struct {
    int channel;
    SVCXPRT *transport;
} leaving;

// The caller learns that its request will not be served: from an error of the library, or by a failure on a link.
void refuse(const rpc_job &job, void (*error)(SVCXPRT *)) {
    if (job.link)
        rpc_answer_request(job, nullptr);
    else
        rpc_send_error(job.transport, error);
}

void answer_ping(const rpc_job &job) {
    rpc_reply alive = {};
    if (job.link)
        rpc_answer_request(job, &alive);
    else
        rpc_send_reply(job.transport, rpc_no_record, nullptr);
}

void let_client_go(const rpc_job &job) {
    if (!job.link && !rpc_comes_from_owner(job.transport->xp_fd)) return refuse(job, svcerr_weakauth);
    set_disconnect_forever_info(0, job.transport);
    if (terminate_function)
        terminate_function(0, job.transport, 0);
    else
        disconnect_forever();
}

void report_unknown_procedure(const rpc_side &side, const rpc_job &job) {
    const int index = rpc_procedure_of(job.request->procedure);
    if (job.link)
        kov_printf("%s dispatcher: invalid function id %d\n", side.dispatcher, index);
    else if (&side == &rpc_client_side)
        kov_printf("invalid function id %d\n", index);
}

// A request names the host to which its result goes, which must be the one that it comes from.
bool take_arguments(const rpc_side &side, const rpc_job &job) {
    *job.request = rpc_new_request(side, job.request->procedure);
    if (!svc_getargs(job.transport, rpc_library_coder(side.request_coder), job.request)) {
        kov_printf("returning because bad in args\n");
        refuse(job, svcerr_decode);
        return false;
    }
    if (!rpc_comes_from(job.transport->xp_fd, job.request->callback.host)) {
        refuse(job, svcerr_weakauth);
        return false;
    }
    rpc_take_for_partner(job.transport->xp_fd);
    return true;
}

void run_on_server(const rpc_job &job, rpc_function function) {
    if (!job.link) {
        const int channel = rpc_channel_of(job.request->procedure), needed_prodding = set_need_prodding(channel, 0);
        run_spawned_function(job.transport, get_rpc_table_entry(channel), job.request->function, job.request, function,
                             rpc_library_coder(rpc_server_side.request_coder), job.reply_coder);
        set_need_prodding(channel, needed_prodding);
        return;
    }
    rpc_accept_request(job);
    rpc_reply *reply = rpc_run_function(job, function);
    if (!reply) kov_printf("userprog action function not loaded\n");
    rpc_answer_request(job, reply);
}

void run_on_client(const rpc_job &job, rpc_function function) {
    rpc_accept_request(job);
    setup_client_crash_signals(job.transport, job.request);
    rpc_reply *reply = rpc_run_function(job, function);
    reset_client_crash_signals();
    if (!reply) kov_printf("userprog action function not loaded\n");
    constexpr int tries = 6;
    if (!rpc_answer_request(job, reply, tries) && !job.link) kov_printf("kovdevprog dispatcher: callback failed\n");
}

void serve(const rpc_side &side, const rpc_job &job, rpc_function function) {
    const rpc_input_callback &sender = job.request->callback;
    if (sender.flags & rpc_follows_prod && !get_prod_completed()) increment_async_request_count();
    set_callee_info(&sender);
    set_disconnect_forever_info(rpc_channel_of(job.request->procedure),
                                sender.flags & rpc_reply_directly ? job.transport : nullptr);
    &side == &rpc_server_side ? run_on_server(job, function) : run_on_client(job, function);
}

void leave_if_asked() {
    if (shuts_down) {
        disconnect_forever();
        std::exit(0);
    }
    if (exits_after_request) {
        sleep(5); // the partner is still to fetch the result
        std::exit(0);
    }
}

void dispatch(const rpc_side &side, const rpc_job &job) {
    const int word = job.request->procedure;
    if (rpc_procedure_of(word) == rpc_ping) return answer_ping(job);
    if (waits_for_result && blocks_calls) return refuse(job, rpc_refuse_call);
    if (word == rpc_word(0, rpc_disconnect)) return let_client_go(job);
    const rpc_procedure *procedure = rpc_find_procedure(word);
    if (!procedure) {
        report_unknown_procedure(side, job);
        return refuse(job, svcerr_noproc);
    }
    if (job.link || take_arguments(side, job)) serve(side, job, procedure->function);
}

void dispatch_and_release(const rpc_side &side, const rpc_job &job) {
    dispatch(side, job);
    rpc_release_request(job.request, rpc_library_coder(side.request_coder));
    leave_if_asked();
}

// If the server dies from now on, it tells the client. What is served while the server waits for a result is no reason
// to forget the request for which it waits.
class crash_watch {
public:
    explicit crash_watch(const rpc_job *job) : outer(rpc_set_job_to_report(job)) {
        if (waits_for_result && outer) rpc_set_job_to_report(outer);
        rpc_arm_crash_handler();
    }
    ~crash_watch() { rpc_set_job_to_report(outer); }
    crash_watch(const crash_watch &) = delete;
    crash_watch &operator=(const crash_watch &) = delete;

private:
    const rpc_job *const outer;
};

// A caller may go while its request is served and others are waited for. The library would then release the transport
// under our feet, so it is kept until the request is done; the library looks at it again after that.
class transport_in_use {
public:
    explicit transport_in_use(SVCXPRT *used)
        : transport(used), usual(used->xp_ops), kept(*usual), outer(std::exchange(innermost, this)) {
        kept.xp_destroy = leave;
        transport->xp_ops = &kept;
    }
    ~transport_in_use() {
        transport->xp_ops = usual;
        innermost = outer;
    }
    transport_in_use(const transport_in_use &) = delete;
    transport_in_use &operator=(const transport_in_use &) = delete;

    // Whether a program of that user waits for its request.
    static bool serves_user_of(const SVCXPRT *caller) {
        for (const transport_in_use *next = innermost; next; next = next->outer)
            if (next->transport != caller && rpc_have_same_user(next->transport->xp_fd, caller->xp_fd)) return true;
        return false;
    }

    static bool has_caller_left() { return innermost && innermost->has_left; }

private:
    static void leave(SVCXPRT *transport) {
        xprt_unregister(transport);
        for (transport_in_use *next = innermost; next; next = next->outer)
            if (next->transport == transport) next->has_left = true;
    }

    static inline transport_in_use *innermost;

    SVCXPRT *const transport;
    const struct __rpc_svcxprt::xp_ops *const usual;
    struct __rpc_svcxprt::xp_ops kept;
    transport_in_use *const outer;
    bool has_left = false;
};

void take_result(const rpc_side &side, int word, SVCXPRT *transport) {
    if (rpc_take_result(side, word, nullptr, transport))
        rpc_send_reply(transport, rpc_no_record, nullptr);
    else
        rpc_send_error(transport, svcerr_decode);
}

rpc_job new_job(const rpc_side &side, rpc_request *request, SVCXPRT *transport, rpc_stream_link *link) {
    return {request, rpc_library_coder(side.reply_coder), transport, link};
}

} // namespace

void serverside_dispatch(svc_req *call, SVCXPRT *transport) {
    const transport_in_use guard(transport);
    dispatch_count++;
    rpc_request request = {};
    request.procedure = static_cast<int>(call->rq_proc);
    if (rpc_is_result(request.procedure)) {
        // The server may have called back a client of another user.
        const bool is_awaited = rpc_comes_from_partner(transport->xp_fd) || transport_in_use::serves_user_of(transport);
        return is_awaited ? take_result(rpc_server_side, request.procedure, transport)
                          : rpc_send_error(transport, svcerr_weakauth);
    }
    const rpc_job job = new_job(rpc_server_side, &request, transport, nullptr);
    const crash_watch watch(&job);
    dispatch_and_release(rpc_server_side, job);
}

void serverside_dispatch(int word, rpc_request *request, rpc_stream_link *link) {
    dispatch_count++;
    request->procedure = word;
    const rpc_job job = new_job(rpc_server_side, request, nullptr, link);
    const crash_watch watch(&job);
    dispatch_and_release(rpc_server_side, job);
}

void clientside_dispatch(svc_req *call, SVCXPRT *transport) {
    const transport_in_use guard(transport);
    rpc_request request = {};
    request.procedure = static_cast<int>(call->rq_proc);
    if (!rpc_comes_from_partner(transport->xp_fd)) return rpc_send_error(transport, svcerr_weakauth);
    if (rpc_is_result(request.procedure)) return take_result(rpc_client_side, request.procedure, transport);
    const rpc_job job = new_job(rpc_client_side, &request, transport, nullptr);
    dispatch_and_release(rpc_client_side, job);
}

void clientside_dispatch(int word, rpc_request *request, rpc_stream_link *link) {
    request->procedure = word;
    const rpc_job job = new_job(rpc_client_side, request, nullptr, link);
    dispatch_and_release(rpc_client_side, job);
}

unsigned rpc_dispatch_count() {
    return dispatch_count;
}

bool rpc_client_has_left() {
    return transport_in_use::has_caller_left();
}

int rpc_does_callback(int word) {
    return word != rpc_callback_return;
}

const rpc_input_callback &rpc_callee_info() {
    return callee;
}

int set_callee_info(const rpc_input_callback *header) {
    callee = *header;
    store_text<char>(callee_host, header->host ? header->host : "");
    callee.host = callee_host;
    return 1;
}

int set_waiting_for_cb_reply(int is_waiting) {
    return std::exchange(waits_for_result, is_waiting);
}

int rpc_set_block_in_calls(int is_blocking) {
    return std::exchange(blocks_calls, is_blocking);
}

int set_user_terminate_func(rpc_terminate_function function) {
    terminate_function = function;
    return 1;
}

int set_disconnect_forever_info(int channel, SVCXPRT *transport) {
    leaving = {channel, transport};
    return 1;
}

int disconnect_forever() {
    rpc_channel *channel = get_rpc_table_entry(leaving.channel);
    if (!channel) return 0;
    if (channel->comm_type != rpc_onc_tcp)
        return flush_rpc_connection(&channel->main_link, channel->main_link.write_stream);
    if (leaving.transport) rpc_send_reply(std::exchange(leaving.transport, nullptr), rpc_no_record, nullptr);
    pmap_unset(channel->program, rpc_service_version);
    return 1;
}

int set_serverside_shutdown_now(int is_wanted) {
    return std::exchange(shuts_down, is_wanted);
}

int set_defer_exit(int) {
    return std::exchange(exits_after_request, 1);
}
