// Cuts a region of the (u, v) plane into triangles. Closed loops bound the region: outer boundaries and holes. The
// region lies to the right of every edge: with u to the right and v up, outer loops run clockwise and holes
// counter-clockwise.
#pragma once
#include <cstddef>
#include <cstdint>

struct tri_vertex {
    std::int64_t id; // the caller's own
    double u, v;
};

// A boundary edge runs from its vertex to the vertex of the next edge. The edges of a loop form a ring.
struct tri_edge {
    int tag; // not 0: edges with tag 0 are those that the triangulation adds
    tri_vertex *vertex;
    tri_edge *next, *previous;
    struct tri_trap *trapezoid = nullptr; // belongs to the triangulation
};

struct tri_loop {
    tri_edge *edge; // any one of the ring
    tri_loop *next;
};

// Receives a triangle: the vertices of the edge before e, of e, and of the edge after e. The edges live no longer than
// the call. Note the order of the caller's two words.
using tri_callback = void (*)(tri_edge *e, std::intptr_t word2, std::intptr_t word1);

// Calls the callback for every triangle of the region. Parts of it may share corners and edges; so may holes, and a
// hole may be joined to the loop around it by an edge that is walked both ways. 0, or 100 when loops cross or the
// region has no width somewhere: the triangles may then not cover it. The rings are taken apart on the way. Needs a
// started zone and leaves it empty.
int tri_polygon(tri_loop *loops, tri_callback callback, std::intptr_t word1, std::intptr_t word2);

// Names the surface that reports of trouble (printed in diagnostic run modes) speak of.
int set_cur_shd_srf(int surface);

// The memory of the runs is one zone for each thread: init and destroy it once for the process, start and end it in
// each thread. The calls return the status of the thread layer.
int init_w_getmem();
int start_w_getmem();
int end_w_getmem();
int destroy_w_getmem();

// Zeroed memory from the zone. With size 0 or less, releases all of it and returns null.
void *w_getmem(std::ptrdiff_t size);
