// The strokes of a text on their way to the device or to an export: many polylines at once.
#pragma once
#include "graphics/device_table.h"

#include <algorithm>
#include <span>

class line_buffer {
public:
    // Without a box the lines get one that grows with them.
    line_buffer(graph_window *window, int interface_mode, const float *known_box)
        : window(window), interface_mode(interface_mode), tracks_box(!known_box) {
        if (known_box)
            std::copy_n(known_box, 6, box);
        else
            reset_box();
    }

    // Adds strokes, of which each has that many of the points. place(point, out) puts one on the device. Strokes that
    // are too long are drawn in pieces, which share a point. Most characters are so short that a call would take as
    // long as their points.
    template <class Point, class Place>
    [[gnu::always_inline]] void add(std::span<const Point> added, std::span<const int> strokes, const Place &place) {
        if (added.size() > most_points || strokes.size() > most_polylines) {
            add_in_pieces(added, strokes, place);
            return;
        }
        if (count + added.size() > most_points || polylines + strokes.size() > most_polylines) flush();
        float_point *out = points + count;
        const Place own_place = place; // stays in registers, since no point can overwrite it
        for (const Point &point : added)
            own_place(point, *out++);
        count += static_cast<int>(added.size());
        std::ranges::copy(strokes, counts + polylines);
        polylines += static_cast<int>(strokes.size());
    }
    void flush();

private:
    static constexpr int most_points = 200, most_polylines = 100;

    template <class Point, class Place>
    [[gnu::noinline]] void add_in_pieces(std::span<const Point> added, std::span<const int> strokes,
                                         const Place &place) {
        for (const int stroke : strokes) {
            for (int i = 0; i < stroke - 1; i += most_points - 1) {
                const int piece = std::min(most_points, stroke - i);
                add(added.subspan(i, piece), std::span(&piece, 1), place);
            }
            added = added.subspan(stroke);
        }
    }
    void send();
    void reset_box() {
        box[0] = box[1] = 1e9F;
        box[3] = box[4] = -1e9F;
        box[2] = box[5] = 0;
    }

    graph_window *window;
    int interface_mode;
    bool tracks_box;
    float box[6];
    float_point points[most_points];
    int counts[most_polylines];
    int polylines = 0, count = 0;
};
