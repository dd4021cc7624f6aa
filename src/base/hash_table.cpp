// The hash that places an entry has only 256 results, so a bucket can hold many of them. Each bucket therefore keeps a
// second hash of every entry beside its entries. A search compares those, many at a time, and looks only at the keys
// that they point out. They take so little room that they stay in the processor's cache.
#include "base/hash_table.h"

#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/narrow_strings.h"

#include <algorithm>
#include <cstring>
#include <cwchar>

namespace {

// 11 stands in it twice and 111 not at all. It stays so, because the order of a walk depends on it.
constexpr std::uint8_t scatter[256] = {
    1,   87,  49,  12,  176, 178, 102, 166, 121, 193, 6,   84,  249, 230, 44,  163, 14,  197, 213, 181, 161, 85,
    218, 80,  64,  239, 24,  226, 236, 142, 38,  200, 110, 177, 104, 103, 141, 253, 255, 50,  77,  101, 81,  18,
    45,  96,  31,  222, 25,  107, 190, 70,  86,  237, 240, 34,  72,  242, 20,  214, 244, 227, 149, 235, 97,  234,
    57,  22,  60,  250, 82,  175, 208, 5,   127, 199, 11,  62,  135, 248, 174, 169, 211, 58,  66,  154, 106, 195,
    245, 171, 17,  187, 182, 179, 0,   243, 132, 56,  148, 75,  128, 133, 158, 100, 130, 126, 91,  13,  153, 246,
    216, 219, 119, 68,  223, 78,  83,  88,  201, 99,  122, 11,  92,  32,  136, 114, 52,  10,  138, 30,  48,  183,
    156, 35,  61,  26,  143, 74,  251, 94,  129, 162, 63,  152, 170, 7,   115, 167, 241, 206, 3,   150, 55,  59,
    151, 220, 90,  53,  23,  131, 125, 173, 15,  238, 79,  95,  89,  16,  105, 137, 225, 224, 217, 160, 37,  123,
    118, 73,  2,   157, 46,  116, 9,   145, 134, 228, 207, 212, 202, 215, 69,  229, 27,  188, 67,  124, 168, 252,
    42,  4,   29,  108, 21,  247, 19,  205, 39,  203, 233, 40,  186, 147, 198, 192, 155, 33,  164, 191, 98,  204,
    165, 180, 117, 76,  140, 36,  210, 172, 41,  54,  159, 8,   185, 232, 113, 196, 231, 47,  146, 120, 51,  65,
    28,  144, 254, 221, 93,  189, 194, 139, 112, 43,  71,  109, 184, 209,
};

using entry_tag = std::uint16_t;

struct tagged_bucket {
    hash_bucket content;
    entry_tag *tags; // of the entries in their order; null when the bucket function keeps the entries elsewhere
};

int trace;

} // namespace

struct hash_table {
    int bucket_count;
    int key_size, item_offset, entry_size;
    int return_mode;
    hash_bucket_function bucket_function;
    tagged_bucket *buckets;
    int walk_bucket, walk_index;
};

namespace {

constexpr int work_bytes = 512;

// A key as it is stored and compared, with both hashes. Texts are in capitals.
struct prepared_key {
    const void *key;
    std::uint8_t place;
    entry_tag tag;
    alignas(std::uint64_t) char text[work_bytes];
};

entry_tag tag_of(const void *key, std::size_t bytes) {
    std::uint64_t mixed = bytes;
    for (std::size_t i = 0; i < bytes; i += sizeof mixed) {
        std::uint64_t word = 0;
        std::memcpy(&word, static_cast<const char *>(key) + i, std::min(bytes - i, sizeof word));
        mixed = (mixed ^ word) * 0x9E3779B97F4A7C15;
        mixed ^= mixed >> 32;
    }
    return static_cast<entry_tag>(mixed);
}

template <class Character> bool prepare_text(prepared_key &prepared, const Character *text, int key_size) {
    const int room = std::min(key_size, work_bytes) / static_cast<int>(sizeof(Character));
    auto *capitals = reinterpret_cast<Character *>(prepared.text);
    std::uint8_t place = 0;
    for (int i = 0; i < room; i++) {
        const auto capital = static_cast<Character>(uppercase(text[i]));
        capitals[i] = capital;
        if (!capital) {
            prepared.key = capitals;
            prepared.place = place;
            prepared.tag = tag_of(capitals, i * sizeof(Character));
            return true;
        }
        place = scatter[place ^ static_cast<std::uint8_t>(capital)];
    }
    return false;
}

std::uint8_t place_of(const void *key, int size) {
    std::uint8_t place = 0;
    for (int i = 0; i < size; i++)
        place = scatter[place ^ static_cast<const std::uint8_t *>(key)[i]];
    return place;
}

// False when the key is longer than the keys of the table.
bool prepare(prepared_key &prepared, const void *key, int kind, int key_size) {
    if (kind == hash_wide_key) return prepare_text(prepared, static_cast<const wchar_t *>(key), key_size);
    if (kind == hash_narrow_key) return prepare_text(prepared, static_cast<const char *>(key), key_size);
    prepared.key = key;
    prepared.place = place_of(key, key_size);
    prepared.tag = tag_of(key, key_size);
    return true;
}

char *entry_at(const hash_table *table, const hash_bucket &bucket, int index) {
    return bucket.entries + std::ptrdiff_t{index} * table->entry_size;
}

void *result_of(const hash_table *table, char *entry) {
    return table->return_mode ? entry : entry + table->item_offset;
}

// Moves start past the blocks that don't hold the wanted tag. A block is compared without a branch, which the compiler
// turns into a few wide instructions.
template <int block> int skip_blocks(const entry_tag *tags, int start, int count, entry_tag wanted) {
    for (; start + block <= count; start += block) {
        entry_tag found = 0;
        for (int k = 0; k < block; k++)
            found |= tags[start + k] == wanted ? 0xFFFF : 0;
        if (found) break;
    }
    return start;
}

// The first index from start on whose tag is the wanted one; count when there is none.
int next_with_tag(const entry_tag *tags, int start, int count, entry_tag wanted) {
    start = skip_blocks<64>(tags, start, count, wanted);
    start = skip_blocks<8>(tags, start, count, wanted);
    while (start < count && tags[start] != wanted)
        start++;
    return start;
}

// The index of the first entry with this key; -1 when there is none.
int find_entry(const hash_table *table, const tagged_bucket &bucket, const prepared_key &key, int kind) {
    const int count = bucket.content.count;
    for (int i = 0; i < count; i++) {
        if (bucket.tags) i = next_with_tag(bucket.tags, i, count, key.tag);
        if (i < count && hash_compare(entry_at(table, bucket.content, i), key.key, kind, table->key_size)) return i;
    }
    return -1;
}

void add_tag(const hash_table *table, tagged_bucket &bucket, const char *entry, entry_tag tag) {
    const int count = bucket.content.count;
    const std::ptrdiff_t index = bucket.content.entries ? (entry - bucket.content.entries) / table->entry_size : -1;
    if (index < 0 || index >= count || (count > 1 && !bucket.tags)) return xar_free(&bucket.tags);
    if (!bucket.tags) bucket.tags = xar_alloc<entry_tag>(0, 8);
    xar_insert(&bucket.tags, static_cast<int>(index), 1, &tag);
}

void *add_entry(const hash_table *table, tagged_bucket &bucket, const prepared_key &key, int kind) {
    auto *entry = static_cast<char *>(table->bucket_function(table->entry_size, &bucket.content, 0, 0));
    if (!entry) return nullptr;
    hash_assign(entry, key.key, kind, table->key_size);
    add_tag(table, bucket, entry, key.tag);
    if (trace) kov_printf("A %x %d\n", static_cast<const void *>(entry), bucket.content.count);
    return result_of(table, entry);
}

void *remove_entry(const hash_table *table, tagged_bucket &bucket, int index) {
    void *entries = table->bucket_function(table->entry_size, &bucket.content, 1, index);
    if (--bucket.content.count == 0) {
        bucket.content.entries = nullptr;
        xar_free(&bucket.tags);
    } else if (bucket.tags) {
        xar_remove(&bucket.tags, index, 1);
    }
    return entries;
}

int aligned(int size) {
    constexpr int alignment = alignof(void *);
    return (size + alignment - 1) / alignment * alignment;
}

int size_of_keys(int kind, int length) {
    switch (kind) {
    case hash_wide_key:
        return length * static_cast<int>(sizeof(wchar_t));
    case hash_int_key:
    case hash_float_key:
        return 4;
    default:
        return length;
    }
}

} // namespace

hash_table *hash_initialize(int item_size, int buckets, int kind, hash_bucket_function bucket_function, int length,
                            int return_mode) {
    auto *table = getmem_records<hash_table>();
    table->bucket_count = std::max(buckets, 1);
    table->key_size = size_of_keys(kind, length);
    // Items may hold pointers, so they and the entries begin at aligned places whatever the key size is.
    table->item_offset = aligned(table->key_size);
    table->entry_size = aligned(table->item_offset + item_size);
    table->return_mode = return_mode;
    table->bucket_function = bucket_function ? bucket_function : hash_xar_memory;
    table->buckets = getmem_records<tagged_bucket>(table->bucket_count);
    return table;
}

void hash_remove_table(hash_table *table) {
    if (!table) return;
    for (int i = 0; i < table->bucket_count; i++) {
        xar_free(&table->buckets[i].content.entries);
        xar_free(&table->buckets[i].tags);
    }
    relmem(&table->buckets);
    relmem(&table);
}

void *hash_access_item(hash_table *table, const void *key, int kind, int, int mode) {
    prepared_key prepared;
    if (!table || !key || !prepare(prepared, key, kind, table->key_size)) return nullptr;
    tagged_bucket &bucket = table->buckets[prepared.place % table->bucket_count];
    if (trace) kov_printf("bucket pointer %x\n", static_cast<const void *>(&bucket));

    const int index = mode == hash_create ? -1 : find_entry(table, bucket, prepared, kind);
    if (trace && index >= 0)
        kov_printf("  B %x S %d P %d\n", static_cast<const void *>(&bucket), table->entry_size, index);
    if (index >= 0 && mode == hash_remove) return remove_entry(table, bucket, index);
    if (index >= 0) return result_of(table, entry_at(table, bucket.content, index));
    return mode == hash_find_or_create || mode == hash_create ? add_entry(table, bucket, prepared, kind) : nullptr;
}

void hash_seq_start(hash_table *table) {
    if (trace) kov_printf("SI\n");
    table->walk_bucket = 0;
    table->walk_index = -1;
}

void *hash_seq_access(hash_table *table) {
    table->walk_index++;
    for (; table->walk_bucket < table->bucket_count; table->walk_bucket++, table->walk_index = 0) {
        const hash_bucket &bucket = table->buckets[table->walk_bucket].content;
        if (table->walk_index >= bucket.count) continue;
        char *entry = entry_at(table, bucket, table->walk_index);
        if (trace)
            kov_printf("SA %d %d %d K(%d %d %d %d)\n", table->walk_bucket, table->walk_index, bucket.count, entry[0],
                       entry[1], entry[2], entry[3]);
        return result_of(table, entry);
    }
    return nullptr;
}

int hash(const void *, const void *key, int key_size, int kind, int bucket_count) {
    std::uint8_t place = 0;
    if (kind == hash_wide_key)
        for (const wchar_t *p = static_cast<const wchar_t *>(key); *p; p++)
            place = scatter[place ^ static_cast<std::uint8_t>(*p)];
    else
        place = place_of(key, kind == hash_narrow_key ? static_cast<int>(std::strlen(static_cast<const char *>(key)))
                                                      : key_size);
    return place % std::max(bucket_count, 1);
}

int hash_compare(const void *entry, const void *key, int kind, int key_size) {
    switch (kind) {
    case hash_wide_key:
        return std::wcscmp(static_cast<const wchar_t *>(entry), static_cast<const wchar_t *>(key)) == 0;
    case hash_narrow_key:
        return std::strcmp(static_cast<const char *>(entry), static_cast<const char *>(key)) == 0;
    case hash_float_key:
        return *static_cast<const float *>(entry) == *static_cast<const float *>(key);
    default:
        return std::memcmp(entry, key, key_size) == 0;
    }
}

void hash_assign(void *entry, const void *key, int kind, int key_size) {
    if (kind == hash_wide_key)
        std::wcscpy(static_cast<wchar_t *>(entry), static_cast<const wchar_t *>(key));
    else if (kind == hash_narrow_key)
        std::strcpy(static_cast<char *>(entry), static_cast<const char *>(key));
    else
        std::memcpy(entry, key, key_size);
}

void *hash_xar_memory(int entry_size, hash_bucket *bucket, int remove, int index) {
    void *entries = bucket->entries;
    void *result;
    if (remove) {
        xar_remove(&entries, index, 1);
        if (xar_count_func(&entries) == 0) xar_free(&entries);
        result = entries;
    } else {
        if (trace) kov_printf(entries ? "extending bucket %x\n" : " Creating bucket %x\n", static_cast<void *>(bucket));
        result = xar_alloc_or_extend(&entries, 1, entry_size, 1);
        bucket->count++;
    }
    bucket->entries = static_cast<char *>(entries);
    return result;
}

int set_hash_trace(int flag) {
    return trace = flag;
}
