/*
 * Carries out an application's calls on a tree, which names the window, the component, the nodes
 * and the columns by strings. A call first finds what is meant, with a message under its own name
 * if it isn't there, then translates node attributes into those of the graph beneath and lets
 * graph or tree functions do the work. The tree is a graph in which a link joins a node to its
 * parent, and tree->root is the node without one. Lists of names that are handed out belong to the
 * calls and last until the same call is made again.
 */
#include "uif/tree_calls.h"

#include "uif/attribute_values.h"
#include "uif/class_operations.h"
#include "uif/classes/tree/tree_model.h"
#include "uif/components.h"
#include "uif/graph_calls.h"
#include "uif/warning.h"

#include <algorithm>
#include <cwchar>
#include <span>
#include <utility>

static int status(bool is_done) {
    return is_done ? uif_done : uif_refused;
}

// --- finding what is meant, with a message of the call when it isn't there ---

static uifTreeData *find_tree(const char *call, const char *window, const char *component) {
    // A component that is missing and one that isn't a tree both end as null here, so one message
    // serves for both.
    uifTreeData *const tree = uif_tree_of(uif_get_component_of_entity(window, component, component_db::instances));
    if (!tree) uif_warning(warning_type::error, "%s on wrong/missing component (%s,%s)", call, window, component);
    return tree;
}

static uifGraphNode *find_node(const char *call, const uifTreeData *tree, const char *name,
                               int complaint = warning_type::error) {
    // A null tree gives a null node without a second message, since find_tree has already spoken.
    // Callers can therefore look up both in a row and test only the node.
    uifGraphNode *const node = tree ? _uif_graph_find_node(tree->graph, name) : nullptr;
    if (tree && !node) uif_warning(complaint, "%s: Node <%s> not found", call, name ? name : "Null");
    return node;
}

static uifTreeData *find_tree_with_columns(const char *call, const char *window, const char *component) {
    uifTreeData *const tree = find_tree(call, window, component);
    // A tree without the window for its columns gets a mere warning, but the answer is null and
    // the call is refused all the same.
    if (!tree || tree->has_attributes) return tree;
    uif_warning(warning_type::warning, "%s: No attribute window - Ignored", call);
    return nullptr;
}

static uifTreeData *find_tree_for_column(const char *call, const char *window, const char *component,
                                         const char *column) {
    // The name is checked before the tree is looked for, so a bad name is the only message even if
    // the component is missing, too.
    if (column && *column) return find_tree_with_columns(call, window, component);
    uif_warning(warning_type::error, column ? "%s: Illegal zero length column name" : "%s: Column name is NULL", call);
    return nullptr;
}

// --- attributes of nodes, as the graph has them ---

namespace {
// Bits, so that an attribute can be allowed for several uses: 2 and 4 together make 6.
enum use { for_add = 1, for_modify = 2, for_inquire = 4 };
struct translation {
    int in_tree, in_graph, uses;
};
// An attribute missing here, or without the bit of the use, is left out with a warning:
// child_count has only 4, and 4 & 2 is 0, so it can't be modified. Visible can only be asked for,
// because the tree decides it from parents and expansion. The label has no bit for adding, as
// uif_tree_node_add takes it as an argument.
constexpr translation translations[] = {
    {attribute::label, attribute::label, for_modify | for_inquire},
    {attribute::visible, attribute::visible, for_inquire},
    {attribute::help_text, attribute::help_text, for_add | for_modify | for_inquire},
    {tree_attribute::selected, graph_attribute::selected, for_add | for_modify | for_inquire},
    {tree_attribute::child_count, graph_attribute::child_count, for_inquire},
    {tree_attribute::children, graph_attribute::children, for_inquire},
    {tree_attribute::expanded, graph_attribute::expanded, for_inquire},
    {tree_attribute::node_type, graph_attribute::type, for_modify | for_inquire},
    {tree_attribute::user_data, graph_attribute::user_data, for_add | for_modify | for_inquire},
    {tree_attribute::boxed, graph_attribute::boxed, for_modify},
};

std::vector<uif_attr> translated(const char *call, use use, std::span<const uif_attr> attributes) {
    std::vector<uif_attr> result;
    // A copy, of which only the id is changed; the value, or the place for an answer, goes along
    // as it is.
    for (uif_attr given : attributes) {
        const auto known = std::ranges::find(translations, given.id, &translation::in_tree);
        if (known == std::end(translations) || !(known->uses & use)) {
            // The doubled percent sign prints one, so tree_attribute::parent, 326, shows as %x146.
            uif_warning(warning_type::warning, "%s: Unsupported attribute %%x%x", call, given.id);
            continue;
        }
        given.id = known->in_graph;
        result.push_back(given);
    }
    return result;
}
} // namespace

// --- nodes ---

int uif_tree_node_add(const char *window, const char *component, const char *name, const wchar_t *label,
                      const char *parent_name, const char *type, const uif_attr *attributes, int n) {
    constexpr char call[] = "uif_tree_node_add";
    uifTreeData *const tree = find_tree(call, window, component);
    if (!tree) return uif_refused;
    // No parent name means that the node is to be the root; a name that isn't found is refused
    // rather than taken for that.
    uifGraphNode *const parent = parent_name ? _uif_graph_find_node(tree->graph, parent_name) : nullptr;
    if (parent_name && !parent) {
        uif_warning(warning_type::error, "uif_tree_node_add: Parent Node <%s> not found", parent_name);
        return uif_refused;
    }
    if (!parent && tree->root) {
        uif_warning(warning_type::error, "uif_tree_node_add: Root Node already exists");
        return uif_refused;
    }
    // A new node shows only if the whole way up to the root is open. A root always shows.
    const bool is_visible =
        !parent || (parent->is_visible && parent->is_expanded && _uif_tree_node_ancestors_open(parent));
    std::vector<uif_attr> for_graph = translated(call, for_add, std::span(attributes, n));
    // A node that can't be seen must not become selected. The ids are the graph's by now, so it is
    // the graph's selected that has to be looked for.
    if (!is_visible)
        std::erase_if(for_graph, [](const uif_attr &given) { return given.id == graph_attribute::selected; });
    for_graph.insert(for_graph.begin(), attr(attribute::visible, is_visible));

    // Lives to the end of the function, so that the node and the link to its parent fall into one
    // batch.
    const graph_batch batch(tree->graph, _uif_graph_postpone_update);
    uifGraphNode *const node =
        _uif_graph_add_node(tree->graph, name, label, type, for_graph.data(), static_cast<int>(for_graph.size()));
    if (!node) return uif_refused;
    if (parent) return status(_uif_graph_add_link(tree->graph, nullptr, nullptr, parent, node, nullptr, 0));
    // Set only when the node exists, so that a failed call leaves the tree free for another root.
    tree->root = node;
    return uif_done;
}

int uif_tree_node_delete(const char *window, const char *component, const char *name) {
    constexpr char call[] = "uif_tree_node_delete";
    uifTreeData *const tree = find_tree(call, window, component);
    uifGraphNode *const node = find_node(call, tree, name);
    if (node) _uif_tree_delete_node(tree, node);
    return status(node);
}

int uif_tree_node_move(const char *window, const char *component, const char *name, const char *new_parent) {
    constexpr char call[] = "uif_tree_node_move";
    uifTreeData *const tree = find_tree(call, window, component);
    uifGraphNode *const node = find_node(call, tree, name);
    if (!node) return uif_refused;
    uifGraphNode *const parent = _uif_graph_find_node(tree->graph, new_parent);
    // The root is ruled out first; from here on the node has a parent and a link to it, on which
    // the steps below rely.
    const char *complaint = node == tree->root ? "uif_tree_node_move: Node <%s> is the root Node"
                            : !new_parent      ? "uif_tree_node_move: Parent is NULL"
                                               : nullptr;
    if (complaint) {
        // The text for a null parent has no place for the name, and the extra argument is ignored.
        uif_warning(warning_type::error, complaint, name);
        return uif_refused;
    }
    // A node can't go below its own descendant. With B below A, moving A under B would leave the
    // two hanging from each other, cut off from the root.
    if (!parent || _uif_tree_node_is_ancestor(node, parent)) {
        uif_warning(warning_type::error,
                    parent ? "uif_tree_node_move: New parent <%s> is descendant of Node <%s>"
                           : "uif_tree_node_move: New parent <%s> not found",
                    new_parent, name);
        return uif_refused;
    }
    const graph_batch batch(tree->graph, _uif_graph_postpone_update);
    // Sibling and old parent have to be asked for while the link still stands, since both change
    // once it is moved.
    const uifGraphNode *const next = _uif_graph_get_next_sibling(node);
    uifGraphNode *const old_parent = _uif_graph_get_first_parent(node);
    // The link isn't made anew: the same one is taken off the old parent and put under the new
    // one. It is erased first, while it still joins the old places.
    uifGraphLink *const link = _uif_graph_find_link(old_parent, node, nullptr);
    _uif_graph_erase_link(tree->graph, link);
    // Flag and queue have to agree. If the flag stayed set, the link would seem to wait in a queue
    // from which it has been taken.
    const bool is_queued = std::exchange(link->is_queued, false);
    if (is_queued) tree->graph->link_queue.remove(link);
    _uif_graph_unlink_link(link);
    _uif_graph_insert_link(link, parent, node);
    // Where the node comes to stand decides whether it is seen, whatever it was before.
    const bool shows = parent->is_visible && parent->is_expanded;
    // A node that goes out of sight is collapsed while it is still visible, so that nothing below
    // it stays behind on the screen.
    if (!shows && node->is_visible) _uif_tree_collapse_node(tree, node);
    _uif_graph_set_node_visible(node, shows);
    _uif_graph_set_link_redraw(link);
    if (next) _uif_tree_redraw_connector(next); // it reached up to this node
    // The mark for children may change at both ends: the old parent may have lost its last child,
    // the new one may have got its first.
    if (tree->graph->marks_children)
        for (uifGraphNode *changed : {old_parent, parent})
            _uif_graph_refresh_node(changed);
    _uif_graph_geom_change(tree->graph);
    return uif_done;
}

int uif_tree_node_modify(const char *window, const char *component, const char *name, const uif_attr *attributes,
                         int n) {
    constexpr char call[] = "uif_tree_node_modify";
    uifTreeData *const tree = find_tree(call, window, component);
    uifGraphNode *const node = find_node(call, tree, name);
    if (!node) return uif_refused;
    // What can't be modified is dropped with a warning, and the rest is still carried out.
    const std::vector<uif_attr> for_graph = translated(call, for_modify, std::span(attributes, n));
    const graph_batch batch(tree->graph, _uif_graph_postpone_update);
    return status(_uif_graph_modify_node(tree->graph, node, for_graph.data(), static_cast<int>(for_graph.size())));
}

int uif_tree_node_inquire(const char *window, const char *component, const char *name, const uif_attr *attributes,
                          int n) {
    constexpr char call[] = "uif_tree_node_inquire";
    const uifGraphNode *const node = find_node(call, find_tree(call, window, component), name, warning_type::warning);
    if (!node) return uif_refused;
    // Static, because the caller gets a pointer into it. The next inquiry for a parent overwrites
    // the text, so a caller who needs it longer has to copy it.
    static std::string parent_name;
    std::vector<uif_attr> others;
    for (const uif_attr &asked : std::span(attributes, n)) {
        // The graph has no such attribute, so it is answered here and kept out of the translation;
        // for the root the answer is null.
        if (asked.id != tree_attribute::parent) {
            others.push_back(asked);
            continue;
        }
        const uifGraphNode *const parent = _uif_graph_get_first_parent(node);
        parent_name = parent ? parent->name : "";
        attr_answer<char *>(asked, parent ? parent_name.data() : nullptr);
    }
    const std::vector<uif_attr> for_graph = translated(call, for_inquire, others);
    // With nothing left for the graph, the call has succeeded only if a parent was asked for. The
    // parent and one unsupported attribute give 1 < 2, which is done; the unsupported one alone
    // gives 1 < 1, which is refused.
    if (for_graph.empty()) return status(static_cast<int>(others.size()) < n);
    return status(_uif_graph_inquire_node(node, for_graph.data(), static_cast<int>(for_graph.size())));
}

// A node that exists but is hidden gets a warning and counts as not found, so it can be neither
// expanded nor collapsed.
static uifGraphNode *find_visible_node(const char *call, const uifTreeData *tree, const char *name) {
    uifGraphNode *const node = find_node(call, tree, name);
    if (!node || node->is_visible) return node;
    uif_warning(warning_type::warning, "%s: Node <%s> not visible", call, name);
    return nullptr;
}

int uif_tree_node_expand(const char *window, const char *component, const char *name, int all) {
    constexpr char call[] = "uif_tree_node_expand";
    uifTreeData *const tree = find_tree(call, window, component);
    uifGraphNode *const node = find_visible_node(call, tree, name);
    // With all set, even an expanded node is worked on, since there may be collapsed ones further
    // down. Without it, an expanded node is simply done.
    if (node && (all || !node->is_expanded)) _uif_tree_expand_node(tree, node, all);
    return status(node);
}

int uif_tree_node_collapse(const char *window, const char *component, const char *name) {
    constexpr char call[] = "uif_tree_node_collapse";
    uifTreeData *const tree = find_tree(call, window, component);
    uifGraphNode *const node = find_visible_node(call, tree, name);
    if (node && node->is_expanded) _uif_tree_collapse_node(tree, node);
    return status(node);
}

// --- selections and lists ---

static int uif_tree_select_visible_node(uifGraphTop *graph, uifGraphNode *node, int on) {
    // A hidden node is passed over and counts as done; only a visible one that the graph won't
    // select is refused.
    return !node->is_visible || _uif_graph_select_node(graph, node, on) ? uif_done : uif_refused;
}

template <class Nodes> static int select_visible_nodes(uifGraphTop *graph, const Nodes &nodes, int on) {
    // A list without nodes counts as done.
    int result = uif_done;
    for (uifGraphNode *node : nodes)
        result = uif_tree_select_visible_node(graph, node, on);
    return result;
}

static int select_named(const uifTreeData *tree, std::span<const char *const> names, int on) {
    int result = uif_done;
    for (const char *name : names) {
        // Null entries are skipped, but an unknown name ends the call. The nodes named before it
        // keep their new state.
        if (!name) continue;
        uifGraphNode *const node = _uif_graph_find_node(tree->graph, name);
        if (!node) {
            uif_warning(warning_type::error, "uif_tree_set_array_selected: Node <%s> not found", name);
            return uif_refused;
        }
        result = uif_tree_select_visible_node(tree->graph, node, on);
    }
    return result;
}

static uifGraphNodeType *find_type(const char *call, const uifTreeData *tree, const char *name) {
    uifGraphNodeType *const type = name ? _uif_graph_find_node_type(tree->graph, name) : nullptr;
    if (!type) uif_warning(warning_type::error, "%s: No node types with name %s", call, name ? name : "Null");
    return type;
}

int uif_tree_set_selected(const char *window, const char *component, const char *const *names, int which, int count,
                          int on) {
    const uifTreeData *const tree = find_tree("uif_tree_set_selected:", window, component);
    if (!tree) return uif_refused;
    const graph_batch batch(tree->graph);
    switch (which) {
    case tree_nodes::named:
        // A null array or a count of 0 or less becomes an empty list, which is done without any
        // change.
        return select_named(tree, {names, names && count > 0 ? static_cast<std::size_t>(count) : 0}, on);
    case tree_nodes::of_type: {
        // For a type only the first entry of names is read, as the name of the type; count plays
        // no part.
        const uifGraphNodeType *const type =
            find_type("uif_tree_set_node_type_selected", tree, names ? *names : nullptr);
        return type ? select_visible_nodes(tree->graph, type->nodes, on) : uif_refused;
    }
    case tree_nodes::all:
        // An empty tree only gives a warning; the empty list of nodes then counts as done.
        if (!tree->root) uif_warning(warning_type::warning, "uif_tree_set_tree_selected: tree has null root");
        return select_visible_nodes(tree->graph, tree->graph->nodes, on);
    }
    uif_warning(warning_type::error, "uif_tree_set_selected: Illegal flag identifying nodes for selection");
    return uif_refused;
}

// The names of the nodes that are wanted, in a list that belongs to the call.
namespace {
// The texts own the characters and names points into them, so texts must not change while the
// caller still uses the list.
struct name_list {
    std::vector<std::string> texts;
    std::vector<char *> names;

    int answer(char ***array, int *count) {
        // The texts have been filled anew since the last call, so the old pointers are worthless
        // and all of them are taken again.
        names.clear();
        for (std::string &text : texts)
            names.push_back(text.data());
        *count = static_cast<int>(names.size());
        // Added after the counting: three names give a count of 3 and an array of four pointers.
        names.push_back(nullptr);
        *array = names.data();
        return uif_done;
    }
};
} // namespace

int uif_tree_get_selections(const char *window, const char *component, char ***names, int *count) {
    // Each of the two calls has its own list, so asking for nodes of a type doesn't spoil the
    // selections fetched before.
    static name_list selected;
    const uifTreeData *const tree = find_tree("uif_tree_get_selections", window, component);
    if (!tree) return uif_refused;
    // Cleared only when the tree has been found; after a refused call the earlier list is still
    // good.
    selected.texts.clear();
    for (const uifGraphNode *node : tree->graph->selected_nodes)
        selected.texts.push_back(node->name);
    return selected.answer(names, count);
}

int uif_tree_get_nodes_of_type(const char *window, const char *component, const char *type_name, char ***names,
                               int *count) {
    static name_list found;
    const uifTreeData *const tree = find_tree("uif_tree_get_nodes_of_type:", window, component);
    const uifGraphNodeType *const type = tree ? find_type("uif_tree_get_nodes_of_type", tree, type_name) : nullptr;
    if (!type) return uif_refused;
    found.texts.clear();
    for (const uifGraphNode *node : type->nodes)
        found.texts.push_back(node->name);
    found.answer(names, count);
    // Without any node the caller gets a null array here, where uif_tree_get_selections gives an
    // array that holds just the closing null.
    if (*count == 0) *names = nullptr;
    return uif_done;
}

int uif_tree_enum_nodes(const char *window, const char *component, const char *name, graph_node_fn function,
                        uif_word data1, uif_word data2) {
    constexpr char call[] = "uif_tree_enum_nodes";
    const uifTreeData *const tree = find_tree(call, window, component);
    // A null name stands for the whole tree, so it must be kept apart from a name that isn't
    // found; the next line refuses only the latter.
    uifGraphNode *const node = name ? find_node(call, tree, name) : nullptr;
    if (!tree || (name && !node)) return uif_refused;
    std::vector<std::string> names; // the function may delete nodes
    if (node)
        for (const uifGraphNode *descendant : _uif_graph_descendants(node))
            names.push_back(descendant->name);
    else
        for (const uifGraphNode *any : tree->graph->nodes)
            names.push_back(any->name);
    const graph_watch is_open(tree->graph); // the function may close the window, too
    // The order of the tests matters. Once the window is closed the graph must not be touched, so
    // that comes first; then a node deleted in the meantime is skipped; only then is the function
    // called, and its 0 ends the loop.
    for (const std::string &next : names)
        if (is_open && _uif_graph_find_node(tree->graph, next.c_str()) &&
            !function(window, component, next.c_str(), data1, data2))
            break;
    // Also the answer when the function has stopped early or closed the window.
    return uif_done;
}

// --- the tree and its columns ---

int uif_tree_modify(const char *window, const char *component, const uif_attr *attributes, int n) {
    // Having nothing to change succeeds before the component is even looked for, so a wrong name
    // isn't reported then.
    if (n == 0) return 1;
    const uifTreeData *const tree = find_tree("uif_tree_modify", window, component);
    return status(tree &&
                  _uifTreeModify(tree->graph->component, tree->graph->widget, const_cast<uif_attr *>(attributes), n));
}

int uif_tree_inquire(const char *window, const char *component, const uif_attr *attributes, int n) {
    const uifTreeData *const tree = find_tree("uif_tree_inquire", window, component);
    return status(tree &&
                  _uifTreeInquire(tree->graph->component, tree->graph->widget, const_cast<uif_attr *>(attributes), n));
}

int uif_tree_create_attr_col(const char *window, const char *component, const char *column, const uif_attr *attributes,
                             int n) {
    uifTreeData *const tree = find_tree_for_column("uif_tree_create_attr_col", window, component, column);
    if (!tree) return uif_refused;
    // Begun only when the tree is known, since it needs the graph.
    const graph_batch batch(tree->graph);
    return status(_uif_tree_col_create(tree, column, attributes, n));
}

int uif_tree_modify_attr_col(const char *window, const char *component, const char *column, const uif_attr *attributes,
                             int n) {
    uifTreeData *const tree = find_tree_for_column("uif_tree_modify_attr_col", window, component, column);
    if (!tree) return uif_refused;
    const graph_batch batch(tree->graph);
    return status(_uif_tree_col_modify(tree, column, attributes, n));
}

int uif_tree_inquire_attr_col(const char *window, const char *component, const char *column, const uif_attr *attributes,
                              int n) {
    uifTreeData *const tree = find_tree_for_column("uif_tree_inquire_attr_col", window, component, column);
    return status(tree && _uif_tree_col_inquire(tree, column, attributes, n));
}

int uif_tree_set_attr_col_order(const char *window, const char *component, const char *const *columns) {
    uifTreeData *const tree = find_tree_with_columns("uif_tree_set_attr_col_order", window, component);
    if (!tree) return uif_refused;
    const graph_batch batch(tree->graph);
    return status(_uif_tree_col_order(tree, columns));
}

namespace {
// What find_cell has found so far. Without a tree both node and column stay null, so callers need
// to test only these two.
struct cell {
    uifTreeData *tree = nullptr;
    uifGraphNode *node = nullptr;
    const uifTreeColumn *column = nullptr;
};

cell find_cell(const char *call, const char *window, const char *component, const char *node, const char *column) {
    cell found{find_tree_with_columns(call, window, component)};
    if (!found.tree) return found;
    // Node and column are both looked up, but only one message comes: if both are missing, it is
    // the one about the node.
    found.node = _uif_graph_find_node(found.tree->graph, node);
    found.column = column ? _uif_tree_col_find(found.tree, column) : nullptr;
    if (!found.node)
        uif_warning(warning_type::error, "%s: Node <%s> does not exist", call, node ? node : "Null");
    else if (!found.column)
        uif_warning(warning_type::error, "%s: Column <%s> does not exist", call, column ? column : "Null");
    return found;
}
} // namespace

int uif_tree_set_node_display_attr(const char *window, const char *component, const char *node, const wchar_t *text,
                                   const char *column) {
    const cell cell = find_cell("uif_tree_set_node_display_attr", window, component, node, column);
    if (!cell.node || !cell.column) return uif_refused;
    _uif_tree_attr_string_set(cell.tree, cell.node, cell.column, text);
    return uif_done;
}

int uif_tree_get_node_display_attr(const char *window, const char *component, const char *node, const char *column,
                                   wchar_t *buffer, int length, int *copied) {
    const cell cell = find_cell("uif_tree_get_node_display_attr", window, component, node, column);
    if (!cell.node || !cell.column) return uif_refused;
    // A length of 1 would hold nothing but the closing null and is refused like a negative one.
    if (length < 0 || length == 1) {
        uif_warning(warning_type::error, "uif_tree_get_node_display_attr: Illegal buffer length %d", length);
        return uif_refused;
    }
    const std::wstring &text = _uif_tree_attr_string_get_by_col(cell.node, cell.column);
    const int whole = static_cast<int>(text.size());
    // A length of 0 means no limit: the buffer must then have room for the whole text and its
    // null. Otherwise one place is kept for the null, so 10 characters into a length of 8 give 7
    // and a warning that names 8 and 11; a length of 11 just fits.
    const int count = length == 0 ? whole : std::min(whole, length - 1);
    if (count < whole)
        uif_warning(warning_type::warning, "Buffer too short (%d) for entire attribute string and terminator (%d)",
                    length, whole + 1);
    std::wmemcpy(buffer, text.data(), static_cast<std::size_t>(count));
    buffer[count] = L'\0';
    // Counts the characters without the null. A shortened text is still answered with uif_done, so
    // this and the warning are the signs of it.
    if (copied) *copied = count;
    return uif_done;
}

// --- calls of older applications, which print nothing any more ---

void uif_tree_dump_top(const char *window, const char *component, uif_word, uif_word) {
    // Only the lookup is left, so a wrong window or component still gets its message.
    find_tree("uif_tree_dump_top", window, component);
}

void uif_tree_dump_nodes(const char *window, const char *component, uif_word, uif_word) {
    find_tree("uif_tree_dump_nodes", window, component);
}

void uif_tree_dump_all(const char *window, const char *component, uif_word, uif_word) {
    find_tree("uif_tree_dump_all", window, component);
}
