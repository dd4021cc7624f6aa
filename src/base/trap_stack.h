// Surviving an error that is raised deep below, most of all running out of memory. trp_run protects a region of work;
// a raised code runs the cleanups, newest first, unwinds the stack with a C++ exception, so that destructors run, and
// comes out of the newest trp_run whose mask holds the code:
//
//     if (trp_run(trap_memory_error, [&] { load(volume); })) {
//         // the memory error came back; the trap is still on the stack, without cleanups
//         trp_rm_trap();
//     }
#pragma once
#include "base/format_args.h"

#include <cstdint>
#include <cstdio>

enum trap_code { trap_memory_error = 2, trap_write_error = 8 }; // single bits, so that masks can hold several

// Identifies a protected region while it runs.
struct trap_region {};

// Saves a trap for a running region. trp_run does it; nobody else needs to.
int trp_save_trap(const trap_region *region, int mask);

int trp_run_(int mask, void (*work)(void *), void *data);

// Runs work under a new trap. 0: work is done and the trap is gone. 1: a code of the mask was raised; the trap's
// cleanups have run, and the trap stays until trp_rm_trap. std::bad_alloc counts as the memory error. Any other
// exception passes through: the trap is gone then, and its cleanups have not been called.
template <class Work> int trp_run(int mask, Work work) {
    return trp_run_(
        mask, [](void *data) { (*static_cast<Work *>(data))(); }, &work);
}

// Cleanups of the newest trap, called with the arguments given here. What these point to must outlive the work: after a
// std::bad_alloc its frames are gone. What a frame holds is for its destructors to release. 0 when there is no trap, or
// while a code is being raised.
using trap_word = std::intptr_t;
constexpr int trap_cleanup_words = 16;
using trap_cleanup_function = void (*)(const trap_word (&words)[trap_cleanup_words]);
int trp_add_cleanup_(trap_cleanup_function function, const trap_word (&words)[trap_cleanup_words]);

template <class... Words> int trp_add_cleanup(trap_cleanup_function function, Words... words) {
    static_assert(sizeof...(words) <= trap_cleanup_words);
    return trp_add_cleanup_(function, {(trap_word)words...});
}
int trp_rm_cleanup(); // drops the newest one without calling it

// Drops the newest one that has this function and first word, whichever trap it belongs to: for what may have been
// begun under another trap than it ends. 0 when there is none.
int trp_rm_cleanup_of(trap_cleanup_function function, trap_word first_word);

int trp_rm_trap();

// Raises code. Comes back, with code, when no trap takes it, while traps are disabled (trp_enable raises it then),
// inside a cleanup, and inside a destructor that runs because of an exception.
int trp_execute(int code);
int trp_disable(int a = 0);
int trp_enable(int a = 0);
int trp_able();

// Runs work with the traps disabled; what is raised meanwhile is raised behind it.
template <class Work> void trp_run_disabled(Work work) {
    if (!trp_able()) return work();
    trp_disable();
    work();
    trp_enable();
}

// The state of the current thread.
struct trap_state;
int init_trap_tls(int a);
trap_state *tls_get_trap_ptr();
trap_state *tls_set_trap_ptr(trap_state *state);

// Formats and writes; a failure raises trap_write_error.
std::FILE *trp_fprintf_(std::FILE *stream, const char *fmt, format_args args);
template <class... Arguments> std::FILE *trp_fprintf(std::FILE *stream, const char *fmt, const Arguments &...args) {
    return trp_fprintf_(stream, fmt, {format_arg(args)...});
}
