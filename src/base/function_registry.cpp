#include "base/function_registry.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/narrow_strings.h"

#include <bit>
#include <cstring>
#include <utility>

namespace {

constexpr int name_room = 40;
constexpr int slots_of_a_name = 2;

struct function_slot {
    int is_bound;
    bound_function function;
};

} // namespace

// An entry of the table, in the order of binding. The entries also hold a hash table of themselves, with as many chains
// as the greatest power of two that their count reaches: entry k begins chain k. Entries are counted from 1 there.
struct bind_table {
    char name[name_room];
    unsigned key; // of the name as it is kept
    int first_of_chain, next_in_chain;
    function_slot slots[slots_of_a_name];
};

namespace {

bind_table *process_table;

// The same for names that differ in case only.
unsigned key_of(const char *name) {
    unsigned key = 0;
    for (int i = 0; i < name_room && name[i]; i++)
        key = key * 31 + (name[i] | 0x20);
    return key;
}

int &first_of_chain(std::span<bind_table> entries, unsigned key) {
    return entries[key & (std::bit_floor(entries.size()) - 1)].first_of_chain;
}

bind_table *find_entry(bind_table *table, const char *name) {
    const std::span<bind_table> entries = xar_elements(table);
    if (entries.empty()) return nullptr;
    const unsigned key = key_of(name);
    for (int k = first_of_chain(entries, key); k; k = entries[k - 1].next_in_chain)
        if (entries[k - 1].key == key && !upper_strncmp(entries[k - 1].name, name, name_room)) return &entries[k - 1];
    return nullptr;
}

// Each chain is in the order of binding: of long names that are kept alike, the first one counts.
void make_chains(std::span<bind_table> entries) {
    for (bind_table &entry : entries)
        entry.first_of_chain = 0;
    for (int k = static_cast<int>(entries.size()); k > 0; k--)
        entries[k - 1].next_in_chain = std::exchange(first_of_chain(entries, entries[k - 1].key), k);
}

void chain_last(std::span<bind_table> entries) {
    int *link = &first_of_chain(entries, entries.back().key);
    while (*link)
        link = &entries[*link - 1].next_in_chain;
    *link = static_cast<int>(entries.size());
}

bind_table *add_entry(bind_table **table, const char *name) {
    bind_table *entry = xar_alloc_or_extend(table, 1, 10);
    std::strncpy(entry->name, name, name_room - 1);
    entry->key = key_of(entry->name);
    const std::span<bind_table> entries = xar_elements(*table);
    if (std::has_single_bit(entries.size()))
        make_chains(entries);
    else
        chain_last(entries);
    return entry;
}

bool is_slot(int slot) {
    return slot >= 0 && slot < slots_of_a_name;
}

// Null when the name or the slot does not exist.
function_slot *find_slot(bind_table *table, const char *name, int slot) {
    bind_table *entry = is_slot(slot) ? find_entry(table, name) : nullptr;
    return entry ? &entry->slots[slot] : nullptr;
}

const char *state_of(const function_slot &slot) {
    return slot.is_bound ? "LOADED" : "NOT LOADED";
}

std::uintptr_t address_of(const function_slot &slot) {
    return reinterpret_cast<std::uintptr_t>(slot.function);
}

} // namespace

int kov_bind_tool(bind_table **table, const char *name, int slot, bound_function function, int replace, int create,
                  int *was_bound, bound_function *old_function) {
    function_slot *found = find_slot(*table, name, slot);
    const int is_bound = found && found->is_bound;
    if (was_bound) *was_bound = is_bound;
    if (old_function) *old_function = is_bound ? found->function : nullptr;
    if (!is_slot(slot) || (is_bound && !replace) || (!found && !create)) return 0;
    if (!found) found = &add_entry(table, name)->slots[slot];
    *found = {1, function};
    return 1;
}

int kov_call_tool(bind_table **table, const char *name, int slot, bound_function **ref) {
    function_slot *found = find_slot(*table, name, slot);
    *ref = found ? &found->function : nullptr;
    return found != nullptr;
}

int kov_is_bound_(bind_table **table, const char *name, int slot) {
    const function_slot *found = find_slot(*table, name, slot);
    return found && found->is_bound;
}

int kov_print_bind_table_(bind_table **table) {
    for (const bind_table &entry : xar_elements(*table)) {
        const auto &[primary, secondary] = entry.slots;
        kov_printf("  \"%s\" - PRIMARY %s  at addr 0x%x , SECONDARY %s at addr 0x%x\n", entry.name, state_of(primary),
                   address_of(primary), state_of(secondary), address_of(secondary));
    }
    return xar_count_func(table);
}

int kov_bind_(const char *name, bound_function function) {
    const int is_new = kov_bind_tool(&process_table, name, 0, function, 0, 1, nullptr, nullptr);
    if (!is_new) kov_printf("W : kov_bind : attempt to bind function \"%s\" , which is already bound\n", name);
    return is_new;
}

int kov_rebind_(const char *name, bound_function function, bound_function *old_function) {
    int was_bound;
    kov_bind_tool(&process_table, name, 0, function, 1, 1, &was_bound, old_function);
    if (!was_bound && get_run_mode() != 0)
        kov_printf("W : kov_rebind :  function \"%s\" , which wasn't bound is rebound\n", name);
    return 1;
}

int kov_is_bound(const char *name) {
    return kov_is_bound_(&process_table, name, 0);
}

bound_function kov_call(const char *name) {
    bound_function *function;
    if (kov_call_tool(&process_table, name, 0, &function)) return *function ? *function : kov_call_default_func;
    if (get_run_mode() == trace_unbound_names)
        kov_printf("W : kov_call : attempt to use  function \"%s\" , which wasn't bound\n", name);
    return kov_call_default_func;
}

std::intptr_t kov_call_default_func() {
    return 0;
}
