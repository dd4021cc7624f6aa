// The outline that follows the mouse while something is dragged over the client area.
#pragma once
#include "uif/xp/app/motif.h"

// Draws the outline in place of the last one; the number of points can't change within a drag.
int XpDrawClientRbPoly(const XPoint *points, int n);
int XpDrawClientRbBox(int x, int y, int width, int height);
int XpEndClientRb();
int XpClientInDrag();
