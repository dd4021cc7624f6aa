// A process that dies while it serves a request tells the caller before it goes.
#pragma once
#include "files/rpc/rpc_channels.h"

struct rpc_job;

// Signals that end a process: a client's own set, and that of a server, which has SIGUSR1 too.
int set_crash_signals(void (*handler)(int sig));
int reset_crash_signals();
int gross_set_signals(void (*handler)(int sig));
int gross_restore_signals();

int setup_client_crash_signals(SVCXPRT *transport, rpc_request *request);
int reset_client_crash_signals();
void client_crash_handler(int sig);

// The request whose sender the server's crash handler tells about the end. Returns the former one.
const rpc_job *rpc_set_job_to_report(const rpc_job *job);

// Do nothing but return the word once do_not_handle_crashes was called.
int setup_crash_signal_handler(int word = 0);
int reset_crash_signal_handler(int word = 0);
int do_not_handle_crashes(int = 0);
void rpc_arm_crash_handler(); // once for each process, and for good: also an idle server cleans up at its end
void crash_signal_handler(int sig);

// Called with the signal before the process ends, the newest function first.
int setup_crash_cleanup_function(void (*function)(int sig));

// aborts for the signals of a program error, else exits with status 0.
[[noreturn]] void crash_or_exit_on_signal(int sig);

int set_ignore_signal(int sig);
void signal_ignore_handler(int sig);
int set_tlm_errno(int = 0);
int get_ignored_signal(); // the last one; -1 for signal 0, -2 after set_tlm_errno
