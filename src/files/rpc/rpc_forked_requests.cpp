#include "files/rpc/rpc_forked_requests.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "files/rpc/rpc_crash.h"
#include "files/rpc/rpc_dispatch.h"
#include "files/rpc/rpc_jobs.h"
#include "files/rpc/rpc_services.h"
#include "files/rpc/rpc_sides.h"
#include "files/system/spawn.h"

#include <algorithm>
#include <poll.h>
#include <sys/wait.h>
#include <utility>

namespace {

int process_limit;
pid_t *running_children, *listed_children; // free slots of the first hold 0
int is_forked, force_crash;

int running_count() {
    const auto children = xar_elements(running_children);
    return static_cast<int>(std::count_if(begin(children), end(children), [](pid_t child) { return child != 0; }));
}

// Runs the function and tells the sender how it went.
bool run_and_answer(const rpc_job &job, rpc_function function) {
    rpc_reply *reply = rpc_run_function(job, function);
    const int tries = rpc_client_has_left() ? 1 : 5;
    const bool is_told = rpc_answer_request(job, reply, tries);
    if (!reply || !is_told) kov_printf("Error in run_spawned_function(): %s\n", is_forked ? "Child." : "Parent.");
    return reply && is_told;
}

// The parent goes on with its transports, so the child leaves them alone.
int run_in_child(const rpc_job &job, rpc_channel *channel, rpc_function function) {
    set_process_forked(1);
    rpc_set_job_to_report(&job);
    rpc_arm_crash_handler();
    for (int i = 0; i < svc_max_pollfd; i++)
        svc_pollfd[i].fd = -1;
    channel->service = nullptr;
    job.request->is_accepted = !(job.request->callback.flags & rpc_reply_directly);
    if (!run_and_answer(job, function)) crash();
    return 0;
}

bool run_in_child_process(const rpc_job &job, rpc_channel *channel, rpc_function function) {
    if (!get_free_process_slot()) {
        rpc_refuse_call(job.transport);
        return false;
    }
    const pid_t child = spawn([&] { return run_in_child(job, channel, function); });
    if (child < 0) {
        kov_printf("ERROR::Failed to fork child process\n");
        rpc_refuse_call(job.transport);
        return false;
    }
    append_pid_to_pid_list(child);
    return rpc_accept_request(job);
}

} // namespace

int set_forkable_process_limit(int limit) {
    return process_limit = std::max(limit, 0);
}

int get_free_process_slot() {
    return running_count() < process_limit;
}

int is_forkable_request(const rpc_channel *channel, int function) {
    if (process_limit == 0) return 0;
    for (const rpc_forkable_function &row : channel->settings.forkable_functions)
        if (row.function == function) return row.is_forkable(function, function, 8 * function) == 1;
    return 0;
}

int append_pid_to_pid_list(pid_t child) {
    for (pid_t &slot : xar_elements(running_children)) {
        if (slot) continue;
        slot = child;
        return 1;
    }
    xar_alloc_or_append(&running_children, 1, std::max(process_limit, 1), &child);
    return 1;
}

int bury_dead_children(int word) {
    for (pid_t &child : xar_elements(running_children))
        if (child && waitpid(child, nullptr, WNOHANG) != 0) child = 0;
    return word;
}

int get_pid_list(int *count, pid_t **children) {
    xar_free(&listed_children);
    for (const pid_t child : xar_elements(running_children))
        if (child) xar_alloc_or_append(&listed_children, 1, std::max(process_limit, 1), &child);
    *count = xar_count_func(&listed_children);
    *children = listed_children;
    return 1;
}

int set_process_forked(int value) {
    return std::exchange(is_forked, value);
}

int is_process_forked() {
    return is_forked;
}

int force_crash_on_failure(int value) {
    return std::exchange(force_crash, value);
}

int debug_force_crash() {
    return force_crash;
}

int run_spawned_function(SVCXPRT *transport, rpc_channel *channel, int function, rpc_request *request,
                         rpc_function procedure, xdrproc_t argument_coder, xdrproc_t result_coder) {
    const rpc_job job = {request, result_coder, transport, nullptr};
    if (!get_free_process_slot()) bury_dead_children();
    bool is_served;
    if (is_forkable_request(channel, function)) {
        is_served = run_in_child_process(job, channel, procedure);
    } else {
        rpc_accept_request(job);
        is_served = run_and_answer(job, procedure);
    }
    rpc_release_request(request, argument_coder);
    return is_served;
}
