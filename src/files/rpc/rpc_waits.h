// Waiting for partners, and serving them meanwhile.
#pragma once
#include "files/rpc/rpc_channels.h"

#include <poll.h>
#include <span>

// poll, for all of the time that is asked for, whatever signals come. Below 0: without limit.
int rpc_poll(std::span<pollfd> descriptors, int seconds);

// Wait for the result of an accepted request. 1, or 0 when it will not come.
int clientside_wait_for_callback(int channel, xdrproc_t coder, rpc_reply *reply);
int serverside_wait_for_callback(int channel, xdrproc_t coder, rpc_reply *reply);

// 1 after a request has been served.
int wait_for_one_call(int channel, int seconds);

// The loops of a server. The first one never returns.
[[noreturn]] void kov_svc_run(int channel);
int serverside_rpc_handler(int channel);
void wyb_svc_run(int channel);

// The first ready descriptor after the one served last, in increasing order and around, so that none starves. Null when
// none is ready.
pollfd *elevator_adjust_readfds(std::span<pollfd> descriptors, int last_served);
