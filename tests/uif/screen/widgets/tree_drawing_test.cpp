/*
 * Tests that trees which are redrawn only in part look the same as when drawn from scratch. One
 * program shows nine trees in different styles, changes each at random and compares it after each
 * step through looks_as_drawn_anew. At the first difference it prints the tree and the changes
 * that led there and answers 1. The random numbers start from a fixed seed, so a failure can be
 * repeated.
 */
#include "uif/tree_calls.h"

#include "uif/screen/widgets/component_window.h"
#include "uif/screen/widgets/drawing_check.h"

#include <random>

namespace {

constexpr int kinds = 9, columns = 3;
const std::wstring names[kinds] = {L"tree0", L"tree1", L"tree2", L"tree3", L"tree4",
                                   L"tree5", L"tree6", L"tree7", L"tree8"};

// Lines, boxes and arrows; children behind the widest label, at once, and farther to the right.
const uif_component *add_tree(component_window &window, int kind) {
    // Kind 5, for example, is in row 1 and column 2: it has link style 3 and indent 1 and stands
    // to the right of tree4 and below tree2. Trees must therefore be added in ascending order.
    const int row = kind / columns, column = kind % columns;
    std::vector<uif_attr> attributes = {attr(attribute::no_label, 0),         attr(attribute::attribute_window, 1),
                                        attr(attribute::width, 300),          attr(attribute::height, 200),
                                        attr(attribute::link_style, 2 + row), attr(attribute::child_indent, column - 1),
                                        attr(attribute::indicate_children, 1)};
    if (column > 0) attributes.push_back(attr(attribute::place_to_right_of, names[kind - 1].c_str()));
    if (row > 0) attributes.push_back(attr(attribute::place_below, names[kind - columns].c_str()));
    const std::string name(names[kind].begin(), names[kind].end());
    const uif_component *const tree = window.add(name.c_str(), component_class::tree, attributes);
    uif_tree_create_attr_col("window", name.c_str(), "kind");
    uif_tree_node_add("window", name.c_str(), "0", nullptr, nullptr);
    // Node n hangs below node n / 3: 1 and 2 below 0, 3 to 5 below 1, and so on up to 11 below 3.
    // Parents thus exist before their children.
    for (int node = 1; node < 12; node++)
        uif_tree_node_add("window", name.c_str(), std::to_string(node).c_str(), nullptr,
                          std::to_string(node / 3).c_str());
    uif_tree_node_expand("window", name.c_str(), "0", 1);
    return tree;
}

// Answers what it did. Much of it is refused, for there is no such node.
std::string change(const char *tree, std::mt19937 &random) {
    const std::string node = std::to_string(random() % 12), other = std::to_string(random() % 12);
    const char *const name = node.c_str();
    const std::wstring text(random() % 12, L'm');
    // Both attributes point into the strings above, which live until the function returns.
    const uif_attr label = attr(attribute::label, text.c_str()), current = attr(tree_attribute::current_node, name);
    // Moving and adding have four of the 16 numbers each and expanding has two, so they come up
    // more often than the rest.
    const int kind = static_cast<int>(random() % 16);
    switch (kind) {
    case 0:
        // The root stays, as the other nodes hang below it.
        if (node != "0") uif_tree_node_delete("window", tree, name);
        break;
    case 1:
        uif_tree_node_collapse("window", tree, name);
        break;
    case 2:
    case 12:
    case 13:
    case 14:
        uif_tree_node_move("window", tree, name, other.c_str());
        break;
    case 3:
        uif_tree_node_modify("window", tree, name, &label, 1);
        break;
    case 4:
        uif_tree_set_node_display_attr("window", tree, name, text.c_str(), "kind");
        break;
    case 5:
        uif_tree_modify("window", tree, &current, 1);
        break;
    case 6:
        uif_tree_set_selected("window", tree, &name, tree_nodes::named, 1, static_cast<int>(random() % 2));
        break;
    case 7:
    case 8:
        uif_tree_node_expand("window", tree, name, static_cast<int>(random() % 2));
        break;
    default:
        uif_tree_node_add("window", tree, name, text.c_str(), other.c_str());
    }
    // Kind, node and other node, as in "2:5/3 " for moving 5 to 3. The length of the text and the
    // flags drawn in some cases are not part of it.
    return std::to_string(kind) + ":" + node + "/" + other + " ";
}

void suspend(const char *tree, int on) {
    const uif_attr suspended = attr(tree_attribute::suspended, on);
    uif_tree_modify("window", tree, &suspended, 1);
}

int change_trees() {
    component_window window;
    const uif_component *trees[kinds];
    for (int kind = 0; kind < kinds; kind++)
        trees[kind] = add_tree(window, kind);
    window.show();
    // One generator serves all trees in turn, so a change to the steps of one also changes what
    // happens to those after it.
    std::mt19937 random(2);
    for (const uif_component *tree : trees) {
        std::string changes;
        for (int step = 0; step < 100; step++) {
            const bool is_suspended = random() % 2;
            suspend(tree->name, is_suspended);
            // Starts at 0, 1 or 2 and so makes three, two or one changes before the trees are
            // compared.
            for (int i = random() % 3; i < 3; i++)
                changes += change(tree->name, random);
            if (is_suspended) suspend(tree->name, 0); // otherwise what has changed waits for the next event
            if (looks_as_drawn_anew(tree)) continue;
            print(std::string(tree->name) + " looks different after " + changes);
            return 1;
        }
    }
    return 0;
}

} // namespace

TEST(TreeDrawing, LooksAfterChangesAsIfAllWereNew) {
    test_screen display;
    EXPECT_EQ(display.start(change_trees).wait_for_end(std::chrono::minutes(2)), 0); // it compares hundreds of pictures
}
