// Gauges, scroll bars and drawing areas.
#include "uif/screen/widgets/component_window.h"

#include "uif/xp.h"
#include "uif/xp/app/motif.h"

namespace {

// The bar starts at 0 and is 200 wide, which the pixel positions in the test rely on.
int show_scrollbar() {
    component_window window;
    uif_component *scrollbar =
        window.add("scroll", component_class::scrollbar, {attr(attribute::orientation, orientation::horizontal)});
    modify(scrollbar, {attr(attribute::width, 200), attr(attribute::scroll_maximum, 50),
                       attr(attribute::scroll_page_increment, 20)});
    window.run();
}

int show_area() {
    component_window window;
    window.add("area", component_class::graphics, {attr(attribute::screen_size, 20)});
    window.run();
}

int show_area_beside_scrollbar() {
    component_window window;
    window.add("area", component_class::graphics, {attr(attribute::screen_size, 20)});
    uif_component *scrollbar =
        window.add("scroll", component_class::scrollbar,
                   {attr(attribute::orientation, orientation::vertical), attr(attribute::place_to_right_of, L"area")});
    modify(scrollbar, {attr(attribute::height, 100), attr(attribute::scroll_maximum, 50)});
    window.run();
}

// Answers the top edge and the right edge of the filled part: the first tells how far an upright
// gauge is filled, the second how far a flat one is. The path depends on the names of the widgets
// inside the gauge.
std::pair<int, int> ends_of_fill(uif_component *gauge) {
    Widget fill = XtNameToWidget(widget_of(gauge), "gauge_bg.gauge_fg");
    return {xp_get<Position>(fill, XmNy), xp_get<Position>(fill, XmNx) + xp_get<Dimension>(fill, XmNwidth)};
}

int fill_gauges() {
    component_window window;
    uif_component *flat =
        window.add("flat", component_class::gauge, {attr(attribute::columns, 20), attr(attribute::gauge_percent, 50)});
    uif_component *upright = window.add("upright", component_class::gauge,
                                        {attr(attribute::rows, 10), attr(attribute::orientation, orientation::vertical),
                                         attr(attribute::place_below, L"flat")});
    window.show();
    // The flat gauge is 200 wide and the upright one 100 high and filled from below, so 30 percent
    // ends at x 60 and begins at y 70. At 0 a thin rest remains, with its edges at 2 and 99.
    for (const int percent : {50, 0, 100, 30}) {
        modify(flat, {attr(attribute::gauge_percent, percent)});
        modify(upright, {attr(attribute::gauge_percent, percent)});
        print(std::to_string(ends_of_fill(flat).second) + " " + std::to_string(ends_of_fill(upright).first));
    }
    return 0;
}

} // namespace

TEST(ScrollBars, ReportTheirWholeRange) {
    used_window window(show_scrollbar);
    window.click(190, 12);              // the arrow
    window.click(150, 12);              // beside the slider
    // The pointer ends at 300, far outside the bar, and the value stops at scroll_maximum, so 50
    // itself can be reached. The steps are 0 + 1, then 1 + 20 for a page, then 50, and at last 50
    // - 20 = 30 with ctrl+Left.
    window.drag({{95, 12}, {300, 12}}); // the slider
    window.press("ctrl+Left");
    window.expect("scroll activated: 1\n"
                  "scroll activated: 21\n"
                  "scroll activated: 50\n" // while it is dragged
                  "scroll activated: 50\n"
                  "scroll activated: 30\n");
}

TEST(Gauges, FillInPercent) {
    test_screen display;
    program &shown = display.start(fill_gauges);
    EXPECT_EQ(shown.wait_for_end(), 0);
    EXPECT_EQ(shown.output(), "100 50\n2 99\n200 0\n60 70\n");
}

TEST(DrawingAreas, ReportWhatTheUserDoes) {
    used_window window(show_area);
    window.click(20, 20, 3);
    window.press("shift+a");
    window.drag({{20, 20}, {40, 40}});
    // The click with button 3 gives the first two lines, the keys the next four and the drag the
    // last three. X states the modifiers as they were before an event, so the press of Shift has 0
    // in the third place while its release still has 8.
    window.expect("area used: 8 4 0\n"
                  "area used: 16 4 0\n"
                  "area used: 32 0 0 65505\n" // Shift
                  "area used: 32 0 8 65\n"
                  "area used: 64 0 8 65\n"
                  "area used: 64 0 8 65505\n"
                  "area used: 8 1 0\n"
                  "area used: 128 1 0\n"
                  "area used: 16 1 0\n");
}

TEST(DrawingAreas, LeaveWhatScrollsToTheScrollBarBesideThem) {
    used_window window(show_area_beside_scrollbar);
    constexpr int wheel_down = 5;
    window.click(20, 20);
    // The wheel and the Down key are used over the area but move the scroll bar, from 0 to 12 and
    // on to 13. The letter a stays with the area, as 97.
    window.click(20, 20, wheel_down);
    window.press("Down");
    window.press("a");
    window.expect("area used: 8 1 0\n"
                  "area used: 16 1 0\n"
                  "scroll activated: 12\n"
                  "scroll activated: 13\n"
                  "area used: 32 0 0 97\n"
                  "area used: 64 0 0 97\n");
}
