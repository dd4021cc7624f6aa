// Child processes that run a function of this program, and the signals by which processes wake each other. Other
// programs are started with vzu/vzu_processes.h.
//
//     process_handle *child = kov_create_subprocess(1, serve, &settings);
//     ...
//     kov_wait_for_subproc(1, &child, &status);
//     kov_free_proc_handle(child);
#pragma once

struct process_handle {
    int kind; // 1
    int process_id;
};

process_handle *_UNIX_alloc_proc(int process_id);
void kov_free_proc_handle(process_handle *handle);
process_handle *kov_open_process(int process_id); // null when there is no such process, or it belongs to someone else

// 1, the default, runs subprocesses as processes of their own. 0 runs their functions in the caller, for debugging.
extern int __to_fork;

// Runs function(data) in a child process. Null when there can be no further process, and also without __to_fork. The
// only kind here is 1; kind 2 stops the program.
process_handle *kov_create_subprocess(int kind, void (*function)(void *), void *data);
[[noreturn]] void kov_exit_cur_subprocess(int status);
int kov_proc_type_dups_handles(int kind); // whether such a process has copies of the caller's descriptors

// Waits until one of the caller's children ends or stops. The index of its handle, -1 when it is none of them. status
// is the exit status, or minus the number of the signal that ended or stopped the child.
int kov_wait_for_subproc(int count, process_handle *const *handles, int *status);

enum kill_kind { kill_politely = 1, kill_at_once = 2 }; // SIGTERM, SIGKILL
int kov_kill_subprocess(const process_handle *handle);
int kov_kill_subprocess_ext(const process_handle *handle, int kind);

// Whether processes exist: 1 or 0. One that has ended exists until its parent has asked for its status, which
// kov_test_child_subprocess does. kov_process_is_running tells the two apart.
int kov_test_subprocess(const process_handle *handle);
int kov_test_child_subprocess(const process_handle *handle);
int kov_test_pid(int process_id);
bool kov_process_is_running(int process_id);

int kov_get_id_of_process(const process_handle *handle); // the caller's own for null; see also kov_getpid

// Sleeps until another process calls kov_wakeup, and returns its granted flag (1 or 0). A wake-up that comes while the
// process is awake ends its next sleep at once, so none is lost. Before the first sleep, and wherever older wake-ups
// must not count, kov_expect_wakeup comes before others are told whom to wake.
int kov_goto_sleep();
void kov_expect_wakeup();
int kov_wakeup(const process_handle *handle, int granted);

// For SIGINT, SIGQUIT and SIGTERM. 1 on success.
int kov_sig_handler(void (*handler)(int sig));
