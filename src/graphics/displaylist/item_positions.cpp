// Moves the items of a list, which keep their new place.
#include "graphics/displaylist/playback_state.h"

static void move_points(float_point *points, int count, const vector offset) {
    // The offset is rounded to float before it is added, so moving an item there and back needn't
    // restore its exact coordinates.
    for (int i = 0; i < count; ++i)
        for (int axis = 0; axis < 3; ++axis)
            points[i][axis] += static_cast<float>(offset[axis]);
}

static void move_text(dl_text_entity_data *data, const vector offset) {
    move_points(&data->position, 1, offset);
    move_points(data->corners, 4, offset);
    // The box holds two corners, at 0 to 2 and at 3 to 5. Both shift alike, so its size stays.
    for (int corner = 0; corner < 6; corner += 3)
        for (int axis = 0; axis < 3; ++axis)
            data->box[corner + axis] += static_cast<float>(offset[axis]);
}

static void move_place(float matrix[16], const vector offset) {
    // Elements 12 to 14 hold the translation; the others, with axes and scale, don't change in a
    // move.
    for (int axis = 0; axis < 3; ++axis)
        matrix[12 + axis] += static_cast<float>(offset[axis]);
}

void move_item(dl_token *token, const vector offset) {
    switch (token->kind) {
    case dl_movepoint:
    case dl_drawpoint:
    case dl_hortext:
    case dl_vertext:
    case dl_star:
    case dl_set_invar_ref_point:
    case dl_zi_primitive:
    case dl_zi_text:
    case dl_filled_circle:
        // This relies on the point being the first thing in the data of each of these kinds,
        // whatever follows it.
        return move_points(token->data<float_point>(), 1, offset);
    case dl_putlin:
    case dl_drawbox:
    case dl_drawfilledbox:
    case dl_clearblock:
    case dl_setclipping:
        return move_points(token->data<float_point>(), 2, offset);
    case dl_drawfilledtriangle:
        return move_points(token->data<float_point>(), 3, offset);
    case dl_drawfilledpoly:
        return move_points(reinterpret_cast<float_point *>(token->data<dl_polygon_data>() + 1), token->count, offset);
    case dl_multi_line: {
        auto *const data = token->data<dl_multi_line_data>();
        // The sphere has to go along with its points, or it would no longer surround them. Its
        // radius holds for any place.
        move_points(&data->sphere.center, 1, offset);
        return move_points(reinterpret_cast<float_point *>(data + 1), token->count, offset);
    }
    case dl_multi_polyline: {
        auto *const data = token->data<dl_multi_polyline_data>();
        move_points(&data->sphere.center, 1, offset);
        // The count of the token is that of all points together, not of the polylines.
        return move_points(const_cast<float_point *>(data->points()), token->count, offset);
    }
    case dl_putarc:
        // The directions and angles of an arc don't depend on its place, so the centre is enough.
        return move_points(&token->data<float_arc>()->center, 1, offset);
    case dl_ellipse:
        return move_place(token->data<dl_ellipse_data>()->matrix, offset);
    case dl_arc3:
        return move_place(token->data<dl_arc3_data>()->matrix, offset);
    case dl_text_entity:
        return move_text(token->data<dl_text_entity_data>(), offset);
    // Kinds that aren't listed above are left as they are.
    default:
        return;
    }
}
