#include "graphics/random_lists.h"

#include "graphics/displaylist/list_window.h"

namespace {

class RandomLists : public ListWindow {};

TEST_F(RandomLists, ShowWhatIsDrawnDirectly) {
    random_lists lists(window, [this] { return device.take(); });
    const int first = getenv("SEED") ? atoi(getenv("SEED")) : 1, count = getenv("SEEDS") ? atoi(getenv("SEEDS")) : 60;
    lists.expect_same_pictures(first, count, 10);
    if (getenv("SAVE")) save_picture(lists.direct, "/tmp/lists_direct.ppm"), save_picture(lists.listed, "/tmp/lists_played.ppm");
}

} // namespace
