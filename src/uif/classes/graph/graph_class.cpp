// The component class Graph. Its class data is the graph.
#include "uif/attribute_values.h"
#include "uif/class_data.h"
#include "uif/class_operations.h"
#include "uif/classes/graph/graph_model.h"
#include "uif/graph_calls.h"
#include "uif/warning.h"
#include "uif/xp_graph.h"

#include <span>

// A value below 1 leaves the scale as it was. There is no upper limit.
static void set_scale(uifGraphTop *graph, int percent) {
    if (percent < 1)
        uif_warning(warning_type::error, "Illegal ScaleFactor - ignored");
    else
        graph->scale = percent;
}

// Attributes that have to stand before the widget is made.
static void apply_at_creation(uifGraphTop *graph, const uif_attr &given) {
    switch (given.id) {
    case attribute::link_style:
        // Stored first, for _uif_graph_set_link_fn reads the style from the graph, picks the draw
        // hook by it and turns a style it doesn't know into plain lines.
        graph->style = attr_value<int>(given);
        _uif_graph_set_link_fn(graph);
        break;
    case attribute::node_style:
        graph->node_style = attr_value<int>(given);
        break;
    case attribute::show_all_links:
        graph->shows_all_links = true;
        break;
    case attribute::link_select:
        graph->selects_links = true;
        break;
    case attribute::scale_factor:
        set_scale(graph, attr_value<int>(given));
        break;
    case attribute::child_order:
        // Works at this point because the graph has no nodes yet; with nodes present the order is
        // refused. An unknown order gives an error and keeps the one there was.
        _uif_graph_set_childorder(graph, attr_value<int>(given));
        break;
    case attribute::selection_policy:
        _uif_graph_set_selpol(graph, attr_value<int>(given));
        break;
    case attribute::increment_node_num:
        graph->node_increment = attr_value<int>(given);
        break;
    case graph_attribute::free_user_data:
        graph->free_user_data = attr_value<graph_user_data_fn>(given);
        break;
    case attribute::indicate_children:
        graph->marks_children = true;
        break;
    case attribute::box_nodes:
        graph->boxes_nodes = true;
        break;
    case attribute::initial_node_num:
    case attribute::initial_link_num:
    case attribute::increment_link_num:
        break; // memory grows as it is needed
    case attribute::node_type:
        break; // when the widget is there
    case attribute::node_placement:
        uif_warning(warning_type::warning, "UIFgraphNodePlacement unsup");
        break;
    case graph_attribute::type:
        uif_warning(warning_type::warning, "UIFgraphNodeTypeAttrunsup");
        break;
    case attribute::aspect_ratio:
        uif_warning(warning_type::warning, "UIFaspectRatioAttr unsup");
        break;
    default: // the widget knows the attributes that all classes share
        // Attributes in this range are reported and otherwise passed over. Ids outside it get no
        // message here, since the whole attribute list also goes to XpGraphCreate.
        if (given.id >= attribute::indent_style && given.id <= attribute::tree_column)
            uif_warning(warning_type::warning, "_uifGraphCreate: Unsupported attribute %%x%x", given.id);
    }
}

Widget _uifGraphCreate(Widget parent, const char *name, uif_component *component, uif_attr *attributes, int n) {
    auto *const graph = new uifGraphTop;
    graph->component = component;
    // The component points to the graph from here on, already while the widget is being made, so a
    // failed creation has to take the pointer back.
    component->class_data = graph;
    for (const uif_attr &given : std::span(attributes, n))
        apply_at_creation(graph, given);
    graph->widget = XpGraphCreate(parent, name, component, graph, attributes, n);
    // Without a widget the graph is given up. The pointer is cleared as well, or the component
    // would be left with one to freed memory.
    if (!graph->widget) {
        uif_warning(warning_type::error, "_uifGraphCreate: SysDepGraphCreate FAILED");
        component->class_data = nullptr;
        delete graph;
        return nullptr;
    }
    XpGraphGetMetrics(graph);
    // A second pass over the same attributes: node types are handled when the widget exists and
    // its metrics have been fetched.
    for (const uif_attr &given : std::span(attributes, n))
        if (given.id == attribute::node_type) process_ntype_creation(graph, attr_value<uif_attr *const *>(given));
    return graph->widget;
}

int _uifGraphModify(uif_component *component, Widget, uif_attr *attributes, int n) {
    // A component without a graph isn't an error here: nothing is changed and the result is 0.
    uifGraphTop *const graph = uif_graph_of(component);
    return graph ? _uif_graph_modify(graph, attributes, n) : 0;
}

int _uifGraphInquire(uif_component *component, Widget, uif_attr *attributes, int n) {
    uifGraphTop *const graph = uif_graph_of(component);
    return graph ? _uif_graph_inquire(graph, attributes, n) : 0;
}

int _uifGraphManage(Widget widget, uif_component *) {
    return XpGraphManage(widget);
}

int _uifGraphUnManage(Widget widget, uif_component *) {
    return XpGraphUnManage(widget);
}

// Nodes are deleted while both widget and graph still exist, then the widget goes, and the graph
// last. The component's pointer is cleared too, so that postponed work that runs later finds no
// graph and does nothing. The result is that of XpGraphDestroy, or 0 when there was no graph.
int _uifGraphDestroy(Widget widget, uif_component *component) {
    uifGraphTop *const graph = uif_graph_of(component);
    if (!graph) {
        uif_warning(warning_type::error, "_uifGraphDestroy on wrong/missing component (%s,%s)",
                    component->top_window->name, component->name);
        return 0;
    }
    _uif_graph_delete_all_nodes(graph);
    const int result = XpGraphDestroy(widget);
    component->class_data = nullptr;
    delete graph;
    return result;
}
