#include "samples.h"
#include "support/captured_output.h"

#include "math/triangulation.h"

#include <map>
#include <numbers>

namespace {

struct point {
    double u, v;
};
using loop = std::vector<point>;

// Doubled, and positive for clockwise loops: those around a region.
double signed_area(const loop &corners) {
    double sum = 0;
    for (std::size_t i = 0; i < corners.size(); i++) {
        const point &a = corners[i], &b = corners[(i + 1) % corners.size()];
        sum += b.u * a.v - a.u * b.v;
    }
    return sum;
}

class triangulation {
public:
    struct triangle {
        std::int64_t corners[3];
        int tags[2]; // of the sides that end and begin at the second corner
    };

    explicit triangulation(const std::vector<loop> &loops) {
        std::size_t count = 0;
        for (const loop &corners : loops)
            count += corners.size();
        vertices.reserve(count);
        edges.resize(count);
        std::vector<tri_loop> list(loops.size());
        for (std::size_t k = 0; k < loops.size(); k++) {
            const std::size_t first = vertices.size(), n = loops[k].size();
            for (std::size_t i = 0; i < n; i++) {
                vertices.push_back({static_cast<std::int64_t>(first + i), loops[k][i].u, loops[k][i].v});
                edges[first + i] = {1, &vertices.back(), &edges[first + (i + 1) % n], &edges[first + (i + n - 1) % n]};
                boundary[{first + i, first + (i + 1) % n}] = 1;
            }
            list[k] = {&edges[first], k + 1 < loops.size() ? &list[k + 1] : nullptr};
            area += signed_area(loops[k]);
        }
        init_w_getmem();
        start_w_getmem();
        status = tri_polygon(list.data(), collect, reinterpret_cast<std::intptr_t>(this), 5);
        end_w_getmem();
        destroy_w_getmem();
    }

    // A side of a triangle is a boundary edge, or it is shared with one neighbour, which runs it the other way. With
    // all boundary edges in use, no triangle turned over and the right area, the triangles cover the region exactly
    // once.
    void expect_exact_cover() const {
        ASSERT_EQ(status, 0);
        std::map<std::pair<std::int64_t, std::int64_t>, int> sides;
        double covered = 0;
        for (const triangle &t : triangles) {
            loop corners;
            for (int i = 0; i < 3; i++) {
                const std::int64_t from = t.corners[i], to = t.corners[(i + 1) % 3];
                sides[{from, to}]++;
                corners.push_back({vertices[from].u, vertices[from].v});
                if (i < 2) {
                    EXPECT_EQ(t.tags[i] != 0, boundary.contains({from, to}));
                }
            }
            EXPECT_GE(signed_area(corners), -1e-12 * area);
            covered += signed_area(corners);
        }
        EXPECT_NEAR(covered, area, 1e-9 * area);
        for (const auto &[side, count] : sides) {
            EXPECT_EQ(count, 1);
            EXPECT_EQ(boundary.contains(side) + sides.contains({side.second, side.first}), 1);
        }
        for (const auto &[side, count] : boundary)
            EXPECT_TRUE(sides.contains(side));
    }

    int triangles_around(const point &p) const {
        int count = 0;
        for (const triangle &t : triangles) {
            bool inside = true;
            for (int i = 0; i < 3; i++) {
                const tri_vertex &from = vertices[t.corners[i]], &to = vertices[t.corners[(i + 1) % 3]];
                inside = inside && signed_area({{from.u, from.v}, {to.u, to.v}, p}) > 0;
            }
            count += inside;
        }
        return count;
    }

    int status;
    double area = 0;
    std::vector<triangle> triangles;

private:
    static void collect(tri_edge *e, std::intptr_t word2, std::intptr_t word1) {
        EXPECT_EQ(word2, 5);
        reinterpret_cast<triangulation *>(word1)->triangles.push_back(
            {{e->previous->vertex->id, e->vertex->id, e->next->vertex->id}, {e->previous->tag, e->tag}});
    }

    std::vector<tri_vertex> vertices;
    std::vector<tri_edge> edges;
    std::map<std::pair<std::int64_t, std::int64_t>, int> boundary;
};

loop reversed(loop corners) {
    return {corners.rbegin(), corners.rend()};
}

// A loop around a point with corners at random distances, clockwise.
loop star(samples &random, point centre, int n, double nearest, double farthest) {
    loop corners;
    for (int i = 0; i < n; i++) {
        const double angle = -2 * std::numbers::pi * (i + random.number(0, 0.4)) / n;
        const double distance = random.number(nearest, farthest);
        corners.push_back({centre.u + distance * std::cos(angle), centre.v + distance * std::sin(angle)});
    }
    return corners;
}

const loop square = {{0, 0}, {0, 4}, {4, 4}, {4, 0}}, small_square = {{1, 1}, {1, 2}, {2, 2}, {2, 1}};

} // namespace

TEST(Triangulation, SimpleRegions) {
    const struct {
        std::vector<loop> loops;
        std::size_t triangles;
    } cases[] = {
        {{}, 0},
        {{square}, 2},
        {{{{0, 0}, {-1, 2}, {1, 4}, {3, 2}, {2, 0}}}, 3},
        {{square, reversed(small_square)}, 8},
        {{square, {{6, 0}, {6, 1}, {7, 0}}}, 3},                                 // two regions
        {{{{4, 2}, {5, 0}, {3, 1}}, {{3, 1}, {1, 5}, {6, 2}, {4, 2}}}, 3},       // they share an edge
        {{{{0, 0}, {0, 1}, {0, 2}, {1, 2}, {2, 2}, {2, 1}, {2, 0}, {1, 0}}}, 6}, // corners in the middle of edges
        {{{{0, 3}, {1, 1}, {2, 3}, {3, 1}, {4, 3}, {4, 0}, {0, 0}}}, 5},         // two peaks at the ends, one between
    };
    for (const auto &[loops, count] : cases) {
        const triangulation t(loops);
        t.expect_exact_cover();
        EXPECT_EQ(t.triangles.size(), count);
    }
}

TEST(Triangulation, RandomRegionsWithHoles) {
    samples random;
    for (int i = 0; i < 3000; i++) {
        std::vector<loop> loops = {star(random, {0, 0}, random.whole(12, 60), 3, i % 2 ? 3.5 : 12)};
        const int holes = random.whole(0, 4);
        std::size_t corners = loops[0].size();
        for (int k = 0; k < holes; k++) {
            const double angle = 2 * std::numbers::pi * k / 4;
            loops.push_back(
                reversed(star(random, {1.5 * std::cos(angle), 1.5 * std::sin(angle)}, random.whole(5, 9), 0.2, 0.9)));
            corners += loops.back().size();
        }
        const triangulation t(loops);
        t.expect_exact_cover();
        EXPECT_EQ(t.triangles.size(), corners + 2 * holes - 2);
        if (HasFailure()) return;
    }
}

// Columns of whole heights above and below a line: many corners lie level or in one line with others.
TEST(Triangulation, RegionsOnAGrid) {
    samples random;
    for (int i = 0; i < 1000; i++) {
        constexpr int columns = 12;
        loop corners;
        const auto add = [&corners](double u, double v) {
            if (corners.empty() || corners.back().u != u || corners.back().v != v) corners.push_back({u, v});
        };
        for (int u = 0; u < columns; u++) {
            const int height = random.whole(1, 4);
            add(u, height);
            add(u + 1, height);
        }
        for (int u = columns; u > 0; u--) {
            const int depth = random.whole(0, 3);
            add(u, -depth);
            add(u - 1, -depth);
        }
        const triangulation t({corners});
        t.expect_exact_cover();
        EXPECT_EQ(t.triangles.size(), corners.size() - 2);
        if (HasFailure()) return;
    }
}

// Loops that run along all the sides once, and choose among several ways at random. So they may pass a point again or
// walk an edge both ways.
std::vector<loop> drawn_at_random(samples &random, const loop &points, std::map<int, std::vector<int>> sides_from) {
    std::vector<loop> loops;
    for (const auto &[start, first_sides] : sides_from)
        while (!first_sides.empty()) {
            loops.emplace_back();
            int at = start;
            do {
                std::vector<int> &sides = sides_from[at];
                std::swap(sides[random.whole(0, static_cast<int>(sides.size()) - 1)], sides.back());
                loops.back().push_back(points[at]);
                at = sides.back();
                sides.pop_back();
            } while (at != start);
        }
    return loops;
}

// The triangles of a crooked grid belong to one of two regions or to none. The regions share corners and edges, and
// their holes share corners. A point of each triangle shows whether it is covered.
TEST(Triangulation, RandomNeighbours) {
    samples random;
    for (int run = 0; run < 1000; run++) {
        constexpr int n = 4;
        loop points;
        for (int i = 0; i < (n + 1) * (n + 1); i++)
            points.push_back({5. * (i % (n + 1)) + random.whole(-1, 1), 5. * (i / (n + 1)) + random.whole(-1, 1)});

        struct cell {
            int corners[3], region;
        };
        std::vector<cell> cells;
        for (int i = 0; i < n * (n + 1); i++) {
            if (i % (n + 1) == n) continue;
            const int above = i + n + 1;
            cells.push_back({{i, above, above + 1}, random.whole(0, 2)});
            cells.push_back({{i, above + 1, i + 1}, random.whole(0, 2)});
        }

        std::map<std::pair<int, int>, int> region_beside;
        for (const auto &[corners, region] : cells)
            for (int i = 0; i < 3; i++)
                region_beside[{corners[i], corners[(i + 1) % 3]}] = region;
        std::map<int, std::vector<int>> sides_from;
        for (const auto &[side, region] : region_beside) {
            const auto opposite = region_beside.find({side.second, side.first});
            const bool ends_here = opposite == region_beside.end() || opposite->second != region;
            if (region && ends_here) sides_from[side.first].push_back(side.second);
        }

        const triangulation t(drawn_at_random(random, points, sides_from));
        ASSERT_EQ(t.status, 0);
        for (const auto &[corners, region] : cells) {
            const point &a = points[corners[0]], &b = points[corners[1]], &c = points[corners[2]];
            constexpr double to_b = 0.31416, to_c = 0.27183; // on no line between corners
            const point inside = {a.u + to_b * (b.u - a.u) + to_c * (c.u - a.u),
                                  a.v + to_b * (b.v - a.v) + to_c * (c.v - a.v)};
            ASSERT_EQ(t.triangles_around(inside), region != 0);
        }
    }
}

// So flat a curve that the search for clear corners gives up.
TEST(Triangulation, ASmoothCurveOfVeryManyCorners) {
    loop corners;
    constexpr int n = 20000;
    for (int i = 0; i < n; i++) {
        const double angle = std::numbers::pi * i / (n - 1);
        corners.push_back({-std::sin(angle), -std::cos(angle)});
    }
    triangulation({corners}).expect_exact_cover();
}

TEST(Triangulation, ARepeatedPointIsLeftOut) {
    const triangulation t({{{0, 0}, {0, 4}, {0, 4}, {4, 4}, {4, 0}, {4, 0}, {4, 0}}});
    EXPECT_EQ(t.status, 0);
    EXPECT_EQ(t.triangles.size(), 2);
}

TEST(Triangulation, TroubleIsReported) {
    const struct {
        std::vector<loop> loops;
        const char *report;
    } cases[] = {
        {{{{0, 0}, {1, 1}}}, "tri_unim_pol: degenerate loop. surface id 17.\n"},
        {{reversed(square)}, " tri_trapezoids: incorrect surface id 17.\n"},
        {{{{0, 0}, {not_a_number, 1}, {1, 0}}}, " tri_trapezoids: incorrect surface id 17.\n"},
    };
    set_cur_shd_srf(17);
    for (const auto &[loops, report] : cases) {
        EXPECT_EQ(triangulation(loops).status, math_trouble);
        diagnostic_mode on;
        const std::string text = printed_by([&loops] { triangulation t(loops); });
        EXPECT_THAT(text, ::testing::StartsWith(report));
    }
}

// Loops that cross have no region. Whatever comes out, the run must end and stay within its memory.
TEST(Triangulation, LoopsInDisorderDoNoHarm) {
    samples random;
    int troubled = 0;
    for (int i = 0; i < 20000; i++) {
        std::vector<loop> loops(random.whole(1, 3));
        for (loop &corners : loops)
            for (int k = random.whole(1, 12); k > 0; k--)
                corners.push_back({1. * random.whole(0, 6), 1. * random.whole(0, 6)});
        troubled += triangulation(loops).status == math_trouble;
    }
    EXPECT_GT(troubled, 10000);
}
