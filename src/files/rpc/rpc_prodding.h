// Reversed channels: a partner that can't receive calls is prodded, and comes to fetch them.
#pragma once
#include "files/rpc/rpc_reversal.h"

struct rpc_stream_link;
struct rpc_request;
struct rpc_reply;

int setup_prod_socket(int channel);
int set_heylisten_port(int channel);
int listen_to_async_connection(rpc_stream_link *link);
int close_async_connections(int channel);

// Tells the server that this client has called.
int heylisten_server(int channel);

// Like call_client, but prods the client first when the channel needs it. The client answers by calling in, and the
// function it calls makes the saved call with make_reversed_call.
int prod_client(int channel, int function, rpc_request *request, rpc_reply *reply, int allocate_result);
int make_reversed_call();
int prod_callback();

void prod_signal_handler(int sig);
void win32_catch_sigio(rpc_stream_link *link);

int set_prod_completed(int is_completed);
int get_prod_completed();
int increment_async_request_count();
int decrement_async_request_count();
int clear_async_request_count();
int get_async_request_count();

// Signals reach this platform's programs without help.
inline int kill_win32_catch_sigio() {
    return 1;
}
inline int start_win32_catch_sigio() {
    return 1;
}
inline int win32_notify() {
    return 1;
}
inline int set_main_thread_id() {
    return 1;
}
inline int dummy_notify() {
    return 0;
}
