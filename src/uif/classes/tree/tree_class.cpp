// The component class Tree. It makes a Graph and shows it in another way; its class data is the uifTreeData.
#include "uif/attribute_values.h"
#include "uif/class_operations.h"
#include "uif/classes/tree/tree_model.h"
#include "uif/graph_calls.h"
#include "uif/tree_calls.h"
#include "uif/warning.h"
#include "uif/xp_graph.h"
#include "uif/xp_tree.h"

#include <algorithm>
#include <span>
#include <utility>

constexpr int smallest_sash = 5, largest_sash = 95; // percent

uifTreeData *uif_tree_of(uif_component *component) {
    const bool is_tree = component && component->class_id == component_class::tree;
    return is_tree ? class_data_of<uifTreeData>(component) : nullptr;
}

uifGraphTop *uif_graph_of(uif_component *component) {
    if (const uifTreeData *const tree = uif_tree_of(component)) return tree->graph;
    const bool is_graph = component && component->class_id == component_class::graph;
    return is_graph ? class_data_of<uifGraphTop>(component) : nullptr;
}

// The tree's own numbers for what graphs know under others.
static int number_in_graph(int id) {
    constexpr std::pair<int, int> numbers[] = {
        {tree_attribute::child_order, attribute::child_order},
        {tree_attribute::scale_factor, attribute::scale_factor},
        {tree_attribute::link_style, attribute::link_style},
        {tree_attribute::node_style, attribute::node_style},
        {tree_attribute::selection_policy, attribute::selection_policy},
        {tree_attribute::suspended, graph_attribute::suspended},
        {tree_attribute::increment_node_num, attribute::increment_node_num},
        {tree_attribute::initial_node_num, attribute::initial_node_num},
        {tree_attribute::free_user_data, graph_attribute::free_user_data},
        {tree_attribute::current_node, graph_attribute::current_node},
    };
    for (const auto &[own, in_graph] : numbers)
        if (id == own) return in_graph;
    return id;
}

static void set_sash(uifTreeData *tree, int percent) {
    if (percent < smallest_sash || percent > largest_sash)
        uif_warning(warning_type::warning, "Illegal SashPercent value %d (not between %d and %d inclusive)\n", percent,
                    smallest_sash, largest_sash);
    else
        tree->sash_percent = percent;
}

static void set_scrollbar(uifTreeData *tree, int place) {
    const bool is_known = place >= scrollbar_place::left && place <= scrollbar_place::center;
    if (!is_known)
        uif_warning(warning_type::warning, "Illegal vertical scroll bar position, use %s, %s or %s. Assuming %s",
                    "Left", "Right", "Centre", "Right");
    tree->scrollbar = is_known ? place : scrollbar_place::right;
}

namespace {
struct tree_options {
    int root_position = 1, link_style = link_style::line;
    int child_indent = 3; // in characters
    uif_attr *const *columns = nullptr;
    std::vector<uif_attr> for_graph;
};

tree_options read_options(uifTreeData *tree, std::span<const uif_attr> attributes) {
    tree_options options;
    for (uif_attr given : attributes) {
        const int number = attr_value<int>(given);
        switch (given.id) {
        case attribute::indent_style:
            uif_warning(warning_type::warning, "UIFtreeIndentStyleAttr unsup");
            continue;
        case attribute::root_position:
            options.root_position = number;
            continue;
        case attribute::child_indent:
            if (number < -1)
                uif_warning(warning_type::error, "Illegal ChildIndent value %d\n", number);
            else
                options.child_indent = number;
            continue;
        case attribute::attribute_window:
            tree->has_attributes = true;
            continue;
        case attribute::sash_percent:
            set_sash(tree, number);
            continue;
        case attribute::vertical_scroll_bar_pos:
            set_scrollbar(tree, number);
            continue;
        case attribute::tree_column:
            options.columns = attr_value<uif_attr *const *>(given);
            continue;
        case attribute::link_style:
        case tree_attribute::link_style:
            options.link_style = number;
            break;
        case tree_attribute::current_node:
            given.id = attribute::indicate_children;
            break;
        }
        given.id = number_in_graph(given.id);
        options.for_graph.push_back(given);
    }
    if (options.child_indent == 0 && options.link_style != link_style::none)
        uif_warning(warning_type::warning, "UIFtreeChildIndent = 0 incompatible with given UIFtreeLinkStyleAttr");
    return options;
}
} // namespace

static void free_tree_data(uifGraphTop *graph, uifGraphNode *node) {
    graph->tree->node_records.give_back(std::exchange(node->tree_data, nullptr));
}

Widget _uifTreeCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    auto tree = std::make_unique<uifTreeData>();
    tree_options options = read_options(tree.get(), std::span(attributes, n));
    Widget widget =
        _uifGraphCreate(parent, name, component, options.for_graph.data(), static_cast<int>(options.for_graph.size()));
    if (!widget) {
        uif_warning(warning_type::error, "_uifTreeCreate: Failed to create Graph");
        return nullptr;
    }
    uifGraphTop *const graph = static_cast<uifGraphTop *>(component->class_data);
    tree->graph = graph;
    graph->tree = tree.get();
    component->class_data = tree.get();

    _uif_tree_set_root_position(tree.get(), options.root_position);
    _uif_tree_set_link_style(tree.get(), options.link_style);
    graph->hooks.free_tree_data = free_tree_data;
    graph->hooks.batch_ended = [](uifGraphTop *graph) { _uif_tree_end_batch_update(graph->tree); };
    constexpr int usual_gap = 5, smallest_gap = 2;
    tree->gap = std::max(smallest_gap, usual_gap * graph->scale / 100);
    tree->indent = options.child_indent * graph->char_width;
    if (tree->indent >= 1) // else children stand behind the widest label
        graph->hooks.label_changed = [](uifGraphNode *node) { node->has_new_label = true; };
    if (tree->has_attributes && !XpTreeCreateAttributeWindow(tree.get())) {
        uif_warning(warning_type::error, "_uifTreeCreate: Failed to create attribute window");
        tree->has_attributes = false;
    }
    if (options.columns) process_treecol_creation(tree.get(), options.columns);
    tree.release();
    return widget;
}

// What uif_set_selection_policy gives stays as it is: the graph knows it.
int _uifTreeModify(uif_component *component, Widget, uif_attr *attributes, int n) {
    uifTreeData *const tree = uif_tree_of(component);
    if (!tree) return 0;
    std::vector<uif_attr> for_graph;
    for (uif_attr given : std::span(attributes, n)) {
        if (given.id == attribute::sash_percent) {
            set_sash(tree, attr_value<int>(given));
        } else if (given.id == tree_attribute::link_style || given.id == tree_attribute::node_style) {
            uif_warning(warning_type::warning, "%s cannot be modified",
                        given.id == tree_attribute::link_style ? "UIFtreeLinkStyleAttr" : "UIFtreeNodeStyleAttr");
        } else {
            given.id = number_in_graph(given.id);
            for_graph.push_back(given);
        }
    }
    return for_graph.empty() ? 1 : _uif_graph_modify(tree->graph, for_graph.data(), static_cast<int>(for_graph.size()));
}

int _uifTreeInquire(uif_component *component, Widget, uif_attr *attributes, int n) {
    uifTreeData *const tree = uif_tree_of(component);
    if (!tree) return 0;
    static std::string root_name;
    std::vector<uif_attr> for_graph;
    for (uif_attr asked : std::span(attributes, n)) {
        if (asked.id == tree_attribute::root) {
            root_name = tree->root ? tree->root->name : "";
            attr_answer<char *>(asked, tree->root ? root_name.data() : nullptr);
        } else {
            asked.id = number_in_graph(asked.id);
            for_graph.push_back(asked);
        }
    }
    return for_graph.empty() ? 1
                             : _uif_graph_inquire(tree->graph, for_graph.data(), static_cast<int>(for_graph.size()));
}

int _uifTreeManage(Widget widget, uif_component *) {
    return XpGraphManage(widget);
}

int _uifTreeUnManage(Widget widget, uif_component *) {
    return XpGraphUnManage(widget);
}

int _uifTreeDestroy(Widget widget, uif_component *component) {
    const std::unique_ptr<uifTreeData> tree(uif_tree_of(component));
    if (!tree) {
        uif_warning(warning_type::error, "_uifTreeDestroy: SysDepTreeGetComponent failed");
        return 0;
    }
    const std::unique_ptr<uifGraphTop> graph(tree->graph);
    tree->has_attributes = false;
    _uif_graph_delete_all_nodes(graph.get());
    component->class_data = nullptr;
    return XpGraphDestroy(widget);
}
