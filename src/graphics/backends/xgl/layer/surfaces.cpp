// Triangles and polygons under lights, which go into the raster's frame buffer.
#include "graphics/backends/xgl/layer/lighting.h"
#include "graphics/backends/xgl/layer/rasters.h"

#include <algorithm>
#include <cmath>

namespace {

// Where the points of a list have their parts.
class point_reader {
public:
    explicit point_reader(const xgl_point_list &list)
        : points(static_cast<const float *>(list.points)), has_normals(has(list, xgl_point_type::normal)),
          has_colors(has(list, xgl_point_type::color)),
          size(3 + (has_colors ? 3 : 0) + (has_normals ? 3 : 0) + list.data_count) {}

    const float *position(int i) const { return points + std::ptrdiff_t{i} * size; }
    const float *normal(int i) const { return has_normals ? position(i) + (has_colors ? 6 : 3) : nullptr; }
    const xgl_color *color(int i) const {
        return has_colors ? reinterpret_cast<const xgl_color *>(position(i) + 3) : nullptr;
    }

private:
    static bool has(const xgl_point_list &list, xgl_point_type part) {
        return list.type == part || list.type == xgl_point_type::color_normal;
    }

    const float *const points;
    const bool has_normals, has_colors;
    const int size; // in words
};
static_assert(sizeof(xgl_normal_point) == 24 && sizeof(xgl_color_normal_point) == 36);

enum lit_state { not_lit, lit_in_front, lit_behind }; // as a part of a front face or of a back face

// A point on its way to the pixels. Its colour is found when the first triangle with it is seen.
struct corner {
    shaded_point shown;  // with a colour once it is lit; with a normal, it has no place before that, either
    device_point place;  // the same before the division by w
    space_vector normal; // in the space of the lights
    const float *position;
    const xgl_color *color; // null without one
    float facing;           // positive where the normal points to the eye
    bool has_normal;
    lit_state lit_as;
};

// On the screen, where y runs down. It holds for corners behind the eye, too, which have no place there.
bool runs_clockwise(const device_point &a, const device_point &b, const device_point &c) {
    const double w = a.w, x = a.x, y = a.y;
    return x * (double{b.y} * c.w - double{c.y} * b.w) - y * (double{b.x} * c.w - double{c.x} * b.w) +
               w * (double{b.x} * c.y - double{c.x} * b.y) >
           0;
}

class surface_drawer {
public:
    explicit surface_drawer(xgl_context &context)
        : context(context), view(context.pipeline()), cue(context), shader(current_shader(context)),
          picture(context.raster().surfaces()) {
        style.mixes = context.number(xgl_transparency_method) == xgl_mix_colors;
        style.tests_depth = context.number(xgl_hidden_surfaces) != 0;
        picture.set_pipeline(&view);
    }

    void begin(const point_reader &points, int i, corner *out) const {
        const float *const normal = points.normal(i);
        out->position = points.position(i);
        out->color = points.color(i);
        out->has_normal = normal;
        out->normal = normal ? shader.turn(normal) : space_vector{};
        out->facing = normal ? shader.facing(out->normal, out->position) : 0;
        out->lit_as = not_lit;
        if (!normal) place(out);
    }

    // Points that look to the eye are lit together: nearly all of them are parts of front faces.
    void begin(const point_reader &points, int first, std::span<corner> out, bool lights) const {
        corner *all[4];
        float most = 0;
        for (std::size_t i = 0; i < out.size(); ++i) {
            all[i] = &out[i];
            begin(points, first + static_cast<int>(i), all[i]);
            most = std::max(most, all[i]->facing);
        }
        if (lights && most > 0) light({all, out.size()}, shader.face_of(true), nullptr, lit_in_front);
    }

    // Without normals, its corners run clockwise in front faces.
    void draw(corner &a, corner &b, corner &c, const float *facet) {
        if (facet) return draw_facet(a, b, c, shader.turn(facet));
        const bool is_front =
            a.has_normal ? a.facing + b.facing + c.facing > 0 : runs_clockwise(a.place, b.place, c.place);
        if (!shader.drops(is_front)) draw_face(a, b, c, is_front);
    }

private:
    // Most surfaces come in many calls without a change between them.
    static const surface_shader &current_shader(const xgl_context &context) {
        static surface_shader shader;
        static unsigned made_at;
        static const xgl_context *made_for;
        if (made_at != xgl_change_count() || made_for != &context) shader = surface_shader(context);
        made_at = xgl_change_count();
        made_for = &context;
        return shader;
    }

    void draw_face(corner &a, corner &b, corner &c, bool is_front) {
        const surface_shader::face &material = shader.face_of(is_front);
        light({&a, &b, &c}, material, nullptr, is_front);
        fill(a, b, c, material.transparency);
    }
    void draw_facet(corner &a, corner &b, corner &c, const space_vector &normal) {
        const bool is_front = shader.facing(normal, a.position) > 0;
        if (shader.drops(is_front)) return;
        const surface_shader::face &material = shader.face_of(is_front);
        const bool is_flat = material.lighting == xgl_lit_per_facet;
        if (is_flat) a.lit_as = b.lit_as = c.lit_as = not_lit;
        light({&a, &b, &c}, material, is_flat || !a.has_normal ? &normal : nullptr, is_front);
        fill(a, b, c, material.transparency);
    }

    // Those that aren't lit in this way yet, by their own normals or a common one.
    void light(std::initializer_list<corner *> corners, const surface_shader::face &material,
               const space_vector *normal, bool is_front) const {
        const lit_state needed = is_front ? lit_in_front : lit_behind;
        corner *dark[4];
        int count = 0;
        for (corner *const point : corners)
            if (point->lit_as != needed) dark[count++] = point;
        if (count) light({dark, static_cast<std::size_t>(count)}, material, normal, needed);
    }
    void light(std::span<corner *const> corners, const surface_shader::face &material, const space_vector *normal,
               lit_state lit_as) const {
        surface_shader::point points[4];
        const std::span lit(points, corners.size());
        std::ranges::transform(corners, points, [&](const corner *from) {
            const bool has_own_color = material.has_own_colors && from->color;
            return surface_shader::point{has_own_color ? color_lanes(context, *from->color) : material.color,
                                         normal ? normal : &from->normal, from->position};
        });
        if (material.lighting >= xgl_lit_per_facet && (normal || corners[0]->has_normal))
            shader.light(material, lit_as == lit_in_front, lit);
        for (std::size_t i = 0; i < corners.size(); ++i) {
            corner &point = *corners[i];
            if (point.lit_as == not_lit && point.has_normal) place(&point);
            const float depth = point.shown.value[3];
            point.lit_as = lit_as;
            point.shown.value = cue.is_on() ? cue.faded(points[i].color, cue.share_at(depth)) : points[i].color;
            point.shown.value[3] = depth;
        }
    }

    void place(corner *out) const {
        out->place = view.map(out->position);
        out->shown = to_point(out->place, lanes{});
    }
    shaded_point to_point(const device_point &place, lanes value) const {
        const device_point seen = view.is_perspective ? divided(place) : place;
        value[3] = seen.z;
        return {seen.x, seen.y, value};
    }

    void fill(const corner &a, const corner &b, const corner &c, float transparency) {
        const auto is_in_front = [&](const corner &at) { return view.is_in_front(at.place); };
        style.transparency = transparency;
        if (view.is_perspective && !(is_in_front(a) && is_in_front(b) && is_in_front(c)))
            fill_part_in_front({&a, &b, &c});
        else
            fill(a.shown, b.shown, c.shown);
    }
    void fill(const shaded_point &a, const shaded_point &b, const shaded_point &c) {
        const auto is_within = [&](const shaded_point &p) {
            return p.value[3] >= view.nearest && p.value[3] <= view.farthest;
        };
        style.clips_depth = view.clips_depth && !(is_within(a) && is_within(b) && is_within(c));
        picture.fill_triangle(a, b, c, style);
    }

    void fill_part_in_front(const std::array<const corner *, 3> &corners) {
        constexpr float margin = 1; // cut edges are no edges
        static std::vector<area_corner> left;
        left.clear();
        for (const corner *const at : corners)
            left.push_back({at->place, at->shown.value});
        view.clip(&left, margin);
        const auto point = [&](std::size_t i) { return to_point(left[i].place, left[i].value); };
        for (std::size_t i = 2; i < left.size(); ++i)
            fill(point(0), point(i - 1), point(i));
    }

    const xgl_context &context;
    const xgl_pipeline &view;
    const depth_cue cue;
    const surface_shader &shader;
    frame_buffer &picture;
    surface_style style;
};

bool is_drawn_at_once(const xgl_context &context) { // in one colour
    return !context.number(xgl_hidden_surfaces) && context.number(xgl_front_lighting) <= xgl_unlit &&
           context.number(xgl_front_source) != xgl_colors_of_points;
}

} // namespace

void xgl_multi_simple_polygon(xgl_object *object, const xgl_facet_list *facets, const xgl_point_list &points) {
    constexpr float no_normal[3] = {};
    xgl_context &context = context_of(object);
    if (points.count < 3) return;
    if (is_drawn_at_once(context) || context.number(xgl_interior) == xgl_outlined) {
        if (points.type == xgl_point_type::plain) xgl_polygon(object, no_normal, points);
        return;
    }
    surface_drawer drawer(context);
    const point_reader all(points);
    corner first, sides[2];
    drawer.begin(all, 0, &first);
    drawer.begin(all, 1, &sides[1]);
    for (int i = 2; i < points.count; ++i) {
        corner &before = sides[(i + 1) % 2], &last = sides[i % 2];
        drawer.begin(all, i, &last);
        drawer.draw(first, before, last, facets ? facets->normals[0] : nullptr);
    }
}

void xgl_triangle_strip(xgl_object *object, const xgl_facet_list *facets, const xgl_point_list &points) {
    if (points.count < 3) return;
    surface_drawer drawer(context_of(object));
    const point_reader all(points);
    corner near[8]; // the last four points and the next ones
    for (unsigned i = 0, count = points.count; i < count; ++i) {
        if (i % 4 == 0) drawer.begin(all, i, {&near[i % 8], std::min(count - i, 4U)}, !facets);
        if (i < 2) continue;
        // Every second triangle runs the other way; the first one of a strip counterclockwise.
        const unsigned second = i % 2 ? i - 1 : i, third = i % 2 ? i : i - 1;
        drawer.draw(near[(i - 2) % 8], near[second % 8], near[third % 8], facets ? facets->normals[i - 2] : nullptr);
    }
}
