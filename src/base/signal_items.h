// Signal dispositions as records that can be installed, saved and put back.
#pragma once
#include <csignal>
#include <sys/types.h>

using signal_handler = void (*)(int sig);

struct sigitem {
    int signal; // -1: not supported here; installing it does nothing and succeeds
    signal_handler handler;
    sigset_t handler_mask; // blocked while the handler runs
    sigset_t block_mask;   // becomes the process mask with the item; an empty one changes nothing
    int flags;
    char name[40];
};

// 1 on success, 0 on failure, as all ctsu_ calls.
int ctsu_init_signal_item(sigitem *item);
int ctsu_create_sigitem(sigitem *item, int sig, signal_handler handler, const sigset_t *handler_mask,
                        const sigset_t *block_mask, int flags, const char *name);
int ctsu_install_signal_handler(const sigitem *item, sigitem *old);
int ctsu_restore_signal_handler(const sigitem *item);
int tlm_set_signal_handler(int sig, signal_handler handler);

int ctsu_set_signal_mask(const sigset_t *set, sigset_t *old);
int ctsu_get_signal_mask(sigset_t *old);
int ctsu_restore_signal_mask(const sigset_t *set);

int ctsu_empty_sigset(sigset_t *set);
int ctsu_fill_sigset(sigset_t *set);
int ctsu_addto_sigset(sigset_t *set, int sig);
int ctsu_delfrom_sigset(sigset_t *set, int sig);
int ctsu_ismember_sigset(const sigset_t *set, int sig);
int ctsu_isempty_sigset(const sigset_t *set);
void su_copy_mask(const sigset_t *src, sigset_t *dst);
void su_print_mask(const sigset_t *set);

// Raise or send a signal and report it on standard error.
int ctsu_raise_signal(int sig);
int ctsu_send_signal(pid_t process, int sig);
int ctsu_init_signal_utility();

// The thin calls behind those above.
enum posix_signal_status {
    signal_ok,
    signal_bad_arguments,
    signal_system_error,
    signal_application_error,
    signal_not_supported,
};
int posix_install_signal_handler(const sigitem *item, sigitem *old);
int posix_get_signal_handler(int sig, sigitem *item);
int posix_restore_signal_handler(const sigitem *item);
int posix_set_signal_mask(const sigset_t *set);
int posix_get_signal_mask(sigset_t *old);
int posix_restore_signal_mask(const sigset_t *set);
int posix_raise_signal(int sig);
int posix_send_signal(pid_t process, int sig);
void sig_descr_to_sigaction(const sigitem *item, struct sigaction *action);
void sig_sigaction_to_descr(int sig, const struct sigaction *action, sigitem *item);

// Copies of items kept for tools, a stack for each signal. The bottom one is never popped.
int su_push_sigitem(const sigitem *item);
int su_pop_sigitem(int sig, sigitem *item);
