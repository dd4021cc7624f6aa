// The pages with room and the full ones stand in lists of their own, so a request never searches. Every slot knows its
// distance from the start of its page, so a release doesn't either.
#include "base/slot_pools.h"

#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "base/memory_state.h"
#include "base/plain_output.h"
#include "base/sorting.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

namespace {

constexpr int most_pools = 500, largest_automatic_slot = 2048;
constexpr int most_automatic_pools =
    400; // else they could leave no room for the pools that a subsystem can't do without
constexpr int usual_page_size = 65536, smallest_page_size = 4096, largest_page_size = 524288;

// Offsets within a page count units of 8 bytes from the first slot.
constexpr int offset_unit = 8;
constexpr std::uint16_t no_slot = 0xFFFF;

struct slot_page {
    std::uint16_t in_use;
    std::uint16_t guard;
    std::uint16_t pool;
    std::uint16_t first_free;
    slot_page *next, *previous;
};
static_assert(sizeof(slot_page) == 24);

struct slot_header {
    std::uint16_t offset;
    std::uint16_t next; // no_slot while the slot is in use
    std::int16_t mark;
    std::uint16_t magic;
};
static_assert(sizeof(slot_header) == offset_unit);

enum pool_state { automatic_pool = -7, user_pool = -8, freed_pool = -9 };

struct slot_pool {
    char name[32];
    int slot_size;
    pool_state state;
    slot_page *open_pages, *full_pages;
    int slots_per_page;
    int page_size;

    int stride() const { return (slot_size + 7) / 8 * 8 + static_cast<int>(sizeof(slot_header)); }
    // The last slot of a page is never handed out: it ends the list of free ones.
    bool is_full(const slot_page *page) const { return page->in_use == slots_per_page - 1; }
};

constinit slot_pool pools[most_pools] = {};
constinit memory_loop_record loop_records[most_pools] = {};
constinit slot_pool *pools_by_size[most_pools] = {};
constinit int pool_count = 0, automatic_count = 0;

constinit int page_size = usual_page_size;
constinit int pools_off = 0, automatic_pools = 0, verbose = 0;
constinit int pool_lock = -1;

slot_header *header_of(const void *p) {
    return static_cast<slot_header *>(const_cast<void *>(p)) - 1;
}

// Null when the slot's header is damaged, or when it only looks like one.
slot_page *page_of(const void *p) {
    slot_header *header = header_of(p);
    auto *page = reinterpret_cast<slot_page *>(header - header->offset) - 1;
    return page->guard == fold_address<std::uint16_t>(page) ? page : nullptr;
}

slot_header *slot_at(slot_page *page, int offset) {
    return reinterpret_cast<slot_header *>(page + 1) + offset;
}

void set_slot_mark(const memory_loop_record *record, void *p) {
    if (is_pool_slot(p)) header_of(p)->mark = static_cast<std::int16_t>(record->count);
}

int slot_mark_of(const void *p) {
    return is_pool_slot(p) ? header_of(p)->mark : -1;
}

std::int64_t slot_size_of(const memory_loop_record *, const void *p) {
    const slot_page *page = is_pool_slot(p) ? page_of(p) : nullptr;
    return page ? pools[page->pool].slot_size : crash();
}

void unlink_page(slot_page *&list, slot_page *page) {
    (page->previous ? page->previous->next : list) = page->next;
    if (page->next) page->next->previous = page->previous;
}

void link_page(slot_page *&list, slot_page *page) {
    page->previous = nullptr;
    page->next = list;
    if (list) list->previous = page;
    list = page;
}

void move_page(slot_page *page, slot_page *&from, slot_page *&to) {
    unlink_page(from, page);
    link_page(to, page);
}

template <class Work> void for_each_page(const slot_pool &pool, Work work) {
    for (slot_page *list : {pool.open_pages, pool.full_pages})
        for (slot_page *page = list; page; page = page->next)
            work(page);
}

slot_page *add_page(slot_pool &pool) {
    auto *page = static_cast<slot_page *>(getmem(pool.page_size));
    if (!page) return nullptr;
    page->guard = fold_address<std::uint16_t>(page);
    page->pool = static_cast<std::uint16_t>(&pool - pools);
    link_page(pool.open_pages, page);
    return page;
}

// The header of a slot that was never used is zeroes, and the next free slot is the one behind it. So a new page costs
// no more than the slots that are taken from it.
void make_header(const slot_pool &pool, int offset, slot_header *slot) {
    slot->offset = static_cast<std::uint16_t>(offset);
    slot->next = static_cast<std::uint16_t>(offset + pool.stride() / offset_unit);
    slot->magic = slot_mark;
}

void *take_slot(slot_pool &pool, slot_page *page) {
    slot_header *slot = slot_at(page, page->first_free);
    if (slot->magic == 0) make_header(pool, page->first_free, slot);
    page->first_free = slot->next;
    slot->next = no_slot;
    slot->mark = -1;
    page->in_use++;
    return std::memset(slot + 1, 0, pool.slot_size);
}

void give_slot_back(slot_pool &pool, slot_page *page, void *p) {
    slot_header *slot = header_of(p);
    slot->next = page->first_free;
    page->first_free = slot->offset;
    page->in_use--;
    std::memset(p, released_fill, pool.slot_size);
}

// Nearly all requests and releases leave the lists of pages as they are, and there is no lock and no debug loop. The
// two functions below do the others: without their work in the way, getmem_pool and rlsmem_clump are much faster.
[[gnu::noinline]] void *take_slot_with_care(int id) {
    slot_pool &pool = pools[id];
    void *p;
    {
        const held_lock lock(pool_lock);
        slot_page *page = pool.open_pages ? pool.open_pages : add_page(pool);
        if (!page) return nullptr;
        p = take_slot(pool, page);
        if (pool.is_full(page)) move_page(page, pool.open_pages, pool.full_pages);
    }
    if (loop_records[id].active) debug_memory_loop_alloc(&loop_records[id], p);
    return p;
}

[[gnu::noinline]] int give_slot_back_with_care(slot_page *page, void *p) {
    if (header_of(p)->next != no_slot) return crash(); // it was given back before
    slot_pool &pool = pools[page->pool];
    if (loop_records[page->pool].active) debug_mark_released_memory(&loop_records[page->pool], p);
    const held_lock lock(pool_lock);
    if (pool.is_full(page)) move_page(page, pool.full_pages, pool.open_pages);
    give_slot_back(pool, page, p);
    if (page->in_use > 0) return 1;
    unlink_page(pool.open_pages, page);
    rlsmem(page);
    return 1;
}

slot_pool *live_pool(int id) {
    return id >= 0 && id < pool_count && pools[id].state != freed_pool ? &pools[id] : nullptr;
}

// The place for a new pool; null when the table is full.
slot_pool *free_entry() {
    for (int id = 0; id < pool_count; id++)
        if (pools[id].state == freed_pool) return &pools[id];
    return pool_count < most_pools ? &pools[pool_count++] : nullptr;
}

void index_pools() {
    automatic_count = 0;
    for (int id = 0; id < pool_count; id++) {
        pools_by_size[id] = &pools[id];
        automatic_count += pools[id].state == automatic_pool;
    }
    auto compare = [](const slot_pool *a, const slot_pool *b) {
        if (a->slot_size != b->slot_size) return a->slot_size < b->slot_size ? -1 : 1;
        return a < b ? -1 : a > b;
    };
    sort_pointers(pool_count, compare, pools_by_size);
}

int add_pool(const char *name, int size, pool_state state) {
    slot_pool wanted = {};
    wanted.slot_size = size;
    wanted.state = state;
    wanted.page_size = page_size;
    if (size < 0 || size > page_size) return -1;
    wanted.slots_per_page = static_cast<int>((page_size - sizeof(slot_page)) / wanted.stride());
    if (wanted.slots_per_page < 2) return -1;
    slot_pool *pool = free_entry();
    if (!pool) return -1;

    if (name) std::string_view(name).copy(wanted.name, sizeof wanted.name - 1);
    *pool = wanted;
    index_pools();
    const int id = static_cast<int>(pool - pools);
    loop_records[id].allocations.release();
    loop_records[id] = {0, 0, 0, {}, set_slot_mark, slot_mark_of, slot_size_of};
    return id;
}

// In normal use the caller learns from -1 that there is no pool; any other run mode stops the program here.
int require_pool(int id) {
    if (id == -1 && get_run_mode() != 0) crash();
    return id;
}

bool is_set(const char *variable) {
    const char *value = std::getenv(variable);
    return value && std::string_view(value) == "TRUE";
}

int page_size_setting() {
    const char *value = std::getenv("CLUMP_SIZE");
    const long size = value ? std::strtol(value, nullptr, 10) : usual_page_size;
    return size >= smallest_page_size && size <= largest_page_size ? static_cast<int>(size) : usual_page_size;
}

void check_page(const slot_pool &pool, slot_page *page) {
    if (page->guard != fold_address<std::uint16_t>(page)) {
        plain_printf("checkmem_chain_clump: data corruption.\n");
        crash();
    }
    const int step = pool.stride() / offset_unit;
    for (int i = 0; i < pool.slots_per_page - 1; i++) {
        slot_header *slot = slot_at(page, i * step);
        if (slot->next != no_slot || slot->magic == slot_mark) continue;
        plain_printf(" Invalid password for user memory addresss %p of the '%s' clump\n", static_cast<void *>(slot + 1),
                     pool.name);
        crash();
    }
}

const char *state_word(pool_state state) {
    switch (state) {
    case automatic_pool:
        return "Non-id    ";
    case user_pool:
        return "Active    ";
    default:
        return "Non-active";
    }
}

void print_pool(const slot_pool &pool) {
    int pages = 0;
    std::int64_t in_use = 0;
    for_each_page(pool, [&](const slot_page *page) {
        pages++;
        in_use += page->in_use;
    });
    const int percent = pages ? static_cast<int>(100 * in_use / (std::int64_t{pages} * pool.slots_per_page)) : 0;
    plain_printf("%-25s %4d %10s %9d %10d %12d\n", pool.name, pool.slot_size, state_word(pool.state),
                 pool.slots_per_page, pages, percent);
}

} // namespace

int register_clump(const char *name, int size) {
    return require_pool(add_pool(name, size, automatic_pool));
}

int create_mem_pool(const char *name, int size) {
    return require_pool(add_pool(name, size, user_pool));
}

void *getmem_pool(int id) {
    slot_pool *pool = live_pool(id);
    if (!pool) return nullptr;
    slot_page *page = pool->open_pages;
    const bool is_simple = page && page->in_use < pool->slots_per_page - 2 && pool_lock < 0 && !loop_records[id].active;
    return is_simple ? take_slot(*pool, page) : take_slot_with_care(id);
}

int rlsmem_clump(void *p) {
    if (!is_pool_slot(p)) return 0;
    slot_page *page = page_of(p);
    if (!page) return crash();
    slot_pool &pool = pools[page->pool];
    const bool is_simple = header_of(p)->next == no_slot && page->in_use > 1 && !pool.is_full(page) && pool_lock < 0 &&
                           !loop_records[page->pool].active;
    if (!is_simple) return give_slot_back_with_care(page, p);
    give_slot_back(pool, page, p);
    return 1;
}

void *relocmem_clump(void *p, std::ptrdiff_t n) {
    if (!is_pool_slot(p)) return nullptr;
    const slot_page *page = page_of(p);
    if (!page) crash();
    const slot_pool &pool = pools[page->pool];
    if (pool.state == user_pool && get_run_mode() != 0) {
        plain_printf("relocmem_clump: Cannot reallocate a user registered clump!\n");
        crash();
    }
    void *moved = getmem(n);
    if (!moved) return nullptr;
    std::memcpy(moved, p, std::min<std::ptrdiff_t>(n, pool.slot_size));
    rlsmem(p);
    return moved;
}

int find_non_id_clump(std::ptrdiff_t size) {
    const bool can_add =
        automatic_pools && automatic_count < most_automatic_pools && size >= 0 && size <= largest_automatic_slot;
    if (pools_off || (automatic_count == 0 && !can_add)) return -1;
    slot_pool **end = pools_by_size + pool_count;
    slot_pool **found =
        std::partition_point(pools_by_size, end, [size](const slot_pool *pool) { return pool->slot_size < size; });
    for (; found != end && (*found)->slot_size == size; found++)
        if ((*found)->state == automatic_pool) return static_cast<int>(*found - pools);
    // A full table is no reason to stop here: the request becomes a block.
    return can_add ? add_pool(nullptr, static_cast<int>(size), automatic_pool) : -1;
}

int free_pool_contents(int id) {
    slot_pool *pool = live_pool(id);
    if (!pool) return 0;
    debug_mark_released_memory_all(&loop_records[id]);
    held_lock lock(pool_lock);
    for (slot_page **list : {&pool->open_pages, &pool->full_pages})
        while (slot_page *page = *list) {
            unlink_page(*list, page);
            rlsmem(page);
        }
    return 1;
}

int free_all_pool(int id) {
    if (!free_pool_contents(id)) return 0;
    pools[id].state = freed_pool;
    index_pools();
    return 1;
}

int checkmem_clump(const void *p, int, int *result) {
    if (result) *result = 0;
    return is_pool_slot(p);
}

int checkmem_chain_clump() {
    for (int id = 0; id < pool_count; id++)
        for_each_page(pools[id], [id](slot_page *page) { check_page(pools[id], page); });
    return 1;
}

int clump_stats() {
    const char *row = "%25s %4s %10s %9s %10s %12s\n";
    plain_printf(row, "Registered Name          ", "size", "Active    ", "Per Clump", "Num Clumps", "Percent Full");
    plain_printf(row, "-------------------------", "----", "----------", "---------", "----------", "------------");
    plain_printf("\n");
    for (int id = 0; id < pool_count; id++)
        print_pool(pools[id]);
    plain_printf("\n");
    return pool_count;
}

int set_auto_mem_clumps(int flag) {
    return automatic_pools = flag;
}

void dbgclump_access(memory_loop_record **records, int *n) {
    *records = loop_records;
    *n = most_pools;
}

int init_clump_lock() {
    if (pt_init_mutex(&pool_lock) != 0) {
        plain_printf("Error initializing clump lock.  Exiting.\n");
        std::exit(1);
    }
    return 1;
}

int init_clump_params() {
    debug_xar_force_ext_no(is_set("IGNORE_XAR_EXT"));
    debug_xar_ignore_reloc_cnt(is_set("IGNORE_XAR_RELOC_CNT"));
    page_size = page_size_setting();
    pools_off = is_set("CLUMP_MODE_OFF");
    set_auto_mem_clumps(is_set("AUTO_CLUMPS_ON"));
    set_always_relocate_mem(is_set("FORCE_MEM_REALLOCATION"));
    return 1;
}

void show_mem_debug_settings() {
    const struct {
        int is_on;
        const char *line;
    } settings[] = {
        {automatic_pools, "Automatic clumps are enabled.\n"},
        {get_xar_force_ext_no(), "Xarrays will have no extensions.\n"},
        {get_xar_ignore_reloc_cnt(), "Xarrays will have no reloc adjustment feature.\n"},
        {get_always_relocate_mem(), "Reallocations will always move memory.\n"},
    };
    if (std::none_of(std::begin(settings), std::end(settings), [](const auto &setting) { return setting.is_on; }))
        return;
    plain_printf("************** Memory debug settings ************\n");
    plain_printf("Standard mem clumps are %s.\n", pools_off ? "disabled" : "enabled");
    for (const auto &setting : settings)
        if (setting.is_on) plain_printf("%s", setting.line);
    plain_printf("************** End Memory debug settings ********\n");
}

int set_verbose_mode(int flag) {
    return verbose = flag;
}

int get_verbose_mode() {
    return verbose;
}
