#include "base/signal_items.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace {

constexpr int not_supported = -1;

void cut_name(char (&dst)[sizeof(sigitem::name)], const char *name) {
    std::snprintf(dst, sizeof dst, "%s", name);
}

// The end of a long name gives way to the mark.
void mark_unsupported(char (&name)[sizeof(sigitem::name)]) {
    constexpr char mark[] = "UNSUPPORTED";
    constexpr std::size_t last_place = 27;
    std::memcpy(name + std::min(std::strlen(name), last_place), mark, sizeof mark);
}

// The process mask as it is kept with a disposition, to be set again together with it. An empty set would mean "leave
// the mask alone", so it gets the one signal that nobody can block.
void keep_for_restoring(const sigset_t *mask, sigset_t *kept) {
    su_copy_mask(mask, kept);
    if (ctsu_isempty_sigset(kept)) sigaddset(kept, SIGKILL);
}

int install_block_mask(const sigitem *item, sigitem *old) {
    if (ctsu_isempty_sigset(&item->block_mask)) return 1;
    sigset_t previous;
    if (!ctsu_set_signal_mask(&item->block_mask, &previous)) {
        std::fputs("UNABLE TO SET MASK ON INSTALL\n", stderr);
        return 0;
    }
    if (old) keep_for_restoring(&previous, &old->block_mask);
    return 1;
}

bool is_success(int status) {
    return status == signal_ok || status == signal_not_supported;
}

struct signal_report {
    const char *text;
    int result;
};

// By status, from signal_bad_arguments on.
constexpr signal_report failure_reports[] = {
    {"BAD ARGS\n", 0},
    {"SYSTEM ERROR\n", 0},
    {"APPLICATION ERROR\n", 0},
    {"OPERATION NOT SUPPORTED\n", 1},
};

int report_failure(int status) {
    const signal_report &report = failure_reports[status - signal_bad_arguments];
    std::fputs(report.text, stderr);
    return report.result;
}

constexpr int stack_signals = 40;
constexpr int MAX_SIGSTACK_SIZE = 20;

struct item_stack {
    int depth;
    sigitem items[MAX_SIGSTACK_SIZE];
};
item_stack item_stacks[stack_signals];

item_stack *stack_of(int sig) {
    return sig >= 0 && sig < stack_signals ? &item_stacks[sig] : nullptr;
}

} // namespace

int ctsu_init_signal_item(sigitem *item) {
    if (!item) return 0;
    *item = {};
    sigemptyset(&item->handler_mask);
    sigemptyset(&item->block_mask);
    item->flags = SA_RESTART;
    return 1;
}

int ctsu_create_sigitem(sigitem *item, int sig, signal_handler handler, const sigset_t *handler_mask,
                        const sigset_t *block_mask, int flags, const char *name) {
    if (!ctsu_init_signal_item(item)) return 0;
    item->signal = sig;
    item->handler = handler;
    if (handler_mask) su_copy_mask(handler_mask, &item->handler_mask);
    if (block_mask) su_copy_mask(block_mask, &item->block_mask);
    item->flags |= flags;
    if (name) cut_name(item->name, name);
    if (sig == not_supported) mark_unsupported(item->name);
    return 1;
}

int ctsu_install_signal_handler(const sigitem *item, sigitem *old) {
    if (!item) return 0;
    if (item->signal == not_supported) {
        if (old) old->signal = not_supported;
        return 1;
    }
    sigitem previous;
    ctsu_init_signal_item(&previous);
    if (!is_success(posix_install_signal_handler(item, &previous))) {
        std::perror("INSTALL_SIGNAL_HANDLER : Failed in Install");
        return 0;
    }
    int result = install_block_mask(item, &previous);
    if (old) *old = previous; // last, since old may be the item itself
    return result;
}

int ctsu_restore_signal_handler(const sigitem *item) {
    if (!item) return 0;
    if (item->signal == not_supported) return 1;
    if (!is_success(posix_restore_signal_handler(item))) {
        std::perror("INSTALL_SIGNAL_HANDLER : Failed in Restore");
        return 0;
    }
    return install_block_mask(item, nullptr);
}

int tlm_set_signal_handler(int sig, signal_handler handler) {
    sigitem item;
    ctsu_create_sigitem(&item, sig, handler, nullptr, nullptr, SA_RESTART, nullptr);
    return ctsu_install_signal_handler(&item, nullptr);
}

int ctsu_set_signal_mask(const sigset_t *set, sigset_t *old) {
    if (!set && !old) return 0;
    if (old && !is_success(posix_get_signal_mask(old))) return 0;
    return !set || is_success(posix_set_signal_mask(set));
}
int ctsu_get_signal_mask(sigset_t *old) {
    return ctsu_set_signal_mask(nullptr, old);
}
int ctsu_restore_signal_mask(const sigset_t *set) {
    return ctsu_set_signal_mask(set, nullptr);
}

int ctsu_empty_sigset(sigset_t *set) {
    return set && sigemptyset(set) == 0;
}
int ctsu_fill_sigset(sigset_t *set) {
    return set && sigfillset(set) == 0;
}
int ctsu_addto_sigset(sigset_t *set, int sig) {
    return set && sigaddset(set, sig) == 0;
}
int ctsu_delfrom_sigset(sigset_t *set, int sig) {
    return set && sigdelset(set, sig) == 0;
}
int ctsu_ismember_sigset(const sigset_t *set, int sig) {
    return set && sigismember(set, sig) == 1;
}

int ctsu_isempty_sigset(const sigset_t *set) {
    if (!set) return 0;
    for (int sig = 1; sig < NSIG; sig++)
        if (sigismember(set, sig) == 1) return 0;
    return 1;
}

void su_copy_mask(const sigset_t *src, sigset_t *dst) {
    *dst = *src;
}

// Signal by signal: a set has room for more signals than the C library ever fills in.
void su_print_mask(const sigset_t *set) {
    unsigned words[4] = {};
    for (int sig = 1; sig < NSIG; sig++)
        if (sigismember(set, sig) == 1) words[(sig - 1) / 32] |= 1u << (sig - 1) % 32;
    std::fprintf(stderr, "0x%x%x%x%x", words[0], words[1], words[2], words[3]);
}

int ctsu_raise_signal(int sig) {
    if (sig == not_supported) return 0;
    std::fprintf(stderr, "RAISING SIGNAL : Signal number : %d\n", sig);
    int status = posix_raise_signal(sig);
    if (status != signal_ok) return report_failure(status);
    std::fprintf(stderr, "Raised Signal number : %d\n", sig);
    return 1;
}

int ctsu_send_signal(pid_t process, int sig) {
    std::fprintf(stderr, "SENDING SIGNAL : Signal number : %d\n", sig);
    if (sig == not_supported) return 1;
    int status = posix_send_signal(process, sig);
    if (status != signal_ok) return report_failure(status);
    std::fputs("SENT SIGNAL\n", stderr);
    return 1;
}

int ctsu_init_signal_utility() {
    return 1;
}

int posix_install_signal_handler(const sigitem *item, sigitem *old) {
    if (!item) return signal_bad_arguments;
    if (item->signal == not_supported) return signal_not_supported;
    struct sigaction action, previous;
    sig_descr_to_sigaction(item, &action);
    if (sigaction(item->signal, &action, &previous) != 0) return signal_system_error;
    if (old) sig_sigaction_to_descr(item->signal, &previous, old);
    return signal_ok;
}

int posix_get_signal_handler(int sig, sigitem *item) {
    if (!item) return signal_bad_arguments;
    if (sig == not_supported) return signal_not_supported;
    struct sigaction action;
    if (sigaction(sig, nullptr, &action) != 0) return signal_system_error;
    sig_sigaction_to_descr(sig, &action, item);
    return signal_ok;
}

int posix_restore_signal_handler(const sigitem *item) {
    return posix_install_signal_handler(item, nullptr);
}

int posix_set_signal_mask(const sigset_t *set) {
    if (!set) return signal_bad_arguments;
    return sigprocmask(SIG_SETMASK, set, nullptr) == 0 ? signal_ok : signal_system_error;
}

int posix_get_signal_mask(sigset_t *old) {
    if (!old) return signal_bad_arguments;
    sigemptyset(old);
    return sigprocmask(SIG_SETMASK, nullptr, old) == 0 ? signal_ok : signal_system_error;
}

int posix_restore_signal_mask(const sigset_t *set) {
    return posix_set_signal_mask(set);
}

int posix_raise_signal(int sig) {
    if (sig == not_supported) return signal_not_supported;
    return std::raise(sig) == 0 ? signal_ok : signal_application_error;
}

int posix_send_signal(pid_t process, int sig) {
    if (process <= 0) return signal_bad_arguments;
    if (sig == not_supported) return signal_not_supported;
    return kill(process, sig) == 0 ? signal_ok : signal_application_error;
}

void sig_descr_to_sigaction(const sigitem *item, struct sigaction *action) {
    *action = {};
    action->sa_handler = item->handler;
    action->sa_mask = item->handler_mask;
    action->sa_flags = item->flags;
}

void sig_sigaction_to_descr(int sig, const struct sigaction *action, sigitem *item) {
    item->signal = sig;
    item->handler = action->sa_handler;
    su_copy_mask(&action->sa_mask, &item->handler_mask);
    item->flags = action->sa_flags;
}

int su_push_sigitem(const sigitem *item) {
    item_stack *stack = item ? stack_of(item->signal) : nullptr;
    if (!stack) return signal_bad_arguments;
    if (stack->depth == MAX_SIGSTACK_SIZE) {
        std::fputs("EXCEEDED DEBUG SIGNAL HANDLER STACK\nINCREASE THE VALUE OF MAX_SIGSTACK_SIZE \n", stderr);
        return signal_application_error;
    }
    stack->items[stack->depth++] = *item;
    return signal_ok;
}

int su_pop_sigitem(int sig, sigitem *item) {
    item_stack *stack = stack_of(sig);
    if (!stack || !item) return signal_bad_arguments;
    if (stack->depth <= 1) {
        std::fputs("EXHAUSTED DEBUG SIGNAL HANDLER STACK\n", stderr);
        return signal_application_error;
    }
    stack->depth--;
    *item = stack->items[stack->depth - 1];
    return signal_ok;
}
