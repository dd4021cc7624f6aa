/*
 * Paints the nodes, links and frames of a graph into its drawing area and moves the picture when
 * it scrolls. Nodes are kept in graph coordinates, and taking off the origins of the two axes
 * gives places in the window. Drawing first asks drawable(), which refuses until the area has been
 * exposed. The shared pen rests at the foreground colour with solid lines, and whoever changes it
 * must put it back. Scrolling copies what stays in view and sends only the uncovered strips
 * through the expose action.
 */
#include "uif/xp/graph/graph_widget.h"

#include "base/text_conversions.h"
#include "uif/xp_drawing.h"
#include "uif/xp_tree.h"

#include <algorithm>
#include <cstdlib>

constexpr int text_margin = 3; // around the text of a node

// --- texts ---

static xp_string text_of(const uifGraphNode *node) {
    // Measuring and drawing both take their text from here, so the width of a node fits what is
    // drawn in it.
    std::wstring text = node->label.empty() ? to_wide(node->name.c_str()) : node->label;
    text = _uif_graph_get_node_prefix(node) + text + _uif_graph_get_node_append(node);
    if (_uif_graph_display_child_indication(node->graph, node)) text += node->graph->children_mark;
    return wstrtoXpString(text.c_str());
}

// Without fonts, 10 by 15 characters give nodes of 26 by 21: two characters and a margin on both
// sides, one line and the same margins. A character width of 6 would give 18, which is raised to
// 20.
void XpGraphGetMetrics(uifGraphTop *graph) {
    const xp_graph *const own = xp_graph_of(graph);
    constexpr unsigned short usual_width = 10, usual_height = 15;
    unsigned short width = usual_width, height = usual_height;
    if (own && own->fonts) XpGetFontDims(own->fonts, &width, &height);
    graph->char_width = width;
    graph->char_height = height;
    constexpr int smallest_width = 20, smallest_height = 5;
    graph->node_width = std::max(2 * width + 2 * text_margin, smallest_width);
    graph->node_height = std::max(height + 2 * text_margin, smallest_height);
}

// Includes prefix, appendix and children mark, so a change to one of them changes the result.
// Without fonts it is 30 + 6 = 36.
int XpGraphGetNodeWidth(const uifGraphNode *node) {
    const xp_graph *const own = xp_graph_of(node->graph);
    const int text_width = own && own->fonts ? XmStringWidth(own->fonts, text_of(node).get()) : 30;
    return text_width + 2 * text_margin;
}

// --- pens ---

static GC make_pen(const xp_graph *own, Pixel foreground, Pixel background) {
    XGCValues values{};
    values.foreground = foreground;
    values.background = background;
    // Made on the root window because the area has no window before it is realized. X accepts such
    // a pen for windows of the same screen and depth.
    return XCreateGC(XtDisplay(own->area), RootWindowOfScreen(XtScreen(own->area)), GCForeground | GCBackground,
                     &values);
}

// Needs the area and its colours, and overwrites the pens without freeing them.
void xp_make_graph_pens(xp_graph *own) {
    own->pen = make_pen(own, own->foreground, own->background);
    own->inverse_pen = make_pen(own, own->background, own->foreground);
}

// Clears each pen as it is freed, so a second call does nothing. The area must still exist, as its
// display is needed.
void xp_free_graph_pens(xp_graph *own) {
    for (GC *pen : {&own->pen, &own->inverse_pen})
        if (GC old = std::exchange(*pen, nullptr)) XFreeGC(XtDisplay(own->area), old);
}

// --- drawing ---

static const xp_graph *drawable(const uifGraphTop *graph) {
    const xp_graph *const own = xp_graph_of(graph);
    return own && own->is_exposed && XtIsRealized(own->area) ? own : nullptr;
}

namespace {
// A pen in another colour while this lives.
class coloured_pen {
public:
    coloured_pen(const xp_graph *own, Pixel color) : own(own) { XSetForeground(XtDisplay(own->area), own->pen, color); }
    // Puts back the foreground, not the colour found before, so two of these must not overlap on
    // one graph.
    ~coloured_pen() { XSetForeground(XtDisplay(own->area), own->pen, own->foreground); }

private:
    const xp_graph *const own;
};
} // namespace

// The box around a node, and the one inside it that marks the current node.
static void draw_frames(const xp_graph *own, const uifGraphNode *node, int x, int y) {
    const uifGraphTop *const graph = node->graph;
    Display *const display = XtDisplay(own->area);
    const Window window = XtWindow(own->area);
    const int width = node->width, height = graph->node_height;
    if (graph->boxes_nodes) {
        const coloured_pen pen(own, own->highlight);
        // X draws one pixel more than the width given: 26 - 1 covers the columns 0 to 25.
        XDrawRectangle(display, window, own->pen, x, y, width - 1, height - 1);
    }
    const bool is_current = node == graph->current;
    // A node that is not current gets this frame in the background colour, which wipes out an
    // earlier mark.
    const coloured_pen pen(own, is_current ? own->highlight : own->background);
    const bool is_dashed = is_current && graph->policy == graph_policy::single;
    XSetLineAttributes(display, own->pen, 1, is_dashed ? LineDoubleDash : LineSolid, CapButt, JoinMiter);
    XDrawRectangle(display, window, own->pen, x + 1, y + 1, width - 3, height - 3);
    // Links and boxes use the same pen and would otherwise come out dashed.
    XSetLineAttributes(display, own->pen, 1, LineSolid, CapButt, JoinMiter);
}

// The rows of trees are drawn for their attributes, too. X would take places far outside for others inside.
static bool is_beside_view(const uifGraphNode *node) {
    const graph_axis &axis = node->graph->horizontal;
    // With origin 100 and view 200, a node starting at 301 or ending at 99 is left out, while one
    // starting at 300 still counts as in view.
    return node->x > axis.origin + axis.view || node->x + node->width < axis.origin;
}

void XpGraphDrawNode(const uifGraphNode *node) {
    const xp_graph *const own = drawable(node->graph);
    if (!own) return;
    XpTreeDrawAttributes(node);
    if (is_beside_view(node)) return;
    const int x = node->x - node->graph->horizontal.origin, y = node->y - node->graph->vertical.origin;
    draw_frames(own, node, x, y);
    if (!own->fonts) return;
    // Dimension is unsigned, so a node narrower than its margins would otherwise get a huge width.
    const auto width = static_cast<Dimension>(std::max(0, node->width - 2 * text_margin));
    XRectangle clip{static_cast<short>(x + text_margin), static_cast<short>(y + text_margin), width,
                    static_cast<unsigned short>(node->graph->node_height - 2 * text_margin)};
    // Fills the ground behind the text as well, so the inverse pen shows a selected node with its
    // colours swapped.
    XmStringDrawImage(XtDisplay(own->area), XtWindow(own->area), own->fonts, text_of(node).get(),
                      node->is_selected ? own->inverse_pen : own->pen, clip.x, clip.y, width, XmALIGNMENT_BEGINNING,
                      XmSTRING_DIRECTION_L_TO_R, &clip);
}

static void fill(const xp_graph *own, int x, int y, int width, int height) {
    const coloured_pen pen(own, own->background);
    XFillRectangle(XtDisplay(own->area), XtWindow(own->area), own->pen, x, y, width, height);
}

// The attributes are erased even where the node itself lies beside the view, as they are drawn
// there too.
void XpGraphEraseNode(const uifGraphNode *node) {
    XpTreeEraseAttributes(node);
    if (const xp_graph *const own = drawable(node->graph); own && !is_beside_view(node))
        fill(own, node->x - node->graph->horizontal.origin, node->y - node->graph->vertical.origin, node->width,
             node->graph->node_height);
}

// The points are used as window places, with no origin taken off. With draw at 0 the same line is
// painted in the background colour, which removes it.
void XpGraphDrawLink(const uifGraphTop *graph, const xp_point *points, int n, int draw) {
    const xp_graph *const own = drawable(graph);
    if (!own || n < 2) return;
    std::vector<XPoint> places;
    for (int i = 0; i < n; i++)
        places.push_back({points[i].x, points[i].y});
    const coloured_pen pen(own, draw ? own->foreground : own->background);
    XDrawLines(XtDisplay(own->area), XtWindow(own->area), own->pen, places.data(), n, CoordModeOrigin);
}

// --- moving the contents ---

static void repaint(uifGraphTop *graph, int x, int y, int width, int height) {
    const xp_graph *const own = drawable(graph);
    // XpGraphShift asks for an empty strip when it moves along one axis only.
    if (!own || width <= 0 || height <= 0) return;
    fill(own, x, y, width, height);
    const int left = graph->horizontal.origin + x, top = graph->vertical.origin + y;
    _uif_graph_process_expose_action(graph, left, top, left + width, top + height);
}

void XpGraphExposeAll(uifGraphTop *graph) {
    repaint(graph, 0, 0, graph->horizontal.view, graph->vertical.view);
    if (graph->tree) XpTreeExposeAll(graph->tree);
}

// The origins must already be the new ones, since repaint() works out from them what belongs in
// the uncovered strips. Positive values move the contents right and down.
void XpGraphShift(uifGraphTop *graph, int right, int down) {
    const xp_graph *const own = drawable(graph);
    if (!own || graph->is_deferred() || (right == 0 && down == 0)) return;
    const int width = graph->horizontal.view, height = graph->vertical.view;
    // Nothing now in view would stay in view, so there is nothing to copy.
    if (std::abs(right) >= width || std::abs(down) >= height) return XpGraphExposeAll(graph);
    if (graph->tree) XpTreeShift(graph->tree, 0, down);
    // With a width of 200 and right at -30, the 170 columns from 30 on move to 0, and the strip
    // from 170 to 200 is repainted. Where the source was covered, X sends GraphicsExpose.
    XCopyArea(XtDisplay(own->area), XtWindow(own->area), XtWindow(own->area), own->pen, std::max(0, -right),
              std::max(0, -down), width - std::abs(right), height - std::abs(down), std::max(0, right),
              std::max(0, down));
    repaint(graph, right > 0 ? 0 : width + right, 0, std::abs(right), height);
    repaint(graph, 0, down > 0 ? 0 : height + down, width, std::abs(down));
}
