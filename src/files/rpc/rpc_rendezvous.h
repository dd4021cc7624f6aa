// A one-shot rendezvous: one side announces a port, the other one connects there and delivers one request.
#pragma once
#include "files/rpc/rpc_events.h"
#include "files/rpc/rpc_records.h"

struct rpc_rendezvous_address {
    char host[256];
    int port;
    int words[3]; // 0
};

// Announces a request: async_set_callback gives the words that its procedure will get, init_async_info opens the port
// for the newest such entry with the key and fills in the address, which then goes to the sender.
int async_set_callback(int key, std::intptr_t a, std::intptr_t b, std::intptr_t c);
int init_async_info(rpc_rendezvous_address *address, int key);
int async_port_event_handler();

// Delivers the request: 1, or 0 when nobody has taken it. The reply gets a new record for the result, which the caller
// releases.
int call_rendez(int channel, std::intptr_t unused1, rpc_request *request, rpc_reply *reply, std::intptr_t unused2,
                const rpc_rendezvous_address *address);
