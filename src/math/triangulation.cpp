// A line sweeps the region from top to bottom. Where it cuts the region, it runs through trapezoids, each between a
// left and a right boundary edge. At every vertex that the line meets, a diagonal joins the vertex with the last one
// met in the same trapezoid. The diagonals cut the region into pieces that have a single edge on one side and, on the
// other, a chain of vertices that only descends. Every convex vertex of such a chain can be cut off as a triangle.
#include "math/triangulation.h"

#include "base/diagnostics.h"
#include "base/formatter.h"
#include "base/thread_layer.h"
#include "base/zones.h"
#include "math/math_types.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <span>

constexpr int trap_levels = 7;

// The trapezoids stand in a list from left to right. To find one by a point in few steps, a quarter of them is also
// linked on level 1, a quarter of those on level 2, and so on.
struct tri_trap {
    tri_edge *upper;               // at the last vertex met: the next diagonal starts here
    tri_edge *left, *right;        // the boundary edges
    tri_vertex left_from, left_to; // the ends of the left one, here because every search reads them
    int levels;
    struct {
        tri_trap *before, *after;
    } links[trap_levels];
};

namespace {

pt_tls zone_key = -1;
int current_surface;

template <class T> T *zone_records(std::ptrdiff_t count) {
    return static_cast<T *>(w_getmem(count * static_cast<std::ptrdiff_t>(sizeof(T))));
}

// The order of the sweep: -1 when the vertex of a is met before that of b, 0 when they coincide.
int tri_comp(const tri_edge *a, const tri_edge *b) {
    const tri_vertex &p = *a->vertex, &q = *b->vertex;
    if (p.v != q.v) return p.v > q.v ? -1 : 1;
    if (p.u != q.u) return p.u < q.u ? -1 : 1;
    return 0;
}

// Positive when the way from a by b to c turns left, which is away from the region.
double turn(const tri_vertex &a, const tri_vertex &b, const tri_vertex &c) {
    return (b.u - a.u) * (c.v - b.v) - (b.v - a.v) * (c.u - b.u);
}

// Negative when the vertex of e is convex.
double tri_vtx_xprod(const tri_edge *e) {
    return turn(*e->previous->vertex, *e->vertex, *e->next->vertex);
}

void link(tri_edge *a, tri_edge *b) {
    a->next = b;
    b->previous = a;
}

// Whether a part of the region begins at the vertex of e.
bool is_start(const tri_edge *e) {
    return tri_comp(e, e->next) < 0 && tri_comp(e, e->previous) < 0 && tri_vtx_xprod(e) <= 0;
}

// What all parts of a run share.
struct tri_run {
    tri_callback callback;
    std::intptr_t word1, word2;
    std::ptrdiff_t edges = 0; // no ring can be longer
    int status = math_success;

    void emit(tri_edge *e) const { callback(e, word2, word1); }

    void tri_report_error(const char *format) {
        status = math_trouble;
        if (get_run_mode()) kov_printf(format, current_surface);
    }
    void report_surface() { tri_report_error(" tri_trapezoids: incorrect surface id %d.\n"); }
    void report_loop() { tri_report_error("tri_unim_pol: degenerate loop. surface id %d.\n"); }
};

// --- Pieces

// Cuts a piece into triangles. The edge from start to the next one is the single edge of one side; the chain is what
// lies between them on the way back.
class tri_piece {
public:
    tri_piece(tri_run &run, tri_edge *start) : run(run), start(start), unseen(start->previous) {}
    void tri_unim_pol();

private:
    bool tri_upol_edges();
    bool in_chain(const tri_edge *e) const { return e != start && e != start->next; }
    bool is_clear_ear(const tri_edge *e) const { return in_chain(e) && tri_vtx_xprod(e) < clearly_convex; }
    tri_edge *find_ear(tri_edge *last);
    tri_edge *sharpest_ear();
    void note_flat_ear(tri_edge *e);

    struct flat_ear {
        double xprod;
        tri_edge *edge;
        bool operator<(const flat_ear &other) const { return xprod > other.xprod; } // the sharpest is on top
        bool is_current() const { return edge->previous->next == edge && tri_vtx_xprod(edge) == xprod; }
    };

    tri_run &run;
    tri_edge *start;
    int edges = 0;
    double clearly_convex = 0;
    tri_edge *unseen; // the first vertex of the chain that was never looked at
    flat_ear *flat_ears = nullptr;
    int flat_count = 0;
};

// Counts the edges and measures the box around them. False when the vertices don't all lie between the ends of the
// single edge, or when loops that cross have left no ring at all.
bool tri_piece::tri_upol_edges() {
    const tri_vertex &first = *start->vertex;
    double low_u = first.u, high_u = first.u, low_v = first.v, high_v = first.v;
    const tri_edge *e = start;
    do {
        if (++edges > run.edges || e->next->previous != e) return false;
        if (in_chain(e) && tri_comp(e, start) * tri_comp(e, start->next) > 0) return false;
        low_u = std::min(low_u, e->vertex->u);
        high_u = std::max(high_u, e->vertex->u);
        low_v = std::min(low_v, e->vertex->v);
        high_v = std::max(high_v, e->vertex->v);
        e = e->next;
    } while (e != start);
    clearly_convex = -(high_u - low_u) * (high_v - low_v) / edges / edges / 1000;
    return true;
}

void tri_piece::tri_unim_pol() {
    if (!tri_upol_edges()) return run.report_surface();
    if (edges < 3) return run.report_loop();

    tri_edge *last = start;
    for (int ears = edges - 3; ears > 0; ears--) {
        tri_edge *ear = find_ear(last);
        if (!ear) return run.report_surface();
        run.emit(ear);
        link(ear->previous, ear->next);
        ear->previous->tag = 0;
        last = ear;
    }
    run.emit(start);
}

// The next vertex to cut off: the first on the way back from start that is clearly convex. Cutting off the last one has
// changed only the two beside it, so whatever else was seen before needs no second look.
tri_edge *tri_piece::find_ear(tri_edge *last) {
    if (last != start) {
        for (tri_edge *beside : {last->next, last->previous}) {
            if (is_clear_ear(beside)) {
                if (beside == unseen) unseen = beside->previous;
                return beside;
            }
            note_flat_ear(beside);
        }
    }
    while (in_chain(unseen)) {
        tri_edge *e = unseen;
        unseen = e->previous;
        if (is_clear_ear(e)) return e;
    }
    return sharpest_ear();
}

// A smooth curve of very many vertices can leave no clear ear. From then on the flat ones wait in a heap, where changed
// vertices get a new entry and old entries are passed over.
tri_edge *tri_piece::sharpest_ear() {
    if (!flat_ears) {
        flat_ears = zone_records<flat_ear>(3 * edges); // each of them, and two for each cut
        for (tri_edge *e = start->previous; in_chain(e); e = e->previous)
            flat_ears[flat_count++] = {tri_vtx_xprod(e), e};
        std::make_heap(flat_ears, flat_ears + flat_count);
    }
    while (flat_count > 0) {
        std::pop_heap(flat_ears, flat_ears + flat_count);
        const flat_ear &top = flat_ears[--flat_count];
        if (top.is_current()) return top.xprod < 0 ? top.edge : nullptr;
    }
    return nullptr;
}

void tri_piece::note_flat_ear(tri_edge *e) {
    if (!flat_ears || !in_chain(e)) return;
    flat_ears[flat_count++] = {tri_vtx_xprod(e), e};
    std::push_heap(flat_ears, flat_ears + flat_count);
}

// --- Trapezoids

// Whether the edge that begins at the sweep line in q and goes down to `below` lies left of a trapezoid. Where q is on
// the boundary of its neighbour, the directions of the two edges decide.
bool is_left_of(const tri_vertex &q, const tri_vertex &below, const tri_trap &trap) {
    const tri_vertex &from = trap.left_from, &to = trap.left_to;
    if (q.u < from.u && q.u < to.u) return true;
    if (q.u > from.u && q.u > to.u) return false;
    const double side = turn(from, to, q);
    return side != 0 ? side > 0 : turn(from, to, below) > 0;
}

bool is_right_of(const tri_vertex &q, const tri_trap &trap) {
    const tri_vertex &from = *trap.right->vertex, &to = *trap.right->next->vertex;
    if (q.u > from.u && q.u > to.u) return true;
    if (q.u < from.u && q.u < to.u) return false;
    return turn(from, to, q) > 0;
}

void set_left(tri_trap *trap, tri_edge *e) {
    trap->left = e;
    trap->left_from = *e->vertex;
    trap->left_to = *e->next->vertex;
    e->trapezoid = trap;
}

void set_right(tri_trap *trap, tri_edge *e) {
    trap->right = e;
    e->trapezoid = trap;
}

// The trapezoid with a given boundary edge; null when the loops are in disorder.
tri_trap *trap_with_left(const tri_edge *e) {
    return e->trapezoid && e->trapezoid->left == e ? e->trapezoid : nullptr;
}

tri_trap *trap_with_right(const tri_edge *e) {
    return e->trapezoid && e->trapezoid->right == e ? e->trapezoid : nullptr;
}

class tri_traps {
public:
    tri_traps() { head.levels = trap_levels; }
    tri_trap *add_after(tri_trap *place, tri_edge *upper, tri_edge *left, tri_edge *right);
    void tri_free_trap(tri_trap *trap);

    // The last trapezoid that the edge from q down to `below` is not left of, or the head of the list.
    tri_trap *last_before(const tri_vertex &q, const tri_vertex &below);
    // The trapezoid around that edge; null when there is none.
    tri_trap *find_trap(const tri_vertex &q, const tri_vertex &below);

private:
    int random_levels();

    tri_trap head = {};
    tri_trap *unused = nullptr; // linked on level 0
    std::minstd_rand random;
};

int tri_traps::random_levels() {
    int levels = 1;
    for (auto bits = random() / 8; levels < trap_levels && bits % 4 == 0; bits /= 4)
        levels++;
    return levels;
}

tri_trap *tri_traps::add_after(tri_trap *place, tri_edge *upper, tri_edge *left, tri_edge *right) {
    tri_trap *trap = unused;
    if (trap)
        unused = trap->links[0].after;
    else
        trap = zone_records<tri_trap>(1);

    trap->upper = upper;
    set_left(trap, left);
    set_right(trap, right);
    trap->levels = random_levels();
    for (int level = 0; level < trap->levels; level++) {
        while (place->levels <= level)
            place = place->links[place->levels - 1].before;
        tri_trap *next = place->links[level].after;
        trap->links[level] = {place, next};
        place->links[level].after = trap;
        if (next) next->links[level].before = trap;
    }
    return trap;
}

void tri_traps::tri_free_trap(tri_trap *trap) {
    for (int level = 0; level < trap->levels; level++) {
        const auto [before, after] = trap->links[level];
        before->links[level].after = after;
        if (after) after->links[level].before = before;
    }
    trap->left = trap->right = nullptr;
    trap->links[0].after = unused;
    unused = trap;
}

tri_trap *tri_traps::last_before(const tri_vertex &q, const tri_vertex &below) {
    tri_trap *trap = &head;
    for (int level = trap_levels - 1; level >= 0; level--)
        while (trap->links[level].after && !is_left_of(q, below, *trap->links[level].after))
            trap = trap->links[level].after;
    return trap;
}

tri_trap *tri_traps::find_trap(const tri_vertex &q, const tri_vertex &below) {
    tri_trap *trap = last_before(q, below);
    if (trap != &head && !is_right_of(q, *trap)) return trap;
    // Loops that cross upset the order of the list.
    for (trap = head.links[0].after; trap; trap = trap->links[0].after)
        if (!is_left_of(q, below, *trap) && !is_right_of(q, *trap)) break;
    return trap;
}

// --- The sweep

class tri_trapezoids {
public:
    explicit tri_trapezoids(tri_run &run) : run(run) {}
    void meet(tri_edge *e);

private:
    bool tri_new_edge(tri_edge *upper, tri_edge *current);
    void close_piece(tri_trap *trap, tri_edge *e, tri_edge *piece);
    void go_down(tri_edge *e);
    void go_up(tri_edge *e);
    void merge(tri_edge *e);
    void end(tri_edge *e);
    void split(tri_edge *e);
    void start(tri_edge *e);

    tri_run &run;
    tri_traps traps;
};

// e is the edge at the vertex that the sweep line meets now. What to do follows from where the two neighbours lie.
void tri_trapezoids::meet(tri_edge *e) {
    const int next = tri_comp(e, e->next), previous = tri_comp(e, e->previous);
    if (next == 0 || previous == 0) return run.report_surface();
    if (next != previous) return next < 0 ? go_down(e) : go_up(e);
    const bool reflex = tri_vtx_xprod(e) > 0;
    if (next > 0)
        reflex ? merge(e) : end(e);
    else
        reflex ? split(e) : start(e);
}

// Inserts the diagonal between two vertices, which parts their ring in two or joins their rings. False when they are
// neighbours.
bool tri_trapezoids::tri_new_edge(tri_edge *upper, tri_edge *current) {
    if (upper == current || upper->next == current || current->next == upper) return false;
    tri_edge *up = zone_records<tri_edge>(2), *down = up + 1, *before_upper = upper->previous;
    run.edges += 2;
    up->vertex = current->vertex;
    down->vertex = upper->vertex;
    link(current->previous, up);
    link(up, upper);
    link(before_upper, down);
    link(down, current);
    return true;
}

void tri_trapezoids::close_piece(tri_trap *trap, tri_edge *e, tri_edge *piece) {
    if (tri_new_edge(trap->upper, e)) tri_piece(run, piece).tri_unim_pol();
}

// The boundary goes down through the vertex: the trapezoid lies on its left.
void tri_trapezoids::go_down(tri_edge *e) {
    tri_edge *above = e->previous;
    tri_trap *trap = trap_with_right(above);
    if (!trap) {
        run.report_surface();
        link(above, e->next);
        return;
    }
    close_piece(trap, e, above);
    trap->upper = e;
    set_right(trap, e);
}

void tri_trapezoids::go_up(tri_edge *e) {
    tri_edge *below = e->previous;
    tri_trap *trap = trap_with_left(e);
    if (!trap) {
        run.report_surface();
        e->vertex = below->vertex;
        link(below->previous, e);
        return;
    }
    close_piece(trap, e, e);
    trap->upper = below->next;
    set_left(trap, below);
}

// Two trapezoids become one below the vertex.
void tri_trapezoids::merge(tri_edge *e) {
    tri_trap *left = trap_with_right(e->previous), *right = trap_with_left(e);
    if (!left || !right || left == right) return run.report_surface();
    tri_edge *left_edge = left->left;
    close_piece(left, e, e->previous);
    traps.tri_free_trap(left);

    tri_edge *previous = e->previous; // no longer the one from before: a diagonal may have come between
    close_piece(right, e, e);
    right->upper = previous->next;
    set_left(right, left_edge);
}

void tri_trapezoids::end(tri_edge *e) {
    tri_edge *piece = e->previous;
    tri_trap *trap = trap_with_left(e);
    if (!trap) return run.report_surface();
    if (trap->upper == trap->right)
        piece = e;
    else
        close_piece(trap, e, e);
    tri_piece(run, piece).tri_unim_pol();
    traps.tri_free_trap(trap);
}

void tri_trapezoids::split(tri_edge *e) {
    tri_edge *previous = e->previous;
    tri_trap *trap = traps.find_trap(*e->vertex, *previous->vertex);
    if (!trap) {
        run.report_surface();
        link(previous, e->next);
        return;
    }
    tri_edge *right_edge = trap->right;
    tri_new_edge(trap->upper, e);
    trap->upper = e;
    set_right(trap, e);
    traps.add_after(trap, previous->next, previous, right_edge);
}

void tri_trapezoids::start(tri_edge *e) {
    traps.add_after(traps.last_before(*e->vertex, *e->previous->vertex), e, e->previous, e);
}

// --- Points that several vertices share

// The order of the sweep. Merging is the quickest sort for loops, which rise and fall in long runs; and it works within
// a block of memory when the coordinates stand beside the pointers.
struct sorted_edge {
    double v, u;
    tri_edge *edge;
    bool operator<(const sorted_edge &other) const { return v != other.v ? v > other.v : u < other.u; }
};

// An edge, seen from the one of its ends at which several meet.
struct spoke {
    double angle;
    bool leaves;
    tri_edge *edge;
    bool operator<(const spoke &other) const { // clockwise
        return angle != other.angle ? angle > other.angle : leaves < other.leaves;
    }
};

spoke spoke_to(const tri_vertex &end, const tri_vertex &centre, bool leaves, tri_edge *edge) {
    const double zero = 0; // turns -0 into 0, which lies on the other side of the half circle
    return {std::atan2(end.v - centre.v + zero, end.u - centre.u), leaves, edge};
}

// Where loops touch, the sweep needs to meet each corner of the region as a vertex of its own: clockwise from an edge
// that leaves lies the region, up to the next edge, which arrives. The loops may have been drawn another way, such as
// two holes that share a corner. Loops that cross are left as they are.
void part_corners(std::span<const sorted_edge> shared) {
    const std::span spokes(zone_records<spoke>(2 * std::ssize(shared)), 2 * shared.size());
    auto cursor = spokes.begin();
    for (const auto &[v, u, e] : shared) {
        *cursor++ = spoke_to(*e->next->vertex, *e->vertex, true, e);
        *cursor++ = spoke_to(*e->previous->vertex, *e->vertex, false, e->previous);
    }
    std::sort(spokes.begin(), spokes.end());
    if (!spokes.front().leaves) std::rotate(spokes.begin(), spokes.begin() + 1, spokes.end());
    for (std::size_t i = 0; i < spokes.size(); i++)
        if (spokes[i].leaves != (i % 2 == 0)) return;
    for (std::size_t i = 0; i < spokes.size(); i += 2)
        link(spokes[i + 1].edge, spokes[i].edge);
}

// Leaves out vertices that coincide with the next one, and parts the others that share a point. There, what begins at
// the point comes last: its place is between edges that reach down from it.
std::span<sorted_edge> tidy_shared_points(std::span<sorted_edge> edges) {
    auto kept = edges.begin();
    for (auto first = edges.begin(), last = first; first != edges.end(); first = last) {
        const auto shared = kept;
        for (; last != edges.end() && !(*first < *last); ++last) {
            tri_edge *e = last->edge;
            if (tri_comp(e, e->next) == 0)
                link(e->previous, e->next);
            else
                *kept++ = *last;
        }
        if (kept - shared < 2) continue;
        part_corners({shared, kept});
        std::partition(shared, kept, [](const sorted_edge &s) { return !is_start(s.edge); });
    }
    return {edges.begin(), kept};
}

template <class Function> std::ptrdiff_t tri_forall_edges(const tri_loop *loops, Function function) {
    std::ptrdiff_t count = 0;
    for (; loops; loops = loops->next) {
        tri_edge *e = loops->edge;
        do {
            function(e);
            count++;
            e = e->next;
        } while (e != loops->edge);
    }
    return count;
}

} // namespace

int tri_polygon(tri_loop *loops, tri_callback callback, std::intptr_t word1, std::intptr_t word2) {
    tri_run run = {callback, word1, word2};
    bool finite = true;
    run.edges = tri_forall_edges(loops, [&finite](tri_edge *e) {
        e->trapezoid = nullptr;
        finite = finite && std::isfinite(e->vertex->u) && std::isfinite(e->vertex->v);
    });
    if (!finite) {
        run.report_surface();
        return run.status;
    }
    const std::ptrdiff_t count = run.edges;
    const std::span edges(zone_records<sorted_edge>(count), count);
    auto cursor = edges.begin();
    tri_forall_edges(loops, [&cursor](tri_edge *e) { *cursor++ = {e->vertex->v, e->vertex->u, e}; });
    std::stable_sort(edges.begin(), edges.end());

    tri_trapezoids sweep(run);
    for (const sorted_edge &next : tidy_shared_points(edges))
        sweep.meet(next.edge);
    w_getmem(0);
    return run.status;
}

int set_cur_shd_srf(int surface) {
    return current_surface = surface;
}

int init_w_getmem() {
    void *none = nullptr;
    return pt_init_tls(&zone_key, tls_word, &none);
}

int start_w_getmem() {
    constexpr int block_size = 0x8000;
    tsz_zone *zone = tsz_create_zone(block_size);
    return pt_set_tls(zone_key, &zone);
}

int end_w_getmem() {
    tsz_zone *zone = nullptr, *none = nullptr;
    pt_get_tls(zone_key, &zone);
    if (zone) tsz_destroy_zone(zone);
    return pt_set_tls(zone_key, &none);
}

int destroy_w_getmem() {
    return pt_destroy_tls(&zone_key);
}

void *w_getmem(std::ptrdiff_t size) {
    tsz_zone *zone = nullptr;
    pt_get_tls(zone_key, &zone);
    if (size > 0) return tsz_zone_getmem(zone, size);
    tsz_clear_zone(zone);
    return nullptr;
}
