// The attribute window of a tree: an area beside the graph's, with a scroll bar of its own and a sash in between.
#pragma once
#include "uif/xp_types.h"

struct uifTreeData;
struct uifGraphNode;

// --- xp/graph/attribute_window.cpp ---

int XpTreeCreateAttributeWindow(uifTreeData *tree); // 0 when there is no graph
void XpTreeDrawAttributes(const uifGraphNode *node);
void XpTreeEraseAttributes(const uifGraphNode *node);
void XpTreeShift(uifTreeData *tree, int right, int down);
void XpTreeSetScrollbar(const uifTreeData *tree);
void XpTreeExposeAll(uifTreeData *tree);
