// Polylines that are cut into pieces, and how any clipper of single lines cuts them.
#pragma once
#include "graphics/clip.h"

#include <vector>

// Their points are vectors in the view, or float_points on the device.
template <class Number> class cut_lines {
public:
    using point = Number[3];

    void start(const Number *at) { // a new one
        point_counts.push_back(0);
        add(at);
    }
    void add(const Number *at) { // to the last one
        coordinates.insert(coordinates.end(), at, at + 3);
        ++point_counts.back();
    }
    void append(const cut_lines &others) {
        coordinates.insert(coordinates.end(), others.coordinates.begin(), others.coordinates.end());
        point_counts.insert(point_counts.end(), others.point_counts.begin(), others.point_counts.end());
    }
    void clear() {
        coordinates.clear();
        point_counts.clear();
    }

    int count() const { return static_cast<int>(point_counts.size()); }
    const int *counts() const { return point_counts.data(); }
    point *points() { return reinterpret_cast<point *>(coordinates.data()); }
    const point *points() const { return reinterpret_cast<const point *>(coordinates.data()); }
    int point_count() const { return static_cast<int>(coordinates.size() / 3); }

private:
    std::vector<Number> coordinates;
    std::vector<int> point_counts;
};
using polylines = cut_lines<double>;
using device_polylines = cut_lines<float>;

// Appends what the clipper leaves of a polyline: clip(from, to, new_from, new_to) answers a clip_result. Lines that
// follow each other stay together.
template <class Number, class Clipper>
void cut_polyline(const Number (*points)[3], int count, cut_lines<Number> *out, Clipper clip) {
    bool goes_on = false;
    for (int i = 0; i + 1 < count; ++i) {
        Number from[3], to[3];
        const clip_result result = clip(points[i], points[i + 1], from, to);
        if (result != clip_nothing) {
            if (!goes_on || result == clip_start_moved || result == clip_both_moved) out->start(from);
            out->add(to);
        }
        goes_on = result == clip_whole || result == clip_start_moved;
    }
}

// Calls function(points, count) for each of them.
template <class Number, class Function> void for_each_polyline(const cut_lines<Number> &lines, Function function) {
    const Number(*points)[3] = lines.points();
    for (int i = 0; i < lines.count(); points += lines.counts()[i++])
        function(points, lines.counts()[i]);
}
