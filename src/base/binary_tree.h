// Plain search trees, ordered by a function that every call brings along. compare(a, b) answers below 0 when a belongs
// before b, 0 when they are equal, above 0 otherwise. Nodes are released with their tree, never alone.
#pragma once
#include <cstdint>

using btree_key = std::intptr_t; // a number, or a pointer
using btree_compare = int (*)(btree_key a, btree_key b);

struct btree;

struct btree_node {
    btree_node *parent, *smaller, *larger;
    btree_key key;
};

enum btree_mode { btree_unique, btree_equal_to_smaller, btree_equal_to_larger };
enum btree_direction { btree_ascending, btree_descending };

btree *new_btree(int n); // n nodes at first, 512 for 0; the tree grows as needed
void release_btree(btree **ptree);

// The new node; for btree_unique the one that already holds an equal key, if there is one.
btree_node *insert_data_into_btree(btree *tree, btree_key key, btree_compare compare, int mode);
int insert_node_into_btree(btree *tree, btree_node *node, btree_compare compare, int mode); // 1 when inserted

btree_node *btree_lookup(btree *const *ptree, btree_key key, btree_compare compare); // null when absent

// 1 and the node that holds the key, or 0 and its neighbours on both sides. Every result may be null.
int btree_locate(btree *const *ptree, btree_key key, btree_compare compare, btree_node **found, btree_node **lower,
                 btree_node **upper);

// Walks in order of the keys: node null starts the walk, null ends it.
btree_node *next_btree_node(btree *const *ptree, btree_node *node, int mode);
