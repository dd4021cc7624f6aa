#include "graphics/backends/triangle_data.h"

#include "base/chunked_array.h"

#include <algorithm>

namespace {

// Both answer whether the function did so for all elements; it is called up to the first that it fails for.
template <class T, class F> bool all_in_array(T *array, F function) {
    return std::ranges::all_of(xar_elements(array), function);
}
template <class T, class F> bool all_in_chunks(T **chunks, F function) {
    return all_in_array(chunks, [&](T *chunk) { return all_in_array(chunk, function); });
}

bool has_open_strip(const shaded_triangles &triangles) {
    const shaded_part *const part = har_access(&triangles.parts, 0);
    strip_vertex **const strips = part ? part->strips() : nullptr;
    return xar_count_func(&strips) && xar_count_func(strips) && strips[0]->word == 0;
}

} // namespace

shaded_object **process_triangle_data(shaded_object **objects, const triangle_visitor<shaded_object> *on_object,
                                      const triangle_visitor<shaded_part> *on_part,
                                      const triangle_visitor<strip_vertex *> *on_list,
                                      const triangle_visitor<strip_vertex> *on_vertex) {
    const auto visit_vertex = [&](strip_vertex &vertex) { return (*on_vertex)(&vertex) != 0; };
    const auto visit_part = [&](shaded_part &part) {
        if (on_part) return (*on_part)(&part) != 0;
        if (on_list) return (*on_list)(part.strips()) != 0;
        return all_in_array(part.strips(), [&](strip_vertex *strip) { return all_in_array(strip, visit_vertex); });
    };
    const bool visits_parts = on_part || on_list || on_vertex;
    if (!on_object && !visits_parts) return objects;
    all_in_chunks(objects, [&](shaded_object &object) {
        if (on_object && !(*on_object)(&object)) return false;
        if (!visits_parts || !object.triangles) return true;
        return all_in_chunks(object.triangles->parts, visit_part) || on_object;
    });
    return objects;
}

int triangle_data_valid(shaded_object **objects, int is_deep) {
    if (!objects) return 0;
    bool is_valid = true;
    return all_in_chunks(objects,
                         [&](const shaded_object &object) {
                             const shaded_triangles *const triangles = object.triangles;
                             if (!triangles || !triangles->is_made || !triangles->parts) return false;
                             if (is_deep && has_open_strip(*triangles)) is_valid = false;
                             return true;
                         }) &&
           is_valid;
}

void delete_triangle_array(shaded_object **objects) {
    har_free(&objects);
}
