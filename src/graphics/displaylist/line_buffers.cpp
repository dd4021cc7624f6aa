/*
 * Collects lines and polylines while a list is recorded and writes them into it as few large
 * items. Points come in through the dl_buffer functions and wait in a buffer, one for each set of
 * attributes if the recorder sorts, until it is full or dl_record_multi_lines empties them all. On
 * the way out, overlapping lines may be merged, and lines may be joined to polylines and arcs.
 * Polylines are mapped as they arrive but single lines later, in one go, so their mapping has to
 * happen before the recorder's matrix changes. The buffers, the current one and the last point are
 * shared by all these calls.
 */
#include "graphics/displaylist/line_buffers.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "graphics/displaylist/overlap_store.h"
#include "graphics/displaylist/polyline_optimiser.h"
#include "graphics/displaylist/recorder_state.h"
#include "graphics/draw_context.h"
#include "graphics/draw_primitives.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <numeric>
#include <utility>
#include <vector>

namespace {

// Has to be even: single lines take two places each, and their buffer is found full only when its
// count is exactly this.
constexpr int most_points = 200;
constexpr double tolerance = 5e-5;

struct point_buffer {
    float_point points[most_points];
    int count = 0;

    // Doesn't check for room; the callers see to that before they ask for a place.
    float *add() { return points[count++]; } // the place for one more
};

// The ends of single lines are mapped all at once, which is much quicker.
struct line_buffer : point_buffer {
    int as_drawn = 0; // so many of the last points aren't mapped yet

    // Takes two places at once, so the buffer must come from lines_with_room. The ends stay
    // unmapped until map is called.
    void add_line(const float *a, const float *b) {
        float *const ends = points[count];
        ends[0] = a[0], ends[1] = a[1], ends[2] = a[2];
        ends[3] = b[0], ends[4] = b[1], ends[5] = b[2];
        count += 2;
        as_drawn += 2;
    }
    void map() {
        // With 10 points of which 4 aren't mapped, this maps points 6 to 9 in place. The count of
        // unmapped points is then 0, so a second call maps nothing twice.
        float_point *const first = points + count - as_drawn;
        map_points(recorder().matrix, first, std::exchange(as_drawn, 0), 1, first, division::xy);
    }
};

// The points of the open polyline lie behind those of the complete ones, so the number of points
// in polylines is the sum of the counts plus open_count.
struct context_buffer {
    dl_drawing_context context;
    line_buffer lines;
    point_buffer polylines;
    int counts[most_points] = {};
    int polyline_count = 0;
    int open_count = 0; // points of the polyline that isn't complete
};

// A deque, because adding a buffer at its end leaves the others where they are; in a vector,
// current and the references held by callers could be left dangling.
std::deque<context_buffer> buffers;
context_buffer *current;
float_point last_point;

context_buffer &find_buffer() {
    const recorder_state &state = recorder();
    if (buffers.empty()) buffers.push_back({.context = state.sorting_key, .lines = {}, .polylines = {}});
    // Unsorted lines all share the first buffer, whatever context it was made with.
    if (!state.is_sorted) return *(current = &buffers.front());
    const dl_drawing_context &key = state.sorting_key;
    const auto fits = [&](const context_buffer &buffer) {
        const dl_drawing_context &context = buffer.context;
        return context.color == key.color && context.text_color == key.text_color &&
               context.line_style == key.line_style && context.disp_mode == key.disp_mode &&
               std::fabs(context.line_width - key.line_width) < 1e-9;
    };
    // Saves the search as long as the attributes stay the same.
    if (current && fits(*current)) return *current;
    const auto found = std::ranges::find_if(buffers, fits);
    if (found != buffers.end()) return *(current = &*found);
    buffers.push_back({.context = key, .lines = {}, .polylines = {}});
    return *(current = &buffers.back());
}
context_buffer &select_buffer() {
    // When lines are sorted, the key may have changed since the last one, so the buffer is looked
    // up each time.
    return current && !recorder().is_sorted ? *current : find_buffer();
}

// The attributes that the lines of a buffer were drawn with. Unless they are sorted, the list has them already; what is
// pending may be newer.
const dl_drawing_context &context_of(const context_buffer &buffer) {
    return recorder().is_sorted ? buffer.context : recorder().written;
}

// Sorted lines bring their attributes, once for each time that a buffer is written.
class attributes_of_buffer {
public:
    explicit attributes_of_buffer(const context_buffer &buffer) : context(buffer.context) {}

    void write() {
        // Called before each item that is written, but only the first call for this object appends
        // the attributes; later items of the same flush share them.
        if (!recorder().is_sorted || std::exchange(is_written, true)) return;
        recorder_state &state = recorder();
        disp_list *const list = state.list;
        dl_append_data(list, dl_color, context.color);
        dl_append_data(list, dl_textcolor, context.text_color);
        dl_append_data(list, dl_linetype, context.line_style);
        dl_append_data(list, dl_linewidth, static_cast<float>(context.line_width));
        dl_append_data(list, dl_disp_mode, context.disp_mode);
        // The draw mode isn't among the items above, so the list still has its old one, which must
        // survive the copy of the context.
        const int draw_mode = state.written.draw_mode;
        state.written = context;
        state.written.draw_mode = draw_mode;
        state.written.has_disp_mode = true;
    }

private:
    const dl_drawing_context &context;
    bool is_written = false;
};

// The box has its low corner at 0 to 2 and its high one at 3 to 5. From 0, 0, 0 to 6, 8, 0 the
// halves are 3, 4 and 0, which gives the centre 3, 4, 0 and the radius 5. Until the root is taken,
// radius holds the sum of squares.
bounding_sphere sphere_of(const float *box) {
    bounding_sphere sphere{};
    for (int axis = 0; axis < 3; ++axis) {
        const float half = (box[axis + 3] - box[axis]) / 2;
        sphere.center[axis] = box[axis] + half;
        sphere.radius += half * half;
    }
    sphere.radius = std::sqrt(sphere.radius);
    return sphere;
}

// Does two things at once: it widens the extents of the recorder and returns the sphere for the
// item. An item written without it would be missing from the extents.
bounding_sphere widen_outline(const float_point *points, int count) {
    const device_box box = box_around(points, count);
    recorder().widen_by_box(box.data());
    return sphere_of(box.data());
}

void write_lines(const float_point *points, int count) {
    dl_append_data(recorder().list, dl_multi_line, dl_multi_line_data{widen_outline(points, count)},
                   std::span(reinterpret_cast<const std::array<float, 3> *>(points), count));
}

void write_polylines(const float_point *points, const int *counts, int polyline_count) {
    const int point_count = std::accumulate(counts, counts + polyline_count, 0);
    // The counts must follow the data without a gap, as both are appended as one block, of which
    // only the used counts are written: for 3 polylines, the data and three ints.
    struct {
        dl_multi_polyline_data data;
        int counts[most_points];
    } head;
    head.data = {widen_outline(points, point_count), polyline_count};
    std::copy_n(counts, polyline_count, head.counts);
    const int head_size = static_cast<int>(sizeof(head.data) + polyline_count * sizeof(int));
    dl_append_token_with_head(recorder().list, dl_multi_polyline, head_size, &head, point_count, sizeof(float_point),
                              points);
}

// What is inverted twice is as before, so nothing may be left out there.
bool may_leave_out_lines(const context_buffer &buffer) {
    return context_of(buffer).draw_mode != draw_modes::invert;
}

// Merged lines have one set of attributes: those that the list has.
bool merges_overlaps(const context_buffer &buffer) {
    return recorder().checks_overlaps && !recorder().is_sorted && may_leave_out_lines(buffer);
}

// A buffer that is full keeps what has become few enough points to be joined to what follows.
enum class flush { when_full, all };
// Two places fewer than a buffer has, so what is kept after a flush always leaves room for one
// more line.
constexpr int fewest_points_when_full = 198;

void flush_lines(context_buffer &buffer, flush how) {
    line_buffer &lines = buffer.lines;
    if (!recorder().is_recording || !lines.count) return;
    // Points that are mapped and points that aren't can't be compared, so all are mapped before
    // any are merged or joined.
    lines.map();
    // If this succeeds, the overlap store has the lines, and dl_record_multi_lines has them
    // written at the end.
    if (merges_overlaps(buffer) && opt_record_multi_lines(lines.points, lines.count)) {
        lines.count = 0;
        return;
    }
    attributes_of_buffer attributes(buffer);
    if (may_leave_out_lines(buffer)) {
        optimised_lines joined;
        // What can be joined goes into the polylines of joined, and the count is brought down to
        // the single lines that are left.
        optimize_multi_line(lines.points, &lines.count, tolerance, &joined);
        if (joined.polyline_count) {
            attributes.write();
            write_polylines(joined.points, joined.counts, joined.polyline_count);
        }
    }
    // If joining leaves 120 of 200 points, they stay, already mapped, and later lines can still be
    // joined to them. With 198 or more they are written.
    if (how == flush::when_full && lines.count < fewest_points_when_full) return;
    if (lines.count) {
        attributes.write();
        write_lines(lines.points, lines.count);
    }
    lines.count = 0;
}

void clear_polylines(context_buffer &buffer) {
    buffer.polylines.count = buffer.polyline_count = buffer.open_count = 0;
}

// Clears the open polyline as well, so end_polyline has to come first.
void flush_polylines(context_buffer &buffer, flush how) {
    point_buffer &polylines = buffer.polylines;
    if (!recorder().is_recording || !buffer.polyline_count) return clear_polylines(buffer);
    if (merges_overlaps(buffer) && opt_record_multi_polys(polylines.points, buffer.counts, buffer.polyline_count))
        return clear_polylines(buffer);
    const recorder_state &state = recorder();
    // The optimiser gets no stages for inverted lines, all but arcs for lines with a width such as
    // 0.25, and all for those of width 0.
    const int stages = !may_leave_out_lines(buffer)                      ? 0
                       : std::fabs(context_of(buffer).line_width) > 1e-9 ? polyline_stages::all & ~polyline_stages::arcs
                                                                         : int{polyline_stages::all};
    const std::vector<float_arc> &arcs =
        optimize_multi_polyline(polylines.points, buffer.counts, &buffer.polyline_count, stages, tolerance);
    attributes_of_buffer attributes(buffer);
    for (const float_arc &arc : arcs) {
        attributes.write();
        dl_append_data(state.list, dl_putarc, arc);
        // Arcs don't pass through widen_outline, so the extents are widened here by their centre
        // and radius.
        state.widen(arc.center, arc.radius);
    }
    // The optimiser may have changed the counts and the number of polylines, so the number of
    // points is added up anew.
    const int count = std::accumulate(buffer.counts, buffer.counts + buffer.polyline_count, 0);
    polylines.count = count;
    if (how == flush::when_full && count < fewest_points_when_full) return;
    if (count) {
        attributes.write();
        write_polylines(polylines.points, buffer.counts, buffer.polyline_count);
    }
    clear_polylines(buffer);
}

// The buffer returned has room for at least one line: a full one is either emptied or keeps fewer
// than 198 points.
line_buffer &lines_with_room(context_buffer &buffer) {
    if (buffer.lines.count == most_points) flush_lines(buffer, flush::when_full);
    return buffer.lines;
}

// A single point is nothing, and two are a line.
void end_polyline(context_buffer &buffer) {
    point_buffer &polylines = buffer.polylines;
    const int count = std::exchange(buffer.open_count, 0);
    if (count > 2) {
        buffer.counts[buffer.polyline_count++] = count;
    } else {
        // The points are taken off the end but their values stay in place until the next add, so
        // ends can still be read below.
        polylines.count -= count;
        const float_point *const ends = polylines.points + polylines.count;
        if (count == 2) {
            line_buffer &lines = lines_with_room(buffer);
            // Unmapped points must be the last ones. If 4 were waiting and this pair came behind
            // them, map would later map the pair a second time and leave out the first two.
            lines.map(); // this one is mapped already
            std::copy_n(ends[0], 3, lines.add());
            std::copy_n(ends[1], 3, lines.add());
        }
    }
    // Leaves room for the next point, since a buffer with 198 points or more is flushed as soon as
    // no polyline is open.
    if (polylines.count >= fewest_points_when_full) flush_polylines(buffer, flush::when_full);
}

// The place for the next point of the open polyline. One that fills the buffer goes on from its last point.
float *add_point(context_buffer &buffer) {
    point_buffer &polylines = buffer.polylines;
    if (polylines.count == most_points) {
        float_point joint;
        // Copied out first, because ending the polyline may flush the buffer and change its
        // points.
        std::copy_n(polylines.points[most_points - 1], 3, joint);
        end_polyline(buffer);
        std::copy_n(joint, 3, polylines.add());
        // The joint counts as the first point of the new polyline. One of 250 points in an empty
        // buffer thus becomes one of 200 and one of 51, which share a point.
        buffer.open_count = 1;
    }
    ++buffer.open_count;
    return polylines.add();
}

// Lines to points that are no numbers, or so far away that a view could make them infinite, are left out: when they are
// played, an infinite point would take along all that shares its item.
bool is_somewhere(const float *point) {
    constexpr float farthest = 1e30f;
    // Written with <= because each comparison with a value that is no number is false, so such a
    // point is turned down as well.
    return std::fabs(point[0]) <= farthest && std::fabs(point[1]) <= farthest && std::fabs(point[2]) <= farthest;
}
void draw_to(context_buffer &buffer, const float *point) {
    if (is_somewhere(point))
        map_point(recorder().matrix, point, add_point(buffer));
    else
        end_polyline(buffer);
}

} // namespace

void dl_buffer_line(const float_point a, const float_point b) {
    if (is_somewhere(a) && is_somewhere(b)) lines_with_room(select_buffer()).add_line(a, b);
}

void dl_buffer_move(const float_point point) {
    context_buffer &buffer = select_buffer();
    end_polyline(buffer);
    // Already puts the point into the buffer as a possible start. If no draw follows, end_polyline
    // drops it again.
    draw_to(buffer, point);
    // Kept as it came, without mapping, since draw_to maps it when a polyline starts from it
    // again.
    std::copy_n(point, 3, last_point);
}
void dl_buffer_draw(const float_point point) {
    context_buffer &buffer = select_buffer();
    // Nothing is open after a flush, after a point too far away, or when sorting has chosen
    // another buffer. The line then starts again from the last point.
    if (!buffer.open_count) draw_to(buffer, last_point);
    draw_to(buffer, point);
    std::copy_n(point, 3, last_point);
}

void dl_buffer_polylines(const float_point *points, const int *counts, int polyline_count) {
    context_buffer &buffer = select_buffer();
    end_polyline(buffer);
    for (int i = 0; i < polyline_count; points += counts[i++]) {
        if (counts[i] < 2) {
            // In run mode 0 a polyline that is too short is skipped, and the step of the loop
            // still moves past its points. In other modes it is reported and ends the program.
            if (get_run_mode() == 0) continue;
            kov_printf("Attempt to draw a polyline made of less than 2 points!\n");
            crash();
        }
        for (int k = 0; k < counts[i]; ++k)
            draw_to(buffer, points[k]);
        end_polyline(buffer);
    }
}

// These points are in the system of the list already, so they are only narrowed to float, without
// the matrix and without the test for far points.
void dl_buffer_mapped_polyline(const vector *points, int count) {
    context_buffer &buffer = select_buffer();
    end_polyline(buffer);
    for (int i = 0; i < count; ++i)
        std::copy_n(points[i], 3, add_point(buffer));
    end_polyline(buffer);
}

void dl_record_multi_lines() {
    if (!recorder().is_recording || !recorder().list) return;
    for (context_buffer &buffer : buffers) {
        // Comes first, because a polyline of two points moves to the single lines, which are
        // flushed last.
        end_polyline(buffer);
        flush_polylines(buffer, flush::all);
        flush_lines(buffer, flush::all);
    }
    // Has to wait until all buffers are flushed, as the flushes are what fills the overlap store.
    if (recorder().checks_overlaps) opt_finish_overlap_lines(write_lines);
}

// Maps with the matrix that the recorder has now, so lines drawn under it must go through here
// before another one is set.
void dl_map_buffered_lines() {
    for (context_buffer &buffer : buffers)
        buffer.lines.map();
}

void dl_reset_context_buffers() {
    // Lines that haven't been written are dropped. The current buffer goes with the others, so the
    // pointer to it must be cleared too.
    buffers.clear();
    current = nullptr;
}

int set_overlap_checking(int on) {
    // Returns the previous setting, so a caller can put it back.
    return std::exchange(recorder().checks_overlaps, on);
}
int get_overlap_checking() {
    return recorder().checks_overlaps;
}
