// Serving requests: those that the RPC library hands over, and those that came over a link.
#pragma once
#include "files/rpc/rpc_channels.h"

void serverside_dispatch(svc_req *call, SVCXPRT *transport);
void clientside_dispatch(svc_req *call, SVCXPRT *transport);
void serverside_dispatch(int word, rpc_request *request, rpc_stream_link *link);
void clientside_dispatch(int word, rpc_request *request, rpc_stream_link *link);

int rpc_does_callback(int word); // whether the result of the request comes by callback

// Whose request is being served: call_client calls back this one.
const rpc_input_callback *rpc_callee_info();
int set_callee_info(const rpc_input_callback *header);

// With calls blocked, a server that waits for its client refuses new requests.
int set_waiting_for_cb_reply(int is_waiting);
int rpc_set_block_in_calls(int is_blocking);

// Ends. A client that disconnects makes the server call its terminate function; the server leaves for good with
// disconnect_forever, or after the current request once shutdown is set. A client with a deferred exit ends after the
// current request.
using rpc_terminate_function = void (*)(int, SVCXPRT *transport, int);
int set_user_terminate_func(rpc_terminate_function function);
int set_disconnect_forever_info(int channel, SVCXPRT *transport);
int disconnect_forever();
int set_serverside_shutdown_now(int is_wanted);
int set_defer_exit(int = 1);
