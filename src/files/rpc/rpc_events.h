// How the application's event loop learns of connections: the handler of SIGIO only posts a named event, and the loop
// then calls what was registered under that name.
#pragma once

using rpc_event_callback = int (*)();
using rpc_event_registrar = void (*)(const char *name, rpc_event_callback callback);
using rpc_event_generator = void (*)(const char *name); // called by signal handlers

// Called when a partner has something for a channel: with the former need-prodding flag, 0, the name of the caller, and
// a format with its argument.
using rpc_foreign_program = int (*)(int needed_prodding, int, const char *caller, const char *format, int channel);
using rpc_signal_handler = void (*)(int sig);

int setup_async_rpc(rpc_event_registrar registrar, rpc_event_generator generator); // for rendezvous alone
int setup_prod_funcs(rpc_event_registrar registrar, rpc_event_generator generator, rpc_foreign_program function);
int set_IO_signal_handler_func(rpc_signal_handler handler);
rpc_event_registrar call_prod_set_cback_func();
rpc_event_generator call_prod_event_gen_func();
rpc_foreign_program call_prod_prod_frnpgm_func();
rpc_signal_handler call_IO_signal_handler_func();

enum rpc_event { rpc_port_event, rpc_prod_event };
void rpc_register_event(rpc_event event, rpc_event_callback callback);
void rpc_post_event(rpc_event event); // nothing happens before somebody has registered for it

// Whatever comes at a socket raises SIGIO. The messages are for what the system refuses to set.
struct rpc_notice_messages {
    const char *owner, *mode; // formats of the error number
};
void rpc_ask_for_notice(int socket, const rpc_notice_messages &messages);

// A listening socket that gives notice, or -1.
int rpc_listen_with_notice(int *port, const rpc_notice_messages &messages);
void rpc_expect_notices();
