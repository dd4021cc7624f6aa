// What the widget of a graph consists of.
#pragma once
#include "uif/classes/graph/graph_model.h"
#include "uif/xp/app/strings.h"
#include "uif/xp_graph.h"

struct xp_attribute_window;

struct xp_graph {
    uif_component *component = nullptr;
    uifGraphTop *graph = nullptr; // null when the component is gone
    Widget label = nullptr;       // null for none
    Widget form = nullptr;        // with all of the following
    Widget frame = nullptr;       // shows whether the area has the focus
    Widget area = nullptr;
    Widget vertical_bar = nullptr, horizontal_bar = nullptr;
    XmFontList fonts = nullptr;
    GC pen = nullptr, inverse_pen = nullptr; // the second for selected nodes
    Pixel foreground = 0, background = 0, highlight = 0, frame_background = 0;
    bool is_exposed = false;
    xp_attribute_window *attributes = nullptr; // of a tree; null for none
    Time last_click = 0;                       // of a click that may become a double click
    bool has_clicked = false;
};

xp_graph *xp_graph_of(const uifGraphTop *graph);
void xp_fill_form(Widget child); // attaches it to all four sides
void xp_set_graph_bar(Widget bar, const graph_axis &axis);
int xp_graph_bar_distance(const XmScrollBarCallbackStruct &change, const graph_axis &axis); // that the user wants

// --- graph_drawing.cpp ---

void xp_make_graph_pens(xp_graph *own);
void xp_free_graph_pens(xp_graph *own);
