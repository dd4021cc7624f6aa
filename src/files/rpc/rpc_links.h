// Stream links: a pair of pipes, a pair of stdio streams or a TCP connection, with an XDR coder in each direction.
#pragma once
#include <cstdio>
#include <rpc/xdr.h>

enum rpc_link_kind {
    rpc_socket_link = 2,
    rpc_descriptor_link = 3,
    rpc_stdio_link = 4,
    rpc_no_link = 99, // the partner is reached through the RPC library
};

constexpr int rpc_any_port = 322; // stands for the first free port from 6000 to 6999

struct rpc_stream_link {
    int kind;
    int is_connected;
    char host[256];
    int port;
    int listening_socket = -1, read_fd = -1, write_fd = -1;
    std::FILE *write_stream, *read_stream;
    XDR encoder, decoder;
};

// Prepares a link: a listening socket, or streams on what is given, the reading end first. 0 when a socket can't be
// had.
int get_streams_from_fds(int kind, int read_fd, int write_fd, rpc_stream_link *link);
int get_streams_from_fds(int kind, std::FILE *read_stream, std::FILE *write_stream, rpc_stream_link *link);

// A connection of a socket link lasts for one call with all that is nested in it; the other kinds stay open.
int wait_for_rpc_connection(rpc_stream_link *link);
int close_rpc_connection(rpc_stream_link *link);
int flush_rpc_connection(rpc_stream_link *link, std::FILE *stream);

// Whether the stream holds input already. No wait for the descriptor would see it.
bool rpc_has_input(const rpc_stream_link &link);

// Connects a socket link to its host and port.
int make_async_connection(rpc_stream_link *link);

int rpc_use_socket(rpc_stream_link *link, int socket); // a connected one; 0 for -1

// Closes what a link of any kind has open. It keeps its host and port.
void rpc_end_link(rpc_stream_link *link);
