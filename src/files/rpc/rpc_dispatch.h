// Serving requests: those that the RPC library hands over, and those that came over a link with their arguments
// decoded, which are released here.
#pragma once
#include "files/rpc/rpc_channels.h"

void serverside_dispatch(svc_req *call, SVCXPRT *transport);
void clientside_dispatch(svc_req *call, SVCXPRT *transport);
void serverside_dispatch(int word, rpc_request *request, rpc_stream_link *link);
void clientside_dispatch(int word, rpc_request *request, rpc_stream_link *link);

unsigned rpc_dispatch_count(); // of requests that this server has been asked so far

// Clients of the RPC library stay connected: whether the one whose request is being served still is.
bool rpc_client_has_left();

int rpc_does_callback(int word); // whether the result of the request comes by callback

// Whose request is being served, or was last: call_client calls back this one.
const rpc_input_callback &rpc_callee_info();
int set_callee_info(const rpc_input_callback *header);

// A server that waits for its client refuses new requests while calls are blocked. Both return the old value.
int set_waiting_for_cb_reply(int is_waiting);
int rpc_set_block_in_calls(int is_blocking);

// Endings. A client that disconnects makes the server call its terminate function. The server takes its leave with
// disconnect_forever; after the current request, once the shutdown is set. A client with a deferred exit ends after the
// current request.
using rpc_terminate_function = void (*)(int, SVCXPRT *transport, int);
int set_user_terminate_func(rpc_terminate_function function);
int set_disconnect_forever_info(int channel, SVCXPRT *transport); // who waits for an answer; null: nobody
int disconnect_forever();
int set_serverside_shutdown_now(int is_wanted);
int set_defer_exit(int = 1);
