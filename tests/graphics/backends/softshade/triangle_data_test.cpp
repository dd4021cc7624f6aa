/*
 * Walks a small tree of objects, parts, strips and vertices, checks when it counts as valid, and
 * checks when stored triangles are freed. kept_triangles builds the tree and frees it, so the
 * first two tests start from a fresh one. The visitors of a walk write into one visit_log, whose
 * string shows their order and where a stop took effect. The last test has no tree and works on
 * global flags.
 */
#include "graphics/backends/triangle_data.h"

#include "base/chunked_array.h"
#include "graphics/named_functions.h"
#include "graphics/toolkit.h"

#include <gtest/gtest.h>

#include <list>
#include <string>
#include <vector>

namespace {

// Two objects: one with two parts, the other with one. Their vertices count up from 1 in their word.
class kept_triangles {
public:
    shaded_object **objects = har_alloc<shaded_object>(2);

    kept_triangles() {
        for (const int part_count : {2, 1}) {
            shaded_triangles &made = triangles.emplace_back(shaded_triangles{1, har_alloc<shaded_part>(2)});
            for (int i = 0; i < part_count; ++i)
                add_part(&made);
            har_inflate(&objects)->triangles = &made;
        }
    }
    ~kept_triangles() {
        // Frees from the inside out, since the outer arrays hold the pointers to the inner ones.
        for (shaded_triangles &made : triangles) {
            for (std::ptrdiff_t i = 0; i < har_total(&made.parts); ++i) {
                strip_vertex **strips = har_access(&made.parts, i)->strips();
                for (strip_vertex *strip : xar_elements(strips))
                    xar_free(&strip);
                xar_free(&strips);
            }
            har_free(&made.parts);
        }
        delete_triangle_array(objects);
    }
    shaded_triangles &of(int object) { return *har_access(&objects, object)->triangles; }

private:
    void add_part(shaded_triangles *made) {
        shaded_part *const part = har_inflate(&made->parts);
        // The member counts over both objects: parts 1 and 3 fill the first list, part 2 the
        // second. It is a reference because extending the list can change the pointer kept in the
        // part.
        strip_vertex **&list = ++part_count % 2 ? part->first_list : part->second_list;
        for (int i = 0; i < 2; ++i) {
            strip_vertex *strip = nullptr;
            xar_alloc_or_extend(&strip, 1, 1)->word = ++vertex_count;
            *xar_alloc_or_extend(&list, 1, 1) = strip;
        }
    }

    // A list, since the objects point at its elements, which must stay in place while more are
    // added.
    std::list<shaded_triangles> triangles;
    int part_count = 0, vertex_count = 0;
};

// Writes down who was visited; the visit whose number is in the argument answers 0.
struct visit_log {
    std::string visits;
    int count = 0;
};
template <char letter, class T> int visit(T *visited, void *data, void *argument) {
    visit_log &log = *static_cast<visit_log *>(data);
    log.visits += letter;
    if constexpr (std::is_same_v<T, strip_vertex>) log.visits += std::to_string(visited->word);
    // Counts before it compares, so the first visit is number 1 and a stop of 0 is never met.
    return ++log.count != *static_cast<const int *>(argument);
}

} // namespace

TEST(KeptTriangles, AreVisitedUpToAStop) {
    // After a stop the walk goes on with the next element of the nearest outer kind that has a
    // visitor; without one it ends. For ov and 3 the visits are o, v1 and v2, which answers 0, so
    // v3 and v4 are passed over and the second object gives o, v5, v6. Where lists have a visitor,
    // their vertices aren't visited.
    struct {
        std::string visitors;
        int stop;
        const char *visits;
    } const cases[] = {
        {"", 0, ""},        {"o", 0, "oo"},          {"o", 1, "o"},
        {"p", 0, "ppp"},    {"p", 1, "p"},           {"op", 2, "opop"}, // the first object's second part is left out
        {"op", 1, "o"},     {"lv", 0, "lll"},        {"v", 0, "v1v2v3v4v5v6"},
        {"v", 3, "v1v2v3"}, {"ov", 3, "ov1v2ov5v6"},
    };
    for (const auto &[visitors, stop, visits] : cases) {
        SCOPED_TRACE(visitors + " " + std::to_string(stop));
        kept_triangles kept;
        visit_log log;
        int at = stop;
        const triangle_visitor<shaded_object> object{visit<'o'>, &log, &at};
        const triangle_visitor<shaded_part> part{visit<'p'>, &log, &at};
        const triangle_visitor<strip_vertex *> list{visit<'l'>, &log, &at};
        const triangle_visitor<strip_vertex> vertex{visit<'v'>, &log, &at};
        const auto given = [&](char letter, const auto &visitor) {
            return visitors.find(letter) != std::string::npos ? &visitor : nullptr;
        };
        EXPECT_EQ(process_triangle_data(kept.objects, given('o', object), given('p', part), given('l', list),
                                        given('v', vertex)),
                  kept.objects);
        EXPECT_EQ(log.visits, visits);
    }
}

TEST(KeptTriangles, AreValidWhenAllAreMade) {
    kept_triangles kept;
    EXPECT_FALSE(triangle_data_valid(nullptr, 0));
    EXPECT_TRUE(triangle_data_valid(kept.objects, 1));

    // The first vertex of the second object, whose word was 5. A word of 0 counts as invalid only
    // when the second argument is 1.
    strip_vertex &first = *har_access(&kept.of(1).parts, 0)->strips()[0];
    first.word = 0;
    EXPECT_TRUE(triangle_data_valid(kept.objects, 0));
    EXPECT_FALSE(triangle_data_valid(kept.objects, 1));

    kept.of(1).is_made = 0;
    EXPECT_FALSE(triangle_data_valid(kept.objects, 0));
}

TEST(KeptTriangles, AreFreedOnceNobodyWantsThemKept) {
    // Static, so that a lambda without captures can reach it and still become a function pointer.
    static int freed;
    bound::free_all_triangles.bind(+[] { return ++freed; });
    set_hardware_shading(1);
    EXPECT_TRUE(is_triangles_saved());
    set_hardware_shading(0);
    EXPECT_FALSE(is_triangles_saved());
    EXPECT_EQ(set_save_trng_flag(1), 0);
    EXPECT_TRUE(is_triangles_saved());
    EXPECT_EQ(freed, 0);
    // Hardware shading is off by now, so this change from 1 to 0 frees; the next call changes
    // nothing and doesn't free again.
    EXPECT_EQ(set_save_trng_flag(0), 1);
    EXPECT_EQ(set_save_trng_flag(0), 0);
    EXPECT_EQ(freed, 1);
    bound::free_all_triangles.rebind(nullptr);
}
