/*
 * Makes random changes to a graph on the screen and checks after every few of them that it looks
 * as if drawn from scratch. change_graph is the whole program: it answers 1 after printing what
 * went wrong, or 0, and the test looks at that exit code. change makes one edit and answers it as
 * text, which change_graph collects for the message.
 */
#include "uif/graph_calls.h"

#include "uif/classes/graph/graph_model.h"
#include "uif/screen/widgets/component_window.h"
#include "uif/screen/widgets/drawing_check.h"

#include <random>

namespace {

// Answers what it did. Much of it is refused, for there is no such node or link.
std::string change(uifGraphTop *graph, std::mt19937 &random) {
    // Names run from "0" to "49", few enough for many changes to meet a node that exists. These
    // values are drawn whatever the kind turns out to be.
    const std::string node = std::to_string(random() % 50), other = std::to_string(random() % 50);
    const char *const name = node.c_str();
    const std::wstring text(random() % 12, L'm');
    // The attribute is made from a pointer into text, which therefore has to stay unchanged until
    // the call below. The label has 0 to 11 letters, so it may be empty.
    const uif_attr label = attr(attribute::label, text.c_str());
    const uif_attr selected = attr(graph_attribute::selected, static_cast<int>(random() % 2));
    // Shows in two of three cases, since 1 and 2 give 1 and only 0 hides.
    const uif_attr visible = attr(attribute::visible, static_cast<int>(random() % 3 > 0));
    // Kinds with two numbers are twice as likely: selecting, linking and, with 10 and 11 in the
    // default, adding nodes.
    const int kind = static_cast<int>(random() % 12);
    switch (kind) {
    case 0:
        uif_graph_node_delete("window", "graph", name);
        break;
    case 1:
        uif_graph_node_modify("window", "graph", name, &label, 1);
        break;
    case 2:
    case 3:
        uif_graph_node_modify("window", "graph", name, &selected, 1);
        break;
    case 4:
        uif_graph_node_modify("window", "graph", name, &visible, 1);
        break;
    case 5:
        uif_graph_link_modify("window", "graph", nullptr, name, other.c_str(), &visible, 1);
        break;
    case 6:
        // Tries every possible child, so all links from this node go at once; a single random pair
        // would seldom be one.
        for (int child = 0; child < 50; child++)
            uif_graph_link_delete("window", "graph", nullptr, name, std::to_string(child).c_str());
        break;
    case 7:
    case 8:
        if (node != other) uif_graph_link_add("window", "graph", nullptr, nullptr, name, other.c_str());
        break;
    case 9:
        _uif_graph_process_v_scroll(graph, graph_scroll::moved, static_cast<int>(random() % 100) - 50);
        _uif_graph_process_h_scroll(graph, graph_scroll::moved, static_cast<int>(random() % 100) - 50);
        break;
    default:
        uif_graph_node_add("window", "graph", name, text.c_str());
    }
    return std::to_string(kind) + ":" + node + "/" + other + " ";
}

int change_graph() {
    component_window window;
    uif_component *const graph =
        window.add("graph", component_class::graph,
                   {attr(attribute::no_label, 0), attr(attribute::width, 250), attr(attribute::height, 150),
                    attr(attribute::indicate_children, 1), attr(attribute::box_nodes, 1)});
    window.show();
    for (const char *name : {"0", "1", "2"})
        uif_graph_node_add("window", "graph", name, nullptr);
    uif_graph_link_add("window", "graph", nullptr, nullptr, "0", "2");
    // The link has to be on the screen before it is deleted, or it could leave no trace to find.
    wait_until_drawn(graph);
    uif_graph_link_delete("window", "graph", nullptr, "0", "2");
    if (!looks_as_drawn_anew(graph)) {
        print("The last link leaves a trace in the node that it crossed");
        return 1;
    }
    // The fixed seed gives the same changes in every run, so a failure can be repeated.
    std::mt19937 random(1);
    std::string changes;
    for (int step = 0; step < 500; step++) {
        // One to five changes come before each check, so that several of them can meet in one
        // drawing.
        for (auto count = 1 + random() % 5; count > 0; count--)
            changes += change(uif_graph_of(graph), random);
        if (looks_as_drawn_anew(graph)) continue;
        // The text holds all changes from the first step on, not just those since the last good
        // check.
        print("The graph looks different after " + changes);
        return 1;
    }
    return 0;
}

} // namespace

TEST(GraphDrawing, LooksAfterChangesAsIfAllWereNew) {
    test_screen display;
    EXPECT_EQ(display.start(change_graph).wait_for_end(), 0);
}
