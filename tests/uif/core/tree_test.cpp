#include "uif/tree_calls.h"

#include "uif/classes/tree/tree_model.h"
#include "uif/components/postponed_work.h"
#include "uif/core/running_application.h"

#include <utility>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
class Trees : public running_application {
protected:
    // A popup with a tree of the root "r" and the nodes given, such as "r>a", "a>a1".
    void open(const char *attributes, std::initializer_list<const char *> nodes) {
        open_popup("outline", "Popup OkButton\ntree \"\" Tree " + std::string(attributes) + "\n");
        EXPECT_EQ(uif_tree_node_add("outline", "tree", "r", nullptr, nullptr), 0);
        for (const std::string item : nodes) {
            const std::size_t arrow = item.find('>');
            EXPECT_EQ(uif_tree_node_add("outline", "tree", item.substr(arrow + 1).c_str(), nullptr,
                                        item.substr(0, arrow).c_str()),
                      0);
        }
    }
    ~Trees() override {
        if (uif_component *window = live("outline", "outline"))
            uif_id_destroy_instance(window, component_db::instances);
    }

    static uifTreeData *tree() { return uif_tree_of(live("outline", "tree")); }
    static uifGraphNode *node(const char *name) { return _uif_graph_find_node(tree()->graph, name); }

    // The nodes that show, from top to bottom, each after a blank for each step to the right.
    static std::vector<std::string> rows() {
        do_postponed_work();
        std::map<int, std::string> rows;
        for (const uifGraphNode *node : tree()->graph->nodes)
            if (node->is_visible && node->is_placed()) rows[node->y] = node->name;
        std::vector<std::string> names;
        for (const auto &[y, name] : rows)
            names.push_back(name);
        return names;
    }
};
} // namespace

TEST_F(Trees, ShowWhatIsExpanded) {
    open("", {"r>a", "r>b", "a>a1", "a>a2", "a1>x"});
    EXPECT_THAT(rows(), ElementsAre("r"));
    EXPECT_EQ(uif_tree_node_expand("outline", "tree", "r"), 0);
    EXPECT_THAT(rows(), ElementsAre("r", "a", "b"));
    EXPECT_EQ(uif_tree_node_expand("outline", "tree", "r", 1), 0);
    EXPECT_THAT(rows(), ElementsAre("r", "a", "a1", "x", "a2", "b"));
    EXPECT_GT(node("x")->x, node("a1")->x);
    EXPECT_EQ(node("a1")->x, node("a2")->x);

    _uif_graph_change_current_node(tree()->graph, node("x"));
    EXPECT_EQ(uif_tree_node_collapse("outline", "tree", "a"), 0);
    EXPECT_THAT(rows(), ElementsAre("r", "a", "b"));
    EXPECT_EQ(tree()->graph->current, node("a"));
    uif_tree_node_expand("outline", "tree", "a");
    EXPECT_THAT(rows(), ElementsAre("r", "a", "a1", "a2", "b")); // what was below is collapsed
}

TEST_F(Trees, NodesMoveWithAllBelowThem) {
    open("", {"r>a", "r>b", "a>a1", "a1>x"});
    uif_tree_node_expand("outline", "tree", "r", 1);
    EXPECT_EQ(uif_tree_node_move("outline", "tree", "a1", "b"), 0);
    EXPECT_THAT(rows(), ElementsAre("r", "a", "b", "a1", "x"));
    uif_tree_node_collapse("outline", "tree", "a");
    EXPECT_EQ(uif_tree_node_move("outline", "tree", "b", "a"), 0);
    EXPECT_THAT(rows(), ElementsAre("r", "a"));
    const std::string complaints = reported_by([] {
        EXPECT_EQ(uif_tree_node_move("outline", "tree", "a", "x"), 4);
        EXPECT_EQ(uif_tree_node_move("outline", "tree", "a", "a"), 4);
        EXPECT_EQ(uif_tree_node_move("outline", "tree", "r", "a"), 4);
        EXPECT_EQ(uif_tree_node_move("outline", "tree", "a", "nowhere"), 4);
    });
    for (const char *complaint :
         {"New parent <x> is descendant of Node <a>", "Node <r> is the root Node", "New parent <nowhere> not found"})
        EXPECT_THAT(complaints, HasSubstr(complaint));
}

// The connector of each child reaches up to the one before it.
TEST_F(Trees, ANodeThatMovesAwayLeavesNoGap) {
    open("", {"r>a", "r>b", "r>c", "a>a1"});
    uif_tree_node_expand("outline", "tree", "r", 1);
    do_postponed_work();
    static std::vector<std::string> drawn;
    drawn.clear();
    tree()->graph->hooks.draw_link = [](uifGraphTop *, uifGraphLink *link, int draw) {
        if (draw) drawn.push_back(link->child->name);
    };
    const int y = node("c")->y;
    uif_tree_node_move("outline", "tree", "b", "a");
    do_postponed_work();
    EXPECT_EQ(node("c")->y, y);
    EXPECT_THAT(drawn, testing::UnorderedElementsAre("b", "c"));
}

TEST_F(Trees, AreLaidOutOnceForManyChanges) {
    open("", {"r>a", "r>b"});
    uif_tree_node_expand("outline", "tree", "r");
    do_postponed_work();
    static int layouts;
    static void (*lay_out)(uifGraphTop *);
    layouts = 0;
    lay_out = std::exchange(tree()->graph->hooks.lay_out, [](uifGraphTop *graph) {
        layouts++;
        lay_out(graph);
    });
    for (const char *name : {"c", "d", "e"})
        uif_tree_node_add("outline", "tree", name, nullptr, "r");
    uif_tree_node_delete("outline", "tree", "a");
    EXPECT_EQ(layouts, 0);
    EXPECT_THAT(rows(), ElementsAre("r", "b", "c", "d", "e"));
    EXPECT_EQ(layouts, 1);
    uif_tree_node_add("outline", "tree", "f", nullptr, "r");
    _uif_graph_change_current_node(tree()->graph, node("f")); // scrolls to its place
    EXPECT_EQ(layouts, 2);
}

TEST_F(Trees, ScrollToASelectedNodeThatIsNew) {
    open("", {});
    uif_tree_node_expand("outline", "tree", "r");
    do_postponed_work();
    const graph_axis &rows = tree()->graph->vertical;
    tree()->graph->vertical.view = 5 * tree()->graph->node_height;
    for (int k = 0; k < 50; k++)
        uif_tree_node_add("outline", "tree", std::to_string(k).c_str(), nullptr, "r");
    uif_attr selected = attr(tree_attribute::selected, 1);
    for (const char *name : {"40", "3"}) {
        uif_tree_node_modify("outline", "tree", name, &selected, 1);
        do_postponed_work();
        EXPECT_GE(node(name)->y, rows.origin) << name;
        EXPECT_LE(node(name)->y + tree()->graph->node_height, rows.origin + rows.view) << name;
    }
}

TEST_F(Trees, TellWhoseDataIsFreed) {
    open("", {"r>a"});
    static std::string freed;
    freed.clear();
    const graph_user_data_fn note = [](const char *window, const char *component, const char *node, uif_word data) {
        freed += std::string(window) + " " + component + " " + node + " " + std::to_string(data) + "\n";
    };
    const uif_attr release = attr(tree_attribute::free_user_data, note);
    EXPECT_EQ(uif_tree_modify("outline", "tree", &release, 1), 0);
    for (const int value : {5, 6}) {
        const uif_attr data = attr(tree_attribute::user_data, value);
        EXPECT_EQ(uif_tree_node_modify("outline", "tree", "a", &data, 1), 0);
    }
    uif_tree_node_delete("outline", "tree", "r");
    EXPECT_EQ(freed, "outline tree a 5\noutline tree a 6\n");
}

TEST_F(Trees, MayCloseWhileTheirNodesAreCounted) {
    open("", {"r>a", "r>b"});
    const graph_node_fn close = [](const char *window, const char *, const char *, uif_word, uif_word) {
        return uif_id_destroy_instance(live(window, window), component_db::instances);
    };
    EXPECT_EQ(uif_tree_enum_nodes("outline", "tree", nullptr, close, 0, 0), 0);
    EXPECT_EQ(live("outline", "outline"), nullptr);
}

// The first node of such a tree is selected at once; and when the current node is deleted, its parent is.
TEST_F(Trees, MayChangeWhenANodeIsSelected) {
    const uif_callback_fn close = [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        return uif_id_destroy_instance(live("outline", "outline"), component_db::instances);
    };
    const uif_callback_fn clear = [](uif_word, uif_word, uif_callback_info *) -> uif_word {
        return uif_tree_node_delete("outline", "tree", "a");
    };
    const uif_attr when_selected = attr(attribute::callback_reason, reason::select);

    open("SelectionPolicy Single", {"r>a", "a>b"});
    uif_tree_node_expand("outline", "tree", "r", 1);
    _uif_graph_change_current_node(tree()->graph, node("b"));
    uif_set_callback("outline", "tree", clear, 0, 0, &when_selected, 1);
    uif_tree_node_delete("outline", "tree", "a");
    EXPECT_EQ(tree()->graph->nodes.count, 1);

    uif_set_callback("outline", "tree", close, 0, 0, &when_selected, 1);
    uif_tree_node_delete("outline", "tree", "r");
    EXPECT_EQ(uif_tree_node_add("outline", "tree", "r", nullptr, nullptr), 4);
    EXPECT_EQ(live("outline", "outline"), nullptr);
}

TEST_F(Trees, SelectNodesTogether) {
    open("NodeType ( Name file PrefixString - )", {"r>a", "r>b", "r>c"});
    uif_tree_node_expand("outline", "tree", "r");
    const uif_attr file = attr(tree_attribute::node_type, "file");
    for (const char *name : {"c", "a"})
        EXPECT_EQ(uif_tree_node_modify("outline", "tree", name, &file, 1), 0);
    char **names = nullptr;
    int count = 0;
    const char *type = "file", *some[] = {"b", nullptr, "nobody", "r"};
    EXPECT_EQ(uif_tree_get_nodes_of_type("outline", "tree", type, &names, &count), 0);
    EXPECT_THAT(std::vector<std::string>(names, names + count), ElementsAre("c", "a"));
    EXPECT_EQ(uif_tree_set_selected("outline", "tree", &type, tree_nodes::of_type, 1, 1), 0);
    reported_by([&] { EXPECT_EQ(uif_tree_set_selected("outline", "tree", some, tree_nodes::named, 4, 1), 4); });
    EXPECT_EQ(uif_tree_get_selections("outline", "tree", &names, &count), 0);
    EXPECT_THAT(std::vector<std::string>(names, names + count), ElementsAre("c", "a", "b"));
}

TEST_F(Trees, DeletingTakesAllBelow) {
    open("", {"r>a", "a>a1", "r>b"});
    EXPECT_EQ(uif_tree_node_delete("outline", "tree", "a"), 0);
    EXPECT_EQ(tree()->graph->nodes.count, 2);
    reported_by([] { EXPECT_EQ(uif_tree_node_add("outline", "tree", "second root", nullptr, nullptr), 4); });
    EXPECT_EQ(uif_tree_node_delete("outline", "tree", "r"), 0);
    EXPECT_EQ(tree()->graph->nodes.count, 0);
    EXPECT_EQ(uif_tree_node_add("outline", "tree", "r", nullptr, nullptr), 0);
}

TEST_F(Trees, HaveATextForEachColumn) {
    open("AttributeWindow TreeColumn ( Name size Width 6 Name kind Justify Right )", {"r>a"});
    EXPECT_EQ(uif_tree_set_node_display_attr("outline", "tree", "a", L"12 pages", "size"), 0);
    wchar_t text[32];
    int length = -1;
    EXPECT_EQ(uif_tree_get_node_display_attr("outline", "tree", "a", "size", text, 32, &length), 0);
    EXPECT_STREQ(text, L"12 pages");
    reported_by([&] { uif_tree_get_node_display_attr("outline", "tree", "a", "size", text, 8, &length); });
    EXPECT_STREQ(text, L"12 page");
    EXPECT_EQ(length, 7);
    reported_by(
        [&] { EXPECT_EQ(uif_tree_get_node_display_attr("outline", "tree", "a", "size", text, 1, &length), 4); });

    const char *order[] = {"kind", nullptr}, *unknown[] = {"size", "none", nullptr};
    EXPECT_EQ(uif_tree_set_attr_col_order("outline", "tree", order), 0);
    reported_by([&] { EXPECT_EQ(uif_tree_set_attr_col_order("outline", "tree", unknown), 4); });
    EXPECT_EQ(tree()->columns.front()->name, "kind");
    EXPECT_EQ(_uif_tree_col_delete(tree(), "size"), 1);
    EXPECT_TRUE(node("a")->tree_data->texts.empty());
    const uif_attr narrow = attr(tree_attribute::column_width, 0);
    reported_by([&] { EXPECT_EQ(uif_tree_modify_attr_col("outline", "tree", "kind", &narrow, 1), 4); });
}

TEST_F(Trees, AreNoDeeperThanTheMemory) {
    open("", {});
    const uif_attr off = attr(tree_attribute::suspended, 1), on = attr(tree_attribute::suspended, 0);
    uif_tree_modify("outline", "tree", &off, 1);
    std::string parent = "r";
    for (int i = 0; i < 3000; i++) {
        const std::string name = std::to_string(i);
        ASSERT_EQ(uif_tree_node_add("outline", "tree", name.c_str(), nullptr, parent.c_str()), 0);
        parent = name;
    }
    uif_tree_modify("outline", "tree", &on, 1);
    uif_tree_node_expand("outline", "tree", "r", 1);
    EXPECT_EQ(rows().size(), 3001u);
    uif_tree_node_collapse("outline", "tree", "r");
    EXPECT_THAT(rows(), ElementsAre("r"));
}
