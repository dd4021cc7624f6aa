// The servers that a client knows: entered, started, reached again and given up.
#pragma once
#include "files/rpc/rpc_channels.h"

// Starts a server over pipes, or connects to a registered one. Returns its row, or -1. The server program is called
// with its path, a serial number, the extra text, and the descriptors to read from and to write to.
int add_rpc_server(int channel, const char *host, int program, int generic_comm_type, const char *path,
                   const char *extra_text);
int kovdevelop_spawn_server(const char *path, const char *extra_text, int serial, int read_fd, int write_fd);
int reg_kovdevelop_server_stuff(int channel, int row, const char *path, const char *extra_text);
int reattach_to_server(int channel, rpc_server_row *row);

int remove_rpc_server(rpc_server_row *row);
int reset_client_handles(int channel); // removes all

int make_rpc_connection(rpc_server_row *row);

// Asks a server whether it is there. One that is not gets the program number 0.
bool rpc_server_is_alive(rpc_server_row *row);
