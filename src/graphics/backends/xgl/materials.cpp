// Materials: what surfaces look like, which ones let others shine through, and which ones are left out.
#include "graphics/backends/xgl/device_functions.h"
#include "graphics/colours.h"

#include <algorithm>
#include <cmath>

namespace {

// Keeps the materials of each window and sends the current pair to the context as attributes of
// front and back faces. smi_define_mat_entry only stores a material; smi_set_cur_material sends
// it, and decides through info.skips whether its surfaces are left out. The setters for
// transparency, override, pass and threshold store their values too, so they take effect with the
// next smi_set_cur_material. What was sent last is remembered, and attributes are sent again only
// after a change. Waiting surfaces are flushed before that, as they belong to the old attributes.
constexpr int most_materials = 100;

// The index is the material's number, so when two windows define the same number, the later ramp
// replaces the earlier one.
std::vector<xgl_ramp> ramps(most_materials); // of indexed colours, shared by all windows

xgl_color to_xgl(double red, double green, double blue) {
    return {{static_cast<float>(red), static_cast<float>(green), static_cast<float>(blue)}};
}

// The device is told of each ramp from which materials take their brightness.
xgl_color add_ramp(smi_window_info &info, int first, int length, int number) {
    const int offset = smi_index_of_pixel(x_get_map_of(info.resources, first));
    xgl_object *map = nullptr;
    int count = 0;
    xgl_object_get(info.raster, xgl_color_map, &map);
    xgl_object_get(map, xgl_ramp_count, &count);
    ramps[number] = {offset, length};
    // The count never shrinks: with 5 ramps, number 2 leaves 5 and number 7 makes it 8. The whole
    // table is sent each time.
    if (length > 0) xgl_object_set(map, {{xgl_ramp_count, std::max(count, number + 1)}, {xgl_ramps, ramps}});
    // The last colour of a ramp is its brightest: offset 32 and length 16 give index 47.
    return {.index = offset + length - 1};
}

// How transparent a material is to be; negative where nobody asks for transparency.
float wanted_transparency(const smi_window_info &info, const smi_material &material) {
    // An override from 0 up wins even while transparency is switched off; a negative one counts as
    // none. The result 0 means opaque by request, unlike -1.
    if (info.transparency_override >= 0) return info.transparency_override;
    return info.transparency ? material.transparency : -1;
}

// The attributes of one side of surfaces.
struct face {
    xgl_attribute color, ambient, diffuse, specular, power, specular_color;
};
// The values are matched by position, so their order must be that of the members of face.
constexpr face front_face = {xgl_front_color,    xgl_front_ambient,        xgl_front_diffuse,
                             xgl_front_specular, xgl_front_specular_power, xgl_front_specular_color},
               back_face = {xgl_back_color,    xgl_back_ambient,        xgl_back_diffuse,
                            xgl_back_specular, xgl_back_specular_power, xgl_back_specular_color};

void send(const smi_window_info &info, const face &side, const smi_material &material) {
    constexpr double most_of_many_lights = 1.6;
    // Several lights share a diffuse sum of 1.6: two get 0.8 of the coefficient each, four get
    // 0.4. One light or none leaves it whole. This is why a change of the lights must send the
    // material again.
    const double scale = info.lights_on > 1 ? most_of_many_lights / info.lights_on : 1;
    xgl_object_set(info.context, {{side.color, material.color},
                                  {side.ambient, double{material.ambient}},
                                  {side.diffuse, scale * material.diffuse},
                                  {side.specular, double{material.specular}},
                                  {side.power, double{material.power}},
                                  {side.specular_color, material.specular_color}});
}

void send_transparency(smi_window_info &info, float value) {
    smi_flush_batch();
    // Remembered so that smi_set_cur_material can tell whether the next material needs another
    // value.
    info.transparency_applied = value;
    xgl_object_set(info.context, {{xgl_front_transparency, double{value}}, {xgl_back_transparency, double{value}}});
}

// A threshold leaves out materials; solids that one can see through are drawn behind all others, in a pass of their
// own.
bool is_left_out(const smi_window_info &info, const smi_material &material, bool is_transparent) {
    // A material exactly at the threshold is still drawn: at 50, one with 50 stays and one with 51
    // goes.
    if (info.has_threshold() && material.threshold > info.threshold) return true;
    // The pass of opaque materials skips transparent ones and the other way round; any other value
    // of the pass skips neither.
    return info.pass == (is_transparent ? pass_of_opaque : pass_of_transparent);
}

// Numbers that were never defined count as known too, once the list has grown past them.
bool is_known(const smi_window_info &info, int material) {
    return material >= 0 && material < static_cast<int>(info.materials.size());
}

} // namespace

int smi_define_mat_entry(graph_window *window, int first, int length, const color *shown, int number) {
    // Shininess up to this limit gives the power 1; above it the power is 100 times as much, so
    // 0.5 becomes 50.
    constexpr double least_shininess = 0.01;
    constexpr int usual_count = 20;
    smi_trace(__func__);
    if (!smi_has_context(window) || number < 0 || number >= most_materials) return 0;
    smi_window_info &info = smi_info(window);
    smi_flush_batch();
    // The list grows to at least 20 entries, and number 25 makes it 26. Growing can move the
    // entries, so the reference below is taken only afterwards.
    if (!is_known(info, number)) info.materials.resize(std::max(number + 1, usual_count));
    smi_material &material = info.materials[number];
    material = {.color = to_xgl(shown->red, shown->green, shown->blue),
                .ambient = static_cast<float>(shown->ambient),
                .diffuse = static_cast<float>(shown->diffuse),
                .specular = static_cast<float>(shown->specular),
                .power = static_cast<float>(shown->shininess > least_shininess ? shown->shininess * 100 : 1),
                .specular_color = to_xgl(1, 1, 1),
                .transparency = static_cast<float>(shown->transparency),
                .threshold = shown->threshold};
    // With indexed colours both the colour and the highlight become the brightest index of the
    // ramp, in place of the RGB values just stored.
    if (!smi_has_rgb()) material.color = material.specular_color = add_ramp(info, first, length, number);
    // The coefficients were freshly copied above, so a repeated definition doesn't darken them
    // twice.
    if (info.caps.degammas_materials)
        for (float *const coefficient : {&material.ambient, &material.diffuse, &material.specular})
            smi_degamma_matl_intensity(coefficient);
    // No known material has the number -1, so the next smi_set_cur_material sends its pair even if
    // the numbers are the same as before.
    info.front_material = info.back_material = -1;
    return 0;
}

int smi_set_cur_material(graph_window *window, const int *pair) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    // An unknown front material changes nothing, not even what is skipped; an unknown back
    // material is replaced by the front one.
    if (!is_known(info, pair[0])) return 0;
    const int front = pair[0], back = is_known(info, pair[1]) ? pair[1] : front;
    const smi_material &material = info.materials[front];
    const float transparency = wanted_transparency(info, material);
    // A wanted 0 counts as well, so an opaque material after one with 0.5 resets the context.
    const bool is_other_transparency = transparency >= 0 && transparency != info.transparency_applied;
    const bool is_other = front != info.front_material || back != info.back_material || info.lights_changed;
    if (is_other || is_other_transparency) {
        smi_flush_batch();
        send(info, front_face, material);
        send(info, back_face, info.materials[back]); // surfaces may turn out to have two sides
        info.front_material = front;
        info.back_material = back;
        info.lights_changed = 0;
    }
    // The wanted transparency decides, not the material's own: an override of 0 moves every
    // material to the opaque pass.
    const int skips = is_left_out(info, material, transparency > 0);
    if (skips != info.skips) smi_flush_batch(); // what waits was to be drawn
    info.skips = skips;
    if (is_other_transparency)
        send_transparency(info, transparency);
    else if (transparency < 0 && info.transparency_applied > 0)
        send_transparency(info, 0);
    return 0;
}

int smi_set_transparency(graph_window *window, int on) {
    smi_trace(__func__);
    if (smi_has_context(window)) smi_info(window).transparency = on;
    return 0;
}

int smi_set_trans_override(graph_window *window, double value) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    // A negative value ends the override. Values above 1 are ignored, as are all values with
    // indexed colours or on devices without transparency, and the earlier override stays.
    if (smi_has_rgb() && info.caps.transparency && value <= 1) info.transparency_override = static_cast<float>(value);
    return 1;
}

int smi_set_shadepass(graph_window *window, int pass) {
    smi_trace(__func__);
    smi_window_info &info = smi_info(window);
    // Without transparency or a positive override the request is ignored and the earlier pass
    // stays.
    if (info.transparency || info.transparency_override > 0) info.pass = pass;
    return 1;
}

int smi_set_threshold(graph_window *window, int percent) {
    constexpr int all = 100;
    smi_trace(__func__);
    if (!smi_has_context(window)) return 0;
    // 99 is rounded up to 100, while 98 stays.
    smi_info(window).threshold = percent >= all - 1 ? all : percent;
    return 0;
}

// Some devices brighten what they show.

constexpr float degamma_exponent = 2.22F;

// Works in place on values from 0 to 1: both ends stay, and 0.5 falls to about 0.21. Each further
// call darkens the value again.
void smi_degamma_matl_intensity(float *value) {
    *value = std::pow(*value, degamma_exponent);
}
void smi_degamma_bg_color(float rgb[3]) {
    for (int i = 0; i < 3; ++i)
        smi_degamma_matl_intensity(&rgb[i]);
}
