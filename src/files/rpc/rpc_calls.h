// Calls. While one waits for its result, the partners' own requests are served, so calls nest; up to 100 levels.
#pragma once
#include "files/rpc/rpc_channels.h"

// Calls a function of the server with this program number. function -1 does nothing; without a request, function is the
// procedure word itself, and only a ping or the disconnect can be sent. With allocate_result the reply gets a record
// for the result, which the caller releases. 1, or 0 with the reason in rpc_geterr.
int call_server(int channel, int program, int function, rpc_request *request, rpc_reply *reply, int allocate_result);

// Calls back the client whose request is being served.
int call_client(int channel, int function, rpc_request *request, rpc_reply *reply, int allocate_result);

int clientside_init_callback(int channel, rpc_input_callback *header);
int serverside_init_callback(int channel, rpc_input_callback *header);

// 1 once the client has been told to end: it answers nothing more.
int is_kov_term_killing_kovr();
