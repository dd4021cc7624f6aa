// Requests that a server of the RPC library runs in a child process, so that it can serve others meanwhile.
#pragma once
#include "files/rpc/rpc_channels.h"

#include <sys/types.h>

int set_forkable_process_limit(int limit); // 0: no request is forkable
int get_free_process_slot();
int is_forkable_request(const rpc_channel *channel, int function);

int append_pid_to_pid_list(pid_t child);
int bury_dead_children(int = 0);
int get_pid_list(int *count, pid_t **children); // the list is valid until the next call

int set_process_forked(int is_forked);
int is_process_forked();
int force_crash_on_failure(int value); // not 0: a child that crashes takes its parent along
int debug_force_crash();

// Serves a request, possibly in a child. 1, or 0 when the caller was told that it failed.
int run_spawned_function(SVCXPRT *transport, rpc_channel *channel, int function, rpc_request *request,
                         rpc_function procedure, xdrproc_t argument_coder, xdrproc_t result_coder);
