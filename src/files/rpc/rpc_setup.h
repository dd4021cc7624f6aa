// A process is the server or the client of a channel. Setting up a side ends what the channel had open.
//
//     setup_clientside_rpc(0, settings);
//     select_server(0, add_rpc_server(0, "", 0, rpc_generic_pipes, "/usr/lib/modeller", ""));
//     call_server(0, get_server_progid(), function, &request, &reply, 1);
#pragma once
#include "files/rpc/rpc_channels.h"

int setup_clientside_rpc(int channel, const rpc_settings &settings, std::intptr_t unused = 0);

constexpr int rpc_any_program = 322; // asks for a transient program number

// The descriptors count for pipes only. 1, or rpc_setup_failed.
int setup_serverside_rpc(int channel, const rpc_settings &settings, int program, int read_fd, int write_fd,
                         int generic_comm_type, std::intptr_t unused = 0);

// End the side's service of the RPC library.
int reset_serverside_rpc(int channel);
int reset_clientside_rpc(int channel);
