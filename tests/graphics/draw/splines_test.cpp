#include "graphics/draw/splines.h"

#include "base/function_registry.h"
#include "base/growable_array.h"
#include "geometry/entity.h"
#include "graphics/draw/recording_window.h"
#include "graphics/named_functions.h"
#include "graphics/window_calls.h"

#include <gmock/gmock.h>

#include <vector>

static std::vector<double> evaluated;

static void evaluate(const spline *, double t, int, double *point, double *, double *) {
    evaluated.push_back(t);
    point[0] = point[1] = point[2] = t;
}

TEST(DrawnSplines, AreComputedOnlyWhereTheyAreNew) {
    recording_window window;
    enter_window(&window);
    bound::eval_spline.bind(evaluate);
    const double params[] = {0, 1, 3};
    spline curve{};
    curve.params = array_to_xarray(params, 3, 1);
    draw_spline_(&curve, 1, -1, 0); // nobody has computed the first segment yet
    EXPECT_EQ(evaluated.size(), 11u);
    EXPECT_EQ(evaluated.back(), 3);
    evaluated.clear();
    draw_spline_(&curve, 1, 99, 1);
    EXPECT_THAT(evaluated, testing::ElementsAre(1, 1.4, 1.8, 2.2, 2.6, 3));
    evaluated.clear();
    draw_spline_(&curve, 2, 1, 0);
    EXPECT_TRUE(evaluated.empty());
    xar_free(&curve.params);
}
