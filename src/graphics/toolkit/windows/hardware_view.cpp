// What a device that transforms and clips by itself is told of a view. The hardware outline is the box of the model as
// it is seen: its z range gives the clipping planes, with perspective also the pyramid of sight.
#include "graphics/toolkit/windows/hardware_view.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/memory_blocks.h"
#include "graphics/device_shims.h"
#include "graphics/named_functions.h"
#include "graphics/view_calls.h"
#include "graphics/window_calls.h"
#include "math/matrix4.h"
#include "math/outlines.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr double radius_of_cube = 0.8660254; // half the diagonal of a unit cube
constexpr int trace_hardware_outline = 349;  // a run mode

struct sight_pyramid {
    double bottom, top, left, right, near_z, far_z;
};
struct hardware_sight {
    bool is_perspective = false;
    matrix4 local; // with perspective, the model as it stands before the eye
    sight_pyramid planes{};
};

outline hardware_outline;
int hardware_part;

// With perspective, the offsets of the eye move out of the matrix.
void shift_eye(const matrix4 matrix, double offset_x, double offset_y, matrix4 out) {
    const vector shift = {-offset_x, -offset_y, 0};
    matrix4 translation;
    get_translation_matrix4(shift, translation);
    matrix4_x_matrix4(matrix, translation, out);
}

// Makes the z range of a box symmetric, so that the model stays inside when it is turned.
void centre_depth(double &lower, double &upper) {
    if (std::abs(std::abs(lower) - std::abs(upper)) <= 1e-4) return;
    const double most = std::max(std::abs(lower), std::abs(upper));
    if (lower > 0 && upper > 0)
        lower = -most;
    else if (lower < 0 && upper < 0)
        upper = most;
    else
        (std::abs(lower) < std::abs(upper) ? lower : upper) = std::abs(lower) < std::abs(upper) ? -most : most;
}

// The pyramid from the eye to the hardware outline, under the window's pan and zoom.
sight_pyramid find_pyramid(const graph_window *window, double crunch) {
    const double *const lower = hardware_outline, *const upper = hardware_outline + 3;
    if (graph_window *const current = get_current_window_address())
        gfn_shade_2sided_process(current, get_hard_outline_radius() > -upper[2]);
    sight_pyramid seen;
    seen.near_z = -upper[2] >= 0.5 ? upper[2] : -0.5;
    seen.far_z = std::min(lower[2], seen.near_z - 0.001);
    const double factor = std::abs(seen.near_z * crunch);
    seen.left = std::min(lower[0] * factor, -0.001);
    seen.bottom = std::min(lower[1] * factor, -0.001);
    seen.right = -seen.left;
    seen.top = -seen.bottom;
    const double *const zoom = window->pan_zoom;
    const auto adapt = [&](int axis, double &low, double &high) {
        const double scale = zoom[5 * axis], shift = factor * zoom[12 + axis] / scale;
        const double widening = factor * 2 * upper[axis] * (1 / scale - 1);
        low -= shift;
        high += widening - shift;
    };
    adapt(0, seen.left, seen.right);
    adapt(1, seen.bottom, seen.top);
    return seen;
}

const view *view_of(window_ref *window) {
    const viewport *const current = get_window_current_viewport(window);
    return current ? current->shown : nullptr;
}

// The view's matrix without perspective, after the extra matrix; the pyramid does the rest.
void find_local_matrix(const view *shown, const double *extra, matrix4 out) {
    unpack_non_persp_mtx(shown->view_matrix, hardware_outline[3], hardware_outline[4], out);
    if (extra) matrix4_x_matrix4(extra, out, out);
    out[12] -= hardware_outline[3];
    out[13] -= hardware_outline[4];
}

} // namespace

int set_hardware_part(int value) {
    return hardware_part = value;
}

void get_hard_outline(outline out) {
    copy_outline(hardware_outline, out);
}
double get_hard_outline_radius() {
    return (hardware_outline[5] - hardware_outline[2]) / 2;
}
void get_hard_outline_center(vector out) {
    for (int i = 0; i < 3; i++)
        out[i] = (hardware_outline[i] + hardware_outline[3 + i]) / 2;
}

const double *unpack_non_persp_mtx(const matrix4 matrix, double offset_x, double offset_y, matrix4 out) {
    if (!is_matrix_perspective(matrix)) {
        copy_matrix4(matrix, out);
        return matrix;
    }
    shift_eye(matrix, offset_x, offset_y, out);
    out[3] = out[7] = out[11] = 0;
    out[15] = 1;
    out[12] += offset_x;
    out[13] += offset_y;
    return matrix;
}

double unpack_persp_crunch(const matrix4 matrix, double offset_x, double offset_y) {
    matrix4 shifted;
    shift_eye(matrix, offset_x, offset_y, shifted);
    for (const int row : {0, 4})
        if (shifted[row + 2] != 0) return shifted[row + 3] / shifted[row + 2];
    return shifted[11] / shifted[10];
}

const double *set_hardware_outline(const outline model, const matrix4 matrix) {
    view *shown = nullptr;
    get_current_view_and_object(&shown, nullptr);
    const double offset_x = shown ? shown->offset_x : 0, offset_y = shown ? shown->offset_y : 0;
    const bool has_perspective = is_matrix_perspective(matrix) && shown;
    matrix4 plain;
    if (has_perspective)
        unpack_non_persp_mtx(shown->view_matrix, offset_x, offset_y, plain);
    else
        copy_matrix4(matrix, plain);

    static outline used; // the model's box, deep enough for the model to be turned
    copy_outline(model, used);
    outline box;
    outline_x_matrix4(plain, used, box);
    if (!has_perspective) {
        outline volume;
        if (set_get_appl_model_volume(0, volume) == 0) {
            outline_x_matrix4(plain, volume, volume);
            box[2] = volume[2];
            box[5] = volume[5];
        }
        centre_depth(box[2], box[5]);
        matrix4 back;
        inv_matrix4(plain, back);
        outline_x_matrix4(back, box, used);
    }
    const double middle = box[2] + std::abs(box[5] - box[2]) / 2;
    const double extent = std::max({used[3] - used[0], used[4] - used[1], used[5] - used[2]});
    const double radius = radius_of_cube * extent * get_matrix4_scale(plain);
    if (get_run_mode() == trace_hardware_outline)
        kov_printf("%s: hard outline zcenter at %lf with radius %lf\n",
                   has_perspective ? "perspective mode" : "ortho mode", middle, radius);
    const double found[] = {-offset_x, -offset_y, middle - radius, offset_x, offset_y, middle + radius};
    const double standard[] = {-1, -1, 1, 1, 1, -1};
    const bool is_empty = std::abs(offset_x) < 5e-5 && std::abs(offset_y) < 5e-5 && std::abs(radius) < 5e-5;
    std::copy_n(is_empty ? standard : found, 6, hardware_outline);
    return used;
}

// What a device is told of a view. An outline the wrong way round is that of an empty model, which has no depth.
static hardware_sight find_sight(window_ref *window, const double *view_matrix, const double *extra) {
    hardware_sight seen;
    const view *const shown = view_of(window);
    const double low = hardware_outline[2], high = hardware_outline[5];
    if (shown && is_matrix_perspective(view_matrix)) {
        seen.is_perspective = true;
        find_local_matrix(shown, extra, seen.local);
        seen.planes = find_pyramid(drawing_window(window),
                                   unpack_persp_crunch(shown->view_matrix, hardware_outline[3], hardware_outline[4]));
    } else if (low < high && matrix4_not_identical(view_matrix, nullptr, math_matrix_tolerance)) {
        seen.planes.near_z = high;
        seen.planes.far_z = low;
    }
    return seen;
}

static void load_sight(graph_window *window, load_function load, const double *view_matrix,
                       const hardware_sight &seen) {
    const auto &[bottom, top, left, right, near_z, far_z] = seen.planes;
    load(window, view_matrix, seen.is_perspective ? seen.local : nullptr, bottom, top, left, right, near_z, far_z);
}

int load_hardware_data(window_ref *window, load_function load, const double *view_matrix, const double *extra) {
    graph_window *const drawing = drawing_window(window);
    const hardware_sight seen = find_sight(window, view_matrix, extra);
    const auto &[bottom, top, left, right, near_z, far_z] = seen.planes;
    load_sight(drawing, load, view_matrix, seen);
    if (seen.is_perspective)
        gfn_set_clipping_persp(drawing, bottom, top, left, right, near_z, far_z);
    else if (near_z > far_z)
        gfn_set_clipping_ortho(drawing, near_z, far_z);
    else
        gfn_set_zclipping(drawing, 0);
    return 0;
}

int load_shader_data(window_ref *window, load_function load, const double *view_matrix) {
    load_sight(drawing_window(window), load, view_matrix, find_sight(window, view_matrix, nullptr));
    return 0;
}

int load_hardware_matrix(window_ref *window, load_function load, const double *view_matrix, const double *extra) {
    hardware_sight seen;
    seen.planes.near_z = seen.planes.far_z = 1;
    const view *const shown = view_of(window);
    if (shown && is_matrix_perspective(view_matrix)) {
        seen.is_perspective = true;
        find_local_matrix(shown, extra, seen.local);
    }
    load_sight(drawing_window(window), load, view_matrix, seen);
    return 0;
}

int get_window_model_outline(window_ref *window, outline out) {
    const viewport *const current = get_window_current_viewport(window);
    const int known = current ? bound::get_solid_outline(current->value, out) : 0;
    if (!known) std::fill(out, out + 6, 0.0);
    return known != 0;
}

int set_get_appl_model_volume(int set, double *box) {
    kov_window *const bundle = get_current_window_ptr();
    if (set) {
        if (bundle && box) {
            if (!bundle->model_volume) bundle->model_volume = getmem_records<double>(6);
            copy_outline(box, bundle->model_volume);
        } else if (bundle) {
            relmem(&bundle->model_volume);
        }
        return 0;
    }
    const double *const volume = bundle ? bundle->model_volume : nullptr;
    copy_outline(volume, box); // null is the box of zeros
    return volume ? 0 : 4;
}
