// Solids that feed the shaders, which get their triangles from applications: as a block and as strips.
#pragma once
#include "graphics/backends/shading.h"

#include <array>
#include <vector>

struct color;

class solid {
public:
    explicit solid(double reach) : reach(reach) {}
    solid(const solid &) = delete;
    ~solid();

    const double reach; // along each axis, from the middle

    void add(const std::array<double, 3> &place, const std::array<double, 3> &normal); // a vertex
    // Vertices by their numbers, clockwise as they are seen from outside.
    void add_square(const std::array<int, 4> &corners, int edge_color);
    // The first three run the other way.
    void add_strip(const std::vector<int> &corners, const std::vector<int> &edge_colors = {});

    void write_block(graph_window *window);
    void write_strips(graph_window *window);

private:
    struct strip {
        std::vector<strip_vertex> vertices;
        std::vector<int> edge_colors;
        strip_vertex *sent = nullptr; // a growable array, in whose place the back end may put what it made of it
        int converted = 0;
    };

    block_vertex **vertices = nullptr; // a chunked array
    std::vector<triangle_record> triangles;
    std::vector<edge_record> edges; // for devices that draw them by themselves
    std::vector<strip> strips;
};

void add_sphere(solid *out, const vector center, double radius, int parts); // of 4 * parts * parts triangles
void add_cube(solid *out, const vector center, double half); // turned, so that three of its faces are seen

// Shows a solid alone, lit by the window's lights. The material was registered for shading.
int register_material(const color &material); // negative when there is no room
void shade(graph_window *window, int material, solid &shown, void (solid::*write)(graph_window *));
