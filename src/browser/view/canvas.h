// The canvas of the document window, on which the pages of the current volume show. Those in view and their neighbour
// are kept in memory here, as pictures, so that scrolling only copies them.
//
// Volume coordinates count in pixels from the top left corner of the first page, canvas coordinates from that of the
// canvas.
#pragma once
#include <array>
#include <functional>

int get_canvas_width();
int get_canvas_height();

// Shows the volume from row y on, and lets the scroll bar move between minimum and maximum. -1 for y is the place where
// the volume begins; a negative minimum or maximum is the whole volume.
void start_volume_display(int y, int minimum, int maximum);
int is_view_limited(); // does the scroll bar reach only a part of the volume

// Brings a row into view. The second gives the scroll bar the whole volume again, and takes -1 as above. It and the
// third keep the row within the scroll bar's range.
void set_volume_y(int y);
void reset_volume_y(int y);
void move_volume_y(int y);

int get_current_y();    // the row at the top of the canvas; -1 when there is none
int get_current_page(); // the page that shows there

// Shows the next or the previous page, where there is one.
void display_next();
void display_prev();

void page_redraw();
void page_reset(); // the pages have changed: reads them again the next time
void page_force_redraw();

void canvas_to_page_coord(int x, int y, int *page_x, int *page_y);
void page_to_canvas_coord(int x, int y, int *canvas_x, int *canvas_y);

// Marks a rectangle of a page, in volume coordinates, or shows it as it is; nothing where the page doesn't show.
int page_hilite(int on, int x, int y, int width, int height);

// What else stands on the pages. A layer is painted after each redraw, in this order; whoever owns it sets the
// function, which marks its places, or takes the marks away with 0.
namespace mark_layer {
enum : int { contents, index, match, bookmark, count };
}
using mark_painter = std::function<void(int on)>;
using mark_layers = std::array<mark_painter, mark_layer::count>;
void set_mark_layer(int layer, mark_painter paint);
mark_layers get_mark_layers(); // to have them again after a look at another volume
void set_mark_layers(mark_layers layers);
void paint_marks(int layer, int on);
void hide_marks(int layer);  // alone: those of other layers that cross them stay
void erase_marks(int layer); // the same, until the layer is set again
