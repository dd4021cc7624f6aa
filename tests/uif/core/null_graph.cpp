// The widget of graphs without a screen: every character of a node is 8 pixels wide.
#include "uif/classes/graph/graph_model.h"
#include "uif/xp_graph.h"
#include "uif/xp_tree.h"

#include "uif/xp_classes.h"

// An ordinary form takes the place of the drawing area; the graph itself is not touched.
Widget XpGraphCreate(Widget parent, const char *name, uif_component *component, uifGraphTop *, uif_attr *attributes,
                     int n) {
    return XpCreateForm(parent, name, component, attributes, n);
}
// Stores no attribute, so XpGraphInquire has nothing to answer and leaves what it is asked as it
// came.
int XpGraphModify(uifGraphTop *, const uif_attr *, int) {
    return 1;
}
int XpGraphInquire(uifGraphTop *, const uif_attr *, int) {
    return 0;
}
int XpGraphManage(Widget widget) {
    return Xp_standard_manage(widget, nullptr);
}
int XpGraphUnManage(Widget widget) {
    return Xp_standard_unmanage(widget, nullptr);
}
int XpGraphDestroy(Widget widget) {
    return Xp_standard_destroy(widget, nullptr);
}
// Fixed sizes keep computed layouts independent of fonts.
void XpGraphGetMetrics(uifGraphTop *graph) {
    graph->node_width = graph->node_height = 20;
}
int XpGraphGetNodeWidth(const uifGraphNode *node) {
    // A node without a label is as wide as its name: the name "root" gives 8 * 4 = 32, and the
    // label "ab" on the same node would give 16.
    return 8 * static_cast<int>(node->label.empty() ? node->name.size() : node->label.size());
}
void XpGraphDrawNode(const uifGraphNode *) {}
void XpGraphEraseNode(const uifGraphNode *) {}
void XpGraphDrawLink(const uifGraphTop *, const xp_point *, int, int) {}
void XpGraphSetScrollbars(const uifGraphTop *) {}
void XpGraphShift(uifGraphTop *, int, int) {}
void XpGraphExposeAll(uifGraphTop *) {}

int XpTreeCreateAttributeWindow(uifTreeData *) {
    return 1;
}
void XpTreeDrawAttributes(const uifGraphNode *) {}
void XpTreeEraseAttributes(const uifGraphNode *) {}
void XpTreeShift(uifTreeData *, int, int) {}
void XpTreeSetScrollbar(const uifTreeData *) {}
void XpTreeExposeAll(uifTreeData *) {}
