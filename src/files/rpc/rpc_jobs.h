// A request while it is served, and the answers to it.
#pragma once
#include "files/rpc/rpc_channels.h"

struct rpc_job {
    rpc_request *request;
    xdrproc_t reply_coder;
    SVCXPRT *transport;    // where the request came from:
    rpc_stream_link *link; // one of the two is null
};

// Tells the caller to wait, unless it wants the result as the reply.
bool rpc_accept_request(const rpc_job &job);

// Runs the function. Null when there is none, when it has no reply, and when memory ran out where that is trapped.
rpc_reply *rpc_run_function(const rpc_job &job, rpc_function function);

// Sends the result, or that the request failed when reply is null. False when the caller could not be told.
bool rpc_answer_request(const rpc_job &job, rpc_reply *reply, int tries = 5, timeval timeout = rpc_timeout());
