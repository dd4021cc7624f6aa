// Stands in for whoever brings the calls of graphics/tessellation.h.
#include "graphics/tessellation.h"

// Weak fallbacks that tessellate every curve into no points. The calls with a count set it to 0
// and the others return 0; the point arrays are left untouched, so callers must go by the count
// and not by the pointers.
[[gnu::weak]] void kov_init_trig_tables() {}
[[gnu::weak]] void tesselate_arc(const circle *, vector **, int *count) {
    *count = 0;
}
[[gnu::weak]] void tesselate_f_arc(const float_arc *, vector **, int *count) {
    *count = 0;
}
[[gnu::weak]] int tessellate_arc3(const float_arc_z *, double, const matrix4, float_point **, vector **) {
    return 0;
}
[[gnu::weak]] int tesselate_circle(const float *, double, double, float_point *) {
    return 0;
}
[[gnu::weak]] void tessellate_ellipse(double, double, double, const matrix4, vector **, float_point **, int *count) {
    *count = 0;
}
