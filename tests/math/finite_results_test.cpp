#include "samples.h"

#include "math/math.h"

namespace {

// An ordinary question, and a function that passes its numbers on and returns the status.
struct question {
    const char *name;
    std::vector<double> numbers;
    int results;
    int (*ask)(double *n, double *out);
};

const std::vector<double> turned_system = {0, -1, 0, 1, 0, 0, 0, 0, 1, 5, 6, 7};
const std::vector<double> turned_matrix4 = {0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 5, 6, 7, 1};
const std::vector<double> two_lines = {0, 0, 1, 1, 0, 0, 2, 3, 0, 0, 1, 0};                      // point, direction
const std::vector<double> three_planes = {1, 2, 3, 1, 0, 0, 4, 5, 6, 0, 1, 0, 7, 8, 9, 0, 0, 1}; // point, normal
const std::vector<double> two_frames = {1, 2, 3, 4, 5, 6, 1, 0, 0, 0, 1, 0, 0, 1, 0, -1, 0, 0};  // in pairs
const std::vector<double> plane_and_ray = {1, 0, 0, 0, 1, 0, 0, 0, 1, 5, 6, 7, 1, 2, 3, 0, 0, 1};

int solve_two_equations(double *n, double *out) {
    const int status = solvelin_tol(2, n, n + 4, 1e-9);
    copy_vector2(n + 4, out);
    return status;
}

int solve_a_quadratic_one(double *n, double *out) {
    int descriptor[3] = {1, 0, -1}, count;
    const int status = solvequad_sys(2, n, n + 4, 1e-9, out + 2, descriptor, n + 6, &count);
    copy_vector2(n + 4, out);
    return status;
}

const question questions[] = {
    {"solvelin_tol", {2, 1, 1, 3, 5, 6}, 2, solve_two_equations},
    {"solvequad_sys", {1, 1, 1, -1, 2, 0, 1, 0, 0, 1}, 4, solve_a_quadratic_one},
    {"invtranf", turned_system, 12, [](double *n, double *out) { return invtranf(n, out); }},
    {"invafftranf", turned_system, 12, [](double *n, double *out) { return invafftranf(n, out); }},
    {"invtranf2", {1, 0, 5, 0, 1, 6}, 6, [](double *n, double *out) { return invtranf2(n, out); }},
    {"inv_matrix4", turned_matrix4, 16, [](double *n, double *out) { return inv_matrix4(n, out); }},

    {"vecs_to_lsys",
     {1, 0, 0, 1, 1, 0, 5, 6, 7},
     12,
     [](double *n, double *out) { return vecs_to_lsys(n, n + 3, n + 6, out); }},
    {"transformation_matrix", two_frames, 12,
     [](double *n, double *out) {
         return transformation_matrix(n, n + 3, n + 6, n + 12, n + 9, n + 15, out, out + 9);
     }},
    {"transformation_matrix4", two_frames, 19,
     [](double *n, double *out) {
         return transformation_matrix4(n, n + 3, n + 6, n + 12, n + 9, n + 15, out, out + 16);
     }},
    {"normal_transformation_matrix",
     {1, 2, 3, 4, 5, 6, 2, 2, 3, 4, 6, 6},
     12,
     [](double *n, double *out) { return normal_transformation_matrix(n, n + 3, n + 6, n + 9, out); }},
    {"affine_transformation_matrix",
     {1, 2, 3, 4, 5, 6, 1, 0, 0, 2, 0, 0, 0, 1, 0, 0, 2, 0, 0, 0, 1, 0, 0, 2},
     12,
     [](double *n, double *out) {
         return affine_transformation_matrix(n, n + 3, n + 6, n + 9, n + 12, n + 15, n + 18, n + 21, out);
     }},

    {"linpntds", {1, 0, 0, 1, 2, 3, 4, 5, 6}, 1, [](double *n, double *out) { return linpntds(n, n + 3, n + 6, out); }},
    {"linlinds", two_lines, 1, [](double *n, double *out) { return linlinds(n + 3, n, n + 9, n + 6, out); }},
    {"dist_pnt_line_2d",
     {1, 2, 3, 4, 5, 6},
     1,
     [](double *n, double *out) { return dist_pnt_line_2d(n, n + 2, n + 4, out); }},
    {"proj_point_line",
     {1, 2, 3, 1, 0, 0, 4, 5, 6},
     3,
     [](double *n, double *out) { return proj_point_line(n, n + 3, n + 6, out); }},
    {"proj_pnt_on_line", three_planes, 3,
     [](double *n, double *out) { return proj_pnt_on_line(n + 12, n + 3, n, n + 9, n + 6, out); }},
    {"lin_lin_pnt", two_lines, 3, [](double *n, double *out) { return lin_lin_pnt(n, n + 3, n + 6, n + 9, out); }},
    {"vec_x_vec", two_lines, 2, [](double *n, double *out) { return vec_x_vec(n, n + 3, n + 6, n + 9, out, out + 1); }},
    {"ray_x_ray_point", two_lines, 3,
     [](double *n, double *out) { return ray_x_ray_point(n, n + 3, n + 6, n + 9, out); }},
    {"closest_pnts_of_rays", two_lines, 12,
     [](double *n, double *out) {
         return closest_pnts_of_rays(n, n + 3, n + 6, n + 9, out, out + 3, out + 6, out + 8, out + 9);
     }},
    {"skew_line_params", two_lines, 2,
     [](double *n, double *out) { return skew_line_params(n, n + 3, 1.6, n + 6, n + 9, 1.5, 1e-9, out); }},
    {"int_2segs",
     {0, 0, 1, 1, 2, 0, -1, 1},
     2,
     [](double *n, double *out) { return int_2segs(n, n + 2, n + 4, n + 6, out); }},

    {"int_3_plns", three_planes, 3,
     [](double *n, double *out) { return int_3_plns(n + 3, n, n + 9, n + 6, n + 15, n + 12, out); }},
    {"pln_pln_lin", three_planes, 6,
     [](double *n, double *out) { return pln_pln_lin(n, n + 3, n + 6, n + 9, out, out + 3); }},
    {"pln_x_lin", three_planes, 3, [](double *n, double *out) { return pln_x_lin(n, n + 3, n + 6, n + 3, out); }},
    {"pln_ray_intersect", plane_and_ray, 6,
     [](double *n, double *out) { return 1 - pln_ray_intersect(n, n + 12, out, out + 3, out + 5); }},

    {"decompose_rotation", turned_system, 4,
     [](double *n, double *out) { return decompose_rotation(n, out, out + 3); }},
    {"rotate_onto_plane",
     {1, 2, 3, 0, 0, 1},
     3,
     [](double *n, double *out) { return rotate_onto_plane(n, n + 3, out); }},
    {"calc_curvature",
     {1, 0, 0, 0, 2, 0, 0, 0, 1},
     1,
     [](double *n, double *out) { return calc_curvature(n, n + 3, n + 6, out); }},
    {"calc_curvature_vect",
     {1, 0, 0, 0, 2, 0},
     3,
     [](double *n, double *out) { return calc_curvature_vect(n, n + 3, out); }},
};

} // namespace

// With one of the numbers missing, the answer is a failure, or made of numbers where that one doesn't matter.
TEST(FiniteResults, SuccessMeansNumbers) {
    for (const question &q : questions) {
        std::vector<double> numbers = q.numbers, out(q.results);
        EXPECT_EQ(q.ask(numbers.data(), out.data()), 0) << q.name;
        for (std::size_t missing = 0; missing < numbers.size(); missing++) {
            numbers = q.numbers;
            numbers[missing] = not_a_number;
            const bool is_answered = q.ask(numbers.data(), out.data()) == 0;
            EXPECT_TRUE(!is_answered || is_finite_n(q.results, out.data())) << q.name << " without number " << missing;
        }
    }
}
