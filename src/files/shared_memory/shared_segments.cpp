/*
 * Gives related processes common memory and locks through one memory file. kovshm_alloc goes
 * through the segments in order under the allocation lock, creating them as needed, and packs
 * segment number and offset into a shmptr; kovshm_get_ptr turns that into an address of this
 * process, mapping the segment on first use. The locks are record locks on single bytes of the
 * same file, while area.states remembers what this process holds. resource_guard ties a lock to a
 * scope and puts back the state it found. kovshm_cleanup drops the mappings, the file and the
 * locks together.
 */
#include "files/shared_memory/shared_segments.h"

#include "base/diagnostics.h"
#include "base/host_services.h"
#include "base/memory_blocks.h"
#include "base/narrow_strings.h"
#include "files/shared_memory/segment_allocator.h"

#include <cerrno>
#include <fcntl.h>
#include <string>
#include <sys/mman.h>
#include <unistd.h>

namespace {

constexpr int segment_size = 1 << 20, last_segment = 255, offset_bits = 24;
// Half of a segment can't be exceeded: its header leaves 65530 units, and the largest power of two
// in that is 32768 units, or 524288 bytes with the tags.
constexpr int largest_length = segment_size / 2 - 16; // of the largest block that fits a segment with its header

// All segments lie in one file in memory, which forked children inherit. Its first bytes, where a segment 0 would
// begin, stand for the resources: the system locks them for a process and unlocks them when the process ends.
struct {
    char name[257];
    int file = -1;
    void *segments[last_segment + 1]; // where this process sees them; null as long as it has not looked
    resource_state states[kovshm_resources];
    int holder; // the process whose states these are: children don't inherit locks
} area;

bool has_file() {
    if (area.file >= 0) return true;
    constexpr std::size_t longest_name = 249;
    area.file = memfd_create(std::string(area.name).substr(0, longest_name).c_str(), MFD_CLOEXEC);
    // The full length of 256 MB is set at once but takes no memory yet; attach_or_create reserves
    // it segment by segment.
    return area.file >= 0 && ftruncate(area.file, (last_segment + 1) * std::int64_t{segment_size}) == 0;
}

void *map_segment(int index) {
    if (!has_file()) return MAP_FAILED;
    return mmap(nullptr, segment_size, PROT_READ | PROT_WRITE, MAP_SHARED, area.file,
                std::int64_t{index} * segment_size);
}

void *report_missing_segment() {
    dbg_crash_msg("kovshm_get_ipc_chan", "shmat () or getmem () failed.");
    return nullptr;
}

void *attach(int index) {
    void *&segment = area.segments[index];
    // A failed mapping is not remembered, so the next call tries again.
    if (segment) return segment;
    void *const memory = map_segment(index);
    return memory == MAP_FAILED ? report_missing_segment() : segment = memory;
}

bool is_created(const void *segment) {
    // New pages of the file read as zeros, and kovmm_initialize sets at least one unit, so this
    // tells in every process whether any of them has set the segment up.
    return static_cast<const segment_header *>(segment)->units != 0;
}

// Reserves the memory: when it runs out later, a process that touches it would be killed.
void *attach_or_create(int index) {
    // To be called with the allocation lock held: otherwise two processes could both find the
    // segment empty, and the second would wipe out the blocks of the first.
    void *segment = attach(index);
    if (!segment || is_created(segment)) return segment;
    if (posix_fallocate(area.file, std::int64_t{index} * segment_size, segment_size) != 0)
        return report_missing_segment();
    kovmm_initialize(segment, segment_size);
    return segment;
}

struct place {
    void *segment; // null when the pointer leads nowhere
    int offset;
};

place locate(shmptr pointer) {
    // 0x02000068 is segment 2, offset 104. The offset has 24 bits but a segment only 2^20 bytes,
    // so larger ones are refused, as is segment 0, whose bytes serve as locks.
    const int index = pointer >> offset_bits, offset = pointer & ((1 << offset_bits) - 1);
    void *segment = index > 0 && offset < segment_size ? attach(index) : nullptr;
    return {segment && is_created(segment) ? segment : nullptr, offset};
}

} // namespace

int kovshm_initialize(const char *name) {
    // Closes the file inherited from a parent, if any, so that has_file makes a new one instead of
    // going on with the shared one.
    kovshm_cleanup(0);
    if (strcpy_limit(name, sizeof area.name, area.name) != 0) dbg_crash_msg("WSTRCOPY_X", "OVERFLOW.");
    return has_file();
}

shmptr kovshm_alloc(int length) {
    const resource_guard allocation(allocation_resource);
    if (!allocation.is_held) return 0;
    if (length >= 0 && length <= largest_length)
        for (int index = 1; index <= last_segment; index++) {
            void *segment = attach_or_create(index);
            if (!segment) return 0;
            // A new segment has room for any length allowed here, so the search ends there at the
            // latest. The first 100 bytes get the block of order 3 at unit 65520 of segment 1:
            // offset 104 + 65520 * 16 = 0xFFF68, pointer 0x010FFF68.
            if (const int offset = kovmm_alloc(length, 1, &segment, nullptr)) return index << offset_bits | offset;
        }
    dbg_crash_msg("kovshm_getmem", "out of memory.");
    return 0;
}

void kovshm_free(shmptr pointer) {
    const resource_guard allocation(allocation_resource);
    if (!allocation.is_held) return;
    const auto [segment, offset] = locate(pointer);
    // The segment stays mapped and reserved even when this was its last block, and later
    // allocations use it again.
    if (segment)
        kovmm_free(segment, offset);
    else
        dbg_crash_msg("kovshm_getmem", "shmptr = %x", pointer);
}

void *kovshm_get_ptr(shmptr pointer) {
    if (pointer == 0) return nullptr;
    // Takes no lock, and accepts pointers into the middle of a block. The address holds for this
    // process until kovshm_cleanup.
    const auto [segment, offset] = locate(pointer);
    if (segment) return static_cast<char *>(segment) + offset;
    dbg_crash_msg("kovshm_get_ptr", "bad shmptr = %x", pointer);
    return nullptr;
}

int kovshm_cleanup(int value) {
    for (void *&segment : area.segments) {
        if (segment) munmap(segment, segment_size);
        segment = nullptr;
    }
    if (area.file >= 0) close(area.file); // releases the resources too
    area.file = -1;
    // Makes own_state forget the states at its next call, as the locks went with the file.
    area.holder = 0;
    return value;
}

// Resources

namespace {

constexpr short record_lock_types[] = {F_UNLCK, F_RDLCK, F_WRLCK}; // by state

bool is_resource(const char *caller, int resource) {
    if (resource >= 0 && resource < kovshm_resources) return true;
    dbg_crash_msg(caller, "illegal resource # %d.", resource);
    return false;
}

resource_state &own_state(int resource) {
    // After a fork the child has a copy of the parent's states but none of its locks, so the first
    // look under a new process number sets all of them to free.
    if (const int process = kov_getpid(); area.holder != process) {
        area.holder = process;
        for (resource_state &state : area.states)
            state = resource_free;
    }
    return area.states[resource];
}

flock record_lock(int resource, resource_state state) {
    flock lock = {};
    lock.l_type = record_lock_types[state];
    lock.l_whence = SEEK_SET;
    // Each resource is the one byte at its own number. Nothing is stored there; only the system's
    // lock on it counts.
    lock.l_start = resource;
    lock.l_len = 1;
    return lock;
}

bool wait_for_state(int resource, resource_state state) {
    flock lock = record_lock(resource, state);
    int result = -1;
    // A handled signal interrupts the wait, which then starts again. Other errors, such as a
    // deadlock that the system notices, end it with false.
    while (has_file() && (result = fcntl(area.file, F_SETLKW, &lock)) != 0 && errno == EINTR)
        ;
    return result == 0;
}

resource_state state_by_others(int resource) {
    // Asks whether an exclusive lock would be possible, since that conflicts with shared ones too.
    // The system overwrites the request with a lock in its way, or sets F_UNLCK. It ignores the
    // locks of the asking process, so the caller must look at its own state first.
    flock lock = record_lock(resource, resource_exclusive);
    if (!has_file() || fcntl(area.file, F_GETLK, &lock) != 0 || lock.l_type == F_UNLCK) return resource_free;
    return lock.l_type == F_RDLCK ? resource_shared : resource_exclusive;
}

} // namespace

int kovshm_gen_lock_op(int resource, int operation, int) {
    if (!is_resource("kovshm_gen_lock_op", resource)) return 0;
    if (operation < resource_free || operation > resource_exclusive) return 0;
    const auto wanted = static_cast<resource_state>(operation);
    resource_state &state = own_state(resource);
    // Locks are not counted: taking one twice succeeds, and a single release frees it.
    if (state == wanted) return 1;
    if (state == resource_shared && wanted == resource_exclusive) {
        dbg_crash_msg("kovshm_gen_lock_op", "conversion of shared lock into exclusive is not implemented.");
        return 0;
    }
    if (!wait_for_state(resource, wanted)) {
        dbg_crash_msg("kovshm_gen_lock_op", "failed to get/create semaphore for resource # %d.", resource);
        return 0;
    }
    // Recorded only once the system has agreed, so a failure leaves the old state standing. Going
    // from exclusive to shared is allowed and comes through here.
    state = wanted;
    return 1;
}

int kovshm_get_lock_status(int resource, int *state, int *word) {
    if (!is_resource("kovshm_get_lock_status", resource)) return 0;
    const resource_state own = own_state(resource);
    if (state) *state = own != resource_free ? own : state_by_others(resource);
    if (word) *word = 0;
    return 1;
}

int kovshm_lock_to_sem(int lock_type) {
    // Type 1 becomes 0 and type 2 becomes 1. A wrong type also gives 0, so the result alone
    // doesn't tell them apart.
    if (lock_type == 1 || lock_type == 2) return lock_type - 1;
    dbg_crash_msg("kovshm_lock_to_sem", "wrong lock type.");
    return 0;
}

resource_guard::resource_guard(int resource, resource_state wanted) : number(resource), before(own_state(resource)) {
    // Relies on the order of the states: whoever holds the lock exclusively already has what a
    // shared guard wants. The wait comes before signals are held back, so a process that waits
    // long can still be ended by one.
    is_held = before >= wanted || kovshm_gen_lock_op(resource, wanted);
    sigset_t held_back;
    sigfillset(&held_back);
    // Signals of the program's own errors stay open: the system ends a process whose fault raises
    // a blocked one, without calling its handler.
    for (const int error : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGTRAP, SIGSYS})
        sigdelset(&held_back, error);
    sigprocmask(SIG_SETMASK, &held_back, &usual_mask);
}

resource_guard::~resource_guard() {
    // An inner guard finds the state it started with and changes nothing, so the lock stays with
    // the outer one. It is given back before the mask, so handlers of waiting signals run after
    // the release.
    if (is_held) kovshm_gen_lock_op(number, before);
    sigprocmask(SIG_SETMASK, &usual_mask, nullptr);
}

// Memory of this process only

int vrdshm_initialize(const char *name) {
    // Works on the same area as the kovshm calls, so it also detaches this process from segments
    // it has been using; vrdshm_cleanup does the same.
    return kovshm_initialize(name);
}
void *vrdshm_alloc(int length) {
    return getmem(length);
}
void vrdshm_free(void *pointer) {
    rlsmem(pointer);
}
void *vrdshm_get_ptr(void *pointer) {
    // What vrdshm_alloc returns is an address already, so there is nothing to translate.
    return pointer;
}
int vrdshm_cleanup(int value) {
    return kovshm_cleanup(value);
}
