// The dashes of a line style, summed up once: how long the parts of the pattern are, and how much of each can stretch.
#pragma once
#include "graphics/line_styles.h"

struct dash_length {
    double fixed, adaptive;

    double total() const { return fixed + adaptive; }
    double stretched(double factor) const { return fixed + adaptive * factor; }
};

// A line begins with the pattern's part behind the dash offset, goes on with whole patterns, and ends with the part up
// to the end offset.
struct linestyle_segments {
    dash_length start, pattern, end;
    dash_length partial; // between the offsets: the shortest line that has both ends
    dash_length head;    // before the dash offset
    dash_length tail;    // behind the end offset
    double partial_length;
    double shortest_dash;       // 1e9 without dashes
    double length;              // of the pattern
    int start_dash, end_dash;   // that hold the offsets
    int start_count, end_count; // dashes in the first and the last part; 0 without an offset
};

void compute_linestyle_seg_info(linestyle *style); // offsets that lie outside the pattern become 0
