// The columns, or the rows, of a table along their axis: where each begins, and how far the view moves. All numbers
// are pixels from the begin of the first one on. Nothing here asks the display.
#pragma once
#include <vector>

// A border stands around each item; two neighbours share theirs.
class table_axis {
public:
    int count() const { return static_cast<int>(edges.size()) - 1; }
    int start(int item) const { return edges[item]; }
    int end(int item) const { return item + 1 < count() ? edges[item + 1] : total(); }
    int size(int item) const { return edges[item + 1] - edges[item] - border; } // without the border
    int total() const { return edges.back() + border; }

    // Makes the axis n items long, of which those from the first on have new sizes.
    template <class Size> void measure(int first, int n, int border_width, Size size_of) {
        border = border_width;
        edges.resize(n + 1);
        for (int item = first; item < n; item++)
            edges[item + 1] = edges[item] + size_of(item) + border;
    }

    // The item at a position; the first one before them, the last one behind them, -1 when there are none.
    int at(int position) const;

    // Where a view begins after a step. Items that are higher than a line are passed line by line; 0 passes them whole.
    int step_forward(int position, int line) const;
    int step_back(int position, int line) const;
    int page_forward(int position, int view) const;
    int page_back(int position, int view) const;

    // The item that is a page further on than another one; always another one while there is one.
    int item_after_page(int item, int view) const;
    int item_before_page(int item, int view) const;

    // Where the view has to begin to show an item between a start and its end; it moves only when it must.
    int position_to_show(int item, int position, int view) const;

    bool operator==(const table_axis &) const = default;

private:
    int first_edge_from(int position) const;
    std::vector<int> edges{0};
    int border = 0;
};

// X counts places in 16 bits, and tables are larger. So the window that holds the cells covers a part of the axis
// only, and moves on when the view leaves that.
struct axis_window {
    int origin = 0, size = 1;

    static constexpr int largest = 15750;

    // Has the axis from low to high, of which the view shows a part. True when the window has changed.
    bool cover(int low, int high, int view_low, int view_high);
};
