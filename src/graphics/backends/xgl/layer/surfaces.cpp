// Triangles and polygons under lights, which go into the raster's frame buffer.
#include "graphics/backends/xgl/layer/lighting.h"
#include "graphics/backends/xgl/layer/rasters.h"

#include <algorithm>
#include <cmath>

namespace {

// A point on its way to the pixels. Its colour is found when the first triangle with it is seen.
struct corner {
    shaded_point shown;             // with the depth and, once it is lit, the colour
    device_point place;             // the same before the division by w
    const float *position, *normal; // null without one
    const xgl_color *color;         // null without one
    float facing;                   // positive where the normal points to the eye
    int lit_as;                     // 0 not yet, 1 as a part of a front face, 2 of a back face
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
          picture(context.raster().surfaces()), style{.transparency = 0,
                                                      .mixes = context.number(xgl_transparency_method) == 2,
                                                      .tests_depth = context.number(xgl_hidden_surfaces) != 0,
                                                      .clips_depth = false} {
        picture.set_pipeline(&view);
    }

    void begin(const float *position, const float *normal, const xgl_color *color, corner *out) const {
        out->place = view.map(position);
        out->shown = to_point(out->place, lanes{});
        out->position = position;
        out->normal = normal;
        out->color = color;
        out->facing = normal ? shader.facing(normal, position) : 0;
        out->lit_as = 0;
    }

    // Without normals, its corners run clockwise in front faces.
    void draw(corner &a, corner &b, corner &c, const float *facet) {
        const float facing = facet ? shader.facing(facet, a.position) : a.facing + b.facing + c.facing;
        const bool is_front = facet || a.normal ? facing > 0 : runs_clockwise(a.place, b.place, c.place);
        if (shader.drops(is_front)) return;
        const surface_shader::face &material = shader.face_of(is_front);
        style.transparency = material.transparency;
        for (corner *const point : {&a, &b, &c})
            if (point->lit_as != (is_front ? lit_in_front : lit_behind) || is_flat(material, facet))
                light(*point, material, facet, is_front);
        if (view.is_perspective && std::min({a.place.w, b.place.w, c.place.w}) < least_w)
            draw_part_in_front({&a, &b, &c});
        else
            fill(a.shown, b.shown, c.shown);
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

    static constexpr int lit_in_front = 1, lit_behind = 2;

    static bool is_flat(const surface_shader::face &material, const float *facet) {
        return material.lighting == xgl_lit_per_facet && facet;
    }

    void light(corner &point, const surface_shader::face &material, const float *facet, bool is_front) const {
        point.lit_as = is_front ? lit_in_front : lit_behind;
        const lanes own = material.has_own_colors && point.color ? color_lanes(context, *point.color) : material.color;
        const float *const normal = is_flat(material, facet) || !point.normal ? facet : point.normal;
        const bool is_lit = material.lighting >= xgl_lit_per_facet && normal;
        lanes value = is_lit ? shader.lit(material, own, shader.turn(normal), point.position, is_front) : own;
        const float depth = point.shown.value[3];
        if (cue.is_on()) value = cue.faded(value, cue.share_at(depth));
        value[3] = depth;
        point.shown.value = value;
    }

    shaded_point to_point(const device_point &place, lanes value) const {
        const device_point seen = view.is_perspective ? divided(place) : place;
        value[3] = seen.z;
        return {seen.x, seen.y, value};
    }

    void fill(const shaded_point &a, const shaded_point &b, const shaded_point &c) {
        const auto is_within = [&](const shaded_point &p) {
            return p.value[3] >= view.nearest && p.value[3] <= view.farthest;
        };
        style.clips_depth = view.clips_depth && !(is_within(a) && is_within(b) && is_within(c));
        picture.fill_triangle(a, b, c, style);
    }

    void draw_part_in_front(const std::array<const corner *, 3> &corners) {
        shaded_point left[4];
        int count = 0;
        for (int i = 0; i < 3; ++i) {
            const corner &from = *corners[i], &to = *corners[(i + 1) % 3];
            const float from_w = from.place.w - least_w, to_w = to.place.w - least_w;
            if (from_w >= 0) left[count++] = from.shown;
            if ((from_w >= 0) == (to_w >= 0)) continue;
            const float part = from_w / (from_w - to_w);
            const lanes share = {part, part, part, part};
            const device_point &a = from.place, &b = to.place;
            left[count++] =
                to_point({a.x + part * (b.x - a.x), a.y + part * (b.y - a.y), a.z + part * (b.z - a.z), least_w},
                         from.shown.value + share * (to.shown.value - from.shown.value));
        }
        for (int i = 2; i < count; ++i)
            fill(left[0], left[i - 1], left[i]);
    }

    const xgl_context &context;
    const xgl_pipeline &view;
    const depth_cue cue;
    const surface_shader &shader;
    frame_buffer &picture;
    surface_style style;
};

std::ptrdiff_t size_of_point(const xgl_point_list &list) {
    const auto words = [&](int count) { return std::ptrdiff_t{count + list.data_count} * 4; };
    switch (list.type) {
    case xgl_point_type::plain:
        return words(3);
    case xgl_point_type::color_normal:
        return words(9);
    default:
        return words(6);
    }
}
static_assert(sizeof(xgl_normal_point) == 24 && sizeof(xgl_color_normal_point) == 36);

void begin(const surface_drawer &drawer, const xgl_point_list &list, int i, corner *out) {
    const auto *const place = static_cast<const char *>(list.points) + std::ptrdiff_t{i} * size_of_point(list);
    switch (list.type) {
    case xgl_point_type::normal: {
        const auto &point = *reinterpret_cast<const xgl_normal_point *>(place);
        return drawer.begin(point.position, point.normal, nullptr, out);
    }
    case xgl_point_type::color: {
        const auto &point = *reinterpret_cast<const xgl_color_point *>(place);
        return drawer.begin(point.position, nullptr, &point.color, out);
    }
    case xgl_point_type::color_normal: {
        const auto &point = *reinterpret_cast<const xgl_color_normal_point *>(place);
        return drawer.begin(point.position, point.normal, &point.color, out);
    }
    default:
        return drawer.begin(reinterpret_cast<const xgl_point *>(place)->position, nullptr, nullptr, out);
    }
}

bool is_drawn_at_once(const xgl_context &context) { // in one colour
    return !context.number(xgl_hidden_surfaces) && context.number(xgl_front_lighting) <= xgl_unlit &&
           context.number(xgl_front_source) != 2;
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
    corner first, sides[2];
    begin(drawer, points, 0, &first);
    begin(drawer, points, 1, &sides[1]);
    for (int i = 2; i < points.count; ++i) {
        corner &before = sides[(i + 1) % 2], &last = sides[i % 2];
        begin(drawer, points, i, &last);
        drawer.draw(first, before, last, facets ? facets->normals[0] : nullptr);
    }
}

void xgl_triangle_strip(xgl_object *object, const xgl_facet_list *facets, const xgl_point_list &points) {
    if (points.count < 3) return;
    surface_drawer drawer(context_of(object));
    corner room[3], *a = &room[0], *b = &room[1], *c = &room[2];
    begin(drawer, points, 0, a);
    begin(drawer, points, 1, b);
    for (int i = 2; i < points.count; ++i) {
        begin(drawer, points, i, c);
        // Every second triangle runs the other way; the first one of a strip counterclockwise.
        const float *const facet = facets ? facets->normals[i - 2] : nullptr;
        if (i % 2)
            drawer.draw(*a, *b, *c, facet);
        else
            drawer.draw(*a, *c, *b, facet);
        corner *const oldest = a;
        a = b;
        b = c;
        c = oldest;
    }
}
