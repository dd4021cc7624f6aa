// The channel table, and what belongs to the process as a whole. A channel joins one server with its clients; setting
// one up, calling over it and serving it stand in rpc_setup.h, rpc_calls.h and rpc_waits.h.
#pragma once
#include "base/text_destination.h"
#include "files/rpc/rpc_links.h"
#include "files/rpc/rpc_records.h"

#include <ctime>
#include <rpc/rpc.h>
#include <span>

constexpr int rpc_channel_count = 9, rpc_most_servers = 10, rpc_most_nested_waits = 100;

// Serves a request. The reply stays the function's own and is sent before the function is called again, unless it calls
// its partner, who may call it meanwhile. Null when there is none: the caller is told that its request failed.
using rpc_function = rpc_reply *(*)(rpc_request *request);

struct rpc_procedure {
    rpc_function function;
    std::intptr_t words[4]; // for the application
};

enum rpc_record_kind {
    server_to_client_arguments,
    server_to_client_results,
    client_to_server_arguments,
    client_to_server_results,
    rpc_record_kinds,
};

struct rpc_callback_status {
    int function;
    int status; // not 0: the result is to come as the direct reply
};
struct rpc_forkable_function {
    int function;
    int (*is_forkable)(int function, int same_function, int offset); // the offset is 8 times the function
};

struct rpc_settings {
    const rpc_procedure *procedures;
    int procedure_count;
    rpc_record_coder coders[rpc_record_kinds];
    int sizes[rpc_record_kinds]; // of the largest record of each kind, in bytes

    // Functions that are treated in their own way, if there are any.
    std::span<const rpc_callback_status> callback_statuses = {};
    std::span<const rpc_forkable_function> forkable_functions = {};
};

enum rpc_generic_comm_type { rpc_generic_tcp, rpc_generic_pipes, rpc_generic_other };
enum rpc_comm_type { rpc_onc_tcp = 3, rpc_stdio_streams = 4, rpc_pipes = 5, rpc_unsupported = 6 };
int generic_comm_type_to_specific(int generic); // 0 when there is none

// A server as its client knows it. program is 0 in a row that is free or whose server is dead.
struct rpc_server_row {
    wchar_t host[256];
    char path[256];
    char extra_text[264];
    int program; // for pipes a serial number
    int process; // of a server that was started here
    int comm_type;
    CLIENT *client;
    rpc_stream_link link;
};

// The results that calls wait for, the innermost last.
struct rpc_callback_stack {
    int level = -1; // nobody waits
    struct {
        xdrproc_t coder;
        rpc_reply *reply;
        int has_arrived;
    } waits[rpc_most_nested_waits];
};

// What the set-up of a side gives.
struct rpc_channel_identity {
    int magic; // 321 once a side is set up
    rpc_settings settings;
    int program; // of this server
    int comm_type;
};

struct rpc_channel : rpc_channel_identity {
    rpc_stream_link main_link; // of a server to its client
    int server_count;
    rpc_server_row servers[rpc_most_servers];
    int selected_server, called_server; // rows
    int client_program;                 // of this client's callback service
    rpc_callback_stack client_callbacks, server_callbacks;
    rpc_stream_link reverse_link, prod_link, hey_listen_link;
    char reverse_host[256];
    int is_reversed, needs_prodding;
    SVCXPRT *service;
};

rpc_channel *get_rpc_table_entry(int channel); // null when there is no such channel
rpc_channel *rpc_ready_channel(int channel);   // null as well unless a side is set up
void rpc_begin_channel(int channel, const rpc_settings &settings, int program, int comm_type);
void initialize_table_statics(int channel); // clears all but the identity

// What get_server_progid returns names the selected server in calls.
int get_server_progid();
int select_server(int channel, int row);
int lookup_callback_status_from_table(int channel, int function);

// Why the last call failed.
enum rpc_error_number {
    rpc_no_error = 1,
    rpc_no_answer = 102,
    rpc_link_broken = 104,
    rpc_setup_failed = 105,
    rpc_call_refused = 106,
    rpc_wait_failed = 107,
};
int rpc_geterr();
int rpc_seterr(int error);

// RPC_TIMEOUT, in seconds, wins over what is set here.
timeval rpc_timeout();
int rpc_set_timeout(int seconds); // returns the previous ones

const char *rpc_host_name();
