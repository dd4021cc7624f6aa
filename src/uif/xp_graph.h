// The widget in which graphs and trees are drawn: a drawing area between two scroll bars. Its owner is a graph
// (classes/graph/graph_model.h), which it tells what the user does.
#pragma once
#include "uif/xp_types.h"

struct uifGraphTop;
struct uifGraphNode;
struct uifGraphLink;

// --- the widget; xp/graph/graph_widget.cpp ---

Widget XpGraphCreate(Widget parent, const char *name, uif_component *component, uifGraphTop *graph,
                     uif_attr *attributes, int n);
int XpGraphModify(uifGraphTop *graph, const uif_attr *attributes, int n);
int XpGraphInquire(uifGraphTop *graph, const uif_attr *attributes, int n);
int XpGraphManage(Widget widget);
int XpGraphUnManage(Widget widget);
int XpGraphDestroy(Widget widget);

void XpGraphSetScrollbars(const uifGraphTop *graph); // as the graph's axes say

// --- drawing; xp/graph/graph_drawing.cpp ---

void XpGraphGetMetrics(uifGraphTop *graph); // sizes of the font and of nodes
int XpGraphGetNodeWidth(const uifGraphNode *node);

// Drawing does nothing before the area was shown for the first time.
void XpGraphDrawNode(const uifGraphNode *node);
void XpGraphEraseNode(const uifGraphNode *node);
void XpGraphDrawLink(const uifGraphTop *graph, const xp_point *points, int n, int draw); // 0 erases it; in the window

// Moves the window's contents right and down; what is uncovered is exposed.
void XpGraphShift(uifGraphTop *graph, int right, int down);
void XpGraphExposeAll(uifGraphTop *graph);
