/*
 * Builds, searches and walks binary trees that are never rebalanced, so keys that arrive in order
 * form a chain and a search takes as many steps as the tree is deep. Nodes made here lie in blocks
 * owned by the tree and keep their addresses while it grows. Both ways to insert find the place
 * first and then link the node; they differ in who supplies it. Each call brings its own compare
 * function, so the caller must use the same order throughout a tree's life.
 */
#include "base/binary_tree.h"

#include "base/formatter.h"
#include "base/growable_array.h"

#include <algorithm>

namespace {

constexpr int usual_nodes = 512, most_nodes = 8192;

struct node_block {
    int capacity, used;
    btree_node *nodes;
};

// The side of a node: the walks and searches are the same in both directions.
using btree_side = btree_node *btree_node::*;

btree_side opposite(btree_side side) {
    return side == &btree_node::smaller ? &btree_node::larger : &btree_node::smaller;
}

btree_node *outermost(btree_node *node, btree_side side) {
    while (node && node->*side)
        node = node->*side;
    return node;
}

} // namespace

struct btree {
    btree_node *root;
    node_block *blocks;
    int next_capacity; // of the block that is made when all others are full
};

namespace {

void add_block(btree *tree) {
    // The list has its room before the nodes are made: running out of memory leaves neither a block without nodes nor
    // nodes without a block.
    xar_alloc_or_extend(&tree->blocks, 1, 5);
    xar_shrink(&tree->blocks, 1);
    const node_block block = {tree->next_capacity, 0, getmem_records<btree_node>(tree->next_capacity)};
    xar_append(&tree->blocks, 1, &block);
    // A tree of the usual size gets blocks of 512, 1024, 2048, 4096 and 8192 nodes, then 8192 each
    // time.
    tree->next_capacity = std::min(2 * tree->next_capacity, most_nodes);
}

btree_node *new_node(btree *tree, btree_key key) {
    const node_block *last = xar_last(&tree->blocks);
    // A new tree has no block at all, so its first node comes through here too.
    if (!last || last->used == last->capacity) add_block(tree);
    // Asked for again, because add_block may have moved the list of blocks.
    node_block *block = xar_last(&tree->blocks);
    btree_node *node = &block->nodes[block->used++];
    node->key = key;
    return node;
}

bool is_known_mode(int mode) {
    if (mode >= btree_unique && mode <= btree_equal_to_larger) return true;
    kov_printf("Illegal mode in insert_into_btree().\n");
    return false;
}

// Where a key belongs: the node above, and the empty place below it. For btree_unique, equal is the node that already
// holds the key.
struct btree_place {
    btree_node *parent, **link, *equal;
};

// Walks down by the address of the link rather than the node, so an empty tree needs no case of
// its own: the link is then the root. An equal key goes before all its equals with
// btree_equal_to_smaller and after them with btree_equal_to_larger. When equal is set, link is
// null and must not be used.
btree_place find_place(btree *tree, btree_key key, btree_compare compare, int mode) {
    btree_place place = {nullptr, &tree->root, nullptr};
    while (btree_node *node = *place.link) {
        int order = compare(node->key, key);
        if (order == 0 && mode == btree_unique) return {nullptr, nullptr, node};
        if (order == 0) order = mode == btree_equal_to_smaller ? 1 : -1;
        place = {node, order > 0 ? &node->smaller : &node->larger, nullptr};
    }
    return place;
}

void link_node(const btree_place &place, btree_node *node) {
    node->parent = place.parent;
    node->smaller = node->larger = nullptr;
    *place.link = node;
}

} // namespace

btree *new_btree(int n) {
    btree *tree = getmem_records<btree>();
    // No block is made yet; n only sets the size of the first. 100 leads to 100, 200, 400 and so
    // on, 20,000 is cut to 8192.
    tree->next_capacity = n < 1 ? usual_nodes : std::min(n, most_nodes);
    return tree;
}

void release_btree(btree **ptree) {
    if (*ptree) {
        for (node_block &block : xar_elements((*ptree)->blocks))
            relmem(&block.nodes);
        xar_free(&(*ptree)->blocks);
    }
    relmem(ptree);
}

btree_node *insert_data_into_btree(btree *tree, btree_key key, btree_compare compare, int mode) {
    if (!is_known_mode(mode)) return nullptr;
    const btree_place place = find_place(tree, key, compare, mode);
    // Found before new_node is called, so an equal key uses up no place in a block.
    if (place.equal) return place.equal;
    btree_node *node = new_node(tree, key);
    link_node(place, node);
    return node;
}

int insert_node_into_btree(btree *tree, btree_node *node, btree_compare compare, int mode) {
    if (!is_known_mode(mode)) return 0;
    const btree_place place = find_place(tree, node->key, compare, mode);
    if (place.equal) return 0;
    // The node must not hang in a tree already: its old links are overwritten.
    link_node(place, node);
    return 1;
}

btree_node *btree_lookup(btree *const *ptree, btree_key key, btree_compare compare) {
    btree_node *found = nullptr;
    btree_locate(ptree, key, compare, &found, nullptr, nullptr);
    return found;
}

// found is written only on 1, lower and upper only on 0, so callers set their variables
// beforehand. With the keys 20 at the root, 10 and 30 below it, a search for 25 notes 20 as lower,
// goes right, notes 30 as upper and ends.
int btree_locate(btree *const *ptree, btree_key key, btree_compare compare, btree_node **found, btree_node **lower,
                 btree_node **upper) {
    btree_node *below = nullptr, *above = nullptr;
    for (btree_node *node = *ptree ? (*ptree)->root : nullptr; node;) {
        const int order = compare(key, node->key);
        if (order == 0) {
            if (found) *found = node;
            return 1;
        }
        (order < 0 ? above : below) = node;
        node = order < 0 ? node->smaller : node->larger;
    }
    if (lower) *lower = below;
    if (upper) *upper = above;
    return 0;
}

btree_node *next_btree_node(btree *const *ptree, btree_node *node, int mode) {
    if (mode != btree_ascending && mode != btree_descending) {
        kov_printf("Unknown mode in next_btree_node()\n");
        return nullptr;
    }
    const btree_side ahead = mode == btree_ascending ? &btree_node::larger : &btree_node::smaller;
    if (!node) return *ptree ? outermost((*ptree)->root, opposite(ahead)) : nullptr;
    if (node->*ahead) return outermost(node->*ahead, opposite(ahead));
    // With nothing ahead below the node, climb as long as it is its parent's child on the side
    // ahead. The parent reached from the other side is next; past the root it is null, which ends
    // the walk.
    while (node->parent && node->parent->*ahead == node)
        node = node->parent;
    return node->parent;
}
