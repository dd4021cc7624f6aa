#include "browser/documents/hits.h"

#include "base/formatter.h"

#include <algorithm>
#include <utility>

int within_reach(std::int64_t place) {
    return static_cast<int>(std::clamp<std::int64_t>(place, -farthest_place, farthest_place));
}

unsigned hash_text_value(std::wstring_view text) {
    std::uint32_t value = 0;
    for (const wchar_t c : text)
        value = static_cast<std::uint32_t>(c) + 31 * value;
    return value % std::tuple_size_v<decltype(hit_hash::buckets)>;
}

hit_hash::~hit_hash() {
    hash_reset(*this);
}

static void free_items(hit_item *item) {
    while (item)
        delete std::exchange(item, item->next);
}

void hash_reset(hit_hash &table) {
    for (hit_key_node *&bucket : table.buckets)
        while (bucket) {
            free_items(bucket->items);
            delete std::exchange(bucket, bucket->next);
        }
}

hit_key_node *hash_lookup(const hit_hash &table, unsigned bucket, const hit_entry &key) {
    hit_key_node *node = table.buckets[bucket];
    while (node && node->key->text != key.text)
        node = node->next;
    return node;
}

hit_key_node *hash_install(hit_hash &table, const hit_entry &key, const hit_entry &entry) {
    const unsigned bucket = hash_text_value(key.text);
    hit_key_node *node = hash_lookup(table, bucket, key);
    if (!node) node = table.buckets[bucket] = new hit_key_node{table.buckets[bucket], &key, nullptr, nullptr};
    hit_item *item = new hit_item{&entry, nullptr};
    (node->last ? node->last->next : node->items) = item;
    node->last = item;
    return node;
}

hit_item *is_table_entry(const hit_hash &table, const hit_entry &key) {
    const hit_key_node *node = hash_lookup(table, hash_text_value(key.text), key);
    return node ? node->items : nullptr;
}

// The first key for which the function answers true.
template <class Function> static hit_key_node *find_key(const hit_hash &table, Function is_wanted) {
    for (hit_key_node *node : table.buckets)
        for (; node; node = node->next)
            if (is_wanted(*node)) return node;
    return nullptr;
}

// Sums of coordinates from a file may be larger than an int.
static bool is_inside(std::int64_t x, std::int64_t y, const hit_entry &entry) {
    return entry.x <= x && x <= std::int64_t{entry.x} + entry.w && std::int64_t{entry.y} - entry.h <= y && y <= entry.y;
}

int hash_hit(const hit_hash &table, int x, int y, hit_key_node **key, hit_item **item) {
    hit_item *found = nullptr;
    hit_key_node *node = find_key(table, [&](const hit_key_node &candidate) {
        found = candidate.items;
        while (found && !is_inside(x, y, *found->entry))
            found = found->next;
        return found != nullptr;
    });
    if (!node) return 0;
    *key = node;
    *item = found;
    return 1;
}

int hash_search(const hit_hash &table, std::wstring_view text) {
    return find_key(table, [&](const hit_key_node &node) { return text.find(node.key->text) != text.npos; }) != nullptr;
}

int hash_search_exact(const hit_hash &table, std::wstring_view text) {
    return find_key(table, [&](const hit_key_node &node) { return text == node.key->text; }) != nullptr;
}

void hash_print(const hit_hash &table) {
    kov_printf("Hash table entries\n");
    find_key(table, [](const hit_key_node &node) {
        kov_printf("%ws (hash value %d)\n", node.key->text.c_str(), hash_text_value(node.key->text));
        for (const hit_item *item = node.items; item; item = item->next) {
            const hit_entry &entry = *item->entry;
            kov_printf("            %d %d %d %d %ws\n", entry.x, entry.y, entry.w, entry.h, entry.text.c_str());
        }
        return false;
    });
}
