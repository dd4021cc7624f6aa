#include "compare.h"
#include "graphics/clip.h"

#include <polyclipping/clipper.hpp>

#include <random>
#include <vector>

static const outline window = {0, 0, 0, 1280, 1024, 0};

// Points all over a square that is twice as large as the window.
static std::vector<float> random_points(int count) {
    std::mt19937 engine(7);
    std::uniform_real_distribution<float> coordinate(-640, 1920);
    std::vector<float> numbers(3 * count);
    for (float &n : numbers)
        n = coordinate(engine);
    return numbers;
}
static const float_point *as_points(const std::vector<float> &numbers) {
    return reinterpret_cast<const float_point *>(numbers.data());
}

namespace lines {

constexpr int count = 1'000'000;

// Cohen and Sutherland's way, as textbooks have it.
int sides_passed(double x, double y) {
    return (x < window[0] ? 1 : x > window[3] ? 2 : 0) | (y < window[1] ? 4 : y > window[4] ? 8 : 0);
}
bool textbook_clip(const float *from, const float *to, float *new_from, float *new_to) {
    double x[2] = {from[0], to[0]}, y[2] = {from[1], to[1]};
    int passed[2] = {sides_passed(x[0], y[0]), sides_passed(x[1], y[1])};
    while (passed[0] | passed[1]) {
        if (passed[0] & passed[1]) return false;
        const int end = passed[0] ? 0 : 1;
        const double dx = x[1] - x[0], dy = y[1] - y[0];
        if (passed[end] & 12) {
            const double side = passed[end] & 4 ? window[1] : window[4];
            x[end] = x[0] + dx * (side - y[0]) / dy;
            y[end] = side;
        } else {
            const double side = passed[end] & 1 ? window[0] : window[3];
            y[end] = y[0] + dy * (side - x[0]) / dx;
            x[end] = side;
        }
        passed[end] = sides_passed(x[end], y[end]);
    }
    new_from[0] = x[0], new_from[1] = y[0], new_from[2] = from[2];
    new_to[0] = x[1], new_to[1] = y[1], new_to[2] = to[2];
    return true;
}

template <class Clip> void clip_all(benchmark::State &state, Clip clip) {
    const std::vector<float> numbers = random_points(2 * count);
    const float_point *const points = as_points(numbers);
    for (auto _ : state) {
        int left = 0;
        for (int i = 0; i < 2 * count; i += 2) {
            float_point from, to;
            left += clip(points[i], points[i + 1], from, to) != 0;
            benchmark::DoNotOptimize(from);
            benchmark::DoNotOptimize(to);
        }
        benchmark::DoNotOptimize(left);
    }
}
void ours(benchmark::State &state) {
    clip_all(state, [](const float *from, const float *to, float *new_from, float *new_to) {
        return clip_line_to_window_float(nullptr, from, to, new_from, new_to, window);
    });
}
void textbook(benchmark::State &state) {
    clip_all(state, textbook_clip);
}
const int comparison = compare("clip a million lines to a window", ours, "Cohen-Sutherland", textbook, 1.5);

} // namespace lines

namespace polygons {

constexpr int count = 10'000, corners = 50;

void ours(benchmark::State &state) {
    const std::vector<float> numbers = random_points(count * corners);
    for (auto _ : state)
        for (int i = 0; i < count; ++i) {
            const float_point *left;
            benchmark::DoNotOptimize(
                clip_poly_to_window_float(as_points(numbers) + i * corners, corners, window, &left));
        }
}
void clipper(benchmark::State &state) {
    const std::vector<float> numbers = random_points(count * corners);
    const ClipperLib::Path frame = {{0, 0}, {1280, 0}, {1280, 1024}, {0, 1024}};
    for (auto _ : state)
        for (int i = 0; i < count; ++i) {
            ClipperLib::Path polygon;
            for (int k = i * corners; k < (i + 1) * corners; ++k)
                polygon.emplace_back(numbers[3 * k], numbers[3 * k + 1]);
            ClipperLib::Clipper clipper;
            clipper.AddPath(polygon, ClipperLib::ptSubject, true);
            clipper.AddPath(frame, ClipperLib::ptClip, true);
            ClipperLib::Paths left;
            clipper.Execute(ClipperLib::ctIntersection, left);
            benchmark::DoNotOptimize(left);
        }
}
const int comparison = compare("clip 10,000 polygons to a window", ours, "Clipper", clipper, 0.05);

} // namespace polygons
