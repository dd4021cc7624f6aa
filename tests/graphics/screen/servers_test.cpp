// The two kinds of servers on which the back ends are tested.
#include "graphics/screen/on_server.h"

namespace {

int default_class(Display *display) {
    return DefaultVisual(display, DefaultScreen(display))->c_class;
}

} // namespace

TEST(Servers, HaveTheFontsWithoutWhichNothingStarts) {
    on_server(true_color_server, [](Display *display) {
        EXPECT_EQ(default_class(display), TrueColor);
        for (const char *name : {"9x15", "6x13", "8x13"})
            EXPECT_TRUE(XLoadQueryFont(display, name)) << name;
    });
}

TEST(Servers, WithEightPlanesHaveColoursInCells) {
    on_server(pseudo_color_server, [](Display *display) { EXPECT_EQ(default_class(display), PseudoColor); });
}
