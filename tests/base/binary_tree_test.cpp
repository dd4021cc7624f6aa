/*
 * Checks a binary tree through its public calls, with plain numbers as keys. Each test gets a
 * fresh tree from the fixture, fills it through insert, and reads it back through walk, whose key
 * order shows whether the links between nodes are right. The last test starves the process of
 * address space and expects the tree to be usable afterwards.
 */
#include "base/binary_tree.h"
#include "base/trap_stack.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <random>
#include <sys/resource.h>

using testing::ElementsAre;

namespace {

// Gives -1, 0 or 1 without subtracting the keys, so no difference can wrap: for 3 and 5 it is 0 -
// 1 = -1.
int by_number(btree_key a, btree_key b) {
    return (a > b) - (a < b);
}

struct BinaryTree : testing::Test {
    btree *tree = new_btree(0);
    ~BinaryTree() override { release_btree(&tree); }

    void insert(std::initializer_list<btree_key> keys, btree_mode mode = btree_unique) {
        for (btree_key key : keys)
            insert_data_into_btree(tree, key, by_number, mode);
    }
    std::vector<btree_key> walk(btree_direction direction) {
        std::vector<btree_key> keys;
        // Null asks for the first node in the given direction, and a null answer ends the walk, at
        // once for an empty tree.
        for (btree_node *node = nullptr; (node = next_btree_node(&tree, node, direction));)
            keys.push_back(node->key);
        return keys;
    }
};

} // namespace

TEST_F(BinaryTree, IsWalkedInBothDirections) {
    EXPECT_EQ(next_btree_node(&tree, nullptr, btree_ascending), nullptr);
    insert({5, 3, 8, 4, 9, 7});
    EXPECT_THAT(walk(btree_ascending), ElementsAre(3, 4, 5, 7, 8, 9));
    EXPECT_THAT(walk(btree_descending), ElementsAre(9, 8, 7, 5, 4, 3));
}

TEST_F(BinaryTree, TakesEqualKeysAsTheModeSays) {
    insert({5, 3, 8, 5});
    EXPECT_THAT(walk(btree_ascending), ElementsAre(3, 5, 8));
    btree_node *first = btree_lookup(&tree, 5, by_number);
    btree_node *smaller = insert_data_into_btree(tree, 5, by_number, btree_equal_to_smaller);
    btree_node *larger = insert_data_into_btree(tree, 5, by_number, btree_equal_to_larger);
    EXPECT_THAT(walk(btree_ascending), ElementsAre(3, 5, 5, 5, 8));
    EXPECT_EQ(next_btree_node(&tree, smaller, btree_ascending), first);
    EXPECT_EQ(next_btree_node(&tree, first, btree_ascending), larger);
    EXPECT_EQ(insert_data_into_btree(tree, 6, by_number, 3), nullptr);
}

TEST_F(BinaryTree, LocatesTheNeighboursOfAnAbsentKey) {
    insert({5, 3, 8});
    btree_node *lower, *upper;
    EXPECT_EQ(btree_locate(&tree, 6, by_number, nullptr, &lower, &upper), 0);
    EXPECT_EQ(lower->key, 5);
    EXPECT_EQ(upper->key, 8);
    // 1 lies below every key, so there is no lower neighbour and the smallest key is the upper
    // one.
    EXPECT_EQ(btree_locate(&tree, 1, by_number, nullptr, &lower, &upper), 0);
    EXPECT_EQ(lower, nullptr);
    EXPECT_EQ(upper->key, 3);
}

TEST_F(BinaryTree, GrowsPastItsFirstNodes) {
    std::vector<btree_key> keys(20000);
    for (int i = 0; i < 20000; i++)
        keys[i] = i;
    // The fixed seed gives the same order on every run, so a failure can be repeated.
    std::ranges::shuffle(keys, std::minstd_rand(1));
    for (btree_key key : keys)
        insert({key});
    std::ranges::sort(keys);
    EXPECT_EQ(walk(btree_ascending), keys);
    EXPECT_EQ(btree_lookup(&tree, 19999, by_number)->key, 19999);
    EXPECT_EQ(btree_lookup(&tree, 20000, by_number), nullptr);
}

#ifndef __SANITIZE_ADDRESS__ // needs an allocator that can run out of memory
TEST_F(BinaryTree, GoesOnAfterRunningOutOfMemory) {
    std::size_t inserted = 0;
    auto insert_up_to = [&](std::size_t most) {
        // The count rises only after an insertion returns, so a key whose insertion was broken off
        // is tried again by the next call. The modulus is prime and above the 15000000 asked for,
        // so keys scatter without repeating: 1956 gives 15489564 - 15485863 = 3701.
        for (; inserted < most; inserted++)
            insert_data_into_btree(tree, inserted * 7919 % 15485863, by_number, btree_unique);
    };
    rlimit usual;
    getrlimit(RLIMIT_AS, &usual);
    // Only the soft limit drops to 0; keeping the hard one lets the process raise it again.
    const rlimit none = {0, usual.rlim_max};
    const int raised = trp_run(trap_memory_error, [&] {
        setrlimit(RLIMIT_AS, &none); // not before the trap is there, which needs memory too
        insert_up_to(15000000);      // more than the memory that earlier tests have given back can hold
    });
    if (raised) trp_rm_trap();
    setrlimit(RLIMIT_AS, &usual);

    EXPECT_EQ(raised, 1);
    insert_up_to(inserted + 20000);
    EXPECT_EQ(walk(btree_ascending).size(), inserted);
}
#endif
