#include "graphics/random_lists.h"

#include "graphics/displaylist/list_window.h"

namespace {

class RandomLists : public ListWindow {};

TEST_F(RandomLists, ShowWhatIsDrawnDirectly) {
    random_lists(window, false, [this] { return device.take(); }).expect_same_pictures(1, 60);
}

TEST_F(RandomLists, LeaveNothingOfArcsThatAreErased) {
    random_lists(window, false, [this] { return device.take(); }).expect_nothing_left_of_arcs(1, 120);
}

} // namespace
