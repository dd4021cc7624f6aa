/*
 * Carries out the application's calls on graphs, which name a window, a component, nodes and links
 * by text. Each call first turns these names into objects of the graph model; a failed search
 * prints a warning with the name of the call and leads to uif_refused. Changes then go to the
 * model functions, some of them inside a batch that lasts until the call returns. Lists of
 * selections are kept in static storage, so the caller gets pointers that the next call of the
 * same kind replaces. Enumerations work on copied names and look each one up again before use.
 */
#include "uif/graph_calls.h"

#include "uif/attribute_values.h"
#include "uif/class_data.h"
#include "uif/classes/graph/graph_model.h"
#include "uif/components.h"
#include "uif/warning.h"

#include <cstring>
#include <span>

constexpr std::size_t longest_name = 255;

// --- finding what is meant, with a message of the call when it isn't there ---

static uifGraphTop *find_graph(const char *call, const char *window, const char *component) {
    // A component of another class is treated like a missing one, since its class data would not
    // be a uifGraphTop.
    uif_component *const found = uif_get_component_of_entity(window, component, component_db::instances);
    uifGraphTop *const graph =
        found && found->class_id == component_class::graph ? class_data_of<uifGraphTop>(found) : nullptr;
    if (!graph) uif_warning(warning_type::error, "%s on wrong/missing component (%s,%s)", call, window, component);
    return graph;
}

// A null graph gives null without a message, because find_graph has already complained. Callers
// can thus chain the searches and test only the last result.
static uifGraphNode *find_node(const char *call, const char *which, uifGraphTop *graph, const char *name,
                               int complaint = warning_type::error) {
    uifGraphNode *const node = graph ? _uif_graph_find_node(graph, name) : nullptr;
    if (graph && !node) uif_warning(complaint, "%s: %sNode <%s> not found", call, which, name ? name : "Null");
    return node;
}

// Stops at the first thing missing, so a wrong parent gives one message and not three. The link
// must run from this parent to this child; the reverse direction is another link.
static uifGraphLink *find_link(const char *call, uifGraphTop *graph, const char *name, const char *parent_name,
                               const char *child_name) {
    uifGraphNode *const parent = find_node(call, "Parent ", graph, parent_name);
    uifGraphNode *const child = parent ? find_node(call, "Child ", graph, child_name) : nullptr;
    uifGraphLink *const link = child ? _uif_graph_find_link(parent, child, name) : nullptr;
    if (child && !link)
        uif_warning(warning_type::error, "%s: Link <%s> not found between nodes <%s> & <%s>", call,
                    name ? name : "Null", parent_name, child_name);
    return link;
}

// No attribute changes how something is deleted.
static void refuse_attributes(const char *call, int expected, const char *complaint,
                              std::span<const uif_attr> attributes) {
    // Only warns: the deletion goes on whatever was given. The id is printed in hex after a
    // literal %x, so 374 given to uif_graph_node_delete appears as %x176.
    for (const uif_attr &given : attributes)
        if (given.id == expected)
            uif_warning(warning_type::warning, complaint);
        else
            uif_warning(warning_type::warning, "%s: Unsupported attribute %%x%x", call, given.id);
}

// --- nodes ---

int uif_graph_node_add(const char *window, const char *component, const char *name, const wchar_t *label,
                       const char *type, const uif_attr *attributes, int n) {
    // 255 characters pass and 256 are refused, before the graph is even looked for. A null name
    // counts as length 0 and goes on to _uif_graph_add_node.
    if (const std::size_t length = name ? std::strlen(name) : 0; length > longest_name) {
        uif_warning(warning_type::error, "uif_graph_node_add: Node name too long (Len=%d, Max=%d)",
                    static_cast<int>(length), static_cast<int>(longest_name));
        return uif_refused;
    }
    uifGraphTop *const graph = find_graph("uif_graph_node_add", window, component);
    if (!graph) return uif_refused;
    // Lives until the function returns, so the whole addition falls within the batch. It comes
    // after the check because it needs a graph.
    const graph_batch batch(graph, _uif_graph_postpone_update);
    return _uif_graph_add_node(graph, name, label, type, attributes, n) ? uif_done : uif_refused;
}

int uif_graph_node_delete(const char *window, const char *component, const char *name, const uif_attr *attributes,
                          int n) {
    constexpr char call[] = "uif_graph_node_delete";
    uifGraphTop *const graph = find_graph(call, window, component);
    uifGraphNode *const node = find_node(call, "", graph, name, warning_type::warning);
    if (!node) return uif_refused;
    refuse_attributes(call, graph_attribute::delete_offspring, "UIFgraphDeleteOffspring unsupported",
                      std::span(attributes, n));
    // Opened only once the node is known, so a refused call starts no batch.
    const graph_batch batch(graph, _uif_graph_postpone_update);
    _uif_graph_delete_node(graph, node);
    return uif_done;
}

int uif_graph_node_modify(const char *window, const char *component, const char *name, const uif_attr *attributes,
                          int n) {
    constexpr char call[] = "uif_graph_node_modify";
    uifGraphTop *const graph = find_graph(call, window, component);
    uifGraphNode *const node = find_node(call, "", graph, name);
    if (!node) return uif_refused;
    const graph_batch batch(graph, _uif_graph_postpone_update);
    return _uif_graph_modify_node(graph, node, attributes, n) ? uif_done : uif_refused;
}

int uif_graph_node_inquire(const char *window, const char *component, const char *name, const uif_attr *attributes,
                           int n) {
    constexpr char call[] = "uif_graph_node_inquire";
    // The graph may be null here; find_node passes that on quietly, and one test of the node
    // covers both searches.
    const uifGraphNode *const node = find_node(call, "", find_graph(call, window, component), name);
    return node && _uif_graph_inquire_node(node, attributes, n) ? uif_done : uif_refused;
}

// --- links ---

int uif_graph_link_add(const char *window, const char *component, const char *name, const wchar_t *label,
                       const char *parent_name, const char *child_name, const uif_attr *attributes, int n) {
    constexpr char call[] = "uif_graph_link_add";
    uifGraphTop *const graph = find_graph(call, window, component);
    uifGraphNode *const parent = find_node(call, "Parent ", graph, parent_name);
    // The child is looked for only if the parent exists, which keeps it to one message for each
    // failed call.
    uifGraphNode *const child = parent ? find_node(call, "Child ", graph, child_name) : nullptr;
    return child && _uif_graph_add_link(graph, name, label, parent, child, attributes, n) ? uif_done : uif_refused;
}

int uif_graph_link_delete(const char *window, const char *component, const char *name, const char *parent,
                          const char *child, const uif_attr *attributes, int n) {
    constexpr char call[] = "uif_graph_link_delete";
    uifGraphTop *const graph = find_graph(call, window, component);
    uifGraphLink *const link = find_link(call, graph, name, parent, child);
    if (!link) return uif_refused;
    refuse_attributes(call, graph_attribute::delete_all_links, "UIFgraphDeleteAllLinks unsupported",
                      std::span(attributes, n));
    const graph_batch batch(graph);
    _uif_graph_delete_link(graph, link);
    return uif_done;
}

int uif_graph_link_modify(const char *window, const char *component, const char *name, const char *parent,
                          const char *child, const uif_attr *attributes, int n) {
    constexpr char call[] = "uif_graph_link_modify";
    uifGraphTop *const graph = find_graph(call, window, component);
    uifGraphLink *const link = find_link(call, graph, name, parent, child);
    if (!link) return uif_refused;
    // The last supported attribute decides the result. With link selection disabled, a label
    // followed by link_selected gives uif_refused although the label has changed; in the reverse
    // order the answer is uif_done. Without any supported attribute it stays uif_refused.
    int result = uif_refused;
    for (const uif_attr &given : std::span(attributes, n)) {
        switch (given.id) {
        case attribute::label: {
            const auto label = attr_value<const wchar_t *>(given);
            // A null label means an empty one; a std::wstring can't be assigned from a null
            // pointer.
            link->own_text().label = label ? label : L"";
            _uif_graph_draw_link(graph, link);
            result = uif_done;
            break;
        }
        case attribute::visible:
            _uif_graph_set_link_visible(link, given.value != 0);
            result = uif_done;
            break;
        case graph_attribute::link_selected:
            result = graph->selects_links ? uif_done : uif_refused;
            if (graph->selects_links)
                _uif_graph_select_link(graph, link, given.value != 0);
            else
                uif_warning(warning_type::error, "uif_graph_link_modify: Link selection disabled");
            break;
        case attribute::help_text:
            uif_warning(warning_type::warning, "UIFhelpTextAttr unsupported");
            break;
        default:
            uif_warning(warning_type::warning, "uif_graph_link_modify: Unsupported attribute %%x%x", given.id);
        }
    }
    return result;
}

int uif_graph_link_inquire(const char *window, const char *component, const char *name, const char *parent,
                           const char *child, const uif_attr *attributes, int n) {
    constexpr char call[] = "uif_graph_link_inquire";
    uifGraphTop *const graph = find_graph(call, window, component);
    const uifGraphLink *const link = find_link(call, graph, name, parent, child);
    if (!link) return uif_refused;
    // Static because the caller receives a pointer into it. The next inquiry of a link's label
    // overwrites it, whichever graph that link is in.
    static std::wstring label;
    int result = uif_done;
    for (const uif_attr &asked : std::span(attributes, n)) {
        switch (asked.id) {
        case attribute::label:
            label = link->text().label;
            // An empty label is answered as null, the counterpart of null being accepted when the
            // label is set.
            attr_answer<const wchar_t *>(asked, label.empty() ? nullptr : label.c_str());
            break;
        case attribute::visible:
            attr_answer<int>(asked, link->is_visible);
            break;
        case graph_attribute::link_selected:
            if (graph->selects_links) {
                attr_answer<int>(asked, link->is_selected);
            } else {
                uif_warning(warning_type::error, "uif_graph_link_inquire: Link selection disabled");
                // The loop goes on, so attributes after this one are still answered although the
                // call reports uif_refused.
                result = uif_refused;
            }
            break;
        default:
            uif_warning(warning_type::warning, "uif_graph_link_inquire: Unsupported attribute %%x%x", asked.id);
        }
    }
    return result;
}

// --- selections ---

namespace {
// Holds the texts together with the array of pointers to them that the application receives; the
// pointers are good only while texts stays unchanged.
struct name_list {
    std::vector<std::string> texts;
    std::vector<char *> names;

    // Call it after the last text has been added, because a growing vector moves its strings and
    // leaves older pointers dangling. Two texts give three pointers, the last one null.
    char **pointers() {
        names.clear();
        for (std::string &text : texts)
            names.push_back(text.data());
        names.push_back(nullptr);
        return names.data();
    }
};
} // namespace

int uif_graph_get_node_selections(const char *window, const char *component, char ***names, int *count) {
    // Owned here and not to be freed by the caller. It lasts until the next successful call, for
    // any graph; a refused call leaves it and the caller's variables alone.
    static name_list selected;
    const uifGraphTop *const graph = find_graph("uif_graph_get_node_selections", window, component);
    if (!graph) return uif_refused;
    selected.texts.clear();
    for (const uifGraphNode *node : graph->selected_nodes)
        selected.texts.push_back(node->name);
    *names = selected.pointers();
    *count = graph->selected_nodes.count;
    return uif_done;
}

// Gives three names for each link: its own, its parent's and its child's. The count is that of
// links, so 2 links come as count 2 with 6 names and a null. A link without a name appears as an
// empty string.
int uif_graph_get_link_selections(const char *window, const char *component, char ***names, int *count) {
    static name_list selected;
    const uifGraphTop *const graph = find_graph("uif_graph_get_link_selections", window, component);
    if (!graph) return uif_refused;
    selected.texts.clear();
    for (const uifGraphLink *link : graph->selected_links)
        for (const std::string &name : {link->text().name, link->parent->name, link->child->name})
            selected.texts.push_back(name);
    *names = selected.pointers();
    *count = graph->selected_links.count;
    return uif_done;
}

// --- enumerations: over copies of the names, for the function may delete what comes next, or the graph ---

int uif_graph_enum_nodes(const char *window, const char *component, const char *name, graph_node_fn function,
                         uif_word data1, uif_word data2, const uif_attr *attributes, int n) {
    constexpr char call[] = "uif_graph_enum_nodes";
    uifGraphTop *const graph = find_graph(call, window, component);
    if (!graph) return uif_refused;
    // A null name is allowed and means all nodes; only a name that isn't found is refused.
    uifGraphNode *const node = name ? find_node(call, "", graph, name) : nullptr;
    if (name && !node) return uif_refused;
    bool descendants = false;
    for (const uif_attr &given : std::span(attributes, n)) {
        if (given.id == graph_attribute::descendants)
            descendants = true;
        else
            uif_warning(warning_type::warning, "uif_graph_enum_nodes: Unsupported attribute %%x%x", given.id);
    }
    // The two must go together: a name with descendants, or neither. A name alone gives false !=
    // true and is refused, as is descendants without a name, true != false.
    if (descendants != (node != nullptr)) {
        uif_warning(warning_type::error,
                    node ? "uif_graph_enum_nodes: unsupported combination of parameters: Node name not NULL but "
                           "UIFgraphProcessDescendants not specified"
                         : "uif_graph_enum_nodes: unsupported combination of parameters: Node name NULL but "
                           "UIFgraphProcessDescendants specified");
        return uif_refused;
    }
    std::vector<std::string> names;
    if (node)
        for (const uifGraphNode *descendant : _uif_graph_descendants(node))
            names.push_back(descendant->name);
    else
        for (const uifGraphNode *any : graph->nodes)
            names.push_back(any->name);
    // Tells whether the graph still exists after the application's function has run, which may
    // have closed the window.
    const graph_watch is_open(graph);
    for (const std::string &next : names)
        if (is_open && _uif_graph_find_node(graph, next.c_str()) &&
            !function(window, component, next.c_str(), data1, data2))
            break;
    return uif_done;
}

namespace {
struct link_names {
    std::string name, parent, child;
};

// Adds the links of one node in the wanted directions. A node's links are chained together whether
// it is parent or child, so next_link needs the node to know which chain to follow.
void add_links(const uifGraphNode *node, bool to_children, bool to_parents, std::vector<link_names> &links) {
    for (uifGraphLink *link = node->first_link; link; link = next_link(link, node))
        if ((to_children && link->parent == node) || (to_parents && link->child == node))
            links.push_back({link->text().name, link->parent->name, link->child->name});
}
} // namespace

int uif_graph_enum_links(const char *window, const char *component, const char *name, graph_link_fn function,
                         uif_word data1, uif_word data2, const uif_attr *attributes, int n) {
    constexpr char call[] = "uif_graph_enum_links";
    uifGraphTop *const graph = find_graph(call, window, component);
    if (!graph) return uif_refused;
    const uifGraphNode *const node = name ? find_node(call, "", graph, name) : nullptr;
    if (name && !node) return uif_refused;
    bool to_children = false, to_parents = false;
    for (const uif_attr &given : std::span(attributes, n)) {
        if (given.id == graph_attribute::child_links)
            to_children = true;
        else if (given.id == graph_attribute::parent_links)
            to_parents = true;
        else
            uif_warning(warning_type::warning, "uif_graph_enum_links: Unsupported attribute %%x%x", given.id);
    }
    // Directions are relative to a node, so they make no sense for the whole graph. If both were
    // given, the message names the child links.
    if (!node && (to_children || to_parents)) {
        uif_warning(warning_type::error,
                    "uif_graph_enum_links: unsupported combination of parameters: Node name NULL but %s specified",
                    to_children ? "UIFgraphProcessChildLinks" : "UIFgraphProcessParentLinks");
        return uif_refused;
    }
    std::vector<link_names> links;
    // With neither direction given both become true. With child_links alone, the first is true and
    // the second is false || !true, so only links to children are taken.
    if (node)
        add_links(node, to_children || !to_parents, to_parents || !to_children, links);
    else
        for (const uifGraphNode *any : graph->nodes)
            add_links(any, true, false, links);
    const graph_watch is_open(graph);
    // The names refer to the copies in links, so they stay valid for the function even if it
    // deletes the link they came from.
    for (const auto &[link, parent, child] : links) {
        if (!is_open) break;
        uifGraphNode *const from = _uif_graph_find_node(graph, parent.c_str());
        uifGraphNode *const to = _uif_graph_find_node(graph, child.c_str());
        // Both ends must be found before the link can be searched for between them. A link deleted
        // meanwhile is skipped, not an error. An empty name is passed as null, here and to the
        // function.
        if (!from || !to || !_uif_graph_find_link(from, to, link.empty() ? nullptr : link.c_str())) continue;
        if (!function(window, component, link.empty() ? nullptr : link.c_str(), parent.c_str(), child.c_str(), data1,
                      data2))
            break;
    }
    return uif_done;
}

// --- the graph ---

int uif_graph_modify(const char *window, const char *component, const uif_attr *attributes, int n) {
    uifGraphTop *const graph = find_graph("uif_graph_modify", window, component);
    // A missing graph and a refusal by the model give the same uif_refused; only the first has
    // printed its warning here.
    return graph && _uif_graph_modify(graph, attributes, n) ? uif_done : uif_refused;
}

int uif_graph_inquire(const char *window, const char *component, const uif_attr *attributes, int n) {
    uifGraphTop *const graph = find_graph("uif_graph_inquire", window, component);
    return graph && _uif_graph_inquire(graph, attributes, n) ? uif_done : uif_refused;
}

// --- calls of older applications, which print nothing any more ---

void uif_graph_dump_all(const char *window, const char *component, uif_word, uif_word) {
    // The search remains for its warning: a wrong or missing component is still reported, here and
    // in the calls below.
    find_graph("uif_graph_dump_all", window, component);
}

void uif_graph_dump_top(const char *window, const char *component, uif_word, uif_word) {
    find_graph("uif_graph_dump_top", window, component);
}

void uif_graph_dump_hash(const char *window, const char *component, uif_word, uif_word) {
    find_graph("uif_graph_dump_hash", window, component);
}

void uif_graph_dump_nodes(const char *window, const char *component, uif_word, uif_word) {
    find_graph("uif_graph_dump_nodes", window, component);
}

void uif_graph_dump_memory_blocks(const char *window, const char *component, uif_word, uif_word) {
    find_graph("uif_graph_dump_memory_blocks", window, component);
}
