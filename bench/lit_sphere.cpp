/*
 * Builds a lit gray sphere for two renderers, one drawing into a toolkit window and one, OSMesa,
 * into an array in memory. Both constructors do the geometry, material and light once, so that the
 * draw methods only render. looks_like compares a picture with Mesa's array, so mesa_sphere::draw
 * has to come before it.
 */
#include "lit_sphere.h"

#include "graphics/named_functions.h"
#include "graphics/window_parts.h"

#include <GL/osmesa.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>

// The members are set in the order of their declaration, which puts radius before sphere, as
// sphere needs it. In a world of 10 by 8 the radius is 0.95 / 2 * 8 = 3.8.
window_sphere::window_sphere(toolkit_window &shown, int parts)
    : shown(shown),
      radius(sphere_part / 2 * std::min(shown.window->canvas.world_width, shown.window->canvas.world_height)),
      sphere(radius) {
    const window_canvas &canvas = shown.window->canvas;
    const vector center = {canvas.world_width / 2, canvas.world_height / 2, 0};
    add_sphere(&sphere, center, radius, parts);
    color gray = *get_default_color();
    // The same as OpenGL's default diffuse material, which mesa_sphere leaves unchanged.
    gray.red = gray.green = gray.blue = 0.8;
    material = register_material(gray);
    // Defines all eight lights, so that those after the first are surely off.
    for (int i = 0; i < 8; ++i) {
        light_entry light = {};
        light.kind = light_directional;
        light.on = i == 0;
        light.red = light.green = light.blue = 1;
        bound::dep_define_light_entry(shown.window, &light, i, 0);
    }
}

void window_sphere::draw(void (solid::*write)(graph_window *)) {
    shade(shown.window, material, sphere, write);
}

static void *make_context() {
    setenv("LP_NUM_THREADS", "0", 1); // Mesa draws in our one thread, as we do
    return OSMesaCreateContextExt(OSMESA_BGRA, 24, 0, 0, nullptr);
}

mesa_sphere::mesa_sphere(int width, int height, int parts, bool shines)
    : image(width * height), strips(parts), context(make_context()) {
    // On a unit sphere the normal equals the position. Ring 0 is the pole at y = 1, ring parts the
    // one at y = -1.
    const auto point = [parts](int ring, int step) {
        const double a = std::numbers::pi * ring / parts, b = std::numbers::pi * step / parts;
        const float x = std::sin(a) * std::cos(b), y = std::cos(a), z = std::sin(a) * std::sin(b);
        return vertex{{x, y, z}, {x, y, z}};
    };
    // The last step repeats the first, which closes the strip. With 10 parts a strip has 42 points
    // and 40 triangles, and all have 400.
    for (int ring = 0; ring < parts; ++ring)
        for (int step = 0; step <= 2 * parts; ++step)
            for (const int side : {0, 1})
                strips[ring].push_back(point(ring + side, step));

    // Mesa draws straight into image from now on, so the vector must not be resized.
    OSMesaMakeCurrent(static_cast<OSMesaContext>(context), image.data(), GL_UNSIGNED_BYTE, width, height);
    const float towards_viewer[] = {0, 0, 1, 0}, shine[] = {0.5f, 0.5f, 0.5f, 1}, black[] = {0, 0, 0, 1};
    glLightfv(GL_LIGHT0, GL_POSITION, towards_viewer);
    glLightModelfv(GL_LIGHT_MODEL_AMBIENT, black);
    glMaterialfv(GL_FRONT_AND_BACK, GL_SPECULAR, shines ? shine : black);
    glMaterialf(GL_FRONT_AND_BACK, GL_SHININESS, 20);
    for (const GLenum state : {GL_LIGHTING, GL_LIGHT0, GL_DEPTH_TEST, GL_CULL_FACE})
        glEnable(state);
    // Seen from outside, the strips run clockwise; with the default, culling would drop the near
    // half.
    glFrontFace(GL_CW);
    // For 800 by 600, up is 1 / 0.95 = 1.053 and across 1.404, so the unit sphere fills 0.95 of
    // the height.
    const double across = width / sphere_part / std::min(width, height),
                 up = height / sphere_part / std::min(width, height);
    glMatrixMode(GL_PROJECTION);
    glOrtho(-across, across, -up, up, -2, 2);
    glEnableClientState(GL_NORMAL_ARRAY);
    glEnableClientState(GL_VERTEX_ARRAY);
}

mesa_sphere::~mesa_sphere() {
    OSMesaDestroyContext(static_cast<OSMesaContext>(context));
}

void mesa_sphere::draw() {
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    for (const auto &strip : strips) {
        glInterleavedArrays(GL_N3F_V3F, 0, strip.data());
        glDrawArrays(GL_TRIANGLE_STRIP, 0, static_cast<int>(strip.size()));
    }
    // The pixels must be in image when this returns.
    glFinish();
}

bool mesa_sphere::looks_like(const std::vector<int> &picture) const {
    constexpr double near_enough = 10; // on average, of 255: we have few shades, and mix them
    if (picture.size() != image.size()) return false;
    double difference = 0;
    // Both spheres are gray, so red alone is enough; image has it in bits 16 to 23.
    for (std::size_t i = 0; i < image.size(); ++i)
        difference += std::abs((picture[i] & 0xFF) - static_cast<int>(image[i] >> 16 & 0xFF));
    return difference / image.size() < near_enough;
}
