/*
 * Attributes of an object lie in one array, indexed by their number less the smallest one that the
 * object knows. Changes of attributes and matrices raise a single global count, and whatever was
 * derived from them, like the pipeline of a context, is computed again once that count has moved.
 * A context owns its two transforms and its lights, and shows them as pointers among its
 * attributes. It can also put chosen attributes on a stack and take them back later. Objects are
 * made with their defaults first and get the settings of the caller afterwards, through the
 * virtual set.
 */
#include "graphics/backends/xgl/layer/objects.h"

#include "graphics/backends/xgl/layer/pipeline.h"
#include "graphics/backends/xgl/layer/rasters.h"

#include <algorithm>
#include <iterator>

namespace {

// Starts at 1 because 0 in computed_at means that nothing has been computed yet.
unsigned change_count = 1;

constexpr xgl_matrix identity = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
constexpr xgl_color black{};
constexpr xgl_box unit_box = {0, 1, 0, 1, 0, 1};

// The cast checks nothing: the object has to be a transform.
xgl_transform &transform_of(xgl_object *object) {
    return *static_cast<xgl_transform *>(object);
}

struct xgl_state : xgl_object {
    xgl_state() : xgl_object(xgl_kind{}, {{xgl_version, "1.0"}}) {}
};

struct line_pattern : xgl_object {
    line_pattern()
        : xgl_object(xgl_kind::line_pattern,
                     {{xgl_segment_count, 0}, {xgl_segments, std::vector<float>()}, {xgl_pattern_offset, 0.0}}) {}
};

struct light : xgl_object {
    light()
        : xgl_object(xgl_kind{}, {{xgl_light_type, int{xgl_ambient_light}},
                                  {xgl_light_color, xgl_color{{1, 1, 1}}},
                                  {xgl_light_direction, std::array<float, 3>{0, 0, -1}},
                                  {xgl_light_position, std::array<double, 3>{}},
                                  {xgl_light_attenuation_1, 1.0},
                                  {xgl_light_attenuation_2, 0.0},
                                  {xgl_light_half_angle, 1.0},
                                  {xgl_light_exponent, 0.0}}) {}
};

} // namespace

// The defaults mustn't be empty, and they fix the range for good: numbers 5, 9 and 7 give a first
// of 5 and five places, with 9 at index 4. The numbers between that aren't in the list get places
// too, with an empty value.
xgl_object::xgl_object(xgl_kind kind, xgl_settings defaults) : kind(kind) {
    const auto by_number = [](const xgl_setting &a, const xgl_setting &b) { return a.attribute < b.attribute; };
    first = std::min_element(defaults.begin(), defaults.end(), by_number)->attribute;
    values.resize(std::max_element(defaults.begin(), defaults.end(), by_number)->attribute - first + 1);
    for (const auto &[attribute, value] : defaults)
        keep(attribute, value);
}

// A number outside of the range throws std::out_of_range. One below the first turns into a huge
// index and throws as well.
const xgl_value &xgl_object::value(xgl_attribute attribute) const {
    return values.at(attribute - first);
}
// The type isn't checked here, so a value of the wrong type shows up later, when get asks for the
// right one. The count rises even when the value is the same as before.
void xgl_object::keep(xgl_attribute attribute, const xgl_value &value) {
    values.at(attribute - first) = value;
    ++change_count;
}
unsigned xgl_change_count() {
    return change_count;
}

// Transforms.

xgl_transform::xgl_transform() : xgl_object(xgl_kind::transform, {{xgl_attribute{}, 0}}), matrix(identity) {}

// The matrix is no attribute and bypasses keep, so the functions that write it must raise the
// count themselves, or contexts would go on with an old pipeline.
void xgl_transform_write(xgl_object *transform, const float matrix[16]) {
    std::copy_n(matrix, 16, transform_of(transform).matrix.begin());
    ++change_count;
}
void xgl_transform_identity(xgl_object *transform) {
    transform_of(transform).matrix = identity;
    ++change_count;
}
// The output may be one of the two inputs, since the product is complete before it gets assigned.
void xgl_transform_multiply(xgl_object *out, const xgl_object *first, const xgl_object *second) {
    transform_of(out).matrix = xgl_product(static_cast<const xgl_transform *>(first)->matrix,
                                           static_cast<const xgl_transform *>(second)->matrix);
    ++change_count;
}

// Contexts.

xgl_context::xgl_context()
    : xgl_object(xgl_kind::context, {{xgl_device, static_cast<xgl_object *>(nullptr)},
                                     {xgl_model_transform, &model},
                                     {xgl_view_transform, &view},
                                     {xgl_clip_bounds, unit_box},
                                     {xgl_vdc_window, unit_box},
                                     {xgl_dc_viewport, unit_box},
                                     {xgl_clip_planes, xgl_clip_sides},
                                     {xgl_background_color, black},
                                     {xgl_new_frame_action, int{xgl_clear}},
                                     {xgl_hidden_surfaces, 0},
                                     {xgl_depth_cue_mode, 0},
                                     {xgl_depth_cue_color, black},
                                     {xgl_depth_cue_planes, std::array<double, 2>{1, 0}},
                                     {xgl_depth_cue_scales, std::array<double, 2>{1, 0}},
                                     {xgl_plane_mask, -1},
                                     {xgl_raster_operation, xgl_copy},
                                     {xgl_line_color, black},
                                     {xgl_line_style, 0},
                                     {xgl_line_pattern, static_cast<xgl_object *>(nullptr)},
                                     {xgl_line_width, 1.0},
                                     {xgl_text_color, black},
                                     {xgl_smoothing, 0},
                                     {xgl_smoothing_filter, 0},
                                     {xgl_front_color, black},
                                     {xgl_back_color, black},
                                     {xgl_interior, xgl_filled},
                                     {xgl_front_source, 0},
                                     {xgl_back_source, 0},
                                     {xgl_face_culling, 0},
                                     {xgl_two_sided, 0},
                                     {xgl_front_lighting, int{xgl_lit_never}},
                                     {xgl_back_lighting, int{xgl_lit_never}},
                                     {xgl_front_ambient, 0.5},
                                     {xgl_back_ambient, 0.5},
                                     {xgl_front_diffuse, 0.5},
                                     {xgl_back_diffuse, 0.5},
                                     {xgl_front_specular, 0.0},
                                     {xgl_back_specular, 0.0},
                                     {xgl_front_specular_color, black},
                                     {xgl_back_specular_color, black},
                                     {xgl_front_specular_power, 1.0},
                                     {xgl_back_specular_power, 1.0},
                                     {xgl_front_transparency, 0.0},
                                     {xgl_back_transparency, 0.0},
                                     {xgl_transparency_method, 0},
                                     {xgl_light_count, 0},
                                     {xgl_lights, std::array<xgl_object *, xgl_max_lights>()},
                                     {xgl_light_switches, std::array<int, xgl_max_lights>()}}),
      computed(std::make_unique<xgl_pipeline>()) {
    // The base has stored null pointers, as the lights are members and don't exist before it is
    // done. The context keeps owning them; the attribute just lends their addresses.
    std::array<xgl_object *, xgl_max_lights> shown;
    std::ranges::generate(lights, [] { return std::make_unique<light>(); });
    std::ranges::transform(lights, shown.begin(), [](const auto &owned) { return owned.get(); });
    keep(xgl_lights, shown);
}
// It stands here because the header only declares xgl_pipeline, and the unique_ptr needs the whole
// type to delete it.
xgl_context::~xgl_context() = default;

// The device is null at first, so it has to be set before anything asks for the raster or the
// pipeline.
window_raster &xgl_context::raster() const {
    return raster_of(get<xgl_object *>(xgl_device));
}

// The count is global: a change to another object also leads to a new pipeline. The reference
// stays the same, but a later call may overwrite what it refers to.
const xgl_pipeline &xgl_context::pipeline() const {
    if (computed_at != change_count) *computed = xgl_pipeline(*this);
    computed_at = change_count;
    return *computed;
}

// For a transform the attribute is just a pointer, which would bring back nothing after a write to
// its matrix. That's why the matrix is copied along with it.
void xgl_context::push(std::initializer_list<xgl_attribute> attributes) {
    std::vector<kept_setting> &settings = kept.emplace_back();
    for (const xgl_attribute attribute : attributes) {
        settings.push_back({attribute, value(attribute), {}});
        if (attribute == xgl_model_transform) settings.back().matrix = model.matrix;
        if (attribute == xgl_view_transform) settings.back().matrix = view.matrix;
    }
}
// Takes back the latest push that is still open; without one, nothing happens.
void xgl_context::pop() {
    if (kept.empty()) return;
    for (const auto &[attribute, value, matrix] : kept.back()) {
        keep(attribute, value);
        // No need to count here: keep has just done it, and nothing computes a pipeline in
        // between.
        if (attribute == xgl_model_transform) model.matrix = matrix;
        if (attribute == xgl_view_transform) view.matrix = matrix;
    }
    kept.pop_back();
}
void xgl_context_push(xgl_object *context, std::initializer_list<xgl_attribute> attributes) {
    context_of(context).push(attributes);
}
void xgl_context_pop(xgl_object *context) {
    context_of(context).pop();
}

// All objects.

xgl_object *xgl_open(int) {
    static xgl_state state;
    return &state;
}

// The window is read for window rasters alone and mustn't be null then. Transforms return early,
// without the settings. The result belongs to the caller until xgl_object_destroy.
xgl_object *xgl_object_create(xgl_object *, xgl_kind kind, const xgl_window *window, xgl_settings settings) {
    xgl_object *made = nullptr;
    switch (kind) {
    case xgl_kind::context:
        made = new xgl_context;
        break;
    case xgl_kind::memory_raster:
        made = new memory_raster;
        break;
    case xgl_kind::window_raster:
        made = new window_raster(*window);
        break;
    case xgl_kind::transform:
        return new xgl_transform;
    case xgl_kind::line_pattern:
        made = new line_pattern;
        break;
    }
    // This waits until the object is complete, so that overrides of set run, like the one that
    // gives a memory raster its pixels.
    xgl_object_set(made, settings);
    return made;
}
// Not for the lights and transforms inside of a context, nor for what xgl_open returns: these
// aren't allocated on their own.
void xgl_object_destroy(xgl_object *object) {
    delete object;
}

// Settings take effect one by one in the given order. A memory raster that gets its width first
// has no pixels until the height follows.
void xgl_object_set(xgl_object *object, xgl_settings settings) {
    for (const auto &[attribute, value] : settings)
        object->set(attribute, value);
}
const xgl_value &xgl_object_value(const xgl_object *object, xgl_attribute attribute) {
    return object->value(attribute);
}
