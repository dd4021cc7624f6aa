// Locks with names, for processes that share their segments (shared_segments.h). Requests are granted in the order in
// which they come: nobody is overtaken on a name that he waits for.
//
//     kovshm_initialize("volumes");
//     kovlm_startup(nullptr, 5, &purge_process);
//     ... fork ...
//     const lock_request request = {exclusive_lock, "bookmarks"};
//     if (kovlm_set_lock(1, &request)) ...
//     kovlm_unlock_one("bookmarks");
#pragma once
#include "files/shared_memory/shared_segments.h"

enum lock_kind { shared_lock = 0, exclusive_lock = 1 };

struct lock_request {
    std::int32_t kind;
    char name[64];
};
static_assert(sizeof(lock_request) == 68);

// Called with the id of each process that has died while it held locks, before they are released.
using purge_function = void (*)(int process_id);

// Makes the locks and attaches the process to them. With an interval (in seconds), a process is started that looks for
// dead holders that often, until it is killed or the last process that shares the locks has ended. Returns where the
// locks are, for kovlm_attach; 0 on failure. purge may be null.
shmptr kovlm_startup(purge_function purge, int interval, int *purge_process);
int kovlm_attach(shmptr root); // 1; a forked child is attached already

// Takes all the locks or none, and waits until it can. 0 when the process was woken without them (kov_wakeup), or when
// too many wait already; the request is then withdrawn. A process that holds a name exclusively and asks for it again
// waits for itself.
int kovlm_set_lock(int count, const lock_request *requests);

// 1 when there was something to release. A shared lock that was taken twice is released twice.
int kovlm_unlock_one(const char *name);
int kovlm_unlock_all();

// 0: does not hold it, 1: shared, 2: exclusively.
int kovlm_get_lock_of_process(int process_id, const char *name);
int kovlm_get_own_lock(const char *name);
