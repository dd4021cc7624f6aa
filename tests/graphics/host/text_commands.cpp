#include "base/formatter.h"
#include "base/growable_array.h"
#include "base/text_conversions.h"
#include "graphics/host/commands.h"
#include "graphics/text/strokes/defaults.h"
#include "graphics/text/strokes/measures.h"

namespace {

text read_text(host_line &line) {
    const std::array<double, 3> place = line.point();
    const double height = line.real(), angle = line.real(), slant = line.real();
    text record;
    init_text_(nullptr, ent_text, 1, to_wide(line.rest().c_str()).c_str(), 0, place.data(), 0, &record, nullptr, -1);
    record.height = height;
    record.rotation_angle = angle;
    record.slant_angle = slant;
    return record;
}

void show_measures(host_line &line) {
    text record = read_text(line);
    const text_measures measures = text_entity_params(&record);
    kov_printf("length %.6g, capitals %.6g high, box", measures.length, measures.cap_height);
    for (const vector &corner : measures.corners)
        kov_printf("  %.6g %.6g", corner[0], corner[1]);
    kov_printf("\n");
}

// For a picture of 1000 by 1000 units.
void show_strokes(host_line &line) {
    text record = read_text(line);
    text_strokes characters = nullptr;
    get_text_strokes(&record, &characters);
    kov_printf("<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 1000 1000\"><path fill=\"none\" "
               "stroke=\"black\" d=\"");
    for (vector **strokes : xar_elements(characters))
        for (vector *points : xar_elements(strokes)) {
            const char *command = "M";
            for (const vector &point : xar_elements(points)) {
                kov_printf("%s%.6g %.6g", command, point[0], 1000 - point[1]);
                command = "L";
            }
        }
    kov_printf("\"/></svg>\n");
    free_text_strokes(&characters, 1);
}

void set_defaults(host_line &line) {
    set_def_text_height(line.real());
    set_def_text_width_factor(line.real());
    set_def_text_rot_angle(line.real());
    set_def_text_slant_angle(line.real());
}

const host_commands texts{
    {"string", "X Y CHARACTERS",
     [](host_line &line) {
         const std::array<double, 3> place = line.point();
         xdisplay_string(place.data(), to_wide(line.rest().c_str()).c_str(), text_drawing::normal);
     }},
    {"text", "X Y HEIGHT ANGLE SLANT CHARACTERS",
     [](host_line &line) {
         text record = read_text(line);
         stroke_text_entity(&record, text_drawing::normal);
     }},
    {"text_defaults", "HEIGHT WIDTH ANGLE SLANT", set_defaults},
    {"text_measures", "X Y HEIGHT ANGLE SLANT CHARACTERS", show_measures},
    {"text_strokes", "X Y HEIGHT ANGLE SLANT CHARACTERS", show_strokes}, // as SVG
};

} // namespace
