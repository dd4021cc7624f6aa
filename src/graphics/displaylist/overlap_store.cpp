#include "graphics/displaylist/overlap_store.h"

#include "graphics/display_lists.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <vector>

namespace {

using point = std::array<float, 3>;

struct segment {
    point ends[2]; // the first one is lower along the axis
    float slope, intercept;
    int axis; // 1 for steep lines
};

segment make_segment(const float *a, const float *b) {
    segment made{};
    std::copy_n(a, 3, made.ends[0].data());
    std::copy_n(b, 3, made.ends[1].data());
    const float dx = b[0] - a[0], dy = b[1] - a[1];
    made.slope = std::fabs(dx) < 1e-9f ? 1e9f : dy / dx;
    made.axis = std::fabs(made.slope) > 1;
    if (made.ends[0][made.axis] > made.ends[1][made.axis]) std::swap(made.ends[0], made.ends[1]);
    made.intercept = made.ends[0][1] - made.slope * made.ends[0][0];
    return made;
}

// Lines are ordered by the straight line on which they lie, and on it along their axis. Those that touch are equal,
// which is no equivalence: the first and the last of a row needn't touch.
int compare(const segment &a, const segment &b) {
    const double tolerance = std::max(1.0, std::fabs(double{a.slope})) * 1e-4;
    const double slopes = double{a.slope} - b.slope, intercepts = double{a.intercept} - b.intercept;
    if (std::fabs(slopes) > tolerance) return slopes < 0 ? -1 : 1;
    if (std::fabs(intercepts) > tolerance) return intercepts < 0 ? -1 : 1;
    const auto end = [axis = a.axis](const segment &line, int which) { return double{line.ends[which][axis]}; };
    if (end(a, 1) < end(b, 0) - 1e-9) return -1;
    return end(b, 1) < end(a, 0) - 1e-9 ? 1 : 0;
}

void extend(segment *line, const segment &by) {
    const int axis = line->axis;
    for (const point &end : by.ends) {
        if (end[axis] < line->ends[0][axis]) line->ends[0] = end;
        if (end[axis] > line->ends[1][axis]) line->ends[1] = end;
    }
}

// Sorted lines in short pieces, so that one more moves only a few of them.
class sorted_lines {
public:
    void add(const segment &line) {
        std::vector<segment> &piece = piece_for(line);
        const auto place =
            std::ranges::partition_point(piece, [&](const segment &there) { return compare(line, there) > 0; });
        if (place != piece.end() && compare(line, *place) == 0)
            extend(&*place, line);
        else
            piece.insert(place, line);
        if (piece.size() >= most_in_piece) split(&piece);
    }

    template <class Visit> void for_each(Visit visit) const {
        for (const std::vector<segment> &piece : pieces)
            std::ranges::for_each(piece, visit);
    }

private:
    static constexpr std::size_t most_in_piece = 512;
    std::vector<std::vector<segment>> pieces{1};

    std::vector<segment> &piece_for(const segment &line) {
        const auto next = std::partition_point(pieces.begin() + 1, pieces.end(),
                                               [&](const auto &piece) { return compare(line, piece.front()) >= 0; });
        return next[-1];
    }
    void split(std::vector<segment> *piece) {
        const auto half = piece->begin() + most_in_piece / 2;
        std::vector<segment> second(half, piece->end());
        piece->erase(half, piece->end());
        pieces.insert(pieces.begin() + (piece - pieces.data()) + 1, std::move(second));
    }
};

std::optional<sorted_lines> store;

void add_line(const float *a, const float *b) {
    if (std::fabs(a[0] - b[0]) < 1e-9f && std::fabs(a[1] - b[1]) < 1e-9f) return;
    store->add(make_segment(a, b));
}

} // namespace

void opt_init_overlap_lines() {
    store.reset();
    if (!creating_3d_display_list()) store.emplace();
}

int opt_record_multi_lines(const float_point *points, int count) {
    if (!store) return 0;
    for (int i = 0; i + 1 < count; i += 2)
        add_line(points[i], points[i + 1]);
    return 1;
}
int opt_record_multi_polys(const float_point *points, const int *counts, int polyline_count) {
    if (!store) return 0;
    for (int i = 0; i < polyline_count; points += counts[i++])
        for (int k = 1; k < counts[i]; ++k)
            add_line(points[k - 1], points[k]);
    return 1;
}

void opt_finish_overlap_lines(void (*write)(const float_point *points, int count)) {
    if (!store || creating_3d_display_list()) return;
    constexpr int most_points = 200;
    float_point points[most_points];
    int count = 0;
    std::optional<segment> merged;
    const auto close = [&] {
        for (const point &end : merged->ends)
            std::ranges::copy(end, points[count++]);
        if (count < most_points) return;
        write(points, count);
        count = 0;
    };
    store->for_each([&](const segment &line) {
        if (merged && compare(*merged, line) == 0) return extend(&*merged, line);
        if (merged) close();
        merged = line;
    });
    if (merged) close();
    if (count) write(points, count);
    store.emplace();
}
