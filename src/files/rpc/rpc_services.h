// Services of the RPC library: their registration with the port mapper, and handles to those of others.
#pragma once
#include "files/rpc/rpc_channels.h"

constexpr unsigned rpc_service_version = 1;

int register_server_rpc_num(int channel);
int register_client_rpc(int channel, int wanted_program); // 0: any
int another_server_is_dead(int channel, int program);
void rpc_withdraw_service(rpc_channel *channel, int program);

CLIENT *rpc_client_create(const char *host, int program, int version);
void rpc_client_destroy(CLIENT *client, std::intptr_t = 0, std::intptr_t = 0, std::intptr_t = 0, std::intptr_t = 0,
                        std::intptr_t = 0);

// A handle to the service that the sender of a request waits at.
CLIENT *create_client_callback_handle(const rpc_input_callback *header);
