/*
 * Cuts a polyline into the drawn pieces of a dashed line style. compute_linestyle_seg_info has to
 * run first, and again after a change to the dashes, offsets or mask: it sums up the pattern and
 * the parts that the offsets cut from it. vectorize_line_pattern then measures the line, finds a
 * stretch factor in fit_to_length and lets a dash_writer walk along the line and append pieces to
 * two arrays. A dash cut short at the end of a line is remembered between calls, so that a line
 * joined to it can go on with the rest.
 */
#include "graphics/draw/styles/dashing.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/memory_blocks.h"
#include "graphics/device_path.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <vector>

namespace {

constexpr double same_length = 1e-9;
constexpr int most_points = 200;
constexpr int traces_dashes = 23;       // a run mode
constexpr double most_segments = 40000; // as many as a growable array holds

// A mask of -1 lets all dashes stretch; otherwise bit i stands for dash i, so 5 names dashes 0 and
// 2.
bool can_stretch(const linestyle &style, int dash) {
    return style.adaptive_mask == -1 || style.adaptive_mask >> dash & 1;
}

void add(dash_length &sum, bool adaptive, double length) {
    (adaptive ? sum.adaptive : sum.fixed) += length;
}

// The dash at an offset, or -1.
int dash_at(const linestyle &style, double offset) {
    double sum = 0;
    for (int i = 0; i < style.dash_count; ++i)
        if (offset < (sum += style.dashes[i])) return i;
    return -1;
}

// Offsets at the pattern's start or end, and beyond it, are none.
int correct_offset(const linestyle &style, double length, double &offset, double tolerance) {
    // The tolerance moves an offset that lies a hair before a boundary into the next dash, so that
    // no sliver of the one before is left.
    const int dash = dash_at(style, offset + tolerance);
    if (offset > same_length && offset < length - same_length && dash >= 0) return dash;
    offset = 0;
    return 0;
}

// The dashes between two offsets of the pattern, each with what lies between them.
template <class Take> void for_each_part(const linestyle &style, double from, double to, Take take) {
    double sum = 0;
    for (int i = 0; i < style.dash_count; sum += style.dashes[i++]) {
        // The overlap of the dash with the range. For dashes of 4, 2, 1 and 2 between 3 and 7, the
        // parts are 1, 2 and 1; the last dash only touches the range and is left out.
        const double part = std::min(to, sum + style.dashes[i]) - std::max(from, sum);
        if (part > 0) take(i, part);
    }
}

dash_length length_between(const linestyle &style, double from, double to) {
    dash_length sum = {};
    for_each_part(style, from, to, [&](int dash, double part) { add(sum, can_stretch(style, dash), part); });
    return sum;
}

dash_length operator+(const dash_length &a, const dash_length &b) {
    return {a.fixed + b.fixed, a.adaptive + b.adaptive};
}

struct dash {
    double length;
    bool is_drawn;
};

std::vector<dash> stretched_dashes(const linestyle &style, double from, double to, double factor) {
    std::vector<dash> dashes;
    for_each_part(style, from, to, [&](int i, double part) {
        // Dashes with an even index are drawn, those with an odd one are gaps.
        dashes.push_back({part * (can_stretch(style, i) ? factor : 1), i % 2 == 0});
    });
    return dashes;
}

using point = std::array<double, 3>;

// A polyline with its running length in x and y.
struct measured_line {
    std::vector<point> points;
    std::vector<double> way;

    double length() const { return way.back(); }
    point at(std::size_t segment, double distance) const {
        // Needs a segment with some length in x and y, or it divides by zero; the writer steps
        // over the ones that are too short. z is interpolated by the same share, though it doesn't
        // count as length.
        const double part = (distance - way[segment]) / (way[segment + 1] - way[segment]);
        point found;
        for (int axis = 0; axis < 3; ++axis)
            found[axis] = points[segment][axis] + part * (points[segment + 1][axis] - points[segment][axis]);
        return found;
    }
};

measured_line measure(const vector *points, int count, const double *matrix) {
    measured_line line;
    for (int i = 0; i < count; ++i) {
        point mapped = {points[i][0], points[i][1], points[i][2]};
        if (matrix) map_point(matrix, mapped.data(), mapped.data());
        const double step = i ? std::hypot(mapped[0] - line.points.back()[0], mapped[1] - line.points.back()[1]) : 0;
        line.way.push_back(i ? line.way.back() + step : 0);
        line.points.push_back(mapped);
    }
    return line;
}

// A dash that a line has broken off at its end: a line that begins there, in the same style, goes on with it.
struct unfinished_dash {
    point end;
    const linestyle *style;
    double remaining;
    std::size_t index;
    bool is_drawn;
};
unfinished_dash broken_off;

class dash_writer {
public:
    dash_writer(const linestyle *style, const measured_line &line, vector **starts, vector **ends)
        : style(style), line(line), starts(starts), ends(ends) {}

    // Draws the line between two distances with a list of dashes, again and again.
    void draw(double from, double to, const std::vector<dash> &dashes) {
        if (dashes.empty() || to - from <= same_length) return;
        std::size_t index = 0;
        bool is_drawn = dashes[0].is_drawn;
        double remaining = dashes[0].length;
        // Only the beginning of the line can take over a dash, not the later stretches of the same
        // line.
        if (from == 0 && goes_on(dashes.size())) {
            index = broken_off.index;
            is_drawn = broken_off.is_drawn;
            remaining = broken_off.remaining;
            if (get_run_mode() == traces_dashes)
                kov_printf("Continuing with %.20lf residue!\n", remaining / dashes[index].length);
        }
        bool is_broken_off = false;
        for (double distance = from; to - distance > same_length;) {
            // Passes the segments that are used up, and those of no length. The index is a member
            // and doesn't go back, so the calls of draw must follow each other along the line.
            while (segment + 2 < line.way.size() && line.way[segment + 1] - distance <= same_length)
                ++segment;
            // A piece ends at the dash's end, a corner or the end of the stretch, whichever is
            // nearest. On a line with sides of 5 and 5, a dash of 7 becomes pieces of 5 and 2.
            const double step = std::min({remaining, line.way[segment + 1] - distance, to - distance});
            if (is_drawn) append(distance, distance + step);
            distance += step;
            remaining -= step;
            is_broken_off = remaining > same_length;
            if (is_broken_off) continue;
            index = (index + 1) % dashes.size();
            remaining = dashes[index].length;
            // Flips instead of asking the list, so with an odd number of dashes drawn ones and
            // gaps change places each round: 3, 1, 2 goes on with a gap of 3.
            is_drawn = !is_drawn;
        }
        // With dashes of 7 and 2 on a line of length 10, the second 7 gets only 1, and 6 remain
        // for the next line. A dash that came out even leaves 0, which goes_on refuses.
        broken_off = {line.points.back(), style, is_broken_off ? remaining : 0, index, is_drawn};
    }

    int count() const { return written; }

private:
    const linestyle *style;
    const measured_line &line;
    vector **starts, **ends;
    std::size_t segment = 0;
    int written = 0;

    bool goes_on(std::size_t dash_count) const {
        const auto is_same = [](double a, double b) { return std::fabs(a - b) <= same_length; };
        // The style is compared by its address, so an equal copy of it starts afresh.
        return broken_off.style == style && broken_off.index < dash_count && broken_off.remaining > same_length &&
               std::ranges::equal(broken_off.end, line.points.front(), is_same);
    }

    void append(double from, double to) {
        const point a = line.at(segment, from), b = line.at(segment, to);
        std::copy(a.begin(), a.end(), *xar_alloc_or_extend(starts, 1, 100));
        std::copy(b.begin(), b.end(), *xar_alloc_or_extend(ends, 1, 100));
        ++written;
    }
};

// How much dashes stretch so that the line ends as its style wants; and whether there is room for both ends.
struct fit {
    double factor;
    bool has_both_ends;
};

fit fit_to_length(const linestyle &style, double length) {
    const linestyle_segments &parts = *style.segments;
    if (style.adaptive_mask == 0) return {1, true};
    const double ends = parts.start.total() + parts.end.total(), rest = length - ends;
    const double patterns = std::trunc(rest / parts.length);
    const double surplus = rest - patterns * parts.length;
    if (style.adaptive_mask == -1) {
        // The surplus is spread over everything: a pattern of 6 on a length of 20 fits 3 times
        // with 2 left over, and 2 / 18 + 1 stretches 18 to 20.
        if (patterns > 0) return {surplus / (patterns * parts.length + ends) + 1, true};
        // Too short for a whole pattern between the ends, so one pattern is squeezed in with them:
        // without ends, a length of 3 halves a pattern of 6.
        return {length / (parts.length + ends), true};
    }
    const double end_stretch = parts.start.adaptive + parts.end.adaptive;
    if (patterns > 0) {
        // Here the named dashes alone take the surplus. If only the gap of a pattern 4, 2 may
        // stretch, a length of 20 has 2 left for 3 gaps of 2: the factor is 1.33, and 3 * (4 +
        // 2.67) is 20.
        const double stretch = patterns * parts.pattern.adaptive + end_stretch; // 0 when the mask names no dash
        return {stretch > 0 ? surplus / stretch + 1 : 1, true};
    }
    if (ends < length && end_stretch > 0) return {rest / end_stretch + 1, true};
    const double stretch = parts.partial.adaptive;
    // No pattern fits between the ends and they can't be stretched to fill the line, so it gets
    // just the part between the offsets.
    return {stretch > 0 ? (length - parts.partial_length) / stretch + 1 : 1, false};
}

} // namespace

void compute_linestyle_seg_info(linestyle *style) {
    if (!style->segments) style->segments = getmem_records<linestyle_segments>();
    linestyle_segments &parts = *style->segments;
    // The sums below add up, so a second call for the same style must begin from zero.
    parts = {};
    parts.shortest_dash = 1e9;
    for (const double dash : std::span(style->dashes, style->dash_count)) {
        parts.length += dash;
        parts.shortest_dash = std::min(parts.shortest_dash, dash);
    }
    if (style->initial_length == 0) style->initial_length = parts.length;
    // Also writes the offset back into the style, as 0 if it isn't inside the pattern; the code
    // below and the drawing rely on that.
    parts.start_dash = correct_offset(*style, parts.length, style->dash_offset, same_length);
    parts.end_dash = correct_offset(*style, parts.length, style->dash_end_offset, 0);

    const double start = style->dash_offset, end = style->dash_end_offset, length = parts.length;
    parts.pattern = length_between(*style, 0, length);
    if (start > 0) {
        // With dashes of 4 and 2 and an offset of 3, a line starts with the last 1 of the dash and
        // the gap of 2; the head is the 3 before them.
        parts.start = length_between(*style, start, length);
        parts.head = length_between(*style, 0, start);
        parts.start_count = style->dash_count - parts.start_dash;
    }
    if (end > 0) {
        parts.end = length_between(*style, 0, end);
        parts.tail = length_between(*style, end, length);
        parts.end_count = parts.end_dash + 1;
    }
    if (std::fabs(start - end) <= same_length)
        parts.partial = parts.pattern;
    else if (start < end)
        parts.partial = length_between(*style, start, end);
    else
        parts.partial = length_between(*style, start, length) + length_between(*style, 0, end);
    parts.partial_length = parts.partial.total();
}

// Answers 1 when the line has been cut, and 0, with nothing appended, when the style can't be used
// on it. number counts the pieces of this call alone.
int vectorize_line_pattern(const vector *points, int count, const matrix4 matrix, const linestyle *style, double scale,
                           double minimum, vector **starts, vector **ends, int *number) {
    if (count < 2 || count > most_points || style->dash_count == 0 || !style->segments) return 0;
    const linestyle_segments &parts = *style->segments;
    const measured_line line = measure(points, count, matrix);
    const double length = line.length();
    // Written as a negation so that a length that is not a number is refused too.
    if (!(length > 1e-5) || !std::isfinite(length) || !std::isfinite(parts.length) ||
        parts.shortest_dash * scale < minimum)
        return 0;
    // A length of 150000 with a pattern of 6 in two dashes would need 50000 of them and is
    // refused. A pattern of length 0 gives an infinite quotient and ends here as well.
    if (length / parts.length * style->dash_count > most_segments) return 0;
    // With this, the factor for the part between the offsets doesn't fall below 1.
    if (style->adaptive_mask != 0 && style->adaptive_mask != -1 && length < parts.partial_length) return 0;

    const fit wanted = fit_to_length(*style, length);
    const double partial = parts.partial.stretched(wanted.factor); // may be far shorter than the pattern
    if (!wanted.has_both_ends && length / partial * style->dash_count > most_segments) return 0;
    const double whole = parts.length, start = style->dash_offset, end = style->dash_end_offset;
    dash_writer writer(style, line, starts, ends);
    if (!wanted.has_both_ends) {
        const double last = end > start ? end : whole; // what lies between the offsets, and nothing else
        std::vector<dash> dashes = stretched_dashes(*style, start, last, wanted.factor);
        if (end <= start)
            for (const dash &more : stretched_dashes(*style, 0, end, wanted.factor))
                dashes.push_back(more);
        writer.draw(0, length, dashes);
    } else {
        // The start comes first when the ends don't both fit: on a length of 10, a start of 7
        // leaves 3 for an end of 5, and the middle is empty.
        const double first = std::min(parts.start.stretched(wanted.factor), length);
        const double last = std::max(length - parts.end.stretched(wanted.factor), first);
        if (parts.start_count) writer.draw(0, first, stretched_dashes(*style, start, whole, wanted.factor));
        writer.draw(first, last, stretched_dashes(*style, 0, whole, wanted.factor));
        if (parts.end_count) writer.draw(last, length, stretched_dashes(*style, 0, end, wanted.factor));
    }
    *number = writer.count();
    return 1;
}
