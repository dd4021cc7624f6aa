/*
 * Grants named locks to processes through one table in shared memory, which has the locks in order
 * of name and a queue of waiting requests in order of age. kovlm_set_lock queues a copy of its
 * request first; kovlm_process_queue then walks the queue, grants what it can, takes those entries
 * out and wakes the other processes among them. That its entry has gone from the queue is how a
 * sleeper learns of its grant. Releasing locks or purging dead holders runs the queue again under
 * the same locked_table, since others may now get their turn.
 */
#include "files/shared_memory/named_locks.h"

#include "base/diagnostics.h"
#include "base/host_services.h"
#include "files/system/spawn.h"
#include "files/system/subprocess.h"

#include <algorithm>
#include <climits>
#include <cstring>
#include <poll.h>
#include <span>
#include <string_view>
#include <unistd.h>
#include <vector>

namespace {

constexpr int most_waiting = 16, most_holders = 16, most_locks = 8000;

struct waiting_entry {
    std::int32_t process;
    std::int32_t request_count;
    shmptr requests;
};

struct named_lock {
    std::int32_t mode; // that of its holders
    std::int32_t holder_count;
    std::int32_t holders[most_holders]; // once for each hold
    char name[sizeof(lock_request::name)];
};
static_assert(sizeof(named_lock) == 136);

struct lock_table {
    std::int32_t waiting_count;
    waiting_entry waiting[most_waiting]; // the oldest first
    std::int32_t lock_count;
    shmptr locks[most_locks]; // sorted by name
};
static_assert(sizeof(lock_table) == 32200);

shmptr root; // of the locks that this process is attached to

lock_table *attached_table() {
    return static_cast<lock_table *>(kovshm_get_ptr(root));
}

// Names are as long as there is room for them.
std::string_view name_of_lock(const char *name) {
    // At most 63 characters count, so a name that fills its 64 bytes without a terminator is cut
    // rather than overrun.
    return {name, strnlen(name, sizeof lock_request::name - 1)};
}

// The table, in the hands of this process alone for the length of a scope. Null when there is none.
class locked_table {
public:
    explicit locked_table(resource_state state = resource_exclusive) : guard(named_locks_resource, state) {
        if (guard.is_held) table = attached_table();
    }
    explicit operator bool() const { return table; }
    lock_table *operator->() const { return table; }
    lock_table &operator*() const { return *table; }

private:
    const resource_guard guard;
    lock_table *table = nullptr;
};

// Locks and their holders

named_lock &lock_at(const lock_table &table, int index) {
    return *static_cast<named_lock *>(kovshm_get_ptr(table.locks[index]));
}

// The index of the name's lock, or of its place. The answer is whether there is one.
bool find_lock(const lock_table &table, std::string_view name, int *index) {
    const shmptr *end = table.locks + table.lock_count;
    const shmptr *found = std::partition_point(table.locks, end, [=](shmptr lock) {
        return static_cast<const named_lock *>(kovshm_get_ptr(lock))->name < name;
    });
    *index = static_cast<int>(found - table.locks);
    // The test for the end comes first, as there is no lock to read there. With locks "a" and "c",
    // "b" gives index 1 and false, and "d" gives 2, the place behind the last.
    return found != end && lock_at(table, *index).name == name;
}

const named_lock *find_lock(const lock_table &table, std::string_view name) {
    int index;
    return find_lock(table, name, &index) ? &lock_at(table, index) : nullptr;
}

// The caller has made sure with has_room that there is a free place in the table and among the
// holders.
bool add_hold(lock_table &table, const lock_request &request, int process) {
    int index;
    if (!find_lock(table, request.name, &index)) {
        // The mode and holder_count of a new lock are not set in this function, so the memory has
        // to come zeroed: shared, and without holders.
        const shmptr place = kovshm_alloc(sizeof(named_lock));
        if (!place) return false;
        shmptr *const locks = table.locks, *const end = locks + table.lock_count;
        std::move_backward(locks + index, end, end + 1);
        locks[index] = place;
        table.lock_count++;
        std::strcpy(lock_at(table, index).name, request.name);
    }
    named_lock &lock = lock_at(table, index);
    // A shared hold leaves the mode alone, so a request that names a new lock both ways makes it
    // exclusive in either order.
    if (request.kind != shared_lock) lock.mode = request.kind;
    lock.holders[lock.holder_count++] = process;
    return true;
}

// Of several holds only the latest goes.
bool remove_hold(named_lock &lock, std::span<const int> processes) {
    for (int i = lock.holder_count - 1; i >= 0; i--) {
        if (std::ranges::find(processes, lock.holders[i]) == processes.end()) continue;
        std::copy(lock.holders + i + 1, lock.holders + lock.holder_count, lock.holders + i);
        lock.holder_count--;
        return true;
    }
    return false;
}

// The last hold takes the lock with it: its memory is freed and later locks move up one index, so
// references and indexes from before the call no longer hold.
bool remove_hold(lock_table &table, int index, std::span<const int> processes) {
    named_lock &lock = lock_at(table, index);
    if (!remove_hold(lock, processes)) return false;
    if (lock.holder_count > 0) return true;
    const shmptr place = table.locks[index];
    std::copy(table.locks + index + 1, table.locks + table.lock_count, table.locks + index);
    table.lock_count--;
    kovshm_free(place);
    return true;
}

bool remove_hold(lock_table &table, std::string_view name, int process) {
    int index;
    return find_lock(table, name, &index) && remove_hold(table, index, {&process, 1});
}

// Whether there were any.
bool remove_all_holds(lock_table &table, std::span<const int> processes) {
    bool has_removed = false;
    // Backwards, because a removed lock shifts only those behind it, which are done.
    for (int index = table.lock_count - 1; index >= 0; index--) {
        const int count = table.lock_count; // the lock goes with its last hold
        // With holders 7, 9, 7 and 7 to be removed, two rounds succeed and the third ends the
        // loop. Once the lock itself has gone, index may mean another one.
        while (table.lock_count == count && remove_hold(table, index, processes))
            has_removed = true;
    }
    return has_removed;
}

// The waiting queue

std::span<const lock_request> requests_of(const waiting_entry &entry) {
    return {static_cast<const lock_request *>(kovshm_get_ptr(entry.requests)),
            static_cast<std::size_t>(entry.request_count)};
}

void remove_entry(lock_table &table, int index) {
    const shmptr requests = table.waiting[index].requests;
    std::copy(table.waiting + index + 1, table.waiting + table.waiting_count, table.waiting + index);
    table.waiting_count--;
    kovshm_free(requests);
}

// What waiting entries ask for, and no younger one may take before them.
class claim_list {
public:
    const lock_request *find(std::string_view name) const {
        for (const lock_request *claim : claims)
            if (claim->name == name) return claim;
        return nullptr;
    }
    void add(std::span<const lock_request> requests) {
        for (const lock_request &request : requests) {
            const lock_request *older = find(request.name);
            // For one name an exclusive claim stays, while a shared one gives way to the younger
            // request, which is at least as strict.
            if (!older)
                claims.push_back(&request);
            else if (older->kind == shared_lock)
                std::ranges::replace(claims, older, &request);
        }
    }

private:
    std::vector<const lock_request *> claims; // the strictest for each name
};

int count_of(std::span<const lock_request> requests, std::string_view name) {
    return static_cast<int>(std::ranges::count(
        requests, name, [](const lock_request &request) -> std::string_view { return request.name; }));
}

bool kovlm_check_request(const lock_table &table, const lock_request &request, const claim_list &claims) {
    const named_lock *lock = find_lock(table, request.name);
    const lock_request *claim = claims.find(request.name);
    // Exclusive needs a name that nobody holds, the asking process included, and that no older
    // entry waits for.
    if (request.kind != shared_lock) return !lock && !claim;
    // If process 1 holds a name shared and 2 waits for it exclusively, 3 can't join 1 with a
    // shared request. Otherwise a stream of readers could keep 2 waiting forever.
    return (!lock || lock->mode == shared_lock) && (!claim || claim->kind == shared_lock);
}

bool has_room(const lock_table &table, std::span<const lock_request> requests) {
    if (table.lock_count + requests.size() > most_locks) return false;
    return std::ranges::all_of(requests, [&](const lock_request &request) {
        const named_lock *lock = find_lock(table, request.name);
        // A name may occur several times in a request, and each takes a place: 15 holders and 2
        // more would be 17, one too many.
        return (lock ? lock->holder_count : 0) + count_of(requests, request.name) <= most_holders;
    });
}

// All or nothing.
bool grant(lock_table &table, std::span<const lock_request> requests, int process) {
    for (const lock_request &request : requests) {
        if (add_hold(table, request, process)) continue;
        // Undoes the holds added before the failed one. remove_hold takes the latest of a process,
        // so its holds from earlier requests stay.
        for (const lock_request *added = requests.data(); added != &request; added++)
            remove_hold(table, added->name, process);
        return false;
    }
    return true;
}

bool can_be_granted(const lock_table &table, std::span<const lock_request> requests, const claim_list &claims) {
    // All checks are made before the first hold is added, so a request that has a name twice
    // doesn't block itself.
    return has_room(table, requests) && std::ranges::all_of(requests, [&](const lock_request &request) {
               return kovlm_check_request(table, request, claims);
           });
}

void wake(int process) {
    const process_handle handle = {1, process};
    if (!kov_wakeup(&handle, 1)) dbg_crash_msg("kovlm_process_queue", "can't wake up pid %d.", process);
}

// Grants what can be granted. True when the caller's own request was among it.
bool kovlm_process_queue(lock_table &table) {
    const int self = kov_getpid();
    bool is_own_granted = false;
    claim_list claims;
    for (int index = 0; index < table.waiting_count;) {
        // A copy, because remove_entry moves the next entry into this slot.
        const waiting_entry entry = table.waiting[index];
        const auto requests = requests_of(entry);
        const bool is_alive = entry.process == self || kov_process_is_running(entry.process);
        if (is_alive && !(can_be_granted(table, requests, claims) && grant(table, requests, entry.process))) {
            // A blocked request claims all its names. If it waits for "x" and "y" and only "x" is
            // held, a younger request for "y" waits too.
            claims.add(requests);
            index++;
            continue;
        }
        // Entries of dead processes go the same way, without a grant. The index stays, as the next
        // entry has moved to it.
        remove_entry(table, index);
        if (entry.process == self)
            is_own_granted = true;
        else if (is_alive)
            wake(entry.process);
    }
    return is_own_granted;
}

// An entry of this process; -1 when there is none.
int find_own_entry(const lock_table &table) {
    const waiting_entry *end = table.waiting + table.waiting_count;
    const waiting_entry *found = std::find_if(
        table.waiting, end, [self = kov_getpid()](const waiting_entry &entry) { return entry.process == self; });
    return found == end ? -1 : static_cast<int>(found - table.waiting);
}

bool enqueue(lock_table &table, std::span<const lock_request> requests) {
    // One that is there already was left by a process that had the same id before.
    if (const int index = find_own_entry(table); index >= 0) remove_entry(table, index);
    if (table.waiting_count == most_waiting) {
        dbg_crash_msg("kovlm_set_lock", "too many processes are waiting.");
        return false;
    }
    // The request is granted by whichever process runs the queue, so it has to be in shared memory
    // and not in the caller's own.
    const shmptr copy = kovshm_alloc(static_cast<int>(requests.size_bytes()));
    if (!copy) return false;
    auto target = static_cast<lock_request *>(kovshm_get_ptr(copy));
    for (const lock_request &request : requests) {
        target->kind = request.kind;
        const std::string_view name = name_of_lock(request.name);
        // The terminator is not copied, so the rest of the block has to be zero.
        name.copy(target->name, name.size());
        target++;
    }
    table.waiting[table.waiting_count] = {kov_getpid(), static_cast<std::int32_t>(requests.size()), copy};
    table.waiting_count++;
    return true;
}

// Whether the request was granted in the end. When this process was woken without that, it gives the request up.
bool wait_for_grant() {
    while (true) {
        const bool is_told_so = kov_goto_sleep();
        // Taken after each sleep and let go before the next one, as other processes need the table
        // to grant the request.
        const locked_table table;
        if (!table) return false;
        const int index = find_own_entry(*table);
        if (index < 0) return true;
        if (is_told_so) continue;
        remove_entry(*table, index);
        kovlm_process_queue(*table); // others may have waited only for this one
        return false;
    }
}

// Dead holders

std::vector<int> find_dead_holders() {
    std::vector<int> holders;
    if (const locked_table table{resource_shared}) {
        for (int index = 0; index < table->lock_count; index++) {
            const named_lock &lock = lock_at(*table, index);
            holders.insert(holders.end(), lock.holders, lock.holders + lock.holder_count);
        }
    }
    std::ranges::sort(holders);
    holders.erase(std::ranges::unique(holders).begin(), holders.end());
    std::erase_if(holders, kov_process_is_running);
    return holders;
}

void purge_dead_holders(purge_function purge) {
    const std::vector<int> dead = find_dead_holders();
    // Runs before the holds of the dead are removed below, and without the table, so that other
    // processes can go on using it meanwhile.
    if (purge) std::ranges::for_each(dead, purge);
    if (const locked_table table; table) {
        remove_all_holds(*table, dead);
        // Done even without dead holders, since this also drops dead processes that were waiting.
        kovlm_process_queue(*table);
    }
}

// Ends when nobody is left at the other end of the pipe.
void kovlm_purge_loop(purge_function purge, int interval, int pipe) {
    pollfd others = {pipe, POLLIN, 0};
    // Capped at 2147483 seconds, so that the product still fits an int.
    const int milliseconds = std::min(interval, INT_MAX / 1000) * 1000;
    // 0 is a timeout and a negative answer an error, such as an interrupting signal; both lead to
    // another round. As nobody writes, it is the closing of the other ends that stops the loop.
    while (poll(&others, 1, milliseconds) <= 0)
        purge_dead_holders(purge);
}

// This process, and those that it forks, keep one end of a pipe as long as they live: nobody writes to it.
pid_t start_purging(purge_function purge, int interval) {
    static int kept_end = -1;
    int ends[2];
    if (!open_pipe(ends)) return -1;
    if (kept_end >= 0) close(kept_end);
    kept_end = ends[1];
    const pid_t process = spawn([=] {
        // The purging process would otherwise hold the pipe open itself and never see its end.
        close(kept_end);
        kovlm_purge_loop(purge, interval, ends[0]);
        return 0;
    });
    close(ends[0]);
    return process;
}

} // namespace

shmptr kovlm_startup(purge_function purge, int interval, int *purge_process) {
    if (purge_process) *purge_process = 0;
    const shmptr table = kovshm_alloc(sizeof(lock_table));
    if (!table || !kovlm_attach(table)) return 0;
    if (interval <= 0) return table;
    const pid_t process = start_purging(purge, interval);
    if (purge_process) *purge_process = process;
    if (process >= 0) return table;
    dbg_crash_msg("kovlm_startup", "can't start the purge process.");
    kovshm_free(table);
    return root = 0;
}

int kovlm_attach(shmptr table) {
    root = table;
    if (attached_table()) return 1;
    dbg_crash_msg("kovlm_initialize", "can't attach memory.");
    return 0;
}

int kovlm_set_lock(int count, const lock_request *requests) {
    if (count < 1 || count > most_locks || !requests) return 0;
    const std::span wanted(requests, count);
    // Comes before the request is queued: another process may grant it and call wake before this
    // one has gone to sleep.
    kov_expect_wakeup();
    {
        const locked_table table;
        if (!table || !enqueue(*table, wanted)) return 0;
        if (kovlm_process_queue(*table)) return 1;
    }
    // Reached with the table let go; sleeping with it would keep the others from granting
    // anything.
    return wait_for_grant();
}

int kovlm_unlock_one(const char *name) {
    const locked_table table;
    if (!table || !remove_hold(*table, name_of_lock(name), kov_getpid())) return 0;
    kovlm_process_queue(*table);
    return 1;
}

int kovlm_unlock_all() {
    const locked_table table;
    const int self = kov_getpid();
    if (!table || !remove_all_holds(*table, {&self, 1})) return 0;
    kovlm_process_queue(*table);
    return 1;
}

int kovlm_get_lock_of_process(int process_id, const char *name) {
    const locked_table table{resource_shared};
    const named_lock *lock = table ? find_lock(*table, name_of_lock(name)) : nullptr;
    if (!lock) return 0;
    const std::span holders(lock->holders, lock->holder_count);
    if (std::ranges::find(holders, process_id) == holders.end()) return 0;
    // The mode belongs to the lock and not to the single hold, so all its holders get the same
    // answer.
    return lock->mode == shared_lock ? 1 : 2;
}

int kovlm_get_own_lock(const char *name) {
    return kovlm_get_lock_of_process(kov_getpid(), name);
}
