#include "geometry/relations/section_intersections.h"
#include "base/diagnostics.h"
#include "base/growable_array.h"
#include "geometry/relations/result_arrays.h"
#include "geometry/relations/tessellated_intersections.h"

namespace {

constexpr double tolerance_share = 0.33; // of the caller's tolerance, for single intersections

// The tessellations of all entities of a section, which are released with it.
class tessellated_section {
public:
    template <class Counts> tessellated_section(const section *all, Counts counts) {
        section_node *node = nullptr;
        entity *e = nullptr;
        while (!finite_get_next_ent(all, &node, &e)) {
            if (!counts(e)) continue;
            tess_entity *added = xar_alloc_or_extend(&curves, 1, 4);
            added->node = node;
            added->curve = e;
            tessellate_for_crossings(added);
        }
    }
    tessellated_section(const tessellated_section &) = delete;
    tessellated_section &operator=(const tessellated_section &) = delete;
    ~tessellated_section() { release_tesselations(&curves); }

    std::span<tess_entity> all() const { return xar_elements(curves); }

private:
    tess_entity *curves = nullptr;
};

// The arrays that one pair of entities after the other fills.
struct found_intersections {
    vector *points = nullptr;
    param_pair *pairs = nullptr;

    found_intersections() = default;
    found_intersections(const found_intersections &) = delete;
    found_intersections &operator=(const found_intersections &) = delete;
    ~found_intersections() {
        xar_free(&points);
        xar_free(&pairs);
    }
};

} // namespace

int sec_x_sec(const section *first, const section *second, double tolerance, sec_ixpoint **found) {
    const result_array new_found(found, 2);
    if (first == second) {
        dbg_err_crash("sec_x_sec", "sec0 == sec1, call sec_x_self instead");
        return 0;
    }
    const double own_tolerance = tolerance_share * tolerance;
    const auto all = [](const entity *) { return true; };
    const tessellated_section firsts(first, all), seconds(second, all);
    found_intersections met;
    for (tess_entity &a : firsts.all())
        for (tess_entity &b : seconds.all()) {
            const int count =
                n_ent_x_ent(&a, &b, own_tolerance, &met.points, &met.pairs, IX_EXACT | IX_OVERLAPS | IX_LINE_ARC_EXACT);
            for (int i = 0; i < count; ++i) {
                int end_kind;
                const param_pair &params = met.pairs[i];
                if (check_ipoint(a.node, b.node, a.curve, b.curve, params, own_tolerance, 0, &end_kind)) continue;
                sec_ixpoint *added = xar_extend(found, 1);
                *added = {{}, params[0], params[1], a.curve, b.curve, a.node, b.node, end_kind};
                copy_vector(met.points[i], added->point);
            }
        }
    return xar_count_func(found);
}

int sec_x_self(const section *all, double tolerance, sec_self_ixpoint **found) {
    const result_array new_found(found, 2);
    const double own_tolerance = tolerance_share * tolerance;
    const tessellated_section curves(all, [](const entity *e) { return e->type != ent_point; });
    found_intersections met;
    const auto keep = [&](const tess_entity &a, const tess_entity &b, int count) {
        for (int i = 0; i < count; ++i) {
            const param_pair &params = met.pairs[i];
            if (check_ipoint(a.node, b.node, a.curve, b.curve, params, own_tolerance, 1, nullptr)) continue;
            *xar_extend(found, 1) = {a.curve->id, b.curve->id, params[0], params[1]};
        }
    };
    const std::span<tess_entity> elements = curves.all();
    for (auto a = elements.begin(); a != elements.end(); ++a) {
        if (a->curve->type == ent_spline || a->curve->type == ent_b_spline)
            keep(*a, *a, n_ent_x_self(&*a, own_tolerance, &met.points, &met.pairs, IX_EXACT));
        for (auto b = a + 1; b != elements.end(); ++b)
            keep(*a, *b, n_ent_x_ent(&*a, &*b, own_tolerance, &met.points, &met.pairs, IX_EXACT | IX_OVERLAPS));
    }
    return xar_count_func(found);
}
