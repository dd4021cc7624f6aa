/*
 * Starts functions of this program in child processes, waits for them, signals them, and lets
 * processes put themselves to sleep and wake each other. A handle is just a record of a process
 * id: freeing it leaves the process alone, and one can be made for a process that is no child. The
 * signalling and testing calls go through one helper, which treats a null handle as a failure.
 * Sleep and wake-up share a flag that a signal handler sets, so a wake-up sent early is still
 * found by the next sleep.
 */
#include "files/system/subprocess.h"

#include "base/diagnostics.h"
#include "base/host_services.h"
#include "base/memory_blocks.h"
#include "base/signal_items.h"
#include "files/system/spawn.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <poll.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

int __to_fork = 1;

namespace {

constexpr int process_of_its_own = 1, thread_of_the_caller = 2;

bool is_subprocess;

// Never the caller: a handle is null where a process could not be made.
bool is_signalled(const process_handle *handle, int sig) {
    return handle && posix_send_signal(handle->process_id, sig) == signal_ok;
}

int exit_status(int state) {
    // Negative for signals: exit(3) gives 3, a child ended by SIGTERM gives -15. A child stopped
    // by a signal looks the same as one ended by it.
    if (WIFSIGNALED(state)) return -WTERMSIG(state);
    if (WIFSTOPPED(state)) return -WSTOPSIG(state);
    return WEXITSTATUS(state);
}

} // namespace

process_handle *_UNIX_alloc_proc(int process_id) {
    auto handle = getmem_records<process_handle>();
    *handle = {process_of_its_own, process_id};
    return handle;
}

void kov_free_proc_handle(process_handle *handle) {
    rlsmem(handle);
}

process_handle *kov_open_process(int process_id) {
    const process_handle process = {process_of_its_own, process_id};
    // Signal 0 delivers nothing and only checks whether the process could be signalled.
    return is_signalled(&process, 0) ? _UNIX_alloc_proc(process_id) : nullptr;
}

process_handle *kov_create_subprocess(int kind, void (*function)(void *), void *data) {
    if (kind == thread_of_the_caller) {
        crash();
        return nullptr;
    }
    if (!__to_fork) {
        // is_subprocess stays false here, so a function that calls kov_exit_cur_subprocess ends
        // the whole program.
        function(data);
        return nullptr;
    }
    std::fflush(nullptr); // else both processes would write what the caller's streams hold
    const pid_t child = spawn([=]() -> int {
        is_subprocess = true;
        function(data);
        // The function is expected to end the child itself through kov_exit_cur_subprocess; one
        // that returns is reported and ends with status 0.
        dbg_crash_msg("kov_create_subprocess", "func () returned.");
        kov_exit_cur_subprocess(0);
    });
    return child < 0 ? nullptr : _UNIX_alloc_proc(child);
}

void kov_exit_cur_subprocess(int status) {
    if (!is_subprocess) std::exit(status);
    std::fflush(nullptr);
    _exit(status); // the exit handlers are those of the parent
}

int kov_proc_type_dups_handles(int kind) {
    return kind != thread_of_the_caller;
}

int kov_wait_for_subproc(int count, process_handle *const *handles, int *status) {
    int state;
    pid_t child;
    do
        child = waitpid(-1, &state, WUNTRACED);
    while (child < 0 && errno == EINTR);
    if (child < 0) {
        dbg_crash_msg("kov_wait_for_subproc", "wait () failed.");
        return -1;
    }
    const auto end = handles + count;
    const auto found =
        std::find_if(handles, end, [=](const process_handle *handle) { return handle && handle->process_id == child; });
    if (found == end) {
        dbg_crash_msg("kov_wait_for_subproc", "wait () returned unregistered process.");
        return -1;
    }
    if (status) *status = exit_status(state);
    return static_cast<int>(found - handles);
}

int kov_kill_subprocess(const process_handle *handle) {
    return kov_kill_subprocess_ext(handle, kill_politely);
}

int kov_kill_subprocess_ext(const process_handle *handle, int kind) {
    if (kind == kill_politely) return is_signalled(handle, SIGTERM);
    if (kind == kill_at_once) return is_signalled(handle, SIGKILL);
    dbg_crash_msg("kov_kill_subprocess_ext", "Unknown signal.");
    return is_signalled(handle, 0);
}

int kov_test_subprocess(const process_handle *handle) {
    return is_signalled(handle, 0);
}

int kov_test_child_subprocess(const process_handle *handle) {
    // Collects the child if it has ended, without waiting, since an uncollected one would still
    // pass the test below. Its status is dropped, so kov_wait_for_subproc won't report it
    // afterwards.
    if (handle) waitpid(handle->process_id, nullptr, WNOHANG);
    return kov_test_subprocess(handle);
}

int kov_test_pid(int process_id) {
    // Ids of 0 and below would address process groups. EPERM means that the process exists but
    // belongs to another user.
    return process_id > 0 && (kill(process_id, 0) == 0 || errno == EPERM);
}

bool kov_process_is_running(int process_id) {
    const int process = process_id > 0 ? static_cast<int>(syscall(SYS_pidfd_open, process_id, 0)) : -1;
    // Without a pidfd the plain test has to do, and that one counts an ended but uncollected
    // process as running.
    if (process < 0) return kov_test_pid(process_id);
    pollfd end = {process, POLLIN, 0};
    // A pidfd becomes readable when its process ends, collected or not; the timeout of 0 makes
    // this a look, not a wait.
    const bool has_ended = poll(&end, 1, 0) > 0;
    close(process);
    return !has_ended;
}

int kov_get_id_of_process(const process_handle *handle) {
    return handle ? handle->process_id : kov_getpid();
}

// Sleeping and waking

namespace {

volatile std::sig_atomic_t woken_by; // the signal of a wake-up that no sleep has taken yet, or 0

void wakeup_handler(int sig) {
    // A granted wake-up is not overwritten by a later SIGUSR1, while SIGUSR2 replaces an earlier
    // SIGUSR1. Several wake-ups before one sleep count as one.
    if (woken_by != SIGUSR2) woken_by = sig;
}

void install_wakeup_handler() {
    for (const int sig : {SIGUSR1, SIGUSR2})
        tlm_set_signal_handler(sig, wakeup_handler);
}

} // namespace

void kov_expect_wakeup() {
    install_wakeup_handler();
    woken_by = 0;
}

int kov_goto_sleep() {
    install_wakeup_handler();
    // Blocked but for the sleep itself, no wake-up can come between the look at the flag and the sleep.
    sigset_t usual_mask, waking_mask;
    ctsu_get_signal_mask(&usual_mask);
    sigset_t sleeping_mask = waking_mask = usual_mask;
    for (const int sig : {SIGUSR1, SIGUSR2}) {
        sigaddset(&waking_mask, sig);
        sigdelset(&sleeping_mask, sig);
    }
    ctsu_set_signal_mask(&waking_mask, nullptr);
    // sigsuspend returns after any handled signal, so the flag decides whether this was a wake-up.
    while (!woken_by)
        sigsuspend(&sleeping_mask);
    const int is_granted = woken_by == SIGUSR2;
    // Cleared while both signals are still blocked: one that arrives now waits for the old mask
    // and then sets the flag for the next sleep.
    woken_by = 0;
    ctsu_set_signal_mask(&usual_mask, nullptr);
    return is_granted;
}

int kov_wakeup(const process_handle *handle, int granted) {
    return handle && ctsu_send_signal(handle->process_id, granted ? SIGUSR2 : SIGUSR1);
}

int kov_sig_handler(void (*handler)(int sig)) {
    int success = 1;
    for (const int sig : {SIGINT, SIGQUIT, SIGTERM})
        success &= tlm_set_signal_handler(sig, handler);
    return success;
}
