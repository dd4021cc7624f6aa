// The same sphere for our shaders and for Mesa's renderer. It fills most of a picture, and a light shines on it from
// where we look.
#pragma once
#include "graphics/solids.h"
#include "toolkit_window.h"

#include <vector>

constexpr double sphere_part = 0.95; // of the lower of width and height

// The sphere in a window of ours.
class window_sphere {
public:
    window_sphere(toolkit_window &shown, int parts); // of 4 * parts * parts triangles
    void draw(void (solid::*write)(graph_window *)); // solid::write_block or solid::write_strips

private:
    toolkit_window &shown;
    const double radius; // in world units
    solid sphere;
    int material;
};

// The sphere in strips, in memory. One at a time.
class mesa_sphere {
public:
    mesa_sphere(int width, int height, int parts, bool shines);
    ~mesa_sphere();
    void draw();

    // Whether a picture of the same size shows the same, with the lowest row first and red in the low byte of each
    // pixel.
    bool looks_like(const std::vector<int> &picture) const;

private:
    struct vertex {
        float normal[3], position[3];
    };
    std::vector<unsigned> image;
    std::vector<std::vector<vertex>> strips;
    void *context;
};
