// What the primitives ask of the drawing context. What everybody may ask stands in graphics/draw_context.h.
#pragma once

struct graph_window;
struct linestyle;

// Send what waits to the device. The first answers not 0 when the line style is one whose dashes adapt to each line:
// the device can't draw those, so lines are to be broken into dashes first.
int send_line_attributes(graph_window *window);
void send_color(graph_window *window);
void send_text_color(graph_window *window);

void invalidate_line_style(); // one of them has changed: the device gets it anew

// Solid lines in a window, until the end of this object.
class solid_lines {
public:
    explicit solid_lines(graph_window *window);
    ~solid_lines();
    solid_lines(const solid_lines &) = delete;

private:
    int style;
};

// An application that is told of a change of colour, style or width can keep it from the device. Its answer holds until
// the next change, or until it is forgotten.
void forget_veto();
