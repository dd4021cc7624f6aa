// Calls. While one waits for its result, the partners' own requests are served, so calls nest; up to 100 levels.
#pragma once
#include "files/rpc/rpc_channels.h"

// Calls a function of the server with this program number. request->procedure chooses it: its index in
// rpc_settings::procedures, from 2 on; 0 is only a ping, which is answered as if a call had worked. function goes along
// for the server to use as it likes; -1 does nothing. Without a request, function is the procedure word itself, and
// only a ping or the disconnect can be sent.
//
// With allocate_result the reply gets a new record for the result. The caller releases it with all that its coder has
// allocated, also after a failure: reply->result is null when there is none. 1, or 0 with the reason in rpc_geterr.
int call_server(int channel, int program, int function, rpc_request *request, rpc_reply *reply, int allocate_result);

// Calls back the client whose request is being served.
int call_client(int channel, int function, rpc_request *request, rpc_reply *reply, int allocate_result);

int clientside_init_callback(int channel, rpc_input_callback *header);
int serverside_init_callback(int channel, rpc_input_callback *header);

// 1 once the client has been told to end: it answers nothing more.
int is_kov_term_killing_kovr();
