#include "base/growable_array.h"
#include "base/hash_table.h"

#include <gtest/gtest.h>

#include <random>
#include <set>
#include <string>

namespace {

int *item(hash_table *table, const char *key, int mode) {
    return static_cast<int *>(hash_access_item(table, key, hash_narrow_key, 0, mode));
}

int entries_in(hash_table *table) {
    int count = 0;
    for (hash_seq_start(table); hash_seq_access(table);)
        count++;
    return count;
}

struct HashTable : testing::Test {
    hash_table *table = hash_initialize(sizeof(int), 8, hash_narrow_key, nullptr, 12, 0);
    ~HashTable() override { hash_remove_table(table); }
};

} // namespace

TEST_F(HashTable, FindsTextKeysWithoutRegardToCase) {
    *item(table, "Current_Dir", hash_find_or_create) = 7;
    ASSERT_TRUE(item(table, "CURRENT_dir", hash_find));
    EXPECT_EQ(*item(table, "CURRENT_dir", hash_find), 7);
    EXPECT_EQ(item(table, "current_di", hash_find), nullptr);
    EXPECT_EQ(item(table, "current_dir", hash_find_or_create), item(table, "Current_Dir", hash_find));
}

TEST_F(HashTable, RefusesKeysThatDoNotFit) {
    EXPECT_TRUE(item(table, "eleven_char", hash_find_or_create));
    EXPECT_EQ(item(table, "twelve_chars", hash_find_or_create), nullptr);
    EXPECT_EQ(item(table, std::string(5000, 'x').c_str(), hash_create), nullptr);
    EXPECT_EQ(entries_in(table), 1);
}

TEST_F(HashTable, KeepsEqualKeysThatWereCreatedWithoutLooking) {
    *item(table, "a", hash_create) = 1;
    *item(table, "a", hash_create) = 2;
    EXPECT_EQ(entries_in(table), 2);
    EXPECT_EQ(*item(table, "a", hash_find), 1);
    EXPECT_TRUE(hash_access_item(table, "a", hash_narrow_key, 0, hash_remove));
    EXPECT_EQ(*item(table, "a", hash_find), 2);
    EXPECT_EQ(hash_access_item(table, "a", hash_narrow_key, 0, hash_remove), nullptr) << "the bucket is empty";
    EXPECT_EQ(entries_in(table), 0);
}

TEST_F(HashTable, HoldsWhatIsLeftAfterManyChanges) {
    std::minstd_rand random(5);
    std::set<std::string> expected;
    for (int i = 0; i < 20000; i++) {
        const std::string key = std::to_string(random() % 1500);
        if (random() % 2) {
            item(table, key.c_str(), hash_find_or_create);
            expected.insert(key);
        } else {
            hash_access_item(table, key.c_str(), hash_narrow_key, 0, hash_remove);
            expected.erase(key);
        }
    }
    EXPECT_EQ(entries_in(table), static_cast<int>(expected.size()));
    for (int i = 0; i < 1500; i++)
        EXPECT_EQ(item(table, std::to_string(i).c_str(), hash_find) != nullptr, expected.contains(std::to_string(i)));
}

// Whatever else is added and removed, the entry that comes first among equal keys is the one that is found.
TEST_F(HashTable, FindsTheFirstOfEqualKeys) {
    for (int i = 0; i < 3000; i++)
        *item(table, std::to_string(i % 500).c_str(), hash_create) = i;
    for (int round = 0; round < 6; round++)
        for (int i = 0; i < 500; i++) {
            const std::string key = std::to_string(i);
            ASSERT_EQ(*item(table, key.c_str(), hash_find), round * 500 + i);
            hash_access_item(table, key.c_str(), hash_narrow_key, 0, hash_remove);
        }
    EXPECT_EQ(entries_in(table), 0);
}

TEST(HashTableKeys, DifferInEachCharacterWhateverTheirLength) {
    hash_table *narrow = hash_initialize(sizeof(int), 4, hash_narrow_key, nullptr, 30, 1);
    hash_table *wide = hash_initialize(sizeof(int), 4, hash_wide_key, nullptr, 30, 1);
    for (int length = 0; length < 30; length++) {
        const std::string key(length, '\xe4');
        const std::wstring wide_key(length, L'\x1F0061'); // its lowest byte is an "a", yet it is none
        auto *entry = hash_access_item(narrow, key.c_str(), hash_narrow_key, 0, hash_find_or_create);
        auto *wide_entry = hash_access_item(wide, wide_key.c_str(), hash_wide_key, 0, hash_find_or_create);
        EXPECT_STREQ(static_cast<char *>(entry), key.c_str());
        EXPECT_STREQ(static_cast<wchar_t *>(wide_entry), wide_key.c_str());
        for (int i = 0; i < length; i++) {
            std::string other = key;
            std::wstring wide_other = wide_key;
            other[i] = 'x';
            wide_other[i] = L'x';
            EXPECT_FALSE(hash_access_item(narrow, other.c_str(), hash_narrow_key, 0, hash_find));
            EXPECT_FALSE(hash_access_item(wide, wide_other.c_str(), hash_wide_key, 0, hash_find));
        }
    }
    hash_remove_table(narrow);
    hash_remove_table(wide);
}

TEST(HashTableKeys, OfEveryKindLeadToTheirItem) {
    const int number = 300;
    const float real = 0.5f;
    const struct {
        hash_key_kind kind;
        const void *key, *other;
    } cases[] = {
        {hash_wide_key, L"Na\u00efve", L"Naive"},  {hash_narrow_key, "key", "kez"},
        {hash_int_key, &number, "\0\0\0"},         {hash_float_key, &real, "\0\0\0"},
        {hash_byte_key, "a\0cd5678", "a\0ce5678"},
    };
    for (const auto &c : cases) {
        hash_table *table = hash_initialize(sizeof(void *), 256, c.kind, nullptr, 8, 1);
        void *entry = hash_access_item(table, c.key, c.kind, 0, hash_find_or_create);
        EXPECT_TRUE(entry);
        EXPECT_EQ(hash_access_item(table, c.key, c.kind, 0, hash_find), entry) << c.kind;
        EXPECT_EQ(hash_access_item(table, c.other, c.kind, 0, hash_find), nullptr) << c.kind;
        hash_remove_table(table);
    }
}

TEST(HashTableKeys, AreFollowedByTheItem) {
    hash_table *keys = hash_initialize(4, 1, hash_wide_key, nullptr, 8, 1);
    hash_table *items = hash_initialize(4, 1, hash_wide_key, nullptr, 8, 0);
    char *key = static_cast<char *>(hash_access_item(keys, L"x", hash_wide_key, 0, hash_create));
    char *item = static_cast<char *>(hash_access_item(items, L"x", hash_wide_key, 0, hash_create));
    EXPECT_STREQ(reinterpret_cast<wchar_t *>(key), L"X");
    EXPECT_STREQ(reinterpret_cast<wchar_t *>(item - 32), L"X");
    hash_remove_table(keys);
    hash_remove_table(items);
}

// Puts new entries in front, which the table must notice.
static void *add_in_front(int entry_size, hash_bucket *bucket, int remove, int index) {
    void *entry = hash_xar_memory(entry_size, bucket, remove, index);
    if (remove) return entry;
    void *entries = bucket->entries;
    xar_shrink(&entries, 1);
    entry = xar_insert(&entries, 0, 1, nullptr);
    bucket->entries = static_cast<char *>(entries);
    return entry;
}

TEST(HashTableBuckets, MayBeKeptByTheCaller) {
    hash_table *table = hash_initialize(sizeof(int), 1, hash_narrow_key, add_in_front, 8, 0);
    for (int i = 0; i < 100; i++)
        *item(table, std::to_string(i).c_str(), hash_create) = i;
    for (int i = 0; i < 100; i++)
        EXPECT_EQ(*item(table, std::to_string(i).c_str(), hash_find), i);
    hash_seq_start(table);
    EXPECT_EQ(*static_cast<int *>(hash_seq_access(table)), 99);
    hash_remove_table(table);
}
