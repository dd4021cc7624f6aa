// Stands in for whoever brings the calls of graphics/line_styles.h.
#include "graphics/line_styles.h"

// Weak fallbacks for line style calls, each of which gives way at link time to a strong definition
// of the same name. Slots and references map to each other unchanged, no pattern is ever
// vectorized, and SOLIDFONT alone has a structure.
[[gnu::weak]] int kov_load_std_linestyles() {
    return 4;
}
[[gnu::weak]] linestyle *get_linestyle_structure(int reference) {
    static linestyle solid{};
    // Any other reference gives null, so the result needs a test; callers that ask for SOLIDFONT
    // all share one static object.
    return reference == SOLIDFONT ? &solid : nullptr;
}
[[gnu::weak]] int get_physical_id(int reference, int *slot) {
    return *slot = reference;
}
[[gnu::weak]] int get_ref_id(int slot, int *reference) {
    *reference = slot;
    return 1;
}
[[gnu::weak]] void copy_linestyle_info(const linestyle *from, linestyle *to) {
    *to = *from;
}
[[gnu::weak]] int vectorize_line_pattern(const vector *, int, const matrix4, const linestyle *, double, double,
                                         vector **, vector **, int *) {
    return 0;
}
[[gnu::weak]] int find_line_pattern(const linestyle *, int *, int *) {
    return 24;
}
