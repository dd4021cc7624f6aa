#include "graphics/random_lists.h"

#include "graphics/screen/x11/started_toolkit.h"

TEST(RandomListsOnScreen, ShowWhatIsDrawnDirectly) {
    for (const int type : {int{graphics_types::x_windows}, int{graphics_types::xgl}})
        on_toolkit(
            true_color_server,
            [](started_toolkit &toolkit) {
                random_lists lists(toolkit.base, [&] {
                    const int width = toolkit.base->device->width;
                    const std::vector<int> pixels = toolkit.picture_above_messages();
                    toolkit.base->functions.clear_window(toolkit.base);
                    return picture{width, static_cast<int>(pixels.size()) / width, {pixels.begin(), pixels.end()}};
                });
                const int first = getenv("SEED") ? atoi(getenv("SEED")) : 1, count = getenv("SEEDS") ? atoi(getenv("SEEDS")) : 15;
                lists.expect_same_pictures(first, count, 100);
                if (getenv("SAVE")) {
                    int k = 0;
                    for (const picture *p : {&lists.direct, &lists.listed}) {
                        FILE *f = fopen(k++ ? "/tmp/lists_played.ppm" : "/tmp/lists_direct.ppm", "w");
                        fprintf(f, "P6 %d %d 255\n", p->width, p->height);
                        for (int y = p->height - 1; y >= 0; --y)
                            for (int x = 0; x < p->width; ++x)
                                for (int s = 0; s < 24; s += 8) fputc(p->at(x, y) >> s & 0xFF, f);
                        fclose(f);
                    }
                }
            },
            type);
}
