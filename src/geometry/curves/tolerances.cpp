/*
 * Holds one shared set of tolerances for the whole program. The tessellation and model tolerances
 * are derived from the size and the fraction, so the setters of these two recompute them at once
 * and the getters only read. The model size stands apart: setting it changes no tolerance.
 */
#include "geometry/curves/tolerances.h"

namespace {

struct model_tolerances {
    double model_size = 1000;
    double eps_model_size = 1000;
    double rel_curv_tess = 0.001;
    double tess_eps = 1;
    double model_eps = 0.1;
    double curvature_eps = 5e-5;
} tolerances;

void derive_tolerances() {
    tolerances.tess_eps = tolerances.eps_model_size * tolerances.rel_curv_tess;
    tolerances.model_eps = tolerances.tess_eps * 0.1;
}

} // namespace

double get_model_size() {
    return tolerances.model_size;
}

void set_model_size(double size) {
    if (size > 0) tolerances.model_size = size;
}

double get_eps_model_size() {
    return tolerances.eps_model_size;
}

void set_eps_model_size(double size) {
    // Written as a negation so that a NaN is turned away too.
    if (!(size > 0)) return;
    tolerances.eps_model_size = size;
    // At the first size, 0.05 / 1000 gives the initial 5e-5.
    tolerances.curvature_eps = 0.05 / size;
    derive_tolerances();
}

double get_rel_curv_tess() {
    return tolerances.rel_curv_tess;
}

void set_rel_curv_tess(double fraction) {
    tolerances.rel_curv_tess = fraction;
    derive_tolerances();
}

double get_tess_eps() {
    return tolerances.tess_eps;
}

double get_model_eps() {
    return tolerances.model_eps;
}

double get_curvature_eps() {
    return tolerances.curvature_eps;
}

double get_noncur_model_eps(double size, double fraction) {
    return size * fraction * 0.1 * 0.8333;
}
