// Trees: graphs in which every node but the root has one parent, shown as an outline with a row for each node. Beside
// it there may be an attribute window, in which each row goes on with a text for every column.
#pragma once
#include "uif/class_data.h"
#include "uif/classes/graph/graph_model.h"

struct uifTreeColumn {
    std::string name;
    std::wstring title;
    int width = 10; // in characters
    int justification = justification::center;
    bool is_visible = true;
};

struct uifTreeNode {
    struct text {
        const uifTreeColumn *column;
        std::wstring text;
    };
    std::vector<text> texts;
};

namespace scrollbar_place {
enum : int { left = 1, right = 2, center = 3 }; // of the vertical one; center is between the tree and the attributes
}

struct uifTreeData {
    uifGraphTop *graph = nullptr;
    uifGraphNode *root = nullptr;
    record_pool<uifTreeNode> node_records; // only nodes with texts have one

    // New columns begin like the default one, which doesn't show.
    uifTreeColumn default_column{"Default", L"", 10, justification::center, false};
    std::vector<std::unique_ptr<uifTreeColumn>> columns; // in the order in which they show

    graph_axis attributes; // the horizontal direction of the attribute window
    int scrollbar = scrollbar_place::right;
    int sash_percent = 50;
    int gap = 0;    // in both directions
    int indent = 0; // of children; below 1 they begin behind the widest label beside their parent's
    bool has_attributes = false;
    bool rows_changed = false; // the attribute window is drawn anew at the end of the batch
};

// --- tree_class.cpp ---

uifTreeData *uif_tree_of(uif_component *component); // null for another component

// --- tree_layout.cpp ---

int _uif_tree_set_root_position(uifTreeData *tree, int position);
void _uif_tree_set_link_style(uifTreeData *tree, int style);
void _uif_tree_redraw_connector(const uifGraphNode *node); // from a node to its parent

// --- tree_operations.cpp ---

void _uif_tree_delete_node(uifTreeData *tree, uifGraphNode *node); // with all below it
void _uif_tree_expand_node(uifTreeData *tree, uifGraphNode *node, int all);
void _uif_tree_collapse_node(uifTreeData *tree, uifGraphNode *node);
int _uif_tree_node_is_ancestor(const uifGraphNode *a, const uifGraphNode *b); // also for a node itself
int _uif_tree_node_ancestors_open(const uifGraphNode *node);
void _uif_tree_end_batch_update(uifTreeData *tree);

int _uif_tree_process_h_scroll(uifTreeData *tree, int distance); // of the attribute window
void _uif_tree_update_scrollbar(uifTreeData *tree);
void _uif_tree_process_expose_action(uifTreeData *tree, int y1, int y2); // draws the rows between these places

// --- columns and texts; tree_columns.cpp ---

int _uif_tree_col_create(uifTreeData *tree, const char *name, const uif_attr *attributes, int n);
int _uif_tree_col_modify(uifTreeData *tree, const char *name, const uif_attr *attributes, int n);
int _uif_tree_col_inquire(uifTreeData *tree, const char *name, const uif_attr *attributes, int n);
int _uif_tree_col_delete(uifTreeData *tree, const char *name);
int _uif_tree_col_order(uifTreeData *tree, const char *const *names); // these first, ended by a null
uifTreeColumn *_uif_tree_col_find(uifTreeData *tree, std::string_view name);
void process_treecol_creation(uifTreeData *tree, uif_attr *const *definitions); // of attribute::tree_column
void _uif_tree_attr_string_set(uifTreeData *tree, uifGraphNode *node, const uifTreeColumn *column, const wchar_t *text);
const std::wstring &_uif_tree_attr_string_get_by_col(const uifGraphNode *node, const uifTreeColumn *column);
