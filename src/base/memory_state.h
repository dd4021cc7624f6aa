// What the block allocator shares with the memory checks and the debug loop: how a block looks, and the chain of all
// live blocks. A block is a header, the user's bytes rounded up to 16, and a tail.
#pragma once
#include "base/address_guard.h"
#include "base/memory_loop.h"
#include "base/thread_layer.h"

#include <cstddef>
#include <cstdint>
#include <cstring>

struct memory_block;

// A link of the chain. What it leads to is no pointer for the leak checker, which would take every block of the chain
// for one that is in use.
class chain_link {
public:
    constexpr chain_link(std::nullptr_t = nullptr) {}
    chain_link(memory_block *block) : hidden(block ? ~reinterpret_cast<std::uintptr_t>(block) : 0) {}
    operator memory_block *() const { return hidden ? reinterpret_cast<memory_block *>(~hidden) : nullptr; }
    memory_block *operator->() const { return *this; }

private:
    std::uintptr_t hidden = 0;
};

struct memory_block {
    chain_link previous;
    std::uint32_t user_size;
    std::uint16_t guard;
    std::uint16_t pool_mark; // right in front of the user's bytes: 0 here, slot_mark in a pool slot
};

struct block_tail {
    std::uint32_t guard;
    std::int32_t mark; // an allocation number, or -1
    chain_link next;
};

static_assert(sizeof(memory_block) == 16 && sizeof(block_tail) == 16, "user bytes must stay aligned to 16");

constexpr std::uint16_t slot_mark = 12345;
constexpr std::ptrdiff_t largest_block = 0xFFFFFFF0; // the user size has 32 bits
constexpr unsigned char released_fill = 0xFF;

constexpr std::int64_t rounded_size(std::int64_t user_size) {
    return (user_size + 15) & ~std::int64_t{15};
}
constexpr std::int64_t total_size(std::int64_t user_size) {
    return rounded_size(user_size) + sizeof(memory_block) + sizeof(block_tail);
}

inline memory_block *block_of(const void *p) {
    return static_cast<memory_block *>(const_cast<void *>(p)) - 1;
}
inline char *user_bytes_of(memory_block *block) {
    return reinterpret_cast<char *>(block + 1);
}
inline block_tail *tail_of(memory_block *block) {
    return reinterpret_cast<block_tail *>(user_bytes_of(block) + rounded_size(block->user_size));
}
inline bool is_sound_block(memory_block *block) {
    return block->guard == fold_address<std::uint16_t>(block) &&
           tail_of(block)->guard == fold_address<std::uint32_t>(block);
}

inline bool is_pool_slot(const void *p) {
    std::uint16_t mark;
    std::memcpy(&mark, static_cast<const char *>(p) - sizeof mark, sizeof mark);
    return mark == slot_mark;
}

struct memory_state {
    chain_link first, last;
    std::int64_t blocks, user_bytes, system_bytes, peak, released_bytes;
    int always_move;      // every resize moves the memory
    int keep_released;    // released blocks go to the list of memory_checks
    int tracing;          // 0 off, 1 numbering, 2 numbering and reporting
    int allocation_count; // numbers the allocations while tracing
    memory_loop_record loop;
    int lock; // -1 until init_memory
};

// --- memory_blocks.cpp ---

memory_state &get_memory_state();

// Holds a lock for the rest of the scope, also when the scope ends in a raised code. A lock that was never made is -1.
class held_lock {
public:
    explicit held_lock(int mutex) : mutex(mutex) {
        if (mutex >= 0) pt_lock_mutex(mutex);
    }
    held_lock(const held_lock &) = delete;
    held_lock &operator=(const held_lock &) = delete;
    ~held_lock() {
        if (mutex >= 0) pt_unlock_mutex(mutex);
    }

private:
    int mutex;
};
