// How the application's event loop learns of connections: the handler of SIGIO only posts a named event, and the loop
// then calls what was registered under that name.
#pragma once
#include <csignal>

using rpc_event_callback = int (*)();
using rpc_event_registrar = void (*)(const char *name, rpc_event_callback callback);
using rpc_event_generator = void (*)(const char *name); // called by signal handlers

// Runs for a channel whose partner has something to fetch: the former need-prodding flag, 0, who calls, and a format
// with its argument.
using rpc_foreign_program = int (*)(int needed_prodding, int, const char *caller, const char *format, int channel);
using rpc_signal_handler = void (*)(int sig);

int setup_prod_funcs(rpc_event_registrar registrar, rpc_event_generator generator, rpc_foreign_program function);
int set_IO_signal_handler_func(rpc_signal_handler handler);
rpc_event_registrar call_prod_set_cback_func();
rpc_event_generator call_prod_event_gen_func();
rpc_foreign_program call_prod_prod_frnpgm_func();
rpc_signal_handler call_IO_signal_handler_func();
