// Holds one of the numbered locks of shared_segments.h for the length of a scope.
#pragma once
#include "files/shared_memory/shared_segments.h"

#include <csignal>

constexpr int allocation_resource = 0, named_locks_resource = 1;

// Signals wait until the end of the scope: a handler that ended the process before would leave to the others what is
// half done.
class resource_guard {
public:
    explicit resource_guard(int resource, resource_state wanted = resource_exclusive);
    ~resource_guard();
    resource_guard(const resource_guard &) = delete;
    resource_guard &operator=(const resource_guard &) = delete;

    bool is_held; // false after an error

private:
    const int number;
    const resource_state before; // the caller may hold it already
    sigset_t usual_mask;
};
