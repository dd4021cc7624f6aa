// What a display list holds, as text: a line for each item, with its kind, its value or its points.
#pragma once
#include "graphics/displaylist/tokens.h"

#include <sstream>
#include <string>

namespace token_listing {

// How the data of an item are read: as an int, as a float or as a row of points. Items with none
// print just their name, except arcs and polylines, which list_tokens() handles by their kind.
enum class value { none, whole, real, points };
struct kind {
    const char *name;
    value has = value::none;
    // In bytes.
    int head_size = 0; // in front of the points
};

// The kind of a token is the index here, so the rows must keep the order of the kinds. A kind
// without a row would have a null name, which must not be written to a stream.
constexpr kind kinds[dl_item_kinds] = {
    {"end"},
    {"view matrix"},
    {"list"},
    {"nothing"},
    {"color", value::whole},
    {"text color", value::whole},
    {"draw mode", value::whole},
    {"line style", value::whole},
    {"line width", value::real},
    {"wire color"},
    {"no wire color"},
    {"line", value::points},
    {"arc"},
    {"move", value::points},
    {"draw", value::points},
    {"array of lines"},
    {"text"},
    {"vertical text"},
    {"box", value::points},
    {"filled box", value::points},
    {"filled triangle", value::points},
    {"filled polygon", value::points, sizeof(dl_polygon_data)},
    {"cleared box", value::points},
    {"nothing"},
    {"clipping", value::points},
    {"no clipping"},
    {"lines", value::points, sizeof(dl_multi_line_data)},
    {"polylines"},
    {"entity text"},
    {"deleted", value::whole},
    {"clump"},
    {"end of clump"},
    {"viewport", value::whole},
    {"ellipse"},
    {"display mode", value::whole},
    {"color override", value::whole},
    {"clip plane"},
    {"triangles"},
    {"transform"},
    {"orientation"},
    {"reset window"},
    {"triangle array"},
    {"transparency", value::real},
    {"arc in space"},
    {"clear depths", value::real},
    {"star", value::points},
    {"triangle block"},
    {"keep size", value::whole},
    {"reference point", value::points},
    {"mark"},
    {"text at mark"},
    {"filled circle"},
};

inline void put_points(std::ostream &out, const float_point *points, int count) {
    for (int i = 0; i < count; ++i)
        out << ' ' << points[i][0] << ',' << points[i][1];
}

inline void put_arc(std::ostream &out, const float_arc &arc) {
    out << ' ' << arc.center[0] << ',' << arc.center[1] << " radius " << arc.radius;
}

// The points of all lines lie one behind another, and each step moves on by the count of the line
// just written. With counts of 3 and 2 the second line starts at point 3.
inline void put_polylines(std::ostream &out, const dl_multi_polyline_data &data) {
    const float_point *line = data.points();
    for (int i = 0; i < data.polyline_count; line += data.counts()[i++]) {
        if (i) out << " and";
        put_points(out, line, data.counts()[i]);
    }
}

} // namespace token_listing

inline std::string list_tokens(const disp_list *list) {
    using namespace token_listing;
    std::ostringstream out;
    // Ends at a null token or at kind 0, so "end" itself is never listed.
    for (const dl_token *token = first_token(list); token && token->kind; token = token->next) {
        const auto &[name, has, head_size] = kinds[token->kind];
        out << name;
        if (has == value::whole) out << ' ' << *token->data<int>();
        if (has == value::real) out << ' ' << *token->data<float>();
        // The count is one of points and not of bytes. The head is skipped in bytes before the
        // cast.
        if (has == value::points)
            put_points(out, reinterpret_cast<const float_point *>(token->data<char>() + head_size), token->count);
        // These two kinds have no value in the table, as their data are structures that need
        // functions of their own.
        if (token->kind == dl_putarc) put_arc(out, *token->data<float_arc>());
        if (token->kind == dl_multi_polyline) put_polylines(out, *token->data<dl_multi_polyline_data>());
        out << '\n';
    }
    return out.str();
}
