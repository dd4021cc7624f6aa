// Polylines that are cut into pieces, and how any clipper of single lines cuts them.
#pragma once
#include "graphics/clip.h"

#include <vector>

class polylines {
public:
    void start(const vector point) { // a new one
        point_counts.push_back(0);
        add(point);
    }
    void add(const vector point) { // to the last one
        coordinates.insert(coordinates.end(), point, point + 3);
        ++point_counts.back();
    }
    void append(const polylines &others) {
        coordinates.insert(coordinates.end(), others.coordinates.begin(), others.coordinates.end());
        point_counts.insert(point_counts.end(), others.point_counts.begin(), others.point_counts.end());
    }
    void clear() {
        coordinates.clear();
        point_counts.clear();
    }

    int count() const { return static_cast<int>(point_counts.size()); }
    const int *counts() const { return point_counts.data(); }
    vector *points() { return reinterpret_cast<vector *>(coordinates.data()); }
    const vector *points() const { return reinterpret_cast<const vector *>(coordinates.data()); }
    const double *last_point() const { return &*(coordinates.end() - 3); }
    int point_count() const { return static_cast<int>(coordinates.size() / 3); }

private:
    std::vector<double> coordinates;
    std::vector<int> point_counts;
};

// Appends what the clipper leaves of a polyline: clip(from, to, new_from, new_to) answers a clip_result. Lines that
// follow each other stay together.
template <class Clipper> void cut_polyline(const vector *points, int count, polylines *out, Clipper clip) {
    bool goes_on = false;
    for (int i = 0; i + 1 < count; ++i) {
        vector from, to;
        const clip_result result = clip(points[i], points[i + 1], from, to);
        if (result != clip_nothing) {
            if (!goes_on || result == clip_start_moved || result == clip_both_moved) out->start(from);
            out->add(to);
        }
        goes_on = result == clip_whole || result == clip_start_moved;
    }
}

// Calls function(points, count) for each of them.
template <class Function> void for_each_polyline(const polylines &lines, Function function) {
    const vector *points = lines.points();
    for (int i = 0; i < lines.count(); points += lines.counts()[i++])
        function(points, lines.counts()[i]);
}
