// The tolerances of all geometry, which follow from the size of the model.
#pragma once

// The model's size sets how finely curves are sampled: 1000 at first.
double get_model_size();
void set_model_size(double size); // ignored unless above 0, as the next one

// What the tolerances below are fractions of, also 1000 at first.
double get_eps_model_size();
void set_eps_model_size(double size);

// How far a sampled curve may leave the true one, as a fraction of the size: 0.001 at first.
double get_rel_curv_tess();
void set_rel_curv_tess(double fraction);

double get_tess_eps();  // the same in model units
double get_model_eps(); // points that are nearer to each other coincide: a tenth of it
double get_curvature_eps();

// The model tolerance of another model.
double get_noncur_model_eps(double size, double fraction);
