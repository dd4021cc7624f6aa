// The edges of a strip, as both back ends draw them.
#pragma once

// Calls work(from, to) for each edge, counter-clockwise around each triangle, as their colours follow one another.
template <class Work> void each_strip_edge(int vertex_count, Work work) {
    if (vertex_count < 3) return;
    work(0, 1);
    for (int i = 2; i < vertex_count; ++i) {
        const bool is_odd = i % 2;
        work(is_odd ? i - 2 : i - 1, i);
        work(i, is_odd ? i - 1 : i - 2);
    }
}
