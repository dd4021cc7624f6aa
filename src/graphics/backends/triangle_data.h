// The triangles that an application keeps for shading: objects in a chunked array, the parts of each, and the strips of
// each part. They belong to the application.
// The source is softshade/triangle_data.cpp.
#pragma once
#include "graphics/backends/shading.h"

// Growable arrays of strips, each a growable array of vertices. The second list, where there is one, replaces the
// first.
struct shaded_part {
    strip_vertex **first_list, **second_list;

    strip_vertex **strips() const { return second_list ? second_list : first_list; }
};
struct shaded_triangles {
    int is_made;
    shaded_part **parts; // a chunked array
};
struct shaded_object {
    shaded_triangles *triangles;
};

// What is called for each record of a kind. It answers 0 to stop.
template <class T> struct triangle_visitor {
    int (*function)(T *visited, void *data, void *argument);
    void *data, *argument;

    int operator()(T *visited) const { return function(visited, data, argument); }
};

// Visits objects, and in each of them its parts, or the lists of strips of its parts, or the vertices of these: the
// first of the three that has a visitor, since whoever gets a part sees to what is in it. A stop at an object ends all;
// a stop within an object does so only when nobody visits objects. Visitors may be null. Answers the objects.
shaded_object **process_triangle_data(shaded_object **objects, const triangle_visitor<shaded_object> *on_object,
                                      const triangle_visitor<shaded_part> *on_part,
                                      const triangle_visitor<strip_vertex *> *on_list,
                                      const triangle_visitor<strip_vertex> *on_vertex);

// Whether there are objects, and the triangles of all of them are made. A deep look also finds objects whose first
// strip isn't complete.
int triangle_data_valid(shaded_object **objects, int is_deep);

// Frees the array of the objects alone.
void delete_triangle_array(shaded_object **objects);
