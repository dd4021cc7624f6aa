// Lines, curves, flat areas and texts.
#include "graphics/backends/x11/server/texts.h"
#include "graphics/backends/xgl/layer/lighting.h"
#include "graphics/backends/xgl/layer/rasters.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace {

// Draws lines, curves, flat areas, markers and texts given in space. Their points go through the
// context's pipeline and are clipped, then reach the raster either as X requests or, for lines and
// areas while hidden surfaces are on and lines aren't inverted, through its frame buffer. Curves
// and rectangles first become a figure, a list of points in space, and from there go the way of a
// polyline or of a filled polygon. Drawing through X takes the pen from the raster first, then
// sets the colour, then sends the request.
constexpr float whole_turn = 2 * std::numbers::pi_v<float>;

// --- lines through X ---

// Colours fade with the distance in so many steps.
constexpr int fading_steps = 32;

// Collects lines of one colour. Pieces that follow one another are drawn as one line: where lines are inverted, their
// common points would be left out.
class drawn_lines {
public:
    drawn_lines(xgl_context &context, const xgl_color &color)
        : pen(context.raster().use(context)), raster(context.raster()) {
        raster.set_color(color);
    }
    // Two-point pieces wait in segments until here, so an object must end before the lines of
    // another colour are begun. The open run is ended first, as it may still add a segment.
    ~drawn_lines() {
        end_run();
        if (!segments.empty())
            XDrawSegments(pen.display, pen.drawable, pen.gc, segments.data(), static_cast<int>(segments.size()));
    }
    // A copy would send the same segments again from its own destructor, and inverted lines drawn
    // twice would vanish.
    drawn_lines(const drawn_lines &) = delete;

    void reserve(int count) { segments.reserve(count); }
    void add(const device_point &from, const device_point &to) {
        const XPoint start = {pixel(from.x), pixel(from.y)}, end = {pixel(to.x), pixel(to.y)};
        // Ends are compared in whole pixels. After (0,0)-(5,0), a piece (5,0)-(9,4) makes one run
        // of three points, while one that starts at (20,0) ends the run and begins another.
        if (run.empty() || run.back().x != start.x || run.back().y != start.y) {
            end_run();
            run.push_back(start);
        }
        run.push_back(end);
    }
    // Leaves an open run as it is, since the piece goes straight to the segments.
    void add_alone(const device_point &from, const device_point &to) { // what no other piece follows
        segments.push_back({pixel(from.x), pixel(from.y), pixel(to.x), pixel(to.y)});
    }
    // Longer runs are sent at once, single pieces only by the destructor, so the order of requests
    // may differ from the order of calls. A run is either empty or has at least two points,
    // because add puts in an end after each start.
    void end_run() {
        if (run.size() == 2)
            segments.push_back({run[0].x, run[0].y, run[1].x, run[1].y});
        else if (run.size() > 2)
            x_draw_polyline(pen.display, pen.drawable, pen.gc, run);
        run.clear();
    }

private:
    const window_raster::pen pen;
    window_raster &raster;
    std::vector<XPoint> run;
    std::vector<XSegment> segments;
};

// The same for lines that fade: each step has a colour of its own.
void draw_faded(xgl_context &context, const depth_cue &cue, const xgl_color &color,
                const std::vector<std::pair<device_point, device_point>> &lines) {
    // One list more than there are steps, since both share 0 and share 1 have a colour.
    std::vector<std::pair<device_point, device_point>> steps[fading_steps + 1];
    const auto step_at = [&](float z) { return cue.share_at(z) * fading_steps; };
    for (const auto &[from, to] : lines) {
        // One piece for each step that the line crosses, and one more. Shares of 0.25 and 0.5 at
        // the ends are steps 8 and 16, which gives 9 pieces; a line at one depth stays whole.
        const int pieces = static_cast<int>(std::fabs(step_at(from.z) - step_at(to.z))) + 1;
        const auto point = [&, &from = from, &to = to](int i) {
            return between(from, to, static_cast<float>(i) / static_cast<float>(pieces));
        };
        for (int i = 0; i < pieces; ++i) {
            // The end of a piece and the start of the next come from the same call of point with
            // the same number, so they fall on the same pixel and add can join them within a step.
            const device_point start = point(i), end = point(i + 1);
            // The depth in the middle decides for the whole piece, rounded to the nearest step:
            // 8.4 goes to step 8, 8.6 to step 9.
            const int step = static_cast<int>(step_at((start.z + end.z) / 2) + 0.5F);
            steps[std::clamp(step, 0, fading_steps)].emplace_back(start, end);
        }
    }
    for (int step = 0; step <= fading_steps; ++step) {
        if (steps[step].empty()) continue;
        // Lives for one pass only, so its lines are sent before the next step sets another colour.
        drawn_lines drawn(context, cue.faded(color, static_cast<float>(step) / fading_steps));
        for (const auto &[from, to] : steps[step])
            drawn.add(from, to);
    }
}

// --- lines among surfaces ---

void draw_in_depth(xgl_context &context, const device_point &from, const device_point &to, const lanes &color) {
    frame_buffer &surfaces = context.raster().surfaces();
    surfaces.set_pipeline(&context.pipeline());
    const auto end = [&](const device_point &p, float shift_x, float shift_y) {
        lanes value = color;
        // The fourth lane carries the depth, not a part of the colour.
        value[3] = p.z;
        return shaded_point{p.x + shift_x, p.y + shift_y, value};
    };
    // A wide line is made of parallel lines one pixel apart, at most 64 of them. A width of 3
    // gives shifts of -1, 0 and 1, a width of 2 gives -1 and 0.
    const int width = std::clamp(static_cast<int>(context.real(xgl_line_width) + 0.5F), 1, 64);
    // The copies are shifted across the main direction: up and down for flat lines, sideways for
    // steep ones and exact diagonals. Shifted along it, they would mostly cover one another.
    const bool is_flat = std::fabs(to.x - from.x) > std::fabs(to.y - from.y);
    for (int i = 0; i < width; ++i) {
        const float shift = static_cast<float>(i - width / 2);
        surfaces.draw_line(end(from, is_flat ? 0 : shift, is_flat ? shift : 0),
                           end(to, is_flat ? 0 : shift, is_flat ? shift : 0));
    }
}

// --- points ---

template <class Point> const Point &point_at(const xgl_point_list &list, int i) {
    return static_cast<const Point *>(list.points)[i];
}
// Calls work for the part of each line that is left after clipping, with the number of its end
// point. The list must have at least one point, as the first is read before the loop; a single
// point gives no line.
template <class Point, class Work> void each_line(const xgl_pipeline &view, const xgl_point_list &list, Work work) {
    device_point before = view.map(point_at<Point>(list, 0).position);
    for (int i = 1; i < list.count; ++i) {
        const device_point point = view.map(point_at<Point>(list, i).position);
        // Clipping moves the ends, so it works on copies. The next line has to start from the true
        // point, not from where this one was cut.
        device_point from = before, to = point;
        if (view.clip(&from, &to)) work(from, to, i);
        before = point;
    }
}

// Inverted lines go through X even while hidden surfaces are on.
bool is_in_depth(const xgl_context &context) {
    return context.number(xgl_hidden_surfaces) && context.number(xgl_raster_operation) != xgl_invert;
}

// Lists whose points have colours are drawn line by line.
template <class Point> void draw_colored(xgl_context &context, const xgl_point_list &list) {
    const xgl_pipeline &view = context.pipeline();
    const bool in_depth = is_in_depth(context);
    each_line<Point>(view, list, [&](const device_point &from, const device_point &to, int i) {
        // A line has the colour of its end point, so the colour of the first point in a list isn't
        // used.
        const xgl_color &color = point_at<Point>(list, i).color;
        if (in_depth)
            draw_in_depth(context, from, to, color_lanes(context, color));
        else
            drawn_lines(context, color).add(from, to);
    });
}

// Takes one of three ways: into the frame buffer, in fading steps, or as plain lines in one
// colour. The first is tested before the depth cue, so draw_faded only gets lines that go through
// X.
template <class Point>
void draw_plain(xgl_context &context, std::span<const xgl_point_list> lists, const xgl_color &color) {
    const xgl_pipeline &view = context.pipeline();
    if (is_in_depth(context)) {
        const lanes value = color_lanes(context, color);
        for (const xgl_point_list &list : lists)
            each_line<Point>(view, list, [&](const device_point &from, const device_point &to, int) {
                draw_in_depth(context, from, to, value);
            });
        return;
    }
    if (const depth_cue cue(context); cue.is_on()) {
        std::vector<std::pair<device_point, device_point>> lines;
        for (const xgl_point_list &list : lists)
            each_line<Point>(view, list, [&](const device_point &from, const device_point &to, int) {
                lines.emplace_back(from, to);
            });
        return draw_faded(context, cue, color, lines);
    }
    drawn_lines drawn(context, color);
    // Room for one segment per list, which is what many separate two-point lists need.
    drawn.reserve(static_cast<int>(lists.size()));
    for (const xgl_point_list &list : lists) {
        if (list.count == 2) {
            device_point from = view.map(point_at<Point>(list, 0).position),
                         to = view.map(point_at<Point>(list, 1).position);
            if (view.clip(&from, &to)) drawn.add_alone(from, to);
            continue;
        }
        each_line<Point>(view, list,
                         [&](const device_point &from, const device_point &to, int) { drawn.add(from, to); });
        // Keeps lists apart: without this, a list that starts on the last pixel of the one before
        // would be joined to it.
        drawn.end_run();
    }
}

// --- curves and areas ---

// Points of a plane figure, where it lies in space.
struct figure {
    // Neither the origin nor the directions are copied, so both must outlive the figure. The
    // origin may be null as long as add isn't called.
    const float *origin;
    const xgl_directions &directions;
    std::vector<xgl_point> points;

    void add(float x, float y) {
        xgl_point point;
        for (int axis = 0; axis < 3; ++axis)
            point.position[axis] = origin[axis] + x * directions[0][axis] + y * directions[1][axis];
        points.push_back(point);
    }
    // Refers to the figure's own points, so it must be made anew after a point is added.
    xgl_point_list list() const {
        return {xgl_point_type::plain, nullptr, static_cast<int>(points.size()), 0, points.data()};
    }
};

// As many as keep a curve within a quarter of a pixel of a true one.
int pieces_of(const xgl_context &context, float radius, float angle) {
    const lanes *const rows = context.pipeline().to_device;
    // The longer of the two rows tells how many pixels a unit in space covers at most across or
    // down the screen.
    const float scale = std::max(std::hypot(rows[0][0], rows[0][1]), std::hypot(rows[1][0], rows[1][1]));
    const float pixels = std::max(std::fabs(radius) * scale, 1.0F);
    // A chord over the angle s leaves its arc by r * (1 - cos(s / 2)); this is solved for a
    // quarter of a pixel. With a radius of 100 pixels the step is about 0.141, and a whole turn
    // takes 45 pieces.
    const float step = 2 * std::acos(std::max(1 - 0.25F / pixels, 0.0F));
    const float pieces = std::fabs(angle) / step;
    // Compared before the conversion to int, so that an infinite or undefined count also ends at
    // 2000 instead of overflowing.
    return pieces < 2000 ? std::max(static_cast<int>(pieces) + 1, 6) : 2000;
}

// The corners of an area in whole pixels. Far ones come nearer, or X would have no numbers for them; edges that are
// seen keep their directions.
std::vector<shaded_point> corners_of(const xgl_context &context, const xgl_point_list &list) {
    constexpr float margin = 8000;
    // Kept between calls to save allocations. The result is a separate vector, but two calls can't
    // run at the same time.
    static std::vector<area_corner> corners;
    const xgl_pipeline &view = context.pipeline();
    const lanes color = color_lanes(context, context.get<xgl_color>(xgl_front_color));
    corners.clear();
    for (int i = 0; i < list.count; ++i)
        corners.push_back({view.map(point_at<xgl_point>(list, i).position), color});
    view.clip(&corners, margin);
    const auto has_place = [](const area_corner &corner) {
        // One sum finds a bad value in any of the three: infinities of opposite signs give NaN,
        // which isn't finite either. The area is then left out whole, as fill ignores an empty
        // list.
        return std::isfinite(corner.place.x + corner.place.y + corner.place.z);
    };
    if (!std::ranges::all_of(corners, has_place)) return {};
    std::vector<shaded_point> out(corners.size());
    std::ranges::transform(corners, out.begin(), [](const area_corner &corner) {
        const device_point place = divided(corner.place);
        lanes value = corner.value;
        value[3] = place.z;
        return shaded_point{float(pixel(place.x)), float(pixel(place.y)), value};
    });
    return out;
}

// Of an upright rectangle; others stay as they are.
std::vector<shaded_point> with_whole_edge(const std::vector<shaded_point> &corners) {
    // X leaves out the pixels on the right and bottom edges of a filled polygon, so these edges
    // move out by one. Corners from (10,5) to (20,8) become (10,5) to (21,9), which fills 11
    // columns and 4 rows.
    if (corners.empty()) return corners;
    const auto [left, right] = std::ranges::minmax(corners, {}, &shaded_point::x);
    const auto [top, bottom] = std::ranges::minmax(corners, {}, &shaded_point::y);
    std::vector<shaded_point> out;
    for (const auto &[x, y, right_of, below] : {std::tuple{left.x, top.y, 0, 0},
                                                {right.x, top.y, 1, 0},
                                                {right.x, bottom.y, 1, 1},
                                                {left.x, bottom.y, 0, 1}}) {
        const auto is_there = [x = x, y = y](const shaded_point &at) { return at.x == x && at.y == y; };
        const auto found = std::ranges::find_if(corners, is_there);
        // Also the way out for a rectangle that clipping has left without one of its four corners.
        if (found == corners.end()) return corners; // it is turned
        out.push_back({x + static_cast<float>(right_of), y + static_cast<float>(below), found->value});
    }
    return out;
}

// Expects corners from corners_of: whole numbers, near enough to fit the short coordinates of X.
void fill(xgl_context &context, const std::vector<shaded_point> &corners) {
    if (corners.size() < 3) return;
    if (is_in_depth(context)) {
        frame_buffer &surfaces = context.raster().surfaces();
        surfaces.set_pipeline(&context.pipeline());
        return surfaces.fill_area(corners);
    }
    std::vector<XPoint> points(corners.size());
    std::ranges::transform(corners, points.begin(), [](const shaded_point &at) {
        return XPoint{static_cast<short>(at.x), static_cast<short>(at.y)};
    });
    const auto [display, drawable, gc] = context.raster().use(context);
    context.raster().set_color(context.get<xgl_color>(xgl_front_color));
    // Complex, because the boundary may cross itself. X closes the polygon on its own.
    XFillPolygon(display, drawable, gc, points.data(), static_cast<int>(points.size()), Complex, CoordModeOrigin);
}

void draw_line_through(xgl_context &context, const figure &shape) {
    const xgl_point_list line = shape.list();
    draw_plain<xgl_point>(context, {&line, 1}, context.get<xgl_color>(xgl_line_color));
}

// Needs at least one point. For an outline it adds the first point again at the end, which closes
// the line but changes the figure.
void draw_area(xgl_context &context, figure &shape) {
    if (context.number(xgl_interior) == xgl_filled) return fill(context, corners_of(context, shape.list()));
    shape.points.push_back(xgl_point(shape.points.front()));
    draw_line_through(context, shape);
}

void draw_ellipse(xgl_context &context, const xgl_ellipse &arc, const xgl_directions &directions) {
    // An end that isn't after the start means a whole turn, and more than a turn is cut to one.
    const float extent = arc.end > arc.start ? std::min(arc.end - arc.start, whole_turn) : whole_turn;
    const bool is_whole = extent >= whole_turn;
    const int pieces = pieces_of(context, std::max(std::fabs(arc.axes[0]), std::fabs(arc.axes[1])) / 2, extent);
    figure shape{arc.center, directions, {}};
    shape.points.reserve(pieces + 2);
    // An open arc needs a point more than it has pieces, while the last piece of a whole ellipse
    // leads back to its first point: 12 pieces take 13 points in an arc, 12 in an ellipse.
    for (int i = 0; i < pieces + !is_whole; ++i) {
        const float angle = arc.start + extent * static_cast<float>(i) / static_cast<float>(pieces);
        // The axes are full lengths, hence the halves. The next line turns the point within the
        // plane of the figure.
        const float x = arc.axes[0] / 2 * std::cos(angle), y = arc.axes[1] / 2 * std::sin(angle);
        shape.add(x * std::cos(arc.turn) - y * std::sin(arc.turn), x * std::sin(arc.turn) + y * std::cos(arc.turn));
    }
    // A filled arc is closed by the straight line between its ends; otherwise an arc stays open. A
    // whole ellipse is closed in both cases.
    const bool is_area = is_whole || context.number(xgl_interior) == xgl_filled;
    is_area ? draw_area(context, shape) : draw_line_through(context, shape);
}

} // namespace

void xgl_multipolyline(xgl_object *object, int count, const xgl_point_list *lists) {
    xgl_context &context = context_of(object);
    if (count <= 0) return;
    const xgl_color &color = context.get<xgl_color>(xgl_line_color);
    const std::span all(lists, count);
    const auto has_points = [](const xgl_point_list &list) { return list.count > 0; };
    if (!std::ranges::all_of(all, has_points)) {
        // The call for a single list with points passes the test above, so this goes only one
        // level deep.
        for (const xgl_point_list &list : all)
            if (has_points(list)) xgl_multipolyline(object, 1, &list);
        return;
    }
    // The type of the first list decides how all of them are read, so they must have the same one.
    switch (lists->type) {
    case xgl_point_type::plain:
        return draw_plain<xgl_point>(context, all, color);
    case xgl_point_type::normal:
        return draw_plain<xgl_normal_point>(context, all, color);
    case xgl_point_type::color:
        for (const xgl_point_list &list : all)
            draw_colored<xgl_color_point>(context, list);
        return;
    case xgl_point_type::color_normal:
        for (const xgl_point_list &list : all)
            draw_colored<xgl_color_normal_point>(context, list);
    }
}

void xgl_multimarker(xgl_object *object, const xgl_point_list &points) {
    xgl_context &context = context_of(object);
    const xgl_pipeline &view = context.pipeline();
    const auto [display, drawable, gc] = context.raster().use(context);
    context.raster().set_color(context.get<xgl_color>(xgl_line_color));
    for (int i = 0; i < points.count; ++i) {
        const device_point place = view.map(point_at<xgl_point>(points, i).position);
        // The test of w comes first, since both divisions depend on it: a point behind the eye or
        // too close to it has no place on the screen.
        if (place.w >= least_w && view.is_seen(divided(place)))
            XDrawPoint(display, drawable, gc, pixel(place.x / place.w), pixel(place.y / place.w));
    }
}

void xgl_multiarc(xgl_object *object, const xgl_arc &arc, const xgl_directions &directions) {
    // An ellipse is given by its full axes, so the radius is doubled.
    const float across = 2 * arc.radius;
    draw_ellipse(context_of(object),
                 {{arc.center[0], arc.center[1], arc.center[2]}, {across, across}, 0, arc.start, arc.end}, directions);
}
void xgl_multicircle(xgl_object *object, const float center[3], float radius, const xgl_directions &directions) {
    xgl_multiarc(object, {{center[0], center[1], center[2]}, radius, 0, whole_turn}, directions);
}
void xgl_multi_elliptical_arc(xgl_object *object, const xgl_ellipse &arc, const xgl_directions &directions) {
    draw_ellipse(context_of(object), arc, directions);
}
void xgl_multirectangle(xgl_object *object, const xgl_flat_rectangle &rectangle, const xgl_directions &directions) {
    figure shape{rectangle.corner, directions, {}};
    for (const auto &[x, y] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 1}})
        shape.add(static_cast<float>(x) * rectangle.width, static_cast<float>(y) * rectangle.height);
    xgl_context &context = context_of(object);
    // An outline isn't widened, as lines cover the pixels they run through, unlike the edges of a
    // filled area.
    if (context.number(xgl_interior) == xgl_outlined) return draw_area(context, shape);
    fill(context, with_whole_edge(corners_of(context, shape.list())));
}

// The normal isn't used. Points are read as plain ones whatever type the list has, and are copied
// because draw_area may add one.
void xgl_polygon(xgl_object *object, const float[3], const xgl_point_list &boundary) {
    figure shape{nullptr, {}, {}};
    const auto *const points = static_cast<const xgl_point *>(boundary.points);
    shape.points.assign(points, points + boundary.count);
    if (boundary.count > 0) draw_area(context_of(object), shape);
}

void xgl_stroke_text(xgl_object *object, const wchar_t *text, const float position[3]) {
    xgl_context &context = context_of(object);
    const device_point place = context.pipeline().map(position);
    // Only the start of the text is placed in space. It isn't tested against the limits of the
    // view, so a text that begins outside can still show its rest.
    if (place.w < least_w) return;
    const auto [display, drawable, gc] = context.raster().use(context);
    context.raster().set_color(context.get<xgl_color>(xgl_text_color));
    x_draw_string(display, drawable, gc, x_get_all_cs_fonts(text_font), pixel(place.x / place.w),
                  pixel(place.y / place.w), text);
}
