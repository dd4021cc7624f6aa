#include "uif/graph_calls.h"

#include "uif/classes/graph/graph_model.h"
#include "uif/components/postponed_work.h"
#include "uif/core/running_application.h"

#include <map>
#include <random>
#include <set>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {
class Graphs : public running_application {
protected:
    // A popup with a graph, and with nodes and links such as "a", "a>b".
    void open(const char *attributes, std::initializer_list<const char *> contents) {
        open_popup("net", "Popup OkButton\ngraph \"\" Graph " + std::string(attributes) + "\n");
        for (const std::string item : contents) {
            const std::size_t arrow = item.find('>');
            if (arrow == std::string::npos)
                EXPECT_EQ(uif_graph_node_add("net", "graph", item.c_str()), 0);
            else
                EXPECT_EQ(uif_graph_link_add("net", "graph", nullptr, nullptr, item.substr(0, arrow).c_str(),
                                             item.substr(arrow + 1).c_str()),
                          0);
        }
    }
    ~Graphs() override {
        if (uif_component *window = live("net", "net")) uif_id_destroy_instance(window, component_db::instances);
    }

    static uifGraphTop *graph() { return uif_graph_of(live("net", "graph")); }
    static uifGraphNode *node(const char *name) { return _uif_graph_find_node(graph(), name); }

    static std::vector<std::string> names(const char *of, int attribute) {
        char **answer = nullptr;
        const uif_attr inquiry = attr(attribute, &answer);
        uif_graph_node_inquire("net", "graph", of, &inquiry, 1);
        std::vector<std::string> names;
        for (; answer && *answer; answer++)
            names.emplace_back(*answer);
        return names;
    }
    static int number(const char *of, int attribute) {
        int answer = -1;
        const uif_attr inquiry = attr(attribute, &answer);
        uif_graph_node_inquire("net", "graph", of, &inquiry, 1);
        return answer;
    }
    static std::vector<std::string> selected() {
        std::vector<std::string> names;
        for (const uifGraphNode *node : graph()->selected_nodes)
            names.push_back(node->name);
        return names;
    }
};

std::string name_of(const uifGraphNode *node) {
    return node ? node->name : "none";
}
} // namespace

TEST_F(Graphs, ChildrenStandInTheirOrder) {
    const struct {
        const char *order;
        std::vector<std::string> children;
    } cases[] = {
        {"InsertAtEnd", {"beta", "Alpha", "alpha", "B"}},
        {"InsertAtStart", {"B", "alpha", "Alpha", "beta"}},
        {"Alphabetical", {"Alpha", "alpha", "B", "beta"}},
        {"ASCII", {"Alpha", "B", "alpha", "beta"}},
    };
    for (const auto &[order, children] : cases) {
        open((std::string("ChildOrder ") + order).c_str(),
             {"top", "beta", "Alpha", "alpha", "B", "top>beta", "top>Alpha", "top>alpha", "top>B"});
        EXPECT_EQ(names("top", graph_attribute::children), children) << order;
        uif_id_destroy_instance(live("net", "net"), component_db::instances);
    }
}

TEST_F(Graphs, LinksBackToTheirOwnNodeCountOnce) {
    open("", {"a", "b", "c", "a>b", "b>c", "b>b"});
    EXPECT_EQ(number("b", graph_attribute::child_count), 2);
    EXPECT_EQ(number("b", graph_attribute::parent_count), 2);
    EXPECT_EQ(number("b", graph_attribute::link_count), 3);
    EXPECT_EQ(uif_graph_link_add("net", "graph", nullptr, nullptr, "a", "b"), 4); // there is one
    EXPECT_EQ(uif_graph_link_add("net", "graph", "second", nullptr, "a", "b"), 0);
    EXPECT_EQ(uif_graph_node_delete("net", "graph", "b"), 0);
    EXPECT_EQ(number("a", graph_attribute::link_count), 0);
    EXPECT_EQ(graph()->link_count, 0);
}

TEST_F(Graphs, RefuseWhatIsNotThere) {
    open("", {"a"});
    const std::string complaints = reported_by([] {
        EXPECT_EQ(uif_graph_node_add("net", "graph", "a"), 4);
        EXPECT_EQ(uif_graph_node_add("net", "graph", ""), 4);
        EXPECT_EQ(uif_graph_node_add("net", "graph", std::string(256, 'x').c_str()), 4);
        EXPECT_EQ(uif_graph_node_add("net", "ok", "b"), 4);
        EXPECT_EQ(uif_graph_node_delete("net", "graph", "b"), 4);
        EXPECT_EQ(uif_graph_link_delete("net", "graph", nullptr, "a", "b"), 4);
        EXPECT_EQ(uif_graph_link_delete("net", "graph", nullptr, "a", "a"), 4);
    });
    for (const char *complaint : {"Node named <a> already exists", "Node name of zero length", "(Len=256, Max=255)",
                                  "uif_graph_node_add on wrong/missing component (net,ok)", "Child Node <b> not found",
                                  "Link <Null> not found between nodes <a> & <a>"})
        EXPECT_THAT(complaints, HasSubstr(complaint));
}

TEST_F(Graphs, SelectByTheirPolicy) {
    open("", {"a", "b", "c"});
    graph()->policy = graph_policy::multiple;
    for (const char *name : {"c", "a", "b", "a"})
        _uif_graph_process_select_action(graph(), node(name), 0, 0);
    EXPECT_THAT(selected(), ElementsAre("c", "b"));
    _uif_graph_set_selpol(graph(), graph_policy::single);
    EXPECT_THAT(selected(), ElementsAre("a")); // the current one
    _uif_graph_process_select_action(graph(), node("c"), 0, 0);
    EXPECT_THAT(selected(), ElementsAre("c"));
    reported_by([&] { EXPECT_EQ(_uif_graph_select_node(graph(), node("c"), 0), 0); });
    _uif_graph_set_selpol(graph(), graph_policy::none);
    reported_by([&] { EXPECT_EQ(_uif_graph_process_select_action(graph(), node("a"), 0, 0), 0); });
    EXPECT_TRUE(selected().empty());
}

// A replay knows the selection only, and has to end with the current node of the user.
TEST_F(Graphs, TheNodeThatChangesLastIsTheCurrentOne) {
    open("", {"a", "b", "c"});
    _uif_graph_change_selection(graph(), {node("a"), node("b")});
    EXPECT_EQ(name_of(graph()->current), "b");
    _uif_graph_change_selection(graph(), {node("b")});
    EXPECT_EQ(name_of(graph()->current), "a");
    _uif_graph_change_selection(graph(), {node("b"), node("c")});
    EXPECT_THAT(selected(), ElementsAre("b", "c"));
    EXPECT_EQ(name_of(graph()->current), "c");
}

TEST_F(Graphs, DeletingTheCurrentNodeGoesToItsParent) {
    open("", {"a", "b", "a>b"});
    _uif_graph_change_current_node(graph(), node("b"));
    uif_graph_node_delete("net", "graph", "b");
    EXPECT_EQ(name_of(graph()->current), "a");
    uif_graph_node_delete("net", "graph", "a");
    EXPECT_EQ(graph()->current, nullptr);
    uif_graph_node_add("net", "graph", "next");
    EXPECT_EQ(name_of(graph()->current), "next");
}

TEST_F(Graphs, AboveAndBelowFollowTheDisplay) {
    open("", {"r", "a", "b", "c", "a1", "a2", "r>a", "r>b", "r>c", "a>a1", "a>a2"});
    const char *order[] = {"r", "a", "a1", "a2", "b", "c"};
    for (std::size_t i = 0; i + 1 < std::size(order); i++) {
        EXPECT_EQ(name_of(_uif_graph_get_node_below(node(order[i]))), order[i + 1]);
        EXPECT_EQ(name_of(_uif_graph_get_node_above(node(order[i + 1]))), order[i]);
    }
    EXPECT_EQ(_uif_graph_get_node_below(node("c")), nullptr);
}

TEST_F(Graphs, CirclesEndEveryWalk) {
    open("", {"a", "b", "c", "a>b", "b>c", "c>a"});
    std::vector<std::string> visited;
    const uif_attr descendants = attr(graph_attribute::descendants, 1);
    uif_graph_enum_nodes(
        "net", "graph", "a",
        [](const char *, const char *, const char *name, uif_word list, uif_word) {
            word_as<std::vector<std::string> *>(list)->push_back(name);
            uif_graph_node_delete("net", "graph", "b"); // what was to come may go
            return 1;
        },
        to_word(&visited), 0, &descendants, 1);
    EXPECT_THAT(visited, ElementsAre("c", "a"));

    uif_graph_link_add("net", "graph", "back", nullptr, "a", "c");
    graph()->lets_user_navigate = true;
    for (int move = graph_move::up; move <= graph_move::end; move++)
        EXPECT_EQ(_uif_graph_process_user_navigate_action(graph(), move, false), 1);
}

TEST(GraphViews, KeepTheirEndWhenTheyGrow) {
    graph_axis axis{.view = 100, .previous_view = 100, .extent = 1000, .origin = 300};
    const struct {
        int view, origin, largest_origin;
    } steps[] = {{150, 250, 850}, {120, 250, 880}, {500, 250, 500}, {900, 100, 100}, {1200, 0, 0}};
    for (const auto &[view, origin, largest] : steps) {
        axis.view = view;
        _uif_graph_fit(axis);
        EXPECT_EQ(axis.origin, origin) << view;
        EXPECT_EQ(axis.largest_origin, largest) << view;
    }
}

TEST_F(Graphs, OpenWithTheirCurrentNodeInView) {
    open("", {"a", "b", "c", "d", "e", "f"});
    const graph_axis &rows = graph()->vertical;
    const struct {
        const char *current;
        int view, origin; // the view before it has its size
    } cases[] = {{"a", 0, 0}, {"b", 1, 0}, {"e", 0, 5 + 5 * 25 - 60}};
    for (const auto &[current, view, origin] : cases) {
        graph()->vertical.view = view;
        _uif_graph_change_current_node(graph(), node(current));
        do_postponed_work();
        graph()->vertical.view = 3 * graph()->node_height;
        _uif_graph_update_scrollbars(graph(), false);
        _uif_graph_process_expose_action(graph(), 0, 0, 100, rows.view);
        EXPECT_EQ(rows.origin, origin);
    }
}

TEST_F(Graphs, StandInColumnsOfTwenty) {
    open("", {});
    const uif_attr off = attr(graph_attribute::suspended, 1), on = attr(graph_attribute::suspended, 0);
    uif_graph_modify("net", "graph", &off, 1);
    for (int i = 10; i < 55; i++)
        uif_graph_node_add("net", "graph", std::to_string(i).c_str());
    EXPECT_EQ(node("10")->x, -1);
    uif_graph_modify("net", "graph", &on, 1);
    EXPECT_EQ(node("10")->x, 5);
    EXPECT_EQ(node("29")->y, 5 + 19 * 25);
    EXPECT_EQ(node("30")->x, 5 + 16 + 5);
    EXPECT_EQ(node("54")->y, 5 + 4 * 25);
    EXPECT_EQ(graph()->node_queue.count, 0);
}

// Against lists that are searched from the start each time.
TEST_F(Graphs, StayWholeWhateverHappens) {
    open("", {});
    std::mt19937 random(4);
    std::map<std::string, std::vector<std::string>> children;
    const auto any = [&] { return std::to_string(random() % 12); };
    reported_by([&] {
        for (int step = 0; step < 4000; step++) {
            const std::string a = any(), b = any();
            const bool both = children.contains(a) && children.contains(b);
            switch (random() % 5) {
            case 0:
                EXPECT_EQ(uif_graph_node_add("net", "graph", a.c_str()), children.contains(a) ? 4 : 0);
                children.try_emplace(a);
                break;
            case 1:
            case 2: {
                const bool is_new = both && !std::ranges::count(children[a], b);
                EXPECT_EQ(uif_graph_link_add("net", "graph", nullptr, nullptr, a.c_str(), b.c_str()), is_new ? 0 : 4);
                if (is_new) children[a].push_back(b);
                break;
            }
            case 3: {
                const bool is_there = both && std::ranges::count(children[a], b);
                EXPECT_EQ(uif_graph_link_delete("net", "graph", nullptr, a.c_str(), b.c_str()), is_there ? 0 : 4);
                if (is_there) std::erase(children[a], b);
                break;
            }
            case 4:
                if (random() % 4) break;
                EXPECT_EQ(uif_graph_node_delete("net", "graph", a.c_str()), children.erase(a) ? 0 : 4);
                for (auto &[name, list] : children)
                    std::erase(list, a);
            }
        }
    });
    int links = 0;
    for (const auto &[name, list] : children) {
        EXPECT_EQ(names(name.c_str(), graph_attribute::children), list);
        links += static_cast<int>(list.size());
    }
    EXPECT_EQ(graph()->link_count, links);
    EXPECT_EQ(graph()->nodes.count, static_cast<int>(children.size()));
}
