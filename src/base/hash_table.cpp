// The hash that places an entry has only 256 results, so a bucket can hold very many of them. It only decides where an
// entry is kept and when a walk comes to it; entries are found through an index that knows them by a wider hash.
#include "base/hash_table.h"

#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/hash_index.h"
#include "base/narrow_strings.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <cwchar>
#include <memory>
#include <string_view>
#include <type_traits>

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

int trace;

} // namespace

struct hash_table {
    int bucket_count;
    int key_size, item_offset, entry_size;
    int return_mode;
    hash_bucket_function bucket_function;
    hash_bucket *buckets;
    hash_index index;
    int walk_bucket, walk_index;
};

namespace {

constexpr int work_bytes = 512;

using key_word = std::uint64_t;

// A key as it is stored and compared. A text is in capitals and fills its last word with zeroes. It is written and read
// by whole words only: the processor passes those on at once, and lets what follows wait for anything else.
struct prepared_key {
    const void *key;
    std::uint32_t hash;
    int words; // of a text; 0 for other keys
    key_word text[work_bytes / sizeof(key_word)];
};

key_word mix(key_word mixed, key_word word) {
    mixed = (mixed ^ word) * 0x9E3779B97F4A7C15;
    return mixed ^ mixed >> 32;
}

template <class Character> constexpr int in_a_word = sizeof(key_word) / sizeof(Character);

// The same as uppercase for all characters of a word at once.
template <class Character> key_word in_capitals(key_word word) {
    using characters [[gnu::vector_size(sizeof word)]] = Character;
    auto text = std::bit_cast<characters>(word);
    text -= ((text >= 'a') & (text <= 'z')) & ('a' - 'A');
    return std::bit_cast<key_word>(text);
}

// The characters behind the last full word of a text, with zeroes behind them.
template <class Character> key_word last_word(const Character *text, int length) {
    const int rest = length % in_a_word<Character>, bits = 8 * sizeof(Character);
    key_word word = 0;
    if (rest > 0 && length > rest) {
        std::memcpy(&word, text + length - in_a_word<Character>, sizeof word);
        return word >> (in_a_word<Character> - rest) * bits;
    }
    for (int i = 0; i < rest; i++)
        word |= key_word{static_cast<std::make_unsigned_t<Character>>(text[i])} << i * bits;
    return word;
}

int length_within(const char *text, int room) {
    return static_cast<int>(strnlen(text, room));
}
int length_within(const wchar_t *text, int room) {
    return static_cast<int>(wcsnlen(text, room));
}

template <class Character> bool prepare_text(prepared_key &prepared, const Character *text, int key_size) {
    const int room = std::min(key_size, work_bytes) / static_cast<int>(sizeof(Character));
    const int length = length_within(text, room), full_words = length / in_a_word<Character>;
    if (length >= room) return false;
    key_word mixed = 0;
    for (int i = 0; i <= full_words; i++) {
        key_word word;
        if (i < full_words)
            std::memcpy(&word, text + i * in_a_word<Character>, sizeof word);
        else
            word = last_word(text, length);
        prepared.text[i] = in_capitals<Character>(word);
        mixed = mix(mixed, prepared.text[i]);
    }
    prepared.key = prepared.text;
    prepared.words = full_words + 1;
    prepared.hash = static_cast<std::uint32_t>(mixed);
    return true;
}

std::uint32_t hash_of_bytes(const void *key, int size) {
    key_word mixed = 0;
    for (int i = 0; i < size; i += sizeof(key_word)) {
        key_word word = 0;
        std::memcpy(&word, static_cast<const char *>(key) + i, std::min<std::size_t>(size - i, sizeof word));
        mixed = mix(mixed, word);
    }
    return static_cast<std::uint32_t>(mixed);
}

// False when the key is longer than the keys of the table.
bool prepare(prepared_key &prepared, const void *key, int kind, int key_size) {
    if (kind == hash_wide_key) return prepare_text(prepared, static_cast<const wchar_t *>(key), key_size);
    if (kind == hash_narrow_key) return prepare_text(prepared, static_cast<const char *>(key), key_size);
    prepared.key = key;
    prepared.hash = hash_of_bytes(key, key_size);
    prepared.words = 0;
    return true;
}

void trace_match(const void *entry, const void *key, int key_size) {
    signed char in_table[4] = {}, wanted[4] = {};
    std::memcpy(in_table, entry, std::min(key_size, 4));
    std::memcpy(wanted, key, std::min(key_size, 4));
    kov_printf("M H(%d %d %d %d) K(%d %d %d %d)", in_table[0], in_table[1], in_table[2], in_table[3], wanted[0],
               wanted[1], wanted[2], wanted[3]);
}

bool has_key(const char *entry, const prepared_key &key, int kind, int key_size) {
    if (key.words == 0) return hash_compare(entry, key.key, kind, key_size);
    for (int i = 0; i < key.words; i++) {
        key_word word;
        std::memcpy(&word, entry + i * sizeof word, sizeof word);
        if (word != key.text[i]) return false;
    }
    return true;
}

void store_key(char *entry, const prepared_key &key, int kind, int key_size) {
    if (key.words == 0)
        hash_assign(entry, key.key, kind, key_size);
    else
        std::memcpy(entry, key.text, key.words * sizeof(key_word));
}

char *entry_at(const hash_table *table, entry_place place) {
    return table->buckets[place.bucket].entries + std::ptrdiff_t{place.index} * table->entry_size;
}

void *result_of(const hash_table *table, char *entry) {
    return table->return_mode ? entry : entry + table->item_offset;
}

int bucket_of(const hash_table *table, const prepared_key &key, int kind) {
    return hash(table->buckets, key.key, table->key_size, kind, table->bucket_count);
}

void *add_entry(hash_table *table, const prepared_key &key, int kind) {
    const int number = bucket_of(table, key, kind);
    hash_bucket &bucket = table->buckets[number];
    table->index.make_room(number);
    auto *entry = static_cast<char *>(table->bucket_function(table->entry_size, &bucket, 0, 0));
    if (!entry) return nullptr;
    store_key(entry, key, kind, table->key_size);
    table->index.add(key.hash, {number, static_cast<int>((entry - bucket.entries) / table->entry_size)});
    if (trace) kov_printf("A %x %d\n", static_cast<const void *>(entry), bucket.count);
    return result_of(table, entry);
}

void *remove_entry(hash_table *table, entry_place place) {
    hash_bucket &bucket = table->buckets[place.bucket];
    void *entries = table->bucket_function(table->entry_size, &bucket, 1, place.index);
    table->index.remove(place);
    if (--bucket.count == 0) bucket.entries = nullptr;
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
    std::unique_ptr<hash_table, void (*)(hash_table *)> table(getmem_records<hash_table>(), hash_remove_table);
    table->key_size = size_of_keys(kind, length);
    // Items may hold pointers, so they and the entries begin at aligned places whatever the key size is.
    table->item_offset = aligned(table->key_size);
    table->entry_size = aligned(table->item_offset + item_size);
    table->return_mode = return_mode;
    table->bucket_function = bucket_function ? bucket_function : hash_xar_memory;
    const int count = std::max(buckets, 1);
    table->buckets = getmem_records<hash_bucket>(count);
    table->index.start(count);
    table->bucket_count = count;
    return table.release();
}

void hash_remove_table(hash_table *table) {
    if (!table) return;
    for (int i = 0; i < table->bucket_count; i++)
        xar_free(&table->buckets[i].entries);
    table->index.release(table->bucket_count);
    relmem(&table->buckets);
    relmem(&table);
}

void *hash_access_item(hash_table *table, const void *key, int kind, int, int mode) {
    prepared_key prepared;
    if (!table || !key || !prepare(prepared, key, kind, table->key_size)) return nullptr;
    if (trace)
        kov_printf("bucket pointer %x\n", static_cast<const void *>(table->buckets + bucket_of(table, prepared, kind)));

    entry_place found = {-1, -1};
    if (mode != hash_create)
        found = table->index.find(prepared.hash, [&](entry_place place) {
            return has_key(entry_at(table, place), prepared, kind, table->key_size);
        });
    if (found.index < 0)
        return mode == hash_find_or_create || mode == hash_create ? add_entry(table, prepared, kind) : nullptr;
    if (trace)
        kov_printf("  B %x S %d P %d\n", static_cast<const void *>(table->buckets + found.bucket), table->entry_size,
                   found.index);
    return mode == hash_remove ? remove_entry(table, found) : result_of(table, entry_at(table, found));
}

void hash_seq_start(hash_table *table) {
    if (trace) kov_printf("SI\n");
    table->walk_bucket = 0;
    table->walk_index = -1;
}

void *hash_seq_access(hash_table *table) {
    table->walk_index++;
    for (; table->walk_bucket < table->bucket_count; table->walk_bucket++, table->walk_index = 0) {
        const hash_bucket &bucket = table->buckets[table->walk_bucket];
        if (table->walk_index >= bucket.count) continue;
        char *entry = entry_at(table, {table->walk_bucket, table->walk_index});
        if (trace)
            kov_printf("SA %d %d %d K(%d %d %d %d)\n", table->walk_bucket, table->walk_index, bucket.count, entry[0],
                       entry[1], entry[2], entry[3]);
        return result_of(table, entry);
    }
    return nullptr;
}

int hash(const void *, const void *key, int key_size, int kind, int bucket_count) {
    std::uint8_t place = 0;
    auto add = [&place](auto byte) { place = scatter[place ^ static_cast<std::uint8_t>(byte)]; };
    if (kind == hash_wide_key)
        std::ranges::for_each(std::wstring_view(static_cast<const wchar_t *>(key)), add);
    else if (kind == hash_narrow_key)
        std::ranges::for_each(std::string_view(static_cast<const char *>(key)), add);
    else
        std::for_each_n(static_cast<const char *>(key), key_size, add);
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
        if (std::memcmp(entry, key, key_size) != 0) return 0;
        if (trace && kind == hash_byte_key) trace_match(entry, key, key_size);
        return 1;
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
        const char *text = entries ? "extending bucket %x adding at %x\n" : " Creating bucket %x pointer %x\n";
        result = xar_alloc_or_extend(&entries, 1, entry_size, 1);
        if (trace) kov_printf(text, static_cast<void *>(bucket), result);
        bucket->count++;
    }
    bucket->entries = static_cast<char *>(entries);
    return result;
}

int set_hash_trace(int flag) {
    return trace = flag;
}
