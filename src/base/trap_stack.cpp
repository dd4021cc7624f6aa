// A raised code travels from trp_execute to the trp_run that takes it as a C++ exception. The cleanups run before it is
// thrown, and so before any destructor. Only those for a std::bad_alloc come after them.
#include "base/trap_stack.h"

#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "base/plain_output.h"
#include "base/thread_layer.h"

#include <algorithm>
#include <exception>
#include <new>
#include <ranges>
#include <utility>

namespace {

struct trap_cleanup {
    trap_cleanup_function function;
    trap_word words[trap_cleanup_words];
    trap_cleanup *older;
};

struct trap {
    int mask;
    int exceptions;            // under way when the region began
    const trap_region *region; // null once its trp_run has returned: nothing can be thrown there any more
    trap_cleanup *newest;
};

// No std::exception, so that code which handles those lets it pass.
struct raised_code {
    const trap_region *region;
};

} // namespace

struct trap_state {
    trap *traps;
    int enabled;
    bool is_deferred;
    int deferred_code;
    bool is_executing;
};

namespace {

// The first state is no allocated block: the first code may be raised because there is no memory.
constinit trap_state first_state = {nullptr, 1, false, 0, false};
constinit trap_state *state_without_slot = nullptr;
constinit pt_tls state_slot = -1;

trap *top_trap(const trap_state *state) {
    return xar_last(&state->traps);
}

trap_cleanup *unlink_newest_cleanup(trap *owner) {
    return std::exchange(owner->newest, owner->newest->older);
}

void release_cleanups(trap *owner) {
    while (owner->newest) {
        trap_cleanup *cleanup = unlink_newest_cleanup(owner);
        relmem(&cleanup);
    }
}

void pop_trap(trap_state *state) {
    release_cleanups(top_trap(state));
    xar_shrink(&state->traps, 1);
}

// The traps are looked up again for each cleanup, since a cleanup that protects a region of its own may move them.
void run_cleanups(trap_state *state) {
    while (top_trap(state)->newest) {
        trap_cleanup *cleanup = unlink_newest_cleanup(top_trap(state));
        cleanup->function(cleanup->words);
        relmem(&cleanup);
    }
}

// A destructor that runs because of an exception must not throw to a region that began before that exception.
bool is_within_reach(const trap *target) {
    return std::uncaught_exceptions() <= target->exceptions;
}

// While a code is being raised, cleanups can't disturb the traps; also when one of them ends in an exception.
class execution {
public:
    explicit execution(trap_state *state) : running(state), was_executing(std::exchange(state->is_executing, true)) {}
    execution(const execution &) = delete;
    execution &operator=(const execution &) = delete;
    ~execution() { running->is_executing = was_executing; }

private:
    trap_state *running;
    bool was_executing;
};

// Runs the cleanups of the traps that don't take the code and pops them. The region of the trap that does take it, or
// null when there is none.
const trap_region *find_region(trap_state *state, int code) {
    const execution mark(state);
    while (trap *top = top_trap(state)) {
        if (!is_within_reach(top)) return nullptr;
        run_cleanups(state);
        top = top_trap(state);
        if (top->region && (top->mask & code)) return top->region;
        xar_shrink(&state->traps, 1);
    }
    plain_printf(" ALL TRAPS EXAUSTED\n");
    return nullptr;
}

// Pops the traps above the one of region, and returns that; null, with nothing popped, when it is no longer there.
trap *uncover_trap(trap_state *state, const trap_region *region) {
    const auto traps = xar_elements(state->traps);
    if (std::ranges::find(traps, region, &trap::region) == traps.end()) return nullptr;
    while (top_trap(state)->region != region)
        pop_trap(state);
    return top_trap(state);
}

void drop_trap(const trap_region *region) {
    trap_state *state = tls_get_trap_ptr();
    if (uncover_trap(state, region)) pop_trap(state);
}

// Memory has run out in the standard library, which threw before anybody could call the cleanups. False when the region
// does not take the memory error; its trap is gone then.
bool take_bad_alloc(const trap_region *region, int enabled) {
    trap_state *state = tls_get_trap_ptr();
    state->enabled = enabled; // whoever has disabled the traps meanwhile is gone
    const trap *own = uncover_trap(state, region);
    if (!own) return false;
    const bool is_taken = own->mask & trap_memory_error;
    const execution mark(state);
    run_cleanups(state);
    if (is_taken)
        top_trap(state)->region = nullptr;
    else
        xar_shrink(&state->traps, 1);
    return is_taken;
}

} // namespace

int trp_save_trap(const trap_region *region, int mask) {
    const trap saved = {mask, std::uncaught_exceptions(), region, nullptr};
    xar_alloc_or_append(&tls_get_trap_ptr()->traps, 1, 7, &saved);
    return 0;
}

int trp_run_(int mask, void (*work)(void *), void *data) {
    const trap_region region;
    const int enabled = trp_able();
    trp_save_trap(&region, mask);
    try {
        work(data);
    } catch (const raised_code &raised) {
        if (raised.region != &region) throw;
        if (trap *own = uncover_trap(tls_get_trap_ptr(), &region)) own->region = nullptr;
        return 1;
    } catch (const std::bad_alloc &) {
        if (!take_bad_alloc(&region, enabled)) throw;
        return 1;
    } catch (...) {
        drop_trap(&region);
        throw;
    }
    drop_trap(&region);
    return 0;
}

int trp_add_cleanup_(trap_cleanup_function function, const trap_word (&words)[trap_cleanup_words]) {
    trap_state *state = tls_get_trap_ptr();
    if (state->is_executing || !top_trap(state)) return 0;
    auto *cleanup = getmem_records<trap_cleanup>();
    cleanup->function = function;
    std::ranges::copy(words, cleanup->words);
    cleanup->older = top_trap(state)->newest;
    top_trap(state)->newest = cleanup;
    return 1;
}

int trp_rm_cleanup() {
    trap_state *state = tls_get_trap_ptr();
    trap *top = top_trap(state);
    if (state->is_executing || !top || !top->newest) return 0;
    trap_cleanup *cleanup = unlink_newest_cleanup(top);
    relmem(&cleanup);
    return 1;
}

int trp_rm_cleanup_of(trap_cleanup_function function, trap_word first_word) {
    trap_state *state = tls_get_trap_ptr();
    if (state->is_executing) return 0;
    for (trap &owner : std::views::reverse(xar_elements(state->traps)))
        for (trap_cleanup **link = &owner.newest; *link; link = &(*link)->older)
            if ((*link)->function == function && (*link)->words[0] == first_word) {
                trap_cleanup *dropped = std::exchange(*link, (*link)->older);
                relmem(&dropped);
                return 1;
            }
    return 0;
}

int trp_rm_trap() {
    trap_state *state = tls_get_trap_ptr();
    if (state->is_executing || !top_trap(state)) return 0;
    pop_trap(state);
    return 1;
}

int trp_execute(int code) {
    trap_state *state = tls_get_trap_ptr();
    if (state->is_executing || !top_trap(state)) return code;
    if (!state->enabled) {
        state->is_deferred = true;
        state->deferred_code = code;
        return code;
    }
    if (const trap_region *region = find_region(state, code)) throw raised_code{region};
    return code;
}

int trp_disable(int a) {
    tls_get_trap_ptr()->enabled = 0;
    return a;
}

int trp_enable(int a) {
    trap_state *state = tls_get_trap_ptr();
    state->enabled = 1;
    return std::exchange(state->is_deferred, false) ? trp_execute(state->deferred_code) : a;
}

int trp_able() {
    return tls_get_trap_ptr()->enabled;
}

int init_trap_tls(int a) {
    if (state_slot >= 0) return a;
    // The slot begins with the state that is in use, so that no trap is lost.
    if (int code = pt_init_tls(&state_slot, tls_word, &state_without_slot))
        plain_printf("init_trap_tls: %s\n", pt_errno_to_string(code));
    return a;
}

trap_state *tls_get_trap_ptr() {
    trap_state *state = state_without_slot;
    if (state_slot >= 0) pt_get_tls(state_slot, &state);
    return state ? state : tls_set_trap_ptr(&first_state);
}

trap_state *tls_set_trap_ptr(trap_state *state) {
    if (state_slot >= 0)
        pt_set_tls(state_slot, &state);
    else
        state_without_slot = state;
    return state;
}

std::FILE *trp_fprintf_(std::FILE *stream, const char *fmt, format_args args) {
    const char *text = kov_vsprintf(nullptr, fmt, args);
    if (!text || kov_fputs(text, stream) == -1) trp_execute(trap_write_error);
    return stream;
}
