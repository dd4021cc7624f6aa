/*
 * Puts rectangles under headings in a hit_hash and finds them again by place or by text.
 * hash_install takes the entry of the heading first and the entry to add second. The table holds
 * pointers to both, so they have to outlive its use.
 */
#include "browser/documents/hits.h"

#include <gtest/gtest.h>

#include <climits>

TEST(Hits, LieInsideTheirEdges) {
    const hit_entry entry{L"a", 10, 100, 20, 15}; // from (10, 85) to (30, 100)
    hit_hash table;
    hash_install(table, entry, entry);
    // Each miss but the last lies one step outside an edge; the last tries the largest distances.
    const struct {
        int x, y, is_hit;
    } cases[] = {{10, 100, 1}, {30, 85, 1}, {9, 90, 0}, {31, 90, 0}, {20, 84, 0}, {20, 101, 0}, {INT_MAX, INT_MIN, 0}};
    for (const auto &[x, y, is_hit] : cases) {
        hit_key_node *key = nullptr;
        hit_item *item = nullptr;
        EXPECT_EQ(hash_hit(table, x, y, &key, &item), is_hit) << x << ' ' << y;
        EXPECT_EQ(item && item->entry == &entry, is_hit);
    }
}

TEST(Hits, WhereRectanglesOverlapTheOrderOfTheTableDecides) {
    // "a" is in bucket 97, and so is the character 101 codes behind it; "b" is in bucket 98.
    const hit_entry a{L"a", 0, 10, 10, 10}, later{L"\u00C6", 0, 10, 10, 10}, b{L"b", 0, 10, 10, 10},
        line{L"1", 0, 10, 10, 10};
    hit_hash table;
    hit_key_node *key;
    hit_item *item;
    hash_install(table, b, b);
    hash_install(table, a, a);
    hash_install(table, a, line);
    // Although b was installed first, a is found, since bucket 97 comes before 98; under one
    // heading the order of installing holds, so a comes before line.
    ASSERT_TRUE(hash_hit(table, 5, 5, &key, &item));
    EXPECT_EQ(item->entry, &a);
    hash_install(table, later, later);
    // Within a bucket the heading installed last comes first.
    ASSERT_TRUE(hash_hit(table, 5, 5, &key, &item));
    EXPECT_EQ(key->key, &later);
    hash_reset(table);
    EXPECT_FALSE(hash_hit(table, 5, 5, &key, &item));
}

TEST(Hits, EntriesUnderEqualHeadingsFollowEachOther) {
    const hit_entry first{L"getting started"}, second{L"getting started"}, line{L"1-1"}, other{L"files"};
    hit_hash table;
    hit_key_node *node = hash_install(table, first, first);
    hash_install(table, other, other);
    EXPECT_EQ(hash_install(table, second, second), node);
    EXPECT_EQ(hash_install(table, second, line), node);
    EXPECT_EQ(node->key, &first);
    const hit_item *item = is_table_entry(table, second);
    for (const hit_entry *expected : {&first, &second, &line}) {
        EXPECT_EQ(item->entry, expected);
        item = item->next;
    }
    EXPECT_EQ(item, nullptr);
    // The heading has to occur in the text looked for, not the other way round; lines such as 1-1
    // are not searched.
    EXPECT_TRUE(hash_search(table, L"all files of a volume"));
    EXPECT_FALSE(hash_search(table, L"file"));
    EXPECT_FALSE(hash_search(table, L"1-1"));
    EXPECT_TRUE(hash_search_exact(table, L"files"));
    EXPECT_FALSE(hash_search_exact(table, L"all files"));
}
