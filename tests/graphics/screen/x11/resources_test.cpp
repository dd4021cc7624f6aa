/*
 * Checks which colours and graphics contexts the back end chooses for classes of windows. On the
 * true colour server one set serves them all. On the pseudo colour server an application hands
 * over its own colormap, and the set must use that map and find its colours there.
 */
#include "graphics/screen/x11/started_display.h"

#include "graphics/backends/x11/colours/colour_maps.h"
#include "graphics/colours.h"
#include "graphics/named_functions.h"

TEST(Resources, AreSharedByAllClassesOfWindows) {
    on_started_display(true_color_server, [](const started_display &x) {
        for (int type = 0; type < resource_class_count; ++type)
            EXPECT_EQ(x_xwin_choose_resources(type), x.set);
        EXPECT_EQ(x_xwin_choose_resources(99), x.set);

        XGCValues values;
        XGetGCValues(x.display, (*x.set->gcs)[gc_drawing], GCForeground | GCBackground, &values);
        EXPECT_EQ(values.foreground, 0xFFFFFF);
        // Here blue is in the low byte, unlike in the colours that started_toolkit gives.
        EXPECT_EQ(values.background, 0x00008A) << "dark blue";
    });
}

TEST(Resources, MayHaveTheColoursOfAnApplication) {
    test_screen screen(pseudo_color_server);
    run_on(screen, [] {
        bound::dep_xwin_map_wintype.bind(tab_xwin_map_wintype);
        bound::dep_xwin_create_resource.bind(tab_xwin_create_resource);
        bound::dep_xwin_init_resource.bind(tab_xwin_init_resource);

        Display *const display = x_open_display(nullptr);
        Visual *const visual = XDefaultVisual(display, 0);
        // AllocAll makes every cell writable, without which XStoreColor would fail. It needs a
        // visual with changeable colours, hence the pseudo colour server.
        const Colormap map = XCreateColormap(display, XDefaultRootWindow(display), visual, AllocAll);
        const int indices[] = {color_letter, color_geometry, color_background, color_highlight};
        constexpr double green[] = {0, 1, 0};
        XColor cell = x_color(1, green);
        XStoreColor(display, map, &cell);
        // color_geometry stands at place 1 of indices, and cell 1 was made green, so index 1 and
        // pure green are expected below.
        tab_user_def_resources(map, XVisualIDFromVisual(visual), indices);

        const started_display x;
        const resource_set *const set = x_xwin_choose_resources(graphics_class);
        EXPECT_EQ(set->colors->standard.colormap, map);
        EXPECT_EQ(x_get_cache_color_index(set, color_geometry), 1);
        double rgb[3];
        x_get_cache_rgb(set, x_get_map_of(set, color_geometry), rgb);
        EXPECT_EQ(rgb[1], 1);
        EXPECT_EQ(rgb[0], 0);
    });
}
