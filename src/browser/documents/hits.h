// Rectangles on pages that belong to a text, and a table that finds them by a point or by the heading under which they
// stand.
#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

// In the coordinates of the whole volume: page n begins at y = n * height. In contents and index files y is the bottom
// edge, in bookmarks the top one.
struct hit_entry {
    std::wstring text;
    int x = 0, y = 0, w = 0, h = 0;

    bool operator==(const hit_entry &) const = default;
};
constexpr int most_hit_text = 199;

// Numbers of damaged files are held within this distance, so that no sum of two runs over.
constexpr int farthest_place = 1 << 29;
int within_reach(std::int64_t place);

// The table keeps addresses: entries stay where they are, and belong to the caller.
struct hit_item {
    const hit_entry *entry;
    hit_item *next;
};
struct hit_key_node {
    hit_key_node *next;
    const hit_entry *key; // the first entry that was installed under this text
    hit_item *items;      // in the order in which they were installed
    hit_item *last;
};
struct hit_hash {
    hit_hash() = default;
    hit_hash(const hit_hash &) = delete;
    hit_hash &operator=(const hit_hash &) = delete;
    ~hit_hash();

    std::array<hit_key_node *, 101> buckets{};
};

// The bucket. It decides which of several overlapping rectangles is hit, so no container of the standard library serves
// in the table's place: their order differs.
unsigned hash_text_value(std::wstring_view text);

hit_key_node *hash_install(hit_hash &table, const hit_entry &key, const hit_entry &entry);
hit_key_node *hash_lookup(const hit_hash &table, unsigned bucket, const hit_entry &key); // null when absent
hit_item *is_table_entry(const hit_hash &table, const hit_entry &key);
void hash_reset(hit_hash &table);

// The entry under a point; its edges belong to it. Where several lie, the order of the table decides.
int hash_hit(const hit_hash &table, int x, int y, hit_key_node **key, hit_item **item);

int hash_search(const hit_hash &table, std::wstring_view text); // whether a key is a part of the text
int hash_search_exact(const hit_hash &table, std::wstring_view text);
void hash_print(const hit_hash &table);
