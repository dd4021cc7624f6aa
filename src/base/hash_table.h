// Hash tables of fixed-size items, each kept together with its key. Text keys ignore case.
#pragma once
#include <cstdint>

struct hash_table;

enum hash_key_kind { hash_wide_key, hash_narrow_key, hash_int_key, hash_float_key, hash_byte_key };

enum hash_mode {
    hash_find,
    hash_find_or_create,
    hash_create, // without looking for an equal key
    hash_remove, // null when the key was absent, and also when its bucket is empty now
};

// Adds a zeroed slot to a bucket and returns it, or removes slot index. The other slots stay in their order.
struct hash_bucket {
    std::int32_t count;
    char *entries; // a growable array
};
using hash_bucket_function = void *(*)(int entry_size, hash_bucket *bucket, int remove, int index);
void *hash_xar_memory(int entry_size, hash_bucket *bucket, int remove, int index);

// length is the key length in characters, the terminator included, or in bytes for byte keys. Calls return the item,
// or its key in front of it when return_mode is not 0. Adding an entry may move others of its bucket: what is to stay
// in place is kept outside, and the item points to it.
hash_table *hash_initialize(int item_size, int buckets, int kind, hash_bucket_function bucket_function, int length,
                            int return_mode);
void hash_remove_table(hash_table *table);

// Null when there is nothing to return. A text key longer than the table's keys is not found and not created.
void *hash_access_item(hash_table *table, const void *key, int kind, int spare, int mode);

// A walk over all entries; valid while the table does not change.
void hash_seq_start(hash_table *table);
void *hash_seq_access(hash_table *table);

// The bucket of a key. Text keys are taken as they stand, so they must be in capitals.
int hash(const void *buckets, const void *key, int key_size, int kind, int bucket_count);
int hash_compare(const void *entry, const void *key, int kind, int key_size);
void hash_assign(void *entry, const void *key, int kind, int key_size);

// A trace on standard output, for a debugger to switch on.
int set_hash_trace(int flag);
