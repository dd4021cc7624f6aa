// Services of the RPC library: their registration with the port mapper, and calls to those of others.
#pragma once
#include "files/rpc/rpc_channels.h"

constexpr int rpc_service_version = 1;

int register_server_rpc_num(int channel);
int register_client_rpc(int channel, int wanted_program); // 0: any
int another_server_is_dead(int channel, int program);

void rpc_end_service(rpc_channel *channel);

CLIENT *rpc_client_create(const char *host, int program, int version);
void rpc_client_destroy(CLIENT *client, std::intptr_t = 0, std::intptr_t = 0, std::intptr_t = 0, std::intptr_t = 0,
                        std::intptr_t = 0);

CLIENT *rpc_reach_service(const char *host, int program, int tries); // a second apart

// A handle to the service at which the sender of a request waits for the result.
CLIENT *create_client_callback_handle(const rpc_input_callback *header, int tries = 5);

// Calls and replies of the library. A partner that has gone is an error and no signal.
clnt_stat rpc_call_service(CLIENT *client, int word, xdrproc_t coder, void *record, xdrproc_t result_coder,
                           void *result, timeval timeout = rpc_timeout());
bool rpc_send_reply(SVCXPRT *transport, xdrproc_t coder, void *record);
void rpc_send_error(SVCXPRT *transport, void (*error)(SVCXPRT *));
void rpc_refuse_call(SVCXPRT *transport); // an authentication error without a reason
