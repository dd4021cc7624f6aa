/*
 * Creates, finds and retires the nodes, links and node types of a graph. A new node enters the
 * name index, the graph's node list and the node list of its type, and release takes it out of all
 * three before its record goes back to the pool. The first node type stands in where a node is
 * given no type or its type has an empty text, so it must exist before the first node and is never
 * released. Links have to go before the nodes they join.
 */
#include "uif/classes/graph/graph_model.h"

#include "uif/graph_calls.h"
#include "uif/warning.h"

#include <algorithm>
#include <utility>

// The type made here becomes types.front(), which the functions below read without checking that
// there is one.
uifGraphTop::uifGraphTop() {
    _uif_graph_install_default_hooks(this);
    _uif_graph_alloc_node_type(this, "Default");
}

uifGraphNode *_uif_graph_find_node(uifGraphTop *graph, const char *name) {
    if (!graph || !name) return nullptr;
    const auto found = graph->names.find(std::string_view(name));
    return found == graph->names.end() ? nullptr : *found;
}

uifGraphNode *_uif_graph_alloc_node(uifGraphTop *graph, std::string_view name, uifGraphNodeType *type) {
    uifGraphNode *const node = graph->node_records.take();
    node->graph = graph;
    // The name must be set before the insert, because the index finds a node by its name.
    node->name = name;
    graph->names.insert(node);
    graph->nodes.append(node);
    _uif_graph_link_node_to_type(node, type ? type : graph->types.front().get());
    return node;
}

int _uif_graph_free_node_user_data(uifGraphTop *graph, uifGraphNode *node) {
    if (!node->user_data) return 1;
    // Cleared before the hook gets the value, so the same data can't be handed over twice.
    const uif_word user_data = std::exchange(node->user_data, 0);
    if (!graph->free_user_data) {
        uif_warning(warning_type::error, "Possible memory leak: Node <%s> has user data at destroy time",
                    node->name.c_str());
        return 0;
    }
    const uif_component *const component = graph->component;
    graph->free_user_data(component ? component->top_window->name : "", component ? component->name : "",
                          node->name.c_str(), user_data);
    return 1;
}

// Refuses with 0, and changes nothing, while the node still has links. User data that nobody frees
// gives a message but doesn't stop the release.
int _uif_graph_release_node(uifGraphTop *graph, uifGraphNode *node) {
    if (node->first_link) {
        uif_warning(warning_type::error, "_uif_graph_release_node: Link db not empty (<%s> - p=%d c=%d)",
                    node->name.c_str(), node->parent_links, node->child_links);
        return 0;
    }
    _uif_graph_free_node_user_data(graph, node);
    if (node->tree_data && graph->hooks.free_tree_data) graph->hooks.free_tree_data(graph, node);
    // Kept in a local because give_back() resets the record, while the geometry change is
    // announced last, when the node has left every list.
    const bool was_visible = node->is_visible;
    if (was_visible) _uif_graph_erase_node_and_links(graph, node);
    if (node->is_selected) _uif_graph_remove_node_select(graph, node);
    if (node->is_queued) graph->node_queue.remove(node);
    if (graph->current == node) graph->current = nullptr;
    node->type->nodes.remove(node);
    graph->names.erase(node);
    graph->nodes.remove(node);
    graph->node_records.give_back(node);
    if (was_visible) _uif_graph_geom_change(graph);
    return 1;
}

uifGraphLink *_uif_graph_alloc_link(uifGraphTop *graph, std::string_view name) {
    uifGraphLink *const link = graph->link_records.take();
    if (!name.empty()) link->own_text().name = name;
    graph->link_count++;
    return link;
}

void _uif_graph_release_link(uifGraphTop *graph, uifGraphLink *link) {
    _uif_graph_erase_link(graph, link);
    _uif_graph_unlink_link(link);
    // Both flags have to be read before give_back(), which overwrites the record with an empty
    // one.
    if (link->is_selected) _uif_graph_remove_link_select(graph, link);
    if (link->is_queued) graph->link_queue.remove(link);
    graph->link_records.give_back(link);
    graph->link_count--;
}

// --- node types ---

uifGraphNodeType *_uif_graph_find_node_type(uifGraphTop *graph, std::string_view name) {
    const auto found = std::ranges::find_if(graph->types, [&](const auto &type) { return type->name == name; });
    return found == graph->types.end() ? nullptr : found->get();
}

uifGraphNodeType *_uif_graph_alloc_node_type(uifGraphTop *graph, std::string_view name) {
    auto &type = graph->types.emplace_back(std::make_unique<uifGraphNodeType>());
    type->graph = graph;
    type->name = name;
    return type.get();
}

void _uif_graph_link_node_to_type(uifGraphNode *node, uifGraphNodeType *type) {
    // A fresh record has no type yet, so there is no list to leave.
    if (node->type) node->type->nodes.remove(node);
    node->type = type;
    type->nodes.append(node);
}

void _uif_graph_release_node_type(uifGraphNodeType *type, int quiet) {
    uifGraphTop *const graph = type->graph;
    uifGraphNodeType *const default_type = graph->types.front().get();
    if (type == default_type) {
        uif_warning(warning_type::error, "Cannot delete default Node Type: Nodes are in use");
        return;
    }
    if (type->nodes.first && !quiet)
        uif_warning(warning_type::warning, "_uif_graph_release_node_type: node queue not empty. Moving to default");
    // Each call takes the first node out of this list, which is what ends the loop. The type is
    // destroyed after that, so no node is left pointing to it.
    while (uifGraphNode *node = type->nodes.first)
        _uif_graph_link_node_to_type(node, default_type);
    std::erase_if(graph->types, [&](const auto &known) { return known.get() == type; });
}

// The result refers to the text inside a type, not to a copy, so it lasts no longer than that
// type.
static const std::wstring &text_of_type(const uifGraphNode *node, std::wstring uifGraphNodeType::*text) {
    const std::wstring &own = node->type->*text;
    return own.empty() ? node->graph->types.front().get()->*text : own;
}

const std::wstring &_uif_graph_get_node_prefix(const uifGraphNode *node) {
    return text_of_type(node, &uifGraphNodeType::prefix);
}

const std::wstring &_uif_graph_get_node_append(const uifGraphNode *node) {
    return text_of_type(node, &uifGraphNodeType::suffix);
}

const std::wstring &_uif_graph_get_node_helptext(const uifGraphNode *node) {
    return node->help_text.empty() ? text_of_type(node, &uifGraphNodeType::help_text) : node->help_text;
}
