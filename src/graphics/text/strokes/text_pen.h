// The pen that goes along the baseline of a text, from one character to the next, in device coordinates.
#pragma once
#include "graphics/stroke_text.h"
#include "graphics/text/strokes/parameters.h"

class text_pen {
public:
    // Mirrored texts run back from the end of the baseline, and so take the same place as others.
    explicit text_pen(const stroke_text_entry &layout) {
        const stroke_params &parameters = *layout.parameters;
        const bool mirrored = parameters.style.mirrored;
        parameters.to_device(mirrored ? layout.baseline[1] : layout.origin, start);
        way[0] = parameters.scale_x * (mirrored ? -parameters.along[0] : parameters.along[0]);
        way[1] = parameters.scale_y * (mirrored ? -parameters.along[1] : parameters.along[1]);
    }
    void pass(const placed_character &character) { passed += character.advance * character.codeset->table.unit_width; }

    double x() const { return start[0] + passed * way[0]; }
    double y() const { return start[1] + passed * way[1]; }

private:
    double start[2], way[2]; // of one unit of the model
    double passed = 0;
};
