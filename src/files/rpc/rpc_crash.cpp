#include "files/rpc/rpc_crash.h"

#include "base/growable_array.h"
#include "base/signal_items.h"
#include "files/rpc/rpc_forked_requests.h"
#include "files/rpc/rpc_jobs.h"

#include <array>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <span>
#include <unistd.h>
#include <utility>

namespace {

constexpr int crash_signals[] = {SIGBUS, SIGHUP, SIGILL, SIGINT, SIGQUIT, SIGSEGV, SIGSYS, SIGTERM, SIGUSR1};
constexpr int client_signal_count = 8, server_signal_count = 9;
constexpr int program_errors[] = {SIGQUIT, SIGILL, SIGBUS, SIGSEGV, SIGSYS, SIGUSR1};

// A handler on a set of signals. Requests nest, and with them its installations: the first one keeps what was there,
// and the last one to end puts it back.
class signal_set {
public:
    explicit signal_set(int signals) : count(signals) {}

    // A child process inherits the handler, but not the request that it speaks for.
    bool is_installed() const { return depth > 0 && process == getpid(); }

    int install(signal_handler handler) {
        if (!is_installed()) depth = 0;
        process = getpid();
        const bool is_first = depth++ == 0;
        int success = 1;
        for (int i = 0; i < count; i++) {
            sigitem item;
            ctsu_create_sigitem(&item, crash_signals[i], handler, nullptr, nullptr, 0, nullptr);
            success &= ctsu_install_signal_handler(&item, is_first ? &usual[i] : nullptr);
        }
        return success;
    }

    int restore() {
        if (depth == 0 || --depth > 0) return 1;
        int success = 1;
        for (int i = 0; i < count; i++)
            success &= ctsu_restore_signal_handler(&usual[i]);
        return success;
    }

    // From now on the signals end the process.
    void set_defaults() const {
        for (int i = 0; i < count; i++)
            tlm_set_signal_handler(crash_signals[i], SIG_DFL);
    }

private:
    const int count;
    int depth = 0;
    pid_t process = 0;
    std::array<sigitem, server_signal_count> usual;
};

signal_set client_signals(client_signal_count), server_signals(server_signal_count);

const rpc_job *job_to_report;
rpc_job client_job;
bool handles_crashes = true;
void (**cleanups)(int sig);
volatile std::sig_atomic_t ignored_signal;

// The process dies of a signal that may have come in the middle of anything, so telling the caller can get stuck, and
// the RPC library blocks all signals while it calls. Only this one still comes through.
void limit_last_seconds() {
    constexpr itimerspec most = {{0, 0}, {20, 0}};
    sigevent kill_process = {};
    kill_process.sigev_notify = SIGEV_SIGNAL;
    kill_process.sigev_signo = SIGKILL;
    timer_t timer;
    if (timer_create(CLOCK_MONOTONIC, &kill_process, &timer) == 0) timer_settime(timer, 0, &most, nullptr);
}

// Partners on links see the end themselves.
void report_end(const rpc_job &job, const char *failure) {
    constexpr int tries = 2;
    constexpr timeval limit = {5, 0};
    if (job.transport && !rpc_answer_request(job, nullptr, tries, limit)) std::fputs(failure, stdout);
}

// Whether a handler has work to do. In a process that only inherited it, the signal does what it does without handler.
bool is_concerned(const signal_set &signals, int sig) {
    const bool is_own = signals.is_installed();
    signals.set_defaults();
    is_own ? limit_last_seconds() : static_cast<void>(raise(sig));
    return is_own;
}

} // namespace

const rpc_job *rpc_set_job_to_report(const rpc_job *job) {
    return std::exchange(job_to_report, job);
}

// The client's set

int set_crash_signals(void (*handler)(int sig)) {
    return client_signals.install(handler);
}

int reset_crash_signals() {
    return client_signals.restore();
}

int setup_client_crash_signals(SVCXPRT *transport, rpc_request *request) {
    if (!client_signals.is_installed())
        client_job = {request, rpc_library_coder(xdr_server_to_client_out), transport, nullptr};
    return set_crash_signals(client_crash_handler);
}

int reset_client_crash_signals() {
    const int success = reset_crash_signals();
    if (!client_signals.is_installed()) client_job = {};
    return success;
}

void client_crash_handler(int sig) {
    if (!is_concerned(client_signals, sig)) return;
    report_end(client_job, "couldn't inform the sender \n");
    crash_or_exit_on_signal(sig);
}

// The server's set

int gross_set_signals(void (*handler)(int sig)) {
    return server_signals.install(handler);
}

int gross_restore_signals() {
    return server_signals.restore();
}

int setup_crash_signal_handler(int word) {
    return handles_crashes ? gross_set_signals(crash_signal_handler) : word;
}

int reset_crash_signal_handler(int word) {
    return handles_crashes ? gross_restore_signals() : word;
}

void rpc_arm_crash_handler() {
    if (!server_signals.is_installed()) setup_crash_signal_handler();
}

int do_not_handle_crashes(int word) {
    handles_crashes = false;
    return word;
}

void crash_signal_handler(int sig) {
    if (!is_concerned(server_signals, sig)) return;
    if (job_to_report && job_to_report->transport) {
        std::puts("Fatal condition.. trying to notify client.. Please Wait");
        report_end(*job_to_report, "couldn't inform the client \n");
    }
    for (int i = xar_count_func(&cleanups); i > 0; i--)
        cleanups[i - 1](sig);
    if (is_process_forked() && debug_force_crash()) kill(getppid(), SIGABRT);
    crash_or_exit_on_signal(sig);
}

int setup_crash_cleanup_function(void (*function)(int sig)) {
    if (!function) return 0;
    xar_alloc_or_append(&cleanups, 1, 5, &function);
    return 1;
}

void crash_or_exit_on_signal(int sig) {
    for (const int error : program_errors)
        if (sig == error) std::abort();
    std::exit(0);
}

// Ignored signals

int set_ignore_signal(int sig) {
    return tlm_set_signal_handler(sig, signal_ignore_handler);
}

void signal_ignore_handler(int sig) {
    ignored_signal = sig ? sig : -1;
}

int set_tlm_errno(int word) {
    ignored_signal = -2;
    return word;
}

int get_ignored_signal() {
    return ignored_signal;
}
