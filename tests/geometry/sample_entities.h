// Curves of every type, for tests that hold for all of them: flipped and not, closed, tilted, with reversed members.
//
//     for (const sample_entity &sample : sample_entities()) {
//         SCOPED_TRACE(sample.name);
//         ... sample.curve ...
//     }
#pragma once
#include "geometry/curves/evaluation.h"
#include "geometry/records/entity_life.h"

#include <initializer_list>
#include <string>
#include <vector>

template <class Record = entity> using owned = owned_entity<Record>;

struct sample_entity {
    std::string name;
    owned<> curve;
    bool is_planar;    // its z is 0 everywhere
    double joint_step; // the distance in t of places where derivatives may jump, from 0 on; 0 for none
};

std::vector<sample_entity> sample_entities();

struct point_values {
    double x, y, z = 0;
    void store(vector out) const { put_3d_vector(x, y, z, out); }
};

// Single ones. Angles are in radians.
owned<line_ent> make_line(point_values end1, point_values end2);
owned<qel_arc> make_arc(point_values center, double radius, double start, double end);
owned<circle> make_circle(point_values center, double radius);
owned<arc_z> make_arc_z(point_values center, double radius, point_values start_direction, point_values axis,
                        double sweep);
owned<conic> make_conic(enttype type, double a, double b, double start, double end, const matrix system);
owned<spline> make_wave(int points, double height); // along x
owned<spline> make_periodic_spline(int points);     // round the origin
owned<b_spline> make_b_spline(int degree, std::initializer_list<double> knots,
                              std::initializer_list<point_values> points, std::initializer_list<double> weights = {},
                              int kind = spline_free_ends);
owned<polyline_ent> make_polyline(std::initializer_list<point_values> points);

// Takes the curves over. A negative direction passes a member backwards.
struct sample_member {
    entity *curve;
    int direction = 1;
};
owned<compcrv> make_compcrv(std::initializer_list<sample_member> members, int closed = 0);

struct evaluated {
    vector point, first, second;
};
evaluated eval(const entity *e, double t);
