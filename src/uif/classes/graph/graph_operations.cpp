/*
 * Adds, changes, questions and deletes the nodes, links and node types of a graph, and sets or
 * tells the attributes of the graph itself. Attribute lists are walked in the order given; an
 * attribute that an operation does not support brings a warning and the rest still count, while
 * those of the graph that are not known here go on to XpGraphModify or XpGraphInquire. Nothing is
 * drawn directly: a change sets its fields and then asks for a redraw or a new layout, which
 * batches and suspension hold back. A change of the current node can run code of the application,
 * so what was held before it must be checked again. Texts given as answers lie in static storage
 * and last until the next question of the same kind.
 */
#include "base/growable_array.h"
#include "uif/attribute_values.h"
#include "uif/classes/graph/graph_model.h"
#include "uif/graph_calls.h"
#include "uif/warning.h"
#include "uif/xp_graph.h"

#include <algorithm>
#include <span>
#include <unordered_map>
#include <utility>

// Lets a std::wstring be assigned from a null pointer, which would otherwise be undefined; null
// and "" mean the same from here on.
static const wchar_t *text_or_empty(const wchar_t *text) {
    return text ? text : L"";
}

static std::wstring wide_text(const uif_attr &attribute) {
    return text_or_empty(attr_value<const wchar_t *>(attribute));
}

// The hook comes first, so that whatever it keeps about the label is brought up to date before the
// node is drawn.
void _uif_graph_refresh_node(uifGraphNode *node) {
    node->graph->hooks.label_changed(node);
    _uif_graph_draw_node(node->graph, node);
}

// --- nodes ---

// Another current node may call the application, which may delete nodes or close the window. 0 when this one is gone.
static int change_current_and_keep(uifGraphTop *graph, uifGraphNode *current, const uifGraphNode *node) {
    const graph_watch is_open(graph);
    // The name is copied because the node may be gone after the call; below, its pointer is only
    // compared and never followed.
    const std::string name = node->name;
    _uif_graph_change_current_node(graph, current);
    // The watch is asked first, since the names can be searched only while the graph still exists.
    return is_open && _uif_graph_find_node(graph, name.c_str()) == node;
}

// Returns null for a missing, empty or taken name, and also when the application removes the new
// node as it becomes the current one. After null a caller can therefore not count on the graph
// being there. An unsupported attribute does not stop the creation. Attributes may be null if n is
// 0; n must not be negative.
uifGraphNode *_uif_graph_add_node(uifGraphTop *graph, const char *name, const wchar_t *label, const char *type,
                                  const uif_attr *attributes, int n) {
    if (!name || !*name) {
        uif_warning(warning_type::error, name ? "_uif_graph_add_node: Node name of zero length"
                                              : "_uif_graph_add_node: No name given for Node");
        return nullptr;
    }
    if (_uif_graph_find_node(graph, name)) {
        uif_warning(warning_type::error, "_uif_graph_add_node: Node named <%s> already exists", name);
        return nullptr;
    }
    // A type name that is not found is treated like no type at all: null goes to the allocation,
    // without a warning.
    uifGraphNode *const node =
        _uif_graph_alloc_node(graph, name, type ? _uif_graph_find_node_type(graph, type) : nullptr);
    node->label = text_or_empty(label);
    for (const uif_attr &given : std::span(attributes, n)) {
        switch (given.id) {
        case attribute::visible:
            node->is_visible = given.value != 0;
            break;
        case attribute::help_text:
            node->help_text = wide_text(given);
            break;
        case graph_attribute::selected:
            _uif_graph_select_node(graph, node, given.value != 0);
            break;
        case graph_attribute::user_data:
            // Stored without freeing anything, as a new node has no earlier user data;
            // _uif_graph_modify_node has to free the old value.
            node->user_data = given.value;
            break;
        case graph_attribute::expanded:
            uif_warning(warning_type::warning, "UIFgraphNodeExpand unsupported");
            break;
        default:
            uif_warning(warning_type::warning, "_uif_graph_add_node: Unsupported");
        }
    }
    if (node->is_visible) _uif_graph_geom_change(graph);
    // The first node of a graph becomes its current one. If there is a current node already, the
    // application is not called and the node is returned at once.
    return graph->current || change_current_and_keep(graph, node, node) ? node : nullptr;
}

// Makes the first parent current, or no node if there is none. On 0 neither the node nor the graph
// may be touched again, because the window may have been closed as well.
int _uif_graph_leave_node(uifGraphTop *graph, uifGraphNode *node) {
    const uifGraphNode *const before = graph->current;
    if (!change_current_and_keep(graph, _uif_graph_get_first_parent(node), node)) return 0;
    // If the current node is still the old one, the change did not take place. It is cleared by
    // force, so that the graph does not point to a node about to be released. A node that the
    // application has chosen meanwhile stays current.
    if (graph->current == before) graph->current = nullptr;
    return 1;
}

void _uif_graph_delete_link(uifGraphTop *graph, uifGraphLink *link) {
    // Kept now, because the link can't be read once it is released.
    uifGraphNode *const parent = link->parent;
    const int was_marked = _uif_graph_display_child_indication(graph, parent);
    _uif_graph_release_link(graph, link);
    // The mark is part of what the parent shows, so the parent is refreshed only when the mark
    // goes. If it loses one of two children and stays marked, nothing is done; if it loses the
    // last one, was_marked is 1 and the new answer 0, and it is refreshed.
    if (was_marked && !_uif_graph_display_child_indication(graph, parent)) _uif_graph_refresh_node(parent);
}

void _uif_graph_delete_node(uifGraphTop *graph, uifGraphNode *node) {
    // When leaving fails, the node has already been deleted or the graph closed, so there is
    // nothing left to do here.
    if (graph->current == node && !_uif_graph_leave_node(graph, node)) return;
    // Each deletion takes the first link out of the list, so the loop starts from the head again
    // instead of following a released link. The node can be released only once it has no links.
    while (node->first_link)
        _uif_graph_delete_link(graph, node->first_link);
    _uif_graph_release_node(graph, node);
}

// The user sees none of it, and neither does the application.
void _uif_graph_delete_all_nodes(uifGraphTop *graph) {
    // Remains set on return; drawing stays off until the graph is told to end the suspension.
    graph->is_suspended = true;
    // With no current node, _uif_graph_delete_node skips _uif_graph_leave_node, which would call
    // the application and could return before the node is released. The loop over the nodes below
    // relies on this to come to an end.
    graph->current = nullptr;
    while (uifGraphNode *node = graph->selected_nodes.first)
        _uif_graph_remove_node_select(graph, node);
    while (uifGraphNode *node = graph->nodes.first)
        _uif_graph_delete_node(graph, node);
}

static void set_expanded(uifGraphNode *node, bool expanded) {
    // std::exchange gives the old state, so setting the state the node already has asks for no new
    // layout.
    if (std::exchange(node->is_expanded, expanded) != expanded) _uif_graph_geom_change(node->graph);
}

void _uif_graph_expand_node(uifGraphNode *node) {
    if (node->is_expanded) return;
    // Asked before is_expanded is set, because the mark stands only behind collapsed nodes:
    // afterwards the answer would be no, and the hook would not hear that the label loses its
    // mark.
    if (_uif_graph_display_child_indication(node->graph, node)) node->graph->hooks.label_changed(node);
    node->is_expanded = true;
    // An invisible node is expanded all the same and the layout is asked for; only the redraw is
    // left out.
    if (node->is_visible)
        _uif_graph_set_node_redraw(node);
    else
        uif_warning(warning_type::warning, "_uif_graph_expand_node: expanding invisible Node %s", node->name.c_str());
    _uif_graph_geom_change(node->graph);
}

void _uif_graph_collapse_node(uifGraphNode *node) {
    if (!node->is_expanded) return;
    node->is_expanded = false;
    // Here the state is set first, the reverse of expanding, since the mark appears only once the
    // node counts as collapsed.
    if (_uif_graph_display_child_indication(node->graph, node)) node->graph->hooks.label_changed(node);
    if (node->is_visible) _uif_graph_set_node_redraw(node);
    _uif_graph_geom_change(node->graph);
}

void _uif_graph_set_node_visible(uifGraphNode *node, int visible) {
    // Any value but 0 means visible: 2 for a node that is already visible compares true with true
    // and changes nothing.
    if (node->is_visible == (visible != 0)) return;
    // Erased while the node still counts as visible; the flag changes only after that, and the
    // layout then closes or opens the gap.
    if (!visible) _uif_graph_erase_node_and_links(node->graph, node);
    node->is_visible = visible != 0;
    _uif_graph_geom_change(node->graph);
}

void _uif_graph_set_node_label(uifGraphNode *node, const wchar_t *label) {
    // Null or "" takes the label away, and the node shows its name again.
    node->label = text_or_empty(label);
    _uif_graph_refresh_node(node);
}

// Returns 0 and leaves the node as it is when the type is missing or unknown. The type it already
// has counts as success, but the node is not linked anew, so it keeps its place in the list of
// that type.
static int set_type(uifGraphNode *node, const char *name) {
    uifGraphNodeType *const type = name ? _uif_graph_find_node_type(node->graph, name) : nullptr;
    if (!type) {
        uif_warning(warning_type::warning, "_uif_graph_modify_node: NodeType <%s> unknown", name ? name : "");
        return 0;
    }
    if (type != node->type) {
        _uif_graph_link_node_to_type(node, type);
        // Prefix and suffix come from the type, so the text drawn may be another one now.
        _uif_graph_refresh_node(node);
    }
    return 1;
}

int _uif_graph_modify_node(uifGraphTop *graph, uifGraphNode *node, const uif_attr *attributes, int n) {
    // Holds the outcome of the last attribute that sets it, not of all together: an unknown type
    // followed by a label gives 1, the label followed by the unknown type gives 0. Help text, user
    // data, position, boxed and unsupported attributes leave it alone.
    int result = 1;
    for (const uif_attr &given : std::span(attributes, n)) {
        switch (given.id) {
        case attribute::label:
            _uif_graph_set_node_label(node, attr_value<const wchar_t *>(given));
            result = 1;
            break;
        case attribute::visible:
            _uif_graph_set_node_visible(node, given.value != 0);
            result = 1;
            break;
        case attribute::help_text:
            node->help_text = wide_text(given);
            break;
        case graph_attribute::expanded:
            set_expanded(node, given.value != 0);
            result = 1;
            break;
        case graph_attribute::selected:
            result = _uif_graph_select_node(graph, node, given.value != 0);
            break;
        case graph_attribute::type:
            result = set_type(node, attr_value<const char *>(given));
            break;
        case graph_attribute::position:
            uif_warning(warning_type::warning, "UIFgraphNodePosition unsupported");
            break;
        case graph_attribute::user_data:
            // The old value is given back before it is overwritten, as nothing else here holds it;
            // 0 stands for no user data.
            if (node->user_data) _uif_graph_free_node_user_data(graph, node);
            node->user_data = given.value;
            break;
        case graph_attribute::boxed:
            // The flag belongs to the whole graph although it is set through a node. The node is
            // refreshed only if the flag really changes.
            if (std::exchange(graph->boxes_nodes, given.value != 0) != (given.value != 0))
                _uif_graph_refresh_node(node);
            break;
        default:
            uif_warning(warning_type::warning, "_uif_graph_modify_node: Unsupported attribute %%x%x", given.id);
        }
    }
    return result;
}

// --- questions; each kind of text has a place of its own ---

namespace {
// Gives a copy that the caller must not free. The label of a second node overwrites that of the
// first, so whoever compares two must copy one; a question of another kind does not disturb it, as
// the elements of the map keep their place. Empty text is answered with null.
const wchar_t *answer_text(int kind, const std::wstring &text) {
    static std::unordered_map<int, std::wstring> answers;
    if (text.empty()) return nullptr;
    return (answers[kind] = text).c_str();
}

// Unlike answer_text, an empty name is answered with "" and not with null.
char *answer_name(int kind, const std::string &name) {
    static std::unordered_map<int, std::string> answers;
    return (answers[kind] = name).data();
}

char **answer_names(int kind, std::vector<std::string> names) {
    struct answer {
        std::vector<std::string> texts;
        std::vector<char *> pointers;
    };
    static std::unordered_map<int, answer> answers;
    answer &given = answers[kind];
    // The pointers are taken only after the strings have reached their final place, since moving a
    // short string can move its characters too. The array ends with null: the names a and b give
    // three entries, no names give one. The array from the last question of this kind is invalid
    // from here on.
    given.texts = std::move(names);
    given.pointers.clear();
    for (std::string &text : given.texts)
        given.pointers.push_back(text.data());
    given.pointers.push_back(nullptr);
    return given.pointers.data();
}

// Goes once through the node's list, which holds links to children and to parents alike. A child
// joined by two links is named twice; a link back to the node itself makes it both its own child
// and its own parent. A link without a name gives an empty string, so the positions still match
// the links.
std::vector<std::string> names_around(const uifGraphNode *node, int kind) {
    std::vector<std::string> names;
    for (uifGraphLink *link = node->first_link; link; link = next_link(link, node)) {
        if (kind == graph_attribute::links) names.push_back(link->text().name);
        if (kind == graph_attribute::children && link->parent == node) names.push_back(link->child->name);
        if (kind == graph_attribute::parents && link->child == node) names.push_back(link->parent->name);
    }
    return names;
}
} // namespace

int _uif_graph_inquire_node(const uifGraphNode *node, const uif_attr *attributes, int n) {
    for (const uif_attr &asked : std::span(attributes, n)) {
        switch (asked.id) {
        case attribute::label:
            // Answers only with the label that was set: null means that the node shows its name.
            attr_answer<const wchar_t *>(asked, answer_text(asked.id, node->label));
            break;
        case attribute::visible:
            attr_answer<int>(asked, node->is_visible);
            break;
        case attribute::help_text:
            attr_answer<const wchar_t *>(asked, answer_text(asked.id, _uif_graph_get_node_helptext(node)));
            break;
        case graph_attribute::expanded:
            attr_answer<int>(asked, node->is_expanded);
            break;
        case graph_attribute::selected:
            attr_answer<int>(asked, node->is_selected);
            break;
        case graph_attribute::child_count:
            attr_answer<int>(asked, node->child_links);
            break;
        case graph_attribute::parent_count:
            attr_answer<int>(asked, node->parent_links);
            break;
        case graph_attribute::link_count:
            // A link back to the node counts as child link and as parent link but is one link.
            // With one child, one parent and one such link the counts are 2, 2 and 1, which gives
            // 3.
            attr_answer<int>(asked, node->child_links + node->parent_links - node->self_links);
            break;
        case graph_attribute::children:
        case graph_attribute::parents:
        case graph_attribute::links:
            attr_answer<char **>(asked, answer_names(asked.id, names_around(node, asked.id)));
            break;
        case graph_attribute::type:
            attr_answer<char *>(asked, answer_name(asked.id, node->type->name));
            break;
        case graph_attribute::user_data:
            attr_answer<uif_word>(asked, node->user_data);
            break;
        case graph_attribute::position:
            uif_warning(warning_type::warning, "uif_graph_node_inquire: UIFgraphNodePosition unsupported");
            break;
        default:
            uif_warning(warning_type::warning, "uif_graph_node_inquire: Unsupported attribute %%x%x", asked.id);
        }
    }
    return 1;
}

// --- links ---

uifGraphLink *_uif_graph_add_link(uifGraphTop *graph, const char *name, const wchar_t *label, uifGraphNode *parent,
                                  uifGraphNode *child, const uif_attr *attributes, int n) {
    // Without a name every link from this parent to this child matches, so an unnamed link can be
    // added only where there is none yet. Parent and child must not be null.
    if (_uif_graph_find_link(parent, child, name)) {
        uif_warning(warning_type::error,
                    "_uif_graph_add_link: Link <%s> (Or one with no name) exists between nodes <%s> & <%s>",
                    name ? name : "Null", parent->name.c_str(), child->name.c_str());
        return nullptr;
    }
    uifGraphLink *const link = _uif_graph_alloc_link(graph, name ? name : "");
    // Texts are allocated only when there is something to store, so a plain link has none.
    if (label && *label) link->own_text().label = label;
    for (const uif_attr &given : std::span(attributes, n)) {
        switch (given.id) {
        case attribute::help_text:
            link->own_text().help_text = wide_text(given);
            break;
        case attribute::visible:
            uif_warning(warning_type::warning, "UIFvisibleAttr unsup");
            break;
        case graph_attribute::link_selected:
            uif_warning(warning_type::warning, "UIFgraphLinkState unsup");
            break;
        default:
            uif_warning(warning_type::warning, "_uif_graph_add_link: Unsupported");
        }
    }
    // Asked before the link is inserted, because the first child may be what brings the mark. A
    // new node starts collapsed, so its first child can change its text, and the parent must then
    // be refreshed.
    const int was_marked = _uif_graph_display_child_indication(graph, parent);
    _uif_graph_insert_link(link, parent, child);
    if (parent->is_visible && child->is_visible) _uif_graph_draw_link(graph, link);
    if (!was_marked && _uif_graph_display_child_indication(graph, parent)) _uif_graph_refresh_node(parent);
    return link;
}

void _uif_graph_set_link_visible(uifGraphLink *link, int visible) {
    if (link->is_visible == (visible != 0)) return;
    uifGraphTop *const graph = link->parent->graph;
    // Holds the drawing back until the function returns, when the flag has its new value. The link
    // must already stand between its nodes, as the graph is found through its parent.
    const graph_batch batch(graph);
    if (!visible) _uif_graph_erase_link(graph, link);
    link->is_visible = visible != 0;
    if (visible) _uif_graph_draw_link(graph, link);
}

// Goes into the depth with a stack of its own, so long chains do not use up the call stack. A node
// is added once its links are used up, after what was reached through it. With links from a to b,
// a to c and b to c, in that order, the result is c, b, a: c is reached through b and passed over
// when a comes to it.
std::vector<uifGraphNode *> _uif_graph_descendants(uifGraphNode *node) {
    struct visit {
        uifGraphNode *node;
        uifGraphLink *next;
    };
    std::vector<uifGraphNode *> found;
    std::vector<visit> open{{node, node->first_link}};
    node->is_visited = true;
    while (!open.empty()) {
        // These are references into the vector, which push_back may move. That is why next is
        // advanced before the push and neither is used after it.
        auto &[parent, next] = open.back();
        uifGraphLink *const link = next;
        if (!link) {
            found.push_back(parent);
            open.pop_back();
            continue;
        }
        next = next_link(link, parent);
        // The list also holds the links from the node's own parents, which are passed over. The
        // mark keeps a node with several parents from being found twice and ends the walk in a
        // cycle.
        if (link->parent != parent || link->child->is_visited) continue;
        link->child->is_visited = true;
        open.push_back({link->child, link->child->first_link});
    }
    // Every marked node has ended up in found, so this clears all marks; a mark left behind would
    // hide the node from the next walk.
    for (uifGraphNode *visited : found)
        visited->is_visited = false;
    return found;
}

// --- node types ---

uifGraphNodeType *_uif_graph_add_node_type(uifGraphTop *graph, const char *name, const uif_attr *attributes, int n) {
    if (!name) {
        uif_warning(warning_type::error, "_uif_graph_add_node_type: No name for node type");
        return nullptr;
    }
    uifGraphNodeType *type = _uif_graph_find_node_type(graph, name);
    // Only the default type, the first in the list, may be defined again; it then keeps those
    // texts for which no attribute is given.
    if (type && type != graph->types.front().get()) {
        uif_warning(warning_type::error, "_uif_graph_add_node_type: Node type of name <%s> already exists", name);
        return nullptr;
    }
    if (type)
        uif_warning(warning_type::message, "_uif_graph_add_node_type: Modifying default NodeType \"%s\"", name);
    else
        type = _uif_graph_alloc_node_type(graph, name);
    for (const uif_attr &given : std::span(attributes, n)) {
        if (given.id == attribute::help_text)
            type->help_text = wide_text(given);
        else if (given.id == graph_attribute::prefix)
            type->prefix = wide_text(given);
        else if (given.id == graph_attribute::suffix)
            type->suffix = wide_text(given);
        else
            uif_warning(warning_type::warning, "_uif_graph_add_node_type: Unsupported");
    }
    // Opened so that the nodes are drawn together at the end. Only the default type can have nodes
    // at this point; a new type has none yet.
    const graph_batch batch(graph);
    for (uifGraphNode *node : type->nodes)
        _uif_graph_refresh_node(node);
    return type;
}

// The first attribute of each is its name. The values belong to the component's attribute.
void process_ntype_creation(uifGraphTop *graph, uif_attr *const *definitions) {
    for (const uif_attr *definition : xar_elements(definitions)) {
        const std::span<const uif_attr> attributes = xar_elements(definition);
        // The first value is taken as the name whatever its id. A definition of name, prefix and
        // suffix passes on the last two with n = 2. An empty one is skipped, as it has no first
        // element to read, and a refused one does not keep the next from being tried.
        if (!attributes.empty())
            _uif_graph_add_node_type(graph, attr_value<const char *>(attributes[0]), attributes.data() + 1,
                                     static_cast<int>(attributes.size()) - 1);
    }
}

// --- the graph itself ---

static void suspend(uifGraphTop *graph, bool on) {
    if (on) {
        graph->is_suspended = true;
    } else if (std::exchange(graph->is_suspended, false)) {
        // The batch is empty on purpose: its end brings about the layout and drawing that waited.
        // The flag is cleared before, or the drawing would still count as deferred. Inside an
        // outer batch it goes on waiting for that one. If nothing was suspended, nothing happens.
        const graph_batch all_that_waited(graph);
    }
}

static int make_current(uifGraphTop *graph, const char *name) {
    if (uifGraphNode *node = _uif_graph_find_node(graph, name)) return _uif_graph_change_current_node(graph, node);
    uif_warning(warning_type::error, "Node <%s> does not exist - cannot be current Node", name ? name : "");
    return 0;
}

// What uif_set_selection_policy gives: the policies of lists.
static int set_list_policy(uifGraphTop *graph, int policy) {
    // These numbers are not those of graph_policy: 2 means none here, but single there. An unknown
    // one, such as 3, brings a warning and leaves the policy alone, yet counts as success.
    switch (policy) {
    case 0:
        return _uif_graph_set_selpol(graph, graph_policy::single);
    case 1:
    case 4:
        return _uif_graph_set_selpol(graph, graph_policy::multiple);
    case 2:
        return _uif_graph_set_selpol(graph, graph_policy::none);
    }
    uif_warning(warning_type::warning, "Unrecognised UIFselnPolicy option %d", policy);
    return 1;
}

int _uif_graph_modify(uifGraphTop *graph, const uif_attr *attributes, int n) {
    // Work still waiting from earlier calls is done first, before the new values take effect.
    _uif_graph_catch_up(graph);
    int result = 1;
    std::vector<uif_attr> others;
    for (const uif_attr &given : std::span(attributes, n)) {
        switch (given.id) {
        case graph_attribute::suspended:
            suspend(graph, given.value != 0);
            break;
        case attribute::increment_node_num:
            graph->node_increment = attr_value<int>(given);
            break;
        case attribute::initial_node_num:
        case attribute::initial_link_num:
        case attribute::increment_link_num:
            break; // memory grows as it is needed
        case graph_attribute::free_user_data:
            graph->free_user_data = attr_value<graph_user_data_fn>(given);
            break;
        case attribute::selection_policy:
            result = _uif_graph_set_selpol(graph, attr_value<int>(given));
            break;
        case attribute::set_selection_policy:
            result = set_list_policy(graph, attr_value<int>(given));
            break;
        case graph_attribute::current_node:
            result = make_current(graph, attr_value<const char *>(given));
            break;
        default:
            others.push_back(given);
        }
    }
    // The rest goes on in one call, in its own order but after everything handled above, even if
    // it stood before it in the list. Its result then replaces the one from here.
    return others.empty() ? result : XpGraphModify(graph, others.data(), static_cast<int>(others.size()));
}

int _uif_graph_inquire(uifGraphTop *graph, const uif_attr *attributes, int n) {
    std::vector<uif_attr> others;
    for (const uif_attr &asked : std::span(attributes, n)) {
        switch (asked.id) {
        case attribute::increment_node_num:
            attr_answer<int>(asked, graph->node_increment);
            break;
        case attribute::selection_policy:
            attr_answer<int>(asked, graph->policy);
            break;
        case graph_attribute::suspended:
            // True inside a batch as well, not only after the application has suspended the graph
            // itself.
            attr_answer<int>(asked, graph->is_suspended || graph->batch_depth != 0);
            break;
        case graph_attribute::current_node:
            // A copy of the name, so it can still be read after the node has been deleted; null if
            // no node is current.
            attr_answer<char *>(asked, graph->current ? answer_name(asked.id, graph->current->name) : nullptr);
            break;
        case attribute::scale_factor:
            uif_warning(warning_type::warning, "UIFgraphScaleFactor unsupported");
            break;
        case attribute::link_style:
            uif_warning(warning_type::warning, "UIFgraphLinkStyleAttr unsupported");
            break;
        case attribute::node_style:
            uif_warning(warning_type::warning, "UIFgraphNodeStyleAttr unsupported");
            break;
        case attribute::aspect_ratio:
            uif_warning(warning_type::warning, "UIFaspectRatioAttr unsupported");
            break;
        default:
            others.push_back(asked);
        }
    }
    if (others.empty()) return 1;
    // Only what is passed on may depend on places, so the waiting layout is not forced for the
    // questions answered above.
    _uif_graph_catch_up(graph);
    return XpGraphInquire(graph, others.data(), static_cast<int>(others.size()));
}
