// Several curves at once, which have the same parameters: rows of count points, each of dim doubles. Every row is a
// curve, or with along_rows 0 every column. A single curve is {m, 1, 3, 1}.
#pragma once
#include <cstddef>

struct spline_grid {
    int count; // of points in a row
    int rows;
    int dim;
    int along_rows;

    int curve_points() const { return along_rows ? count : rows; }

    // Curves along columns lie side by side: together they look like one curve with more dimensions. This is the way in
    // doubles from a point to the next one.
    std::ptrdiff_t step() const { return along_rows ? dim : std::ptrdiff_t{count} * dim; }

    // The curves that follow each other, and where such a curve has its point i.
    int runs() const { return along_rows ? rows : 1; }
    std::ptrdiff_t place(int run, int i) const { return (std::ptrdiff_t{run} * curve_points() + i) * step(); }

    // A grid of the same curves with another number of points.
    spline_grid with_points(int points) const {
        return along_rows ? spline_grid{points, rows, dim, 1} : spline_grid{count, points, dim, 0};
    }

    // Calls work with the place of each double of point i in all curves.
    template <class Work> void visit(int i, Work work) const {
        std::ptrdiff_t at = place(0, i);
        if (rows == 1 && dim == 3 && along_rows) { // one curve in space, without a loop
            work(at);
            work(at + 1);
            work(at + 2);
            return;
        }
        const std::ptrdiff_t length = step(), next = place(1, 0);
        for (int run = runs(); run > 0; --run, at += next)
            for (std::ptrdiff_t k = 0; k < length; ++k)
                work(at + k);
    }
};
